import type { Contract } from "../../../../../../contracts";
import { dayOf } from "../../../base/dates";
import { html, type Markup, nothing } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { nf } from "../../../base/numbers";
import { isPM } from "../../../core/access";
import { personName } from "../../../core/people";
import { rightNeeded } from "../../../core/records/missing";
import { find, S } from "../../../core/store";
import { ctCanDel, ctIsCast, ctStatus, ctTplOf } from "../../../domain/contracts/contract";
import { ctFilmingMoved } from "../../../domain/contracts/filming";
import { type ContractProgramme, ctPrograms } from "../../../domain/contracts/programmes";
import { unsaidIn } from "../../../domain/contracts/sold";
import { changedOn } from "../../../domain/papers";
import { ppSum } from "../../../domain/proposals/pricing";
import { offerOf } from "../../../domain/proposals/proposal";
import { tag } from "../../../pieces/tags";
import { docTool, paperScreen } from "../../../ui/fields/paper";
import { surface } from "../templates/surface";
import { editOf, wordingOf } from "./edits";
import { contractPaper, emptyPlaces, hasPlaces, isContractUnsure } from "./paper";
import { OURS, valuePills } from "./value-pills";

const BASIC = "기본 틀";

function pdfButton(contract: Contract): Markup {
  const isMaking = !!S.ctMaking?.has(contract.id);
  // Until its new wording is finished, half a sentence could leave.
  const waits = isContractUnsure(contract) || !!editOf(contract.id);
  return html`<button type="button" class="btn sm ${!waits && "pri"}" id="ct-pdf" data-a="pdf"${(isMaking || waits) && html` disabled`}${isMaking && html` aria-busy="true"`}>${isMaking ? "만드는 중…" : "PDF 만들기"}</button>`;
}

/** What changes the wording. The server takes no change to a signed contract. */
const changes = ({ id }: Contract): Markup =>
  html`${docTool("templates", "틀 관리")}${docTool("settings", "문구 설정")}${
    editOf(id)
      ? html`<button type="button" class="btn sm ct-on" data-a="whole" aria-pressed="true">✓ 글 고치는 중</button>`
      : html`<button type="button" class="btn sm quiet" data-a="whole" aria-pressed="false">글 고치기</button>`
  }`;

function tools(contract: Contract): Markup {
  const isSigned = contract.status === "signed";
  const stays = isPM() ? STAYS : `${STAYS} — PM에게 무효화를 요청하세요`;
  return html`${docTool("back", "← 광고주")} ${tag(ctStatus(contract))}
    <span class="note left">${ctTplOf(contract.tpl)?.name ?? BASIC} · ${dayOf(changedOn(contract))} 수정</span>
    ${docTool("import", "PDF로 틀 만들기")}${!isSigned && changes(contract)}
    ${pdfButton(contract)}
    ${
      isSigned
        ? html`<span class="note one ct-stays" title="${stays}">${stays}</span>`
        : ctCanDel(contract) &&
          docTool("delete", "지우기", { look: "quiet danger", title: "이 계약서 지우기" })
    }`;
}

const STAYS = "서명된 계약서는 지울 수 없어요";

const warning = html`<div class="sortbar tip warn no-print">
  <div class="grow"><b>사업자등록증에서 읽은 값이 들어 있어요</b><br>AI 가 읽은 것이라 틀릴 수 있습니다. 아래 주황색 네 칸을 원본과 대조한 뒤 확인해 주세요. 확인 전에는 PDF 를 만들 수 없습니다.</div>
  <button type="button" class="btn sm" data-a="licence">사업자등록증 열기</button> <button type="button" class="btn sm pri" data-a="confirm">네 칸을 원본과 대조했습니다</button></div>`;

/** For a paper that has no places to write in. */
const HOW_TO_FILL = html`<p class="hint">빨간 칸을 채우거나 값을 고치려면 「글 고치기」를 누른 뒤 그 자리를 누르세요. 끝나면 「✓ 글 고치는 중」을 누릅니다.</p>`;

/** Nothing happens where those places are pressed. */
const OURS_LACK = html`<p class="hint">「우리 …」 칸은 여기서 채울 수 없어요 — 서버에 회사 정보를 등록하면 모든 계약서에 들어갑니다.</p>`;

