import { html, type Markup, nothing } from "../../base/html";
import { featureHidden } from "../../core/access";
import { hooks } from "../../core/hooks";
import { S } from "../../core/store";
import { icon } from "../../ui/drawing/icons";
import { screenHead } from "../../ui/drawing/screen-head";
import { bundlingOf } from "./bundle";
import { fence, skCard, skGroupCards } from "./cards";
import { type BoardNotes, boardNow, chosenNotes, fencesOf } from "./notes";
import { LOOSE_NOTES, run, switchedOff, viewNow } from "./state";
import { drawnStyles, isMapped } from "./surface";

const heading = ({ bound }: BoardNotes): Markup =>
  screenHead(
    "스케치",
    "아무 글자나 치면 바로 적혀요 · 긁어 모으면 업무가 돼요",
    bound > 0 && html`<button type="button" class="btn" data-a="sk-tidy">정리 ${bound}</button>`,
    { look: "hero sk-hero" },
  );

/** Switches each task's notes off and on. */
function keys({ groups, loose }: BoardNotes): Markup {
  if (!groups.length && !loose.length) return nothing;
  const off = switchedOff();
  const key = (id: string, label: string, count: string | number, hue?: number): Markup => {
    const isOff = off.has(id);
    return html`<button type="button" class="chip sm sk-key ${isOff && "off"} ${hue !== undefined && "hued"}" data-a="sk-key" data-id="${id}" aria-pressed="${String(!isOff)}" title="${isOff ? "눌러서 다시 보기" : "눌러서 숨기기"}"${hue !== undefined && html` style="--h:${hue}"`}><span class="one">${label}</span><span class="cap">${count}</span></button>`;
  };
  return html`<div class="strip sk-keys">
    <button type="button" class="chip sm ${!off.size && "on"}" data-a="sk-all" aria-pressed="${String(!off.size)}">전체 보기</button>
    ${groups.map(({ id, name, hue, task, done, all, notes }) => key(id, name, task ? `${done}/${all}` : notes.length, hue))}
    ${loose.length > 0 && key(LOOSE_NOTES, "안 묶인 것", loose.length)}</div>`;
}

/** Where the next note is written. It waits there unseen: a Korean syllable begins only in a field that has the focus. */
function writer(): Markup {
  const spot = S.skSpot;
  return html`<textarea id="sk-new" class="memo sk-new ${spot && "writes"}" rows="1" maxlength="1000" spellcheck="false" autocomplete="off" aria-label="새 쪽지"${spot && html` style="left:${spot.x}px;top:${spot.y}px"`}></textarea>`;
}

function emptyHint({ shown }: BoardNotes): Markup {
  if (shown.groups.length || shown.loose.length) return nothing;
  const [title, more] = switchedOff().size
    ? ["다 숨겨져 있어요", "위에서 전체 보기를 누르면 다 나와요"]
    : ["아무 글자나 쳐보세요", '"헤더 좀 바꿔야할듯" 처럼 대충 적어도 돼요'];
  return html`<div class="empty sk-empty"><div class="empty-i">✎</div><div class="empty-t">${title}</div>${more}</div>`;
}

/** What the bar says about the notes that are chosen. The guide pictures it with one when there are none. */
export function choiceText(board?: BoardNotes) {
  const notes = chosenNotes(board);
  const { label, hint = "" } = bundlingOf(notes);
  return { isShown: notes.length > 0, count: `${notes.length || 1}장`, label, hint };
}

function choiceBar(board: BoardNotes): Markup {
  const { isShown, count, label, hint } = choiceText(board);
  const clear = "선택 해제 (Esc)";
  return html`<div class="sk-bar no-print ${isShown && "shown"}" id="sk-bar"><b id="sk-bar-n">${count}</b>
    <button type="button" class="btn sm pri" id="sk-bar-do" data-a="sk-bundle" title="${hint}">${label}</button>
    <button type="button" class="ib sm danger" id="sk-bar-del" data-a="sk-delete" title="삭제 (Delete)" aria-label="삭제 (Delete)">${icon("trash-2", "s")}</button>
    <button type="button" class="ib sm" data-a="sk-clear" title="${clear}" aria-label="${clear}">${icon("x", "s")}</button></div>`;
}

const tool = (id: string, act: string, title: string, label: Markup | string, by = 0): Markup =>
  html`<button type="button" class="ib sm" id="${id}" data-a="${act}"${!!by && html` data-by="${by}"`} title="${title}" aria-label="${title}">${label}</button>`;

const zoomBar = (): Markup => html`<div class="sk-zoom no-print">
  ${tool("sk-zo", "sk-out", "축소", icon("minus", "s"), -1)}
  <button type="button" class="btn sm quiet num sk-z" id="sk-zn" data-a="sk-fit" title="전체 맞춤">${Math.round(viewNow().z * 100)}%</button>
  ${tool("sk-zi", "sk-in", "확대", icon("plus", "s"), 1)}
  ${tool("sk-full", "sk-full", "전체 화면 (Esc 로 나가기)", icon(S.skFull ? "minimize" : "maximize", "s"))}
  ${hooks.skPin && !featureHidden("sketch") && tool("sk-pin", "sk-pin", "작은 창으로 띄우기 — 다른 화면에서도 계속 적을 수 있어요", icon("sticky-note", "s"))}</div>`;

export const runText = (): string =>
  run().length ? `${run().length}번째 스케치 중 · Enter 로 업무 만들기` : "";

/** The person's own board. Its tools come before it, so that Shift+Tab leads from the board to them. */
export function sketchView(): Markup {
  const board = boardNow();
  const { shown } = board;
  const styles = drawnStyles();
  return html`${heading(board)}${keys(board)}
  <section class="fills sk-area ${S.skFull && "full"}">
    ${choiceBar(board)}
    ${zoomBar()}
    <div class="sk-map no-print ${isMapped() && "shown"}" id="sk-map" data-own title="누르면 그 자리로"></div>
    <div class="sk-run" id="sk-run" role="status">${runText()}</div>
    <div class="sk-board ${S.skSpot && "writing"}" id="sk-board" style="${styles.grid}" tabindex="-1" aria-label="스케치 보드">
      <div class="sk-canvas" id="sk-canvas" style="${styles.canvas}">${writer()}${fencesOf(board).map(fence)}${shown.loose.map((note) => skCard(note))}${shown.groups.map(skGroupCards)}<div class="sk-lasso" id="sk-lasso"></div></div>
      ${emptyHint(board)}
    </div>
  </section>
  <p class="note sk-tip no-print">아무 글자나 치면 새 쪽지 · Tab 이어 적기 · Enter 마치기 · Delete 지우기 · Space+끌기 이동 · ⌘+휠 확대</p>`;
}
