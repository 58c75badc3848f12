import { pxQuick } from "./briefing";
import { DEV_COMMAND, inShell, type Question, tenantChat } from "./connection";
import { pxContext, pxSystem } from "./prompt";
import { pxEnsureReady } from "./readiness";
import { PX } from "./state";

async function ask(question: Question): Promise<string> {
  try {
    return await tenantChat(question);
  } catch (error) {
    // What has failed once may be gone for good: the next question looks first.
    PX.alive = null;
    throw error;
  }
}

/** Answers with what the company's data says. */
export async function pxAsk(text: string): Promise<string> {
  const quick = pxQuick(text);
  if (quick) return quick;
  if (!(await pxEnsureReady()))
    return inShell()
      ? "설치본의 픽셈 테넌트는 연결됐지만 로컬 모델이 아직 준비되지 않았어요."
      : `두뇌가 꺼져 있어요.\n터미널에서 아래를 실행해 주세요.\n\n  ${DEV_COMMAND}`;
  const answer = await ask({ text, system: pxSystem(), context: pxContext(text) });
  return answer || "(답이 비어 있어요)";
}

/** Answers from nothing but the question and its rules. */
export async function pxRaw(text: string, system = ""): Promise<string> {
  if (!(await pxEnsureReady()))
    throw new Error(
      inShell()
        ? "설치본의 픽셈 로컬 모델이 아직 준비되지 않았어요"
        : `두뇌가 꺼져 있어요 — 터미널에서 ${DEV_COMMAND} 를 실행해 주세요`,
    );
  return ask({ text, system });
}
