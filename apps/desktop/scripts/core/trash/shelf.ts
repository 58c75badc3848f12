import { newId } from "../../../../../contracts/ids";
import { listIn, recordsIn } from "../../../../../contracts/values";
import { type Fields, fieldsOf } from "../../../backend/merge";
import type { Loss } from "../../../backend/outcome";
import { clock, DAY_MS } from "../../base/dates";

/**
 * What a copy alone does not bring back: links that the delete has cut in a record that stays, or words in a deleted one
 * that the server never had. Its fields as they were, and as they were left.
 */
export interface Cut {
  name: string;
  id: string;
  was: Fields;
  left: Fields;
  /** Words that the server never had. */
  isUnsent?: true;
}

/** What a copy cannot say by itself. */
export interface Beside {
  /** Only these fields are brought back, into records that mostly stand in their lists. */
  fields?: string[];
  /** What the change of these fields wrote, record by record: they are given back only where it still stands. */
  wrote?: Fields[];
  cuts?: Cut[];
  /** Records of which the server has not said yet that they are gone. */
  open?: string[];
  /** What a copy is drawn from. It comes back only where it is gone as well, and nobody has to hear of it. */
  along?: Record<string, unknown>;
}

/** A copy of what was deleted, or of writing that did not reach the server. It never leaves this device. */
export interface TrashEntry extends Beside {
  id: string;
  /** The caller's word for it. It only labels the entry. */
  kind: string;
  label: string;
  at: number;
  by: string | null;
  payload: Record<string, unknown>;
}

/** What a device keeps for a person. */
export interface Shelf {
  read(): unknown;
  /** False when there is no room. */
  write(entries: readonly TrashEntry[]): boolean;
  /** Whether so many letters would find room beside what is stored. */
  fits(letters: number): boolean;
  me(): string;
  /** Somebody else's entry as the present person may see it. */
  shown(entry: TrashEntry): TrashEntry | undefined;
}

const TRASH_MAX = 20;
const TRASH_DAYS = 30;
/** Letters that an entry needs beside its copies. */
const LABEL_ROOM = 300;
/** Records deleted one after another, no further apart than this, share an entry. */
const TOGETHER_MS = 3_600_000;

const ABOUT = {
  refused: "저장되지 않은 내용",
  deleted: "동료가 삭제한 항목에 쓰던 내용",
  closed: "권한이 없어진 항목에 쓰던 내용",
  replaced: "동료가 쓴 내용",
  swapped: "되살리기 전 내용",
} satisfies Record<Loss["why"] | "closed" | "swapped", string>;

export interface Writing extends Omit<Loss, "why"> {
  why: keyof typeof ABOUT;
}

/** It never reached the server, so this is the only copy. */
const isUnsent = ({ kind }: Pick<TrashEntry, "kind">): boolean =>
  kind === "refused" || kind === "deleted" || kind === "closed";
/** Writing holds the whole record beside what was written; a copy may hold no more than its fields. */
export const isWriting = ({ kind }: TrashEntry): boolean => Object.hasOwn(ABOUT, kind);

const NAMES = ["title", "name", "text", "brand", "label", "subject", "company"] as const;
const titleOf = (record: Record<string, unknown>): string =>
  NAMES.map((key) => record[key]).find((text): text is string => typeof text === "string" && text !== "") ??
  "(제목 없음)";

const isListOrMissing = (value: unknown): boolean => value === undefined || Array.isArray(value);

/**
 * The entries that a device still has in one piece, newest first: the window may have joined two lists. A damaged one
 * costs itself, and never a delete or the list.
 */
const wholeIn = (stored: unknown): TrashEntry[] =>
  recordsIn<TrashEntry>(listIn(stored))
    .filter(
      ({ id, kind, at, payload, fields, wrote, cuts, open }) =>
        typeof id === "string" &&
        typeof kind === "string" &&
        typeof at === "number" &&
        recordsIn([payload]).length === 1 &&
        [fields, wrote, cuts, open].every(isListOrMissing),
    )
    .toSorted((one, other) => other.at - one.at);

