import { describe, expect, test } from "vitest";
import { orgCodec, staffCodec } from "./people";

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
