import type { Brand } from "../../../../../contracts";
import { fmtPhone, hasName } from "../../base/contact";
import { html, joined, type Markup, nothing } from "../../base/html";
import { byName, dotted } from "../../base/korean";
import { may } from "../../core/access";
import { rightNeeded } from "../../core/records/missing";
import { isOpen } from "../../core/render";
import { DB } from "../../core/store";
import { campOf } from "../../domain/campaigns/round";
import { icon } from "../../ui/drawing/icons";
import { screenHead } from "../../ui/drawing/screen-head";
import { emptyCard } from "../../ui/lists/empty";
import { longList } from "../../ui/lists/long-list";
import { campBrands, chooseShown, type Rounds } from "./brands";
import { campCard, uploadBadge } from "./card";

/** The advertisers, by the name under which any of them is brought into sight. */
export const BRAND_LIST = "cp-brands";

const addButton = (look: string, content: Markup | string): Markup =>
  may("create", "campaigns")
    ? html`<button type="button" class="btn ${look}" data-a="add">${content}</button>`
    : nothing;

const brandRow =
  (shown: Brand) =>
  ({ brand: { id, brand, kind }, count, live, next }: Rounds): Markup => {
    const about = count ? `${count}편${live ? ` · ${live} 업로드됨` : ""}` : "캠페인 없음";
    return html`<li data-id="${id}"><button type="button" class="it tap ${id === shown.id && "on"}" data-a="brand" aria-pressed="${String(id === shown.id)}">
      <span class="av" style="--c:var(--${kind === "client" ? "green" : "accent"})" aria-hidden="true">${[...(brand.trim() || "?")][0]}</span>
      <span class="grow"><span class="it-t one">${brand}</span><span class="it-s one">${about}</span></span>${uploadBadge(next)}</button></li>`;
  };

const brandList = (list: readonly Rounds[], shown: Brand): Markup =>
  html`<nav class="card pane panel cp-list" aria-label="광고주"><h2 class="pane-h"><span class="sec-t">광고주</span> <span class="sec-n">${list.length}</span></h2>
    <ul class="pane-b" id="cp-brands">${longList(BRAND_LIST, list, brandRow(shown))}</ul></nav>`;

const brandHead = ({ brand, contact, phone, email }: Brand): Markup =>
  html`<header class="row"><div class="grow"><h2 class="mdl-t">${brand}</h2>
    <div class="note">${dotted(hasName(contact) ? contact : "담당자 미기재", fmtPhone(phone), email)}</div></div>
    ${isOpen("crm") && html`<button type="button" class="btn quiet" data-a="card">광고주 카드</button>`}
    <button type="button" class="btn" id="cp-share" data-a="share">${icon("link", "s")}브랜드에 공유</button></header>`;

const noRounds = ({ brand }: Brand): Markup =>
  emptyCard(`${brand} 진행표가 없어요`, {
    sign: "📋",
    about: "캠페인을 추가하면 일정이 자동으로 계산됩니다.",
    button: addButton("pri", "캠페인 추가"),
  });

const TIPS = [
  "· 파란 칸은 브랜드가 적는 자리입니다 (영상 업로드일 · 상태)",
  "· 주황 칸은 날짜가 자동으로 계산되어 고칠 수 없습니다",
  "· 진행표는 마감 30일 뒤 정리 여부를 여쭤봅니다",
];
const tips = html`<aside class="tip"><div><b>브랜드 확인 사항</b><br>${joined(TIPS, html`<br>`)}</div></aside>`;

function noBrands(): Markup {
  const needed = rightNeeded("crm", "캠페인을 보려면");
  const first = {
    sign: "🎬",
    about: html`고객관리에서 계약 단계로 올리면 여기에 나타납니다.<br>광고주 카드에서 바로 만들 수도 있어요.`,
    button: isOpen("crm") && html`<button type="button" class="btn pri" data-a="crm">고객관리 열기</button>`,
  };
  return html`${screenHead("캠페인", "광고주와 같은 화면으로 진행 상황을 봅니다")}
  ${needed ? emptyCard(needed) : emptyCard("아직 캠페인이 없어요", first)}`;
}

export function campaignView(): Markup {
  const list = campBrands();
  const shown = chooseShown(list);
  if (!shown) return noBrands();
  const rounds = campOf(shown.id).sort((a, b) => byName(a.round, b.round));
  const add = addButton(rounds.length ? "pri" : "", html`${icon("plus", "s")}캠페인 추가`);
  return html`${screenHead("캠페인", `광고주와 같은 화면을 봅니다 · 진행표 ${DB.campaigns.length}건`, add)}
    <div class="split cp-wrap">${brandList(list, shown)}
      <section class="col" id="cp-rounds">${brandHead(shown)}${rounds.length ? rounds.map(campCard) : noRounds(shown)}${tips}</section></div>`;
}
