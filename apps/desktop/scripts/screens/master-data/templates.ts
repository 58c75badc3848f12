import type { MailTemplate } from "../../../../../contracts";
import { html, type Markup } from "../../base/html";
import { remove, saveText } from "../../core/records/save";
import { find } from "../../core/store";
import { leaveOut } from "../../domain/sending/draft";
import { FOLLOW_UP_DAYS, templateShowsPrices, templatesInOrder } from "../../domain/sending/templates";
import { hasHTMLTemplate } from "../../pieces/documents/mail/designs";
import { icon } from "../../ui/drawing/icons";
import type { Actions } from "../../ui/hand/actions";
import { askOk, FOR_GOOD } from "../../ui/layers/ask";
import { toast } from "../../ui/layers/toast";
import { emptyCard } from "../../ui/lists/empty";
import { tplEditModal } from "./template-editor";

const UNNAMED = "이름 없음";

function card(template: MailTemplate): Markup {
  const { id, name, when, subject, followUpDays } = template;
  const remove = `${name || "템플릿"} 지우기`;
  return html`<li class="card pad md-card" data-id="${id}">
    <div class="row keep"><b class="one">${name || UNNAMED}</b>${hasHTMLTemplate(id) && html`<span class="tag a">디자인 메일</span>`}<span class="acts right"><button type="button" class="ib sm danger" data-a="delete" title="${remove}" aria-label="${remove}">${icon("x")}</button></span></div>
    <div class="note">${when || "쓰는 때가 적혀 있지 않습니다"}</div>
    <div class="md-subject">${subject || "제목 없음"}</div>
    <div class="row keep md-foot"><span class="tag">${templateShowsPrices(template) ? "단가 포함" : "단가 숨김"}</span><span class="tag">후속 ${followUpDays || FOLLOW_UP_DAYS}일</span><button type="button" class="link right" data-a="edit" aria-label="${name || UNNAMED} 고치기">고치기</button></div></li>`;
}

export function templatesBody(first: Markup | false): Markup {
  const templates = templatesInOrder();
  if (!templates.length)
    return emptyCard("등록된 템플릿이 없습니다. ‘템플릿 추가’로 시작하세요.", { button: first });
  return html`<ul class="cards" style="--min:300px">${templates.map(card)}</ul>
    <p class="note below">ⓘ 메일 보내기 화면에서도 <b>＋ 템플릿 추가 · ✎ 고치기</b> 로 바로 손볼 수 있습니다.</p>`;
}

async function deleteTemplate(id: string): Promise<void> {
  const template = find("templates", id);
  if (!template) return;
  const sure = await askOk(`“${template.name || UNNAMED}” 템플릿을 지울까요?`, {
    desc: `메일 보내기 화면의 목록에서 사라집니다. ${FOR_GOOD}\n지난 발송 기록은 그대로 남습니다.`,
    ok: "지우기",
    danger: true,
  });
  if (!sure) return;
  // A mail being written must not go out with the text of a template that is gone.
  const putBack = leaveOut("mailTpl", [id]);
  const outcome = await remove("templates", id);
  if (outcome === "refused") putBack();
  toast(saveText(outcome, "지웠어요", "서버가 받지 않아 지우지 못했어요"));
}

export const templateActions: Actions = {
  "add-template": () => tplEditModal(),
  edit: (id) => tplEditModal(id),
  delete: (id) => void deleteTemplate(id),
};
