/**
 * Sorts what has an id, beginning with the order of the last time: screens put thousands of names in order at every
 * draw, and hardly any of them has moved since. Equal ones stand as they were given.
 */
export function lastingOrder<T extends { id: string }>(): (
  items: readonly T[],
  compare: (a: T, b: T) => number,
) => T[] {
  let last: readonly string[] = [];
  return (items, compare) => {
    const given = new Map(items.map((item, at) => [item.id, { item, at }]));
    const known = last.flatMap((id) => given.get(id) ?? []);
    for (const { item } of known) given.delete(item.id);
    const sorted = [...known, ...given.values()].sort((a, b) => compare(a.item, b.item) || a.at - b.at);
    last = sorted.map(({ item }) => item.id);
    return sorted.map(({ item }) => item);
  };
}
