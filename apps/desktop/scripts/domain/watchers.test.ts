// @vitest-environment happy-dom
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { sync } from "../core/records/sync";
import { server } from "../core/server";
import { DB, S } from "../core/store";
import { inquiriesChanged, startInquiryWatch, watchPayout } from "./watchers";

const read = vi.hoisted(() => ({ bring: () => {} }));
vi.mock("../core/records/read-again", async (original) => ({
  ...(await original<typeof import("../core/records/read-again")>()),
  readAgain: async () => read.bring(),
}));

let deliver: () => void;

beforeAll(() => {
  document.body.innerHTML = `<div id="app" class="on"></div><div id="toast"></div>`;
  S.me = "100001";
  DB.staff.push({ id: "100001", name: "김도윤", perm: "pm", menus: null, menusFull: true } as never);
  server.client = {
    connected: true,
    getMeta: async () => null,
    setMeta: async () => {},
    subscribeCollection: (_, onValue) => {
      deliver = () => onValue({ initial: false });
      return () => {};
    },
  };
});

// Notices that nobody waits for are still on their way.
afterAll(() => sync().end());

/** What is said when these come in. */
function arrive(...inquiries: object[]): string | null | undefined {
  const said = document.querySelector("#toast");
  if (said) said.textContent = "";
  DB.inquiries.push(...(inquiries as never[]));
  deliver();
  return said?.textContent;
}

test("inquiries are announced as they arrive, not those that were there", () => {
  startInquiryWatch(false);
  const from = (id: string, more = {}) => ({ id, status: "new", brand: "A", source: "web", ...more });
  expect(arrive(from("1"), from("2"))).toBe("");
  expect(arrive(from("3"))).toBe("새 광고 문의 — A");
  expect(arrive(from("4", { brand: "" }))).toBe("새 광고 문의 — 브랜드 미기재");
  expect(arrive(from("5"), from("6", { source: "bridge" }))).toBe("새 문의 2건이 들어왔어요");
  expect(arrive(from("7", { source: "bridge" }))).toBe("새 브릿지 지원 — A");
  expect(arrive(from("8", { status: "done" }))).toBe("");
  // The screen of inquiries has read them before the watch did.
  deliver = inquiriesChanged;
  expect(arrive(from("9"))).toBe("새 광고 문의 — A");
});

test("the system tells of an inquiry while the window is out of sight, and only then", () => {
  const raised: string[] = [];
  class Notice {
    static permission = "granted";
    constructor(title: string) {
      raised.push(title);
    }
  }
  vi.stubGlobal("Notification", Notice);
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  arrive({ id: "hidden", status: "new" });
  hidden.mockRestore();
  arrive({ id: "seen", status: "new" });
  vi.unstubAllGlobals();
  expect(raised).toEqual(["새 광고 PPL 문의"]);
});

test("payout information is news for PMs alone, and new again when it is sent again", async () => {
  const person = { id: "i1", name: "하늘", payoutAt: "2026-08-01", payeeType: "business" };
  const titles = () => DB.notes.splice(0).map(({ title }) => title);
  await watchPayout([]);
  await watchPayout([person, { ...person, id: "gone", deletedAt: "2026-08-02" }]);
  expect(titles()).toEqual(["정산 정보 도착 · 하늘 (사업자)"]);
  await watchPayout([person]);
  expect(titles()).toEqual([]);
  await watchPayout([{ ...person, payoutAt: "2026-08-05" }]);
  expect(titles()).toEqual(["정산 정보 다시 도착 · 하늘 (사업자)"]);
  // The same person's window at another computer was first, as this one learns only now.
  const told = { to: S.me, title: "정산 정보 도착 · 하늘 (사업자)", at: "2026-08-07" };
  read.bring = () => void DB.notes.push(told as never);
  await watchPayout([{ ...person, payoutAt: "2026-08-06" }]);
  expect(titles()).toEqual([told.title]);
  // What it was told of may have been a namesake.
  await watchPayout([person, { ...person, id: "i2", payoutAt: "2026-08-07" }]);
  expect(titles()).toEqual([told.title, told.title]);
  read.bring = () => {};
  for (const staff of DB.staff) staff.perm = "member";
  await watchPayout([{ ...person, payoutAt: "2026-08-09" }]);
  expect(titles()).toEqual([]);
});
