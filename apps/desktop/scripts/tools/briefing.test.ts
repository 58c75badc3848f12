// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { Brand, Inquiry, Project, Staff, Task } from "../../../../contracts";
import { addDays, today } from "../base/dates";
import { html } from "../base/html";
import { server } from "../core/server";
import { COLLECTIONS, DB, S } from "../core/store";
import { closeModal, modalOpen, openModal } from "../ui/layers/sheet";
import { briefing, briefingSections } from "./briefing";
import { BRIEF_SEEN_KEY, briefMarkSeen } from "./briefing-marks";
import { showBriefing } from "./briefing-sheet";

const NOW = new Date("2026-08-07T10:00:00");
const task = (id: string, due: number | null, start: number | null = null): Task => {
  const day = (from: number | null) => (from === null ? null : addDays(today(), from));
  return { id, text: id, owner: "100001", owners: ["100001"], due: day(due), start: day(start) } as Task;
};
const inquiry = (id: number): Inquiry =>
  ({ id: `q${id}`, status: "new", brand: `브랜드${id}`, at: `2026-08-0${id}T09:00:00Z` }) as Inquiry;
const cards = (): Record<string, string[]> =>
  Object.fromEntries(
    briefingSections(briefing()).map(({ title, cards }) => [
      title,
      cards.map(({ title, line }) => `${title}: ${line}`),
    ]),
  );
const $text = (selector: string) => document.querySelector(selector)?.textContent?.trim();
const press = (selector: string): void => document.querySelector<HTMLElement>(selector)?.click();

beforeEach(() => {
  vi.useFakeTimers({ now: NOW });
  localStorage.clear();
  document.body.innerHTML = `<div id="app" class="on"></div><div id="toast"></div>
    <div id="modal"><div id="modal-in"></div></div>`;
  DB.staff.push(
    { id: "100001", name: "윤하린", perm: "member" } as Staff,
    { id: "100002", name: "도윤", perm: "pm" } as Staff,
  );
  S.me = "100001";
});
afterEach(() => {
  closeModal();
  for (const name of COLLECTIONS) DB[name].length = 0;
  vi.useRealTimers();
});

it("sorts open work by how near its date is", () => {
  DB.tasks.push(task("late", -1), task("now", 0), task("next", 1), task("far", 2), task("none", null));
  DB.tasks.push(task("begun", null, -2));
  const project = (due: number, assignee = "100001") =>
    ({
      id: `p${due}`,
      title: "여름",
      brand: "보람",
      assignee,
      status: "edit",
      due: addDays(today(), due),
    }) as Project;
  DB.projects.push(project(2), project(0), project(3), project(-1, "100002"));
  expect(cards()).toEqual({
    "기한 초과": ["begun: 2026-08-05 마감 · D+2", "late: 2026-08-06 마감 · D+1"],
    "오늘 마감": ["now: 오늘 마감 · 진행 0%"],
    "내일 마감": ["next: 내일 마감 · 진행 0%"],
    "임박한 프로젝트": ["여름: 보람 · 2026-08-07 · D-DAY", "여름: 보람 · 2026-08-09 · D-2"],
  });
  S.me = "100002";
  expect(cards()["임박한 프로젝트"]?.[0]).toBe("여름: 보람 · 2026-08-06 · D+1");
});

it("lists advertisers without contact, except those given up", () => {
  const brand = (id: string, stage: Brand["stage"]) => ({ id, brand: id, stage, owner: "100001" }) as Brand;
  DB.crm.push(brand("a", "new"), brand("b", "lost"), brand("c", "live"), brand("d", "live"));
  DB.acts.push(
    { crm: "c", at: "2026-07-20T00:00:00Z" } as never,
    { crm: "d", at: "2026-08-01T00:00:00Z" } as never,
  );
  expect(cards()).toEqual({ "팔로업 필요 광고주": ["a: 접촉 기록 없음", "c: 18일째 무접촉 · 담당 윤하린"] });
  // A server whose lists have not been read yet.
  server.client = { records: {} } as never;
  expect(cards()).toEqual({});
  server.client = undefined;
});

it("keeps what one person put aside for a month, and shows it to everybody else", () => {
  const old = NOW.getTime() - 31 * 86_400_000;
  localStorage.setItem(BRIEF_SEEN_KEY, JSON.stringify({ "100001:task:a": old, "100001:task:x": "?" }));
  DB.tasks.push(task("a", 0), { ...task("b", 0), owners: ["100001", "100002"] });
  briefMarkSeen("task:b");
  expect(briefing().dueNow.map(({ id }) => id)).toEqual(["a"]);
  expect(Object.keys(JSON.parse(localStorage.getItem(BRIEF_SEEN_KEY) ?? ""))).toEqual(["100001:task:b"]);
  S.me = "100002";
  expect(briefing().dueNow.map(({ id }) => id)).toEqual(["b"]);
});

it("folds card by card until nothing is left, and stays away for the day when asked to", () => {
  DB.staff[0] = { id: "100001", name: "윤하린", perm: "pm" } as Staff;
  for (let i = 1; i <= 7; i++) DB.inquiries.push(inquiry(i));
  showBriefing();
  expect($text(".mdl-t")).toBe("윤하린님, 오늘 확인할 항목이 7건 있어요");
  expect([document.querySelectorAll("[data-item]").length, $text(".part > p")]).toEqual([5, "외 2건"]);
  press("[data-a=fold]");
  expect($text(".mdl-t")).toBe("윤하린님, 오늘 확인할 항목이 4건 남았어요");
  // Whoever goes by the keyboard presses on where they are.
  for (let i = 0; i < 4; i++) press("[data-a=fold]:focus");
  expect([modalOpen(), $text("#toast")]).toEqual([false, "오늘 확인할 항목을 모두 접었어요"]);

  showBriefing();
  expect(document.querySelectorAll("[data-item]").length).toBe(2);
  press("[data-put-off]");
  press("[data-a=done]");
  showBriefing();
  expect(modalOpen()).toBe(false);
  vi.setSystemTime("2026-08-08T09:00:00");
  showBriefing();
  expect(modalOpen()).toBe(true);
});

it("waits until the record that a link has opened is closed again", () => {
  DB.tasks.push(task("a", 0));
  openModal(html`<h2 class="mdl-t">보람상점</h2>`);
  showBriefing();
  vi.advanceTimersByTime(60_000);
  expect($text(".mdl-t")).toBe("보람상점");
  closeModal();
  vi.advanceTimersByTime(1000);
  expect($text(".mdl-t")).toBe("윤하린님, 오늘 확인할 항목이 1건 있어요");
});

it("waits for whoever is in the middle of a word", () => {
  DB.tasks.push(task("a", 0));
  const type = () => document.dispatchEvent(new InputEvent("input", { inputType: "insertText" }));
  type();
  showBriefing();
  vi.advanceTimersByTime(800);
  type();
  vi.advanceTimersByTime(800);
  expect(modalOpen()).toBe(false);
  vi.advanceTimersByTime(1000);
  expect(modalOpen()).toBe(true);
});

it("comes with nothing to say only when called for", () => {
  showBriefing();
  expect(modalOpen()).toBe(false);
  showBriefing(true);
  expect([$text(".mdl-t"), $text(".empty-t")]).toEqual([
    "윤하린님, 오늘 급한 항목은 없어요",
    "모두 정리된 상태예요",
  ]);
});
