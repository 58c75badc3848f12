import type { CheckItem, Sketch, Task } from "../../../../../contracts";
import { type Outcome, worstOf } from "../../../backend/outcome";
import { changeAll, changeEach } from "../../core/records/save";
import { find } from "../../core/store";
import { skItems, subsWithout } from "./sketches";

/**
 * A note's item in the checklist of its task, before the note was moved: where it stood, and how many had the
 * same words.
 */
interface Stand {
  task: string;
  text: string;
  count: number;
  item?: CheckItem | undefined;
  at: number;
}

const countOf = ({ subs }: Pick<Task, "subs">, text: string): number =>
  subs.filter(({ t }) => t === text).length;

/** As it stood: whatever colleagues have done with other items meanwhile stays. */
function standAgain(task: Task, { text, count, item, at }: Stand): void {
  const now = countOf(task, text);
  if (now < count && item) task.subs = task.subs.toSpliced(at, 0, item);
  if (now > count)
    task.subs = task.subs.toSpliced(
      task.subs.findLastIndex(({ t }) => t === text),
      1,
    );
}

/**
 * Moves notes into a task, or out of theirs when `to` is null. Each has one item, in the checklist of the task that it
 * belongs to, and takes it along. Either all of that happens or nothing: the server may refuse one half of it. `made`
 * is the task itself when it is new; its checklist holds the items already.
 */
export async function moveNotes(notes: readonly Sketch[], to: string | null, made?: Task): Promise<Outcome> {
  const before = notes.map(({ id, used }) => ({ id, used }));
  const stands: Stand[] = [];
  const left = new Set<string>();
  for (const id of new Set(notes.flatMap(({ used }) => used ?? []))) {
    const task = find("tasks", id);
    if (!task) continue;
    const items = skItems(task);
    for (const note of notes) {
      const item = note.used === id ? items.get(note.id) : undefined;
      if (!item) continue;
      left.add(id);
      stands.push({
        task: id,
        text: note.t,
        count: countOf(task, note.t),
        item,
        at: task.subs.indexOf(item),
      });
    }
  }
  const target = made ? undefined : find("tasks", to);
  if (target)
    for (const { t } of notes) stands.push({ task: target.id, text: t, count: countOf(target, t), at: 0 });

  const outcomes = await changeEach((step) => {
    for (const id of left)
      step.change("tasks", id, (task) => {
        task.subs = subsWithout(task, notes);
      });
    if (made) step.add("tasks", made);
    if (target)
      step.change("tasks", target.id, (task) => {
        task.subs = [...(task.subs ?? []), ...notes.map(({ t }) => ({ t, done: false }))];
      });
    step.change(
      "sketches",
      before.map(({ id }) => id),
      (note) => {
        note.used = to;
      },
    );
  });
  const outcome = worstOf(Object.values(outcomes));
  if (outcome !== "refused") return outcome;
  await changeAll((step) => {
    for (const stand of stands.sort((a, b) => a.at - b.at))
      if (find("tasks", stand.task)) step.change("tasks", stand.task, (task) => standAgain(task, stand));
    for (const { id, used } of before)
      if (find("sketches", id))
        step.change("sketches", id, (note) => {
          note.used = find("tasks", used) ? used : null;
        });
    // The new task was made for these notes alone.
    if (made && find("tasks", made.id)) step.remove("tasks", made.id);
  });
  return outcome;
}
