import { $ } from "../../../base/dom";
import { html, type Markup } from "../../../base/html";
import { render } from "../../../core/render";
import { S } from "../../../core/store";
import { aiJSON, askAI } from "../../../tools/ask-ai";
import { icon } from "../../../ui/drawing/icons";
import type { Actions } from "../../../ui/hand/actions";
import { toast } from "../../../ui/layers/toast";
import { chosenBrands } from "./people";
import type { Polished } from "./state";
import { bulkDraft, replaceMailText } from "./text";

/** Examples of whom it is for: hundreds would leave the assistant no room for the text. */
const NAMED = 20;

function promptFor(body: string): string {
  const brands = chosenBrands().map(({ brand }) => brand);
  return [
    '한국 콘텐츠 제작사 "KOVARIN"의 메일 초안이다. 자연스럽고 신뢰감 있게, 과장 없이 다듬어라. {{brand}}는 유지.',
    `대상 예시: ${brands.slice(0, NAMED).join(", ") || "일반"}`,
    "초안:",
    body,
    'JSON만: {"subject":"제목","body":"본문"}',
  ].join("\n");
}

function wordsIn(answer: string): Polished {
  const { subject, body } = aiJSON(answer) as { subject?: unknown; body?: unknown };
  if (typeof subject !== "string" || typeof body !== "string" || !body.trim()) throw new Error("no text");
  return { subject, body };
}

async function polish(): Promise<void> {
  const { body } = bulkDraft();
  if (S.mailPolished === "asked") return;
  if (!body.trim()) return toast("먼저 템플릿을 고르거나 본문을 입력해 주세요");
  S.mailPolished = "asked";
  render();
  const polished = await askAI(promptFor(body))
    .then(wordsIn)
    .catch((error): Polished => {
      console.warn("[문안 다듬기]", error);
      return "failed";
    });
  // Another mail may have been begun meanwhile.
  if (S.mailPolished !== "asked") return;
  S.mailPolished = polished;
  render();
  $("#m-polished")?.scrollIntoView({ block: "center", behavior: "smooth" });
}

export const polishButton = (): Markup => {
  const isAsked = S.mailPolished === "asked";
  return html`<button type="button" class="btn quiet" id="m-polish" data-a="polish"${isAsked && html` disabled aria-busy="true"`}>${icon("sparkles", "s")}${isAsked ? "다듬는 중" : "AI 문안 다듬기"}</button>`;
};

/** What the assistant proposes, to be read before it takes the place of anything. */
export function polishedPart(): Markup | false {
  const { mailPolished } = S;
  if (!mailPolished || mailPolished === "asked") return false;
  if (mailPolished === "failed")
    return html`<section class="part" id="m-polished" role="status"><p class="tip warn">AI 응답에 실패했어요.</p></section>`;
  const { subject, body } = mailPolished;
  return html`<section class="part" id="m-polished" role="status"><span class="tag a">${icon("sparkles", "s")} AI 제안 · 검수 후 사용</span>
    <div class="lbl below">제목</div><p>${subject}</p><div class="lbl below">본문</div><div class="lines">${body}</div>
    <button type="button" class="btn below" id="m-polish-take" data-a="polish-take">이 문안으로 교체</button></section>`;
}

export const polishActions: Actions = {
  polish: () => void polish(),
  "polish-take"() {
    const { mailPolished } = S;
    if (typeof mailPolished !== "object") return;
    replaceMailText({ ...bulkDraft(), ...mailPolished });
    S.mailPolished = undefined;
    render();
    toast("교체했습니다");
  },
};
