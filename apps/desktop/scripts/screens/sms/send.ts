import { SMS_NAME_MAX, smsCost, smsFill } from "../../../../../contracts/sms-policy";
import type { SmsBatch } from "../../../backend/commands-sending";
import { $ } from "../../base/dom";
import { dotted, firstOf } from "../../base/korean";
import { nf } from "../../base/numbers";
import { isRunning, once } from "../../core/once";
import { reasonOf } from "../../core/reason";
import type { Outcome } from "../../core/records/save";
import { render } from "../../core/render";
import { server } from "../../core/server";
import { find, S } from "../../core/store";
import { isOnHold } from "../../domain/brands/brands";
import { letOut, withNews } from "../../domain/leaving/gate";
import { textOutbox } from "../../domain/sending/outbox";
import { askWhomToSpare } from "../../domain/sending/spare";
import { nameInText, picked, reach, type Target, unpick } from "../../domain/sending/text-recipients";
import { askForBatches } from "../../pieces/batches";
import { askOk, type Change } from "../../ui/layers/ask";
import { busy } from "../../ui/layers/busy";
import { confetti } from "../../ui/layers/confetti";
import { toast } from "../../ui/layers/toast";
import { SMS_KIND, sourceShown, textTemplate } from "./state";
import { type Message, noteTaken } from "./taken";

const SENDING = "text messages";

/** Until the server has the whole list, whatever is drawn meanwhile. */
export const isTextSending = (): boolean => isRunning(SENDING);

function batchOf(targets: readonly Target[], message: Message): SmsBatch {
  const names = targets.map(({ name }) => name);
  const items = targets.map((one) => ({ phone: one.phone, name: nameInText(one).slice(0, SMS_NAME_MAX) }));
  return { name: firstOf(names, "곳", 1).slice(0, SMS_NAME_MAX), ...message, items };
}

interface Sum {
  queued: number;
  skipped: number;
  logged: number;
  outcomes: Promise<Outcome>[];
}

/** Hands the list to the server, slice by slice. Nothing comes back when not all of it was taken. */
async function sendAll(targets: readonly Target[], message: Message): Promise<Sum | undefined> {
  const everybody = targets.length;
  // Also those who cannot be written to: once all is sent, the next message begins with nobody.
  const chosen = (["crm", "inf"] as const).flatMap((kind) => [...picked()[kind]].map((id) => ({ id, kind })));
  const sum: Sum = { queued: 0, skipped: 0, logged: 0, outcomes: [] };
  let taken = 0;

  busy.on("문자 접수 중", "명단을 서버 장부에 적고 있어요");
  render();
  try {
    await textOutbox.send({
      people: targets,
      batch: batchOf(targets, message),
      taken(those, { queued = 0, skipped = 0 }) {
        // The server counts those who want no messages and does not name them: only where it is everybody, nobody got one.
        const { logged, outcome } = noteTaken(those, message, skipped < those.length);
        taken += those.length;
        sum.queued += queued;
        sum.skipped += skipped;
        sum.logged += logged;
        sum.outcomes.push(outcome);
      },
      step: (end, start) => busy.step(`접수 중… (${end}/${everybody})`, start, everybody),
    });
    unpick(chosen);
    return sum;
  } catch (error) {
    console.error("[문자 접수]", error);
    const part = taken ? `${taken}곳은 접수했고 ${everybody - taken}곳은 ` : "";
    toast(`${part}보내지 못했어요 — ${reasonOf(error)}`);
    return undefined;
  } finally {
    busy.off();
  }
}

async function tell({ queued, skipped, logged, outcomes }: Sum, news: readonly string[]): Promise<void> {
  if (!skipped) return toast(withNews(`${queued}건 접수 완료 — 서버가 알아서 보내요`, news));
  const isLogged = (await Promise.all(outcomes)).every((outcome) => outcome === "taken");
  const inLog = logged && isLogged ? ` · 고객관리 ${logged}곳 기록` : "";
  toast(withNews(`${queued}건 접수 · 수신거부 ${skipped}곳 제외${inLog}`, news));
}

/** What the messages cost as they leave: a long name can make one of them a long one. */
function costLine(targets: readonly Target[], message: Message): string {
  const { items, text, ad } = batchOf(targets, message);
  const each = items.map((one) => smsCost(smsFill(text, one), ad, 1));
  const total = each.reduce((sum, one) => sum + one.total, 0);
  const long = each.filter(({ kind }) => kind === "lms").length;
  const isMixed = long > 0 && long < each.length;
  return dotted(
    `예상 비용 ${nf(total)}원`,
    SMS_KIND[long && !isMixed ? "lms" : "sms"],
    isMixed && `이름이 들어가면 ${nf(long)}건은 ${SMS_KIND.lms}`,
    ad && "광고성",
  );
}

