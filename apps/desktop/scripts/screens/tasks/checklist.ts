import type { CheckItem, Sketch } from "../../../../../contracts";
import { $ } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { imeEnter } from "../../base/korean";
import { featureHidden } from "../../core/access";
import { icon } from "../../ui/drawing/icons";
import { redraw } from "../../ui/drawing/redraw";
import { withButton } from "../../ui/fields/with-button";
import { wireActions } from "../../ui/hand/actions";
import { askText } from "../../ui/layers/ask";
import { askBeforeLeaving } from "../../ui/layers/sheet";
import { tidySubs } from "./tidy";

/** An item while its dialog is open. `was` is the text it came with; a new item has none. */
export interface CheckDraft extends CheckItem {
  was?: string;
}

export const draftOf = (subs: readonly CheckItem[] | undefined): CheckDraft[] =>
  (subs ?? []).map((item) => ({ ...item, was: item.t }));

export const itemsOf = (drafts: readonly CheckDraft[]): CheckItem[] =>
  drafts.map(({ was: _, ...item }) => item);

/** Commas and middle dots part several items that were typed in one go, and no number: "예산 1,500,000원 확인", "8·15 행사". */
export const splitItems = (typed: string): string[] =>
  typed
    .split(/\s*(?:(?<!\d)[,·]|[,·](?!\d))\s*/)
    .map((part) => part.trim())
    .filter(Boolean);

/**
 * Items made from sketch notes keep theirs in step: an edited item renames its note, a removed one lets it go.
 * Gives the notes to change with what they become.
 */
export function followItems(
  before: readonly CheckItem[],
  drafts: readonly CheckDraft[],
  notes: readonly Sketch[],
): Map<string, Partial<Sketch>> {
  const changes = new Map<string, Partial<Sketch>>();
  const free = [...notes];
  const noteOf = (text: string): Sketch | undefined => {
    const at = free.findIndex(({ t }) => t === text);
    return at < 0 ? undefined : free.splice(at, 1)[0];
  };
  for (const { t, was } of drafts) {
    const note = was === undefined ? undefined : noteOf(was);
    if (note && t !== was) changes.set(note.id, { t });
  }
  const left = drafts.flatMap(({ was }) => was ?? []);
  for (const { t } of before) {
    const at = left.indexOf(t);
    if (at >= 0) left.splice(at, 1);
    else {
      const note = noteOf(t);
      if (note) changes.set(note.id, { used: null });
    }
  }
  return changes;
}

const itemRow = ({ t, done }: CheckItem, at: number): Markup => html`
  <li class="check ${done && "done"}" data-id="${at}">
    <button type="button" class="chk ${done && "on"}" data-a="check-done" aria-label="완료" aria-pressed="${String(done)}">${icon("check")}</button>
    <button type="button" class="tx-t grow" data-a="check-text" title="눌러서 고치기">${t}</button>
    <button type="button" class="ib sm" data-a="check-remove" aria-label="삭제">${icon("x")}</button>
  </li>`;

export const checklistView = (): Markup => html`
  <div class="lbl">체크리스트 <span class="note">업무보다 작은 단위 · 캘린더에는 올라가지 않아요</span></div>
  <div id="tm-subs"></div>
  <div class="row"><input class="field grow" id="tm-sub" maxlength="120" autocomplete="off" aria-label="체크리스트에 추가" placeholder="할 것을 적고 Enter · 예) 헤더 변경">
    ${!featureHidden("taskTidy") && html`<button type="button" class="btn" id="tm-sub-tidy" title="오타와 표현을 다듬어요">정리하기</button>`}</div>`;

/**
 * Binds the list to a working copy, which the dialog stores when it saves. The answer takes in what still stands in
 * the entry field: who presses "저장" there means it.
 */
export function wireChecklist(form: HTMLElement, drafts: CheckDraft[]): () => void {
  const seen = JSON.stringify(drafts);
  askBeforeLeaving(() => JSON.stringify(drafts) !== seen);
  const list = $("#tm-subs", form);
  const paint = (): void =>
    redraw(
      list,
      drafts.length
        ? html`<ul class="checks">${drafts.map(itemRow)}</ul>`
        : html`<p class="checks note">아직 없어요 — 아래에 적어보세요</p>`,
    );
  wireActions(list, {
    "check-done"(at) {
      const item = drafts[Number(at)];
      if (item) item.done = !item.done;
      paint();
    },
    "check-remove"(at) {
      drafts.splice(Number(at), 1);
      paint();
    },
    async "check-text"(at) {
      const item = drafts[Number(at)];
      // An item that was a note is as long as that.
      const text = item && (await askText("내용 고치기", item.t, { ok: "저장", max: 1000 }));
      if (item && text) item.t = text;
      paint();
    },
  });
  const entry = $<HTMLInputElement>("#tm-sub", form);
  const takeEntry = (): void => {
    if (!entry?.value.trim()) return;
    drafts.push(...splitItems(entry.value).map((t) => ({ t, done: false })));
    entry.value = "";
    paint();
  };
  entry?.addEventListener("keydown", (event) => {
    if (event.key !== "Enter") return;
    // In a form, Enter would save the whole task.
    event.preventDefault();
    if (imeEnter(event)) takeEntry();
  });
  const tidy = $<HTMLButtonElement>("#tm-sub-tidy", form);
  tidy?.addEventListener("click", () => withButton(tidy, () => tidySubs(drafts, list, paint), "정리 중…"));
  paint();
  return takeEntry;
}
