import { html } from "../../apps/desktop/scripts/base/html";
import { render, VIEWS, WIRE } from "../../apps/desktop/scripts/core/render";
import { S } from "../../apps/desktop/scripts/core/store";
import { idOf } from "../../apps/desktop/scripts/ui/hand/actions";
import { wireCarry } from "../../apps/desktop/scripts/ui/hand/carry";

const LANES = ["예정", "진행중", "완료", "잠김"];
const cards = new Map([
  ["a", "예정"],
  ["b", "진행중"],
]);

/** A board of four columns, the last of which takes nothing. */
export function show(): void {
  VIEWS.tasks = () =>
    html`<div class="board">${LANES.map(
      (lane) =>
        html`<section class="lane" data-lane="${lane}"><h2 class="lane-h">${lane}</h2>${[...cards].map(
          ([id, own]) =>
            own === lane &&
            html`<article class="kcard" draggable="true" data-id="${id}"><button type="button" data-a="open">카드 ${id}</button></article>`,
        )}</section>`,
    )}</div>`;
  WIRE.tasks = (view, signal) =>
    wireCarry(
      view,
      ".kcard",
      (card) => {
        const id = idOf(card);
        return {
          text: id,
          to: ".lane",
          fits: ({ dataset }) => dataset.lane !== "잠김" && dataset.lane !== cards.get(id),
          drop({ dataset }) {
            cards.set(id, dataset.lane ?? "");
            render();
          },
        };
      },
      signal,
    );
  S.route = "tasks";
  render();
}

export const draw = (): void => render();
export const laneOf = (id: string): string | undefined => cards.get(id);
