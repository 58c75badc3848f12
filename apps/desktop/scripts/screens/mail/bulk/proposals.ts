import type { Proposal } from "../../../../../../contracts";
import { bySigns, dayInTalk } from "../../../base/dates";
import { html, type Markup } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { may, mayPublish } from "../../../core/access";
import { findOrTell } from "../../../core/records/missing";
import { onceProposalsRead } from "../../../core/records/once-read";
import { isOpen, render } from "../../../core/render";
import { DB, find, S } from "../../../core/store";
import { changedOn } from "../../../domain/papers";
import { totalText } from "../../../domain/proposals/pricing";
import { newProposal } from "../../../domain/proposals/proposal";
import { pickedPieces, readersOfProposal, selectedRates } from "../../../domain/sending/offer";
import { PROP_STATUS } from "../../../domain/words";
import { tag } from "../../../pieces/tags";
import { beginDoc } from "../../../tools/make-doc";
import { openDoc } from "../../../tools/open-record";
import { removeProposal } from "../../../tools/remove-proposal";
import { icon } from "../../../ui/drawing/icons";
import type { Actions } from "../../../ui/hand/actions";
import { toast } from "../../../ui/layers/toast";
import { putProposalIn } from "../draft";
import { inBrief } from "../recipients";
import { chosenBrands, countPeople, everybody } from "./people";
import { goesDirectly } from "./post/post";

/** Proposals for those on the list, newest first. */
function ofRecipients(): Proposal[] {
  const ids = new Set(chosenBrands().map(({ id }) => id));
  return DB.proposals
    .filter(({ crm }) => !!crm && ids.has(crm))
    .sort((a, b) => bySigns(changedOn(b), changedOn(a)));
}

function row(proposal: Proposal): Markup {
  const { id, at, brand, status, blocks } = proposal;
  const isUsed = id === S.mailProposalId;
  return html`<li class="line" data-id="${id}"><div class="grow"><b class="one">${brand || "제안서"}${isUsed && " · 사용 중"}</b>
      <div class="note">${tag(PROP_STATUS[status] ?? PROP_STATUS.draft)} · ${dotted(`${blocks.length}편`, totalText(proposal), dayInTalk(at ?? ""))}</div></div>
    <button type="button" class="btn sm" data-a="proposal-use" aria-pressed="${String(isUsed)}">${isUsed ? "✓ 사용 중" : "이 제안서 쓰기"}</button>
    ${isOpen("prop") && html`<button type="button" class="btn sm quiet" data-a="proposal-edit">편집</button>`}${
      may("delete", "proposals", proposal) &&
      html`<button type="button" class="ib sm danger" data-a="proposal-delete" title="삭제" aria-label="${brand} 제안서 삭제">${icon("x")}</button>`
    }</li>`;
}

const mayMake = (): boolean => isOpen("prop") && may("create", "proposals");

/** Who on the list reads the attached proposal, and what the others get. */
function aboutAttached(): string {
  const people = everybody();
  // A mail to many carries no papers of its own.
  const way = mayPublish("proposal") && goesDirectly(people) ? "본문·첨부 모두" : "본문이";
  const { readers, others } = readersOfProposal(people);
  if (!others.length) return `${way} 이 제안서로 나갑니다`;
  const instead = `${inBrief(others)} 메일은 ${selectedRates().length ? "고른 상품으로" : "제안서 없이"} 나갑니다`;
  return readers.length ? `${inBrief(readers)} 메일은 ${way} 이 제안서로, ${instead}` : instead;
}

/** A proposal that is there already, in place of one made from the picked products. */
export function proposalsPart(): Markup {
  const proposals = ofRecipients();
  return html`<section class="part"><h2 class="part-t">제안서 끌어오기 <span class="note">· 선택</span>${
    countPeople() > 0 &&
    mayMake() &&
    html` <button type="button" class="link right" id="m-prop-new" data-a="proposal-new">＋ 새로 상세 작성</button>`
  }</h2>
    <p class="part-s">${mayPublish("proposal") && html`위 첨부에서 <b>제안서·견적서</b>를 켜면 지금 고른 <b>제안 프로그램</b>으로 디자인 제안서가 자동 생성돼 첨부됩니다. `}${
      proposals.length > 0 && "이미 만들어 둔 제안서를 대신 쓰려면 아래에서 고르세요."
    }</p>${
      !!find("proposals", S.mailProposalId) &&
      html`<div class="tip a"><span class="grow">✓ 끌어온 제안서를 사용 중 — ${aboutAttached()}</span> <button type="button" class="link" id="m-prop-off" data-a="proposal-off">해제</button></div>`
    }${onceProposalsRead(() =>
      proposals.length
        ? html`<ul>${proposals.map(row)}</ul>`
        : html`<p class="nil">이 수신자로 저장된 제안서는 아직 없어요.</p>`,
    )}</section>`;
}

/** Begins a proposal for the first on the list, with the products picked for the mail. */
async function begin(): Promise<void> {
  const [brand] = chosenBrands();
  const { length } = selectedRates();
  const make = (): Proposal => newProposal({ crm: brand?.id ?? null, ...(length > 0 && pickedPieces()) });
  const done = length
    ? "메일에서 고른 프로그램으로 제안서를 만들었어요"
    : "제안서를 만들었어요 — 작성 후 메일로 돌아오세요";
  await beginDoc("proposal", make, done, { written: length > 0 });
}

export const proposalActions: Actions = {
  "proposal-new": () => void begin(),
  "proposal-use"(id) {
    if (!findOrTell("proposals", id)) return;
    putProposalIn(id);
    render();
    toast(`이 제안서로 — 본문${mayPublish("proposal") ? "·디자인 첨부" : ""}에 반영했어요`);
  },
  "proposal-edit": (id) => openDoc("proposal", id),
  "proposal-delete": (id) => void removeProposal(id),
  "proposal-off"() {
    S.mailProposalId = undefined;
    render();
    toast("제안서 연결을 해제했어요");
  },
};
