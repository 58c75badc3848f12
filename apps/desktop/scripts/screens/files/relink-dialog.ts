import { $ } from "../../base/dom";
import { html } from "../../base/html";
import { linkFile } from "../../core/files";
import { findOrTell } from "../../core/missing";
import { change, saveText } from "../../core/save";
import { wireActions } from "../../ui/actions";
import { chips, chosenChips, wireOneChip } from "../../ui/chips";
import { onSubmit } from "../../ui/form";
import { closeButton, closeModal, openModal } from "../../ui/sheet";
import { toast } from "../../ui/toast";
import { kindChips, linkFields, linksIn, pickLinks } from "./links";

const NONE = ["— 없음 —", "— 없음 —"] as const;

/** Changes what a file is and what it belongs to. */
export function relinkModal(id: string): void {
  const file = findOrTell("files", id);
  if (!file) return;
  const { name, kind, proj, task } = file;
  const sheet = openModal(html`<form><h2 class="mdl-t">연결 수정</h2><p class="mdl-s">${name}</p>
    <span class="lbl">분류</span>${chips("kind", kindChips, kind ?? "etc")}
    <span class="lbl">프로젝트 · 업무</span><div class="col" id="file-links">${linkFields({ proj: proj ?? "", task: task ?? "" }, NONE)}</div>
    <div class="mdl-f">${closeButton("취소")}<button class="btn pri">저장</button></div></form>`);
  wireOneChip(sheet, "kind");
  wireActions(sheet, { link: (_, button) => pickLinks(button, NONE) });
  onSubmit(sheet, async () => {
    const [chosen = "etc"] = chosenChips(sheet, "kind");
    const links = linksIn($("#file-links", sheet) as HTMLElement);
    const outcome = await change("files", id, (one) => {
      one.kind = chosen;
      linkFile(one, links);
    });
    if (outcome !== "refused" && sheet.isConnected) closeModal();
    toast(saveText(outcome, "연결을 저장했어요"));
  });
}
