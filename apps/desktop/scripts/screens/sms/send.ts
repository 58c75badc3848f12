import { SMS_NAME_MAX, smsCost, smsFill } from "../../../../../contracts/sms-policy";
import { type BackendError, serverSaid } from "../../../backend/errors";
import { $ } from "../../base/dom";
import { nf } from "../../base/numbers";
import { render } from "../../core/render";
import { changeAll, type Outcome } from "../../core/save";
import { server } from "../../core/server";
import { find, S } from "../../core/store";
import { newAct } from "../../domain/acts";
import { isRunning, once } from "../../domain/sending/once";
import { sendInSlices, type Taken } from "../../domain/sending/slices";
import { letGo, picked, reach, type Target } from "../../domain/sending/text-recipients";
import { askOk } from "../../ui/ask";
import { busy } from "../../ui/busy";
import { confetti } from "../../ui/confetti";
import { toast } from "../../ui/toast";
import { KIND, template } from "./state";

const SENDING = "text messages";

/** Until the server has the whole list, whatever is drawn meanwhile. */
export const isSending = (): boolean => isRunning(SENDING);

interface Message {
  text: string;
  ad: boolean;
}

const LOGGED_SIGNS = 120;

/** One step and one draw, however many advertisers there are. */
function log(
  targets: readonly Target[],
  { text, ad }: Message,
): { count: number; outcome: Promise<Outcome> } {
  const acts = targets.flatMap((target) => {
    if (!find("crm", target.crmId)) return [];
    const said = Array.from(smsFill(text, target)).slice(0, LOGGED_SIGNS).join("");
    return newAct("sms", { crm: target.crmId, title: "문자 발송", desc: said + (ad ? " · 광고성" : "") });
  });
  return { count: acts.length, outcome: changeAll((step) => step.add("acts", acts)) };
}

/** Pauses before a slice that got no answer is sent again. It keeps its key, so nobody gets it twice. */
const AGAIN_MS = [1000, 3000];

async function untilHeard<T>(send: () => Promise<T>): Promise<T> {
  for (const pause of AGAIN_MS)
    try {
      return await send();
    } catch (error) {
      if (serverSaid(error as BackendError)) throw error;
      await new Promise((done) => setTimeout(done, pause));
    }
  return send();
}

const REASON_SIGNS = 70;
const reasonOf = (error: unknown): string =>
  (error instanceof Error && error.message.slice(0, REASON_SIGNS)) || "서버가 응답하지 않았어요";

/** Hands the list to the server. Whoever it has taken is logged and no longer chosen. */
async function handOver(targets: readonly Target[], message: Message): Promise<void> {
  const { client } = server;
  const { me } = S;
  const everybody = targets.length;
  const chosen = [
    ...[...picked().crm].map((id) => ({ id, kind: "crm" as const })),
    ...[...picked().inf].map((id) => ({ id, kind: "inf" as const })),
  ];
  const first = targets[0]?.name ?? "";
  const name = everybody > 1 ? `${first} 외 ${everybody - 1}곳` : first;
  const items = targets.map((target) => ({ phone: target.phone, name: target.name.slice(0, SMS_NAME_MAX) }));
  const sum = { queued: 0, skipped: 0, logged: 0, taken: 0 };
  const outcomes: Promise<Outcome>[] = [];
  let slice: readonly Target[] = [];

  const note = (answer: Taken | undefined): void => {
    sum.queued += answer?.queued ?? 0;
    sum.skipped += answer?.skipped ?? 0;
    sum.taken += slice.length;
    if (S.me !== me) return;
    letGo(slice);
    const { count, outcome } = log(slice, message);
    sum.logged += count;
    outcomes.push(outcome);
  };

  busy.on("문자 접수 중", "명단을 서버 장부에 적고 있어요");
  render();
  try {
    await sendInSlices(
      { name: name.slice(0, SMS_NAME_MAX), ...message, items },
      async (part, key) => {
        const answer = await untilHeard(async () => client?.enqueueSmsBatch?.(part, key));
        note(answer);
        return answer ?? {};
      },
      (end, start) => {
        slice = targets.slice(start, end);
        busy.step(`접수 중… (${end}/${everybody})`, start, everybody);
      },
    );
  } catch (error) {
    busy.off();
    // Somebody else sits here now.
    if (S.me !== me) return;
    console.error("[문자 접수]", error);
    const before = sum.taken ? `${sum.taken}곳은 접수했고 ${everybody - sum.taken}곳은 ` : "";
    toast(`${before}보내지 못했어요 — ${reasonOf(error)}`);
    return;
  }
  // Also those who had been chosen and could not be written to.
  letGo(chosen);
  busy.off();
  confetti($("#sms-send")?.getBoundingClientRect(), 22, 115);
  const isLogged = (await Promise.all(outcomes)).every((outcome) => outcome === "taken");
  const { queued, skipped, logged } = sum;
  toast(
    skipped
      ? `${queued}건 접수 · 수신거부 ${skipped}곳 제외${logged && isLogged ? ` · 고객관리 ${logged}곳 기록` : ""}`
      : `${queued}건 접수 완료 — 서버가 알아서 보내요`,
  );
}

function question(count: number, { text, ad }: Message): Promise<boolean> {
  const { kind, total } = smsCost(text, ad, count);
  const lines = [
    `예상 비용 ${nf(total)}원 · ${KIND[kind]}${ad ? " · 광고성" : ""}`,
    S.smsHealth?.live && "실제로 나갑니다 — 보낸 문자는 되돌릴 수 없어요",
    "수신거부한 번호는 서버가 자동으로 제외해요",
    "접수 후에는 탭을 닫아도 계속 발송됩니다",
  ];
  return askOk(`${count}곳에 문자를 보낼까요?`, { desc: lines.filter(Boolean).join("\n"), ok: "접수하기" });
}

/** Sends what the question spoke of. */
async function askAndSend(): Promise<void> {
  const { targets } = reach();
  if (!targets.length || isSending()) return;
  if (!server.client?.enqueueSmsBatch) return toast("문자 발송이 아직 연결되지 않았어요");
  const message = { text: template(), ad: !!S.smsAd };
  if (!(await question(targets.length, message))) return;
  await once(SENDING, () => handOver(targets, message));
  render();
  setTimeout(() => $("#sms-board")?.scrollIntoView({ behavior: "smooth", block: "center" }), 300);
}

/** A button pressed twice asks once: two answers would be two sends. */
export const doSend = (): Promise<void> => once("question about text messages", askAndSend);
