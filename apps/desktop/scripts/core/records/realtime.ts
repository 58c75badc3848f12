import { device } from "../../base/device";
import { $ } from "../../base/dom";
import { closeModal, sheetHoldsWork } from "../../ui/layers/sheet";
import { drawInPlace } from "../../ui/lists/long-list";
import { hooks } from "../hooks";
import { router } from "../navigation";
import { drawnAlong, isOpen, render } from "../render";
import { server } from "../server";
import { appShown } from "../sign-in/lock";
import { COLLECTIONS, S } from "../store";
import { readByNewRights } from "./reading";
import { onlookers } from "./sync";
import { setSyncState, syncStateBySent } from "./sync-state";

/** Off unless this device asks for it: every change then costs each open page a reading of its collection. */
export const REALTIME_ON = device.text("kvos_realtime") === "on";

/** Several collections that change together are drawn once. */
const GATHER_MS = 90;
/** Somebody who wrote a moment ago is in the middle of a sentence; drawing is tried again this often. */
const PAUSE_MS = 2_000;
const WRITING_MS = 400;

let following: (() => void)[] = [];
let pending = false;
let timer: number | undefined;

let lastKey = Number.NEGATIVE_INFINITY;

/** A resting cursor is no reason to keep colleagues' work out of sight: a draw leaves the field as it is. */
function writing(): boolean {
  const view = $("#view");
  if (!view?.contains(document.activeElement)) return false;
  return performance.now() - lastKey < PAUSE_MS;
}

const drawIn = (wait: number): void => {
  clearTimeout(timer);
  timer = window.setTimeout(flushRealtimeRender, wait);
};

/** Draws what changed without the person's doing, once they are not in the middle of a word. */
export function queueRealtimeRender(): void {
  pending = true;
  drawIn(GATHER_MS);
}

export function flushRealtimeRender(): void {
  // The right to this very screen may be what changed.
  const isClosed = !isOpen(S.route);
  if (!(pending || isClosed) || !S.me || !appShown()) return;
  if (writing()) {
    drawIn(WRITING_MS);
    return;
  }
  pending = false;
  if (!isClosed) {
    drawInPlace(render);
    return;
  }
  if (!sheetHoldsWork()) closeModal();
  router.navigate(S.route, { replace: true });
}

function follow(): void {
  const { client } = server;
  for (const name of COLLECTIONS) {
    const stop = client?.subscribeCollection?.(
      name,
      () => {
        hooks.recordsFollowed?.(name);
        syncStateBySent();
      },
      (error, { retryIn }) => {
        console.warn(`[KOVARIN] ${name} 실시간 동기화 실패`, error);
        setSyncState("busy", retryIn ? "재연결 중" : "동기화 오류");
      },
    );
    if (stop) following.push(stop);
  }
}

function unfollow(): void {
  for (const stop of following) stop();
  following = [];
}

/** Follows colleagues' changes where this device wants it, and gives the sync dot its first state. */
export function startRealtimeSync(): void {
  if (!server.client?.connected) setSyncState("error");
  else if (!REALTIME_ON) setSyncState("live", "서버 연결(수동 새로고침)");
  else if (following.length) setSyncState("live", "서버 연결");
  else {
    follow();
    setSyncState("live", "실시간 연결");
  }
}

/** Binds drawing to changes that come by themselves. Once a page. */
export function installRealtime(): void {
  onlookers.changed = (name) => {
    hooks.recordsRead?.(name);
    if (name === "staff") readByNewRights();
    queueRealtimeRender();
  };
  onlookers.refused = render;
  // Whatever draws the screen shows them too: at the start, they were read before anybody had entered.
  drawnAlong.add(() => {
    pending = false;
  });
  window.addEventListener("online", () => server.client?.listenAgain?.());
  document.addEventListener(
    "input",
    () => {
      lastKey = performance.now();
    },
    true,
  );
  // Leaving a field draws at once, after the field's own handlers have had it.
  document.addEventListener("focusout", () => setTimeout(flushRealtimeRender), true);
  window.addEventListener("pagehide", unfollow);
}
