// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { newRecord } from "../../../../../contracts/new-record";
import { addDays, today } from "../../base/dates";
import { server } from "../../core/server";
import { DB, S } from "../../core/store";
import { newTask } from "../../domain/tasks/task";
import { pxRaw } from "./ask";
import { pxQuick } from "./briefing";
import { pxContext } from "./prompt";
import { PX } from "./state";
import { syncPyxiIntelligence } from "./sync";

beforeEach(() => {
  vi.useFakeTimers({ now: new Date("2026-08-06T10:00:00") });
  S.me = "me";
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  localStorage.clear();
  server.client = undefined;
  PX.alive = null;
});

it.each<[(number | null)[], string]>([
  [[4], "급한 일은 없어요. 여유 있게 하셔도 됩니다."],
  [
    [-5, -1, -1, -1, -1, 3, 4],
    "기한이 지난 일이 5건 있어요.\n  · 일1 (5일 지남)\n  · 일2 (1일 지남)\n  · 일3 (1일 지남)\n  · 일4 (1일 지남)\n  · 외 1건\n\n3일 안에 1건이 더 있어요.",
  ],
  [[0, null], "오늘 마감 1건\n  · 일1\n\n기한을 안 정한 일이 1건 쌓여 있어요."],
])("tells at once what is pressing when work is due in %j days", (days, text) => {
  DB.tasks = [
    ...days.map((day, at) =>
      newTask({ text: `일${at + 1}`, due: day === null ? null : addDays(today(), day) }),
    ),
    newTask({ text: "남의 일", owner: "you", due: "2026-08-01" }),
  ];
  expect(pxQuick("뭐부터 할까")).toBe(text);
  expect(pxQuick("캠페인 문구 세 개")).toBeUndefined();
});

it.each([
  ["캠페인 CRM", "프로젝트 광고주"],
  ["캠페인 CRM 일정", "업무 프로젝트 광고주"],
  ["crm", "업무"],
])("shows the model only what '%s' is about", (question, sections) => {
  DB.tasks = [newTask({ text: "견적" })];
  DB.projects = [newRecord("projects", { title: "여름" })];
  DB.crm = [newRecord("crm", { brand: "보람상점" })];
  const shown = [...pxContext(question).matchAll(/^\[(\S+) 1/gm)].map(([, name]) => name);
  expect(shown.join(" ")).toBe(sections);
  DB.tasks = Array.from({ length: 50 }, () => newTask({ text: "가".repeat(200) }));
  expect(pxContext(question).length).toBeLessThanOrEqual(6000);
});

it("looks again with the next question whether the assistant can answer", async () => {
  const health = vi.fn(async () => ({ ok: true, ready: false, setupRequired: false }));
  const ask = vi.fn(async () => ({ ok: true, text: "네" }));
  vi.stubGlobal("kvosPyxi", { health, ask });
  await expect(pxRaw("?")).rejects.toThrow("설치본의 픽셈 로컬 모델이 아직 준비되지 않았어요");
  health.mockResolvedValue({ ok: true, ready: true, setupRequired: false });
  expect(await pxRaw("?", "짧게")).toBe("네");
  expect(ask).toHaveBeenCalledWith("?", "", "짧게");
  await pxRaw("?");
  expect(health).toHaveBeenCalledTimes(2);
  ask.mockRejectedValueOnce(new Error("픽셈 실행기와 모델 준비가 필요합니다."));
  await expect(pxRaw("?")).rejects.toThrow("준비가 필요합니다");
  await pxRaw("?");
  expect(health).toHaveBeenCalledTimes(3);
});

it("exchanges rules every six hours, and tries again soon when that failed", async () => {
  const complain = vi.spyOn(console, "warn").mockImplementation(() => {});
  const applyMotherGenome = vi.fn(async () => ({ ok: false, error: "게놈 서명 불일치" }));
  const markUpstreamSynced = vi.fn();
  vi.stubGlobal("kvosPyxi", {
    upstreamBundle: async () => ({ motherRevision: 3 }),
    markUpstreamSynced,
    applyMotherGenome,
  });
  const pullPyxiGenome = vi.fn(async () => ({ ok: true, changed: true }));
  server.client = {
    connected: true,
    submitPyxiPatterns: async () => ({ ok: true }),
    pullPyxiGenome,
  } as never;

  expect(await syncPyxiIntelligence()).toBeUndefined();
  expect(complain).toHaveBeenCalledWith("[픽셈 지능 동기화]", "게놈 서명 불일치");
  applyMotherGenome.mockResolvedValue({ ok: true, error: "" });
  expect(await syncPyxiIntelligence()).toMatchObject({ genome: { changed: true } });
  expect(pullPyxiGenome).toHaveBeenCalledWith(3);
  expect(await syncPyxiIntelligence()).toBeUndefined();
  expect(await syncPyxiIntelligence(true)).toBeDefined();
  vi.advanceTimersByTime(21_600_000);
  expect(await syncPyxiIntelligence()).toBeDefined();
  expect(markUpstreamSynced).toHaveBeenCalledTimes(4);
  complain.mockRestore();
});
