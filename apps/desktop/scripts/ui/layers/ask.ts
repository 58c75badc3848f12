import { addDays, parseD, shortDay, today } from "../../base/dates";
import { $, $$, fill } from "../../base/dom";
import { html, joined, type Markup, nothing } from "../../base/html";
import { imeEnter, 조사 } from "../../base/korean";
import { isInput } from "../fields/field-text";
import { readWhen } from "../fields/read-when";
import { inMidWord, isWriting, leadSoon, untilPause } from "../hand/letters";
import { guardKeys } from "./ask-keys";
import { isEscape, takeEscape } from "./escape";
import { holdFocus, nameDialog, writing } from "./focus";
import { beginLook, endLook } from "./look";
import { closePopIn } from "./popup";

/**
 * Questions that wait for an answer. Each stands in a layer of its own above everything open, so a sheet below
 * keeps its content. `null` means cancelled; the empty text is an answer.
 */
type Close<T> = (answer: T | null) => void;

const FADE_MS = 200;
const FOCUS_MS = 60;

const isWritten = (field: Element): boolean =>
  isInput(field) &&
  !field.matches("[role=combobox]") &&
  !!field.value.trim() &&
  field.value !== field.defaultValue;

const holdsWords = (box: ParentNode): boolean => $$("input, textarea", box).some(isWritten);

/** Whether somebody's words would go with a question that still waits. */
export const questionHoldsWork = (): boolean => $$(".ask.on").some(holdsWords);

export async function askLayer<T>(
  content: Markup,
  setup: (box: HTMLElement, close: Close<T>) => void,
): Promise<T | null> {
  if (inMidWord()) await untilPause();
  return new Promise((resolve) => {
    beginLook();
    const layer = document.createElement("div");
    layer.className = "ask on";
    const box = document.createElement("div");
    box.className = "ask-b";
    box.tabIndex = -1;
    fill(box, content);
    nameDialog(box);
    layer.append(box);
    document.body.append(layer);

    const over = new AbortController();
    const letGo = holdFocus(box);
    // At once: a second Enter in the field that led here would put the same question again, over this one.
    box.focus({ preventScroll: true });
    const close: Close<T> = (answer) => {
      if (over.signal.aborted) return;
      over.abort();
      freeEscape();
      letGo();
      layer.className = "ask closing";
      // Nothing in it can be pressed a second time or take the focus it was about to get.
      box.inert = true;
      // Fading, it still covers the window, so the rest of the press that closed it reaches nothing below.
      setTimeout(() => layer.remove(), FADE_MS);
      endLook();
      resolve(answer);
    };
    // What was said at a field goes first, and leaves the answer that somebody is writing.
    const freeEscape = takeEscape(() => void (closePopIn(box) || close(null)));
    layer.addEventListener("mousedown", (event) => {
      // A press beside it may be a slip, and takes nobody's words away.
      if (event.target === layer && !holdsWords(box)) close(null);
    });
    setup(box, close);
    guardKeys(box, over.signal);
    // The Enter that answered must not press the button that the focus goes back to. A second Escape is meant for what
    // lies below.
    box.addEventListener("keydown", (event) => {
      if (over.signal.aborted && !isEscape(event)) event.preventDefault();
    });
  });
}

/** Call it as the question opens. Where somebody writes, their next space or word would be an answer: they look first. */
export const focusSoon = (element: HTMLElement | null | undefined, select = false): void => {
  if (isWriting()) return;
  leadSoon(() => {
    // They have typed already, and the field meant by it has the focus. A list that closes takes it back from the box.
    if (writing() && element?.closest(".ask")?.contains(document.activeElement)) return;
    element?.focus();
    if (select && element && isInput(element)) element.select();
  }, FOCUS_MS);
};

export const questionHead = (title: string, desc = ""): Markup => html`
  <h2 class="mdl-t">${title}</h2>
  ${desc && html`<p class="mdl-s">${joined(desc.split("\n"), html`<br>`)}</p>`}`;

export const cancelButton = (label = "취소"): Markup =>
  html`<button type="button" class="btn quiet" data-no>${label}</button>`;
