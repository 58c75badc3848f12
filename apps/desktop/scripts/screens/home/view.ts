import { clock, KO_DAY, today } from "../../base/dates";
import { $$ } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { dotted } from "../../base/korean";
import { staffOf } from "../../core/people";
import { onceRead } from "../../core/records/once-read";
import { markScrollables } from "../../core/scrolling";
import { S } from "../../core/store";
import { av } from "../../pieces/people";
import { icon } from "../../ui/drawing/icons";
import { redraw } from "../../ui/drawing/redraw";
import { waitNote } from "../../ui/lists/empty";
import { wireLongLists } from "../../ui/lists/long-list";
import { dashLayout, isOffered, type Placed, WIDGET_KEYS, WIDGETS, type WidgetKey } from "./layout";
import { W_RENDER } from "./widgets";
import { widgetHead } from "./widgets/parts";

function greeting(hour: number): string {
  if (hour < 6) return "늦은 밤이에요";
  if (hour < 12) return "좋은 아침이에요";
  return hour < 18 ? "좋은 오후예요" : "수고 많으셨어요";
}

const editing = (): Markup =>
  S.dashEdit
    ? html`<button type="button" class="btn quiet" id="dash-reset" data-a="reset">기본 배치</button>
      <button type="button" class="btn" id="dash-undo" data-a="undo">취소</button>
      <button type="button" class="btn pri" id="dash-done" data-a="done">완료</button>`
    : html`<button type="button" class="ib" id="dash-edit" data-a="edit" title="대시보드 편집" aria-label="대시보드 편집">${icon("sliders-horizontal")}</button>`;

/** One's own face says how the day goes. The core paints its badge after each draw. */
function hero(): Markup {
  const { name, role } = staffOf(S.me);
  const now = new Date(clock());
  const day = `${today().replaceAll("-", ".")} ${KO_DAY[now.getDay()]}요일`;
  return html`<div class="hero"><div class="row keep grow">
      <button type="button" class="face" id="dash-me" aria-haspopup="true">${av(S.me, "lg")}<span class="av-e" id="dash-pe" aria-hidden="true"></span></button>
      <div class="grow"><h1 class="h1">${greeting(now.getHours())}, ${name}님</h1>
        <div class="sub">${dotted(day, role)}</div></div></div>
    ${editing()}</div>`;
}

const controls = (key: WidgetKey): Markup => {
  const { n, sizes } = WIDGETS[key];
  return html`<span class="wgt-c">${
    sizes.length > 1 &&
    html`<button type="button" class="ib sm" id="wgt-size-${key}" data-a="size" title="크기 변경" aria-label="${n} 크기 변경">${icon("maximize", "s")}</button>`
  }<button type="button" class="ib sm" id="wgt-drop-${key}" data-a="drop" title="제거" aria-label="${n} 제거">${icon("x", "s")}</button></span>`;
};

const bodyOf = (k: WidgetKey, cols: number, rows: number): Markup =>
  html`${onceRead(() => W_RENDER[k](cols, rows), html`${widgetHead(WIDGETS[k].n, "")}${waitNote()}`)}${S.dashEdit && controls(k)}`;

const sizeOf = ({ k, s }: Placed) => WIDGETS[k].sizes[s] ?? WIDGETS[k].sizes[0];

function widget(placed: Placed): Markup {
  const { k, s } = placed;
  const [cols, rows] = sizeOf(placed);
  return html`<section class="wgt" data-k="${k}" data-s="${s}" style="--cols:${cols};--rows:${rows}" aria-label="${WIDGETS[k].n}">${bodyOf(k, cols, rows)}</section>`;
}

/** What is pressed in a widget and changes no record is drawn there alone. */
export function drawWidget(k: WidgetKey): void {
  for (const box of $$(`#view .wgt[data-k="${k}"]`)) {
    redraw(box, bodyOf(k, ...sizeOf({ k, s: Number(box.dataset.s) })));
    wireLongLists(box);
    markScrollables(box);
  }
}

function tray(layout: readonly Placed[]): Markup {
  const left = WIDGET_KEYS.filter((key) => isOffered(key) && !layout.some(({ k }) => k === key));
  const add = (key: WidgetKey): Markup =>
    html`<button type="button" class="btn" id="wgt-add-${key}" data-a="place" data-k="${key}">+ ${WIDGETS[key].n}</button>`;
  return html`<section class="tray"><h2 class="sec-t">위젯 추가 <span class="sec-n">${left.length}</span></h2>
    ${left.length ? html`<div class="row">${left.map(add)}</div>` : html`<p class="nil">모든 위젯이 배치되어 있어요</p>`}</section>`;
}

export function homeView(): Markup {
  const layout = dashLayout();
  return html`${hero()}<div class="dash ${S.dashEdit && "editing"}">${layout.filter(({ k }) => isOffered(k)).map(widget)}</div>${S.dashEdit && tray(layout)}`;
}
