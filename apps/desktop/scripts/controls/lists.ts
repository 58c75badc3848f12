import type { Brand } from "../../../../contracts";
import { $ } from "../base/dom";
import { html, type Markup } from "../base/html";
import { WEEKS } from "../domain/brands/contacts";
import { brandTile, freshPill, stageButtons, stageLines, stepper, weeksOf } from "../pieces/brands";
import { redraw } from "../ui/drawing/redraw";
import { ring } from "../ui/drawing/ring";
import { wireSeg } from "../ui/fields/segment";
import { idOf } from "../ui/hand/actions";
import { wireCarry } from "../ui/hand/carry";
import {
  filterMenu,
  filterSwitch,
  type ListView,
  searchField,
  vtog,
  wireFilters,
} from "../ui/lists/filter-bar";
import { longList, wireLongLists } from "../ui/lists/long-list";
import { pickAllBox, pickBox, wirePicks } from "../ui/lists/row-picks";
import { searchTexts } from "../ui/lists/search-key";
import type { Sample } from "./layers";

const STAGES = ["new", "contacted", "nego", "live", "lost"] as const satisfies readonly Brand["stage"][];
const NAMES = ["보람상점", "다솜하우스", "늘봄식탁", "루담 스킨랩", "온유랑 커피"];
const shops = Array.from({ length: 2000 }, (_, at) => ({
  id: `shop${at}`,
  brand: `${NAMES[at % NAMES.length]} ${at + 1}호점`,
  hue: (at * 47) % 360,
  stage: STAGES[at % STAGES.length] ?? "new",
  days: at % 20,
}));
type Shop = (typeof shops)[number];

let words = "";
let stage = "all";
let look: ListView = "grid";
const picked = new Set<string>();

const row = ({ id, days, ...shop }: Shop): Markup =>
  html`<tr class="tr ${picked.has(id) && "on"}" data-id="${id}"><td class="td">${pickBox("shops", picked.has(id), shop.brand)}</td><td class="td"><span class="who">${brandTile(shop)}${shop.brand}</span></td><td class="td">${stageLines(shop.stage)}</td><td class="td">${freshPill(days)}</td></tr>`;
const card = ({ id, days, ...shop }: Shop): Markup =>
  html`<button type="button" class="card pad tap roomy" data-id="${id}"><span class="row keep">${brandTile(shop)}<span class="grow it-t one">${shop.brand}</span></span>${stepper(shop.stage)}${freshPill(days)}</button>`;

function shopList(): Markup {
  const fits = searchTexts(words);
  const found = shops.filter((shop) => fits(shop.brand) && (stage === "all" || shop.stage === stage));
  const stages = [{ value: "all", label: "단계 전체" }, ...STAGES.map((key) => ({ value: key, label: key }))];
  const all = found.length > 0 && found.every(({ id }) => picked.has(id));
  return html`<div class="sortbar">${searchField("shop-q", words, "브랜드 찾기")}${filterMenu("shop-stage", "단계", stages, stage)}${vtog("shop-view", look, true)}<span class="note">${found.length}건 · ${picked.size}건 선택</span></div>
    <div class="vscroll" style="height:340px">${
      look === "grid"
        ? html`<div class="cards" style="--min:220px">${longList("shop-cards", found, card)}</div>`
        : html`<div class="card list"><table class="tbl-g"><thead><tr><th class="th stick">${pickAllBox("shops", all)}</th><th class="th stick">브랜드</th><th class="th stick">진행 단계</th><th class="th stick">최근 접촉</th></tr></thead><tbody>${longList("shops", found, row)}</tbody></table></div>`
    }</div>`;
}

const lanes = ["예정", "진행중", "완료"];
const cards = new Map([
  ["다솜하우스 브랜드 영상", "예정"],
  ["보람상점 8월 캠페인", "진행중"],
  ["매거진 9호", "진행중"],
]);
const board = (): Markup =>
  html`<div class="board">${lanes.map((lane) => {
    const own = [...cards].filter(([, at]) => at === lane);
    return html`<section class="lane" data-lane="${lane}"><h3 class="lane-h">${lane} <span class="sec-n">${own.length}</span></h3>${own.map(([name]) => html`<button type="button" class="kcard" draggable="true" data-id="${name}"><b>${name}</b></button>`)}</section>`;
  })}</div>`;

