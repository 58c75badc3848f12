import { $, onResize, write } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { withLastLine } from "./field-text";

/** A place on paper, or in a line of facts, that is written in where it stands. */
export interface Spot {
  /** Where its text lives in the record. */
  field: string;
  text: string;
  /** What to write here, shown while nobody has. */
  hint: string;
  /** Several lines; else Enter ends the writing. */
  lines?: boolean;
  /** Other than on paper, and more classes: "edit", "doc-e slot". */
  look?: string;
  /** What assistive software calls it, where the hint is only an example. */
  name?: string;
  /** Further attributes. */
  more?: Markup;
}

export const spot = ({ field, text, hint, lines = false, look = "doc-e", name = hint, more }: Spot): Markup =>
  html`<span class="${look}" contenteditable="plaintext-only" spellcheck="false" role="textbox" aria-multiline="${String(lines)}" aria-label="${name}" data-field="${field}" data-ph="${hint}"${more && html` ${more}`}>${lines ? withLastLine(text) : text}</span>`;

/** The last thing that was pressed is Tab. */
let byTab = false;
for (const press of ["keydown", "pointerdown"])
  window.addEventListener(
    press,
    (event) => {
      byTab = event instanceof KeyboardEvent && event.key === "Tab";
    },
    true,
  );
/** As in any field of one line, what somebody types after Tab takes the place of what stands there. */
document.addEventListener("focusin", ({ target }) => {
  if (byTab && target instanceof HTMLElement && target.matches("[contenteditable][aria-multiline=false]"))
    getSelection()?.selectAllChildren(target);
});

/** A quiet word above the paper, for what can be done with the document. */
export const docTool = (act: string, label: string, { look = "quiet", title = "" } = {}): Markup =>
  html`<button type="button" class="btn sm ${look}" data-a="${act}"${title && html` title="${title}"`}>${label}</button>`;

/** A screen on which a document is written: its tools above, the paper, and what belongs to it at the side. */
export const paperScreen = (
  id: string,
  { tools, notice, paper, side }: Record<"tools" | "paper" | "side", Markup> & { notice?: Markup },
): Markup => html`<div data-id="${id}">
  <div class="docbar">${tools}</div>${notice}
  <div class="split end papers"><div class="desk">${paper}</div>
    <aside class="card pad panel no-print">${side}</aside></div></div>`;

const AUTOSAVES = "칸에서 손을 떼면 저장됩니다";
const BRIEFLY_MS = 2000;

/** The document that was saved a moment ago: the screen may be drawn while it says so. */
let justSaved: string | undefined;
let fading: number | undefined;

interface Saving {
  isNew?: boolean;
  /** The server lacks something of it, after a failed attempt. */
  isUnsent?: boolean;
  /** The document's id. */
  paper?: string;
}

function savedText(day: string, { isUnsent, paper }: Saving): string {
  if (isUnsent) return "저장 못 함 · 연결 확인";
  return paper && paper === justSaved ? "방금 저장했습니다" : `저장됨 · ${day}`;
}

/** Says above a document how its saving goes. `day` is the day of its last change. */
export function saveMark(day: string, saving: Saving = {}): Markup {
  if (saving.isNew)
    return html`<span class="note left" data-save-mark="${saving.paper}" role="status" title="저장을 눌러야 남습니다">아직 저장 안 함</span>`;
  const isFresh = !saving.isUnsent && !!saving.paper && saving.paper === justSaved;
  return html`<span class="note left ${isFresh && "t-ok"}" data-save-mark="${saving.paper}" role="status" title="${AUTOSAVES}">${savedText(day, saving)}</span>`;
}

/** Says for a moment that the document was saved. */
export function showSaved(day: string, paper: string): void {
  const show = (): void => {
    // Another document may be open by now.
    const mark = $(`[data-save-mark="${CSS.escape(paper)}"]`);
    mark?.classList.toggle("t-ok", paper === justSaved);
    write(mark, savedText(day, { paper }));
  };
  clearTimeout(fading);
  justSaved = paper;
  show();
  fading = window.setTimeout(() => {
    justSaved = undefined;
    show();
  }, BRIEFLY_MS);
}

/** In a narrow window the tools take a second line: what keeps its place beside the paper stays below them. */
function keepBelow(tools: HTMLElement | null, papers: HTMLElement | null, signal?: AbortSignal): void {
  if (!tools || !papers) return;
  onResize(tools, () => papers.style.setProperty("--under", `${tools.offsetHeight}px`), signal);
}

/** The paper that each screen last showed, and where its list was left. */
const places = new Map<string, { paper: string; top: number }>();

/** A paper opens at its beginning, and the list it was opened from comes back to where it was left. Call it at each draw. */
export function keepPlace(screen: string, view: HTMLElement, paper = "", signal?: AbortSignal): void {
  const place = places.get(screen) ?? { paper, top: 0 };
  if (place.paper !== paper) view.scrollTop = paper ? 0 : place.top;
  places.set(screen, { ...place, paper });
  if (paper) {
    keepBelow($(".docbar", view), $(".papers", view), signal);
    return;
  }
  const remember = () => places.set(screen, { paper, top: view.scrollTop });
  view.addEventListener("scroll", remember, { signal, passive: true });
}
