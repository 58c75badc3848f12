interface Given<T> {
  items: readonly T[];
  compare: unknown;
  sorted: readonly T[];
}

/**
 * Sorts what has an id. Screens put the same thousands in order at every draw, and hardly any of them has moved since:
 * the order of the last time is where it begins. Equal ones stand as they were given. Where nothing ever changes the
 * items themselves (`fixed`), the very same ones are not sorted again.
 */
export function lastingOrder<T extends { id: string }>({
  fixed = false,
} = {}): (items: readonly T[], compare: (a: T, b: T) => number) => readonly T[] {
  let given: readonly string[] = [];
  let order: number[] = [];
  let last: Given<T> | undefined;
  return (items, compare) => {
    const before = last?.compare === compare && last.items.length === items.length ? last : undefined;
    if (before && items.every((item, at) => item === before.items[at])) return before.sorted;
    const isSame = given.length === items.length && items.every(({ id }, at) => id === given[at]);
    if (!isSame) {
      given = items.map(({ id }) => id);
      order = items.map((_, at) => at);
    }
    const at = (place: number): T => items[place] as T;
    order.sort((a, b) => compare(at(a), at(b)) || a - b);
    const sorted = order.map(at);
    if (fixed) last = { items, compare, sorted };
    return sorted;
  };
}
