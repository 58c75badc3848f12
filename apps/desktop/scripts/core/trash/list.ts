import { changedFields, fieldsOf } from "../../../backend/merge";
import { device } from "../../base/device";
import { isPM, may } from "../access";
import { COLLECTIONS, type Collection, find, type RecordOf, S } from "../store";
import { createTrash, isWriting, type TrashEntry } from "./shelf";

export type { TrashEntry };

const TRASH_KEY = "kvos_trash_v1";
const PROBE_KEY = `${TRASH_KEY}_probe`;

/** Collections by the keys of a payload: stored entries use one and many. */
export const TRASH_MAP: Readonly<Record<string, Collection>> = {
  ...(Object.fromEntries(COLLECTIONS.map((name) => [name, name])) as Record<Collection, Collection>),
  project: "projects",
  task: "tasks",
  sketch: "sketches",
  script: "scripts",
  contract: "contracts",
  proposal: "proposals",
  campaign: "campaigns",
  upload: "uploads",
  file: "files",
  influencer: "influencers",
  rate: "rates",
  channel: "channels",
};

/** What an entry holds, collection by collection, in its own order. */
export function contentsOf(
  payload: TrashEntry["payload"],
): { key: string; name: Collection; records: Held[] }[] {
  return Object.entries(payload).flatMap(([key, value]) => {
    const name = TRASH_MAP[key];
    const records = (Array.isArray(value) ? value : [value]) as (Held | null)[];
    return name ? [{ key, name, records: records.filter((record): record is Held => !!record?.id) }] : [];
  });
}

/** A record as the trash holds it: whole, or no more than some of its fields. */
export type Held = Record<string, unknown> & { id: string };

/** On a shared computer a PM sees what colleagues have deleted, but for what only they could see before. */
function shownToPM(entry: TrashEntry): TrashEntry | undefined {
  if (!isPM()) return undefined;
  const { kind, payload, fields } = entry;
  // A few fields do not tell whose record it is.
  const isPart = !!fields && !isWriting(entry);
  const isOpen = (name: Collection, record: Held): boolean => {
    const whole = isPart ? find(name, record.id) : record;
    return !!whole && may("read", name, whole as never);
  };
  const open = contentsOf(payload).map(({ key, name, records }) => {
    const seen = records.filter((record) => isOpen(name, record));
    return { key, name, seen, isClosed: records.length > 0 && !seen.length };
  });
  // The label speaks of these.
  const own = open.filter(({ name }) => name === TRASH_MAP[kind]);
  if ((own.length ? own : open).every(({ isClosed }) => isClosed)) return undefined;
  return { ...entry, payload: Object.fromEntries(open.map(({ key, seen }) => [key, seen])) };
}

/** This device's trash for the present person. */
export const trash = createTrash({
  read: () => device.read(TRASH_KEY),
  write: (entries) => device.write(TRASH_KEY, entries),
  fits(letters) {
    // Korean takes twice the room of Latin letters.
    const done = device.setText(PROBE_KEY, "가".repeat(letters));
    device.remove(PROBE_KEY);
    return done;
  },
  me: () => S.me,
  shown: shownToPM,
});

export const trashList = trash.list;
export const trashDrop = trash.drop;
export const keepWriting = trash.keep;

/**
 * Keeps a copy of what is about to be deleted, or, with `fields`, of what is about to be changed in many records: only
 * these fields are given back. False when this device could not store it.
 */
export const trashPush = trash.push;

/** Whether a copy of this would find room. Ask before a delete promises that it can be undone. */
export const trashHasRoom = trash.hasRoom;

/** To stand in a delete question when the copy cannot be kept; empty when it can. */
export const trashWarning = (payload: Record<string, unknown>): string =>
  trashHasRoom(payload)
    ? ""
    : "이 컴퓨터의 저장 공간이 모자라 휴지통에 넣지 못해요 — 지우면 되살릴 수 없습니다.";

/** What a delete question says of the copy. */
export const trashNote = (payload: Record<string, unknown>): string =>
  trashWarning(payload) || "지우기 직전 상태를 이 컴퓨터에 30일간 보관합니다.";

/**
 * Keeps what a step over many records changes: of each record just the fields that differ, as they were and as they
 * become, so that taking it back leaves alone whatever colleagues write beside them or into them. False when this device
 * could not store it.
 */
export function trashChanges<C extends Collection>(
  collection: C,
  label: string,
  changes: readonly (readonly [before: RecordOf<C>, after: RecordOf<C>])[],
): boolean {
  const differing = changes
    .map(([before, after]) => ({ before, after, fields: changedFields(before as never, after as never) }))
    .filter(({ fields }) => fields.length);
  if (!differing.length) return true;
  const copies = differing.map(({ before, fields }) => fieldsOf(before as never, ["id", ...fields]));
  const wrote = differing.map(({ after, fields }) => fieldsOf(after as never, ["id", ...fields]));
  const all = new Set(differing.flatMap(({ fields }) => fields));
  return trash.push(collection, label, { [collection]: copies }, { fields: [...all], wrote });
}
