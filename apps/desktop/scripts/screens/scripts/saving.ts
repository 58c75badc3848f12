import type { Script } from "../../../../../contracts";
import { add, change, conclude, type Outcome, saveText } from "../../core/records/save";
import { addUnsent, sendWriting, waitsForButton, writeInto } from "../../core/records/writing";
import { render } from "../../core/render";
import { find, S } from "../../core/store";
import { madeActs } from "../../domain/made";
import { renewScript } from "../../domain/scripts/script";
import { tellSaved } from "../../pieces/documents/saving";
import { syncScriptDoc } from "../../pieces/documents/script";
import { forgetDocJustMade } from "../../tools/doc-guard";
import { toast } from "../../ui/layers/toast";

/** After each save: says so above the paper, and lets the copy in the file box follow. */
export function scriptSaved(outcome: Outcome, id: string): void {
  tellSaved("scripts", id, outcome);
  if (outcome !== "taken" || waitsForButton("scripts", id)) return;
  syncScriptDoc({ id }).catch((error) => console.warn("[대본] 문서 갱신", error));
}

/** A change to a script by something else than typing. */
export async function changeScript(id: string, edit: (script: Script) => void): Promise<Outcome> {
  const outcome = await change("scripts", id, (script) => {
    edit(script);
    renewScript(script);
  });
  scriptSaved(outcome, id);
  return outcome;
}

/** The same for what follows from the script, if anything does. */
export async function concludeScript(id: string, edit: (script: Script) => boolean): Promise<void> {
  const outcome = await conclude("scripts", id, (script) => {
    if (edit(script)) renewScript(script);
  });
  scriptSaved(outcome, id);
}

/** Sends a new script for the first time. One that the server refuses stays as it was, with all that is written. */
export async function saveScript(id: string): Promise<Outcome> {
  writeInto("scripts", id, (script) => renewScript(script));
  const written = structuredClone(find("scripts", id));
  const outcome = await sendWriting("scripts", id);
  if (outcome === "refused" && written && !find("scripts", id)) {
    addUnsent("scripts", written);
    writeInto("scripts", id, () => {});
    return outcome;
  }
  if (written && outcome !== "refused") void add("acts", madeActs("scripts", written));
  return outcome;
}

/** The button of a new script. From then on it saves itself. */
export async function saveByButton(id: string): Promise<Outcome> {
  const outcome = await saveScript(id);
  if (outcome === "refused") {
    S.script = id;
    render();
    toast("서버가 받지 않아 저장하지 못했어요");
    return outcome;
  }
  forgetDocJustMade();
  render();
  scriptSaved(outcome, id);
  toast(saveText(outcome, "저장했어요"));
  return outcome;
}
