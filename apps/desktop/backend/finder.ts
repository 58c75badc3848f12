/**
 * Finds records by id without walking a list of thousands for each. Others push to the list, cut from it and replace
 * it, so a remembered place only counts when the record still stands there.
 */
export function finder<T extends { readonly id: string }>(list: () => readonly T[]) {
  const places = new Map<string, number>();
  let known: readonly T[] | undefined;
  let upTo = 0;
  let last: string | undefined;

  function learn(all: readonly T[], from: number): void {
    if (!from) places.clear();
    for (let at = from; at < all.length; at++) {
      const id = all[at]?.id;
      if (id !== undefined) places.set(id, at);
    }
    known = all;
    upTo = all.length;
    last = all[upTo - 1]?.id;
  }

  /** Only where it was last seen: for texts that are hardly ever an id. */
  function glance(id: string): T | undefined {
    const all = list();
    // Records that were cut out have moved the others up, whatever was added since.
    if (all !== known || (upTo && all[upTo - 1]?.id !== last)) learn(all, 0);
    else if (all.length > upTo) learn(all, upTo);
    const there = all[places.get(id) ?? -1];
    return there?.id === id ? there : undefined;
  }

  function find(id: string): T | undefined {
    const there = glance(id);
    if (there) return there;
    const all = list();
    const found = all.find((record) => record?.id === id);
    // Records have moved up since: the next one asked for will have, too.
    if (found) learn(all, 0);
    return found;
  }

  return { find, glance };
}
