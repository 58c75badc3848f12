import { html } from "../../apps/desktop/scripts/base/html";
import { render, VIEWS, WIRE } from "../../apps/desktop/scripts/core/render";
import { S } from "../../apps/desktop/scripts/core/store";
import { wireActions } from "../../apps/desktop/scripts/ui/hand/actions";

let pressed = 0;

/** Rows that colleagues move about, each with a field, a box that scrolls, a button and a player. */
export function show(ids: readonly string[]): void {
  VIEWS.tasks = () =>
    html`<p>${ids.length}</p><ul>${ids.map(
      (id) => html`<li data-id="${id}"><input class="field" data-keep>
      <div class="box" style="height:40px;overflow:auto"><div style="height:400px">${id}</div></div>
      <button class="btn" data-a="press">${ids.length}</button><iframe srcdoc="<input>"></iframe></li>`,
    )}</ul>`;
  WIRE.tasks = (view, signal) => wireActions(view, { press: () => void pressed++ }, signal);
  S.route = "tasks";
  render();
}

export const presses = (): number => pressed;
