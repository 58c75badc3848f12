import { fieldsIn, isRecord } from "../../../contracts/values";

/** Content by the names of its fields: a record, or a value within one. */
export type Fields = Record<string, unknown>;

export const fieldsOf = (record: Fields | undefined, names: readonly string[]): Fields =>
  Object.fromEntries(names.map((name) => [name, record?.[name]]));

/** Equal content, whatever the order of keys. A missing key equals undefined; null, false, 0 and "" all differ. */
export function same(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (Array.isArray(a) && Array.isArray(b))
    return a.length === b.length && a.every((item, at) => same(item, b[at]));
  if (!isRecord(a) || !isRecord(b)) return false;
  for (const key in a) if (!same(a[key], b[key])) return false;
  for (const key in b) if (b[key] !== undefined && !(key in a)) return false;
  return true;
}

/**
 * A copy that shares no object with what it was made of. Texts are shared, as nobody can change them: a proposal's
 * pictures are megabytes.
 */
export function copyOf<Value>(value: Value): Value {
  if (Array.isArray(value)) return value.map(copyOf) as Value;
  if (!isRecord(value)) return value;
  const copy: Fields = { ...value };
  for (const key in copy) if (typeof copy[key] === "object") copy[key] = copyOf(copy[key]);
  return copy as Value;
}

/**
 * Has what was just read say the same as before in the same texts. Otherwise a proposal's pictures would lie in memory
 * once for the screens, and once for what the server has.
 */
export function shareTexts(read: object, known: unknown): void {
  if (!known || typeof known !== "object") return;
  const [fresh, before] = [read as Fields, known as Fields];
  for (const key in fresh) {
    const value = fresh[key];
    if (value === before[key]) fresh[key] = before[key];
    else if (value && typeof value === "object") shareTexts(value, before[key]);
  }
}

/** Keeps the object, since an open dialog may hold it, and gives it other content. */
export function become(record: object, content: Fields): void {
  for (const key of Object.keys(record)) if (!(key in content)) delete (record as Fields)[key];
  Object.assign(record, content);
}

/**
 * What tells an item of a list from the others: its id, the wording in a checklist, or who commented when.
 * Rows of a table have nothing of the kind.
 */
const nameOf = (item: unknown): unknown =>
  isRecord(item) ? (item.id ?? item.t ?? (item.at ? `${item.at} ${item.by}` : undefined)) : undefined;

const isRow = (item: unknown): boolean => !!item && typeof item === "object" && nameOf(item) === undefined;

/** All that an item says, whatever the order of its keys. */
const wordsOf = (item: unknown): string =>
  JSON.stringify(item, (_, value) =>
    isRecord(value) ? Object.fromEntries(Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1))) : value,
  ) ?? "";

/**
 * Which item of the first list each one is, going down both, as long checklists repeat a line. A new one goes by its
 * name.
 */
function itemsAlong(first: readonly unknown[], list: readonly unknown[]): unknown[] {
  const names = first.map(nameOf);
  let next = 0;
  return list.map((item) => {
    const at = names.indexOf(nameOf(item), next);
    if (at < 0) return nameOf(item);
    next = at + 1;
    return first[at];
  });
}

type Items = Map<unknown, unknown>;

/**
 * The items of three lists, each under what tells it apart: its name, else all it says. Rows go by their place as long
 * as none was added, removed or moved. Nothing when two items cannot be told apart.
 */
function itemsOf(...given: readonly unknown[]): [Items, Items, Items] | undefined {
  const lists = given.map((list) => list ?? []);
  if (!lists.every((list) => Array.isArray(list))) return undefined;
  const [first = [], ...others] = lists;
  const keyed = (keysOf: (list: readonly unknown[]) => unknown[]) => {
    const items = lists.map((list) => {
      const keys = keysOf(list);
      return new Map(list.map((item, at) => [keys[at], item]));
    }) as [Items, Items, Items];
    return items.every(({ size }, at) => size === lists[at]?.length) ? items : undefined;
  };
  const isEven = others.every(({ length }) => length === first.length);
  const hasMoved = (list: readonly unknown[]) =>
    first.some((row, at) => !same(row, list[at]) && list.some((other) => same(row, other)));
  const isTable = isEven && lists.flat().some(isRow) && !others.some(hasMoved);
  const named = isTable ? undefined : keyed((list) => list.map((item) => nameOf(item) ?? wordsOf(item)));
  if (named) return named;
  if (isEven) return keyed((list) => [...list.keys()]);
  return lists.flat().every(nameOf) ? keyed((list) => itemsAlong(first, list)) : undefined;
}