const okButton = (label: string, kind = "pri"): Markup =>
  html`<button type="button" class="btn ${kind}" data-ok>${label}</button>`;

const onClick = (box: HTMLElement, selector: string, run: () => void): void =>
  $(selector, box)?.addEventListener("click", run);

export interface TextQuestion {
  desc?: string;
  multi?: boolean;
  ph?: string;
  max?: number;
  ok?: string;
  allowEmpty?: boolean;
}

export function askText(title: string, value = "", options: TextQuestion = {}): Promise<string | null> {
  const { multi = false, ph = "", max = 300 } = options;
  const field = multi
    ? html`<textarea class="field area" aria-label="${title}">${value}</textarea>`
    : html`<input class="field" aria-label="${title}" value="${value}" placeholder="${ph}" maxlength="${max}" autocomplete="off">`;
  const content = html`${questionHead(title, options.desc)}${field}
    <div class="mdl-f">${cancelButton()}${okButton(options.ok ?? "확인")}</div>`;
  return askLayer<string>(content, (box, close) => {
    const input = $<HTMLInputElement | HTMLTextAreaElement>(".field", box);
    const confirm = (): void => {
      const text = input?.value.trim() ?? "";
      if (text || options.allowEmpty) close(text);
      else input?.focus();
    };
    onClick(box, "[data-no]", () => close(null));
    onClick(box, "[data-ok]", confirm);
    input?.addEventListener("keydown", (event) => {
      const key = event as KeyboardEvent;
      if (!imeEnter(key) || (multi && !key.metaKey && !key.ctrlKey)) return;
      key.preventDefault();
      confirm();
    });
    focusSoon(input, true);
  });
}

/** 오늘, 내일, the coming Friday and a week from now; a day that an earlier choice has is left out. */
function quickDays(now: string): { label: string; day: string }[] {
  const toFriday = (5 - parseD(now).getDay() + 7) % 7 || 7;
  const days = [
    { label: "오늘", day: now },
    { label: "내일", day: addDays(now, 1) },
    { label: "이번 주 금요일", day: addDays(now, toFriday) },
    { label: "1주 뒤", day: addDays(now, 7) },
  ];
  return days.filter(({ day }, at) => days.findIndex((other) => other.day === day) === at);
}

interface DateQuestion {
  desc?: string;
  value?: string;
  allowNone?: boolean;
  ok?: string;
}

/** A day key, the empty text for no due date, or nothing when cancelled. */
export function askDate(title: string, options: DateQuestion = {}): Promise<string | null> {
  const now = today();
  const value = options.value ?? "";
  const content = html`${questionHead(title, options.desc)}
    <div class="ask-days">${quickDays(now).map(
      ({ label, day }) =>
        html`<button type="button" class="btn" data-day="${day}">${label}<span class="ask-day">${shortDay(day)}</span></button>`,
    )}</div>
    <input type="date" class="field" aria-label="${title}" min="${now}" max="9999-12-31" value="${value}">
    <div class="mdl-f">
      ${options.allowNone !== false && html`<button type="button" class="btn quiet left" data-none>기한 없이</button>`}
      ${cancelButton()}${okButton(options.ok ?? "정하기")}
    </div>`;
  return askLayer<string>(content, (box, close) => {
    const field = $<HTMLInputElement>(".field", box);
    const confirm = (): void => {
      if (!field) return;
      // A day that has passed may stay, and is no new one.
      if (readWhen(box) && (field.value === value || field.reportValidity())) close(field.value);
    };
    for (const button of $$("[data-day]", box))
      button.addEventListener("click", () => close(button.dataset.day ?? null));
    onClick(box, "[data-none]", () => close(""));
    onClick(box, "[data-no]", () => close(null));
    onClick(box, "[data-ok]", confirm);
    field?.addEventListener("keydown", (event) => {
      if (imeEnter(event)) confirm();
    });
    // Whoever types a date means the field, though one of the days beside it has the focus.
    box.addEventListener(
      "keydown",
      ({ key, target }) => {
        if (/^\d$/.test(key) && target !== field) field?.focus();
      },
      true,
    );
    focusSoon($("[data-day]", box));
  });
}

