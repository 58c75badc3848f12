// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { server } from "../server";
import { session } from "../sign-in/session";
import { untilDone } from "./save";
import { onlookers } from "./sync";
import { collKo, installSyncState, setSyncState } from "./sync-state";

const dot = () => document.querySelector<HTMLElement>("#sync-state") as HTMLElement;
const look = () => [...dot().classList].join(" ");

beforeEach(() => {
  vi.useFakeTimers();
  document.body.innerHTML = `<button id="sync-state"></button>
    <div id="modal"><div id="modal-in"></div></div><div id="toast"></div>`;
  installSyncState();
  session.connErr = undefined;
  server.client = { connected: true, getMeta: async () => null, setMeta: async () => {} };
  setSyncState("live");
});

test("a quick save never makes the dot blink, a slow one pulses until it ends", () => {
  setSyncState("busy", "저장 중");
  vi.advanceTimersByTime(399);
  expect([look(), dot().title]).toEqual(["", "저장 중"]);
  setSyncState("live", "실시간 연결");
  vi.advanceTimersByTime(1000);
  expect([look(), dot().title]).toEqual(["", "실시간 연결"]);

  // Many saves in a row are one long wait.
  for (let at = 0; at < 5; at++) {
    setSyncState("busy", "저장 중");
    vi.advanceTimersByTime(100);
  }
  expect(look()).toBe("busy");
  setSyncState("live");
  expect([look(), dot().title]).toEqual(["", "서버 연결됨"]);
});

test("work that goes on after its last save leaves the dot at rest when it ends", async () => {
  let end = () => {};
  const work = untilDone(
    new Promise<void>((done) => {
      end = done;
    }),
  );
  onlookers.progress();
  vi.advanceTimersByTime(1000);
  expect(look()).toBe("busy");
  end();
  await work;
  expect([look(), dot().title]).toEqual(["", "실시간 연결"]);
});

test("without a connection the dot is red whatever is asked for, and explains itself", () => {
  dot().click();
  expect(document.querySelector("#modal-in")?.textContent).toBe("");
  server.client = undefined;
  session.connErr = { why: "인터넷 <끊김>", code: "backend/unavailable" };
  setSyncState("busy", "저장 중");
  expect([look(), dot().title]).toEqual([
    "error",
    "서버에 연결되지 않았어요 — 인터넷 <끊김> · 눌러서 자세히",
  ]);
  dot().click();
  const sheet = document.querySelector("#modal-in")?.textContent ?? "";
  for (const text of ["인터넷 <끊김>", "backend/unavailable", "새로고침"]) expect(sheet).toContain(text);
});

test("a red dot explains itself also while the connection is tried again", () => {
  setSyncState("error", "1가지가 아직 서버에 안 올라갔어요");
  setSyncState("busy", "재연결 중");
  dot().click();
  expect(document.querySelector("#modal.on")).not.toBeNull();
});

test("collections have the names that staff use", () =>
  expect(["crm", "publicLinks"].map(collKo)).toEqual(["고객관리", "publicLinks"]));
