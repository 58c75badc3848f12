import { pad } from "../../base/dates";
import { $ } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { icon } from "../drawing/icons";
import { closePop, popBeside } from "../layers/popup";

const TIME = /^(오전|오후)?(\d{1,2})(?:[:시.]|$)(?:([0-5]\d|\d(?=분))분?|(반))?$/;
/** "0900" and "930". */
const DIGITS = /^(\d{1,2})(\d\d)$/;

/**
 * The time of day in a field, as "09:00", and empty when nothing stands there. Nothing where it cannot be read. Hours
 * count to 24 unless somebody says otherwise: what was read stands there, to be seen.
 */
export function timeIn(text: string): string | undefined {
  const written = text.normalize("NFKC").replace(/\s+/g, "");
  if (!written) return "";
  const [, part, hour, minute = 0, half] = TIME.exec(written.replace(DIGITS, "$1:$2")) ?? [];
  const isOfHalf = part && Number(hour) <= 12;
  const hours = isOfHalf ? (Number(hour) % 12) + (part === "오후" ? 12 : 0) : Number(hour);
  return hours < 24 ? `${pad(hours)}:${pad(half ? 30 : Number(minute))}` : undefined;
}

/** The time in a field. That of a task is read as in one typed in one line: "3시" is in the afternoon. */
export const timeOf = (field: HTMLInputElement): string | undefined =>
  timeIn(field.matches("[data-later]") ? field.value.replace(/^\s*(?=[1-7]\b)/, "오후") : field.value);

export const timeFault = (text: string): string | undefined =>
  timeIn(text) === undefined ? "시간을 읽지 못했어요 — 14:30, 오후 2시 30분처럼 적어 주세요" : undefined;

/**
 * A time of day, typed as people write it or picked from a list. The browser's own field begins with 오전 or 오후, and
 * drops the digits that are typed there. `more` has its name.
 */
export const timeField = (value: string | null | undefined, more: Markup): Markup =>
  html`<span class="time"><input class="field" data-time value="${value}" maxlength="20" autocomplete="off" ${more}>${icon("clock", "s")}</span>`;

const isTime = (field: EventTarget | null): field is HTMLInputElement =>
  field instanceof HTMLInputElement && field.matches("[data-time]");

const TIMES = Array.from({ length: 48 }, (_, at) => `${pad(Math.floor(at / 2))}:${at % 2 ? "30" : "00"}`);
/** Where the list begins for a field that is empty. */
const MORNING = "09:00";

let list: HTMLElement | undefined;

function offer(field: HTMLInputElement): void {
  const now = timeOf(field);
  const times = html`<div class="vscroll" style="--max:240px">${TIMES.map((time) => html`<button type="button" class="opt ${time === now && "on"}" data-pick="${time}">${time}</button>`)}</div>`;
  popBeside(field, times, (panel, close) => {
    list = panel;
    const near = TIMES.findLast((time) => time <= (now || MORNING));
    $(`[data-pick="${near}"]`, panel)?.scrollIntoView({ block: "center" });
    panel.addEventListener("click", ({ target }) => {
      const { pick } = (target as HTMLElement).dataset;
      if (!pick) return;
      field.value = pick;
      field.dispatchEvent(new Event("input", { bubbles: true }));
      close();
    });
  });
}

const closeList = (): void => {
  if (list?.isConnected) closePop();
};

// What is typed takes the place of the time that stands there, as in the browser's own fields.
for (const way of ["focusin", "click"])
  document.addEventListener(way, ({ target }) => isTime(target) && target.select());
document.addEventListener("click", ({ target }) => isTime(target) && offer(target));
document.addEventListener("input", ({ target }) => isTime(target) && closeList());
document.addEventListener("focusout", ({ target, relatedTarget }) => {
  if (!isTime(target)) return;
  if (!list?.contains(relatedTarget as Node | null)) closeList();
  // Left, it shows what was read. Nobody has typed what is stored there in another form.
  if (target.value !== target.defaultValue) target.value = timeOf(target) ?? target.value;
});
