import { $$, moveTo, reduceMo } from "../../base/dom";
import { S } from "../../core/store";
import { type Drag, wireArrows, wireDrag } from "../../ui/hand/drag";
import { dashLayout, isOffered, type Placed, saveDash, type WidgetKey } from "./layout";

const SLIDE_MS = 440;
const SETTLE_MS = 500;
const FADE_MS = 340;

/** Animations that are started here take no variables. */
const token = (name: string): string => getComputedStyle(document.body).getPropertyValue(name);

const widgetsIn = (grid: HTMLElement): HTMLElement[] => $$(":scope > .wgt", grid);

/** Where a widget lies in the grid, whatever moves it at the moment. */
const boxOf = ({
  offsetLeft: left,
  offsetTop: top,
  offsetWidth: width,
  offsetHeight: height,
}: HTMLElement) => ({
  left,
  top,
  width,
  height,
});

/** Changes the order, and lets what changed its place slide there from where it is seen. */
function slide(grid: HTMLElement, held: HTMLElement | null, reorder: () => void): void {
  const others = widgetsIn(grid).filter((widget) => widget !== held);
  const before = others.map((widget) => widget.getBoundingClientRect());
  reorder();
  if (reduceMo) return;
  for (const widget of others) for (const running of widget.getAnimations()) running.cancel();
  const after = others.map((widget) => widget.getBoundingClientRect());
  others.forEach((widget, at) => {
    const [from, to] = [before[at], after[at]];
    const [x, y] = from && to ? [from.left - to.left, from.top - to.top] : [0, 0];
    if (x || y)
      widget.animate([{ translate: `${x}px ${y}px` }, { translate: "0 0" }], {
        duration: SLIDE_MS,
        easing: token("--ease"),
      });
  });
}

/** The outline of the place where the widget will lie. */
function outline(grid: HTMLElement) {
  const slot = document.createElement("div");
  slot.className = "wgt-slot";
  grid.append(slot);
  return {
    lieAt(widget: HTMLElement): void {
      for (const [side, pixels] of Object.entries(boxOf(widget))) slot.style.setProperty(side, `${pixels}px`);
    },
    fade(): void {
      slot.classList.add("off");
      setTimeout(() => slot.remove(), FADE_MS);
    },
  };
}

/** The order of the grid becomes that of the layout. What the person does not get to see keeps its place. */
function saveOrder(grid: HTMLElement): void {
  const shown = widgetsIn(grid).map(
    ({ dataset }): Placed => ({ k: dataset.k as WidgetKey, s: Number(dataset.s) }),
  );
  saveDash(dashLayout().map((entry) => (isOffered(entry.k) ? (shown.shift() ?? entry) : entry)));
}

function lift(grid: HTMLElement, widget: HTMLElement): Drag {
  const start = boxOf(widget);
  const next = widget.nextElementSibling;
  const slot = outline(grid);
  slot.lieAt(widget);
  widget.classList.add("lifted");
  navigator.vibrate?.(8);
  let over: HTMLElement | undefined;
  let last = { dx: 0, dy: 0 };

  const follow = (): void => {
    const { left, top } = boxOf(widget);
    widget.style.translate = `${start.left + last.dx - left}px ${start.top + last.dy - top}px`;
  };
  /** By where the others will lie, not by where they are passing. */
  const widgetAt = (x: number, y: number): HTMLElement | undefined => {
    const { left, top } = grid.getBoundingClientRect();
    const [column, row] = [x - left, y - top];
    return widgetsIn(grid).find((other) => {
      const box = boxOf(other);
      const isWithin =
        column >= box.left && column < box.left + box.width && row >= box.top && row < box.top + box.height;
      return other !== widget && isWithin;
    });
  };
  const settle = (): void => {
    slot.fade();
    const from = widget.style.translate;
    widget.style.translate = "";
    const done = (): void => widget.classList.remove("lifted");
    if (reduceMo) done();
    else
      widget
        .animate([{ translate: from }, { translate: "0 0" }], {
          duration: SETTLE_MS,
          easing: token("--spring"),
        })
        .finished.then(done, done);
  };

  return {
    move({ x, y, dx, dy }) {
      last = { dx, dy };
      const now = widgetAt(x, y);
      if (now && now !== over) {
        const widgets = widgetsIn(grid);
        const isLater = widgets.indexOf(now) > widgets.indexOf(widget);
        slide(grid, widget, () => moveTo(grid, widget, isLater ? now.nextSibling : now));
        slot.lieAt(widget);
        navigator.vibrate?.(5);
      }
      // The one that came under the pointer by making room is not pushed back.
      over = widgetAt(x, y);
      follow();
    },
    drop() {
      saveOrder(grid);
      settle();
    },
    cancel() {
      slide(grid, widget, () => moveTo(grid, widget, next));
      settle();
    },
  };
}

/** By keyboard an arrow on any button of a widget changes its place with the next one, which goes around the focus. */
const step = (grid: HTMLElement, widget: HTMLElement): Drag => ({
  move({ dx, dy }) {
    const by = dx + dy < 0 ? -1 : 1;
    const widgets = widgetsIn(grid);
    const other = widgets[widgets.indexOf(widget) + by];
    if (!other) return;
    slide(grid, null, () => moveTo(grid, other, by < 0 ? widget.nextSibling : widget));
    widget.scrollIntoView({ block: "nearest" });
  },
  drop: () => saveOrder(grid),
});

/** Rows and days of a widget are taken hold of like its ground; its other buttons go on being buttons. */
const isHandle = (target: Element): boolean => {
  const button = target.closest("button");
  return !button || button.matches(".it, .month-d, .wgt-all");
};

/** While the layout is edited, widgets are dragged to their places. The screen is not drawn anew for it. */
export function wireArranging(grid: HTMLElement | null, signal: AbortSignal): void {
  if (!grid || !S.dashEdit) return;
  wireDrag(
    grid,
    ".wgt",
    (widget, { target }) => (isHandle(target as Element) ? lift(grid, widget) : null),
    signal,
  );
  wireArrows(grid, ".wgt", (widget) => step(grid, widget), signal);
}
