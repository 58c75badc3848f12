// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { BatchStatus } from "../../backend/commands-sending";
import { server } from "../core/server";
import { askForBatches, batchBoard, wireBatches } from "./batches";

type Batch = BatchStatus["batches"][number];
const batch = (fields: Partial<Batch>): Batch => ({
  id: "b1",
  name: "보람상점 외 119곳",
  status: "active",
  total: 120,
  sent: 0,
  failed: 0,
  skipped: 0,
  doneAt: null,
  ...fields,
});
const day = { sent: 40, limit: 500, perMinute: 5 };

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse("2026-08-11T03:00:00Z") });
});
afterEach(() => {
  server.client = undefined;
  vi.useRealTimers();
});

it.each([
  [{ sent: 20 }, day, "20/120명 보냄 · 약 20분 남음"],
  [{ total: 400, sent: 5, failed: 2, skipped: 3 }, day, "수신거부 3명 제외 · 2명 실패 · 약 2시간 남음"],
  [{ sent: 20 }, { ...day, sent: 500 }, "20/120명 보냄 · 내일 이어서 보내요"],
  [{ sent: 120 }, undefined, "120/120명 보냄"],
  [{ status: "done", sent: 120, doneAt: "2026-08-11T09:00:00+09:00" }, day, "완료"],
  [{ status: "cancelled" }, day, "중지됨"],
] as const)("tells how far a batch is: %o", (fields, counted, expected) => {
  const place = document.createElement("div");
  place.innerHTML = batchBoard("mail", { batches: [batch(fields)], ...(counted && { today: counted }) }).text;
  expect(place.textContent).toContain(expected);
  expect(!!place.querySelector("[data-a=stop]")).toBe(!("status" in fields));
  expect(place.querySelectorAll(".meter-f")).toHaveLength(1);
});

it("shows nothing of yesterday's batches", () => {
  const done = batch({ status: "done", doneAt: "2026-08-10T18:00:00+09:00" });
  expect(batchBoard("sms", { batches: [done], today: day }).text).toBe("");
});

it("shows the first answer to whichever draw is on screen, and asks no more than every two seconds", async () => {
  const answer = () =>
    new Promise((tell) => setTimeout(tell, 100, { batches: [batch({ sent: 20 })], today: day }));
  const mailBatchStatus = vi.fn(answer as () => Promise<BatchStatus>);
  server.client = { connected: true, getMeta: async () => null, setMeta: async () => {}, mailBatchStatus };
  let screen = new AbortController();
  const draw = (): HTMLElement => {
    screen.abort();
    screen = new AbortController();
    const place = document.createElement("div");
    wireBatches(place, "mail", screen.signal);
    return place;
  };
  draw();
  await vi.advanceTimersByTimeAsync(50);
  const place = draw();
  await vi.advanceTimersByTimeAsync(100);
  expect(place.textContent).toContain("20/120명 보냄");
  for (let change = 0; change < 5; change++) draw();
  expect(mailBatchStatus).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(2000);
  expect(mailBatchStatus).toHaveBeenCalledTimes(3);
  // What has just been handed in is there with the news of it.
  askForBatches("mail");
  draw();
  expect(mailBatchStatus).toHaveBeenCalledTimes(4);
  screen.abort();
});

it("asks again while something is under way, and no more once its screen is gone", async () => {
  const smsBatchStatus = vi.fn(async () => ({ batches: [batch({ sent: 20 })], today: day }));
  server.client = { connected: true, getMeta: async () => null, setMeta: async () => {}, smsBatchStatus };
  const place = document.createElement("div");
  const screen = new AbortController();
  wireBatches(place, "sms", screen.signal);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(smsBatchStatus).toHaveBeenCalledTimes(2);

  // Out of reach, it keeps what it knew.
  smsBatchStatus.mockRejectedValueOnce(new Error("offline"));
  await vi.advanceTimersByTimeAsync(30_000);
  expect(place.textContent).toContain("20/120건 보냄");

  screen.abort();
  await vi.advanceTimersByTimeAsync(90_000);
  expect(smsBatchStatus).toHaveBeenCalledTimes(3);
});
