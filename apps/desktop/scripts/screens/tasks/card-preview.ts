import { $ } from "../../base/dom";
import { html } from "../../base/html";
import { staffOf } from "../../core/people";
import { S } from "../../core/store";
import type { RequestCard } from "../../domain/tasks/request-card";

declare module "../../core/hooks" {
  interface Hooks {
    previewCard: (card: RequestCard) => void;
  }
}

/** On the development page the card of a request is shown instead of missed. */
export function previewCard({ kind, title, rows, note, channel }: RequestCard): void {
  if (!$("#devbadge")) return;
  $("#chat-card")?.remove();
  const box = document.createElement("aside");
  box.id = "chat-card";
  box.className = "chat-card";
  box.innerHTML =
    html`<div class="pop-h">슬랙으로 나갈 카드<button type="button" class="ib sm right" aria-label="닫기">✕</button></div>
    <b>${title}</b><p class="note">${kind} · ${staffOf(S.me).name}님이 공유</p>
    <p>${rows.map(({ k, v }) => `${k} ${v}`).join(" · ")}</p>${note && html`<p class="note lines">${note}</p>`}
    <div class="row"><span class="tag">내 업무로 담기</span><span class="tag">일정으로 담기</span></div>
    <p class="cap">#업무요청-및-업무공유 · ${channel}</p>`.text;
  $("button", box)?.addEventListener("click", () => box.remove());
  document.body.append(box);
}
