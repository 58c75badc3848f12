import type { Script } from "../../../../../contracts";
import { dayInName } from "../../base/dates";
import { letOutPaper, withNews } from "../../domain/leaving/gate";
import { scriptText, scTitle } from "../../domain/scripts/script";
import { savePage } from "../../pieces/documents/print";
import { scriptPDF, scriptPrintHTML } from "../../pieces/documents/script";
import { withButton } from "../../ui/fields/with-button";
import { copyAndTell, toast } from "../../ui/layers/toast";

const wordsIn = (script: Script): string => scriptText(script) || script.raw;
const letOutScript = (id: string, act = "저장") => letOutPaper("scripts", id, act, wordsIn);

export async function copyScript(id: string): Promise<void> {
  const passed = await letOutScript(id, "복사");
  if (passed) await copyAndTell(wordsIn(passed.made), withNews("대본을 복사했어요", passed.news));
}

/** Signs that a file's name may not have. */
const NOT_IN_NAMES = /[\\/:*?"<>|]/g;

export async function downloadScript(id: string): Promise<void> {
  const passed = await letOutScript(id);
  if (!passed) return;
  const { made: script, news } = passed;
  const name = scTitle(script).replace(NOT_IN_NAMES, " ").trim();
  try {
    await savePage(scriptPrintHTML(script), `${name}_${dayInName()}.html`);
    toast(withNews("대본을 파일로 저장했어요", news));
  } catch (error) {
    console.warn("[대본] 파일 저장", error);
    toast("저장에 실패했어요");
  }
}

export async function printScript(id: string, button: HTMLElement): Promise<void> {
  const print = async (): Promise<void> => {
    const passed = await letOutScript(id);
    if (passed) await scriptPDF(passed.made, passed.news);
  };
  await withButton(button as HTMLButtonElement, print, "만드는 중…");
}
