/**
 * Makes something of each of thousands of items, for screens that ask at every draw while hardly any item has
 * changed. What was made of one is given again as long as `holds` says so, and the very same list as long as
 * that is true of all. `about` is whatever else it is made from.
 */
export function lastingEach<Item extends object, Made, About = void>(
  make: (item: Item, about: About) => Made,
  holds: (made: Made, item: Item, about: About) => boolean,
): (items: readonly Item[], about: About) => readonly Made[] {
  let given: readonly Item[] = [];
  let made: readonly Made[] = [];
  return (items, about) => {
    let same = items.length === given.length;
    const now = items.map((item, at) => {
      const known = given[at] === item ? made[at] : undefined;
      if (known !== undefined && holds(known, item, about)) return known;
      same = false;
      return make(item, about);
    });
    // The list itself may be changed in place.
    if (!same) [given, made] = [[...items], now];
    return made;
  };
}
