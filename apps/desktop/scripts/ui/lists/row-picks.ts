import { html, type Markup } from "../../base/html";
import { idOf } from "../hand/actions";
import { searchNow } from "./filter-bar";
import { idsIn } from "./long-list";

/** Choosing rows of a long list by their boxes. The whole list counts, not only the rows that are drawn. */

const box = (attribute: Markup, title: string, on: boolean, name = title): Markup =>
  html`<input type="checkbox" class="ck-i" ${attribute} title="${title}" aria-label="${name}"${on && html` checked`}>`;

/** Says which row it is for. Its name also leads the focus back to it after a draw: ticking goes on by keyboard. */
export const pickBox = (list: string, on: boolean, row: string): Markup =>
  box(html`data-pick="${list}" data-a="pick"`, "선택", on, `${row} 선택`.trim());

/** In the heading: takes everything the list shows, or lets go of it. */
export const pickAllBox = (list: string, on: boolean): Markup =>
  box(html`data-pick-all="${list}" id="${list}-all"`, "보이는 것 전체 선택", on);

/** The row pressed last in each list: with Shift, the next press takes everything from there on. */
const lastPressed = new Map<string, string>();

function pressed(list: string, id: string, withShift: boolean): readonly string[] {
  const ids = idsIn(list);
  const [from, to] = [ids.indexOf(lastPressed.get(list) ?? ""), ids.indexOf(id)];
  if (withShift && from >= 0 && to >= 0) return ids.slice(Math.min(from, to), Math.max(from, to) + 1);
  return [id];
}

/** With the first chosen row comes a bar above the list. The next row stays where the pointer finds it. */
function inPlace(view: HTMLElement, box: HTMLElement, act: () => void): void {
  const top = () => box.getBoundingClientRect().top;
  const before = top();
  act();
  if (box.isConnected) view.scrollTop += top() - before;
}

/** `take` gets the rows that a press puts into the selection, or takes out of it. `view` is what scrolls. */
export function wirePicks(
  view: HTMLElement,
  take: (ids: readonly string[], on: boolean) => void,
  signal: AbortSignal,
): void {
  view.addEventListener(
    "click",
    (event) => {
      const target = event.target as HTMLInputElement;
      const { pick, pickAll } = target.dataset;
      if (!pick && !pickAll) return;
      // The row behind the box would open.
      event.stopPropagation();
      const [id, isOn] = [idOf(target), target.checked];
      if (pickAll) searchNow();
      const ids = pick ? pressed(pick, id, event.shiftKey) : idsIn(pickAll ?? "");
      inPlace(view, target, () => take(ids, isOn));
      if (pick) lastPressed.set(pick, id);
    },
    { capture: true, signal },
  );
}
