/**
 * Makes something of each of thousands. Screens ask for it at every draw, and hardly any item says anything else than
 * the last time: what was made of it is given again as long as `holds`, and the whole list as long as all of it does.
 * `about` is what else it is made from.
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
