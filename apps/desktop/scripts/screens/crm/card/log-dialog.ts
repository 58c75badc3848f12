import type { Activity } from "../../../../../../contracts";
import { $ } from "../../../base/dom";
import { html } from "../../../base/html";
import { 조사 } from "../../../base/korean";
import { findOrTell } from "../../../core/records/missing";
import { changeAll } from "../../../core/records/save";
import { newAct } from "../../../domain/acts";
import { afterTalk } from "../../../domain/brands/brands";
import { onSubmit } from "../../../ui/fields/form";
import { confetti } from "../../../ui/layers/confetti";
import { closeButton, isShown, openModal } from "../../../ui/layers/sheet";
import { toast } from "../../../ui/layers/toast";
import { backToCard } from "./back";
import { brandText } from "./changes";

/** What can be written down of an advertiser: the button, the question, and how the log calls it. */
export const LOGS = {
  call: { label: "통화", asks: "통화 내용", title: "유선 통화" },
  sms: { label: "문자", asks: "문자 내용", title: "문자" },
  meet: { label: "미팅", asks: "미팅 내용", title: "미팅" },
  memo: { label: "메모", asks: "메모", title: "메모" },
} as const satisfies Partial<Record<Activity["type"], object>>;
export type LogKind = keyof typeof LOGS;

/** A note about somebody is no word with them. */
const save = (id: string, kind: LogKind, desc: string) =>
  changeAll((step) => {
    step.add("acts", newAct(kind, { crm: id, title: LOGS[kind].title, desc }));
    if (kind !== "memo") step.conclude("crm", id, afterTalk);
  });

/** Writes a call, a text message, a meeting or a note down, in place of the card. */
export function openLog(id: string, kind: LogKind): void {
  const brand = findOrTell("crm", id);
  if (!brand) return;
  const { asks } = LOGS[kind];
  const sheet = openModal(html`<form><h2 class="mdl-t">${asks} 기록 · ${brand.brand}</h2>
    <p class="mdl-s">저장하면 타임라인과 최근 접촉일에 자동 반영됩니다</p>
    <textarea class="field area" name="note" data-focus aria-label="${asks}" placeholder="${조사(asks, "을")} 남겨주세요"></textarea>
    <div class="mdl-f">${closeButton("취소")}<button class="btn pri">기록</button></div></form>`);
  onSubmit(sheet, async (field) => {
    const note = field("note");
    if (!note) return toast("내용을 입력해 주세요");
    if (!findOrTell("crm", id)) return;
    const outcome = await save(id, kind, note);
    if (outcome !== "refused") {
      if (isShown(sheet)) confetti($(".pri", sheet)?.getBoundingClientRect(), 10);
      backToCard(sheet, id);
    }
    toast(brandText(outcome, "기록했습니다", "서버가 받지 않아 기록하지 못했어요"));
  });
}
