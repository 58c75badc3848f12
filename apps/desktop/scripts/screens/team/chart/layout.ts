import type { OrgUnit } from "../../../../../../contracts";
import { listBy } from "../../../base/numbers";
import { DB } from "../../../core/store";
import { orgAbove } from "../../../domain/team/org";
import { isFolded } from "../state";

/** Widths of the boxes, level by level; from the last on they stay. */
const WIDTHS = [232, 208, 190, 176] as const;
/** Between neighbours. The styles know it, too. */
const GAP = 18;

/** A department in its place. Boxes have known widths, so all lines are certain before anything is drawn. */
export interface Place {
  unit: OrgUnit;
  /** 0 at the top, 3 from the fourth level on. */
  size: number;
  kids: Place[];
  /** How many departments are right below it, shown or folded away. */
  below: number;
  /** Of the column that holds the box and all below it. */
  width: number;
  /** How far the box stands right of its column's middle: over the middle between its first and its last child. */
  shift: number;
}

/** The whole chart, by the departments at the top. */
export function chartPlaces(org: readonly OrgUnit[] = DB.org): Place[] {
  const below = listBy(org, (unit) => orgAbove(unit, org)?.id ?? "");
  const placeOf = (unit: OrgUnit, depth: number): Place => {
    const all = below(unit.id);
    const kids = isFolded(unit.id) ? [] : all.map((kid) => placeOf(kid, depth + 1));
    const size = Math.min(depth, WIDTHS.length - 1);
    const [first, last] = [kids[0], kids.at(-1)];
    return {
      unit,
      size,
      kids,
      below: all.length,
      width:
        GAP +
        Math.max(
          WIDTHS[size] ?? 0,
          kids.reduce((wide, kid) => wide + kid.width, 0),
        ),
      shift: first && last ? (first.width - last.width) / 4 + (first.shift + last.shift) / 2 : 0,
    };
  };
  return below("").map((unit) => placeOf(unit, 0));
}
