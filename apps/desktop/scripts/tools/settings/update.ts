import type { UpdateStatus } from "../../../../../contracts/bridge";
import { $, fill } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { particleOf } from "../../base/korean";
import { type SettingsPart, settingLine, settingTitle } from "./part";

interface Look {
  text: (status: UpdateStatus) => string | Markup;
  /** Whether the check can be pressed. Left as it is when nothing is said. */
  check?: boolean;
  /** The second button: its words, and whether it can be pressed. `null` hides it. */
  next?: { label: string; ready: boolean } | null;
}

const LOOKS: Partial<Record<UpdateStatus["state"], Look>> = {
  checking: { text: () => "새 버전 확인 중…", check: false, next: null },
  latest: { text: () => "최신 상태예요 👍", check: true, next: null },
  available: {
    text: ({ version }) => html`새 버전 <b>${version}</b>${particleOf(version, "이")} 나왔어요`,
    check: true,
    next: { label: "업데이트하기", ready: true },
  },
  downloading: {
    text: ({ percent }) => `내려받는 중… ${percent === undefined ? "" : `${Math.round(percent)}%`}`,
    next: { label: "내려받는 중…", ready: false },
  },
  downloaded: {
    text: () => "설치 준비 완료 — 재시작하면 적용돼요",
    next: { label: "지금 재시작", ready: true },
  },
  opened: { text: () => "다운로드 페이지를 열었어요 — 받아서 설치해 주세요", check: true },
  error: { text: ({ message }) => `확인 실패 · ${message || "잠시 후 다시 시도"}`, check: true },
};

let stopListening: (() => void) | undefined;

export const updatePart: SettingsPart = {
  view: () => html`
    ${settingTitle("앱 업데이트")}
    ${settingLine(
      html`KOVARIN OS <span class="note" data-version>—</span>`,
      html`<span role="status" data-status>새 버전이 있는지 확인할 수 있어요</span>`,
      html`<button type="button" class="btn sm" data-check>새 버전 확인</button>
        <button type="button" class="btn sm pri" data-next hidden>업데이트하기</button>`,
    )}`,
  wire(box) {
    const { kvosUpdate } = globalThis;
    const version = $("[data-version]", box);
    const message = $("[data-status]", box);
    const check = $<HTMLButtonElement>("[data-check]", box);
    const next = $<HTMLButtonElement>("[data-next]", box);
    if (!version || !message || !check || !next) return;
    if (!kvosUpdate) {
      version.textContent = "웹";
      message.textContent = "웹 버전은 늘 최신이에요 — 새로고침만 하면 됩니다";
      check.hidden = true;
      return;
    }

    let installs = false;
    const show = (status: UpdateStatus): void => {
      const look = LOOKS[status.state];
      if (!look) return;
      fill(message, html`${look.text(status)}`);
      if (look.check !== undefined) check.disabled = !look.check;
      if (look.next === undefined) return;
      next.hidden = !look.next;
      if (!look.next) return;
      next.textContent = look.next.label;
      next.disabled = !look.next.ready;
      installs = status.state === "downloaded";
    };
    /** An outcome is told before the operation answers, which may then say less. These may be answered alone. */
    const follow = (answer: Promise<UpdateStatus>): void =>
      void answer.then(
        (status) => (status.state === "opened" || status.state === "error") && show(status),
        ({ message }) => show({ state: "error", message }),
      );

    kvosUpdate.version().then(
      (name) => {
        version.textContent = `v${name}`;
      },
      () => {},
    );
    stopListening?.();
    stopListening = kvosUpdate.onStatus(show);
    check.addEventListener("click", () => follow(kvosUpdate.check()));
    next.addEventListener("click", () => follow(installs ? kvosUpdate.install() : kvosUpdate.apply()));
  },
};
