import { newId } from "../../../../../contracts/ids";
import { clock, nowISO } from "../../base/dates";
import { $ } from "../../base/dom";
import { messageOf } from "../../base/errors";
import { staffOf } from "../../core/people";
import { server } from "../../core/server";
import { S } from "../../core/store";
import { toast } from "../../ui/layers/toast";
import { keepMessages, slkFetch } from "./fetch";
import { showDraft } from "./frame";
import { slkAtClose, slkPickedMentions } from "./mentions";
import { slkRender } from "./messages";
import { slkNotice } from "./notice";
import { delivered, needsRelink, slkErr, slkStatus } from "./requests";
import { placeNow, SLK } from "./state";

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

export async function slkSend(): Promise<void> {
  const place = placeNow();
  const { cur: channel, thread } = SLK;
  const draft = SLK.drafts.get(place);
  const text = draft?.text.trim();
  if (!text || SLK.sending.has(place)) return;
  if (!channel) return toast("먼저 채널을 골라주세요");
  const { message, key } = draft?.unanswered ?? {
    message: { channel, text, thread, mentions: slkPickedMentions(text) },
    key: newId(),
  };
  const onWay = inHand(text);
  SLK.drafts.delete(place);
  SLK.sending.set(place, onWay);
  slkAtClose();
  slkRender();
  try {
    await delivered(server.client?.slackSend?.(message, key));
  } catch (error) {
    SLK.sending.delete(place);
    // What was begun meanwhile stands below it.
    const begun = SLK.drafts.get(place)?.text;
    SLK.drafts.set(place, begun ? { text: `${text}\n${begun}` } : { text, unanswered: { message, key } });
    if (place === placeNow()) slkRender();
    return tellUnsent(error, "전송");
  }
  SLK.sending.delete(place);
  if (place !== placeNow()) {
    SLK.msgCache.delete(place);
    return;
  }
  keepMessages(place, [...(SLK.msgCache.get(place)?.v ?? []), onWay]);
  showDraft();
  // The message was taken: that the list cannot be read anew is no failure of it.
  await slkFetch(true).catch((error) => console.warn("[슬랙]", messageOf(error)));
}
