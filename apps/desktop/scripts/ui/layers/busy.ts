import { $, write } from "../../base/dom";
import { onEscape } from "./escape";

/** Work of which nothing is heard for so long must not lock the window for good. */
const QUIET_MS = 65_000;
let quiet: ReturnType<typeof setTimeout> | undefined;
let last = "";

const overlay = (): HTMLElement | null => $("#busy");
const showing = (): boolean => overlay()?.hidden === false;

function show(shown: boolean): void {
  const element = overlay();
  if (element) element.hidden = !shown;
}

function fillBar(percent: number | null): void {
  $("#busy-bar")?.classList.toggle("flow", percent === null);
  const bar = $("#busy-fill");
  if (bar) bar.style.width = percent === null ? "" : `${percent}%`;
}

function hear(): void {
  clearTimeout(quiet);
  quiet = setTimeout(busy.off, QUIET_MS);
}

/** The cover for work that takes seconds. */
export const busy = {
  on(title = "", sub = ""): void {
    write($("#busy-t"), title || "처리 중…");
    write($("#busy-s"), sub);
    fillBar(null);
    show(true);
    hear();
  },
  step(sub?: string | null, done = 0, total = 0): void {
    if (!showing()) return;
    const now = `${sub} ${done}/${total}`;
    if (now !== last) hear();
    last = now;
    if (sub) write($("#busy-s"), sub);
    if (total > 0) fillBar(Math.round((done / total) * 100));
  },
  off(): void {
    clearTimeout(quiet);
    show(false);
  },
};

/** Most looks are over sooner, and a cover would only flash. */
const SLOW_MS = 400;

/** Covers the window while this work runs, once it takes long, unless other work covers it already. */
export async function whileSlow<T>(title: string, sub: string, work: Promise<T>): Promise<T> {
  let covers = false;
  const slow = setTimeout(() => {
    covers = !showing();
    if (covers) busy.on(title, sub);
  }, SLOW_MS);
  try {
    return await work;
  } finally {
    clearTimeout(slow);
    if (covers) busy.off();
  }
}

onEscape(busy.off);
