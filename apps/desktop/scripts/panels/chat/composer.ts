import { newId } from "../../../../../contracts/ids";
import { clock, nowISO } from "../../base/dates";
import { $ } from "../../base/dom";
import { messageOf } from "../../base/errors";
import { staffOf } from "../../core/people";
import { server } from "../../core/server";
import { S } from "../../core/store";
import { announce } from "../../ui/layers/announce";
import { toast } from "../../ui/layers/toast";
import { keepMessages, slkFetch } from "./fetch";
import { slkAtClose, slkPickedMentions } from "./mentions";
import { slkRender } from "./messages";
import { slkNotice } from "./notice";
import { askMessages, delivered, needsRelink, slkErr, slkStatus } from "./requests";
import { type OnWay, placeNow, SLK } from "./state";

/** What is typed belongs to the place in which it was begun. */
export function keepDraft(): void {
  const text = $<HTMLTextAreaElement>("#slk-in")?.value ?? "";
  if (text) SLK.drafts.set(placeNow(), { ...SLK.drafts.get(placeNow()), text });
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

function newMessage(text: string): OnWay {
  const { cur: channel, thread } = SLK;
  const message = { channel, text, thread, mentions: slkPickedMentions(text) };
  return { shown: inHand(text), message, key: newId() };
}

/** What goes out of a text. The message whose answer was lost goes again by itself, as it was: so it is read once. */
function messagesOf(text: string, unanswered: OnWay | undefined): OnWay[] {
  if (!unanswered) return [newMessage(text)];
  const { text: first } = unanswered.message;
  if (!`${text}\n`.startsWith(`${first}\n`)) return [{ ...newMessage(text), before: unanswered }];
  const rest = text.slice(first.length).trim();
  return rest ? [unanswered, newMessage(rest)] : [unanswered];
}

/** Sends what stands in the field. A message that is written while others are on their way goes after them. */
export async function slkSend(): Promise<void> {
  const place = placeNow();
  const draft = SLK.drafts.get(place);
  const text = draft?.text.trim();
  if (!text) return;
  if (!SLK.cur) return toast("먼저 채널을 골라주세요");
  const before = SLK.sending.get(place);
  const line = before ?? [];
  line.push(...messagesOf(text, draft?.unanswered));
  SLK.sending.set(place, line);
  SLK.drafts.delete(place);
  slkAtClose();
  slkRender();
  if (!before) await sendLine(place, line);
}

/** Whether a message turns out to stand in its place, where its person has not seen it yet. */
async function hasArrived(place: string, { message }: OnWay): Promise<boolean> {
  const seen = SLK.msgCache.get(place)?.v.map(({ ts }) => ts) ?? [];
  const now = await askMessages(message.channel, message.thread ?? "");
  keepMessages(place, now);
  return now.some(({ ts, text }) => text === message.text && !seen.includes(ts));
}

/** Gives back what has not been sent. What was written meanwhile stands below it. */
function giveBack(place: string, line: readonly OnWay[], unanswered?: OnWay): void {
  SLK.sending.delete(place);
  const begun = SLK.drafts.get(place)?.text;
  const text = [...line.map(({ message }) => message.text), begun].filter(Boolean).join("\n");
  SLK.drafts.set(place, { text, unanswered });
  if (place === placeNow()) slkRender();
}

/** One after the other, so that they are read in the order in which they were written. */
async function sendLine(place: string, line: OnWay[]): Promise<void> {
  for (let [first] = line; first; [first] = line) {
    try {
      if (first.before && (await hasArrived(place, first.before))) {
        giveBack(place, line);
        return toast("앞서 보낸 메시지가 이미 올라가 있어요 — 확인하고 다시 보내 주세요");
      }
      first.before = undefined;
      await delivered(server.client?.slackSend?.(first.message, first.key));
    } catch (error) {
      giveBack(place, line, first.before ?? first);
      return tellUnsent(error, "전송");
    }
    line.shift();
    announce(`보냈어요 · ${first.message.text}`);
    keepMessages(place, [...(SLK.msgCache.get(place)?.v ?? []), first.shown]);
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
