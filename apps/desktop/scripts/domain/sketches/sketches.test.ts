import { beforeEach, expect, test } from "vitest";
import type { Sketch } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { DB, S } from "../../core/store";
import { newTask } from "../tasks/task";
import { nameAfter, pickName } from "./names";
import { ringPos, skFence, skFreeSpot, skGroups, skHue, skItems, skMine, skPos } from "./sketches";

const note = (id: string, x: number, y: number, fields: Partial<Sketch> = {}) =>
  newRecord("sketches", { id, t: id, by: "me", at: "2026-08-01", x, y, ...fields });
const box = (x: number, y: number, w = 168, h = 88) => ({ x, y, w, h });

beforeEach(() => {
  S.me = "me";
  DB.tasks = [];
});

test("people see their own notes, in groups of the task they became", () => {
  const notes = [
    note("a", 0, 0, { used: "t1" }),
    note("b", 0, 0),
    note("c", 0, 0, { used: "t1" }),
    note("d", 0, 0, { by: "you", used: "t2" }),
  ];
  const groups = skGroups(skMine(notes));
  expect([...groups].map(([task, all]) => [task, all.map(({ id }) => id).join("")])).toEqual([["t1", "ac"]]);
});

test("two notes with the same words have an item each, whatever order they come in", () => {
  const task = newTask({
    id: "t1",
    text: "화보",
    subs: [
      { t: "소품", done: true },
      { t: "의상", done: false },
      { t: "소품", done: false },
    ],
  });
  const notes = [
    note("second", 0, 0, { t: "소품", used: "t1", at: "2026-08-02" }),
    note("first", 0, 0, { t: "소품", used: "t1" }),
    note("third", 0, 0, { t: "소품", used: "t1", at: "2026-08-03" }),
    note("other", 0, 0, { t: "의상", used: "t2" }),
  ];
  const items = skItems(task, notes);
  expect([...items.keys()]).toEqual(["first", "second"]);
  expect([items.get("first"), items.get("second")]).toEqual([task.subs[0], task.subs[2]]);
  expect(items.get("second")).toBe(task.subs[2]);
});

test("a note without a place always lies at the same one, and a task has always the same colour", () => {
  // "ab" is 97 × 31 + 98 = 3105.
  expect(skPos({ id: "ab" })).toEqual({ x: 18 + 186, y: 18 + 2 * 150, r: 0.6 });
  expect(skPos({ id: "ab", x: 5, y: 0 })).toEqual({ x: 5, y: 0, r: 0 });
  expect(skHue("ab")).toBe(270);
});

test("a group lies where it was put, else at the corner of its notes, and its project's frame goes around", () => {
  const notes = [note("a", 300, 100), note("b", 100, 250)];
  expect(ringPos("gone", notes)).toEqual({ x: 100, y: 100 });
  DB.tasks = [newTask({ id: "t1", text: "화보", rx: 40, ry: 60 })];
  expect(ringPos("t1", notes)).toEqual({ x: 40, y: 60 });

  const open = { id: "gone", notes, folded: false };
  expect(skFence([open])).toEqual({ x: 82, y: 36, w: 404, h: 318 });
  expect(skFence([open, { id: "t1", notes, folded: true }])).toEqual({ x: 22, y: 30, w: 464, h: 324 });
});

test.each([
  ["an empty board", [], 1040, undefined, [18, 18]],
  ["beside the last note", [box(18, 18)], 1040, box(18, 18), [200, 18]],
  ["below it, where the place beside is taken", [box(18, 18), box(200, 18)], 1040, box(18, 18), [18, 120]],
  ["below it, at the end of the row", [box(564, 222)], 760, box(564, 222), [18, 324]],
  ["the first gap from the top", [box(18, 18), box(382, 18)], 1040, undefined, [200, 18]],
  ["past a note that lies across two rows", [box(10, 60, 600, 88)], 400, undefined, [18, 222]],
  ["one column on a narrow board", [box(18, 18)], 300, undefined, [18, 120]],
  ["a full board", [box(0, 0, 2000, 9000)], 1040, undefined, [18, 18]],
] as const)("a new note finds its place: %s", (_, taken, width, near, [x, y]) => {
  expect(skFreeSpot(taken, width, near)).toEqual({ x, y });
});

test.each([
  ["한마디: 표지 시안을 고친다\n이름: 보람상점 시안 수정", "보람상점 시안 수정"],
  ["- 이름： “여름 화보 준비”.", "여름 화보 준비"],
  ["표지\n\n여름 화보 및 소품 정리", "여름 화보 소품 정리"],
  ["이름: 夏 화보 준비", "화보 준비"],
  ["10:30 촬영 확인", "10:30 촬영 확인"],
  ["이름: 보람상점 여름 캠페인 소품 목록 정리", "보람상점 여름 캠페인 소품"],
  [
    "이름: 가나다라마바사아자차카타파하가나다라마바사아자차카타파하",
    "가나다라마바사아자차카타파하가나다라마바사아자차",
  ],
  ["한마디: 고친다", "한마디: 고친다"],
  ["", ""],
])("the assistant's answer %j names it %j", (answer, name) => {
  expect(pickName(answer)).toBe(name);
});

test("without the assistant a bundle is named after one of its parts", () => {
  expect([nameAfter("여름 표지!!", 2, 22), nameAfter("소품", 1, 22), nameAfter("가나다라", 3, 2)]).toEqual([
    "여름 표지 외 1건",
    "소품",
    "가나 외 2건",
  ]);
});