const weeks = Array.from({ length: WEEKS }, (_, at) => [1, 0, 2, 1, 0, 1, 2, 3, 1, 0, 2, 3][at] ?? 0);

export const listSamples: Sample[] = [
  {
    names:
      "searchField · filterMenu · filterSwitch · vtog → wireFilters (ui/lists/filter-bar)   longList → wireLongLists · showRow (ui/lists/long-list)   pickBox · pickAllBox → wirePicks (ui/lists/row-picks)",
    broad: true,
    look: html`<div id="shop-list"></div>`,
  },
  {
    names:
      "board · lane · lane-h · over · kcard · dim → wireCarry (ui/hand/carry): by mouse, or arrow keys and Enter",
    broad: true,
    look: html`<div id="card-board"></div>`,
  },
  {
    names: "sortbar keep · strip grow: choices that go on past the edge",
    look: html`<div class="sortbar keep"><div class="strip grow">${[...NAMES, ...NAMES].map((name, at) => html`<button type="button" class="chip ${!at && "on"}"><span class="av sm" style="--c:#8e4ec6">${name.slice(0, 1)}</span>${name}</button>`)}</div>${filterSwitch("sample-done", "완료 포함", false)}</div>`,
  },
  {
    names: "ring(percent, size, color)   (ui/drawing/ring)",
    look: html`<div class="row" style="gap:16px">${ring(44, 52)}${ring(100, 58, "var(--green)")}${ring(0, 58)}${ring(null)}</div>`,
  },
  {
    names:
      "hue · stages · slim · stage · past · on · lost · ends · spark   brandTile · stageLines · stepper · stageButtons · weeksOf · freshPill   (pieces/brands)",
    look: html`<div class="row">${(["", "lg", "xl"] as const).map((size) => brandTile({ brand: "보람상점", hue: 210 }, size))}${freshPill(0)}${freshPill(9)}${freshPill(16)}${freshPill(undefined)}</div>
      <div class="two below">${stepper("nego")}${stepper("lost")}</div><div class="below">${stageButtons("nego")}</div><div class="below">${stageButtons("lost")}</div><div class="below">${weeksOf({ weeks })}</div>`,
  },
];

/** A part of this page that draws itself anew, as a screen is drawn. */
function live(
  id: string,
  content: () => Markup,
  wire: (box: HTMLElement, signal: AbortSignal, draw: () => void) => void,
): void {
  const box = $(id);
  if (!box) return;
  let drawn = new AbortController();
  const draw = (): void => {
    redraw(box, content());
    drawn.abort();
    drawn = new AbortController();
    wire(box, drawn.signal, draw);
  };
  draw();
}

export function wireLists(): void {
  live("#shop-list", shopList, (box, signal, draw) => {
    wireLongLists(box);
    const filters = {
      "shop-q": (text: string) => {
        words = text;
      },
      "shop-stage": (key: string) => {
        stage = key;
      },
    };
    wireFilters(box, filters, draw, signal);
    wireSeg("shop-view", signal, (key) => {
      look = key as ListView;
      draw();
    });
    const take = (ids: readonly string[], on: boolean): void => {
      for (const id of ids) on ? picked.add(id) : picked.delete(id);
      draw();
    };
    wirePicks(box, take, signal);
  });
  live("#card-board", board, (box, signal, draw) => {
    const take = (card: HTMLElement) => ({
      text: idOf(card),
      to: ".lane",
      fits: ({ dataset }: HTMLElement) => dataset.lane !== cards.get(idOf(card)),
      drop: ({ dataset }: HTMLElement) => {
        cards.set(idOf(card), dataset.lane ?? "");
        draw();
      },
    });
    wireCarry(box, ".kcard", take, signal);
  });
}
