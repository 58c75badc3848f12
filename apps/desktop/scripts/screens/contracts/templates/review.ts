import type { ReadContract } from "../../../../backend/commands-sending";
import { html, type Markup } from "../../../base/html";
import { CT_VAR_NAME, ctKeys } from "../../../domain/contracts/holes";
import { ctLeftovers } from "../../../domain/contracts/leftovers";
import { icon } from "../../../ui/drawing/icons";
import { wireActions } from "../../../ui/hand/actions";
import { askBeforeLeaving, closeButton, closeModal, openModal } from "../../../ui/layers/sheet";
import { ctSafeBody } from "../wording";
import { ctTplFromImport } from "./template";

/** What became of a file that was read, before it is kept as a template. */

function replaced(found: ReadContract["found"]): Markup {
  if (!found?.length) return html`<p class="note">바꾼 것이 없습니다 — 회사 정보를 못 찾았을 수 있어요.</p>`;
  return html`<h3 class="lbl">바꾼 것 ${found.length}</h3><ul class="ct-found">${found.map(
    ({ was, key }) =>
      html`<li class="row"><span class="one">${was}</span> ${icon("arrow-right", "s")} <span class="tag a">${CT_VAR_NAME.get(key) ?? key}</span></li>`,
  )}</ul>`;
}

function leftovers(body: string): Markup | false {
  const left = ctLeftovers(body);
  return (
    left.length > 0 &&
    html`<div class="tip warn ct-left"><b>아직 남아 있는 것이 있어요</b>
      <span>아래는 못 바꾼 것 같습니다. 저장한 뒤 틀에서 직접 고쳐 주세요 — 그냥 두면 남의 회사 정보가 계약서마다 따라갑니다.</span>
      <ul class="chips">${left.map(({ what, v }) => html`<li class="tag">${what} · ${v}</li>`)}</ul></div>`
  );
}

export function ctImportReview({ name, body, found }: ReadContract, fileName: string): void {
  const wording = ctSafeBody(body).text;
  const sheet = openModal(
    html`<h2 class="mdl-t">이렇게 바꿨어요</h2>
    <p class="mdl-s">${fileName || "올린 파일"} · 빈칸 ${ctKeys(wording).length}자리</p>
    ${replaced(found)}${leftovers(wording)}
    <p class="hint">저장하면 「작성 중」 으로 들어갑니다. 틀에서 확인하고 고친 뒤 「완성으로 표시」 를 눌러 주세요.</p>
    <div class="mdl-f">${closeButton("그만두기")}
      <button type="button" class="btn pri" data-a="keep">틀로 저장</button></div>`,
    true,
  );
  // Reading it again would take minutes.
  askBeforeLeaving(() => true);
  wireActions(sheet, {
    keep() {
      closeModal();
      void ctTplFromImport(name || fileName, wording);
    },
  });
}
