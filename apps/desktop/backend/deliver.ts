import type { PageRecord, WireRecord } from "../../../contracts/entity";
import { BACKEND_ERROR, BackendError } from "./errors";
import type { Job } from "./job";
import type { Ledger } from "./ledger";
import type { Outcome } from "./outcome";
import { conflict, type Delivery, keptByServer, putBack, vanished } from "./settle";
import type { AnyRecord } from "./translation";

const failsWith =
  (code: string) =>
  (error: unknown): boolean =>
    error instanceof BackendError && error.code === code;
const isConflict = failsWith(BACKEND_ERROR.CONFLICT);
const isMalformed = failsWith(BACKEND_ERROR.INVALID_ARGUMENT);

/** Sends one record as it is at this moment. Fails with what kept it from being settled. */
export function deliver(delivery: Delivery, job: Job): Promise<Outcome> {
  if (job.removed) return sendDelete(delivery, job);
  if (job.revive) return revive(delivery, job);
  return delivery.ledger.shadows.has(job.id) ? sendUpdate(delivery, job) : sendCreate(delivery, job);
}

/** Takes in what the server shows after writes without an answer, and drops those that can no longer arrive. */
function learn({ ledger }: Delivery, job: Job, wire: WireRecord, asOf: number): void {
  const before = ledger.versionOf(job.id);
  ledger.take(wire, asOf, { sent: job.hanging.filter(Boolean), sure: false });
  job.revive = false;
  job.seen = undefined;
  // A write names the version that it was made on, and the server takes only the present one: after another
  // version, none of these can arrive any more.
  if (!ledger.form.versioned || wire.version !== before) job.hanging = [];
}

/** What was sent and never answered, deletes aside. */
const unanswered = ({ hanging }: Job): AnyRecord[] => hanging.filter(Boolean).map((text) => JSON.parse(text));

/**
 * Fields that may still change on the server by themselves, as they are here. Written again, they give the record
 * a newer version, so that a write that hangs can only fail.
 */
function overdue({ ledger }: Delivery, job: Job, record: PageRecord): WireRecord {
  const fields = unanswered(job).flatMap((one) => Object.keys(ledger.patchOf(one)));
  return Object.fromEntries(
    Object.entries(ledger.form.bodyOf(record)).filter(([key]) => fields.includes(key)),
  );
}

/** Whether a colleague has changed the record since, and not a write from here that got no answer. */
function isOthers({ ledger }: Delivery, job: Job, wire: WireRecord): boolean {
  const { form } = ledger;
  const known = job.seen ?? ledger.versionOf(job.id);
  if (known === null || wire.version === known) return false;
  return wire.version !== known + 1 || !unanswered(job).some((one) => says(form, wire, one));
}

/** Whether the server's record reads like this one of the page. */
const says = (form: Ledger["form"], wire: WireRecord, record: AnyRecord): boolean =>
  form.alike(form.pageForm(wire, record), record);

/**
 * Creates a record. Where its kind has not been read yet, the server may not know all of the fields: it is then created
 * without those, unless something else is wrong with it.
 */
export async function create(
  { ledger: { name, form }, server }: Pick<Delivery, "ledger" | "server">,
  record: PageRecord,
): Promise<WireRecord> {
  const body = form.newBodyOf(record);
  const untried = form.untried(body);
  try {
    return await server.createRecord(name, record.id, body);
  } catch (error) {
    if (!untried.length || !isMalformed(error)) throw error;
    const known = Object.entries(body).filter(([key]) => !untried.includes(key));
    const wire = await server.createRecord(name, record.id, Object.fromEntries(known));
    if (untried.some((key) => key in wire)) throw error;
    return wire;
  }
}

async function sendCreate(delivery: Delivery, job: Job): Promise<Outcome> {
  const { ledger, server, tick } = delivery;
  const { id } = job;
  const living = ledger.standing(id);
  // A create without an answer is repeated word for word, so that the server recognises it.
  const text = job.hanging[0] ?? (living && JSON.stringify(living));
  if (text === undefined) return "taken";
  job.flying = text;
  try {
    const wire = await create(delivery, JSON.parse(text));
    ledger.take(wire, tick(), { sent: [text], sure: true });
  } catch (error) {
    if (!isConflict(error)) throw error;
    const wire = await server.fetchRecord(ledger.name, id);
    if (!wire && !job.hanging.length) {
      // Never sent from here, never shown, and yet its id is taken: it was deleted, and was to come back.
      job.flying = undefined;
      putBack(delivery, job);
      delivery.tell(keptByServer(ledger.name));
      return "refused";
    }
    if (!wire) return vanished(delivery, id);
    // Never sent from here and yet there: everything written here counts as a change to it.
    ledger.take(wire, tick(), { sent: [job.hanging[0] ?? "{}"], sure: true });
  }
  job.hanging = [];
  return "taken";
}

