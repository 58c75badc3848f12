import type { FileRecord, TaskRequest } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { dDiff, newerFirst, nowISO, today } from "../../base/dates";
import { isPM } from "../../core/access";
import { pushNote } from "../../core/notes";
import { staffOf } from "../../core/people";
import { changeAll, type Outcome } from "../../core/records/save";
import { DB, find, S } from "../../core/store";
import { newAct } from "../acts";
import { filesOf } from "../files/links";
import { tellChat } from "./request-card";
import { ddTxt } from "./work";

type Asked = Partial<TaskRequest> & Pick<TaskRequest, "to" | "text">;

/** Tells the one who is asked. */
export const tellAsked = ({ to, text, due }: Pick<TaskRequest, "to" | "text" | "due">): void =>
  pushNote(to, {
    title: `업무 요청 · ${text}`,
    desc: `${staffOf(S.me).name}님이 요청 · ${due ? `${due} 까지 · ` : ""}수락하면 내 업무가 됩니다`,
    go: "tasks",
    kind: "req",
  });

/**
 * Asks a colleague for work, and tells of it: in the log, by a notice and by a card in the company chat. It becomes a
 * task only when the other accepts it; a request that was declined stays on record with its reason.
 */
export async function sendRequest(asked: Asked): Promise<Outcome> {
  const request = newRecord("taskreqs", { by: S.me, at: nowISO(), ...asked });
  const { to, text, proj } = request;
  const outcome = await changeAll((step) => {
    step.add("taskreqs", request);
    step.add("acts", newAct("assign", { proj, title: "업무 요청", desc: `${staffOf(to).name} · ${text}` }));
  });
  if (outcome === "refused") return outcome;
  tellAsked(request);
  void tellChat(request, "new");
  return outcome;
}

/** The present person is asked and has not answered. */
export const isMyTurn = ({ to, status }: TaskRequest): boolean => to === S.me && status === "wait";
/** The present person asked, and may still change it or take it back. */
export const isMyOpen = ({ by, status }: TaskRequest): boolean => by === S.me && status === "wait";

/** Nobody is left to answer what was asked of somebody who has gone: then a PM takes it back too. */
export const isUnanswerable = ({ to, status }: TaskRequest): boolean =>
  status === "wait" && !find("staff", to) && isPM();

export const REQ_MINE = (): TaskRequest[] => DB.taskreqs.filter(isMyTurn);
export const REQ_SENT = (): TaskRequest[] => DB.taskreqs.filter(isMyOpen);

/** All that the team asked of each other, newest first. */
export const REQ_ALL = (): TaskRequest[] => DB.taskreqs.toSorted(newerFirst);

export const reqFilesOf = (requestId: string): FileRecord[] =>
  filesOf().filter(({ taskreq }) => taskreq === requestId);

/** "08-07 까지 (D-1)". */
export const untilText = ({ due }: Pick<TaskRequest, "due">): string =>
  due ? `${due.slice(5)} 까지 (${ddTxt(dDiff(today(), due))})` : "기한 없음";
