import type { Rate } from "../../../../../contracts";
import { dayInName, today } from "../../base/dates";
import { html, type Markup } from "../../base/html";
import { inGroups } from "../../base/numbers";
import { BRAND } from "../../domain/company";
import { letOut, withNews } from "../../domain/leaving/gate";
import { wordsOf } from "../../domain/leaving/news";
import { ratesInOrder } from "../../domain/proposals/rates";
import { costInList } from "../../domain/sending/offer";
import { toast } from "../../ui/layers/toast";
import { standalone, toPDF } from "./print";

const TITLE = "코바리 광고 서비스 단가표";

function row(rate: Rate): Markup {
  const { item, spec } = rate;
  const { cost, remark } = costInList(rate, true);
  return html`<tr><td class="doc-td"><b>${item}</b></td><td class="doc-td">${spec}${remark && html`<div class="doc-n">${remark}</div>`}</td><td class="doc-td num one">${cost}</td></tr>`;
}

const group = ([name, rates]: [string, Rate[]]): Markup => html`<h2 class="doc-s">${name}</h2>
<table class="doc-tbl"><colgroup><col style="width:32%"><col><col style="width:18%"></colgroup><thead><tr><th class="doc-th">상품</th><th class="doc-th">구성</th><th class="doc-th num">단가</th></tr></thead><tbody>${rates.map(row)}</tbody></table>`;

/** The price list on paper, by the groups that people gave their products. One without a name is still being entered. */
function rateCardHTML(list: readonly Rate[]): string {
  const rates = list.filter(({ item }) => item?.trim());
  return standalone(
    TITLE,
    html`<article class="doc"><h1 class="doc-t">광고 서비스 단가표</h1><p class="doc-n">(주)코바리 · ${today()} 기준 · VAT 별도</p>
${inGroups(rates).map(group)}
<aside class="doc-note">표기 단가는 기준가이며 캠페인 규모·기간에 따라 조정될 수 있습니다. · 문의 ${BRAND.mailSender}</aside></article>`,
  );
}

export async function ratePDF(): Promise<void> {
  const passed = await letOut({
    concerns: () => ({ rates: "all" }),
    make: ratesInOrder,
    pieces: (rates) => [{ id: "rates", name: TITLE, text: wordsOf(rateCardHTML(rates)) }],
    act: "저장",
    isLocal: true,
  });
  if (!passed) return;
  const made = await toPDF(rateCardHTML(passed.made), `${TITLE}_${dayInName()}.pdf`, passed.news);
  if (made) toast(withNews("PDF 를 내려받았어요", passed.news));
}
