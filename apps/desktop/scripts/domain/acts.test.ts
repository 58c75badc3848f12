// @vitest-environment happy-dom
import { beforeEach, expect, it } from "vitest";
import { DB, S } from "../core/store";
import { actsOf, daysSince, lastAct, logAct, newAct } from "./acts";

const HOUR = 3_600_000;
const entry = (title: string, crm: string, hoursAgo: number) => ({
  ...newAct("memo", { crm, title }),
  at: new Date(Date.now() - hoursAgo * HOUR).toISOString(),
});

beforeEach(() => void DB.acts.splice(0));

it("reads an advertiser's log, newest first", () => {
  DB.acts.push(entry("old", "B", 72), entry("new", "B", 47), entry("other", "C", 1));
  expect(actsOf("B").map(({ title }) => title)).toEqual(["new", "old"]);
  expect([lastAct("B")?.title, daysSince("B")]).toEqual(["new", 1]);
  expect([lastAct("D"), daysSince("D")]).toEqual([undefined, undefined]);
});

it("writes who did what", async () => {
  S.me = "111111";
  await logAct("call", { crm: "B", title: "통화" });
  expect(DB.acts).toMatchObject([
    { by: "111111", type: "call", crm: "B", proj: null, title: "통화", desc: "" },
  ]);
});
