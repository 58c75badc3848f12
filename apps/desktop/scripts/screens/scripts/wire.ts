import { $ } from "../../base/dom";
import { may } from "../../core/access";
import { stands } from "../../core/records/save";
import { render } from "../../core/render";
import { find, S } from "../../core/store";
import { sortDraft } from "../../domain/scripts/draft";
import { forgetDocJustMade } from "../../tools/doc-guard";
import { openBrand } from "../../tools/open-record";
import { keepPlace } from "../../ui/fields/paper";
import { withButton } from "../../ui/fields/with-button";
import { type Actions, wireActions } from "../../ui/hand/actions";
import { askOk } from "../../ui/layers/ask";
import { copyAndTell, toast } from "../../ui/layers/toast";
import { wireFilters } from "../../ui/lists/filter-bar";
import { wireLongLists } from "../../ui/lists/long-list";
import { pickCast } from "./cast";
import { backToList, deleteScript } from "./leave";
import { scAddModal } from "./new-script";
import { wireOpening } from "./opening";
import { copyScript, downloadScript, printScript } from "./outgoing";
import { askFormat, chooseProgramme, PROGRAMME } from "./programme";
import { changeScript, concludeScript, saveByButton } from "./saving";
import { openScript } from "./state";
import { wireScriptWriting } from "./writing";

async function clearDraft(id: string): Promise<void> {
  const isSure = await askOk("AI 초안을 치울까요?", {
    desc: "씬에 적어 둔 내용은 그대로 남고, 옆에 있던 초안만 사라집니다.\n되돌릴 수 없어요.",
    ok: "치우기",
  });
  if (!isSure) return;
  const outcome = await changeScript(id, (script) => {
    script.raw = "";
  });
  if (stands(outcome)) toast("초안을 치웠어요");
}

const onPaper: Actions = {
  back: backToList,
  save: (id, button) => withButton(button as HTMLButtonElement, () => saveByButton(id)),
  brand: (id) => openBrand(find("scripts", id)?.crm ?? ""),
  copy: copyScript,
  html: downloadScript,
  pdf: printScript,
  delete: deleteScript,
  cast: pickCast,
  "copy-draft": (id) => copyAndTell(find("scripts", id)?.raw ?? "", "초안을 복사했어요"),
  "clear-draft": clearDraft,
};

/** A script that was just opened: what the machine has drafted since goes into its empty scenes. */
async function opened(id: string): Promise<void> {
  const script = find("scripts", id);
  if (!script || !may("update", "scripts")) return;
  // Tried on a copy: most have nothing to take in, and need no save.
  if (sortDraft(structuredClone(script))) void concludeScript(id, (one) => sortDraft(one));
  await askFormat(id);
}

function wireDocument(view: HTMLElement, id: string, signal: AbortSignal): void {
  wireOpening(id, signal, (one) => void opened(one));
  wireActions(view, onPaper, signal);
  wireScriptWriting(view, id, signal);
  $<HTMLSelectElement>(`#${PROGRAMME}`, view)?.addEventListener(
    "change",
    ({ target }) => void chooseProgramme(id, (target as HTMLSelectElement).value),
    { signal },
  );
}

const onList: Actions = {
  add: () => scAddModal(),
  open(id) {
    forgetDocJustMade();
    S.script = id;
    render();
  },
};

export function wireScripts(view: HTMLElement, signal: AbortSignal): void {
  const script = openScript();
  keepPlace("script", view, script?.id, signal);
  if (script) {
    wireDocument(view, script.id, signal);
    return;
  }
  wireActions(view, onList, signal);
  wireLongLists(view);
  const search = (words: string) => {
    S.scQ = words;
  };
  wireFilters(view, { "sc-q": search }, render, signal);
}
