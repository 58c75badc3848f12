interface Given<T> {
  items: readonly T[];
  compare: unknown;
  sorted: readonly T[];
}

/** Where items came or went in one place of a list, those around it stand in the order that they had. */
function orderSince(order: readonly number[], before: readonly string[], now: readonly string[]): number[] {
  const shorter = Math.min(before.length, now.length);
  let start = 0;
  while (start < shorter && before[start] === now[start]) start++;
  let end = 0;
  while (end < shorter - start && before.at(-1 - end) === now.at(-1 - end)) end++;
  const [last, moved] = [before.length - end, now.length - before.length];
  const kept = order.filter((at) => at < start || at >= last).map((at) => (at < start ? at : at + moved));
  return [...kept, ...now.slice(start, now.length - end).map((_, at) => start + at)];
}

/** Where one more goes among those in order: after its equals, as it was given last. */
function placeFor<T>(item: T, sorted: readonly T[], compare: (a: T, b: T) => number): number {
  let [from, to] = [0, sorted.length];
  while (from < to) {
    const middle = (from + to) >> 1;
    if (compare(sorted[middle] as T, item) > 0) to = middle;
    else from = middle + 1;
  }
  return from;
}

/**
 * Sorts what has an id. Screens put the same thousands in order at every draw, and hardly any of them has moved since:
 * the order of the last time is where it begins. Equal ones stand as they were given. Where nothing ever changes the
 * items themselves (`fixed`), the very same ones are not sorted again, also when another one has come after them.
 */
export function lastingOrder<T extends { id: string }>({
  fixed = false,
} = {}): (items: readonly T[], compare: (a: T, b: T) => number) => readonly T[] {
  let given: readonly string[] = [];
  let order: number[] = [];
  let last: Given<T> | undefined;
  return (items, compare) => {
    const more = items.length - (last?.items.length ?? 0);
    const before = last?.compare === compare && (more === 0 || more === 1) ? last : undefined;
    if (before?.items.every((item, at) => item === items[at])) {
      const added = items[before.items.length];
      if (!added) return before.sorted;
      const place = placeFor(added, before.sorted, compare);
      order.splice(place, 0, before.items.length);
      given = [...given, added.id];
      last = { items, compare, sorted: before.sorted.toSpliced(place, 0, added) };
      return last.sorted;
    }
    const isSame = given.length === items.length && items.every(({ id }, at) => id === given[at]);
    if (!isSame) {
      const now = items.map(({ id }) => id);
      order = orderSince(order, given, now);
      given = now;
    }
    const at = (place: number): T => items[place] as T;
    order.sort((a, b) => compare(at(a), at(b)) || a - b);
    const sorted = order.map(at);
    if (fixed) last = { items, compare, sorted };
    return sorted;
  };
}
