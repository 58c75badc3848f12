import type { Task } from "../../../../../contracts";
import { canAssign } from "../../core/access";
import { isMember, type Owned, politeName, taskMembers } from "../../core/people";
import { findOrTell } from "../../core/records/missing";
import { find, S } from "../../core/store";
import { toast } from "../../ui/layers/toast";

const isLeftBehind = (task: Owned): boolean => !taskMembers(task).some((id) => find("staff", id));

/**
 * Only who works on a task may move, finish or change it, and whoever assigns work once all of them have left the
 * company. Every screen asks this one test first.
 */
export const myTask = (task: Owned | undefined): boolean =>
  !task || isMember(task, S.me) || (canAssign() && isLeftBehind(task));

/** Said instead of a change that `myTask` refuses. */
export const nudgeReq = ({ owner }: Owned): void =>
  toast(`${politeName(owner)} 업무예요 — 바꾸려면 「업무 요청」 으로 부탁하세요`);

/** A task as it is now, for somebody about to change it. When they cannot, they hear why and get nothing. */
export function taskToChange(id: string): Task | undefined {
  const task = findOrTell("tasks", id);
  if (!task || myTask(task)) return task;
  nudgeReq(task);
  return undefined;
}

/** Who gave the work. The server notes who accepted a request as the maker of its task, so the request tells. */
export const givenBy = (task: Pick<Task, "by" | "fromReq">): string | null =>
  find("taskreqs", task.fromReq)?.by ?? task.by;