const recordsOf = ({ payload }: Pick<TrashEntry, "payload">): Fields[] =>
  recordsIn<Fields>(Object.values(payload).flat());

/** What is known of performers is personal: beside the words themselves, this device keeps no more than their name. */
const besideWords = (name: string, record: object, fields: readonly string[]): object =>
  name === "influencers" ? fieldsOf(record as Fields, ["id", "name", ...fields]) : record;

/** The words there go on from those of the entry, so that nothing is lost when they take their place. */
function goesOn(
  entry: TrashEntry | undefined,
  name: string,
  record: Record<string, unknown>,
  fields: readonly string[],
): boolean {
  const before = (entry?.payload[name] ?? {}) as Record<string, unknown>;
  const isWithin = (field: string) => String(record[field] ?? "").includes(String(before[field] ?? ""));
  return !!entry?.fields?.filter((field) => fields.includes(field)).every(isWithin);
}

/**
 * The trash of one device. Copies of what was deleted make room for each other; writing that the server never had
 * stands outside their number and takes their place where the device is full.
 */
export function createTrash({ read, write, fits, me, shown }: Shelf) {
  /** Writing that this device has no room for: it stays as long as the window is open. */
  let unstored: TrashEntry[] = [];

  const stored = (): TrashEntry[] => [...unstored, ...wholeIn(read())];

  function put(entries: readonly TrashEntry[]): boolean {
    const done = write(entries);
    if (done) unstored = [];
    return done;
  }

  /** Writing of colleagues and copies are counted apart, so that neither pushes the other out. */
  function tidy(entries: readonly TrashEntry[]): TrashEntry[] {
    const youngest = clock() - TRASH_DAYS * DAY_MS;
    const count = { writing: 0, copy: 0 };
    return entries.filter((entry) => {
      if (entry.at <= youngest) return false;
      return isUnsent(entry) || ++count[isWriting(entry) ? "writing" : "copy"] <= TRASH_MAX;
    });
  }

  /** Lets old copies go, the oldest first, until the rest finds room. */
  function squeezeIn(entries: readonly TrashEntry[], fresh?: TrashEntry): boolean {
    const left = [...entries];
    while (!put(left)) {
      const oldest = left.findLastIndex((entry) => entry !== fresh && !isUnsent(entry));
      if (oldest < 0) return false;
      left.splice(oldest, 1);
    }
    return true;
  }

  const entryOf = (
    kind: string,
    label: string,
    payload: TrashEntry["payload"],
    beside: Beside = {},
  ): TrashEntry => ({
    ...beside,
    id: newId(),
    kind,
    label,
    at: clock(),
    by: me() || null,
    payload,
  });

  function push(entry: TrashEntry, others = stored()): boolean {
    const done = squeezeIn(tidy([entry, ...others]), entry);
    if (!done) console.warn("[휴지통] 백업 실패");
    return done;
  }

  return {
    /** The present person's entries, newest first. What did not reach the server is nobody's but its writer's. */
    list: (): TrashEntry[] =>
      stored().flatMap((entry) => {
        if ((entry.by ?? "") === me()) return entry;
        const cuts = entry.cuts?.filter((cut) => !cut.isUnsent);
        return isUnsent(entry) ? [] : (shown({ ...entry, ...(cuts && { cuts }) }) ?? []);
      }),

    /** Keeps a copy. False when this device could not store it. */
    push: (kind: string, label: string, payload: TrashEntry["payload"], beside?: Beside): boolean =>
      push(entryOf(kind, label, payload, beside)),

    /** Whether a copy would find room, old copies gone. */
    hasRoom(payload: TrashEntry["payload"]): boolean {
      const needed = JSON.stringify(payload).length + LABEL_ROOM;
      if (fits(needed)) return true;
      const old = JSON.stringify(stored().filter((entry) => !isUnsent(entry))).length;
      return fits(Math.max(0, needed - old));
    },

    /** The same for small things that are thrown away one after another: they share an entry. */
    pushTogether<T extends { id: string }>(
      name: string,
      records: readonly T[],
      label: (all: readonly T[]) => string,
      { cuts = [], open = [] }: Beside = {},
    ): boolean {
      const [last, ...others] = stored();
      const isSame = last?.kind === name && (last.by ?? "") === me() && clock() - last.at < TOGETHER_MS;
      const before = isSame ? recordsIn<T>(listIn(last.payload[name])) : [];
      const all = [...records, ...before.filter(({ id }) => records.every((one) => one.id !== id))];
      const beside = {
        cuts: [...cuts, ...((isSame && last.cuts) || [])],
        open: [...open, ...((isSame && last.open) || [])],
      };
      return push(entryOf(name, label(all), { [name]: all }, beside), isSame ? others : stored());
    },

    drop: (id: string): boolean => put(stored().filter((entry) => entry.id !== id)),

    /** Copies of which the server may still refuse the delete. */
    open: (): TrashEntry[] => stored().filter(({ by, open }) => (by ?? "") === me() && !!open?.length),

    /**
     * The server has answered these deletes. The newest copy goes on without those that stand in their lists after all,
     * or goes.
     */
    settle(ids: readonly string[], standing: readonly string[]): void {
      const isLeft = ({ id }: Fields): boolean => !standing.includes(id as string);
      const entries = stored();
      const at = entries.findIndex(
        (entry) =>
          !isWriting(entry) && !entry.fields && recordsOf(entry).some(({ id }) => ids.includes(id as string)),
      );
      const entry = entries[at];
      if (!entry) return;
      const rest = { ...entry, open: entry.open?.filter((id) => !ids.includes(id)) };
      if (standing.length)
        rest.payload = Object.fromEntries(
          Object.entries(entry.payload).map(([key, value]) => [
            key,
            recordsIn<Fields>(listIn([value].flat())).filter(isLeft),
          ]),
        );
      put(entries.toSpliced(at, 1, ...(recordsOf(rest).length ? [rest] : [])));
    },

    /** Keeps writing that left the screen: one entry a record, in which later writing joins the earlier. */
    keep({ why, name, record, fields }: Writing): void {
      const others = stored();
      const same = others.find(
        ({ kind, by, payload }) =>
          kind === why &&
          (by ?? "") === me() &&
          (payload[name] as { id?: string } | undefined)?.id === record.id,
      );
      const earlier = isUnsent({ kind: why }) && goesOn(same, name, record, fields) ? same : undefined;
      const before = (earlier?.payload[name] ?? {}) as Record<string, unknown>;
      const older = (earlier?.fields ?? []).filter((field) => !fields.includes(field));
      const joined = { ...record, ...Object.fromEntries(older.map((field) => [field, before[field]])) };
      const label = `${titleOf(joined)} · ${ABOUT[why]}`;
      const all = [...fields, ...older];
      const entry = entryOf(why, label, { [name]: besideWords(name, joined, all) }, { fields: all });
      if (squeezeIn(tidy([entry, ...others.filter((one) => one !== earlier)]))) return;
      console.warn("[휴지통] 백업 실패");
      unstored = [structuredClone(entry), ...unstored.filter((one) => one !== earlier)];
    },

    /**
     * Keeps what stood in many records at once before it was swapped back. `wrote` is what took its place, where nobody
     * may lose what they write into it from now on.
     */
    keepSwapped(
      name: string,
      records: readonly { id: string }[],
      fields: readonly string[],
      wrote: readonly Fields[],
    ): void {
      const [first] = records;
      if (!first) return;
      const title = titleOf(first as never) + (records.length > 1 ? ` 외 ${records.length - 1}개` : "");
      const held = records.map((record) => besideWords(name, record, fields));
      const payload = { [name]: held.length > 1 ? held : held[0] };
      const beside = { fields: [...fields], ...(wrote.length && { wrote: [...wrote] }) };
      push(entryOf("swapped", `${title} · ${ABOUT.swapped}`, payload, beside));
    },

    /** Writing that would be lost with this window. */
    unstored: (): TrashEntry[] => unstored,
    /** There may be room by now. */
    storeAgain: (): boolean => !unstored.length || squeezeIn(tidy(stored())),
  };
}
