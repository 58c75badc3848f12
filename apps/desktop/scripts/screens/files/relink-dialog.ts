import { $ } from "../../base/dom";
import { html } from "../../base/html";
import { findOrTell } from "../../core/records/missing";
import { linkFile } from "../../domain/files/links";
import { saveForm, typedSince } from "../../pieces/record-form";
import { chips, chosenChips, wireOneChip } from "../../ui/fields/chips";
import { onSubmit } from "../../ui/fields/form";
import { wireActions } from "../../ui/hand/actions";
import { closeButton, openModal } from "../../ui/layers/sheet";
import { kindChips, linkFields, linksIn, pickLinks } from "./links";

const NONE = ["— 없음 —", "— 없음 —"] as const;

/** Changes what a file is and what it belongs to. */
export function relinkModal(id: string): void {
  const file = findOrTell("files", id);
  if (!file) return;
  const seen = structuredClone(file);
  const [proj, task] = [seen.proj ?? "", seen.task ?? ""];
  const sheet = openModal(html`<form><h2 class="mdl-t">연결 수정</h2><p class="mdl-s">${seen.name}</p>
    <span class="lbl">분류</span>${chips("kind", kindChips, seen.kind ?? "etc")}
    <span class="lbl">프로젝트 · 업무</span><div class="col" id="file-links">${linkFields({ proj, task }, NONE)}</div>
    <div class="mdl-f">${closeButton("취소")}<button class="btn pri">저장</button></div></form>`);
  wireOneChip(sheet, "kind");
  wireActions(sheet, { link: (_, button) => pickLinks(button, NONE) });
  const typed = typedSince(false, () => ({ kind: chosenChips(sheet, "kind")[0] ?? "etc" }));
  onSubmit(sheet, () => {
    const sorted = typed();
    const links = linksIn($("#file-links", sheet) as HTMLElement);
    // An advertiser's own paper has no project: sorting it anew must not take it from them.
    const isLinkedAnew = links.proj !== proj || links.task !== task;
    const edit = (one: typeof file): void => {
      Object.assign(one, sorted);
      if (isLinkedAnew) linkFile(one, links);
    };
    return saveForm(sheet, "files", { seen, isNew: false }, edit, ["연결을 저장했어요", ""]);
  });
}
