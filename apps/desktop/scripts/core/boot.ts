import { device } from "../base/device";
import { $ } from "../base/dom";
import { waitForLine } from "../base/wait";
import { loadCompany } from "./company";
import { initLoginUpdate } from "./frame/update-banner";
import { hooks } from "./hooks";
import { pruneAll } from "./records/retention";
import { isUnread } from "./records/sync";
import { server } from "./server";
import { enterAs } from "./sign-in/enter";
import { devLocalMode, enterDevLocal } from "./sign-in/local";
import { appShown, armIdleLock, lockMinutes, setLocked } from "./sign-in/lock";
import { setLockOwner, showLogin, signedInGoogle } from "./sign-in/login";
import { reconnect, session, startSession } from "./sign-in/session";
import { handleGoogleIdentity } from "./sign-in/sign-in";
import { applyPrefs, find, loadPrefs, PREFS_KEY, S } from "./store";

function takePrefs(): void {
  applyPrefs();
  hooks.applyTheme?.();
}

/**
 * Another window of this browser has changed the preferences. If this one kept the old ones, it would soon
 * write them back.
 */
export function followPrefs({ key }: StorageEvent): void {
  if (key !== PREFS_KEY) return;
  const minutes = lockMinutes();
  takePrefs();
  if (lockMinutes() !== minutes && appShown()) armIdleLock();
}

/** Copies of business data that earlier versions left on this device. */
function dropOldCaches(): void {
  try {
    for (const key of Object.keys(localStorage))
      if (/^(?:kvos_cache_|kovarin:data:)/.test(key)) device.remove(key);
  } catch {
    // A storage that cannot be read holds no copies either.
  }
}

async function showVersion(): Promise<void> {
  const { kvosUpdate } = globalThis;
  const line = $("#login-ver");
  if (!kvosUpdate || !line) return;
  try {
    const version = await kvosUpdate.version();
    const built = await kvosUpdate.buildDate().catch(() => null);
    if (version) line.textContent = `버전 ${version}${built ? ` · 마지막 업데이트 ${built}` : ""}`;
  } catch {
    // The line stays empty, as in a browser.
  }
}

/** The person whom the server names. What this device remembers is a hint for texts and lets nobody in. */
async function whoIsIt(): Promise<{ id: string; confirmed: boolean }> {
  const { client } = server;
  const named = client?.connected ? await client.myStaffId?.() : null;
  if (named && find("staff", named)) return { id: named, confirmed: true };
  return { id: String(loadPrefs().me ?? ""), confirmed: false };
}

/** A screen that was locked before a reload stays locked, whatever else is known. */
function stayLocked(id: string): void {
  setLocked(true);
  if (id) S.me = id;
  showLogin({ owner: find("staff", id), why: "잠긴 화면이에요 · Google 계정으로 다시 확인해 주세요" });
  initLoginUpdate();
}

async function tryHeldIdentity(): Promise<void> {
  const { auth } = session;
  const identity = session.initial ?? auth?.currentGoogleUser();
  session.initial = null;
  if (!auth || !identity) return;
  try {
    await handleGoogleIdentity(identity);
  } catch (error) {
    console.warn("[로그인]", error);
  }
}

async function decide(): Promise<void> {
  const { id, confirmed } = await whoIsIt();
  if (session.auth?.wasLockedBeforeReload()) return stayLocked(id);
  if (confirmed) {
    session.initial = null;
    return enterAs(id);
  }
  const connected = server.client?.connected === true;
  if (devLocalMode({ connected, signedIn: signedInGoogle() })) return enterDevLocal();
  setLockOwner(find("staff", id));
  await tryHeldIdentity();
  if (S.me) return;
  showLogin({ owner: find("staff", id) });
  initLoginUpdate();
}

const TRY_AGAIN_MS = 5_000;

/** A laptop is often opened before its Wi-Fi is there: whoever is still signed in comes in as soon as it is. */
async function enterOnceThere(): Promise<void> {
  const isOut = () => !appShown() && signedInGoogle() && !session.auth?.wasLockedBeforeReload();
  const isCutOff = () => !server.client?.connected || isUnread("staff");
  while (isOut() && isCutOff()) {
    await waitForLine(TRY_AGAIN_MS);
    if (!isOut()) return;
    if (!server.client?.connected) await reconnect();
    if (!server.client?.connected) continue;
    await loadCompany();
    if (isOut()) await decide();
  }
}

const loading = (on: boolean): void => void $("#loading")?.toggleAttribute("hidden", !on);

/** Restores what this device prefers, connects, reads the company's data, and lets in whom the server confirms. */
export async function boot(): Promise<void> {
  takePrefs();
  window.addEventListener("storage", followPrefs);
  dropOldCaches();
  try {
    loading(true);
    await startSession();
    void hooks.loadDeletedEvents?.();
    await loadCompany();
    pruneAll();
    void showVersion();
    await decide();
  } catch (error) {
    // Whoever is in stays in: only the piece that failed is missing.
    if (appShown()) reportError(error);
    else {
      console.warn("[KOVARIN] 부팅 중 오류 — 로그인 화면으로 진행합니다.", error);
      showLogin();
    }
  } finally {
    loading(false);
  }
  void enterOnceThere();
}
