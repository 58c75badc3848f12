import type { FileRecord, TaskRequest } from "../../../../contracts";
import { newRecord } from "../../../../contracts/new-record";
import { dDiff, newerFirst, nowISO, today } from "../base/dates";
import { filesOf } from "../core/files";
import { DB, S } from "../core/store";
import { ddTxt } from "./work";

/**
 * Work that one colleague asks of another. A request becomes a task only when the other accepts it; one that was
 * declined stays on record with its reason.
 */
export const newRequest = (fields: Partial<TaskRequest> & Pick<TaskRequest, "to" | "text">): TaskRequest =>
  newRecord("taskreqs", { by: S.me, at: nowISO(), ...fields });

/** The present person is asked and has not answered. */
export const isMyTurn = ({ to, status }: TaskRequest): boolean => to === S.me && status === "wait";
/** The present person asked, and may still change it or take it back. */
export const isMyOpen = ({ by, status }: TaskRequest): boolean => by === S.me && status === "wait";

export const REQ_MINE = (): TaskRequest[] => DB.taskreqs.filter(isMyTurn);
export const REQ_SENT = (): TaskRequest[] => DB.taskreqs.filter(isMyOpen);

/** All that the team asked of each other, newest first. */
export const REQ_ALL = (): TaskRequest[] => DB.taskreqs.toSorted(newerFirst);

export const reqFilesOf = (requestId: string): FileRecord[] =>
  filesOf().filter(({ taskreq }) => taskreq === requestId);

/** "08-07 까지 (D-1)". */
export const untilText = ({ due }: Pick<TaskRequest, "due">): string =>
  due ? `${due.slice(5)} 까지 (${ddTxt(dDiff(today(), due))})` : "기한 없음";
