import type { Unsent } from "../../../backend/lanes";
import { $, $$ } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { nf } from "../../base/numbers";
import { withButton } from "../../ui/fields/with-button";
import { closeButton, closeModal, isShown, mdl, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { render } from "../render";
import { server } from "../server";
import { session } from "../sign-in/session";
import type { Collection } from "../store";
import { flushUnsent, isMalformed, isSaving, unsent } from "./save";
import { onlookers, sync } from "./sync";

// The dot that tells without words whether the server has everything, and the sheet that explains a red one.

/** Collections as that sheet calls them. */
const COLL_KO: Partial<Record<Collection, string>> = {
  sketches: "스케치",
  org: "조직도",
  staff: "직원",
  tasks: "업무",
  taskreqs: "업무 요청",
  projects: "프로젝트",
  crm: "고객관리",
  files: "자료",
  uploads: "발행 큐",
  mails: "메일 이력",
  templates: "서식",
  acts: "활동 기록",
  notes: "알림",
  presence: "출근",
  channels: "채널",
  rates: "단가",
  proposals: "제안서",
  schedules: "일정",
  leaves: "휴가",
  guides: "가이드",
  influencers: "출연자",
  magazineIssues: "매거진",
  inquiries: "문의",
  campaigns: "진행표",
  contracts: "계약서",
  ctTemplates: "계약 서식",
  scripts: "대본",
};

export const collKo = (collection: string): string => COLL_KO[collection as Collection] ?? collection;

type SyncState = "live" | "busy" | "error";

/** A save that is over sooner never makes the dot blink. */
const BUSY_MS = 400;

let wanted: SyncState = "live";
let pulse: number | undefined;

/** Without a connection nothing else matters. */
function overridden(state: SyncState, label: string): [SyncState, string] {
  if (server.client?.connected) return [state, label];
  return [
    "error",
    unsent().length ? "서버에 못 올린 게 있어요 — 지금 끄면 사라져요" : "서버에 연결되지 않았어요",
  ];
}

function tell(dot: HTMLElement, text: string): void {
  dot.title = text;
  dot.setAttribute("aria-label", text);
}

export function setSyncState(asked: SyncState, given = ""): void {
  const dot = $("#sync-state");
  if (!dot) return;
  const [state, label] = overridden(asked, given);
  const goesOn = state === "busy" && wanted === "busy";
  wanted = state;
  if (state === "busy") {
    tell(dot, label || "동기화 중");
    if (!goesOn) pulse = window.setTimeout(() => dot.classList.add("busy"), BUSY_MS);
    return;
  }
  clearTimeout(pulse);
  dot.classList.remove("busy");
  dot.classList.toggle("error", state === "error");
  const why = session.connErr?.why;
  tell(dot, state === "error" ? `${label}${why ? ` — ${why}` : ""} · 눌러서 자세히` : label || "서버 연결됨");
}

export function syncStateBySent(): void {
  const { length } = unsent();
  if (length) setSyncState("error", `${length}가지가 아직 서버에 안 올라갔어요`);
  else {
    setSyncState("live", "실시간 연결");
    closeUnsentSheet();
  }
}

const pair = (name: string, value: Markup | string): Markup =>
  html`<span class="kv-k">${name}</span><span>${value}</span>`;
const code = (text: string): Markup => html`<span class="mono">${text}</span>`;

const progressOf = (one: Unsent): string =>
  isMalformed(one) ? "고치면 올라가요" : one.tries > 1 ? `${one.tries}번 시도함` : "보내는 중";

function unsentSheet(): void {
  const waiting = unsent();
  // A client stays connected while the computer is off the network.
  const note =
    server.client?.connected && navigator.onLine
      ? html`서버는 열려 있는데 이 자료를 받지 않았어요. 권한이 없거나 형식이 맞지 않는 경우입니다 — 아래 「지금 다시 보내기」를 눌러 보고, 그래도 안 되면 화면을 새로고침하기 전에 알려 주세요.`
      : html`서버에 연결되면 자동으로 올라갑니다. <b>지금 앱을 끄면 이 자료는 사라집니다.</b>`;
  const sheet = openModal(
    html`<h2 class="mdl-t">${waiting.length}가지가 아직 서버에 안 올라갔어요</h2>
      ${
        !waiting.every(isMalformed) &&
        html`<p class="mdl-s">계속 다시 보내는 중입니다. 앱을 켜 두면 연결되는 순간 저절로 올라가요.</p>`
      }
      <div class="kv">${waiting.map((one) =>
        pair(collKo(one.collection), html`${progressOf(one)}${one.why && html` · ${code(one.why)}`}`),
      )}</div>
      <hr class="sep"><p class="note">${note}</p>
      <div class="mdl-f">
        ${closeButton()}
        <button type="button" class="btn pri" data-resend data-focus>지금 다시 보내기</button>
      </div>`,
    true,
  );
  const button = $<HTMLButtonElement>("[data-resend]", sheet);
  button?.addEventListener("click", async () => {
    await withButton(button, flushUnsent, "보내는 중…");
    if (isShown(button) && unsent().length) unsentSheet();
  });
}

/** What waited may also go out by itself while somebody looks on. */
function closeUnsentSheet(): void {
  const button = $("[data-resend]", mdl());
  if (!button || !isShown(button)) return;
  closeModal(button);
  toast("전부 서버에 올렸어요");
}

function offlineSheet(): void {
  const { connErr } = session;
  const sheet = openModal(
    html`<h2 class="mdl-t">서버에 연결되지 않았어요</h2>
      <p class="mdl-s">지금 적는 것은 화면에만 있습니다 — 연결된 뒤에 저장해 주세요.</p>
      <div class="kv">
        ${pair("원인", connErr?.why || "서버 모듈을 불러오지 못했어요")}
        ${connErr?.code && pair("코드", code(connErr.code))}
        ${pair("워크스페이스", server.client?.tenant ?? "—")}
        ${pair("주소", code(location.origin))}
      </div>
      ${
        connErr?.signin &&
        html`<hr class="sep"><p class="note">로그아웃 상태예요. <b>회사 구글 계정</b>으로 다시 로그인하면 바로 연결됩니다.</p>`
      }
      <div class="mdl-f">
        ${closeButton()}
        <button type="button" class="btn" data-reload>새로고침</button>
        ${connErr?.signin && html`<button type="button" class="btn pri" data-reload data-focus>구글로 로그인</button>`}
      </div>`,
    true,
  );
  for (const button of $$("[data-reload]", sheet))
    button.addEventListener("click", () => {
      closeModal();
      location.reload();
    });
}

export function syncWhyModal(): void {
  if (unsent().length) unsentSheet();
  else offlineSheet();
}

/** A person's own changes are gone at once. Of thousands somebody wants to see that they get fewer. */
const MANY = 50;
const COUNT_MS = 250;
let counting: number | undefined;

function countLeft(): void {
  if (counting) return;
  counting = window.setTimeout(() => {
    counting = undefined;
    const left = sync().waiting();
    const dot = $("#sync-state");
    if (left > MANY) dot?.setAttribute("data-left", `${nf(left)}건 남음`);
    else dot?.removeAttribute("data-left");
  }, COUNT_MS);
}

/** Screens name what the server lacks after a failed attempt, so they are drawn when that changes. */
let lacking = "";
function drawUnsent(): void {
  const open = unsent().map(({ collection }) => collection);
  const now = open.length ? `${open.join()} ${sync().waiting()}` : "";
  if (now === lacking) return;
  lacking = now;
  clearTimeout(drawing);
  drawing = window.setTimeout(render);
}
let drawing: number | undefined;

/** Binds the dot to the road of changes. Once a page. */
export function installSyncState(): void {
  onlookers.progress = () => {
    countLeft();
    drawUnsent();
    if (isSaving() && !unsent().length) setSyncState("busy", "저장 중");
    else syncStateBySent();
  };
  const dot = $("#sync-state");
  // While a broken stream is tried again the dot pulses, and is still red.
  dot?.addEventListener("click", () => {
    if (dot.classList.contains("error")) syncWhyModal();
  });
  window.addEventListener("online", () => {
    if (unsent().length) void flushUnsent();
  });
}
