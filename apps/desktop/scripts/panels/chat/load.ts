import { clock } from "../../base/dates";
import { messageOf } from "../../base/errors";
import { html } from "../../base/html";
import { onComingBack } from "../../core/coming-back";
import { server } from "../../core/server";
import { icon } from "../../ui/drawing/icons";
import { toast } from "../../ui/layers/toast";
import { waitNote } from "../../ui/lists/empty";
import { slkFetch } from "./fetch";
import { slkEmpty, slkPaint, slkPaintChans } from "./frame";
import { slkRender } from "./messages";
import { slkNotice, slkPrepUrl } from "./notice";
import { askChannels, isTooLate, isUnconnected, type Standing, serverWords, slkStatus } from "./requests";
import {
  channelOf,
  forgetAnswers,
  holdsText,
  lastChannel,
  placeNow,
  SLK,
  slkRememberConnected,
  slkWasConnected,
  whileWanted,
} from "./state";

/** For how long the list of channels is used without asking for it again. */
const SLK_CH_TTL = 600_000;
/** A load that hangs holds up the next one no longer than this. */
const STALE_MS = 15_000;

const AGAIN = ["다시 확인", "load"] as const;
const RETRY = ["다시 시도", "reload"] as const;
const small = (text: string) => html`<div class="note">${text}</div>`;

function offerConnection(): void {
  void slkPrepUrl();
  const text = html`연결하면 <b>내가 속한 채널</b>의 대화를<br>여기서 바로 볼 수 있어요.${small("내가 초대되지 않은 채널은 보이지 않아요.")}`;
  slkPaint(
    slkEmpty(icon("messages-square", "l"), "내 슬랙을 연결해 주세요", text, ["슬랙 연결하기", "connect"]),
  );
}

function tellStanding({ off, failed }: Standing): void {
  if (off)
    slkPaint(slkEmpty("🔌", "서버에 연결되는 중이에요", "구글 로그인이 끝나면 바로 쓸 수 있어요.", AGAIN));
  else if (failed) {
    const text = html`잠시 뒤 다시 눌러 주세요.${small("회선이 느리거나 서버가 깨어나는 중일 수 있어요.")}`;
    slkPaint(slkEmpty("⚠️", "슬랙 상태를 확인하지 못했어요", text, AGAIN));
  } else offerConnection();
}

/** What to say where messages should stand. The channels stay within reach, if there are any. */
export function tellFailure(error: unknown): void {
  console.warn("[슬랙]", messageOf(error));
  if (isUnconnected(error)) {
    slkRememberConnected(false);
    forgetAnswers();
    offerConnection();
    return;
  }
  const chans = SLK.chans.length > 0;
  if (SLK.msgCache.has(placeNow())) {
    // What was shown before is better than nothing.
    slkRender();
    toast(isTooLate(error) ? "응답이 너무 늦어요" : "불러오지 못했어요");
  } else if (isTooLate(error)) {
    const text = html`슬랙 서버 대답을 20초 기다렸는데 오지 않았어요.${small("잠시 뒤 다시 눌러 주세요.")}`;
    slkPaint(slkEmpty("🐢", "응답이 너무 늦어요", text, RETRY), { chans });
  } else
    slkPaint(slkEmpty("⚠️", "불러오지 못했어요", serverWords(error) || "잠시 후 다시 시도해 주세요.", RETRY), {
      chans,
    });
}

/** The load under way, and since when. */
let current: { since: number } | undefined;

/** Shows at once what is known, and asks for the rest side by side: the server may take seconds to wake up. */
export async function slkLoad(force = false): Promise<void> {
  const since = clock();
  if (current && since - current.since < STALE_MS) return;
  const mine = { since };
  current = mine;
  const isMine = (): boolean => current === mine;
  try {
    await whileWanted(load(force, isMine), isMine);
  } catch (error) {
    tellFailure(error);
  }
  current = undefined;
}

// What was said meanwhile comes at once where the panel is open. Until then the old stands there.
onComingBack(() => {
  current = undefined;
  SLK.chanAt = 0;
  SLK.members.clear();
  for (const known of SLK.msgCache.values()) known.t = 0;
  if (SLK.on) void slkLoad();
});

/** Gives up a load that hangs, and whatever is known. */
export function reload(): Promise<void> {
  current = undefined;
  forgetAnswers();
  return slkLoad(true);
}

async function load(force: boolean, isWanted: () => boolean): Promise<void> {
  const heed = <T>(answer: Promise<T>): Promise<T> => whileWanted(answer, isWanted);
  const wasConnected = slkWasConnected();
  const isStale = force || !SLK.chans.length || clock() - SLK.chanAt > SLK_CH_TTL;
  if (!SLK.chans.length)
    slkPaint(waitNote(wasConnected ? "대화를 불러오는 중" : "슬랙을 여는 중"), { chans: wasConnected });
  else {
    slkPaintChans();
    if (SLK.msgCache.has(placeNow())) slkRender();
  }

  const early =
    isStale && !force && wasConnected && server.client?.connected
      ? askChannels().catch(() => undefined)
      : undefined;
  const status = await heed(slkStatus(force));
  if (!status.connected) return tellStanding(status);

  SLK.cur ||= lastChannel();
  if (!isStale) {
    slkPaintChans();
    slkNotice(status);
    return heed(slkFetch(force));
  }
  const messages = SLK.cur ? slkFetch(force) : undefined;
  // Fails in silence for now. Whether that matters is known once the channels are there.
  messages?.catch(() => {});
  if (!messages) slkPaint(waitNote("채널을 불러오는 중"));
  const chans = (await heed(early ?? askChannels())) ?? (await heed(askChannels()));
  Object.assign(SLK, { chans, chanAt: clock() });
  const [first] = chans;
  if (!first) {
    slkPaint(slkEmpty("📭", "참여 중인 채널이 없어요", "슬랙에서 채널에 들어간 뒤 다시 열어주세요."));
    return;
  }
  // Whoever is writing stays, also where the channel is gone: the rest of their sentence would go to another one.
  const isWriting = SLK.msgCache.has(placeNow()) && holdsText(placeNow());
  const stays = !!channelOf(SLK.cur) || isWriting;
  if (!stays) Object.assign(SLK, { cur: first.id, thread: "" });
  slkPaintChans();
  slkNotice(status);
  await heed(stays && messages ? messages : slkFetch(force));
}
