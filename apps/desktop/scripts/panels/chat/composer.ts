import { newId } from "../../../../../contracts/ids";
import { clock, nowISO } from "../../base/dates";
import { $ } from "../../base/dom";
import { messageOf } from "../../base/errors";
import { staffOf } from "../../core/people";
import { server } from "../../core/server";
import { S } from "../../core/store";
import { toast } from "../../ui/layers/toast";
import { keepMessages, slkFetch } from "./fetch";
import { slkAtClose, slkPickedMentions } from "./mentions";
import { slkRender } from "./messages";
import { slkNotice } from "./notice";
import { delivered, needsRelink, slkErr, slkStatus } from "./requests";
import { type OnWay, placeNow, SLK } from "./state";

/** What is typed belongs to the place in which it was begun. */
export function keepDraft(): void {
  const text = $<HTMLTextAreaElement>("#slk-in")?.value ?? "";
  if (text) SLK.drafts.set(placeNow(), { text });
  else SLK.drafts.delete(placeNow());
}

/** Says why something did not arrive. Where the connection may not write, the way to a new one shows. */
export async function tellUnsent(error: unknown, what: string): Promise<void> {
  console.warn(`[슬랙 ${what}]`, messageOf(error));
  toast(slkErr(error));
  if (!needsRelink(error)) return;
  SLK.ready = undefined;
  slkNotice(await slkStatus(true));
}

const inHand = (text: string) => ({
  ts: `temp${clock()}`,
  text,
  user: "me",
  name: (S.me && staffOf(S.me).name) || "나",
  avatar: "",
  bot: false,
  at: nowISO(),
});

/** Sends what stands in the field. A message that is written while others are on their way goes after them. */
export async function slkSend(): Promise<void> {
  const place = placeNow();
  const { cur: channel, thread } = SLK;
  const draft = SLK.drafts.get(place);
  const text = draft?.text.trim();
  if (!text) return;
  if (!channel) return toast("먼저 채널을 골라주세요");
  const { message, key } = draft?.unanswered ?? {
    message: { channel, text, thread, mentions: slkPickedMentions(text) },
    key: newId(),
  };
  const before = SLK.sending.get(place);
  const line = before ?? [];
  line.push({ shown: inHand(text), message, key });
  SLK.sending.set(place, line);
  SLK.drafts.delete(place);
  slkAtClose();
  slkRender();
  if (!before) await sendLine(place, line);
}

/** One after the other, so that they are read in the order in which they were written. */
async function sendLine(place: string, line: OnWay[]): Promise<void> {
  for (let [first] = line; first; [first] = line) {
    const { shown, message, key } = first;
    try {
      await delivered(server.client?.slackSend?.(message, key));
    } catch (error) {
      SLK.sending.delete(place);
      // What was written meanwhile stands below it.
      const begun = SLK.drafts.get(place)?.text;
      const text = [...line.map((one) => one.message.text), begun].filter(Boolean).join("\n");
      const isSame = text === message.text;
      SLK.drafts.set(place, { text, ...(isSame && { unanswered: { message, key } }) });
      if (place === placeNow()) slkRender();
      return tellUnsent(error, "전송");
    }
    line.shift();
    keepMessages(place, [...(SLK.msgCache.get(place)?.v ?? []), shown]);
    if (place === placeNow()) slkRender();
  }
  SLK.sending.delete(place);
  if (place !== placeNow()) {
    SLK.msgCache.delete(place);
    return;
  }
  // The messages were taken: that the list cannot be read anew is no failure of theirs.
  await slkFetch(true).catch((error) => console.warn("[슬랙]", messageOf(error)));
}
