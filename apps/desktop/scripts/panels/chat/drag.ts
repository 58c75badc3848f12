import { $ } from "../../base/dom";
import { hooks, type ShareCard } from "../../core/hooks";
import { slkCardOf } from "../../domain/cards";
import { FIELDS } from "../../ui/layers/focus";
import { slkOpen } from "./open";
import { SLK } from "./state";

/** Under this name a card travels with what is dragged. */
export const CARD = "application/kvos-card";

type Build = () => ShareCard | undefined;
/** What can be dragged into the chat just now, and how its card is made. */
const sources = new WeakMap<EventTarget, Build>();

function mark(element: HTMLElement, build: Build): void {
  sources.set(element, build);
  element.draggable = true;
  element.dataset.slkDrag = "1";
}

/** What is dragged carries its card, made when the drag begins. */
export const slkDraggable = (element: HTMLElement | null | undefined, build: Build): void =>
  void (element && mark(element, build));

type Kind = Parameters<typeof slkCardOf>[0];

/** How screens tell the records of their rows and cards. */
const ROWS: readonly (readonly [selector: string, kind: Kind, attribute: string])[] = [
  [".trow[data-id]", "task", "data-id"],
  [".kcard[data-k]", "proj", "data-k"],
  ["[data-crm]", "crm", "data-crm"],
  ["[data-p]", "proj", "data-p"],
  ["[data-f]", "file", "data-f"],
];
const ANY = ROWS.map(([selector]) => selector).join();

/** The row around a press, and its card. A bar carries its percentage where others name a project, and has none. */
function rowAt(target: Element): { row: HTMLElement; build: Build } | undefined {
  for (let row = target.closest<HTMLElement>(ANY); row; row = row.parentElement?.closest(ANY) ?? null)
    for (const [selector, kind, attribute] of ROWS) {
      const id = row.matches(selector) && row.getAttribute(attribute);
      if (id && slkCardOf(kind, id)) return { row, build: () => slkCardOf(kind, id) };
    }
}

/** Where a pull means something else: marking words, moving a bar, another order. */
const OWN_PULL = `${FIELDS}, [role=slider], .grip`;

/**
 * A row can be dragged from the moment it is pressed. So no draw has to go through thousands of them, and those that
 * a long list adds later are no others.
 */
function press({ target, button }: PointerEvent): void {
  if (button !== 0 || !(target instanceof Element) || target.closest(OWN_PULL)) return;
  const found = rowAt(target);
  if (!found) return;
  const { row, build } = found;
  const wasDraggable = row.draggable;
  mark(row, build);
  const over = new AbortController();
  const release = (): void => {
    over.abort();
    sources.delete(row);
    delete row.dataset.slkDrag;
    if (!wasDraggable) row.removeAttribute("draggable");
  };
  for (const end of ["pointerup", "dragend", "pointerdown"])
    setTimeout(() => window.addEventListener(end, release, { capture: true, signal: over.signal }));
}

const wired = new WeakSet<HTMLElement>();

/** Lets the rows and cards of the screens be dragged into the chat. */
export function slkWireDrag(view: HTMLElement): void {
  if (wired.has(view)) return;
  wired.add(view);
  view.addEventListener("pointerdown", press);
}

/** What can be dragged there has a key as well: Shift and Enter, on whatever has the focus in it. */
function shareByKey(event: KeyboardEvent): void {
  const { target, key, shiftKey } = event;
  if (key !== "Enter" || !shiftKey || event.defaultPrevented || !(target instanceof Element)) return;
  if (target.closest(OWN_PULL)) return;
  const card = cardOf(target.closest("[data-slk-drag]")) ?? rowAt(target)?.build();
  if (!card) return;
  event.preventDefault();
  hooks.slkShare?.(card);
}

function cardOf(source: EventTarget | null): ShareCard | undefined {
  try {
    return source ? sources.get(source)?.() : undefined;
  } catch (error) {
    console.warn("[슬랙 카드]", error);
  }
}

const carrying = (): boolean => document.body.classList.contains("slk-dragging");
const letGo = (): void => document.body.classList.remove("slk-dragging");

/** The pointer has only the title beside it: a whole row would cover the channels on which it can be dropped. */
function showTitle(dataTransfer: DataTransfer, { title }: ShareCard): void {
  const picture = document.createElement("b");
  picture.className = "one slk-held";
  picture.textContent = title;
  document.body.append(picture);
  dataTransfer.setDragImage(picture, picture.offsetWidth, 0);
  setTimeout(() => picture.remove());
}

/** Pixels from the window's edge within which no screen takes anything. */
const EDGE = 24;

/** Whether the pointer asks for the panel: at its tab, or where it will stand. */
const asksForPanel = ({ clientX, target }: DragEvent): boolean =>
  clientX > innerWidth - EDGE || (target instanceof Element && !!target.closest("#slk-tab"));

export function wireCards(): void {
  document.addEventListener("keydown", shareByKey);
  document.addEventListener("dragstart", (event) => {
    const { dataTransfer } = event;
    const card = cardOf(event.target);
    if (!card || !dataTransfer) return;
    // A card that the screen itself takes elsewhere: its columns and days must not move under the hand.
    const hasPlaces = dataTransfer.types.includes("text/plain");
    dataTransfer.setData(CARD, JSON.stringify(card));
    showTitle(dataTransfer, card);
    if (!hasPlaces) dataTransfer.effectAllowed = "copy";
    // Later: a browser ends a drag when the page changes as it begins. By then it is also known whether a
    // screen has stopped the drag, since somebody moves a bar.
    setTimeout(() => {
      if (event.defaultPrevented) return;
      document.body.classList.add("slk-dragging");
      if (!SLK.on && !hasPlaces) slkOpen(true);
    });
  });
  document.addEventListener("dragover", (event) => {
    if (!SLK.on && carrying() && asksForPanel(event)) slkOpen(true);
  });
  document.addEventListener("dragend", letGo);
  // When the element that was taken up has gone, no event tells of the end. A pointer that moves freely does.
  document.addEventListener("pointermove", letGo);
  $("#slk")?.addEventListener("drop", letGo);
}
