import { changedFields, fieldsOf } from "../../../backend/merge";
import { device } from "../../base/device";
import { isPM } from "../access";
import { COLLECTIONS, type Collection, type RecordOf, S } from "../store";
import { createTrash, type TrashEntry } from "./shelf";

export type { TrashEntry };

const TRASH_KEY = "kvos_trash_v1";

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

/** This device's trash for the present person. A PM sees everybody's. */
export const trash = createTrash({
  read: () => device.read(TRASH_KEY),
  write: (entries) => device.write(TRASH_KEY, entries),
  me: () => S.me,
  seesAll: () => isPM(),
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
export function trashHasRoom(payload: Record<string, unknown>): boolean {
  const probe = `${TRASH_KEY}_probe`;
  const fits = device.write(probe, payload);
  device.remove(probe);
  return fits;
}

/** To stand in a delete question when the copy cannot be kept; empty when it can. */
export const trashWarning = (payload: Record<string, unknown>): string =>
  trashHasRoom(payload)
    ? ""
    : "이 컴퓨터의 저장 공간이 모자라 휴지통에 넣지 못해요 — 지우면 되살릴 수 없습니다.";

/** What a delete question says of the copy. */
export const trashNote = (payload: Record<string, unknown>): string =>
  trashWarning(payload) || "지우기 직전 상태를 이 컴퓨터에 30일간 보관합니다.";

/**
 * Keeps what a step over many records changes: of each record just the fields that differ, so that taking it back
 * leaves alone whatever colleagues have written beside them. False when this device could not store it.
 */
export function trashChanges<C extends Collection>(
  collection: C,
  label: string,
  changes: readonly (readonly [before: RecordOf<C>, after: RecordOf<C>])[],
): boolean {
  const differing = changes
    .map(([before, after]) => ({ before, fields: changedFields(before as never, after as never) }))
    .filter(({ fields }) => fields.length);
  if (!differing.length) return true;
  const copies = differing.map(({ before, fields }) => fieldsOf(before as never, ["id", ...fields]));
  const all = new Set(differing.flatMap(({ fields }) => fields));
  return trash.push(collection, label, { [collection]: copies }, [...all]);
}
