import { staffOf } from "../../../core/people";
import { find } from "../../../core/store";
import { idOf } from "../../../ui/hand/actions";
import { type Cargo, wireCarry } from "../../../ui/hand/carry";
import { delOrg, makeLead, mayStandUnder, moveOrg } from "./changes";
import { pickJob } from "./unit-dialog";

const carryPerson = (id: string): Cargo => ({
  text: staffOf(id).name,
  to: "[data-head], .org-b",
  drop: (place) => void (place.matches(".org-b") ? pickJob : makeLead)(idOf(place), id),
});

function carryUnit(id: string): Cargo {
  return {
    text: find("org", id)?.n ?? "",
    to: ".org-b, [data-drop]",
    fits(place) {
      const other = find("org", idOf(place));
      return !other || mayStandUnder(id, other);
    },
    drop(place) {
      if (place.dataset.drop === "delete") void delOrg(id);
      else void moveOrg(id, idOf(place) || null);
    },
  };
}

/** Faces go on departments and on the places of their heads, departments under others. */
export function wireChartDrags(view: HTMLElement, signal: AbortSignal): void {
  wireCarry(
    view,
    "[data-person], .org-b",
    (source) => (source.dataset.person ? carryPerson(source.dataset.person) : carryUnit(idOf(source))),
    signal,
  );
  // A department is taken by its box: a press that slips on one of its buttons moves nothing.
  let pressed: Element | null = null;
  const watchPress = ({ target }: Event): void => {
    pressed = target as Element;
  };
  const holdButtons = (event: Event): void => {
    if (!pressed?.closest(".org-b button")) return;
    event.preventDefault();
    event.stopPropagation();
  };
  view.addEventListener("pointerdown", watchPress, { signal });
  view.addEventListener("dragstart", holdButtons, { signal, capture: true });
}
