// @vitest-environment happy-dom
import { beforeEach, expect, it } from "vitest";
import { addDays, today } from "../../base/dates";
import { DB } from "../../core/store";
import { newAct } from "../acts";
import { contactedSince, contactLog, newestActs } from "./contacts";

const contact = (crm: string | null, daysAgo: number) =>
  DB.acts.push({
    ...newAct("call", { crm, title: `${daysAgo}` }),
    at: `${addDays(today(), -daysAgo)}T12:00:00.000Z`,
  });

beforeEach(() => void DB.acts.splice(0));

it("counts each advertiser's contacts by weeks that end today", () => {
  for (const daysAgo of [7, 0, 6, 83, 84, 400]) contact("A", daysAgo);
  contact("B", 13);
  contact(null, 1);
  const of = contactLog();
  expect(of("A")).toMatchObject({
    count: 6,
    last: { title: "0" },
    weeks: [1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 2],
  });
  expect(of("B").weeks.indexOf(1)).toBe(10);
  expect(of("nobody")).toMatchObject({ count: 0 });

  const since = `${addDays(today(), -13)}T12:00:00.000Z`;
  expect(contactedSince(since).toSorted()).toEqual(["A", "B"]);
  contact("C", 2);
  expect(contactedSince(since).toSorted()).toEqual(["A", "B", "C"]);
  expect(contactedSince(`${addDays(today(), -1)}T12:00:00.000Z`)).toEqual(["A"]);
});

it("keeps entries of one moment in their places when the log is read anew", () => {
  const shown = () => newestActs().map(({ crm }) => crm);
  for (const crm of ["A", "B", "C"]) {
    contact(crm, 0);
    shown();
  }
  const before = shown();
  contact("older", 1);
  DB.acts.unshift(...DB.acts.splice(-1));
  expect(shown()).toEqual([...before, "older"]);
});
