import { expect, it } from "vitest";
import { ENUM_VALUES } from "../../../../contracts";
import {
  chanOf,
  isBridgeInq,
  SOURCE_DOCS,
  STATUS,
  sourceKeyOf,
  stageForSource,
  statusCols,
  statusOf,
} from "./words";

it("reads older project states as today's, and lists only today's", () => {
  const columnOf = (status: string) => statusOf({ status } as never);
  expect(["shoot", "ready", "done", "lost", "toString"].map(columnOf)).toEqual([
    "edit",
    "edit",
    "done",
    "plan",
    "plan",
  ]);
  expect(statusOf(undefined)).toBe("plan");
  expect(STATUS.ready).toEqual(["진행중", "a"]);
  expect("shoot" in STATUS).toBe(true);
  expect(Object.keys(STATUS)).toEqual(ENUM_VALUES.projectStatus);
  expect(statusCols()).toEqual(ENUM_VALUES.projectStatus);
});

it("tells by which door an inquiry came", () => {
  const cases: [Parameters<typeof sourceKeyOf>[0], string][] = [
    [{ source: "form", via: "sales-plan", mode: "seeding" }, "sales-plan"],
    [{ source: "form" }, "form-ppl"],
    [{ source: "form", mode: "seeding" }, "form-seeding"],
    [{ source: "bridge" }, "bridge"],
    [{ source: "event" }, "event"],
    [{}, "manual"],
    [undefined, "manual"],
  ];
  expect(cases.map(([inquiry]) => sourceKeyOf(inquiry))).toEqual(cases.map(([, key]) => key));
  expect([stageForSource("form-ppl"), stageForSource("event")]).toEqual(["nego", "new"]);
  expect(SOURCE_DOCS.event ?? []).toEqual([]);
  expect([isBridgeInq({ source: "bridge" }), isBridgeInq(undefined)]).toEqual([true, false]);
});

it("finds a content channel in any brand", () => {
  expect(chanOf("mo-ig")).toMatchObject({ name: "모렌토 인스타", plat: "Instagram" });
  expect(chanOf("gone")).toBeUndefined();
});
