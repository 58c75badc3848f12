import { BACKEND_ERROR, BackendError, serverSaid } from "./errors";
import type { Job } from "./job";
import type { Ledger } from "./ledger";
import { changedFields } from "./merge";
import type { Loss, Outcome } from "./outcome";
import type { RecordServer } from "./records";

/** What becomes of a record that the server has not taken, and of the work in it. */

/** What sending one record of a collection needs. */
export interface Delivery {
  ledger: Ledger;
  server: RecordServer;
  tick(): number;
  lost(loss: Loss): void;
  tell(error: BackendError): void;
  /** A record that others may point at will never exist on the server. */
  unlink(id: string): void;
}

export const conflict = (
  name: string,
  userMessage: string,
  whyMessage: string,
  action: string,
): BackendError =>
  new BackendError(BACKEND_ERROR.CONFLICT, {
    message: userMessage,
    userMessage,
    whyMessage,
    action,
    provider: "api",
    operation: `collection.write:${name}`,
  });

/** For whoever has written into a record that is gone. */
export const deletedMeanwhile = (name: string): BackendError =>
  conflict(
    name,
    "수정하려는 항목을 다른 분이 삭제했어요.",
    "쓰시던 내용은 잃어버리지 않게 휴지통에 넣어 두었습니다.",
    "계속 필요하면 설정의 휴지통에서 되살려 주세요.",
  );

/** For whoever wants something back that the server neither gives back nor takes as new: it keeps the old id. */
export const keptByServer = (name: string): BackendError =>
  conflict(
    name,
    "이 서버에서는 삭제한 항목을 되살릴 수 없어요.",
    "잘못 누르신 게 아니에요. 회사 서버가 삭제한 항목을 돌려주지 않습니다.",
    "계속 필요하면 새로 만들어 주세요.",
  );

/** A colleague deleted what was being changed here. */
export function vanished({ ledger, lost, tell, unlink }: Delivery, id: string): Outcome {
  const record = ledger.standing(id);
  const known = ledger.known(id);
  const isChanged = record && !ledger.isClean(record);
  if (!known) unlink(id);
  ledger.forget(id);
  if (!isChanged) return "taken";
  lost({ why: "deleted", name: ledger.name, record, fields: changedFields(known, record) });
  // What was written in it is put away by now. Should it come back, it is compared with what the server had.
  if (known) ledger.departed.set(id, known);
  tell(deletedMeanwhile(ledger.name));
  return "refused";
}

type Meaning = "refused" | "malformed" | "vanished" | "later" | "wait";

/** What an answer that was no success means for the record it was about. */
export function meaningOf(error: BackendError, job: Job, onServer: boolean): Meaning {
  // Not the server's own words. A gateway may refuse one record for what stands in it; only the server's refusal puts
  // anything back. Otherwise the server was not reached, or its answer was lost.
  if (!serverSaid(error)) return error.code === BACKEND_ERROR.INTERNAL ? "later" : "wait";
  switch (error.status) {
    case 400:
      return job.removed ? "refused" : "malformed";
    case 403:
      return "refused";
    case 404:
      return onServer ? "vanished" : "later";
    case 401:
    case 429:
    case 503:
      return "wait";
    default:
      return "later";
  }
}

/** Whether nobody can say if the write went through, as after an error inside the server. */
function isUnheard(error: BackendError): boolean {
  if (serverSaid(error)) return error.status === 500;
  // What a gateway refuses has gone no further: the next try may say something else.
  const isTurnedAway = error.code === BACKEND_ERROR.INTERNAL && error.status < 500;
  return !isTurnedAway && error.code !== BACKEND_ERROR.AUTH_REQUIRED;
}

/** Settles one record by the server's answer, or leaves it waiting. */
export function settleFailure(delivery: Delivery, job: Job, error: BackendError): Outcome | "later" | "wait" {
  const { ledger, tell } = delivery;
  const { flying } = job;
  job.flying = undefined;
  job.why = error.code;
  if (isUnheard(error) && flying !== undefined && !job.hanging.includes(flying)) job.hanging.push(flying);
  const meaning = meaningOf(error, job, ledger.shadows.has(job.id));
  switch (meaning) {
    case "vanished":
      return vanished(delivery, job.id);
    case "malformed":
      job.hanging = job.hanging.filter((text) => text !== flying);
      // The record has been changed since that text was written: what stands there now has its own try.
      if (flying !== JSON.stringify(ledger.find(job.id))) return "later";
      job.malformed = flying;
      job.text = flying ?? job.text;
      tell(error);
      return "refused";
    case "refused":
      // A change that hangs may be allowed all the same where the delete was not.
      job.hanging = job.removed ? job.hanging.filter(Boolean) : [];
      putBack(delivery, job);
      tell(error);
      return "refused";
    default:
      return meaning;
  }
}

/** The server does not allow it: what was typed is kept in the trash, and the record is again what it was. */
export function putBack({ ledger, lost, unlink }: Delivery, job: Job): void {
  const { id } = job;
  const known = ledger.known(id);
  if (job.removed && known) ledger.putBack(job);
  else {
    const record = ledger.standing(id);
    if (record) lost({ why: "refused", name: ledger.name, record, fields: changedFields(known, record) });
    ledger.revert(id);
  }
  if (known) ledger.doubt(id);
  else unlink(id);
}