/** For whoever drafts it: what the offer says and the wording has no place for. */
function unsaid(contract: Contract): Markup {
  const { unpriced, commissions } = unsaidIn(contract);
  if (!unpriced.length && !commissions.length) return nothing;
  const line = (name: string, items: readonly string[]): Markup | false =>
    items.length > 0 && html`<span class="kv-k">${name}</span> <span>${dotted(...items)}</span>`;
  return html`<div class="kv even below">${line("금액 미정", unpriced)}${line("판매 커미션", commissions)}</div>
    <p class="hint">제안서에는 있고 계약 문구에는 자리가 없어요 — 「글 고치기」로 적어 주세요</p>`;
}

function facts(contract: Contract): Markup {
  const { crm, company, amount, by, status } = contract;
  const isCast = ctIsCast(contract);
  // It may have changed since, and nothing else would say so.
  const offer = status === "signed" || isCast ? undefined : offerOf(contract);
  const offered = offer ? ppSum(offer).sup : 0;
  const filming = ctFilmingMoved(contract);
  const lacksOurs = emptyPlaces(contract).some((key) => OURS.includes(key));
  // Of a performer's fee, tax is withheld or added as their template says.
  const tax = !isCast && html` <span class="cap">+ 부가세</span>`;
  return html`<section class="part"><h2 class="part-t">이 계약서</h2>
  <div class="kv even"><span class="kv-k">광고주</span> <span>${find("crm", crm)?.brand || company || "—"}</span>
    <span class="kv-k">금액</span> <span>${amount ? html`<b>${nf(amount)}원</b>${tax}` : "—"}</span>
    ${offered > 0 && offered !== amount && html`<span class="kv-k">제안서 금액</span> <span>${nf(offered)}원</span>`}
    ${filming && html`<span class="kv-k">진행표 촬영일</span> <span>${filming}</span>`}
    <span class="kv-k">작성</span> <span>${personName(by)}</span></div>
    ${status !== "signed" && html`${!hasPlaces(contract) && HOW_TO_FILL}${lacksOurs && OURS_LACK}${unsaid(contract)}`}</section>`;
}

/** Where it runs, and what it costs. */
export const aboutProgramme = ({ ch, price }: ContractProgramme): string =>
  dotted(ch, price > 0 && `${nf(price)}원`);

function programmes(contract: Contract): Markup {
  const all = ctPrograms();
  const row = (one: ContractProgramme): Markup =>
    html`<li><button type="button" class="it tap slim ${contract.program.includes(one.n) && "chosen"}" data-a="programmes" id="ct-${one.k}">
      <span class="grow"><span class="it-t one">${one.n}</span><span class="it-s one">${aboutProgramme(one)}</span></span></button></li>`;
  return html`<section class="part"><h2 class="part-t">추천 프로그램 <span class="sec-n">${all.length}</span></h2>
    <ul>${all.map(row)}</ul>
    <button type="button" class="btn sm full below" data-a="programmes" id="ct-programmes">프로그램 고치기</button>
    ${!ctIsCast(contract) && html`<p class="hint">${rightNeeded("rates", "단가를 보려면") || "누르면 계약서 프로그램 칸과 금액이 함께 바뀝니다."}</p>`}</section>`;
}

const writtenPaper = (contract: Contract): Markup =>
  html`<article id="ct-doc" class="doc ct-edit">${surface(contract.id, editOf(contract.id)?.text ?? wordingOf(contract), valuePills(contract))}</article>`;

export const contractView = (contract: Contract): Markup => {
  const isSigned = contract.status === "signed";
  return paperScreen(contract.id, {
    tools: tools(contract),
    ...(isContractUnsure(contract) && { notice: warning }),
    paper:
      editOf(contract.id) && !isSigned
        ? writtenPaper(contract)
        : contractPaper(contract, { fixed: isSigned }),
    side: html`${facts(contract)}${!isSigned && programmes(contract)}
      <p class="hint">계약서는 PM 과 권한을 받은 사람에게만 보입니다</p>
      ${!isSigned && !editOf(contract.id) && hasPlaces(contract) && html`<p class="hint">문서 위에서 바로 고치면 그대로 저장됩니다. 회색 칸(을 · 계좌)은 회사 정보에서 자동으로 들어갑니다.</p>`}`,
  });
};