/**
 * Takes the order of the first list; what only the second has stands behind the same neighbour as there, and behind
 * what the first has added in that place.
 */
function joinOrder(first: readonly unknown[], second: readonly unknown[]): unknown[] {
  const order = [...first];
  const own = new Set(second);
  second.forEach((key, at) => {
    if (order.includes(key)) return;
    let place = at ? order.indexOf(second[at - 1]) + 1 : 0;
    while (place < order.length && !own.has(order[place])) place++;
    order.splice(place, 0, key);
  });
  return order;
}

function mergeLists(base: unknown, mine: unknown, theirs: unknown, clash: () => void): unknown {
  const items = itemsOf(base, mine, theirs);
  if (!items) {
    clash();
    return mine;
  }
  const [was, own, other] = items;
  const reordered = !same(
    [...was.keys()].filter((key) => own.has(key)),
    [...own.keys()].filter((key) => was.has(key)),
  );
  const orders = reordered ? ([own, other] as const) : ([other, own] as const);
  return joinOrder([...orders[0].keys()], [...orders[1].keys()])
    .map((key) => mergeValue(was.get(key), own.get(key), other.get(key), clash))
    .filter((item) => item !== undefined);
}

function mergeValue(base: unknown, mine: unknown, theirs: unknown, clash: () => void): unknown {
  if (same(base, mine)) return theirs;
  if (same(base, theirs) || same(mine, theirs)) return mine;
  if (Array.isArray(mine) && Array.isArray(theirs)) return mergeLists(base, mine, theirs, clash);
  if (!isRecord(mine) || !isRecord(theirs)) {
    clash();
    return mine;
  }
  const before = fieldsIn(base);
  const merged: Fields = {};
  for (const key of new Set([...Object.keys(theirs), ...Object.keys(mine)])) {
    const value = mergeValue(before[key], mine[key], theirs[key], clash);
    if (value !== undefined) merged[key] = value;
  }
  return merged;
}

interface Merged {
  record: Fields;
  /** Fields that both sides changed differently. Mine stands in the record. */
  clashes: string[];
}

/**
 * Joins two people's work on one record. What I have not changed since `base` takes the other's value, what I
 * changed stays; nested values are joined key by key, lists item by item.
 */
export function merge(base: Fields | undefined, mine: Fields, theirs: Fields): Merged {
  const clashes: string[] = [];
  const record: Fields = {};
  for (const key of new Set([...Object.keys(theirs), ...Object.keys(mine)])) {
    const value = mergeValue(base?.[key], mine[key], theirs[key], () => {
      if (!clashes.includes(key)) clashes.push(key);
    });
    if (value !== undefined) record[key] = value;
  }
  return { record, clashes };
}

/**
 * Fields that nobody writes, since they are made from others. The latest value replaces the last, and nobody
 * has lost anything.
 */
const MADE: Readonly<Record<string, readonly string[]>> = {
  scripts: ["script"],
  files: ["path", "size", "at", "by"],
  // One person alone says where they are, though maybe at two computers.
  presence: ["state", "at", "day", "inAt", "outAt"],
};

/** Clashes that somebody has to hear about. */
export const realClashes = (collection: string, clashes: readonly string[]): string[] =>
  clashes.filter((field) => !MADE[collection]?.includes(field));

function arrivedValue(before: unknown, sent: unknown, now: unknown): unknown {
  if (same(sent, now)) return sent;
  if (isRecord(sent) && isRecord(now)) return arrived(fieldsIn(before), sent, now);
  const items = Array.isArray(sent) ? itemsOf(before, sent, now) : undefined;
  if (!items) return before;
  const [was, own, there] = items;
  return joinOrder([...was.keys()], [...there.keys()])
    .map((key) => {
      if (was.has(key)) return arrivedValue(was.get(key), own.get(key), there.get(key));
      // An item that is new on the server can only have come with what was sent.
      return there.has(key) ? own.get(key) : undefined;
    })
    .filter((item) => item !== undefined);
}

/**
 * The base of a merge when something was sent and nobody knows whether it arrived: what was sent wherever the
 * server shows it now, and elsewhere what was there before.
 */
export function arrived<Content extends Fields>(before: Content, sent: Fields, now: Fields): Content {
  const keys = Object.keys({ ...before, ...now });
  return Object.fromEntries(
    keys.map((key) => [key, arrivedValue(before[key], sent[key], now[key])]),
  ) as Content;
}

/** Names of the fields in which two records differ. */
export function changedFields(a: Fields | undefined, b: Fields): string[] {
  return Object.keys({ ...a, ...b }).filter((key) => !same(a?.[key], b[key]));
}
