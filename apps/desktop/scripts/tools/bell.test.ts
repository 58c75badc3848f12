// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from "vitest";

const raised = vi.hoisted(() => {
  document.body.innerHTML = `<div id="app" class="on"></div><main id="view"></main><div id="bell-pop"></div>
    <button id="bell-btn"><span id="bell-nib" hidden></span></button>`;
  const titles: string[] = [];
  const standing = new Set<string>();
  /** As systems do: what takes the place of another says nothing, unless it is asked to. */
  class Notice {
    static permission = "granted";
    onclick = null;
    constructor(title: string, { tag, renotify }: { tag: string; renotify?: boolean }) {
      if (renotify || !standing.has(tag)) titles.push(title);
      standing.add(tag);
    }
  }
  vi.stubGlobal("Notification", Notice);
  return titles;
});

import type { Brand, Inquiry, Notice, Project, Staff } from "../../../../contracts";
import { addDays, today } from "../base/dates";
import { $$ } from "../base/dom";
import { html } from "../base/html";
import { hooks } from "../core/hooks";
import { pushNote } from "../core/notes";
import { VIEWS } from "../core/render";
import { COLLECTIONS, DB, S } from "../core/store";
import { refreshBell } from "./bell";
import { countOf, notifs } from "./notices";

const note = (id: string, minute: number, read = false, to = "100001"): Notice => ({
  id,
  to,
  at: `2026-08-07T09:${String(minute).padStart(2, "0")}:00Z`,
  title: id,
  desc: "",
  go: "dash",
  read,
});
const badge = (): boolean => !document.querySelector("#bell-nib")?.hasAttribute("hidden");
const open = (): void => document.querySelector<HTMLElement>("#bell-btn")?.click();
const shown = (): (string | null)[] =>
  [...document.querySelectorAll("#bell-pop .it-t")].map(({ textContent }) => textContent);

beforeEach(() => {
  for (const name of COLLECTIONS) DB[name].length = 0;
  DB.staff.push({ id: "100001", name: "윤하린", perm: "member" } as Staff, { id: "100002" } as Staff);
  Object.assign(S, { me: "100001", seen: 0, notifyKinds: undefined });
  refreshBell();
  raised.splice(0);
});

it("shows unread notices first, and marks as read only those it showed", () => {
  for (let i = 0; i < 10; i++) DB.notes.push(note(`new${i}`, i));
  DB.notes.push(note("old", 59, true), note("other", 58, false, "100002"));
  open();
  expect(shown()).toEqual(["new9", "new8", "new7", "new6", "new5", "new4", "new3", "new2"]);
  expect(DB.notes.filter(({ read }) => !read).map(({ id }) => id)).toEqual(["new0", "new1", "other"]);
  expect(badge()).toBe(true);
  open();
  expect(shown().slice(0, 3)).toEqual(["new1", "new0", "old"]);
  expect(badge()).toBe(false);
});

it("marks itself when more stands there than at the last look", () => {
  const project = { assignee: "100001", status: "edit", title: "캠페인", brand: "보람상점", comments: [] };
  const due = (days: number | null) =>
    ({ ...project, due: days === null ? null : addDays(today(), days) }) as unknown as Project;
  DB.projects.push(due(-2), due(0), due(2), due(3), due(null));
  expect(notifs().map(({ title }) => title)).toEqual(["마감 2일 지남", "오늘 마감", "2일 뒤 마감"]);
  refreshBell();
  expect(badge()).toBe(true);
  open();
  // There is no project screen here: the entries tell and lead nowhere.
  expect([$$(".it").length, $$("button.it").length]).toEqual([3, 0]);
  DB.projects.pop();
  refreshBell();
  expect(badge()).toBe(false);
});

