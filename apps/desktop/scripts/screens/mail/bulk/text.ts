import type { MailTemplate } from "../../../../../../contracts";
import { $ } from "../../../base/dom";
import { html, type Markup } from "../../../base/html";
import { hooks } from "../../../core/hooks";
import { render } from "../../../core/render";
import { find, S } from "../../../core/store";
import { mailAtt } from "../../../domain/sending/draft";
import { applyTemplatePriceMode, FOLLOW_UP_DAYS } from "../../../domain/sending/templates";
import type { Actions } from "../../../ui/hand/actions";
import { toast } from "../../../ui/layers/toast";
import { takenFrom, typeInto } from "../draft";
import { isMailUntouched, recommended } from "../recommended";
import type { Written } from "../state";
import { templateChips, templateTools } from "../templates";

const FREE = "__free";

/** The template that the text comes from; none for somebody who writes freely. */
export const activeTemplate = (): MailTemplate | undefined =>
  S.mailTpl === FREE ? undefined : (find("templates", S.mailTpl) ?? recommended());

/** What is written so far. It begins with the template that suits whoever gets it. */
export function bulkDraft(): Written {
  const suits = S.mailTpl ? undefined : recommended();
  if (suits) {
    S.mailTpl = suits.id;
    applyTemplatePriceMode(suits);
    if (isMailUntouched() || (!S.mailDraft?.subject && !S.mailDraft?.body)) S.mailDraft = undefined;
  }
  if (!S.mailDraft) {
    const template = activeTemplate();
    S.mailDraft = template ? takenFrom(template) : { subject: "", body: "" };
  }
  return S.mailDraft;
}

type Field = HTMLInputElement | HTMLTextAreaElement;
const FIELDS = { subject: "#m-sub", body: "#m-body" } as const;
const fieldsIn = (view?: HTMLElement) =>
  (["subject", "body"] as const).map((name) => ({ name, field: $<Field>(FIELDS[name], view) }));

/** Puts other words in place of what stands there. Somebody's own can be brought back with one key. */
export function replaceMailText(words: Written): void {
  const { subject, body } = bulkDraft();
  if ((subject || body) && !isMailUntouched())
    for (const { name, field } of fieldsIn()) if (field) typeInto(field, words[name]);
  S.mailDraft = words;
}

export function wireMailText(view: HTMLElement, signal: AbortSignal): void {
  for (const { name, field } of fieldsIn(view)) {
    const now = bulkDraft();
    // A draw leaves the field in use alone, also when its text is another one now.
    if (field && field.value !== now[name]) field.value = now[name];
    field?.addEventListener(
      "input",
      () => {
        S.mailDraft = { ...bulkDraft(), [name]: field.value };
      },
      { signal },
    );
  }
}

function applyTemplate(template: MailTemplate | undefined): void {
  if (!template) return;
  const { id, name, att } = template;
  replaceMailText(takenFrom(template));
  S.mailTpl = id;
  S.mailPrices = undefined;
  applyTemplatePriceMode(template);
  if (att) mailAtt().std = [...att];
  render();
  toast(`${name} 템플릿을 적용했어요`);
}

function writeFreely(): void {
  replaceMailText({ subject: "", body: "" });
  S.mailTpl = FREE;
  S.mailPrices = undefined;
  S.prodPrice = false;
  // Papers that a template has ticked speak of its offer. A proposal put into this very mail does not come from one.
  const extras = mailAtt();
  const isPutIn = !!find("proposals", S.mailProposalId);
  extras.std = extras.std.filter((kind) => isPutIn && kind === "proposal");
  render();
  $("#m-sub")?.focus();
}

export const freeChip = (): Markup =>
  html`<button type="button" class="chip sm ${S.mailTpl === FREE && "on"}" id="m-free" data-a="free" title="템플릿 없이 직접 씁니다" aria-pressed="${String(S.mailTpl === FREE)}">✎ 자유 작성</button>`;
export const bulkTemplates = (): Markup => templateChips(S.mailTpl, recommended()?.id);
export const bulkTemplateTools = (): Markup | false => templateTools(S.mailTpl);

/** When the template is meant for, and when somebody looks for an answer. */
export function templateCaption(): Markup | false {
  const template = activeTemplate();
  if (!template) return false;
  const { purpose, when, followUpDays } = template;
  return html`<p class="hint"><b>${purpose || "템플릿"}</b> · ${when || "상황에 맞게 수정 후 사용"} · 답장 없으면 ${followUpDays || FOLLOW_UP_DAYS}일 뒤 확인</p>`;
}

export const textActions: Actions = {
  free: writeFreely,
  template: (id) => applyTemplate(find("templates", id)),
  recommended: () => applyTemplate(recommended()),
  "template-edit": () => hooks.tplEditModal?.(S.mailTpl),
  "template-new": () => hooks.tplEditModal?.(),
};
