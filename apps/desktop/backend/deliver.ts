import type { PageRecord, WireRecord } from "../../../contracts/entity";
import { BACKEND_ERROR, BackendError, serverSaid } from "./errors";
import type { Job, Ledger } from "./ledger";
import { changedFields } from "./merge";
import type { RecordServer } from "./records";

/** What became of a change: the server has it, it will be sent again, or it was refused and put back. */
export type Outcome = "taken" | "waiting" | "refused";

/** Somebody's work that leaves the screen without the person wanting it: it belongs into the trash. */
export interface Loss {
  why: "refused" | "deleted" | "replaced";
  name: string;
  record: PageRecord;
  /** What was written in it and would be lost. */
  fields: readonly string[];
}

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

const isConflict = (error: unknown): boolean =>
  error instanceof BackendError && error.code === BACKEND_ERROR.CONFLICT;

const conflict = ({ name }: Ledger, userMessage: string, whyMessage: string, action: string): BackendError =>
  new BackendError(BACKEND_ERROR.CONFLICT, {
    message: userMessage,
    userMessage,
    whyMessage,
    action,
    provider: "api",
    operation: `collection.write:${name}`,
  });

/** Sends one record as it is at this moment. Fails with what kept it from being settled. */
export function deliver(delivery: Delivery, job: Job): Promise<Outcome> {
  if (job.removed) return sendDelete(delivery, job);
  if (job.revive) return revive(delivery, job);
  return delivery.ledger.shadows.has(job.id) ? sendUpdate(delivery, job) : sendCreate(delivery, job);
}

async function sendCreate(delivery: Delivery, job: Job): Promise<Outcome> {
  const { ledger, server, tick } = delivery;
  const { id, unsure } = job;
  const living = ledger.standing(id);
  // A create without an answer is repeated word for word, so that the server recognises it.
  const text = unsure ?? (living && JSON.stringify(living));
  if (text === undefined) return "taken";
  job.flying = text;
  try {
    const wire = await server.createRecord(ledger.name, id, ledger.bodyOf(JSON.parse(text)));
    ledger.take(wire, tick(), { text, sure: true });
  } catch (error) {
    if (!isConflict(error)) throw error;
    const wire = await server.fetchRecord(ledger.name, id);
    if (!wire) return vanished(delivery, job);
    // Never sent from here and yet there: everything written here counts as a change to it.
    ledger.take(wire, tick(), { text: unsure === undefined ? "{}" : text, sure: true });
  }
  job.unsure = undefined;
  return "taken";
}

/** Takes in what the server shows after a write without an answer, or after a conflict. */
function learn(ledger: Ledger, job: Job, wire: WireRecord, asOf: number): void {
  const hanging = job.unsure || job.fence?.text;
  // Still on its way, perhaps. Writing the same fields again gives a new version, so that it can only fail.
  const mayArrive = ledger.versioned && wire.version === ledger.shadows.get(job.id)?.version;
  job.fence =
    hanging && mayArrive
      ? { text: hanging, fields: Object.keys(ledger.patchOf(JSON.parse(hanging))) }
      : undefined;
  job.unsure = undefined;
  const text = hanging || (job.removed && JSON.stringify(job.removed));
  ledger.take(wire, asOf, text ? { text, sure: false } : undefined);
}

/**
 * A delete that was taken back after it had left. The server brings the record back, or gives it a new version, so
 * that the delete fails should it still arrive.
 */
async function revive(delivery: Delivery, job: Job): Promise<Outcome> {
  const { ledger, server, tick } = delivery;
  const asOf = tick();
  const wire = await server.restoreRecord(ledger.name, job.id);
  job.revive = false;
  if (wire) learn(ledger, job, wire, asOf);
  else {
    // This kind is not kept once it is deleted.
    job.unsure = undefined;
    ledger.shadows.delete(job.id);
  }
  return deliver(delivery, job);
}

async function sendUpdate(delivery: Delivery, job: Job): Promise<Outcome> {
  const { ledger, server, tick, lost } = delivery;
  const { id } = job;
  const { name } = ledger;
  const version = () => ledger.shadows.get(id)?.version ?? null;
  for (let merged = false; ; merged = true) {
    if (merged || job.unsure !== undefined || (ledger.versioned && version() === null)) {
      const asOf = tick();
      const wire = await server.fetchRecord(name, id);
      if (!wire) return vanished(delivery, job);
      learn(ledger, job, wire, asOf);
    }
    if (job.removed) return sendDelete(delivery, job);
    const record = ledger.standing(id);
    if (!record) return "taken";
    const theirs = ledger.settleClash(record);
    const body = { ...ledger.patchOf(record), ...ledger.bodyOf(record, job.fence?.fields ?? []) };
    if (!Object.keys(body).length) {
      job.fence = undefined;
      return "taken";
    }
    if (theirs) lost({ why: "replaced", name, ...theirs });
    const text = JSON.stringify(record);
    job.flying = text;
    try {
      ledger.take(await server.updateRecord(name, id, body, version()), tick(), { text, sure: true });
      job.fence = undefined;
      return "taken";
    } catch (error) {
      if (!isConflict(error) || merged) throw error;
      job.flying = undefined;
    }
  }
}

