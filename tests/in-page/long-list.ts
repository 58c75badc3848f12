import { html } from "../../apps/desktop/scripts/base/html";
import { flushRealtimeRender, queueRealtimeRender } from "../../apps/desktop/scripts/core/records/realtime";
import { render, VIEWS, WIRE } from "../../apps/desktop/scripts/core/render";
import { S } from "../../apps/desktop/scripts/core/store";
import { longList, showRow, wireLongLists } from "../../apps/desktop/scripts/ui/lists/long-list";
import { pickAllBox, pickBox, wirePicks } from "../../apps/desktop/scripts/ui/lists/row-picks";

const NUMBERS = Array.from({ length: 2000 }, (_, at) => ({ id: String(at) }));
const picked = new Set<string>();
let drawings = 0;

/** A screen with thousands of rows, some of them higher than others. */
export function show(): void {
  VIEWS.tasks = () => html`${pickAllBox("numbers", picked.size === NUMBERS.length)}
    <ul id="long">${longList(
      "numbers",
      NUMBERS,
      ({ id }) =>
        html`<li style="height:${Number(id) % 3 ? 60 : 75}px" data-id="${id}">${pickBox("numbers", picked.has(id), id)}
          <span>${id}</span><input data-keep aria-label="메모"></li>`,
    )}</ul>`;
  WIRE.tasks = (view, signal) => {
    wireLongLists(view);
    wirePicks(
      view,
      (ids, on) => {
        for (const id of ids) on ? picked.add(id) : picked.delete(id);
        render();
      },
      signal,
    );
  };
  S.route = "tasks";
  render();
}

/** Moves down in the list and counts from then on how often rows are added. */
export function jump(row: number): void {
  const list = document.getElementById("long");
  if (list) new MutationObserver(() => drawings++).observe(list, { childList: true });
  document.getElementById("view")?.scrollTo(0, row * 65);
}

export const draw = (): void => render();
/** Colleagues put so many on top, and with them the first row that stands whole in the window. */
export function addOnTop(many: number): void {
  const rows = [...document.querySelectorAll<HTMLElement>("#long > [data-id]")];
  const top = document.getElementById("view")?.getBoundingClientRect().top ?? 0;
  const first = rows.find((row) => row.getBoundingClientRect().top > top)?.dataset.id;
  const at = NUMBERS.findIndex(({ id }) => id === first);
  const fresh = Array.from({ length: many }, (_, step) => ({ id: `${NUMBERS.length + step}` }));
  NUMBERS.unshift(...fresh, ...NUMBERS.splice(at, 1));
  queueRealtimeRender();
  flushRealtimeRender();
}
export const timesDrawn = (): number => drawings;
export const goTo = (id: string): void => showRow("numbers", id, "input[data-keep]");
export const howManyPicked = (): number => picked.size;
