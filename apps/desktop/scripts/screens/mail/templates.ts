import type { MailTemplate } from "../../../../../contracts";
import { html, type Markup } from "../../base/html";
import { hooks } from "../../core/hooks";
import { templateShowsPrices, templatesInOrder } from "../../domain/sending/templates";

/** A template as a choice. Which of them suits best may be told behind its name. */
const chip = (template: MailTemplate, isOn: boolean, more: string): Markup => {
  const { id, name, when } = template;
  const label = `${name} · ${templateShowsPrices(template) ? "단가 포함" : "단가 숨김"}${more}`;
  return html`<button type="button" class="chip sm ${isOn && "on"}" data-id="${id}" data-a="template" title="${when}" aria-pressed="${String(isOn)}">${label}</button>`;
};

export const templateChips = (chosen: string | undefined, recommended?: string): Markup =>
  html`${templatesInOrder().map((one) => chip(one, one.id === chosen, one.id === recommended ? " · 추천" : ""))}`;

/** Ways to the editor of templates. */
export const templateTools = (chosen: string | undefined): Markup | false =>
  !!hooks.tplEditModal &&
  html`${chosen && chosen !== "__free" && html`<button type="button" class="btn sm quiet" id="m-tpl-edit" data-a="template-edit" title="고른 템플릿 고치기">✎ 고치기</button>`}<button type="button" class="btn sm quiet" id="m-tpl-new" data-a="template-new" title="새 템플릿 만들기">＋ 템플릿 추가</button>`;
