import { describe, expect, test } from "vitest";
import { leavesCodec, leavesEntity, orgCodec, presenceCodec, staffCodec } from "./people";

const there = (page: object) => staffCodec.fromLegacy({ id: "100001", ...page });
const thereAndBack = (page: object) => staffCodec.toLegacy(there(page));

describe("staff", () => {
  test.each([
    { page: { menus: null, menusFull: true }, wire: { menus: [], menusFull: true }, back: null },
    { page: {}, wire: { menus: [], menusFull: true }, back: null },
    {
      page: { menus: ["dash"], menusFull: true },
      wire: { menus: ["dash"], menusFull: false },
      back: ["dash"],
    },
    { page: { menus: [], menusFull: false }, wire: { menus: [], menusFull: false }, back: [] },
  ])("menus $page.menus open the same screens after a reload", ({ page, wire, back }) => {
    expect(there(page)).toMatchObject(wire);
    expect(thereAndBack(page)).toMatchObject({ menus: back, menusFull: true });
  });

  test("no folders means every folder, and empty texts come back empty", () => {
    expect(there({ folders: null, photo: "", joinDate: "" })).toMatchObject({
      folders: [],
      photo: null,
      joinDate: null,
    });
    expect(thereAndBack({ folders: [], photo: "", joinDate: "" })).toMatchObject({
      folders: null,
      photo: "",
      joinDate: "",
    });
  });

  test.each([
    [1.5, 1.5],
    ["2.5", 2.5],
    [-3, -3],
    [null, 0],
    [undefined, 0],
    ["이틀", 0],
    ["Infinity", 0],
  ])("leave adjustment %j goes out as %d", (leaveAdj, days) => {
    expect(there({ leaveAdj })).toMatchObject({ leaveAdj: days });
  });
});

test("an org unit sends only ranks that exist, and survives jobs without people", () => {
  const unit = {
    id: "o1",
    jobs: [{ id: "j1", n: "편집", pm: "" }],
    ranks: { "": "lead", "100001": "boss", "100002": "lead" },
  };
  expect(orgCodec.fromLegacy(unit)).toMatchObject({
    jobs: [{ id: "j1", name: "편집", members: [], pmId: null }],
    ranks: { "100002": "lead" },
  });
  expect(Object.keys(orgCodec.fromLegacy(unit).ranks as object)).toEqual(["100002"]);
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
