import type { Minutes, Task } from "../../../../../contracts";
import { cutText } from "../../../../../contracts/values";
import { nowISO } from "../../base/dates";
import { staffOf, taskMembers } from "../../core/people";
import { keptFromGone } from "../../core/records/missing";
import { changeAll, type Step, saveText } from "../../core/records/save";
import { DB, find, S } from "../../core/store";
import { newAct } from "../../domain/acts";
import { syncTaskToGCal } from "../../domain/calendar";
import { newTask, setTaskRange } from "../../domain/tasks/task";
import { tellAssigned } from "../../domain/tasks/tell";
import { inOrder, minutesName, type TaskKind, tEnd } from "../../domain/tasks/work";
import { confetti } from "../../ui/layers/confetti";
import { toast } from "../../ui/layers/toast";
import { type CheckDraft, followItems, itemsOf } from "./checklist";

/** What the editor's fields hold when they are stored. */
export interface TaskForm
  extends Pick<Task, "text" | "owners" | "time" | "prio" | "proj" | "crm" | "memo" | "private"> {
  start: string | null;
  due: string | null;
  kind: TaskKind | null;
  minutes: string;
  subs: CheckDraft[];
}

const SUMMARY = 160;

/** The advertiser's log gets the minutes once. Those of a private task stay private. */
function logMinutes(step: Step, task: Task): void {
  const { crm, proj, minutes, kind, text } = task;
  if (!crm || !minutes?.body || minutes.logged || task.private) return;
  const desc = minutes.body.length > SUMMARY ? `${cutText(minutes.body, SUMMARY)}…` : minutes.body;
  const type = kind === "conf" ? "memo" : "meet";
  step.add("acts", newAct(type, { crm, proj, title: `${minutesName(kind)} · ${text}`, desc }));
  minutes.logged = true;
}

const logAssigned = (
  step: Step,
  { proj, text }: Pick<Task, "proj" | "text">,
  people: readonly string[],
): void => {
  for (const id of people)
    step.add("acts", newAct("assign", { proj, title: "업무 배정", desc: `${staffOf(id).name} · ${text}` }));
};

const assignedTo = (people: readonly string[]): string =>
  people.length === 1 ? `${staffOf(people[0]).name}님에게 배정했어요` : `${people.length}명에게 배정했어요`;

const minutesOf = (body: string, before?: Minutes | null): Minutes | null =>
  body ? { body, by: S.me, at: nowISO(), ...(before?.logged && { logged: true }) } : null;

/** Stores what was changed in the dialog, over whatever colleagues have changed meanwhile. */
export async function saveTask(before: Task, typed: TaskForm): Promise<void> {
  const { id } = before;
  const { minutes, subs, start, due, owners, ...fields } = typed;
  const edited = { ...fields, owners, owner: owners[0] ?? "", subs: itemsOf(subs) };
  const differs = ([key, value]: [string, unknown]) =>
    JSON.stringify(value) !== JSON.stringify(before[key as keyof Task]);
  const changes = Object.fromEntries(Object.entries(edited).filter(differs));
  const range = inOrder(start ?? "", due ?? "");
  const notes = DB.sketches.filter(({ used }) => used === id);
  const notesBecome = followItems(before.subs ?? [], subs, notes);
  const added = owners.filter((one) => one !== S.me && !taskMembers(before).includes(one));

  const write = (task: Task): void => {
    Object.assign(task, changes);
    if (minutes !== (before.minutes?.body ?? "")) task.minutes = minutesOf(minutes, task.minutes);
    if (range[0] !== before.start || (range[1] ?? range[0]) !== before.due) setTaskRange(task, ...range);
  };
  if (keptFromGone("tasks", before, write)) return;
  const outcome = await changeAll((step) => {
    const edit = (task: Task): void => {
      write(task);
      logMinutes(step, task);
    };
    step.change("tasks", id, edit, before);
    for (const [note, become] of notesBecome)
      step.change("sketches", note, (sketch) => void Object.assign(sketch, become));
    logAssigned(step, typed, added);
  });
  const task = find("tasks", id);
  if (outcome === "refused" || !task) return;
  void syncTaskToGCal(task);
  tellAssigned(typed.text, added, tEnd(task) ?? "기한 미지정");
  // A colleague may have put it off meanwhile.
  const isLater = (range[1] ?? "") > (tEnd(before) ?? "");
  const postponed =
    isLater && task.pushes > before.pushes && `마감을 ${task.due}로 미뤘어요 · 연기 ${task.pushes}회째`;
  toast(saveText(outcome, added.length ? assignedTo(added) : postponed || "저장했습니다"));
}

/** `sketch` is the note the task was made from, `spot` the button that made it. */
export async function createTask(typed: TaskForm, sketch?: string, spot?: DOMRect): Promise<void> {
  const { minutes, subs: _, start, due, ...fields } = typed;
  const [first, last] = inOrder(start ?? "", due ?? "");
  const task = newTask({
    ...fields,
    owner: fields.owners[0] ?? S.me,
    start: first,
    due: last ?? first,
    minutes: minutesOf(minutes),
  });
  const others = task.owners.filter((id) => id !== S.me);

  const outcome = await changeAll((step) => {
    logMinutes(step, task);
    step.add("tasks", task);
    if (find("sketches", sketch))
      step.change("sketches", sketch ?? "", (note) => {
        note.used = task.id;
      });
    logAssigned(step, task, others);
  });
  if (outcome === "refused") return;
  void syncTaskToGCal(task);
  const day = tEnd(task);
  tellAssigned(task.text, others, day ? `${day} 마감` : "기한 미지정");
  if (outcome === "taken") confetti(spot, 16);
  toast(saveText(outcome, others.length ? assignedTo(others) : "업무를 만들었어요"));
}
