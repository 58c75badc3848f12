// @vitest-environment happy-dom
import { expect, it } from "vitest";
import { newRecord } from "../../../../../contracts/new-record";
import { DAY_MS } from "../../base/dates";
import { DB } from "../../core/store";
import { newestActs } from "../../domain/brands/contacts";
import { leftAlone } from "./left-alone";

const act = (id: string, crm: string, days: number) =>
  newRecord("acts", { id, crm, type: "call", at: new Date(Date.now() - days * DAY_MS - 1000).toISOString() });
const shown = () => leftAlone().map(({ brand, days }) => `${brand.id} ${days ?? "never"}`);

it("finds who was left alone, the longest first, and follows the log as it grows and shrinks", () => {
  DB.crm = ["fresh", "ten", "sixty", "ages", "never"].map((id) => newRecord("crm", { id, brand: id }));
  DB.acts = [
    act("1", "fresh", 9),
    act("2", "ten", 10),
    act("3", "sixty", 60),
    act("4", "ages", 200),
    act("5", "fresh", 50),
  ];
  expect(shown()).toEqual(["ages 200", "never never", "sixty 60", "ten 10"]);

  DB.acts.push(act("6", "sixty", 0));
  expect(shown()).toEqual(["ages 200", "never never", "ten 10"]);
  expect(newestActs().map(({ id }) => id)).toEqual(["6", "1", "2", "5", "3", "4"]);

  // The server refused the last entry, and another came meanwhile.
  DB.acts.splice(5, 1, act("7", "ten", 1));
  expect(shown()).toEqual(["ages 200", "never never", "sixty 60"]);
});
