import { $, fill } from "../../base/dom";
import { html, Markup, nothing } from "../../base/html";
import { dotted } from "../../base/korean";
import { redraw } from "../../ui/drawing/redraw";
import { stayAt } from "../../ui/layers/focus";
import { emptyNote } from "../../ui/lists/empty";
import { channelOf, markOf, placeNow, SLK } from "./state";

const part = (id: string): HTMLElement | null => $(`#slk-${id}`);
const show = (id: string, shown: boolean): void => void part(id)?.toggleAttribute("hidden", !shown);

/** What can be done about it, and which of the panel's actions does it. */
type Way = readonly [label: string, act: string];

export const slkEmpty = (
  sign: Markup | string,
  title: string,
  text: Markup | string,
  way?: Way | Markup,
): Markup => {
  const button =
    way instanceof Markup || !way
      ? way
      : html`<button type="button" class="btn pri" id="slk-act" data-a="${way[1]}">${way[0]}</button>`;
  return emptyNote(title, { sign, about: text, button });
};

/** Each place keeps the text that was begun there. */
export function showDraft(): void {
  const field = $<HTMLTextAreaElement>("#slk-in");
  const text = SLK.drafts.get(placeNow())?.text ?? "";
  if (field && field.value !== text) field.value = text;
}

/** What had the focus may be gone. The keyboard goes on where one writes, or waits for that. */
function keepFocus(area: HTMLElement | null): void {
  const now = document.activeElement;
  if (now && now !== document.body && now !== area && now.checkVisibility()) return;
  const field = part("in");
  if (field?.checkVisibility()) field.focus({ preventScroll: true });
  else if (area) stayAt(area);
}

/** Fills the conversation area. The channels and the line to write in stand beside it only where they are of use. */
export function slkPaint(content: Markup, { chans = false, input = false } = {}): void {
  const area = part("bd");
  const hadFocus = !!document.activeElement?.closest("#slk-bd, #slk-ft");
  $("#slk")?.classList.toggle("narrow", !chans);
  show("ch", chans);
  if (!chans) for (const id of ["topic", "note"]) show(id, false);
  redraw(area, content);
  if (input) showDraft();
  show("ft", input);
  if (hadFocus) keepFocus(area);
}

/** The column of channels, and what the one on show is about. */
export function slkPaintChans(): void {
  const { chans, cur } = SLK;
  redraw(
    part("ch"),
    html`<div class="menu-g">채널 ${chans.length}</div>${chans.map(
      (channel) =>
        html`<button type="button" class="slk-i ${channel.id === cur && "on"}" data-id="${channel.id}" data-a="channel" title="${channel.topic || channel.name}"${channel.id === cur && html` aria-current="true"`}>${markOf(channel)} ${channel.name}</button>`,
    )}`,
  );
  const now = channelOf(cur);
  const about = dotted(now?.topic, now?.members && `${now.members}명`);
  fill(part("topic"), now ? html`<b>${markOf(now)} ${now.name}</b> ${about}` : nothing);
  $("#slk")?.classList.remove("narrow");
  show("ch", true);
  show("topic", !!about);
}
