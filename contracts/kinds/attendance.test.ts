import { describe, expect, test } from "vitest";
import { deriveCreateSchema } from "../wire";
import { leavesCodec, leavesEntity, presenceCodec, ScheduleSchema, schedulesCodec } from "./attendance";

test("working hours without a day fall on Monday and repeat every week", () => {
  const hours = { id: "s1", staff: "100001", start: "09:00", end: "18:00", week: "" };
  const wire = schedulesCodec.fromLegacy(hours);
  expect(wire).toMatchObject({ weekday: 0, weekOf: null });

  const create = deriveCreateSchema(ScheduleSchema);
  expect(create.safeParse(wire).success).toBe(true);
  for (const weekday of [-1, 7, 1.5]) expect(create.safeParse({ ...wire, weekday }).success).toBe(false);
});

describe("leaves", () => {
  const change = { kind: "del", by: "100001", at: "2026-08-11T01:00:00Z", why: "", status: "wait1" };
  const wireOf = (open: object | null) => leavesCodec.fromLegacy({ id: "l1", ...{ change: open } });

  test("a request to cancel travels in six fields and comes back as it was", () => {
    expect(wireOf(change)).toMatchObject({ cancelStatus: "wait1", cancelWhy: "", cancelOk1ById: null });
    expect(leavesCodec.toLegacy(wireOf(change))).toHaveProperty("change", change);
    const agreed = { ...change, status: "wait2", ok1By: "100002", ok1At: "2026-08-12T01:00:00Z" };
    expect(leavesCodec.toLegacy(wireOf(agreed))).toHaveProperty("change", agreed);
  });

  test("a request turned down leaves none of the six behind", () => {
    const left = Object.entries(wireOf(null)).filter(([key]) => key.startsWith("cancel"));
    expect(left).toHaveLength(6);
    expect(left.every(([, value]) => value === null)).toBe(true);
  });

  test.each([
    ["2026-08-10", "2026-08-09", "휴가 시작일이 종료일보다 늦습니다"],
    ["2026-08-09", "2026-08-09", undefined],
    ["2026-12-31", "2027-01-01", undefined],
  ])("from %s to %s: %s", (fromOn, toOn, message) => {
    expect(leavesEntity.crossField?.({ fromOn, toOn })).toBe(message);
  });
});

test("presence is kept under the staff id", () => {
  const wire = presenceCodec.fromLegacy({ id: "100001", ...{ log: "broken" } });
  expect(wire).toMatchObject({ staffId: "100001", state: "off", log: [] });
  expect(wire).not.toHaveProperty("id");
  expect(presenceCodec.toLegacy(wire).id).toBe("100001");
});
