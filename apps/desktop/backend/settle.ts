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
  // Not the server's own words: it was not reached, or its answer was lost.
  if (!serverSaid(error)) return "wait";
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

/** Settles one record by the server's answer, or leaves it waiting. */
export function settleFailure(delivery: Delivery, job: Job, error: BackendError): Outcome | "later" | "wait" {
  const { ledger, tell } = delivery;
  const { flying } = job;
  job.flying = undefined;
  job.why = error.code;
  // After an error inside the server, too, nobody can say whether the write went through.
  const unheard = error.status === 500 || (!serverSaid(error) && error.code !== BACKEND_ERROR.AUTH_REQUIRED);
  if (unheard && flying !== undefined && !job.hanging.includes(flying)) job.hanging.push(flying);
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
function putBack({ ledger, lost, unlink }: Delivery, job: Job): void {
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
