import type { Brand, Contract } from "../../../../../../contracts";
import { dayOf } from "../../../base/dates";
import { FirstFew } from "../../../base/first-few";
import { html, type Markup } from "../../../base/html";
import { dotted } from "../../../base/korean";
import { may } from "../../../core/access";
import { rightNeeded } from "../../../core/records/missing";
import { isOpen } from "../../../core/render";
import { DB, S } from "../../../core/store";
import { ctIsCast, ctTplOf, ctTpls } from "../../../domain/contracts/contract";
import { changedOn } from "../../../domain/papers";
import { docTool } from "../../../ui/fields/paper";
import { emptyNote } from "../../../ui/lists/empty";
import { searchField } from "../../../ui/lists/filter-bar";
import { isCalled, searchTexts } from "../../../ui/lists/search-key";
import { isReady, statusText } from "../templates/view";

/** Where a contract begins: whom it is with, and on which template. */
const SHOWN = 40;

export const brandOrCompany = ({ brand, bizName }: Pick<Brand, "brand" | "bizName">): string =>
  brand || bizName || "";

/** Those with the advertiser: a performer's contract is filed under them as well. */
export const isWithAdvertiser = (contract: Contract): boolean => !!contract.crm && !ctIsCast(contract);

function found(): { shown: Brand[]; more: number } {
  const words = (S.ctPickQ ?? "").trim();
  const called = ({ brand, bizName, contact }: Brand): string => dotted(brand, bizName, contact);
  const [fits, isMeant] = [searchTexts(words), isCalled(words)];
  const all = words ? DB.crm.filter((brand) => fits(called(brand))) : DB.crm;
  // However many others begin alike: no longer name would lead to them.
  const meant = new Set(words ? all.filter((brand) => isMeant(called(brand))) : []);
  const first = new FirstFew<Brand>(SHOWN, (a, b) =>
    meant.has(a) === meant.has(b) ? changedOn(a) > changedOn(b) : meant.has(a),
  );
  for (const brand of all) first.offer(brand);
  return { shown: first.items, more: Math.max(0, all.length - SHOWN) };
}

function advertisers(): Markup {
  const { shown, more } = found();
  const counts = new Map<string | null, number>();
  for (const contract of DB.contracts)
    if (isWithAdvertiser(contract)) counts.set(contract.crm, (counts.get(contract.crm) ?? 0) + 1);
  const row = (brand: Brand): Markup => {
    const { id, contact, bizNum } = brand;
    const count = counts.get(id);
    const about = dotted(contact, bizNum, count && `계약서 ${count}건`);
    return html`<li data-id="${id}"><button type="button" class="it tap slim" data-a="brand"><span class="grow">
      <span class="it-t one">${brandOrCompany(brand) || "이름 없음"}</span><span class="it-s one">${about || "정보 없음"}</span></span></button></li>`;
  };
  const needed = rightNeeded("crm", "광고주를 보려면");
  if (needed) return emptyNote(needed);
  if (!shown.length)
    return S.ctPickQ?.trim()
      ? emptyNote("찾는 광고주가 없어요")
      : emptyNote("아직 등록된 광고주가 없어요 · 고객관리에서 먼저 등록해 주세요", {
          button:
            isOpen("crm") && html`<button type="button" class="btn pri" data-a="back">고객관리 열기</button>`,
        });
  return html`<ul>${shown.map(row)}</ul>${more > 0 && html`<p class="hint">그리고 ${more}곳 더 · 이름으로 찾아 주세요</p>`}`;
}

/** The template of the next contract. An unfinished one can be chosen too, among all templates. */
export const chosenTemplate = (): string => ctTplOf(S.ctPickTpl)?.id ?? "";

function templates(): Markup {
  const chosen = chosenTemplate();
  const ready = ctTpls().filter(isReady);
  const offered = ctTpls().filter((one) => isReady(one) || one.id === chosen);
  const option = (id: string, name: string, about: string): Markup =>
    html`<li><button type="button" class="it tap slim ${id === chosen && "chosen"}" data-a="template" data-id="${id}" aria-pressed="${String(id === chosen)}">
      <span class="grow"><span class="it-t one">${name}</span><span class="it-s one">${about}</span></span></button></li>`;
  return html`<section class="part"><h2 class="part-t">어느 틀로 만들까요</h2>
    <ul id="cp-tpl">${option("", "기본 틀", "PPL 광고 계약서")}${offered.map((one) => option(one.id, one.name, `${isReady(one) ? "" : `${statusText(one)} · `}${dayOf(changedOn(one))} 수정`))}</ul>
    ${
      !ready.length &&
      html`<p class="hint">만들어 둔 틀이 없습니다. 「틀 관리」 에서 복사하거나 「PDF로 틀 만들기」 로 만든 뒤, 「완성으로 표시」 를 누르면 여기 나옵니다.</p>`
    }</section><p class="hint">계약서는 PM 과 권한을 받은 사람에게만 보입니다</p>`;
}

export const startView = (): Markup => html`
  <div class="docbar">${isOpen("crm") && docTool("back", "← 고객관리")}<span class="note left">계약서를 만들 광고주를 골라 주세요</span>
    ${docTool("import", "PDF로 틀 만들기")}${docTool("templates", "틀 관리")}</div>
  <div class="pp-wrap split end papers">
    <section class="card pad"><h1 class="part-t">어느 광고주인가요${may("read", "crm") && html` <span class="sec-n">${DB.crm.length}</span>`}</h1>
      ${searchField("cp-q", S.ctPickQ, "상호 · 담당자로 찾기")}<div class="below">${advertisers()}</div></section>
    <aside class="card pad panel">${templates()}</aside></div>`;
