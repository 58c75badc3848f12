import { html } from "../../../base/html";
import { rightNeeded } from "../../../core/records/missing";
import { newProposal } from "../../../domain/proposals/proposal";
import { pickLink, recordField } from "../../../pieces/pickers";
import { beginDoc } from "../../../tools/make-doc";
import { onSubmit } from "../../../ui/fields/form";
import { wireActions } from "../../../ui/hand/actions";
import { closeButton, openModal } from "../../../ui/layers/sheet";

/** Asks whom the proposal is for, makes it and opens it. */
export function newProposalModal(): void {
  const sheet = openModal(html`<form>
    <h2 class="mdl-t">새 제안서</h2>
    <p class="mdl-s">${rightNeeded("crm", "광고주를 연결하려면") || "광고주를 고르면 업체명과 수신처가 자동으로 채워집니다"}</p>
    <label><span class="lbl">광고주</span>${recordField("crm", "", "나중에 연결")}</label>
    <div class="mdl-f">${closeButton("취소")}<button class="btn pri" data-focus>만들기</button></div></form>`);
  wireActions(sheet, { link: pickLink });
  onSubmit(sheet, (field) =>
    beginDoc("proposal", () => newProposal({ crm: field("crm") || null }), "제안서를 만들었어요"),
  );
}
