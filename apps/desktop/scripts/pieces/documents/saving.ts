import type { Outcome } from "../../core/save";
import { find } from "../../core/store";
import { waitsForButton } from "../../core/writing";
import { changedOn } from "../../domain/papers";
import { saveMark, showSaved } from "../../ui/fields/paper";

type Paper = "scripts" | "proposals" | "contracts";

/** How the saving of a document goes, above its paper. */
export const savingOf = (collection: Paper, id: string) =>
  saveMark(changedOn(find(collection, id) ?? {}), { isNew: waitsForButton(collection, id), paper: id });

/** Tells there what became of a change. A new document says all along that nothing of it is saved. */
export function tellSaved(collection: Paper, id: string, outcome: Outcome): void {
  const paper = find(collection, id);
  if (paper && !waitsForButton(collection, id)) showSaved(outcome === "taken", changedOn(paper), id);
}
