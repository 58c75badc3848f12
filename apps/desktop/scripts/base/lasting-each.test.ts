import { expect, test } from "vitest";
import { lastingEach } from "./lasting-each";

test("only what says something else is made anew, also in a list that changes in place", () => {
  const items = ["가", "나", "다"].map((name) => ({ name }));
  const namesOf = lastingEach(
    ({ name }: { name: string }) => ({ name }),
    (made, item) => made.name === item.name,
  );
  const first = namesOf(items);
  expect(namesOf(items)).toBe(first);
  (items[1] as { name: string }).name = "라";
  const second = namesOf(items);
  expect(second).toEqual(items);
  expect([second[0] === first[0], second[1] === first[1]]).toEqual([true, false]);
  items.unshift({ name: "마" });
  expect(namesOf(items)).toEqual(items);
  items.pop();
  items.pop();
  expect(namesOf(items)).toEqual(items);
});
