import type { TaskRequest } from "../../../../../contracts";
import { messageOf } from "../../base/errors";
import { hooks } from "../../core/hooks";
import { staffOf } from "../../core/people";
import { untilDone } from "../../core/records/save";
import { server } from "../../core/server";
import { REQUEST_CHANNEL } from "../../core/settings";
import { find } from "../../core/store";
import { PRIO } from "./work";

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
export type RequestCard = ReturnType<typeof cardOf>;

/** Tells the company chat of a request or its answer, where the installation names a channel for it. */
export async function tellChat(request: TaskRequest, step: Step): Promise<void> {
  const card = cardOf(request, step);
  hooks.previewCard?.(card);
  if (!REQUEST_CHANNEL) return;
  try {
    await untilDone(Promise.resolve(server.client?.slackShareCard?.(card)));
  } catch (error) {
    console.warn("[업무요청]", messageOf(error));
  }
}
