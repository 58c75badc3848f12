import { $, write } from "../../base/dom";
import { onEscape } from "./escape";

/** Work that never reports its end must not lock the window for good. */
const LONGEST_MS = 65_000;
let longest: ReturnType<typeof setTimeout> | undefined;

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

/** The cover for work that takes seconds. */
export const busy = {
  isOn: showing,
  on(title = "", sub = ""): void {
    write($("#busy-t"), title || "처리 중…");
    write($("#busy-s"), sub);
    fillBar(null);
    if (!showing()) longest = setTimeout(busy.off, LONGEST_MS);
    show(true);
  },
  step(sub?: string | null, done = 0, total = 0): void {
    if (!showing()) return;
    if (sub) write($("#busy-s"), sub);
    if (total > 0) fillBar(Math.round((done / total) * 100));
  },
  off(): void {
    clearTimeout(longest);
    show(false);
  },
};

onEscape(busy.off);
