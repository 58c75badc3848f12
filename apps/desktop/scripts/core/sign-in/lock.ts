import { $ } from "../../base/dom";
import { busy } from "../../ui/layers/busy";
import { isEscape } from "../../ui/layers/escape";
import { toast } from "../../ui/layers/toast";
import { hooks } from "../hooks";
import { router } from "../navigation";
import { find, S } from "../store";
import { showLogin } from "./login";
import { session } from "./session";

/**
 * Hides the work while a person is away. They stay signed in, and find everything as it was, half-typed text
 * included, after confirming with their account.
 */
export const LOCK_CHOICES = [
  { minutes: 10, label: "10분" },
  { minutes: 30, label: "30분" },
  { minutes: 60, label: "1시간" },
  { minutes: 0, label: "안 함" },
] as const;

const USUAL_MINUTES = 60;
/** Restarting the timer at every key press would be work for nothing. */
const STEP_MS = 30_000;

const REASONS = {
  idle: "자리를 비운 사이 자동으로 잠갔어요",
  expired: "로그인이 풀려 화면을 잠갔어요 · Google 계정으로 다시 확인해 주세요",
  manual: "",
} as const;
type LockReason = keyof typeof REASONS;

/** The work is on show. Shortcuts and notices of business rest while it is not. */
export const appShown = (): boolean => $("#app")?.classList.contains("on") === true;

export function setLocked(locked: boolean): void {
  void session.auth?.rememberLocked(locked);
}

export const lockMinutes = (): number =>
  LOCK_CHOICES.find(({ minutes }) => minutes === S.lockMin)?.minutes ?? USUAL_MINUTES;

let idle: number | undefined;
/**
 * By `performance.now()`. Were the computer's clock set back, typing would no longer restart the timer, and
 * somebody at work would be locked out.
 */
let restartedAt = 0;

export function disarmIdleLock(): void {
  clearTimeout(idle);
  idle = undefined;
}

export function armIdleLock(): void {
  disarmIdleLock();
  const minutes = lockMinutes();
  if (minutes) idle = window.setTimeout(() => lockApp("idle"), minutes * 60_000);
}

function noticeActivity(): void {
  if (idle === undefined || performance.now() - restartedAt < STEP_MS) return;
  restartedAt = performance.now();
  armIdleLock();
}

/** Everything over the work, dialogs and panels with what is typed into them, waits behind the lock. */
let covered: HTMLElement[] = [];
let focused: Element | null = null;
let isAsking = false;

const cover = (nodes: Iterable<Node>): void => {
  for (const node of nodes) {
    if (!(node instanceof HTMLElement) || node.matches("#login, #busy, script")) continue;
    if (isAsking && node.matches(".ask")) continue;
    node.inert = true;
    node.classList.add("behind");
    covered.push(node);
  }
};

// A question or a card that comes up meanwhile would stand over the lock.
const latecomers = new MutationObserver((changes) => {
  for (const { addedNodes } of changes) cover(addedNodes);
});

function coverWork(): void {
  // Its person has read it.
  $("#toast")?.replaceChildren();
  focused = document.activeElement;
  cover(document.body.children);
  latecomers.observe(document.body, { childList: true });
}

/** Gives the work back as it was. False when nothing was waiting. */
export function uncoverWork(): boolean {
  latecomers.disconnect();
  const waiting = covered.length > 0;
  for (const element of covered) {
    element.inert = false;
    element.classList.remove("behind");
  }
  covered = [];
  // An upload may have failed meanwhile, or a mail.
  if (waiting) toast($("#toast")?.textContent ?? "");
  return waiting;
}

/** Puts the person back where they were writing. */
export function giveFocusBack(): void {
  if (focused instanceof HTMLElement && focused.isConnected) focused.focus({ preventScroll: true });
  focused = null;
}

/** Lets one question stand over the lock: what to do with the work of the person who locked it. */
export function overLock<T>(ask: () => Promise<T>): Promise<T> {
  isAsking = true;
  return ask().finally(() => {
    isAsking = false;
  });
}

export function lockApp(reason: LockReason): void {
  if (!appShown()) return;
  setLocked(true);
  disarmIdleLock();
  hooks.forgetDocJustMade?.();
  router.stop();
  busy.off();
  coverWork();
  $("#app")?.classList.remove("on");
  showLogin({ owner: find("staff", S.me), why: REASONS[reason] });
}

/** A page that has only begun cannot know yet that it was locked before. */
const isLocked = (): boolean => !appShown() && session.auth?.wasLockedBeforeReload() !== false;

/** Keys with which a browser shows or saves all that the page holds, in its tools or as a file. */
const looksBehind = ({ code, ctrlKey, metaKey, shiftKey, altKey }: KeyboardEvent): boolean =>
  code === "F12" ||
  ((ctrlKey || metaKey) && (code === "KeyS" || ((shiftKey || altKey) && /^Key[CIJ]$/.test(code))));

const ACTIVITY = ["pointerdown", "keydown", "wheel", "touchstart"] as const;

/** Binds the lock to the page, once. */
export function installLock(): void {
  globalThis.__lockApp = lockApp;
  $("#lock-btn")?.addEventListener("click", () => lockApp("manual"));
  for (const event of ACTIVITY)
    window.addEventListener(event, noticeActivity, { passive: true, capture: true });
  // Keys at the lock are for the lock: Escape would close, unseen, the very dialog that waits behind it.
  window.addEventListener(
    "keydown",
    (event) => {
      if (looksBehind(event) && isLocked()) event.preventDefault();
      const asked = event.target instanceof Element && event.target.closest(".ask");
      if (appShown() || asked) return;
      event.stopPropagation();
      // The cover of a sign-in under way says that Escape closes it.
      if (isEscape(event)) busy.off();
    },
    true,
  );
  // Its menu leads to the same tools.
  window.addEventListener("contextmenu", (event) => isLocked() && event.preventDefault(), true);
}
