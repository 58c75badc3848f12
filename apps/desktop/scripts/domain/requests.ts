import type { FileRecord, TaskRequest } from "../../../../contracts";
import { newId } from "../../../../contracts/ids";
import { nowISO } from "../base/dates";
import { filesOf } from "../core/files";
import { DB, S } from "../core/store";

/**
 * Work that one colleague asks of another. A request becomes a task only when the other accepts it; one that was
 * declined stays on record with its reason.
 */
export const newRequest = (fields: Partial<TaskRequest> & Pick<TaskRequest, "to" | "text">): TaskRequest => ({
  id: newId(),
  by: S.me,
  due: null,
  prio: "normal",
  proj: null,
  memo: "",
  status: "wait",
  at: nowISO(),
  editedAt: null,
  reject: null,
  okAt: null,
  taskId: null,
  ...fields,
});

/** Requests that wait for the present person, and those of theirs that wait for a colleague. */
export const REQ_MINE = (): TaskRequest[] =>
  DB.taskreqs.filter(({ to, status }) => to === S.me && status === "wait");
export const REQ_SENT = (): TaskRequest[] =>
  DB.taskreqs.filter(({ by, status }) => by === S.me && status === "wait");

/** All that the team asked of each other, newest first. */
export const REQ_ALL = (): TaskRequest[] =>
  DB.taskreqs.toSorted((a, b) => ((a.at || "") < (b.at || "") ? 1 : (a.at || "") > (b.at || "") ? -1 : 0));

export const reqFilesOf = (requestId: string): FileRecord[] =>
  filesOf().filter(({ taskreq }) => taskreq === requestId);

export const REQ_STATUS: Record<TaskRequest["status"], readonly [label: string, tone: string]> = {
  wait: ["대기 중", "warn"],
  ok: ["수락함", "ok"],
  no: ["거절함", "bad"],
};
