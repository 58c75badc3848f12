import type { Task } from "../../../../../contracts";
import { today } from "../../base/dates";
import { change, saveText } from "../../core/save";
import { find } from "../../core/store";
import { completeTask } from "../../core/tasks";
import { myTask, nudgeReq } from "../../domain/own-work";
import { tEnd } from "../../domain/work";
import type { Actions } from "../../ui/actions";
import { confetti } from "../../ui/confetti";
import { toast } from "../../ui/toast";
import { taskModal } from "./editor";
import { taskFilesModal } from "./files-dialog";
import { rangeModal } from "./range-dialog";
import { removeTask } from "./remove";
import { pressProgress } from "./row-drags";

type Act = (task: Task, button: HTMLElement, event: MouseEvent) => unknown;

/** The task of a row as it is now; the row may be older. */
const withTask =
  (run: Act): Actions[string] =>
  (id, button, event) => {
    const task = find("tasks", id);
    if (task) run(task, button, event);
    else toast("그 업무를 찾을 수 없어요");
  };

/** Opening works on every task, changing only on one's own. */
const withMine = (run: Act) =>
  withTask((task, button, event) => (myTask(task) ? run(task, button, event) : nudgeReq(task)));

function finished(early: number): string {
  if (early === 0) return "오늘 마감 업무를 완료했어요";
  return early > 0 ? `조기 완료 · 마감 ${early}일 전에 끝냈어요` : `완료 · 마감 ${-early}일 지남`;
}

async function reopen({ id }: Task): Promise<void> {
  const outcome = await change("tasks", id, (task) => {
    Object.assign(task, { done: null, prog: 0, earlyDays: null });
  });
  toast(outcome === "refused" ? "서버가 받지 않아 되돌리지 못했어요" : saveText(outcome, ""));
}

async function finish({ id }: Task, button: HTMLElement): Promise<void> {
  const spot = button.getBoundingClientRect();
  let early = 0;
  const outcome = await change("tasks", id, (task) => {
    early = completeTask(task);
  });
  toast(saveText(outcome, finished(early)));
  if (outcome === "taken") confetti(spot, early > 0 ? 18 : 12, early > 0 ? 120 : 62);
}

async function share({ id }: Task): Promise<void> {
  const outcome = await change("tasks", id, (task) => {
    task.shared = true;
    if (!tEnd(task)) task.start = task.due = today();
  });
  const refused = outcome === "refused";
  toast(refused ? "서버가 받지 않아 공유하지 못했어요" : saveText(outcome, "팀 캘린더에 공유했어요"));
}

export const rowActions: Actions = {
  tg: withMine((task, button) => (task.done ? reopen(task) : finish(task, button))),
  edit: (id) => taskModal(id),
  files: withTask(({ id }) => taskFilesModal(id)),
  prog: withMine((_, meter, event) => pressProgress(meter, event.clientX)),
  due: withMine(({ id }) => rangeModal(id)),
  sh: withMine(share),
  del: withMine(({ id }) => removeTask(id, "「이 업무」", "삭제했어요")),
};