function question(
  targets: readonly Target[],
  message: Message,
  changes: readonly Change[],
): Promise<boolean> {
  const lines = [
    costLine(targets, message),
    S.smsHealth?.live && "실제로 나갑니다 — 보낸 문자는 되돌릴 수 없어요",
    "수신거부한 번호는 서버가 자동으로 제외해요",
    "접수 후에는 탭을 닫아도 계속 발송됩니다",
  ];
  return askOk(`${nf(targets.length)}곳에 문자를 보낼까요?`, {
    desc: lines.filter(Boolean).join("\n"),
    changes,
    ok: "접수하기",
  });
}

function targetsNow(spared: readonly Target[]): readonly Target[] | undefined {
  const unwanted = new Set(spared.map(({ id }) => id));
  const targets = reach().targets.filter(({ id }) => !unwanted.has(id));
  if (targets.length) return targets;
  toast("그 사이 문자를 받을 수 있는 곳이 없어졌어요");
  return undefined;
}

/** Who on the list gets no message after all; nothing when it is not to be sent. */
function whoStaysOut(): Promise<readonly Target[] | undefined> {
  const { rows, targets } = reach();
  const held = rows.crm.filter(({ id }) => {
    const brand = find("crm", id);
    return !!brand && isOnHold(brand);
  });
  // A number that somebody has typed may be theirs, too.
  const numbers = new Map(held.map(({ phone, name }) => [phone, name]));
  const ids = new Set(held.map(({ id }) => id));
  const isHeld = ({ kind, id, phone }: Target): boolean =>
    kind === "direct" ? numbers.has(phone) : ids.has(id);
  // Whoever picks one alone knows whom they write to.
  const onHold = targets.length > 1 ? targets.filter(isHeld) : [];
  return askWhomToSpare(targets, { onHold }, ({ kind, phone, name }) =>
    kind === "direct" ? dotted(numbers.get(phone), name) : name,
  );
}

async function askAndSend(): Promise<void> {
  const { targets } = reach();
  if (!targets.length || isTextSending()) return;
  if (!server.client?.enqueueSmsBatch) return toast("문자 발송이 아직 연결되지 않았어요");
  const message = { text: textTemplate(), ad: !!S.smsAd };
  try {
    if (!(await textOutbox.settle(batchOf(targets, message))) && !reach().targets.length) return;
    let spared: readonly Target[] = [];
    const passed = await letOut<readonly Target[]>({
      concerns: () => ({ crm: [...picked().crm], influencers: [...picked().inf] }),
      make: () => targetsNow(spared),
      pieces: (those) => those.map(({ id, name, phone }) => ({ id, name, to: phone })),
      async spare() {
        const unwanted = await whoStaysOut();
        spared = unwanted ?? [];
        return unwanted?.map(({ id }) => id);
      },
      ask: (those, changes) => question(those, message, changes),
    });
    if (!passed) return;
    unpick(spared);
    // Colleagues may have changed the list while the question stood there. If it is another one than the list
    // that broke off, those who have that message already leave it, and the person is asked anew.
    if (await textOutbox.settle(batchOf(passed.made, message)))
      await sendTo(passed.made, message, passed.news);
    else await askAndSend();
  } catch (error) {
    toast(`보내지 못했어요 — ${reasonOf(error)}`);
  }
}

async function sendTo(targets: readonly Target[], message: Message, news: readonly string[]): Promise<void> {
  const sum = await once(SENDING, () => sendAll(targets, message));
  askForBatches("sms");
  render();
  if (!sum) return;
  S.smsSent = message.text;
  // With nobody left to send to, the button is out of reach: the next message begins with whom it is for.
  if (document.activeElement === document.body)
    $(`#sms-source-${sourceShown()}`)?.focus({ preventScroll: true });
  confetti($("#sms-send")?.getBoundingClientRect(), 22, 115);
  setTimeout(() => $("#sms-board")?.scrollIntoView({ behavior: "smooth", block: "center" }), 300);
  // Not waited for: the next message may be on its way by then.
  void tell(sum, news);
}

/** Sends what the question spoke of. A button pressed twice asks once: two answers would be two sends. */
export const doSend = (): Promise<void> => once("question about text messages", askAndSend);
