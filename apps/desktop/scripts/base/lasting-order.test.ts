import { expect, test } from "vitest";
import { lastingOrder } from "./lasting-order";

test("whatever came, went or changed since, the order is that of a fresh sort", () => {
  const inOrder = lastingOrder<{ id: string; value: number }>({ fixed: true });
  const compare = (a: { value: number }, b: { value: number }) => a.value - b.value;
  let seed = 5;
  const dice = (sides: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % sides;
  };
  let items = Array.from({ length: 40 }, (_, at) => ({ id: `a${at}`, value: dice(9) }));
  for (let round = 0; round < 50; round++) {
    const changed = dice(items.length);
    items = items.map((item, at) => (at === changed ? { ...item, value: dice(9) } : item));
    if (dice(3) === 0) items.splice(dice(items.length), 1);
    if (dice(3) === 0) items.splice(dice(items.length), 0, { id: `b${round}`, value: dice(9) });
    expect(inOrder(items, compare)).toEqual(items.toSorted(compare));
    // Others that only come after them take a shorter way.
    for (let more = dice(3); more > 0; more--) {
      items = [...items, { id: `c${round}-${more}`, value: dice(9) }];
      expect(inOrder(items, compare)).toEqual(items.toSorted(compare));
    }
  }
});
