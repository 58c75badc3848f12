import { $$ } from "../../../base/dom";
import { find } from "../../../core/store";
import { idOf } from "../../../ui/actions";
import { delOrg, makeLead, mayStandUnder, moveOrg } from "./changes";
import { pickJob } from "./unit-dialog";

/** The person or the department on its way. A colleague's change may redraw the chart under it: no draw owns this. */
let carried: { person: string } | { unit: string } | undefined;

/** Where it may be dropped, and what happens there. */
function placeAt(target: EventTarget | null): { place: HTMLElement; drop: () => unknown } | undefined {
  if (!carried || !(target instanceof Element)) return undefined;
  const box = target.closest<HTMLElement>(".org-b");
  const unitId = idOf(box);
  if ("person" in carried) {
    const { person } = carried;
    const head = target.closest<HTMLElement>("[data-head]");
    if (head) return { place: head, drop: () => makeLead(unitId, person) };
    return box ? { place: box, drop: () => pickJob(unitId, person) } : undefined;
  }
  const { unit } = carried;
  const strip = target.closest<HTMLElement>("[data-drop]");
  if (strip)
    return { place: strip, drop: () => (strip.dataset.drop === "top" ? moveOrg(unit, null) : delOrg(unit)) };
  const other = find("org", unitId);
  return box && other && mayStandUnder(unit, other)
    ? { place: box, drop: () => moveOrg(unit, unitId) }
    : undefined;
}

/** Faces go on departments and on the places of their heads, departments under others. */
export function wireChartDrags(view: HTMLElement, signal: AbortSignal): void {
  const mark = (place?: HTMLElement): void => {
    for (const other of $$(".over", view)) if (other !== place) other.classList.remove("over");
    place?.classList.add("over");
  };
  // The strips above the chart are there only for a department on its way.
  const show = (): void => void view.classList.toggle("moves-unit", !!carried && "unit" in carried);
  const end = (): void => {
    carried = undefined;
    mark();
    show();
  };
  const on = <Type extends "pointerdown" | "pointermove" | "dragstart" | "dragover" | "drop" | "dragend">(
    type: Type,
    run: (event: HTMLElementEventMap[Type]) => void,
  ) => view.addEventListener(type, run, { signal });

  let pressed: Element | null = null;
  on("pointerdown", ({ target }) => {
    pressed = target as Element;
  });
  // Nothing tells of the end when the element that was taken up has been redrawn; a free pointer does.
  on("pointermove", () => carried && end());
  on("dragstart", (event) => {
    const source = event.target as HTMLElement;
    const { person } = source.dataset;
    if (source.matches(".org-b") && pressed?.closest("button")) {
      event.preventDefault();
      return;
    }
    carried = person ? { person } : { unit: idOf(source) };
    event.dataTransfer?.setData("text/plain", source.textContent?.trim() ?? "");
    // A screen that moves while the browser takes the picture of what is carried would end the drag.
    setTimeout(show);
  });
  on("dragover", (event) => {
    const found = placeAt(event.target);
    mark(found?.place);
    if (found) event.preventDefault();
  });
  on("drop", (event) => {
    const found = placeAt(event.target);
    if (!found) return;
    event.preventDefault();
    end();
    void found.drop();
  });
  on("dragend", end);
  show();
}
