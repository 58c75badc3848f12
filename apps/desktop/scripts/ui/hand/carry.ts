import { $, $$ } from "../../base/dom";
import { dotted } from "../../base/korean";
import { clamp } from "../../base/numbers";
import { takeEscape } from "../layers/escape";
import { FIELDS } from "../layers/focus";
import { toast } from "../layers/toast";
import { under } from "./drag";

/**
 * Carrying things to places: cards to columns, people to departments, tasks to days. By mouse it is the browser's own
 * dragging, so that the chat can take them too. By keyboard the left and right arrow choose the place, and Enter puts
 * them there. Escape, or leaving, puts them back.
 */
export interface Cargo {
  /** What is handed to anything but these places, such as the chat: usually the record's id. */
  text: string;
  /** Selector of the places it may go to. */
  to: string;
  /** The places that the arrow keys lead to, when they are fewer. */
  steps?: string;
  /** Whether a place takes it. Only such places light up. */
  fits?(place: HTMLElement): boolean;
  drop(place: HTMLElement): void;
  /** Runs in the end, wherever it was put. */
  end?(): void;
}

/** What is on its way. A colleague's change may redraw the screen under it, so no draw owns this. */
let way:
  | { cargo: Cargo; root: HTMLElement; source: HTMLElement; freeEscape?: () => void; at?: number }
  | undefined;

function mark(place?: HTMLElement): void {
  for (const other of $$(".over", way?.root)) if (other !== place) other.classList.remove("over");
  place?.classList.add("over");
}

function begin(root: HTMLElement, cargo: Cargo, source: HTMLElement, byKey: boolean): void {
  way = { cargo, root, source, freeEscape: byKey ? takeEscape(end) : undefined };
  // Later, or the browser's picture of what is carried would be as pale.
  setTimeout(() => way?.cargo === cargo && source.classList.add("dim"));
}

function end(): void {
  if (!way) return;
  mark();
  const { cargo, source, freeEscape } = way;
  way = undefined;
  source.classList.remove("dim");
  freeEscape?.();
  cargo.end?.();
}

function dropOn(place: HTMLElement | undefined): void {
  const cargo = way?.cargo;
  end();
  if (place) cargo?.drop(place);
}

/** The place under the pointer, if it takes the cargo. */
function placeUnder({ clientX, clientY }: DragEvent): HTMLElement | undefined {
  const place = way && under(clientX, clientY, way.cargo.to);
  return place && way?.root.contains(place) && way.cargo.fits?.(place) !== false ? place : undefined;
}

document.addEventListener("dragover", (event) => {
  if (!way) return;
  const place = placeUnder(event);
  mark(place);
  if (place) event.preventDefault();
});
document.addEventListener("drop", (event) => {
  if (!way) return;
  // A field that lies elsewhere would write the record's id down.
  event.preventDefault();
  const place = placeUnder(event);
  if (place) dropOn(place);
});
document.addEventListener("dragend", end);
// When the element that was taken up has gone, no event tells of the end. A pointer that moves freely does.
document.addEventListener("pointermove", () => way && way.at === undefined && end());

const nameOf = (place: HTMLElement): string =>
  place.ariaLabel ||
  ($("h2, h3", place) ?? place).textContent?.trim().slice(0, 40) ||
  place.dataset.day ||
  "";

/** The places for the arrow keys, the one among them from which the cargo comes, and where it stands now. */
function stepsFrom(source: HTMLElement, { cargo, root, at }: NonNullable<typeof way>) {
  const places = $$(cargo.steps ?? cargo.to, root).filter(
    (place) => place.contains(source) || cargo.fits?.(place) !== false,
  );
  const home = places.findIndex((place) => place.contains(source));
  return { places, home, now: at ?? home };
}

/**
 * Lets everything that matches the selector, and is `draggable`, be carried. `take` says where to, or nothing when
 * the person may not.
 */
export function wireCarry(
  root: HTMLElement,
  selector: string,
  take: (element: HTMLElement) => Cargo | null | undefined,
  signal: AbortSignal,
): void {
  root.addEventListener(
    "dragstart",
    (event) => {
      const source = (event.target as Element).closest<HTMLElement>(selector);
      const cargo = source && take(source);
      if (!cargo) return;
      end();
      event.dataTransfer?.setData("text/plain", cargo.text);
      begin(root, cargo, source, false);
    },
    { signal },
  );

  const sourceOf = (element: Element | null): HTMLElement | null | undefined =>
    element && root.contains(element) ? element.closest<HTMLElement>(selector) : undefined;
  const show = (source: HTMLElement): string => {
    if (way?.at === undefined) return "";
    const { places, home } = stepsFrom(source, way);
    const place = places[way.at];
    mark(way.at === home ? undefined : place);
    place?.scrollIntoView({ block: "nearest", inline: "nearest" });
    return place ? nameOf(place) : "";
  };
  const step = (source: HTMLElement, by: number): void => {
    if (way?.at === undefined) {
      const cargo = take(source);
      if (!cargo) return;
      end();
      begin(root, cargo, source, true);
    }
    if (!way) return;
    const { places, now } = stepsFrom(source, way);
    way.at = clamp(now + by, 0, places.length - 1);
    toast(`${show(source)} · Enter 로 놓기 · Esc 로 취소`);
  };
  const putDown = (source: HTMLElement): void => {
    if (!way) return;
    const { places, home, now } = stepsFrom(source, way);
    dropOn(now === home ? undefined : places[now]);
  };
  root.addEventListener(
    "keydown",
    (event) => {
      const target = event.target as Element;
      const source = sourceOf(target);
      // Fields and sliders have a use of their own for these keys.
      if (!source || event.defaultPrevented || target.closest(`${FIELDS}, [role=slider]`)) return;
      const by = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
      const carried = way?.at !== undefined;
      if (!by && !(carried && event.key === "Enter")) return;
      event.preventDefault();
      if (by) step(source, by);
      else putDown(source);
    },
    { signal },
  );
  root.addEventListener(
    "focusin",
    ({ target }) => {
      // A title is only heard where there is no other description, and says what a small button is for.
      if (target instanceof HTMLElement && sourceOf(target))
        target.ariaDescription = dotted(target.title, "좌우 화살표로 옮기기");
    },
    { signal },
  );
  root.addEventListener(
    "focusout",
    // Put elsewhere by a draw, it loses the focus and gets it back.
    () => setTimeout(() => way?.at !== undefined && !sourceOf(document.activeElement) && end()),
    { signal },
  );
  // A draw in between has taken its marks away, and may have put another element in its place.
  const held = sourceOf(document.activeElement);
  if (held && way?.at !== undefined) {
    way.source = held;
    held.classList.add("dim");
    show(held);
  }
}
