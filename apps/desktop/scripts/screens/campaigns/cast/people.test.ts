import { expect, test } from "vitest";
import { newInfluencer } from "../../../domain/influencers/influencer";
import { candidates, FIRST_DIR, foundPerformers, type PerformerSortKey } from "./people";

const all = candidates(
  (
    [
      ["하늘", "120만", "500000"],
      ["가하늘", "3만", "50만"],
      ["나래", "", "143,000"],
      ["다솜", "5만", ""],
    ] as const
  ).map(([name, followers, price]) => newInfluencer({ name, followers, price })),
);
const names = (query: string, key: PerformerSortKey = "name", dir = FIRST_DIR[key]) =>
  foundPerformers(all, query, { key, dir })
    .map(({ person }) => person.name)
    .join(" ");

test.each([
  ["", "가하늘 나래 다솜 하늘"],
  ["하늘", "하늘 가하늘"],
  ["50만", "가하늘 하늘"],
  ["500,000", "가하늘 하늘"],
  ["mega", "하늘"],
  ["메가", "하늘"],
  ["마이크로 50만", "가하늘"],
  ["없는 분", ""],
])("%j finds %j", (query, found) => expect(names(query)).toBe(found));

test.each([
  ["", "fol", -1, "하늘 다솜 가하늘 나래"],
  ["", "fol", 1, "나래 가하늘 다솜 하늘"],
  ["", "fee", -1, "하늘 가하늘 나래 다솜"],
  // One by "메가".
  ["가", "fol", -1, "하늘 가하늘"],
] as const)("%j by %s in direction %d", (query, key, dir, order) =>
  expect(names(query, key, dir)).toBe(order),
);
