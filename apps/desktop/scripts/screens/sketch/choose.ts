import { $ } from "../../base/dom";
import { boardNow } from "./notes";
import { chosen } from "./state";
import { PICKED, type Surface, say } from "./surface";
import { choiceText } from "./view";

/** The notes of each group that is drawn as one, by its task. */
export type GroupNotes = ReadonlyMap<string, readonly string[]>;

export const groupNotes = (): GroupNotes =>
  new Map(boardNow().shown.groups.map(({ id, notes }) => [id, notes.map((note) => note.id)]));

/** Marks what is chosen, and says what can be done with it. Only what has changed is touched. */
export function choose(surface: Surface, next: ReadonlySet<string>, groups: GroupNotes): void {
  const all = chosen();
  if (next.size === all.size && [...next].every((id) => all.has(id))) return;
  const picked = new Set(next);
  all.clear();
  for (const id of picked) all.add(id);
  for (const [id, item] of surface.items) {
    const isOn = all.has(id) || !!groups.get(id)?.some((note) => all.has(note));
    if (isOn === item.isOn) continue;
    item.isOn = isOn;
    item.element.classList.toggle(PICKED, isOn);
    item.dot?.classList.toggle(PICKED, isOn);
  }
  const { isShown, count, label, hint } = choiceText();
  $("#sk-bar")?.classList.toggle("shown", isShown);
  say($("#sk-bar-n"), count);
  const button = $("#sk-bar-do");
  say(button, label);
  if (button) button.title = hint;
}
