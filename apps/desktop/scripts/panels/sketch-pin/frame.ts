import { device } from "../../base/device";
import { $ } from "../../base/dom";
import { clamp } from "../../base/numbers";
import { featureHidden } from "../../core/access";
import { wireDrag } from "../../ui/hand/drag";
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

function wireMove(head: HTMLElement): void {
  wireDrag(head, "#skp-head", (_, press) => {
    const element = frame();
    if (!element || (press.target as Element).closest("button")) return null;
    const { left, top } = element.getBoundingClientRect();
    return {
      move: ({ dx, dy }) => placeAt(left + dx, top + dy),
      drop: () => keepPlace(element),
      cancel: () => placeAt(left, top),
    };
  });
}

const STEP = 24;
const WAYS: Partial<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-STEP, 0],
  ArrowRight: [STEP, 0],
  ArrowUp: [0, -STEP],
  ArrowDown: [0, STEP],
};

/** The same by keyboard, from any button of its head. */
function moveByKey(event: KeyboardEvent): void {
  const [way, element] = [WAYS[event.key], frame()];
  if (!way || !element) return;
  event.preventDefault();
  const { left, top } = element.getBoundingClientRect();
  placeAt(left + way[0], top + way[1]);
  keepPlace(element);
}

export function installPinFrame(): void {
  const head = $("#skp-head");
  if (!head) return;
  $("#skp-btn")?.addEventListener("click", skPin);
  $("#skp-close")?.addEventListener("click", skPin);
  $("#skp-min")?.addEventListener("click", () => frame()?.classList.toggle("fold"));
  wireMove(head.parentElement ?? head);
  head.addEventListener("keydown", moveByKey);
  window.addEventListener("resize", () => frame()?.hidden === false && placeAsKept());
  // Left open, it opens again after a start, and leaves the focus to whoever is writing by then.
  setTimeout(() => {
    if (device.text(OPEN_KEY) === "1" && !featureHidden("sketch")) show(true);
  }, REOPEN_MS);
}
