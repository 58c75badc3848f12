import type { Outcome } from "../../core/records/save";
import { sync } from "../../core/records/sync";
import { waitsForButton } from "../../core/records/writing";
import { find } from "../../core/store";
import { changedOn } from "../../domain/papers";
import { saveMark, showSaved } from "../../ui/fields/paper";

type Paper = "scripts" | "proposals" | "contracts";

/** How the saving of a document goes, above its paper. */
export const savingOf = (collection: Paper, id: string) =>
  saveMark(changedOn(find(collection, id) ?? {}), {
    isNew: waitsForButton(collection, id),
    isUnsent: sync().lacks(collection, id),
    paper: id,
  });

/** Tells there that a change has arrived. What waits is said as long as it does, whatever the last attempt was about. */
export function tellSaved(collection: Paper, id: string, outcome: Outcome): void {
  const paper = find(collection, id);
  if (paper && outcome === "taken" && !waitsForButton(collection, id)) showSaved(changedOn(paper), id);
}
