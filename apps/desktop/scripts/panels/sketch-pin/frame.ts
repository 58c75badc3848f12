import { device } from "../../base/device";
import { $ } from "../../base/dom";
import { clamp } from "../../base/numbers";
import { featureHidden } from "../../core/access";
import { type Drag, wireArrows, wireDrag } from "../../ui/hand/drag";
import { paint } from "./list";
import { input } from "./write";

const OPEN_KEY = "kvos-skp";
const PLACE_KEY = "kvos-skp-pos";
const EDGE = 8;
/** Pixels of the small window that stay in sight, to take hold of it. */
const FOOT = 60;
const FOCUS_MS = 60;
const REOPEN_MS = 400;

const frame = (): HTMLElement | null => $("#skp");

/** Puts the window somewhere, never out of reach. */
function placeAt(left: number, top: number): void {
  const element = frame();
  if (!element) return;
  const l = clamp(left, EDGE, Math.max(EDGE, innerWidth - element.offsetWidth - EDGE));
  const t = clamp(top, EDGE, Math.max(EDGE, innerHeight - FOOT));
  element.style.inset = `${t}px auto auto ${l}px`;
}

function placeAsKept(): void {
  const { l, t } = (device.read(PLACE_KEY) ?? {}) as { l?: unknown; t?: unknown };
  if (typeof l === "number" && typeof t === "number") placeAt(l, t);
}

function show(isOpen: boolean): void {
  const element = frame();
  if (!element) return;
  element.hidden = !isOpen;
  $("#skp-btn")?.setAttribute("aria-pressed", String(isOpen));
  if (!isOpen) return;
  placeAsKept();
  paint();
}

export function skPin(): void {
  const element = frame();
  if (!element || featureHidden("sketch")) return;
  const isOpen = element.hidden !== false;
  show(isOpen);
  device.write(OPEN_KEY, isOpen ? 1 : 0);
  if (isOpen) setTimeout(() => input()?.focus(), FOCUS_MS);
}

function keepPlace(element: HTMLElement): void {
  const { left, top } = element.getBoundingClientRect();
  device.write(PLACE_KEY, { l: left, t: top });
}

function takeHold(): Drag | null {
  const element = frame();
  if (!element) return null;
  const { left, top } = element.getBoundingClientRect();
  return {
    move: ({ dx, dy }) => placeAt(left + dx, top + dy),
    drop: () => keepPlace(element),
    cancel: () => placeAt(left, top),
  };
}

/** By its head; with the arrow keys also from any button there. */
function wireMove(head: HTMLElement): void {
  wireDrag(head, "#skp-head", (_, { target }) => ((target as Element).closest("button") ? null : takeHold()));
  wireArrows(head, "#skp-head", takeHold);
}

export function installPinFrame(): void {
  const head = $("#skp-head");
  if (!head) return;
  $("#skp-btn")?.addEventListener("click", skPin);
  $("#skp-close")?.addEventListener("click", skPin);
  $("#skp-min")?.addEventListener("click", () => frame()?.classList.toggle("fold"));
  wireMove(head.parentElement ?? head);
  window.addEventListener("resize", () => frame()?.hidden === false && placeAsKept());
  // Left open, it opens again after a start, and leaves the focus to whoever is writing by then.
  setTimeout(() => {
    if (device.text(OPEN_KEY) === "1" && !featureHidden("sketch")) show(true);
  }, REOPEN_MS);
}
