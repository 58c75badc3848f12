/**
 * Sorts what has an id. Screens put the same thousands in order at every draw, and hardly any of them has moved since:
 * the order of the last time is where it begins. Equal ones stand as they were given.
 */
export function lastingOrder<T extends { id: string }>(): (
  items: readonly T[],
  compare: (a: T, b: T) => number,
) => T[] {
  let given: readonly string[] = [];
  let order: number[] = [];
  return (items, compare) => {
    const isSame = given.length === items.length && items.every(({ id }, at) => id === given[at]);
    if (!isSame) {
      given = items.map(({ id }) => id);
      order = items.map((_, at) => at);
    }
    const at = (place: number): T => items[place] as T;
    order.sort((a, b) => compare(at(a), at(b)) || a - b);
    return order.map(at);
  };
}
