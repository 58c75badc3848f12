// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { Presence } from "../../../../../contracts";
import { nothing } from "../../base/html";
import { followPrefs } from "../boot";
import { VIEWS } from "../render";
import { DB, PREFS_KEY, S } from "../store";
import { enterApp } from "./enter";
import { appShown, armIdleLock, installLock, lockApp, overLock } from "./lock";

const MINUTE = 60_000;
VIEWS.dash = () => nothing;

beforeEach(() => {
  vi.useFakeTimers();
  document.body.innerHTML = `<div id="app"><main id="view"></main></div>
    <section id="login"><p id="login-err"></p><button id="google-login-btn"></button></section>
    <div id="sheet"><input id="draft"></div><button id="lock-btn"></button>`;
  installLock();
  S.lockMin = undefined;
  enterApp();
});
afterEach(() => vi.useRealTimers());

const press = (key: string) =>
  document.body.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true }));

test.each([
  [10, 10],
  [30, 30],
  [undefined, 60],
  [15, 60],
  [0, null],
])("an idle time of %s minutes locks after %s", (chosen, minutes) => {
  S.lockMin = chosen;
  armIdleLock();
  vi.advanceTimersByTime((minutes ?? 600) * MINUTE - 1);
  expect(appShown()).toBe(true);
  vi.advanceTimersByTime(1);
  expect(appShown()).toBe(minutes === null);
});

test("a time set in another window holds in this one at once, and nothing else there puts the lock off", () => {
  const setThere = (prefs: object): void => {
    localStorage.setItem(PREFS_KEY, JSON.stringify(prefs));
    followPrefs(new StorageEvent("storage", { key: PREFS_KEY }));
  };
  setThere({ lockMin: 10 });
  vi.advanceTimersByTime(9 * MINUTE);
  setThere({ lockMin: 10, theme: "dark" });
  vi.advanceTimersByTime(MINUTE);
  expect(appShown()).toBe(false);
  localStorage.clear();
});

test("work puts the lock off, at most every half minute", () => {
  vi.advanceTimersByTime(59 * MINUTE);
  press("a");
  vi.advanceTimersByTime(10_000);
  press("b");
  vi.advanceTimersByTime(60 * MINUTE - 10_001);
  expect(appShown()).toBe(true);
  vi.advanceTimersByTime(1);
  expect(document.querySelector("#login-err")?.textContent).toBe("자리를 비운 사이 자동으로 잠갔어요");
});

test("one's picture still tells one's state after the lock", () => {
  document.querySelector("#app")?.insertAdjacentHTML("beforeend", `<span id="me-av"></span>`);
  S.me = "100001";
  DB.presence.push({ id: S.me, state: "field" } as Presence);
  lockApp("manual");
  enterApp();
  expect(document.querySelector("#me-pres")?.getAttribute("style")).toContain("var(--purple)");
  S.me = "";
});

test("nothing shows what the page holds while it is locked", () => {
  const goesOn = () =>
    [
      new KeyboardEvent("keydown", { code: "F12", cancelable: true }),
      new KeyboardEvent("keydown", { code: "KeyI", ctrlKey: true, shiftKey: true, cancelable: true }),
      new KeyboardEvent("keydown", { code: "KeyS", ctrlKey: true, cancelable: true }),
      new KeyboardEvent("keydown", { code: "KeyR", ctrlKey: true, cancelable: true }),
      new MouseEvent("contextmenu", { cancelable: true }),
    ].map((event) => window.dispatchEvent(event));
  expect(goesOn()).toEqual([true, true, true, true, true]);
  lockApp("manual");
  expect(goesOn()).toEqual([false, false, false, true, false]);
  enterApp();
  expect(goesOn()).toEqual([true, true, true, true, true]);
});

test("what lies over the work waits behind the lock, and so does what comes up meanwhile", async () => {
  const draft = document.querySelector<HTMLInputElement>("#draft");
  draft?.focus();
  const heard = vi.fn();
  document.addEventListener("keydown", heard, true);
  lockApp("manual");
  const late = document.createElement("div");
  document.body.append(late);
  await vi.advanceTimersByTimeAsync(1);
  const hidden = () => [...document.querySelectorAll(".behind")].map(({ id }) => id);
  expect([hidden(), late.inert]).toEqual([["app", "sheet", "lock-btn", ""], true]);
  await overLock(async () => {
    document.body.insertAdjacentHTML("beforeend", `<div class="ask"></div><div id="notice"></div>`);
    await vi.advanceTimersByTimeAsync(1);
  });
  // The next person answers the question, and sees nothing else.
  expect(hidden().slice(4)).toEqual(["notice"]);
  press("Escape");
  expect(heard).not.toHaveBeenCalled();
  enterApp();
  expect([hidden(), late.inert, document.activeElement === draft]).toEqual([[], false, true]);
  document.removeEventListener("keydown", heard, true);
});
