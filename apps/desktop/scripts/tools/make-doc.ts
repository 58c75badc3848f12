import { 조사 } from "../base/korean";
import { DESKS } from "../core/desks";
import type { DocKind, Docs } from "../core/hooks";
import { lookAgain } from "../core/records/read-again";
import { RECORD_NAME } from "../core/records/record-names";
import { type Outcome, saveText } from "../core/records/save";
import { addMade } from "../domain/made";
import { scFilledOf } from "../domain/scripts/scenes";
import { closeModal, isShown, sheetHoldsWork, sheetNow } from "../ui/layers/sheet";
import { toast } from "../ui/layers/toast";
import { leaveDocFirst, markDocJustMade } from "./doc-guard";
import { openDoc } from "./open-record";

/** A contract says what was sold, a script has its first lines: nobody is asked later whether it should stay. */
const isBegun = (doc: Docs[DocKind]): boolean =>
  "program" in doc ? !!doc.program : "scenes" in doc && scFilledOf(doc).fil > 0;

/**
 * Makes a document and opens it, over the screen and the sheet in hand. Nothing is made when the person would rather go
 * on with the empty one that is open. `written`: somebody has chosen what is in it. Where `make` answers nothing,
 * nothing was made, and the dialog stays as it is.
 */
export async function makeDoc<Kind extends DocKind>(
  kind: Kind,
  make: () => Docs[Kind] | Promise<Docs[Kind] | undefined>,
  { written = false } = {},
): Promise<Docs[Kind] | undefined> {
  const sheet = sheetNow();
  if (!(await leaveDocFirst())) return undefined;
  // It keeps the prices that it begins with, and this page may know those of this morning.
  if (kind === "proposal") await lookAgain({ rates: "all" });
  const doc = await make();
  if (!doc) return undefined;
  // Whoever has begun to write in another dialog goes on there: the document stands in its list.
  const isElsewhere = !isShown(sheet) && sheetHoldsWork();
  closeModal(sheet);
  if (isElsewhere) return doc;
  openDoc(kind, doc.id, written || isBegun(doc) ? undefined : () => markDocJustMade(kind, doc));
  return doc;
}

/** The same with its entry in the advertiser's log. Says what the server makes of it: `done` where it has taken it. */
export async function beginDoc<Kind extends DocKind>(
  kind: Kind,
  make: () => Docs[Kind] | Promise<Docs[Kind] | undefined>,
  done: string,
  options?: { written?: boolean },
): Promise<void> {
  const { collection } = DESKS[kind];
  let saved: Promise<Outcome> | undefined;
  const add = async (): Promise<Docs[Kind] | undefined> => {
    const doc = await make();
    if (doc) saved = addMade(collection, doc as never);
    return doc;
  };
  await makeDoc(kind, add, options);
  const refused = `서버가 받지 않아 ${조사(RECORD_NAME[collection], "을")} 만들지 못했어요`;
  if (saved) toast(saveText(await saved, done, refused));
}
