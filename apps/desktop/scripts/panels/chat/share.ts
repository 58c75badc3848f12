import { newId } from "../../../../../contracts/ids";
import { cutText } from "../../../../../contracts/values";
import type { ChatChannel } from "../../../backend/commands-chat";
import { $, $$ } from "../../base/dom";
import { messageOf } from "../../base/errors";
import { html, type Markup } from "../../base/html";
import { imeEnter } from "../../base/korean";
import type { ShareCard } from "../../core/hooks";
import { server } from "../../core/server";
import { withButton } from "../../ui/fields/with-button";
import { askLayer, cancelButton, focusSoon, questionHead } from "../../ui/layers/ask";
import { leaveDialog } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { tellUnsent } from "./composer";
import { cardFor } from "./drop";
import { slkLoad } from "./load";
import { slkOpen } from "./open";
import { answerOf, delivered, slkStatus } from "./requests";
import { markOf, SLK } from "./state";

const NOTE_SHOWN = 120;
/** Until a new message can be read back, the chat needs a moment. */
const LOOK_MS = 500;

function view({ kind, title, rows, note = "" }: ShareCard, channels: readonly ChatChannel[]): Markup {
  return html`${questionHead("슬랙으로 보내기", "내가 참여 중인 채널만 보여요.")}
    <div class="slk-to" role="radiogroup" aria-label="채널">${channels.map(
      (channel, at) =>
        html`<label class="it slim tap"><input type="radio" class="ck-i" name="slk-to" value="${channel.id}"${at === 0 && html` checked`}><span class="one">${markOf(channel)} ${channel.name}</span></label>`,
    )}</div>
    <div class="lbl">이렇게 보입니다</div>
    <div class="slk-card"><div class="one">${kind} · <b>${title}</b></div>
      ${rows.length > 0 && html`<div class="kv even">${rows.map(([label, value]) => html`<span class="kv-k">${label}</span><span>${value}</span>`)}</div>`}
      ${!!note && html`<div class="note lines">${cutText(note, NOTE_SHOWN)}</div>`}</div>
    <label><span class="lbl">한마디 덧붙이기 (선택)</span><input class="field" autocomplete="off" placeholder="예) 이거 오늘까지 확인 부탁드려요"></label>
    <div class="mdl-f">${cancelButton()}<button type="button" class="btn pri" data-ok>보내기</button></div>`;
}

/** The person's channels, or nothing after telling why there are none to choose from. */
async function channelsToOffer(): Promise<ChatChannel[] | undefined> {
  const { client } = server;
  if (!client?.connected || !client.slackChannels) {
    toast("서버에 연결된 뒤에 사용할 수 있어요");
    return undefined;
  }
  if (!(await slkStatus()).connected) {
    toast("먼저 슬랙을 연결해 주세요");
    // The panel lies beneath a sheet.
    if (await leaveDialog()) slkOpen(true);
    return undefined;
  }
  if (!SLK.chans.length)
    try {
      SLK.chans = (await answerOf(client.slackChannels({}))).channels ?? [];
    } catch (error) {
      console.warn("[슬랙]", messageOf(error));
      toast("채널을 불러오지 못했어요");
      return undefined;
    }
  if (!SLK.chans.length) toast("참여 중인 채널이 없어요");
  return SLK.chans.length ? SLK.chans : undefined;
}

/** Asks for a channel, and sends the card there with a remark. It lies over whatever is being written below. */
export async function slkShare(given: ShareCard): Promise<void> {
  const channels = await channelsToOffer();
  if (!channels) return;
  const card = { ...given, rows: given.rows.filter(([label, value]) => label && value) };
  // A try without an answer is repeated under its own key, so that the card stands there once.
  const keys = new Map<string, string>();

  await askLayer<never>(view(card, channels), (box, close) => {
    const button = $<HTMLButtonElement>("[data-ok]", box);
    const remark = $<HTMLInputElement>(".field", box);
    const send = async (): Promise<void> => {
      const channel = $<HTMLInputElement>("[name=slk-to]:checked", box)?.value;
      if (!channel) return toast("채널을 골라주세요");
      const note = [remark?.value.trim(), card.note].filter(Boolean).join("\n\n");
      const { due: _, link: __, ...request } = cardFor(channel, { ...card, note });
      const name = JSON.stringify(request);
      const key = keys.get(name) ?? newId();
      keys.set(name, key);
      try {
        await delivered(server.client?.slackShareCard?.(request, key));
      } catch (error) {
        return tellUnsent(error, "카드");
      }
      close(null);
      toast("슬랙에 보냈어요");
      SLK.msgCache.delete(channel);
      if (SLK.on && SLK.cur === channel) setTimeout(slkLoad, LOOK_MS);
    };
    const press = (): void => void withButton(button, send);
    button?.addEventListener("click", press);
    remark?.addEventListener("keydown", (event) => imeEnter(event) && press());
    $("[data-no]", box)?.addEventListener("click", () => close(null));
    focusSoon($$("[name=slk-to]", box)[0]);
  });
}
