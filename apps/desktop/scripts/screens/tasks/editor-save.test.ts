// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { Sketch, Task } from "../../../../../contracts";
import { DB, find, S } from "../../core/store";
import { trashList } from "../../core/trash/list";
import { newTask } from "../../domain/tasks/task";
import { createTask, saveTask, type TaskForm } from "./editor-save";

beforeEach(() => {
  // No calendar runs here.
  vi.stubGlobal("fetch", () => Promise.reject(new Error("offline")));
  document.body.innerHTML = '<div id="modal"><div id="modal-in"></div></div><div id="toast"></div>';
  S.me = "me";
  const people = [
    ["me", "윤하린"],
    ["b", "도윤"],
    ["c", "서이안"],
  ];
  DB.staff = people.map(([id, name]) => ({ id, name })) as typeof DB.staff;
  for (const name of ["tasks", "acts", "notes", "sketches"] as const) DB[name].length = 0;
});

const form = (task: Task, fields: Partial<TaskForm> = {}): TaskForm => {
  const { text, owners, time, prio, proj, crm, memo, start, due } = task;
  return {
    ...{ text, owners, time, prio, proj, crm, memo, start, due, private: task.private },
    ...{ kind: null, minutes: task.minutes?.body ?? "", subs: [] },
    ...fields,
  };
};
const put = (fields: Partial<Task>): Task => {
  const task = newTask({ text: "콘티", start: "2026-08-06", due: "2026-08-06", ...fields });
  DB.tasks.push(task);
  return structuredClone(task);
};
const toast = () => document.querySelector("#toast")?.textContent;
const notified = () => DB.notes.map(({ to }) => to).join(" ");

test("only people who are new to a task hear of it", async () => {
  const before = put({ owners: ["me", "b"] });
  await saveTask(before, form(before, { owners: ["me", "b", "c"] }));
  expect([notified(), toast()]).toEqual(["c", "서이안님에게 배정했어요"]);
  expect(DB.acts).toMatchObject([{ type: "assign", desc: "서이안 · 콘티" }]);
  await createTask(form(before, { owners: ["me", "b", "c"] }));
  expect([notified(), toast()]).toEqual(["c b c", "2명에게 배정했어요"]);
});

test("what a colleague changed while the dialog was open stays, and what was replaced is in the trash", async () => {
  const item = (t: string) => ({ t, done: false });
  const before = put({ memo: "옛 메모", prio: "low", subs: [item("섭외")] });
  Object.assign(find("tasks", before.id) ?? {}, {
    ...{ text: "콘티 최종", memo: "동료의 메모", prog: 40 },
    subs: [item("섭외"), item("대관")],
  });
  const subs = [item("섭외"), item("소품")];
  await saveTask(before, form(before, { text: "콘티 2차", prio: "high", subs }));
  const task = find("tasks", before.id);
  expect(task).toMatchObject({ text: "콘티 2차", memo: "동료의 메모", prog: 40, prio: "high" });
  expect(task?.subs?.map(({ t }) => t)).toEqual(expect.arrayContaining(["섭외", "소품", "대관"]));
  expect(trashList()).toMatchObject([{ fields: ["text"], payload: { tasks: { text: "콘티 최종" } } }]);
});

test("what was written in a task that a colleague has deleted is in the trash", async () => {
  const before = put({ memo: "옛 메모" });
  DB.tasks.length = 0;
  await saveTask(before, form(before, { memo: "오래 쓴 메모" }));
  expect(trashList()[0]).toMatchObject({ fields: ["memo"], payload: { tasks: { memo: "오래 쓴 메모" } } });
  expect(toast()).toContain("휴지통에 넣어 두었습니다");
});

test("a task made from a sketch is there, and the sketch knows it", async () => {
  DB.sketches.push({ id: "note", t: "섭외", used: null } as Sketch);
  await createTask(form(newTask({ text: "섭외" })), "note");
  expect(DB.tasks).toMatchObject([{ text: "섭외", owner: "me" }]);
  expect([DB.sketches[0]?.used, toast()]).toEqual([DB.tasks[0]?.id, "업무를 만들었어요"]);
});

test("an edited item renames the sketch that it came from", async () => {
  const before = put({ subs: [{ t: "섭외", done: false }] });
  DB.sketches.push({ id: "note", t: "섭외", used: before.id } as Sketch);
  await saveTask(before, form(before, { subs: [{ t: "섭외 전화", done: false, was: "섭외" }] }));
  expect(DB.sketches).toMatchObject([{ t: "섭외 전화", used: before.id }]);
});

test("dates in the wrong order are swapped, and a later one counts as a postponement", async () => {
  const before = put({ dueSetAt: "2026-08-01T00:00:00.000Z" });
  await saveTask(before, form(before, { start: "2026-08-12", due: "2026-08-10" }));
  expect(find("tasks", before.id)).toMatchObject({ start: "2026-08-10", due: "2026-08-12", pushes: 1 });
  expect(toast()).toBe("마감을 2026-08-12로 미뤘어요 · 연기 1회째");
});

test("nobody is told that they put off what a colleague has put off", async () => {
  const before = put({ dueSetAt: "2026-08-01T00:00:00.000Z" });
  Object.assign(find("tasks", before.id) ?? {}, { due: "2026-08-20", pushes: 1 });
  await saveTask(before, form(before, { start: "2026-08-05", memo: "시안 먼저" }));
  expect(find("tasks", before.id)).toMatchObject({ start: "2026-08-05", due: "2026-08-20", pushes: 1 });
  expect(toast()).toBe("저장했습니다");
});

test("minutes reach the advertiser's log once, and never from a private task", async () => {
  const secret = put({ crm: "brand", private: true });
  await saveTask(secret, form(secret, { kind: "meet", minutes: "단가 합의" }));
  expect(DB.acts).toEqual([]);

  const before = put({ crm: "brand" });
  await saveTask(before, form(before, { kind: "meet", minutes: `${"가".repeat(159)}👍 완료` }));
  expect(DB.acts).toMatchObject([
    { type: "meet", crm: "brand", title: "미팅록 · 콘티", desc: `${"가".repeat(159)}…` },
  ]);
  const now = structuredClone(find("tasks", before.id));
  if (now) await saveTask(now, form(now, { kind: "meet", minutes: "다시 씀" }));
  expect(DB.acts).toHaveLength(1);
  expect(find("tasks", before.id)?.minutes).toMatchObject({ body: "다시 씀", logged: true });
});
