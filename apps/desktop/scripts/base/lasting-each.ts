/**
 * Makes something of each of thousands. Screens ask for it at every draw, and hardly any item says anything else than
 * the last time: what was made of it is given again as long as `holds`, and the whole list as long as all of it does.
 */
export function lastingEach<Item extends object, Made>(
  make: (item: Item) => Made,
  holds: (made: Made, item: Item) => boolean,
): (items: readonly Item[]) => readonly Made[] {
  let given: readonly Item[] = [];
  let made: readonly Made[] = [];
  return (items) => {
    let same = items.length === given.length;
    const now = items.map((item, at) => {
      const known = given[at] === item ? made[at] : undefined;
      if (known !== undefined && holds(known, item)) return known;
      same = false;
      return make(item);
    });
    // The list itself may be changed in place.
    if (!same) [given, made] = [[...items], now];
    return made;
  };
}
