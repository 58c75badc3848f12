// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { Presence } from "../../../../../contracts";
import { timeOf } from "../../base/dates";
import { DB, S } from "../store";
import { attendOf, presOf, presStale, setPres } from "./presence";
import { openPresPop } from "./presence-pop";

const brought = vi.hoisted(() => ({ bring: () => {} }));
vi.mock("../records/save", async (original) => ({
  ...(await original<typeof import("../records/save")>()),
  readAnew: async () => brought.bring(),
}));

const at = (hour: number, minute = 0, day = 10): Date => new Date(2026, 2, day, hour, minute);
const own = (): Presence => DB.presence[0] as Presence;

async function say(state: Parameters<typeof setPres>[0], time: Date): Promise<void> {
  vi.setSystemTime(time);
  await setPres(state);
}

beforeEach(() => {
  vi.useFakeTimers({ now: at(8), toFake: ["Date"] });
  DB.presence.splice(0);
  S.me = "111111";
  brought.bring = () => {};
});
afterEach(() => void vi.useRealTimers());

it("keeps the first start of a day, and reopens it after work", async () => {
  expect([presOf("111111").state, presStale("111111")]).toEqual(["off", true]);
  await say("in", at(9));
  await say("away", at(12));
  await say("in", at(13));
  expect([timeOf(own().inAt ?? ""), own().outAt, own().log.length]).toEqual(["09:00", null, 3]);
  expect(presStale("111111")).toBe(false);
  await say("off", at(18));
  expect(attendOf("111111")).toMatchObject({ mins: 540, txt: "9시간 0분" });
  await say("in", at(19, 5));
  expect(attendOf("111111")).toMatchObject({ outAt: null, txt: "10시간 5분" });
});

it("counts a day that begins outside, also after one that nobody ended", async () => {
  await say("field", at(8, 30));
  await say("in", at(14));
  expect(attendOf("111111")?.txt).toBe("5시간 30분");
  await say("field", at(5, 10, 11));
  await say("off", at(15, 10, 11));
  expect(attendOf("111111")?.txt).toBe("10시간 0분");
});

it("begins afresh on the next day; work that never began has no end", async () => {
  await say("in", at(9));
  await say("off", at(6, 0, 11));
  expect(own()).toMatchObject({ day: "2026-03-11", inAt: null, outAt: null, log: [{ state: "off" }] });
  expect(attendOf("111111")).toBeUndefined();
});

it("ends after midnight what began the day before, and asks anew in the morning", async () => {
  await say("in", at(14));
  await say("away", at(0, 5, 11));
  expect([presStale("111111"), attendOf("111111")?.txt]).toEqual([false, "10시간 5분"]);
  await say("off", at(0, 30, 11));
  expect(attendOf("111111")).toMatchObject({ txt: "10시간 30분", outAt: at(0, 30, 11).toISOString() });
  vi.setSystemTime(at(8, 0, 11));
  expect([presStale("111111"), attendOf("111111")]).toEqual([true, undefined]);
  await say("in", at(8, 5, 11));
  await say("off", at(18, 0, 11));
  // Whoever went home in the evening begins a new day, however early.
  await say("in", at(5, 30, 12));
  expect(own()).toMatchObject({ day: "2026-03-12", inAt: at(5, 30, 12).toISOString(), outAt: null });
});

