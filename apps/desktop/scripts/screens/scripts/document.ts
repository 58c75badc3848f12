import { PROGRAM_KEYS, programOf, type Script } from "../../../../../contracts";
import { html, type Markup } from "../../base/html";
import { may } from "../../core/access";
import { hooks } from "../../core/hooks";
import { inCharge, personName } from "../../core/people";
import { isWrittenIn, waitsForButton } from "../../core/records/writing";
import { isOpen } from "../../core/render";
import { find } from "../../core/store";
import { scenesFilled } from "../../domain/scripts/scenes";
import { scBrand } from "../../domain/scripts/script";
import { savingOf } from "../../pieces/documents/saving";
import { scriptPaper } from "../../pieces/documents/script-paper";
import { option } from "../../ui/fields/options";
import { docTool, paperScreen } from "../../ui/fields/paper";
import { PROGRAMME, presetOf } from "./programme";

const castTool = html`<button type="button" class="doc-tag no-print" data-a="cast" title="인플루언서에서 고르기">고르기</button>`;

function saveButton(id: string): Markup | false {
  const isWritten = isWrittenIn("scripts", id);
  return (
    waitsForButton("scripts", id) &&
    html`<button type="button" class="btn sm pri" id="sc-save" data-a="save"${!isWritten && html` disabled`}>${isWritten ? "저장" : "저장됨"}</button>`
  );
}

function tools(script: Script): Markup {
  const { id, crm } = script;
  const brand = hooks.crmSheet && isOpen("crm") ? find("crm", crm) : undefined;
  return html`${docTool("back", "← 대본 목록")}${saveButton(id)}${savingOf("scripts", id)}
    ${brand && docTool("brand", `← ${brand.brand} 카드로`)}${docTool("copy", "글자 복사")}${docTool("html", "HTML 로 내려받기")}${docTool("pdf", "PDF 로 내려받기")}${
      may("delete", "scripts", script) &&
      docTool("delete", "지우기", { look: "quiet danger", title: "이 대본 지우기" })
    }`;
}

/** How many scenes have their spoken lines. It follows while somebody writes. */
export function sceneCount(script: Script): string {
  const { fil, tot } = scenesFilled(script);
  return `${fil} / ${tot}`;
}

function programmes(script: Script): Markup {
  const now = presetOf(script);
  const options = PROGRAM_KEYS.map((key) => {
    const { ic = "", n = "" } = programOf(key) ?? {};
    return option(key, `${ic} ${n}`, now);
  });
  return html`<select class="field pick sm" id="${PROGRAMME}" aria-label="프로그램">${options}</select>`;
}

const facts = (script: Script): Markup => {
  const { product } = script;
  return html`<section class="part"><h2 class="part-t">이 대본</h2>
  <div class="kv even"><span class="kv-k">브랜드</span> <span>${scBrand(script) || "—"}</span>
    <span class="kv-k">제품</span> <input class="field sm" data-field="product" value="${product}" placeholder="제품명" aria-label="제품" autocomplete="off">
    <span class="kv-k">프로그램</span> ${programmes(script)}
    <span class="kv-k">씬</span> <span id="sc-count">${sceneCount(script)}</span>
    <span class="kv-k">담당</span> <span>${personName(inCharge(script))}</span></div>
  <p class="hint">프로그램을 바꾸면 씬 구성이 그 포맷에 맞게 바뀝니다 — 적어 둔 내용은 그대로 남습니다</p></section>`;
};

const draft = ({ raw }: Script): Markup => html`<section class="part"><h2 class="part-t">AI 초안</h2>
  <p class="part-s">여기서 바로 고칠 수 있어요. 다듬은 뒤 씬에 나눠 담고 "치우기" 를 누르면 사라집니다.</p>
  <textarea class="field area" data-field="raw" aria-label="AI 초안">${raw}</textarea>
  <div class="row below"><button type="button" class="btn sm" data-a="copy-draft">복사</button> <button type="button" class="btn sm" data-a="clear-draft">치우기</button></div></section>`;

const side = (script: Script): Markup => html`${facts(script)}
  ${script.usp && html`<section class="part"><h2 class="part-t">폼에서 받은 소구 포인트</h2><div class="tip lines usp">${script.usp}</div></section>`}
  ${script.raw && draft(script)}
  <p class="hint">${waitsForButton("scripts", script.id) && "처음 한 번은 「저장」을 눌러 주세요. 그다음부터는 "}칸을 고치고 다른 데를 누르면 그 자리에서 저장됩니다 — 위쪽 「저장됨」이 초록으로 깜박이면 담긴 것입니다.</p>`;

export const scriptPaperView = (script: Script): Markup =>
  paperScreen(script.id, {
    tools: tools(script),
    paper: scriptPaper(script, { cast: castTool }),
    side: side(script),
  });