it("tells people of what is theirs to do, and not before it is time", () => {
  const [me, other] = ["100001", "100002"];
  DB.staff[1] = { id: other, name: "도윤" } as Staff;
  const ago = (days: number) => addDays(today(), -days);
  const project = { assignee: me, status: "edit", title: "캠페인", brand: "보람상점", due: ago(0) };
  const comments = [
    { by: other, text: "색을 바꿔 주세요", at: ago(1) },
    { by: me, text: "네", at: ago(0) },
  ];
  const task = { text: "받은 일", owner: me, by: other, done: null };
  const request = { to: me, by: other, status: "wait", text: "콘티 확인" };
  const proposal = { owner: me, status: "sent", brand: "하루공방", at: ago(3) };
  const push = (name: "projects" | "tasks" | "taskreqs" | "proposals", ...records: object[]) =>
    DB[name].push(...(records as never[]));
  push("projects", { ...project, comments }, { ...project, comments, assignee: other });
  push("projects", { ...project, comments: [], status: "done" });
  push(
    "tasks",
    task,
    { ...task, by: me },
    { ...task, done: ago(1) },
    { ...task, owner: other, by: "100003" },
  );
  push("taskreqs", request, { ...request, status: "no" }, { ...request, to: other, by: me });
  push("proposals", proposal, { ...proposal, at: ago(2) }, { ...proposal, status: "draft" });
  push("proposals", { ...proposal, owner: other });
  expect(notifs().map(({ title, sub }) => [title, sub])).toEqual([
    ["오늘 마감", "캠페인 · 보람상점"],
    ["도윤님이 업무를 배정했어요", "받은 일"],
    ["도윤님의 업무 요청 · 수락 대기", "콘티 확인"],
    ["도윤님의 코멘트", "색을 바꿔 주세요"],
    ["하루공방 제안서 · 3일째 응답 대기", "팔로업하거나 상태를 업데이트하세요"],
  ]);
  // He has left the company since.
  DB.staff.pop();
  expect(notifs().map(({ title }) => title)).toContain("퇴사한 동료가 업무를 배정했어요");
});

it("names advertisers gone quiet, but none that never had contact", () => {
  DB.crm.push(
    { id: "c1", brand: "보람상점", owner: "100001" } as Brand,
    { id: "c2", brand: "하루공방", owner: "100001" } as Brand,
  );
  const ago = (days: number) => new Date(Date.now() - days * 86_400_000 - 1000).toISOString();
  for (const days of [40, 15]) DB.acts.push({ crm: "c1", at: ago(days) } as never);
  expect(notifs()).toMatchObject([{ title: "보람상점 · 15일째 무접촉", go: "crm", id: "c1" }]);
});

it("names the latest ten offers that wait, also those of somebody who has left, and counts the others", () => {
  DB.crm.push({ id: "c", owner: "100001" } as Brand);
  for (let days = 3; days < 15; days++)
    DB.proposals.push({
      ...{ id: `p${days}`, status: "sent", brand: "루담", at: addDays(today(), -days) },
      ...(days === 3 ? { owner: "100009", crm: "c" } : { owner: "100001" }),
    } as never);
  const told = notifs();
  expect([told.length, told[0]?.title, told[9]?.id]).toEqual([11, "루담 제안서 · 3일째 응답 대기", "p12"]);
  expect(told[10]).toMatchObject({ title: "외 2건", go: "prop" });
  expect(countOf(told)).toBe(12);
});

it("leads from a new inquiry to its sheet, over the list of inquiries", async () => {
  VIEWS.crm = () => html`고객관리`;
  DB.staff[0] = { id: "100001", perm: "pm" } as Staff;
  DB.inquiries.push({ id: "q1", status: "new", brand: "하루공방", at: "2026-08-07T09:00:00Z" } as Inquiry);
  const opened = new Promise((resolve) => {
    hooks.inqSheet = resolve;
  });
  open();
  document.querySelector<HTMLElement>("#bell-pop .it")?.click();
  expect([await opened, S.crmFilt]).toEqual(["q1", "inq"]);
});

it("raises each new notice once outside the window, of the kinds the person chose", () => {
  pushNote("100001", { title: "업무 요청" });
  pushNote("100001", { title: "연차 승인됨" });
  refreshBell();
  expect(raised).toEqual(["업무 요청"]);
  S.notifyKinds = ["etc"];
  refreshBell();
  pushNote("100001", { title: "발행 완료" });
  pushNote("100002", { title: "발행 완료" });
  expect(raised).toEqual(["업무 요청", "발행 완료"]);
});

it("keeps what arrives at the lock for the person who comes back, who hears of the latest of each kind", () => {
  const app = document.querySelector("#app");
  app?.classList.remove("on");
  const come = (id: string, minute: number) => DB.notes.push(note(id, minute));
  come("업무 요청 · 둘째", 2);
  come("업무 요청 · 첫째", 1);
  come("새 업무 배정", 3);
  refreshBell();
  expect(raised).toEqual([]);
  app?.classList.add("on");
  refreshBell();
  expect(raised).toEqual(["업무 요청 · 둘째", "새 업무 배정"]);
});
