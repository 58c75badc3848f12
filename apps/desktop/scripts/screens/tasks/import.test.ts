// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { DB, S } from "../../core/store";
import { newTask } from "../../domain/tasks/task";
import { taskImport } from "./import";

test("a table changes one's own tasks, and never hands out urgent work", () => {
  S.me = "me";
  DB.staff = [
    { id: "me", name: "윤하린" },
    { id: "you", name: "도윤" },
  ] as typeof DB.staff;
  DB.projects = [
    { id: "last year's", title: "봄 캠페인", status: "done" },
    { id: "p", title: "봄 캠페인" },
  ] as typeof DB.projects;
  const cells = {
    text: "콘티",
    owner: "도윤",
    start: "2026. 8. 7",
    due: "2026-02-31",
    prio: "urgent",
    proj: "봄 캠페인",
  };
  expect(taskImport.make(cells)).toMatchObject({
    owners: ["me", "you"],
    start: "2026-08-07",
    due: null,
    prio: "normal",
    proj: "p",
  });
  expect(taskImport.warn?.([cells, { owner: "이도윤", start: "8월 7일", proj: "" }])).toBe(
    "날짜 「8월 7일」 · 「2026-02-31」은 읽지 못해 넣지 않아요 · 담당자 「이도윤」은 찾지 못해 넣지 않아요",
  );

  const [mine, theirs] = ["me", "you"].map((owner) =>
    newTask({ text: "콘티", owner, due: "2026-08-01", prio: "low" }),
  );
  for (const task of [mine, theirs])
    for (const proj of ["봄 캠페인", "없는 것"])
      if (task && taskImport.mayChange?.(task))
        taskImport.apply(task, { due: "2026/8/9", prio: "high", proj });
  expect(mine).toMatchObject({ due: "2026-08-09", prio: "high", proj: "p" });
  expect(theirs).toMatchObject({ due: "2026-08-01", prio: "low" });
  const old = newTask({ text: "콘티", proj: "last year's" });
  taskImport.apply(old, { proj: "봄 캠페인" });
  expect(old.proj).toBe("last year's");
});
