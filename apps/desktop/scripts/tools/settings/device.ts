import { device } from "../../base/device";
import { $ } from "../../base/dom";
import { html } from "../../base/html";
import { render } from "../../core/render";
import { armIdleLock, LOCK_CHOICES, lockMinutes } from "../../core/sign-in/lock";
import { S, savePrefs } from "../../core/store";
import { chips, wireManyChips, wireOneChip } from "../../ui/fields/chips";
import { closeModal } from "../../ui/layers/sheet";
import { askNoticePermission, noticePermission } from "../../ui/layers/system-notice";
import { toast } from "../../ui/layers/toast";
import { emptyDocGuardKey, emptyDocGuardOff } from "../doc-guard";
import { NOTIFY_KINDS, notifyKinds } from "../notify";
import { projDocsOn, switchProjDocs } from "../project-docs";
import { type SettingsPart, settingCaption, settingLine, settingTitle } from "./part";

export const labPart: SettingsPart = {
  view: () => html`
    ${settingTitle("실험실", "이 컴퓨터에서만")}
    ${settingLine(
      "프로젝트에 서류 걸기",
      "대본·제안서·계약서·진행표를 프로젝트로 가져옵니다 — 아직 서버에 안 담겨서 이 컴퓨터에만 남습니다",
      html`<button type="button" class="btn sm ${projDocsOn() && "pri"}" aria-pressed="${String(projDocsOn())}" data-lab>${projDocsOn() ? "켜짐" : "켜기"}</button>`,
    )}`,
  wire(box, draw, signal) {
    const turn = (): void => {
      switchProjDocs(!projDocsOn());
      draw();
      render();
      toast(projDocsOn() ? "켰어요 — 프로젝트 창에서 서류를 걸 수 있습니다" : "껐어요");
    };
    $("[data-lab]", box)?.addEventListener("click", turn, { signal });
  },
};

const NOTICES = {
  missing: () => settingCaption("이 브라우저는 시스템 알림을 지원하지 않습니다"),
  denied: () =>
    html`<p class="hint warn">브라우저·시스템에서 이 앱의 알림을 막아 뒀습니다 — 시스템 설정 → 알림에서 켜 주세요</p>`,
  default: () =>
    settingLine(
      "알림 받기",
      "업무요청·배정·문의가 오면 화면 밖에서도 알려 줍니다",
      html`<button type="button" class="btn sm pri" data-allow>켜기</button>`,
    ),
  granted: () => html`
    ${settingCaption("고른 것만 맥 우측 상단(윈도우는 알림 센터)에 뜹니다")}
    ${chips(
      "notices",
      NOTIFY_KINDS.map(({ key, label, desc }) => ({ value: key, label, title: desc })),
      notifyKinds(),
    )}`,
};

export const noticesPart: SettingsPart = {
  view: () => html`${settingTitle("알림")}${NOTICES[noticePermission()]()}`,
  wire(box, draw, signal) {
    wireManyChips(box, "notices", (kinds) => {
      S.notifyKinds = kinds;
      savePrefs();
    });
    const allow = async (): Promise<void> => {
      await askNoticePermission();
      draw();
      if (noticePermission() === "granted") toast("알림을 켰어요");
    };
    $("[data-allow]", box)?.addEventListener("click", allow, { signal });
  },
};

export const lockPart: SettingsPart = {
  view: () => html`
    ${settingTitle("자동 잠금")}
    ${settingCaption(html`자리를 비운 뒤 이 시간이 지나면 화면을 잠급니다 — 구글 계정으로 다시 확인하면 하던 일이 그대로 이어집니다.<br>컴퓨터가 절전에 들거나 화면이 잠기는 것으로는 앱을 잠그지 않습니다`)}
    ${chips(
      "lock",
      LOCK_CHOICES.map(({ minutes, label }) => ({ value: String(minutes), label })),
      String(lockMinutes()),
    )}
    <p class="hint warn" data-open ${lockMinutes() > 0 && "hidden"}>자리를 비우면 옆 사람이 광고주 정보·계약 금액을 그대로 볼 수 있어요</p>`,
  wire: (box) =>
    wireOneChip(box, "lock", (value) => {
      S.lockMin = Number(value);
      savePrefs();
      armIdleLock();
      $("[data-open]", box)?.toggleAttribute("hidden", S.lockMin > 0);
      const choice = LOCK_CHOICES.find(({ minutes }) => minutes === S.lockMin);
      toast(S.lockMin ? `${choice?.label} 뒤에 잠깁니다` : "자동 잠금을 껐어요");
    }),
};

export const emptyDocsPart: SettingsPart = {
  view: () =>
    emptyDocGuardOff()
      ? html`
        ${settingTitle("빈 문서 확인")}${settingCaption("지금은 빈 문서를 두고 나가도 묻지 않습니다")}
        ${settingLine(
          "다시 묻게 하기",
          "아무것도 안 쓴 대본·제안서·계약서를 두고 나갈 때 물어봅니다",
          html`<button type="button" class="btn sm" data-ask>다시 켜기</button>`,
        )}`
      : undefined,
  wire: (box) =>
    $("[data-ask]", box)?.addEventListener("click", () => {
      device.remove(emptyDocGuardKey());
      closeModal();
      toast("빈 문서를 두고 나갈 때 다시 물어봅니다");
    }),
};
