import { $, fill } from "../../base/dom";
import { nothing } from "../../base/html";
import { boardNow } from "./notes";
import { chosen } from "./state";
import type { Surface } from "./surface";
import { choiceBar } from "./view";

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
    item.element.classList.toggle("on", isOn);
    item.dot?.classList.toggle("on", isOn);
  }
  const bar = $("#sk-bar");
  if (!bar) return;
  const content = choiceBar();
  fill(bar, content);
  bar.hidden = content === nothing;
}