/** Something that is otherwise than its person knows: in a word, or by the lines of a text that changed. */
export interface Change {
  what: string;
  lines?: readonly { was?: string | undefined; now?: string | undefined }[];
}

export const changeList = (changes: readonly Change[], title = "그 사이 바뀐 내용"): Markup =>
  html`<h3 class="part-t">${title}</h3><div class="vscroll long">${changes.map(
    ({ what, lines = [] }) =>
      html`<div class="ask-c">${what}${lines.map(
        ({ was, now }) =>
          html`${!!was && html`<del class="ask-was">${was}</del>`}${!!now && html`<ins class="ask-now">${now}</ins>`}`,
      )}</div>`,
  )}</div>`;

interface YesNoQuestion {
  desc?: string;
  /** Shown below: whoever agrees has seen them. */
  changes?: readonly Change[];
  changesTitle?: string;
  ok?: string;
  no?: string;
  danger?: boolean;
  /** The question comes by itself: an Enter meant for something else must not agree. */
  unasked?: boolean;
}

export async function askOk(title: string, options: YesNoQuestion = {}): Promise<boolean> {
  const content = html`${questionHead(title, options.desc)}${!!options.changes?.length && changeList(options.changes, options.changesTitle)}
    <div class="mdl-f">
      ${cancelButton(options.no)}${okButton(options.ok ?? "확인", options.danger ? "pri danger" : "pri")}
    </div>`;
  const answer = await askLayer<boolean>(content, (box, close) => {
    nameDialog(box, "alertdialog");
    onClick(box, "[data-no]", () => close(false));
    onClick(box, "[data-ok]", () => close(true));
    focusSoon($(options.unasked ? "[data-no]" : "[data-ok]", box));
  });
  return answer === true;
}

export interface Choice<T> {
  value: T;
  label: string;
  desc?: string;
  danger?: boolean;
}

/** One of a few ways on. The first has the focus: put the one people will mostly want there. */
export function askPick<T>(
  title: string,
  choices: readonly (Choice<T> | null | undefined | false | "")[],
  options: { desc?: string; no?: string } = {},
): Promise<T | null> {
  const offered = choices.filter((choice) => !!choice);
  const content = html`${questionHead(title, options.desc)}
    <div class="ask-ways">${offered.map(
      ({ label, desc, danger }, at) =>
        html`<button type="button" class="btn way ${danger ? "danger" : at === 0 ? "pri" : ""}" data-way>
          ${label}${desc ? html`<span class="way-s">${desc}</span>` : nothing}</button>`,
    )}</div>
    <div class="mdl-f">${cancelButton(options.no)}</div>`;
  return askLayer<T>(content, (box, close) => {
    const buttons = $$("[data-way]", box);
    offered.forEach(({ value }, at) => {
      buttons[at]?.addEventListener("click", () => close(value));
    });
    onClick(box, "[data-no]", () => close(null));
    focusSoon(buttons[0]);
  });
}

/** What a question says where nothing keeps a copy. */
export const FOR_GOOD = "되돌릴 수 없어요.";

export interface DeleteQuestion {
  /** What goes with it: name and count. */
  also?: readonly (readonly [name: string, count: number])[];
  note?: string;
  keep?: string;
  ok?: string;
  no?: string;
}

/** The question before a delete. One that leaves a copy in the trash may do without. */
export function askDel(what: string, options: DeleteQuestion = {}): Promise<boolean> {
  const also = (options.also ?? []).filter(([, count]) => count > 0);
  const lines = [
    also.length && `함께 지워집니다 — ${also.map(([name, count]) => `${name} ${count}건`).join(" · ")}`,
    options.note,
    options.keep ?? "지운 자료는 되살릴 수 있어요.",
  ];
  return askOk(`${조사(what, "을")} 지울까요?`, {
    desc: lines.filter(Boolean).join("\n"),
    ok: options.ok ?? "삭제",
    no: options.no,
    danger: true,
  });
}
