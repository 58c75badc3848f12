import { html } from "../../base/html";
import { server } from "../../core/server";
import { toast } from "../../ui/layers/toast";
import { waitNote } from "../../ui/lists/empty";
import { slkEmpty, slkPaint } from "./frame";
import { reload } from "./load";
import { slkPrepUrl, takeUrl } from "./notice";
import { slkStatus } from "./requests";
import { forgetAnswers, slkRememberConnected } from "./state";

const WATCH_MS = 1_200;
let watch: ReturnType<typeof setInterval> | undefined;
const stopWatching = (): void => clearInterval(watch);

/** The page on which the person allows the connection, in a window of its own where there can be one. */
function openAllowPage(url: string): void {
  const popup = window.open(url, "slack-connect", "popup,width=620,height=740");
  if (!popup || popup.closed) {
    const ways = html`<a class="btn pri" href="${url}" target="_blank" rel="noopener">슬랙 연결 창 열기</a><button type="button" class="btn" data-a="connected">다 했어요</button>`;
    slkPaint(slkEmpty("🔗", "팝업이 차단됐어요", html`아래를 눌러 슬랙에서 <b>허용</b>해 주세요.`, ways));
    return;
  }
  // A page from outside has no business with this one.
  popup.opener = null;
  const text = html`새로 뜬 창에서 <b>허용</b>을 눌러주세요.<br>다 하셨으면 아래를 눌러 주세요.`;
  slkPaint(slkEmpty("⏳", "연결 창을 열었어요", text, ["연결 다 했어요", "connected"]));
  stopWatching();
  watch = setInterval(() => popup.closed && void slkAfterConnect(), WATCH_MS);
}

export async function slkConnect(): Promise<void> {
  const ready = takeUrl();
  if (ready) {
    openAllowPage(ready);
    void slkPrepUrl();
    return;
  }
  slkPaint(waitNote("연결 준비 중"));
  await slkPrepUrl();
  const url = takeUrl();
  if (url) return openAllowPage(url);
  toast("연결 주소를 만들지 못했어요");
  const text = "서버가 대답하지 않았어요. 잠시 뒤 다시 눌러 주세요.";
  slkPaint(slkEmpty("⚠️", "연결 주소를 받지 못했어요", text, ["다시 시도", "connect"]));
}

export async function slkAfterConnect(): Promise<void> {
  stopWatching();
  const { connected, missing = [] } = await slkStatus(true);
  if (!connected) return toast("아직 연결이 확인되지 않아요");
  toast(missing.length ? "권한이 아직 부족해요 — 다시 연결해 주세요" : "슬랙이 연결됐어요");
  await reload();
}

/** What a connection may do is settled when it is made: one that lacks something is made anew. */
export async function slkRelink(): Promise<void> {
  await server.client?.slackDisconnect?.().catch(() => {});
  forgetAnswers();
  slkRememberConnected(false);
  await slkConnect();
}
