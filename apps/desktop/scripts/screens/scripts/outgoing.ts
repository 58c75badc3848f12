import { today } from "../../base/dates";
import { findOrTell } from "../../core/missing";
import { scriptText, scTitle } from "../../domain/scripts/script";
import { savePage } from "../../pieces/documents/print";
import { scriptPDF, scriptPrintHTML } from "../../pieces/documents/script";
import { withButton } from "../../ui/fields/with-button";
import { copyAndTell, toast } from "../../ui/layers/toast";

export function copyScript(id: string): void {
  const script = findOrTell("scripts", id);
  if (script) void copyAndTell(scriptText(script) || script.raw, "대본을 복사했어요");
}

/** Signs that a file's name may not have. */
const NOT_IN_NAMES = /[\\/:*?"<>|]/g;

export async function downloadScript(id: string): Promise<void> {
  const script = findOrTell("scripts", id);
  if (!script) return;
  const name = scTitle(script).replace(NOT_IN_NAMES, " ").trim();
  try {
    await savePage(scriptPrintHTML(script), `${name}_${today().replaceAll("-", "")}.html`);
    toast("대본을 파일로 저장했어요");
  } catch (error) {
    console.warn("[대본] 파일 저장", error);
    toast("저장에 실패했어요");
  }
}

export async function printScript(id: string, button: HTMLElement): Promise<void> {
  const script = findOrTell("scripts", id);
  if (script) await withButton(button as HTMLButtonElement, () => scriptPDF(script), "만드는 중…");
}
