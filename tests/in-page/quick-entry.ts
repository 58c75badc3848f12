import { html } from "../../apps/desktop/scripts/base/html";
import { render, VIEWS } from "../../apps/desktop/scripts/core/render";
import { S } from "../../apps/desktop/scripts/core/store";

let draws = 0;

/** A plain screen with one field that outlives a redraw, a record whose text can be pressed, a row of choices and a player. */
export function show(): void {
  VIEWS.tasks = () => html`<b id="draws">${++draws}</b><input id="entry" class="field" data-keep>
    <div data-id="task"><div data-a="edit"><button data-a="edit">업무</button></div></div>
    <div data-chips="size"><button data-v="small">작게</button><button data-v="large">크게</button></div>
    <button data-close>닫기</button><iframe srcdoc="<input>"></iframe>`;
  S.route = "tasks";
  render();
}

/** What a colleague's change does to the screen one writes in. */
export const redraw = (): void => render();