async function sendDelete(delivery: Delivery, job: Job): Promise<Outcome> {
  const { ledger, server, tick } = delivery;
  const { id, unsure } = job;
  const { name } = ledger;
  const known = ledger.shadows.has(id);
  if (!known && unsure === undefined) return deleted(ledger, id);
  if (unsure !== undefined) {
    // A create that hangs may arrive after the delete. Repeated first, it can no longer do so.
    const wire = known
      ? await server.fetchRecord(name, id)
      : await server.createRecord(name, id, ledger.bodyOf(JSON.parse(unsure))).catch((error) => {
          if (isConflict(error)) return server.fetchRecord(name, id);
          throw error;
        });
    if (!job.removed) return deliver(delivery, job);
    if (wire && ledger.movedOn(wire, unsure)) return comeBack(delivery, job);
    if (!wire) return deleted(ledger, id);
    learn(ledger, job, wire, tick());
  }
  job.flying = "";
  try {
    await server.deleteRecord(name, id, ledger.shadows.get(id)?.version ?? null);
  } catch (error) {
    if (!isConflict(error)) throw error;
    job.flying = undefined;
    return comeBack(delivery, job);
  }
  job.flying = undefined;
  return job.removed ? deleted(ledger, id) : deliver(delivery, job);
}

function deleted(ledger: Ledger, id: string): Outcome {
  ledger.forget(id);
  return "taken";
}

/** A colleague has worked on what was deleted here: it stands in the list again, and the person decides anew. */
async function comeBack(delivery: Delivery, job: Job): Promise<Outcome> {
  const { ledger, server, tick, tell } = delivery;
  const asOf = tick();
  const wire = await server.fetchRecord(ledger.name, job.id);
  if (!job.removed) return deliver(delivery, job);
  if (!wire) return deleted(ledger, job.id);
  learn(ledger, job, wire, asOf);
  ledger.putBack(job);
  tell(
    conflict(
      ledger,
      "삭제하려는 항목을 다른 분이 방금 고쳤어요.",
      "그냥 지우면 그분 작업이 사라져서 되돌려 놓았습니다.",
      "고친 내용을 확인하고, 그래도 지우시려면 한 번 더 삭제해 주세요.",
    ),
  );
  return "refused";
}

/** A colleague deleted what was being changed here. */
function vanished({ ledger, lost, tell, unlink }: Delivery, job: Job): Outcome {
  const record = ledger.standing(job.id);
  const known = ledger.known(job.id);
  const isChanged = !!record && !job.removed && !ledger.isClean(record);
  if (!known) unlink(job.id);
  ledger.forget(job.id);
  if (!isChanged) return "taken";
  lost({ why: "deleted", name: ledger.name, record, fields: changedFields(known, record) });
  tell(
    conflict(
      ledger,
      "수정하려는 항목을 다른 분이 삭제했어요.",
      "쓰시던 내용은 잃어버리지 않게 휴지통에 넣어 두었습니다.",
      "계속 필요하면 설정의 휴지통에서 되살려 주세요.",
    ),
  );
  return "refused";
}

export type Meaning = "refused" | "malformed" | "vanished" | "later" | "wait";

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
export async function settleFailure(
  delivery: Delivery,
  job: Job,
  error: BackendError,
): Promise<Outcome | "later" | "wait"> {
  const { ledger, tell } = delivery;
  const flying = job.flying;
  job.flying = undefined;
  job.why = error.code;
  const meaning = meaningOf(error, job, ledger.shadows.has(job.id));
  // After an error inside the server, too, nobody can say whether the write went through.
  const unheard = error.status === 500 || (!serverSaid(error) && error.code !== BACKEND_ERROR.AUTH_REQUIRED);
  if (unheard) job.unsure = flying ?? job.unsure;
  switch (meaning) {
    case "vanished":
      return vanished(delivery, job);
    case "malformed":
      job.unsure = undefined;
      // The record has been changed since that text was written: what stands there now has its own try.
      if (flying !== JSON.stringify(ledger.find(job.id))) return "later";
      job.malformed = flying;
      job.text = flying ?? job.text;
      tell(error);
      return "refused";
    case "refused":
      await putBack(delivery, job);
      tell(error);
      return "refused";
    default:
      return meaning;
  }
}

/** The server does not allow it: what was typed is kept in the trash, and the record is again what it was. */
async function putBack(delivery: Delivery, job: Job): Promise<void> {
  const { ledger, server, tick, lost, unlink } = delivery;
  const { id, removed } = job;
  const { name } = ledger;
  const known = ledger.known(id);
  // Deleted here while its create was on the way: now it never existed.
  if (removed && !known) {
    unlink(id);
    ledger.forget(id);
    return;
  }
  if (removed) ledger.putBack(job);
  else {
    const record = ledger.standing(id);
    if (record) lost({ why: "refused", name, record, fields: changedFields(known, record) });
    ledger.revert(id);
    if (!known) return unlink(id);
  }
  const asOf = tick();
  const wire = await server.fetchRecord(name, id).catch(() => undefined);
  // Without an answer the record stands as it was last known, until it can be looked at again.
  if (wire === undefined) ledger.doubts.add(id);
  else if (wire) ledger.take(wire, asOf);
  else vanished(delivery, { ...job, removed: undefined });
}
