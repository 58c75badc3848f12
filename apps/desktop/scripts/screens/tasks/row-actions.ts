import type { Task } from "../../../../../contracts";
import { today } from "../../base/dates";
import { change, conclude, saveText } from "../../core/records/save";
import { taskToChange } from "../../domain/tasks/own";
import { completeOpen } from "../../domain/tasks/task";
import { tEnd } from "../../domain/tasks/work";
import type { Actions } from "../../ui/hand/actions";
import { confetti } from "../../ui/layers/confetti";
import { toast } from "../../ui/layers/toast";
import { taskModal } from "./editor";
import { taskFilesModal } from "./files-dialog";
import { rangeModal } from "./range-dialog";
import { removeTask } from "./remove";
import { pressProgress } from "./row-drags";

/** Opening works on every task, changing only on one's own. */
const onOwn =
  (run: (task: Task, button: HTMLElement, event: MouseEvent) => unknown): Actions[string] =>
  (id, button, event) => {
    const task = taskToChange(id);
    if (task) run(task, button, event);
  };

function finished(early: number): string {
  if (early === 0) return "오늘 마감 업무를 완료했어요";
  return early > 0 ? `조기 완료 · 마감 ${early}일 전에 끝냈어요` : `완료 · 마감 ${-early}일 지남`;
}

async function reopen({ id }: Task): Promise<void> {
  const outcome = await change("tasks", id, (task) => {
    Object.assign(task, { done: null, prog: 0, earlyDays: null });
  });
  toast(saveText(outcome, "", "서버가 받지 않아 되돌리지 못했어요"));
}

async function finish({ id }: Task, button: HTMLElement): Promise<void> {
  const spot = button.getBoundingClientRect();
  let early = 0;
  const outcome = await conclude("tasks", id, (task) => {
    early = completeOpen(task);
  });
  toast(saveText(outcome, finished(early)));
  if (outcome === "taken") confetti(spot, early > 0 ? 18 : 12, early > 0 ? 120 : 62);
}

async function share({ id }: Task): Promise<void> {
  const outcome = await conclude("tasks", id, (task) => {
    task.shared = true;
    if (!tEnd(task)) task.start = task.due = today();
  });
  toast(saveText(outcome, "팀 캘린더에 공유했어요", "서버가 받지 않아 공유하지 못했어요"));
}

export const rowActions: Actions = {
  tg: onOwn((task, button) => (task.done ? reopen(task) : finish(task, button))),
  edit: (id) => taskModal(id),
  files: (id) => taskFilesModal(id),
  prog: onOwn((_, meter, event) => pressProgress(meter, event)),
  due: onOwn(({ id }) => rangeModal(id)),
  sh: onOwn(share),
  del: onOwn(({ id }) => removeTask(id, "「이 업무」", "삭제했어요")),
};