it.each<[string, [Parameters<typeof setPres>[0], Date][], press: Date, from: string, hours: string]>([
  ["who forgot to go home and comes in early", [["in", at(9)]], at(5, 40, 11), "05:40", "0시간 0분"],
  [
    "who went home at one",
    [
      ["in", at(9)],
      ["off", at(1, 0, 11)],
    ],
    at(5, 40, 11),
    "05:40",
    "0시간 0분",
  ],
  [
    "back from a break",
    [
      ["in", at(14)],
      ["away", at(0, 30, 11)],
    ],
    at(0, 50, 11),
    "14:00",
    "10시간 50분",
  ],
  [
    "back from a break towards morning",
    [
      ["in", at(14)],
      ["away", at(4, 10, 11)],
    ],
    at(4, 40, 11),
    "14:00",
    "14시간 40분",
  ],
  [
    "back from outside after midnight",
    [
      ["in", at(10)],
      ["field", at(20)],
    ],
    at(0, 10, 11),
    "10:00",
    "14시간 10분",
  ],
  [
    "who says once more at night that they are working",
    [["in", at(10)]],
    at(0, 30, 11),
    "10:00",
    "14시간 30분",
  ],
  [
    "who was outside and comes in early",
    [
      ["in", at(10)],
      ["field", at(20)],
    ],
    at(5, 40, 11),
    "05:40",
    "0시간 0분",
  ],
  [
    "who goes on after all",
    [
      ["in", at(14)],
      ["off", at(23, 30)],
    ],
    at(1, 0, 11),
    "14:00",
    "11시간 0분",
  ],
])("counts the hours of somebody %s from when they began", async (_, before, press, from, hours) => {
  for (const [state, time] of before) await say(state, time);
  await say("in", press);
  expect([timeOf(own().inAt ?? ""), attendOf("111111")?.txt]).toEqual([from, hours]);
  vi.setSystemTime(at(9, 0, 11));
  expect(presStale("111111")).toBe(from !== "05:40");
});

it("keeps the last twelve changes", async () => {
  for (let hour = 1; hour <= 13; hour++) await say(hour % 2 ? "in" : "away", at(hour));
  expect(own().log.map((entry) => timeOf(entry.at))).toEqual(
    Array.from({ length: 12 }, (_, index) => timeOf(at(index + 2).toISOString())),
  );
});

it("leaves the arrival that another window has entered", async () => {
  const inAt = at(8, 30).toISOString();
  brought.bring = () => {
    DB.presence.splice(0, 9, {
      id: "111111",
      state: "in",
      at: inAt,
      day: "2026-03-10",
      inAt,
      outAt: null,
      log: [{ at: inAt, state: "in" }],
    });
  };
  await say("in", at(9));
  expect([DB.presence.length, timeOf(own().inAt ?? ""), own().log.length]).toEqual([1, "08:30", 2]);
});

it("counts from the press however long the server takes to answer", async () => {
  brought.bring = () => vi.setSystemTime(at(9, 1));
  await say("in", at(9));
  expect(timeOf(own().inAt ?? "")).toBe("09:00");
});

it("lets the person choose, and counts who is working", async () => {
  document.body.innerHTML = `<button id="me-chip"></button><div id="pres-pop"></div><div id="toast"></div>`;
  DB.staff = ["111111", "2", "3", "4", "5"].map((id) => ({ id, name: `<b>${id}` })) as never;
  const states = { 2: "field", 3: "away", 4: "off" } as const;
  DB.presence.push(...Object.entries(states).map(([id, state]) => ({ id, state }) as Presence));
  vi.setSystemTime(at(9, 7));

  const choose = async (state: string, told: string) => {
    openPresPop();
    (document.querySelector(`[data-pres=${state}]`) as HTMLElement).click();
    await expect.poll(() => document.querySelector("#toast")?.textContent).toBe(told);
  };
  // Nothing has begun that could end.
  await choose("off", "퇴근 상태로 변경했어요");
  await choose("in", "출근 기록 · 09:07");
  vi.setSystemTime(at(10));
  await choose("away", "잠깐 자리비움 상태로 변경했어요");
  await choose("in", "출근 기록 · 09:07");
  expect(presOf("111111").state).toBe("in");

  openPresPop();
  const panel = document.querySelector("#pres-pop")?.textContent?.replace(/\s+/g, " ") ?? "";
  expect(panel).toContain("2026.03.10 화요일");
  expect(panel).toContain("지금 근무 중 3/5");
  expect(panel.match(/<b>\w+/g)).toEqual(["<b>111111", "<b>2", "<b>3", "<b>4", "<b>5"]);
});
