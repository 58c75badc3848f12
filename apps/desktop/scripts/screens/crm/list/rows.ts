import type { Brand } from "../../../../../../contracts";
import { html, type Markup } from "../../../base/html";
import { countBy } from "../../../base/numbers";
import { canMoney } from "../../../core/access";
import { hooks } from "../../../core/hooks";
import { personName } from "../../../core/people";
import { DB } from "../../../core/store";
import { daysFrom } from "../../../domain/acts";
import { STAGES, TIERS } from "../../../domain/words";
import { brandTile, freshPill, stageLines } from "../../../pieces/brands";
import { av } from "../../../pieces/people";
import { tag } from "../../../pieces/tags";
import { longList } from "../../../ui/lists/long-list";
import { pickAllBox, pickBox } from "../../../ui/lists/row-picks";
import { crmSelSet } from "../state";
import { brandName, budgetText, followUpDot, noBrands, opensCard } from "./cards";
import type { Log } from "./results";

const LIST = "crm-rows";

function reachedBy({ email, site }: Brand): Markup {
  if (email) return html`<span class="it-s one">${email}</span>`;
  return html`<span class="it-s one t-warn">이메일 입력 필요${site && html` · <u>홈페이지 확인</u>`}</span>`;
}

const gradeName = ({ tier }: Brand): string | false =>
  canMoney() && Object.hasOwn(TIERS, tier) && TIERS[tier as keyof typeof TIERS].n;

/** All that is known at a glance, a line an advertiser. */
export function brandRows(list: readonly Brand[], log: Log): Markup {
  const chosen = crmSelSet();
  const projects = countBy(DB.projects, ({ crm }) => crm);
  const row = (brand: Brand): Markup => {
    const { id, contact, stage, owner, budget, kind, source } = brand;
    const { last, count } = log(id);
    const days = daysFrom(last?.at);
    return html`<tr class="tr ${hooks.crmSheet && "tap"} ${chosen.has(id) && "on"}" data-id="${id}" data-crm="${id}"${opensCard()}>
      <td class="td"><span class="row keep">${pickBox(LIST, chosen.has(id), brand.brand)}${followUpDot(days)}</span></td>
      <td class="td"><span class="row keep">${brandTile(brand)}
        <span class="grow">${brandName(brand, source === "naver-local" ? html` <span class="tag">발굴</span>` : undefined)}${reachedBy(brand)}</span></span></td>
      <td class="td wide-c"><span class="one it-l">${contact || "—"}</span><span class="it-s one">${gradeName(brand)}</span></td>
      <td class="td">${tag(STAGES[stage])}${stageLines(stage)}</td>
      <td class="td mid-c"><span class="row keep">${av(owner, "sm")}<span class="grow one">${personName(owner)}</span></span></td>
      <td class="td">${freshPill(days)}<span class="it-s one">${last?.title}</span></td>
      <td class="td wide-c">${count}회<span class="it-s">프로젝트 ${projects(id)}건</span></td>
      <td class="td num"><span class="strong">${budget || !canMoney() ? budgetText(budget) : "—"}</span><span class="it-s">${kind === "client" ? "계약" : "리드"}</span></td></tr>`;
  };
  const allOn = list.length > 0 && list.every(({ id }) => chosen.has(id));
  return html`<div class="card list"><table class="tbl-g brands">
    <thead><tr><th class="th pick-c">${pickAllBox(LIST, allOn)}</th><th class="th name-c">브랜드</th><th class="th wide-c">담당자</th><th class="th">진행 단계</th><th class="th mid-c">내부 담당</th><th class="th">최근 접촉</th><th class="th wide-c">접촉/프로젝트</th><th class="th num">집행 규모</th></tr></thead>
    <tbody>${longList(LIST, list, row)}${!list.length && html`<tr><td class="td" colspan="8">${noBrands()}</td></tr>`}</tbody></table></div>`;
}
