import type { TaskRequest } from "../../../../../contracts";
import { $ } from "../../base/dom";
import { html } from "../../base/html";
import { staffOf } from "../../core/people";
import { server } from "../../core/server";
import { REQUEST_CHANNEL } from "../../core/settings";
import { find, S } from "../../core/store";
import { PRIO } from "../../domain/work";

type Step = "new" | "ok" | "no";
const HEADING: Record<Step, string> = {
  new: "업무 요청",
  ok: "업무 요청 · 수락",
  no: "업무 요청 · 거절",
};

function cardOf(request: TaskRequest, step: Step) {
  const { by, to, text, due, prio, proj, memo, reject } = request;
  const [asker, asked] = [staffOf(by).name, staffOf(to).name];
  const project = find("projects", proj);
  const rows = [
    { k: "보낸 사람", v: asker },
    { k: "받는 사람", v: asked },
    { k: "언제까지", v: due ? `${due} 까지` : "기한 없음" },
    prio !== "normal" && { k: "긴급도", v: PRIO[prio].label },
    project && { k: "프로젝트", v: project.title },
    step !== "new" && { k: "상태", v: `${asked}님이 ${step === "ok" ? "수락" : "거절"}했어요` },
  ].filter((row) => !!row);
  const note = step === "no" ? reject : memo;
  const mentioned = step === "new" ? to : by;
  return {
    channel: REQUEST_CHANNEL,
    kind: HEADING[step],
    title: text,
    rows,
    ...(note && { note }),
    mentionStaffIds: mentioned ? [mentioned] : [],
  };
}

/** On the development page the card is shown instead of missed. */
function preview({ kind, title, rows, note, channel }: ReturnType<typeof cardOf>): void {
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

/** Tells the company chat of a request or its answer, where the installation names a channel for it. */
export async function tellChat(request: TaskRequest, step: Step): Promise<void> {
  const card = cardOf(request, step);
  preview(card);
  if (!REQUEST_CHANNEL) return;
  try {
    await server.client?.slackShareCard?.(card);
  } catch (error) {
    console.warn("[업무요청]", error instanceof Error ? error.message : error);
  }
}
