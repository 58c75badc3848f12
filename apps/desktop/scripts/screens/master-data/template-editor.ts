import type { MailTemplate } from "../../../../../contracts";
import { newId } from "../../../../../contracts/ids";
import { newRecord } from "../../../../../contracts/new-record";
import { $, $$ } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { clamp } from "../../base/numbers";
import { find } from "../../core/store";
import { FOLLOW_UP_DAYS, MAIL_VARS } from "../../domain/sending/templates";
import { hasHTMLTemplate } from "../../pieces/documents/mail/designs";
import { MAIL_ASSETS } from "../../pieces/documents/mail/papers";
import { saveForm, typedSince } from "../../pieces/record-form";
import { chips, wireManyChips } from "../../ui/fields/chips";
import { fieldText, onSubmit } from "../../ui/fields/form";
import { option } from "../../ui/fields/options";
import { wireActions } from "../../ui/hand/actions";
import { closeButton, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";

const LONGEST = 60;

const newTemplate = (): MailTemplate =>
  newRecord("templates", { id: `t-${newId()}`, followUpDays: FOLLOW_UP_DAYS });

const assets = Object.entries(MAIL_ASSETS).map(([value, { n, d }]) => ({ value, label: n, title: d }));

const variable = ({ key, label, about }: (typeof MAIL_VARS)[number]): Markup =>
  html`<button type="button" class="chip sm" data-a="insert" data-k="${key}" title="${about}"><b>${label}</b> <span class="cap">${key}</span></button>`;

function view(
  { name, when, subject, body, prices, followUpDays, att }: MailTemplate,
  isNew: boolean,
  isDesigned: boolean,
): Markup {
  const shown = prices ? "on" : "";
  return html`<form novalidate><h2 class="mdl-t">${isNew ? "템플릿 추가" : "템플릿 고치기"}</h2><p class="mdl-s">메일 보내기 화면에 뜨는 글입니다</p>
    ${isDesigned && html`<div class="tip a"><span>이 템플릿은 <b>디자인 메일</b>이 따로 있습니다 — 광고주에게 실제로 나가는 글은 그 디자인이고, 여기 본문은 보내기 화면에 보이는 요약입니다.</span></div>`}
    <div class="two"><label><span class="lbl">템플릿 이름</span><input class="field" name="name" value="${name}" placeholder="예: 첫 제안" maxlength="120" autocomplete="off" data-focus></label>
      <label><span class="lbl">쓰는 때</span><input class="field" name="when" value="${when}" placeholder="예: 답변 이력이 없는 곳" autocomplete="off"></label></div>
    <label><span class="lbl">제목</span><input class="field" name="subject" value="${subject}" placeholder="{{brand}} 담당자님께 — 코바리 콘텐츠 제안" autocomplete="off"></label>
    <label><span class="lbl">본문${isDesigned && html` <span class="note">· 보내기 화면 요약</span>`}</span><textarea class="field area" name="body" rows="8" placeholder="안녕하세요, {{brand}} 담당자님.">${body}</textarea></label>
    <div class="hint">넣을 것을 누르면 커서 자리에 들어갑니다</div>
    <div class="chips below">${MAIL_VARS.map(variable)}</div>
    <div class="two"><label><span class="lbl">단가 표시</span><select class="field pick" name="prices">${option("", "회신한 곳에만 (권장)", shown)}${option("on", "항상 보이기", shown)}</select></label>
      <label><span class="lbl">후속 안내 (일)</span><input class="field" type="number" name="days" min="1" max="${LONGEST}" value="${followUpDays || FOLLOW_UP_DAYS}"></label></div>
    <span class="lbl">기본 자료</span>${chips("att", assets, att)}
    <div class="hint">이 템플릿을 고르면 자동으로 켜지는 자료입니다</div>
    <div class="mdl-f">${closeButton("취소")}<button class="btn pri">저장</button></div></form>`;
}

type Text = HTMLInputElement | HTMLTextAreaElement;

/** Whichever of subject and text the caret was in last takes the placeholders; before that, the end of the text. */
function wireVariables(sheet: HTMLElement): void {
  const texts = $$<Text>("[name=subject], [name=body]", sheet);
  let target = texts.at(-1);
  target?.setSelectionRange(target.value.length, target.value.length);
  // Tab marks the whole subject on its way: only what somebody has marked themselves gives way to a placeholder.
  let isOwnMark = false;
  for (const text of texts) {
    text.addEventListener("focus", () => {
      target = text;
    });
    for (const by of ["pointerdown", "keydown"])
      text.addEventListener(by, () => {
        isOwnMark = true;
      });
  }
  sheet.addEventListener("keydown", ({ key }) => {
    if (key === "Tab") isOwnMark = false;
  });
  wireActions(sheet, {
    insert(_, { dataset }) {
      if (!target) return;
      // The next one is chosen beside this one, which keeps its place.
      target.focus({ preventScroll: true });
      if (!isOwnMark) target.setSelectionRange(target.selectionEnd, target.selectionEnd);
      // As if it were typed, so that one key brings back what was marked.
      document.execCommand("insertText", false, dataset.k);
    },
  });
}

/** Without an id: a new template. */
export function tplEditModal(id?: string): void {
  const found = id ? find("templates", id) : newTemplate();
  if (!found) {
    toast("템플릿을 찾지 못했어요");
    return;
  }
  const [seen, isNew] = [structuredClone(found), !id];
  const sheet = openModal(view(seen, isNew, !isNew && hasHTMLTemplate(id)), true);
  wireVariables(sheet);
  // In the order in which they were switched on.
  let att = seen.att;
  wireManyChips(sheet, "att", (now) => {
    att = [...att.filter((key) => now.includes(key)), ...now.filter((key) => !att.includes(key))];
  });

  const typed = typedSince(isNew, () => ({
    name: fieldText(sheet, "name"),
    subject: fieldText(sheet, "subject"),
    when: fieldText(sheet, "when"),
    body: $<HTMLTextAreaElement>("[name=body]", sheet)?.value ?? "",
    prices: fieldText(sheet, "prices") === "on",
    followUpDays: clamp(Math.round(Number(fieldText(sheet, "days"))) || FOLLOW_UP_DAYS, 1, LONGEST),
    att,
  }));
  onSubmit(sheet, (field) => {
    const missing = (name: string, text: string): void => {
      toast(text);
      $(`[name=${name}]`, sheet)?.focus();
    };
    if (!field("name")) return missing("name", "템플릿 이름을 적어주세요");
    if (!field("subject")) return missing("subject", "제목을 적어주세요");
    const fields = typed();
    return saveForm(sheet, "templates", { seen, isNew }, (template) => void Object.assign(template, fields), [
      isNew ? "템플릿을 만들었어요" : "저장했어요",
      "저장하지 못했어요",
    ]);
  });
}
