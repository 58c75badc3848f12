import type { ContractTemplate } from "../../../../../../contracts";
import { dayOf } from "../../../base/dates";
import { html, type Markup } from "../../../base/html";
import { ctTplUsedBy } from "../../../domain/contracts/contract";
import { CT_VAR_NAME, CT_VARS } from "../../../domain/contracts/holes";
import { changedOn } from "../../../domain/papers";
import { docTool, paperScreen } from "../../../ui/fields/paper";
import { type Pills, surface } from "./surface";

export const isReady = ({ status }: ContractTemplate): boolean => status === "ready";
export const statusText = (template: ContractTemplate): string => (isReady(template) ? "완성" : "작성 중");

/** When it was changed, and how many contracts follow it. */
export function aboutTemplate(template: ContractTemplate): string {
  const used = ctTplUsedBy(template.id).length;
  return `${dayOf(changedOn(template))} 수정${used ? ` · 계약서 ${used}건에서 씀` : ""}`;
}

/** A template knows no values: its pills say what belongs there. */
export const names: Pills = (key) => ({ text: CT_VAR_NAME.get(key) ?? key });

const HOLES = html`${CT_VARS.map(
  ({ group, keys }) =>
    html`<section class="part"><h2 class="part-t">${group}</h2><div class="chips">${Object.entries(keys).map(
      ([key, label]) =>
        html`<button type="button" class="chip sm" data-a="hole" data-key="${key}" id="ct-hole-${key}">${label}</button>`,
    )}</div></section>`,
)}`;

export function templateView(template: ContractTemplate): Markup {
  const { id, name, body } = template;
  const ready = isReady(template);
  return paperScreen(id, {
    tools: html`${docTool("back", "← 계약서")} <span class="tag ${ready && "ok"}">${statusText(template)}</span>
      <span class="note left">${aboutTemplate(template)}</span>
      ${docTool("rename", "이름 바꾸기")}
      ${ready ? docTool("status", "작성 중으로", { look: "" }) : docTool("status", "완성으로 표시", { look: "pri" })}`,
    paper: html`<article id="ct-doc" class="doc">${surface(id, body, names)}</article>`,
    side: html`<section class="part"><h1 class="part-t">${name}</h1>
      <p class="hint">글을 그대로 고치세요. 값을 넣을 자리에 커서를 두고 아래에서 고르면 됩니다. 글자를 칠하고 골라도 됩니다.</p></section>${HOLES}`,
  });
}
