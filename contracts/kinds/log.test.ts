import { describe, expect, test } from "vitest";
import { NOTE_DESC_MAX, NOTE_TITLE_MAX, normalizeNoteCreate, notesCodec, sketchesCodec } from "./log";

const NOW = "2026-08-11T01:00:00.000Z";

describe("a new notice", () => {
  test("is unread and dated by the server, whatever it claims", () => {
    const wire = { id: "n1", read: true, at: "2020-01-01T00:00:00Z", go: "roster" };
    expect(normalizeNoteCreate(wire, NOW)).toBe(wire);
    expect(wire).toEqual({ id: "n1", read: false, at: NOW, go: "roster" });
  });

  test.each([
    { field: "title", max: NOTE_TITLE_MAX, units: 300 },
    { field: "desc", max: NOTE_DESC_MAX, units: 1000 },
  ])("keeps $units units of its $field and never half a character", ({ field, max, units }) => {
    expect(max).toBe(units);
    const cut = (text: string) => normalizeNoteCreate({ [field]: text }, NOW)[field];
    const full = "가".repeat(units);
    expect(cut(full)).toBe(full);
    expect(cut(`${full}나`)).toBe(full);
    expect(cut(`${full.slice(1)}🎬`)).toBe(full.slice(1));
    expect(cut(`${full.slice(2)}🎬끝`)).toBe(`${full.slice(2)}🎬`);
  });

  test.each([
    ["tasks", "tasks"],
    ["mail-2", "mail-2"],
    ["a".repeat(32), "a".repeat(32)],
    ["a".repeat(33), "dash"],
    ["Tasks", "dash"],
    ["tasks/1", "dash"],
    ["tasks\n", "dash"],
    ["2tasks", "dash"],
    ["", "dash"],
    [undefined, "dash"],
    [7, "dash"],
  ])("that leads to %j opens %j", (go, route) => {
    expect(normalizeNoteCreate({ go }, NOW).go).toBe(route);
  });
});

test("only a true read mark counts as read", () => {
  expect(notesCodec.fromLegacy({ id: "n1", ...{ read: "true" } })).toMatchObject({ read: false, go: "dash" });
  expect(notesCodec.fromLegacy({ id: "n1", ...{ read: true } })).toMatchObject({ read: true });
});

test("a sketch with a broken place lies straight at the corner", () => {
  const card = { id: "k1", t: "컷 메모", x: "12", y: 40 };
  expect(sketchesCodec.fromLegacy(card)).toMatchObject({ x: 0, y: 40, r: 0, hide: false, usedTaskId: null });
});