async function sendUpdate(delivery: Delivery, job: Job): Promise<Outcome> {
  const { ledger, server, tick, lost } = delivery;
  const { id } = job;
  const { name, form } = ledger;
  for (let merged = false; ; merged = true) {
    // Without a version the server takes whatever comes, so a second attempt looks first.
    const isBlind = form.versioned ? ledger.versionOf(id) === null : job.why !== "";
    if (merged || job.hanging.length || isBlind) {
      const asOf = tick();
      const wire = await server.fetchRecord(name, id);
      if (!wire) return vanished(delivery, id);
      // Deleted here in the meantime, by somebody who has not seen this.
      if (job.removed && isOthers(delivery, job, wire)) return comeBack(delivery, job, wire, asOf);
      learn(delivery, job, wire, asOf);
    }
    if (job.removed) return sendDelete(delivery, job);
    const record = ledger.standing(id);
    if (!record) return "taken";
    const replaced = ledger.settleClash(record);
    const body = { ...ledger.patchOf(record), ...overdue(delivery, job, record) };
    if (!Object.keys(body).length) {
      job.hanging = [];
      return "taken";
    }
    if (replaced) lost({ why: "replaced", name, ...replaced });
    const text = JSON.stringify(record);
    job.flying = text;
    try {
      const wire = await server.updateRecord(name, id, body, ledger.versionOf(id));
      ledger.take(wire, tick(), { sent: [text], sure: true });
      job.hanging = [];
      return "taken";
    } catch (error) {
      if (!isConflict(error)) throw error;
      job.flying = undefined;
      // Where the line breaks before the answer, browsers send a request again by themselves: the first may have arrived.
      // What a colleague may have claimed in the same words is asked again.
      if (!ledger.conclusions.has(id)) job.hanging.push(text);
      if (merged) throw error;
    }
  }
}

async function sendDelete(delivery: Delivery, job: Job): Promise<Outcome> {
  const { ledger, server, tick } = delivery;
  const { id } = job;
  for (let again = false; ; again = true) {
    if (again || job.hanging.length) {
      const asOf = tick();
      const wire = await whatBecameOf(delivery, job);
      if (!job.removed) return deliver(delivery, job);
      if (!wire) break;
      if (isOthers(delivery, job, wire)) return comeBack(delivery, job, wire, asOf);
      learn(delivery, job, wire, asOf);
    }
    if (!ledger.shadows.has(id)) break;
    // The colleague's words were never on this screen: one's own stood in their place.
    const replaced = job.removed && ledger.settleClash(job.removed);
    if (replaced) delivery.lost({ why: "replaced", name: ledger.name, ...replaced });
    job.flying = "";
    try {
      await server.deleteRecord(ledger.name, id, job.seen ?? ledger.versionOf(id));
      job.flying = undefined;
      if (!job.removed) return deliver(delivery, job);
      break;
    } catch (error) {
      if (!isConflict(error) || again) throw error;
      job.flying = undefined;
    }
  }
  ledger.forget(id);
  return "taken";
}

/** The record that is to be deleted, as the server has it now; null when it is gone. */
async function whatBecameOf(delivery: Delivery, job: Job): Promise<WireRecord | null> {
  const { ledger, server } = delivery;
  const { name, shadows } = ledger;
  const [created] = job.hanging;
  if (shadows.has(job.id) || !created) return server.fetchRecord(name, job.id);
  // A create that hangs may arrive after the delete. Repeated first, it can no longer do so.
  return create(delivery, JSON.parse(created)).catch((error) => {
    if (isConflict(error)) return server.fetchRecord(name, job.id);
    throw error;
  });
}

/** A colleague has worked on what was deleted here: it stands in the list again, and the person decides anew. */
function comeBack(delivery: Delivery, job: Job, wire: WireRecord, asOf: number): Outcome {
  const { ledger, tell } = delivery;
  learn(delivery, job, wire, asOf);
  ledger.putBack(job);
  ledger.unseen.told(ledger.name, job.id, ledger.versionOf(job.id));
  tell(
    conflict(
      ledger.name,
      "삭제하려는 항목을 다른 분이 방금 고쳤어요.",
      "그냥 지우면 그분 작업이 사라져서 되돌려 놓았습니다.",
      "고친 내용을 확인하고, 그래도 지우시려면 한 번 더 삭제해 주세요.",
    ),
  );
  return "refused";
}

/**
 * A delete that was taken back after it had left. The server brings the record back, or gives it a new version, so
 * that the delete fails should it still arrive.
 */
async function revive(delivery: Delivery, job: Job): Promise<Outcome> {
  const { ledger, server, tick } = delivery;
  const asOf = tick();
  const wire = await server.restoreRecord(ledger.name, job.id);
  const known = ledger.known(job.id);
  const seen = known ? [known, ...unanswered(job)] : unanswered(job);
  // A colleague has deleted it as well, and had not seen all that was written here.
  if (wire && job.removed && !seen.some((one) => says(ledger.form, wire, one)))
    return comeBack(delivery, job, wire, asOf);
  if (wire) learn(delivery, job, wire, asOf);
  else {
    job.revive = false;
    // This kind is not kept once it is deleted.
    job.hanging = [];
    ledger.shadows.delete(job.id);
  }
  return deliver(delivery, job);
}
