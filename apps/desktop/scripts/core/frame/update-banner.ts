import type { UpdateStatus } from "../../../../../contracts/bridge";
import { $, fill, write } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { particleOf } from "../../base/korean";
import { type IconName, icon } from "../../ui/drawing/icons";

interface Look {
  sign: IconName;
  tone?: "busy" | "ready";
  title: (status: UpdateStatus) => Markup | string;
  note: string;
  button?: string;
}

const LOOKS: Partial<Record<UpdateStatus["state"], Look>> = {
  available: {
    sign: "arrow-down",
    title: ({ version }) => html`새 버전 <b>v${version}</b>${particleOf(version, "이")} 나왔어요`,
    note: "설치하면 바로 최신으로 바뀌어요",
    button: "설치",
  },
  downloading: {
    sign: "arrow-down",
    tone: "busy",
    title: () => "새 버전을 내려받고 있어요",
    note: "로그인해서 일하셔도 계속 받아둘게요",
  },
  downloaded: {
    sign: "check",
    tone: "ready",
    title: () => "설치 준비가 끝났어요",
    note: "재시작하면 바로 적용됩니다",
    button: "재시작",
  },
  opened: {
    sign: "link",
    title: () => "다운로드 페이지를 열었어요",
    note: "받은 파일을 실행해 설치해 주세요",
  },
};

let shown: UpdateStatus["state"] | undefined;

function show(status: UpdateStatus): void {
  const banner = $("#login-upd");
  const look = LOOKS[status.state];
  if (!banner) return;
  if (status.state === "latest" || status.state === "error") banner.hidden = true;
  if (!look) return;
  shown = status.state;
  banner.hidden = false;
  banner.className = `upd ${look.tone ?? ""}`.trim();
  fill($("#login-upd-ic"), icon(look.sign));
  fill($("#login-upd-msg"), html`${look.title(status)}`);
  write($("#login-upd-sub"), look.note);
  const button = $("#login-upd-btn");
  button?.toggleAttribute("hidden", !look.button);
  write(button, look.button ?? "");
  const percent = status.state === "downloading" ? Math.round(status.percent ?? 0) : undefined;
  $("#login-upd-bar")?.toggleAttribute("hidden", percent === undefined);
  $("#login-upd-fill")?.style.setProperty("width", `${Math.max(4, percent ?? 0)}%`);
  write($("#login-upd-pct"), `${percent ?? 0}%`);
}

let wired = false;

/** Tells on the sign-in screen of a newer version. Once a page; a download goes on after entering. */
export function initLoginUpdate(): void {
  const { kvosUpdate } = globalThis;
  if (wired || !kvosUpdate || !$("#login-upd")) return;
  wired = true;
  kvosUpdate.onStatus(show);
  $("#login-upd-btn")?.addEventListener("click", async () => {
    try {
      if (shown !== "downloaded") await kvosUpdate.apply();
      else {
        const result = await kvosUpdate.install();
        if (result.state === "opened") show(result);
      }
    } catch {
      // What went wrong comes as a status.
    }
  });
  kvosUpdate.check().catch(() => {});
}
