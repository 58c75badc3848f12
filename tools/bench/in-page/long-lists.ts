/*
 * Puts a screen of its own in place of the task screen, with a search field above one long list,
 * and scrolls through it while measuring. `show` sets the shared `words` and `look`, registers the
 * view and its wiring, and renders; each later render reads the two again. `scroll` then works on
 * the `#view` that stands there, so it needs `show` first.
 */
import { today } from "../../../apps/desktop/scripts/base/dates";
import { html, type Markup } from "../../../apps/desktop/scripts/base/html";
import { render, VIEWS, WIRE } from "../../../apps/desktop/scripts/core/render";
import { DB, S } from "../../../apps/desktop/scripts/core/store";
import { av } from "../../../apps/desktop/scripts/pieces/people";
import { searchField, wireFilters } from "../../../apps/desktop/scripts/ui/lists/filter-bar";
import { longList, wireLongLists } from "../../../apps/desktop/scripts/ui/lists/long-list";
import { searchTexts } from "../../../apps/desktop/scripts/ui/lists/search-key";
import type { Brand } from "../../../contracts";
import { median } from "../../median";

const STEPS = 60;
const LEAP = 60_000;

export type Look = "table" | "cards";

/**
 * Kept outside the view, because a render builds the markup anew and the field has to get its text
 * back.
 */
let words = "";
let look: Look = "table";

const line = ({ id, brand, contact, email, phone, memo, owner }: Brand): Markup => html`
  <tr class="tr" data-id="${id}"><td class="td"><input type="checkbox" class="ck-i" aria-label="선택"></td>
    ${[brand, contact, email, phone, memo].map((text) => html`<td class="td"><input class="field sm" value="${text}" aria-label="칸"></td>`)}
    <td class="td">${av(owner, "sm")}</td></tr>`;

const card = ({ id, brand, contact, email, hue, owner }: Brand): Markup => html`
  <button type="button" class="card pad tap" data-id="${id}"><span class="who"><span class="hue" style="--h:${hue}">${brand.slice(0, 1)}</span>${brand}</span>
    <span class="note one">${contact} · ${email}</span>
    <span class="stages">${Array.from({ length: 4 }, () => html`<i class="stage"></i>`)}</span>
    <span class="row">${Array.from({ length: 12 }, () => html`<i class="dot"></i>`)}${av(owner, "sm")}</span></button>`;

/** A screen with so many advertisers and a field to search in. */
export function show(count: number, shown: Look): void {
  look = shown;
  words = "";
  const [example] = DB.crm;
  if (!example) throw new Error("The page holds no example data.");
  // Copies of one example differ in id, name and address, so a search for a number narrows the
  // list.
  DB.crm = Array.from({ length: count }, (_, at) => ({
    ...example,
    id: `b${at}`,
    brand: `보람상점 ${at}호점`,
    email: `hello${at}@boram.example`,
    at: today(),
  }));
  // Replaced before `render()`, which draws the view registered for the route. The filter runs
  // again with each draw.
  VIEWS.tasks = () => {
    const fits = searchTexts(words);
    const found = DB.crm.filter(({ brand, contact, email }) => fits(`${brand} ${contact} ${email}`));
    return html`<div class="sortbar">${searchField("find", words, "브랜드 찾기")}<span class="note">${found.length}건</span></div>${
      look === "table"
        ? html`<div class="card list across"><table class="tbl-g"><thead><tr><th class="th">브랜드</th></tr></thead><tbody>${longList("lines", found, line)}</tbody></table></div>`
        : html`<div class="cards" style="--min:300px">${longList("cards", found, card)}</div>`
    }`;
  };
  WIRE.tasks = (view, signal) => {
    wireLongLists(view);
    // Only stores the text. The redraw comes from `render`, which wireFilters receives beside it.
    const find = (text: string): void => {
      words = text;
    };
    wireFilters(view, { find }, render, signal);
  };
  S.route = "tasks";
  render();
  document.querySelector<HTMLElement>("#find")?.focus();
}

const nextFrame = () => new Promise((resume) => requestAnimationFrame(resume));

export interface Scrolled {
  /** Milliseconds for which the middle step held the page up. */
  step: number;
  /** Steps after which the window showed a place without a row. */
  bare: number;
  /** The most rows that were drawn at once. */
  most: number;
}

/** Down to the end and back, so many pixels a step at both ends of the list and in leaps between. */
export async function scroll(pixels: number): Promise<Scrolled> {
  const view = document.querySelector<HTMLElement>("#view");
  if (!view) throw new Error("The page shows no screen.");
  const { left, top, width, height } = view.getBoundingClientRect();
  const times: number[] = [];
  let [bare, most] = [0, 0];
  // Moves once and says whether the page moved. The browser holds `scrollTop` within its range, so
  // an unchanged value means that the end is reached, and such a step is not timed.
  const move = async (by: number): Promise<boolean> => {
    const before = view.scrollTop;
    const start = performance.now();
    view.scrollTop += by;
    if (view.scrollTop === before) return false;
    // The browser tells of it in the next frame only. Asking for a size makes it lay the page out now.
    view.dispatchEvent(new Event("scroll"));
    void view.scrollHeight;
    times.push(performance.now() - start);
    // Looks at three heights of the window, a third of the way across. A step counts once as bare,
    // even if all three points hit a `.rest`.
    const seen = [0.3, 0.6, 0.95].map((part) =>
      document.elementFromPoint(left + width / 3, top + height * part),
    );
    if (seen.some((element) => element?.closest(".rest"))) bare++;
    most = Math.max(most, view.querySelectorAll("[data-id]").length);
    // Waits outside the timed part, so the pause until the next frame is not counted.
    await nextFrame();
    return true;
  };
  // The first round goes down and the second up. Each takes 60 small steps, leaps to the end,
  // takes 60 small steps back and leaps to the same end again. At 100 pixels a step, the small
  // steps cover 6,000 pixels, and one leap covers 60,000.
  for (const way of [1, -1]) {
    for (let step = 0; step < STEPS; step++) await move(way * pixels);
    while (await move(way * LEAP));
    for (let step = 0; step < STEPS; step++) await move(-way * pixels);
    while (await move(way * LEAP));
  }
  // The median runs over small steps and leaps alike, so a single slow step hardly shows in it.
  return { step: median(times), bare, most };
}
