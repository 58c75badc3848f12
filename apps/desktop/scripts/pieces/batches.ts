import type { BatchStatus } from "../../backend/commands-sending";
import { dayOf, today } from "../base/dates";
import { html, type Markup, nothing } from "../base/html";
import { server } from "../core/server";
import { mailBatches } from "../domain/sending/never-left";
import { redraw } from "../ui/drawing/redraw";
import { wireActions } from "../ui/hand/actions";
import { askOk } from "../ui/layers/ask";
import { toast } from "../ui/layers/toast";

export type BatchKind = "mail" | "sms";
type Batch = BatchStatus["batches"][number];

/** How often the board asks while a batch is under way. */
const AGAIN_MS = 30_000;
/** Screens are drawn at every change anywhere: the server is not asked each time. */
const LEAST_MS = 2000;

const WORDS = {
  mail: {
    name: "대량발송",
    title: "대량발송 진행",
    unit: "통",
    each: "명",
    sent: "이미 나간 메일은 되돌릴 수 없어요",
  },
  sms: {
    name: "문자 발송",
    title: "문자 발송 진행",
    unit: "건",
    each: "건",
    sent: "이미 나간 문자는 되돌릴 수 없어요",
  },
} as const;

const STATE: Record<Batch["status"], Markup> = {
  active: html`<span class="tag a">보내는 중</span>`,
  done: html`<span class="tag ok">완료</span>`,
  cancelled: html`<span class="tag">중지됨</span>`,
};

const handled = ({ sent, failed, skipped }: Batch): number => sent + failed + skipped;

/** How long the rest of a batch takes, at the server's pace. */
function timeLeft(batch: Batch, day: Partial<BatchStatus["today"]>): string {
  if (batch.status !== "active") return "";
  if (day.limit !== undefined && day.sent !== undefined && day.sent >= day.limit)
    return " · 내일 이어서 보내요";
  const minutes = Math.ceil((batch.total - handled(batch)) / (day.perMinute || 5));
  if (minutes > 60) return ` · 약 ${Math.ceil(minutes / 60)}시간 남음`;
  return minutes > 0 ? ` · 약 ${minutes}분 남음` : "";
}

function row(kind: BatchKind, batch: Batch, day: Partial<BatchStatus["today"]>): Markup {
  const { name, each } = WORDS[kind];
  const { total, sent, skipped, failed } = batch;
  const percent = total ? Math.round((handled(batch) / total) * 100) : 0;
  return html`<li class="line" data-id="${batch.id}"><div class="grow col">
    <div class="row"><b class="one">${batch.name || name}</b>${STATE[batch.status]}${
      batch.status === "active" &&
      html`<button type="button" class="btn quiet sm right" data-a="stop">중지</button>`
    }</div>
    <div class="row"><span class="meter"><span class="meter-f" style="width:${percent}%${batch.status !== "active" && ";--k:var(--line-strong)"}"></span></span></div>
    <div class="note">${sent}/${total}${each} 보냄${skipped > 0 && ` · 수신거부 ${skipped}${each} 제외`}${
      failed > 0 && html` · <b class="t-bad">${failed}${each} 실패</b>`
    }${timeLeft(batch, day)}</div>
  </div></li>`;
}

/** Batches under way, stopped ones, and those that were finished today. Nothing when there is none. */
export function batchBoard(kind: BatchKind, { batches, today: counted }: Partial<BatchStatus>): Markup {
  const shown = (batches ?? []).filter(
    ({ status, doneAt }) => status !== "done" || dayOf(doneAt ?? "") === today(),
  );
  if (!shown.length) return nothing;
  const day: Partial<BatchStatus["today"]> = counted ?? {};
  const { title, unit } = WORDS[kind];
  return html`<section class="card pad col">
    <div class="row"><h3 class="sec-t">${title}</h3><span class="sec-n">${shown.length}</span><span class="note right">오늘 ${
      day.sent ?? 0
    }/${day.limit ?? 500}${unit}${kind === "sms" && ` · 분당 ${day.perMinute ?? 5}건`}</span></div>
    <ul>${shown.map((batch) => row(kind, batch, day))}</ul>
  </section>`;
}

/** What the server said last, and when: a screen that is drawn anew shows it until the next answer. */
const last = new Map<BatchKind, { status: BatchStatus; at: number }>();

/** A batch has just been handed in: the next draw asks for it, however short a time ago the server was asked. */
export function askForBatches(kind: BatchKind): void {
  const known = last.get(kind);
  if (known) known.at = Number.NEGATIVE_INFINITY;
}

/**
 * Keeps the board of mails or text messages on its place: drawn at once, followed while a batch is under way, and let
 * go with the screen.
 */
export function wireBatches(place: HTMLElement | null, kind: BatchKind, signal: AbortSignal): void {
  if (!place) return;
  let again: ReturnType<typeof setTimeout> | undefined;
  signal.addEventListener("abort", () => clearTimeout(again));

  const draw = (status: BatchStatus | undefined) => status && redraw(place, batchBoard(kind, status));
  const follow = async (): Promise<void> => {
    const ask = kind === "mail" ? mailBatches : server.client?.smsBatchStatus;
    // Out of reach, the board stays as it was.
    const status = await ask?.().catch(() => undefined);
    if (!status || signal.aborted) return;
    last.set(kind, { status, at: performance.now() });
    draw(status);
    clearTimeout(again);
    if (status.batches?.some((batch) => batch.status === "active")) again = setTimeout(follow, AGAIN_MS);
  };
  const stop = async (id: string): Promise<void> => {
    if (!(await askOk("남은 발송을 중지할까요?", { desc: WORDS[kind].sent, ok: "중지" }))) return;
    const { client } = server;
    const cancel = kind === "mail" ? client?.cancelMailBatch : client?.cancelSmsBatch;
    if (!cancel) return toast("중지 기능이 아직 연결되지 않았어요");
    try {
      await cancel(id);
      toast("중지했어요");
      await follow();
    } catch {
      toast("중지하지 못했어요");
    }
  };

  const known = last.get(kind);
  draw(known?.status);
  wireActions(place, { stop }, signal);
  const wait = known ? known.at + LEAST_MS - performance.now() : 0;
  if (wait > 0) again = setTimeout(follow, wait);
  else void follow();
}
