import type { ChatMessage } from "../../../backend/commands-chat";
import { clock } from "../../base/dates";
import { toast } from "../../ui/layers/toast";
import { waitNote } from "../../ui/lists/empty";
import { slkPaint } from "./frame";
import { slkRender } from "./messages";
import { askMessages } from "./requests";
import { placeNow, placeOf, SLK } from "./state";

/** For how long a list is shown without asking for it again. */
const SLK_MSG_TTL = 45_000;

/** Keeps what stands in a place. An answer that set out before the last one knows less. */
export function keepMessages(place: string, messages: ChatMessage[], asked = clock()): void {
  if ((SLK.msgCache.get(place)?.t ?? 0) <= asked) SLK.msgCache.set(place, { t: asked, v: messages });
}

/**
 * Shows the place that is open, and asks for its messages. By the time they come another may be: then they only wait
 * there. Fails when they do not come while somebody waits for them.
 */
export async function slkFetch(force = false): Promise<void> {
  const place = placeNow();
  const { cur: channel, thread } = SLK;
  const known = SLK.msgCache.get(place);
  if (known) slkRender();
  else slkPaint(waitNote("대화를 불러오는 중"), { chans: true });
  const asked = clock();
  if (known && !force && asked - known.t < SLK_MSG_TTL) return;
  try {
    keepMessages(place, await askMessages(channel, thread), asked);
    if (place === placeNow()) slkRender();
  } catch (error) {
    if (place === placeNow()) throw error;
  }
}

export async function slkCloseThread(): Promise<void> {
  SLK.thread = "";
  await slkFetch(true);
}

export async function slkOpenThread(ts: string): Promise<void> {
  const place = placeOf(SLK.cur, ts);
  SLK.thread = ts;
  try {
    await slkFetch(true);
  } catch {
    toast("답글을 불러오지 못했어요");
    // Whoever writes on would write into a thread that they do not see.
    if (place === placeNow() && !SLK.msgCache.has(place)) await slkCloseThread();
  }
}
