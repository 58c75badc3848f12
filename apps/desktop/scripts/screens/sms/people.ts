import { fmtPhone } from "../../base/contact";
import { html, type Markup } from "../../base/html";
import { nf } from "../../base/numbers";
import { rightNeeded } from "../../core/records/missing";
import { isOpen } from "../../core/render";
import { find, S } from "../../core/store";
import {
  type Candidate,
  KEPT_IN,
  type Kept,
  numbersKnown,
  picked,
  type Reach,
  rowsOf,
  type Source,
  type TypedNumber,
} from "../../domain/sending/text-recipients";
import { brandTile } from "../../pieces/brands";
import { seg } from "../../ui/fields/segment";
import { emptyNote } from "../../ui/lists/empty";
import { factLine } from "../../ui/lists/fact-line";
import { searchField } from "../../ui/lists/filter-bar";
import { longList } from "../../ui/lists/long-list";
import { searchTexts } from "../../ui/lists/search-key";
import { sourceShown } from "./state";

const face = ({ crmId, name }: Pick<Candidate, "crmId" | "name">): Markup =>
  brandTile({ brand: name, hue: find("crm", crmId)?.hue });

const words = ({ name, sub, phone }: Pick<Candidate, "name" | "sub" | "phone">): Markup =>
  html`<span class="grow"><span class="it-t one">${name}</span>${factLine(sub, phone && fmtPhone(phone))}</span>`;

/** Without a name of its own, the number is the name already. */
function typedWords({ name, sub, phone }: TypedNumber): Markup {
  const number = fmtPhone(phone);
  return words({ name, sub: name === number ? sub : number, phone: "" });
}

/** Why a candidate cannot be chosen. The company has the performers' numbers, and shows them to PMs alone. */
function obstacle({ refused }: Candidate, kind: Kept): Markup {
  if (refused)
    return html`<span class="tag" title="광고·협찬 제안을 거절했어요 — 광고성 문자는 못 보내요">제안 거절</span>`;
  return numbersKnown(kind)
    ? html`<span class="tag">번호 없음</span>`
    : html`<span class="tag" title="번호는 PM만 볼 수 있어요">번호는 PM만</span>`;
}

function row(one: Candidate, kind: Kept): Markup {
  const isPicked = picked()[kind].has(one.id);
  return html`<li data-id="${one.id}"><button type="button" class="it tap ${isPicked && one.ok && "chosen"}" data-a="pick" aria-pressed="${String(isPicked)}"${!one.ok && html` disabled`}>${face(one)}${words(one)}${!one.ok && obstacle(one, kind)}</button></li>`;
}

const TO_BRANDS = {
  about: "고객관리에 광고주를 등록하면 여기서 고를 수 있어요",
  button: html`<button type="button" class="btn" data-a="crm">고객관리 열기</button>`,
};

/** Whom the search finds of the source shown. */
export function candidateList(kind: Kept, all: readonly Candidate[] = rowsOf(kind)): Markup {
  const wanted = (S.smsQ ?? "").trim();
  const fits = searchTexts(wanted);
  const found = wanted
    ? all.filter(({ name, sub, phone }) => fits(`${name} ${sub} ${phone} ${fmtPhone(phone)}`))
    : all;
  const needed = rightNeeded(KEPT_IN[kind], "여기서 고르려면");
  if (needed) return html`<li>${emptyNote(needed)}</li>`;
  if (!found.length)
    return html`<li>${emptyNote("찾는 곳이 없어요", !all.length && kind === "crm" && isOpen("crm") ? TO_BRANDS : {})}</li>`;
  return longList(`sms ${kind}`, found, (one) => row(one, kind));
}

const clear = html`<button type="button" class="link right" data-a="clear">비우기</button>`;

/** What stands above a list, and the list. */
type Part = [above: Markup, list: Markup];

const records = (kind: Kept, { rows }: Reach): Part => [
  html`
  <div class="row keep sms-wide">${searchField("sms-q", S.smsQ, "이름·브랜드·번호로 찾기")}
    <button type="button" class="btn" id="sms-all" data-a="all">전체 담기</button></div>
  <div class="row sms-wide"><span class="note">목록</span>${picked()[kind].size > 0 && clear}</div>`,
  html`<ul class="pane-b" id="sms-list" data-k="${kind}">${candidateList(kind, rows[kind])}</ul>
  <footer class="pane-f note">번호가 없는 곳은 담을 수 없어요. ${numbersKnown("inf") ? "인플루언서 번호는 지금 옮기는 중입니다." : "인플루언서 번호는 PM만 볼 수 있어요."}</footer>`,
];

function direct(): Part {
  const typed = S.smsDirect ?? [];
  return [
    html`<div class="col sms-wide"><input class="field" id="sms-phone" value="${S.smsPhone}" inputmode="numeric" placeholder="01012345678" aria-label="보낼 휴대폰 번호" aria-describedby="sms-bad" autocomplete="off">
      <div class="row keep"><input class="field grow" id="sms-name" value="${S.smsName}" placeholder="이름 (안 적어도 돼요)" aria-label="받는 사람 이름" autocomplete="off">
        <button type="button" class="btn" id="sms-add" data-a="add">담기</button></div>
      <p class="hint bad sms-bad" id="sms-bad" role="alert"></p></div>
    <div class="row sms-wide"><span class="note">담은 번호 ${typed.length}</span>${typed.length > 0 && clear}</div>`,
    html`<ul class="pane-b">${typed.map(
      (one) =>
        html`<li class="it" data-id="${one.id}">${face(one)}${typedWords(one)}<button type="button" class="btn sm quiet" data-a="drop">빼기</button></li>`,
    )}${!typed.length && html`<li>${emptyNote("위에 번호를 적고 담기를 누르세요")}</li>`}</ul>`,
  ];
}

export function peopleCard(people: Reach): Markup {
  const kind = sourceShown();
  const chosen = picked();
  const choice = (k: Source, label: string, count: number) => ({
    k,
    n: count ? `${label} ${nf(count)}` : label,
  });
  const sources = [
    choice("crm", "광고주", chosen.crm.size),
    choice("inf", "인플루언서", chosen.inf.size),
    choice("direct", "직접 입력", S.smsDirect?.length ?? 0),
  ];
  const [above, below] = kind === "direct" ? direct() : records(kind, people);
  return html`<section class="card pane panel sms-who"><header class="pane-h">
    <h2 class="part-t sms-t"><span class="step-n">1</span>누구에게 보낼까요</h2> <span class="note right">모두 ${nf(people.targets.length)}곳 담김</span>
    <div class="sms-wide">${seg("sms-source", sources, kind)}</div>
    ${above}</header>${below}</section>`;
}
