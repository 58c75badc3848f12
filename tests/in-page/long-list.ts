import { html } from "../../apps/desktop/scripts/base/html";
import { render, VIEWS, WIRE } from "../../apps/desktop/scripts/core/render";
import { S } from "../../apps/desktop/scripts/core/store";
import { longList, wireLongLists } from "../../apps/desktop/scripts/ui/long-list";

const NUMBERS = Array.from({ length: 2000 }, (_, at) => at);
let drawings = 0;

/** A screen with thousands of rows. */
export function show(): void {
  VIEWS.tasks = () =>
    html`<ul id="long">${longList("numbers", NUMBERS, (at) => html`<li style="height: 60px">${at}</li>`)}</ul>`;
  WIRE.tasks = wireLongLists;
  S.route = "tasks";
  render();
}

/** Moves down in the list and counts from then on how often rows are added. */
export function jump(row: number): void {
  const list = document.getElementById("long");
  if (list) new MutationObserver(() => drawings++).observe(list, { childList: true });
  document.getElementById("view")?.scrollTo(0, row * 60);
}

export const timesDrawn = (): number => drawings;
