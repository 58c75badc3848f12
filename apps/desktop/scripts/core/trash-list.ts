import { newId } from "../../../../contracts/ids";
import type { Loss } from "../../backend/deliver";
import { same } from "../../backend/merge";
import { DAY_MS } from "../base/dates";
import { device } from "../base/device";
import { isPM } from "./access";
import { COLLECTIONS, type Collection, type RecordOf, S } from "./store";

/** A copy of what was deleted, or of writing that did not reach the server. It never leaves this device. */
export interface TrashEntry {
  id: string;
  /** The caller's word for it. It only labels the entry. */
  kind: string;
  label: string;
  at: number;
  by: string | null;
  payload: Record<string, unknown>;
  /** Writing that stands beside a record, not a deleted one: only these fields are brought back. */
  fields?: string[];
}

const TRASH_KEY = "kvos_trash_v1";
const TRASH_MAX = 20;
const TRASH_DAYS = 30;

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

/** Writing that this device has no room for: it stays as long as the window is open. */
let unstored: TrashEntry[] = [];

function stored(): TrashEntry[] {
  const list = device.read(TRASH_KEY);
  return [...unstored, ...(Array.isArray(list) ? (list as TrashEntry[]) : [])];
}

function write(entries: readonly TrashEntry[]): boolean {
  const done = device.write(TRASH_KEY, entries);
  if (done) unstored = [];
  return done;
}

/** The present person's entries, newest first. A PM sees everybody's. */
export const trashList = (): TrashEntry[] => stored().filter(({ by }) => isPM() || (by ?? "") === S.me);

/** Unsent writing and deleted records are counted apart, so that neither pushes the other out. */
function store(entry: TrashEntry, others: readonly TrashEntry[]): boolean {
  const youngest = Date.now() - TRASH_DAYS * DAY_MS;
  const all = [entry, ...others.filter(({ at }) => at > youngest)];
  const kept = [true, false].flatMap((writing) =>
    all.filter(({ fields }) => !!fields === writing).slice(0, TRASH_MAX),
  );
  const done = write(all.filter((one) => kept.includes(one)));
  if (!done) console.warn("[휴지통] 백업 실패");
  return done;
}

const entryOf = (kind: string, label: string, payload: Record<string, unknown>): TrashEntry => ({
  id: newId(),
  kind,
  label,
  at: Date.now(),
  by: S.me || null,
  payload,
});

/** Keeps a copy of what is about to be deleted. False when this device could not store it. */
export const trashPush = (kind: string, label: string, payload: Record<string, unknown>): boolean =>
  store(entryOf(kind, label, payload), stored());

/**
 * Keeps what a step over many records changes: of each record just the fields that differ, so that taking it back
 * leaves alone whatever colleagues have written beside them. False when this device could not store it.
 */
export function trashChanges<C extends Collection>(
  collection: C,
  label: string,
  changes: readonly (readonly [before: RecordOf<C>, after: RecordOf<C>])[],
): boolean {
  const differing = changes.map(([before, after]) => ({
    before,
    fields: Object.entries(after).flatMap(([field, value]) =>
      same(Reflect.get(before, field), value) ? [] : field,
    ),
  }));
  const all = new Set(differing.flatMap(({ fields }) => fields));
  if (!all.size) return true;
  const copies = differing
    .filter(({ fields }) => fields.length)
    .map(({ before, fields }) =>
      Object.fromEntries(Object.entries(before).filter(([key]) => !all.has(key) || fields.includes(key))),
    );
  return store({ ...entryOf(collection, label, { [collection]: copies }), fields: [...all] }, stored());
}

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

export const trashDrop = (id: string): boolean => write(stored().filter((entry) => entry.id !== id));

const NAMES = ["title", "name", "text", "brand", "label", "subject"] as const;
const ABOUT = {
  refused: "저장되지 않은 내용",
  deleted: "동료가 삭제한 항목에 쓰던 내용",
  replaced: "동료가 쓴 내용",
  swapped: "되살리기 전 내용",
} satisfies Record<Loss["why"] | "swapped", string>;

interface Writing extends Omit<Loss, "why"> {
  why: keyof typeof ABOUT;
}

/** Keeps writing that left the screen: one entry a record, in which later writing joins the earlier. */
export function keepWriting({ why, name, record, fields }: Writing): void {
  const others = stored();
  const same = others.find(
    ({ kind, by, payload }) =>
      kind === why && (by ?? "") === S.me && (payload[name] as { id?: string } | undefined)?.id === record.id,
  );
  const earlier = why === "refused" || why === "deleted" ? same : undefined;
  const before = (earlier?.payload[name] ?? {}) as Record<string, unknown>;
  const older = (earlier?.fields ?? []).filter((field) => !fields.includes(field));
  const joined = { ...record, ...Object.fromEntries(older.map((field) => [field, before[field]])) };
  const title =
    NAMES.map((key) => joined[key]).find((text) => typeof text === "string" && text) ?? "(제목 없음)";
  const entry = {
    ...entryOf(why, `${title} · ${ABOUT[why]}`, { [name]: joined }),
    fields: [...fields, ...older],
  };
  const isStored = store(
    entry,
    others.filter((one) => one !== earlier),
  );
  if (!isStored) unstored = [structuredClone(entry), ...unstored.filter((one) => one !== earlier)];
}
