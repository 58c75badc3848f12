import { html } from "../../apps/desktop/scripts/base/html";
import { render, VIEWS, WIRE } from "../../apps/desktop/scripts/core/render";
import * as board from "./carry";
import * as paper from "./paper";

const DRAWN_MS = 50;
let starts = 0;
let draws = 0;

const row = (id: string) =>
  html`<li data-id="${id}">${id}${id === "film" && html`<iframe srcdoc="player" height="40"></iframe>`}</li>`;

/**
 * The paper below a board of cards and a player whose row changes its place. Drawn twenty times a second, as if all
 * colleagues worked at once.
 */
export async function show(make: boolean): Promise<void> {
  board.show();
  const [cards, wireCards] = [VIEWS.tasks, WIRE.tasks];
  await paper.show({ make });
  const [words, wireWords] = [VIEWS.tasks, WIRE.tasks];
  VIEWS.tasks = () =>
    html`${cards?.()}<ul>${(++draws % 4 < 2 ? ["film", "note"] : ["note", "film"]).map(row)}</ul>${words?.()}`;
  WIRE.tasks = (view, signal) => {
    wireCards?.(view, signal);
    wireWords?.(view, signal);
  };
  document.addEventListener("load", ({ target }) => target instanceof HTMLIFrameElement && starts++, true);
  setInterval(render, DRAWN_MS);
}

/** How often the player has begun. */
export const filmStarts = (): number => starts;
export const { laneOf } = board;
