import type { UpdateStatus } from "../../../contracts/bridge";
import { messageOf } from "../errors";
import { EVERY, type PlatformUpdates, type UpdateDesk } from "./desk";
import { fetchLatestVersion } from "./feed";
import type { Installation } from "./installation";
import { codeOf, downloadFailure, NOPERM, swapReason } from "./reasons";
import { consumeLastSwap, readPending, shouldOffer } from "./records";
import { stageUpdate } from "./staging";
import { applyPending } from "./swap-launch";

const FIRST_CHECK = 4000;
const QUIT_DELAY = 300;

const INSTALL_FAILURES: Record<string, string> = {
  translocated: "앱을 응용 프로그램 폴더로 한 번 옮겨 주세요",
  noperm: NOPERM,
  "no-bundle": NOPERM,
};

/** `quit` says whether the person left. */
export function macUpdates(
  desk: UpdateDesk,
  place: Installation,
  quit: () => Promise<boolean>,
): PlatformUpdates {
  let downloading = false;
  let installing = false;

  const fail = (message: string): UpdateStatus => desk.tell({ state: "error", message });

  async function macInstall(): Promise<void> {
    if (installing) return;
    // Time passes between download and click: what is staged is looked at again.
    const pending = readPending(place);
    if (!pending) return void fail("준비된 업데이트가 없어요 — 새 버전 확인을 눌러 주세요");
    installing = true;
    try {
      await applyPending(place, pending);
      // Whoever stays for unsaved work presses again later.
      setTimeout(async () => {
        installing = await quit();
      }, QUIT_DELAY);
    } catch (error) {
      installing = false;
      fail(
        INSTALL_FAILURES[codeOf(error)] ??
          `업데이트 준비를 시작하지 못했어요 · ${messageOf(error).slice(0, 80)}`,
      );
    }
  }

  async function promptRestart(version: string): Promise<void> {
    const restart = await desk.ask({
      kind: "info",
      title: "업데이트 준비 완료",
      message: `KOVARIN OS ${version} 준비가 끝났어요.`,
      detail:
        '"지금 재시작"을 누르면 앱을 껐다 켜면서 새 버전으로 바뀝니다. 지금 하던 일을 저장한 뒤 눌러 주세요.',
      buttons: ["지금 재시작", "나중에"],
    });
    if (restart) await macInstall();
  }

  async function macDownloadFlow(fromDialog: boolean): Promise<UpdateStatus> {
    if (!place.packaged) return fail("개발 모드에서는 업데이트를 적용하지 않아요");
    if (downloading) return { state: "downloading" };
    const ready = (version: string): UpdateStatus => {
      if (fromDialog) void promptRestart(version);
      return desk.tell({ state: "downloaded", version });
    };
    const pending = readPending(place);
    if (pending) return ready(pending.version);
    downloading = true;
    desk.tell({ state: "downloading", percent: 0 });
    try {
      const staged = await stageUpdate(place, (percent) => void desk.tell({ state: "downloading", percent }));
      if ("version" in staged) return ready(staged.version);
      desk.tell({ state: "latest", version: place.version });
      return { state: "latest" };
    } catch (error) {
      return fail(downloadFailure(error));
    } finally {
      downloading = false;
    }
  }

  /** Says once that the last update did not work. True when there was something to say. */
  function surfaceLastSwapFailure(): boolean {
    try {
      const result = consumeLastSwap(place);
      if (!result || result.ok || result.reason === "other-instance") return false;
      const message = `지난 업데이트를 적용하지 못했어요 (${result.to}) · ${swapReason(result.reason)}`;
      const notice = desk.ask({ kind: "warning", title: "업데이트 실패", message, buttons: ["확인"] });
      if (!notice) fail(message);
      return true;
    } catch {
      return false;
    }
  }

  async function silentMacCheck(): Promise<void> {
    if (surfaceLastSwapFailure()) return;
    const pending = readPending(place);
    if (pending) {
      desk.tell({ state: "downloaded", version: pending.version });
      return promptRestart(pending.version);
    }
    const version = await fetchLatestVersion(place);
    if (!shouldOffer(place, version)) return;
    const wanted = await desk.ask({
      kind: "info",
      title: "새 버전이 있어요",
      message: `KOVARIN OS ${version} 가 나왔어요. (현재 ${place.version})`,
      detail: '"업데이트 받기"를 누르면 백그라운드로 내려받아 둡니다. 다 받으면 다시 알려드려요.',
      buttons: ["업데이트 받기", "나중에"],
    });
    if (wanted) await macDownloadFlow(true);
  }

  return {
    start() {
      const look = () => void silentMacCheck().catch(() => {});
      setTimeout(look, FIRST_CHECK).unref();
      setInterval(look, EVERY).unref();
    },
    async check() {
      desk.tell({ state: "checking" });
      surfaceLastSwapFailure();
      try {
        const pending = readPending(place);
        if (pending) return desk.tell({ state: "downloaded", version: pending.version });
        const version = await fetchLatestVersion(place);
        return desk.tell(
          shouldOffer(place, version)
            ? { state: "available", version }
            : { state: "latest", version: place.version },
        );
      } catch (error) {
        return fail(messageOf(error).slice(0, 120));
      }
    },
    apply: () => macDownloadFlow(false),
    install() {
      void macInstall();
      return { state: "installing" };
    },
  };
}
