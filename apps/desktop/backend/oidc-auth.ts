import type { SessionUser, SignInCallback } from "../../../contracts/bridge";
import { LOOPBACK_PORTS } from "../../../contracts/ids";
import { BACKEND_CONFIG } from "./config";
import {
  BACKEND_ERROR,
  type BackendCode,
  BackendError,
  backendErrorFromHttp,
  toBackendError,
} from "./errors";

/**
 * Sign-in with a company Google account. The company server starts and finishes it, the system browser shows it,
 * and the desktop window hands the code back. The session token stays in memory, here and in the window's own,
 * so that a reload keeps the sign-in and quitting ends it.
 */
const EXCHANGE_TIMEOUT_MS = 20_000;
/** Includes the time a person takes to choose an account. */
const CALLBACK_TIMEOUT_MS = 300_000;
const REVOKE_TIMEOUT_MS = 5_000;

export interface GoogleIdentity {
  readonly uid: string;
  readonly email: string;
  readonly name: "";
}

interface Pending {
  readonly state: string;
  done(code: string): void;
  fail(error: BackendError): void;
}

let token: string | null = null;
let user: SessionUser | null = null;
let pending: Pending | undefined;
let attempts = 0;
let subscribed = false;
let lockedBefore = false;

/** The sign-in screen shows what it says: the general words of a code speak of saving. */
const failure = (code: BackendCode, operation: string, message: string): BackendError =>
  new BackendError(code, { operation, message, userMessage: message, provider: "api" });
const { AUTH_REQUIRED, CONFIG_INVALID, INTERNAL, INVALID_ARGUMENT, UNAVAILABLE } = BACKEND_ERROR;

export const getSessionToken = (): string | null => token;

const identityOf = ({ staffId, email }: SessionUser): GoogleIdentity => ({ uid: staffId, email, name: "" });
const identity = (): GoogleIdentity | null => user && identityOf(user);
export const currentGoogleUser = identity;
export const waitForAuth = async (): Promise<GoogleIdentity | null> => identity();
export const wasLockedBeforeReload = (): boolean => lockedBefore;
export const sdkSource = (): "api" => "api";

function onCallback({ state, error, code }: Partial<SignInCallback>): void {
  // What another or an older attempt left in some browser tab changes nothing.
  if (!pending || String(state ?? "") !== pending.state) return;
  if (error)
    pending.fail(
      failure(AUTH_REQUIRED, "auth.callback", `구글 로그인이 거절되었습니다 (${String(error).slice(0, 80)})`),
    );
  else if (!code) pending.fail(failure(AUTH_REQUIRED, "auth.callback", "로그인 콜백에 코드가 없습니다."));
  else pending.done(String(code));
}

export async function initAuthOnly(): Promise<true> {
  if (!subscribed && globalThis.kvosOidc?.onCallback) {
    globalThis.kvosOidc.onCallback(onCallback);
    subscribed = true;
  }
  return true;
}

function base64url(bytes: Uint8Array): string {
  const text = btoa(String.fromCharCode(...bytes));
  return text.replaceAll("+", "-").replaceAll("/", "_").replaceAll("=", "");
}

async function pkcePair(): Promise<{ verifier: string; challenge: string }> {
  if (!globalThis.crypto?.getRandomValues || !crypto.subtle?.digest)
    throw failure(CONFIG_INVALID, "auth.pkce", "이 환경에서는 보안 로그인 준비를 만들 수 없습니다.");
  const verifier = base64url(crypto.getRandomValues(new Uint8Array(32)));
  const digest = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(verifier));
  return { verifier, challenge: base64url(new Uint8Array(digest)) };
}

/** The server compares these addresses exactly: from any other port a sign-in could never come back. */
function redirectAddress(): string {
  const port = globalThis.location?.port;
  if (!port)
    throw failure(
      CONFIG_INVALID,
      "auth.redirect",
      "앱이 로컬 서버(고정 포트)에서 실행 중이 아니라 로그인 콜백을 받을 수 없습니다.",
    );
  if (!LOOPBACK_PORTS.some((allowed) => String(allowed) === port))
    throw failure(
      CONFIG_INVALID,
      "auth.redirect",
      `앱이 예약 포트(47613~47617) 밖(${port})에서 실행 중입니다 — 로그인 서버가 이 주소를 허용하지 않습니다. 다른 KVOS 인스턴스(또는 이 포트들을 점유한 프로그램)를 닫고 앱을 다시 실행해 주세요.`,
    );
  return `http://127.0.0.1:${port}/oidc/callback`;
}

async function post(path: string, body: object, operation: string): Promise<Record<string, unknown> | null> {
  const { baseUrl } = BACKEND_CONFIG.api;
  if (!baseUrl) throw failure(CONFIG_INVALID, operation, "api.baseUrl 설정이 없습니다.");
  let response: Response;
  try {
    response = await fetch(`${baseUrl}/v1/auth/google/${path}`, {
      method: "POST",
      headers: { Accept: "application/json", "Content-Type": "application/json" },
      body: JSON.stringify(body),
      credentials: "omit",
      cache: "no-store",
      signal: AbortSignal.timeout(EXCHANGE_TIMEOUT_MS),
    });
  } catch (error) {
    throw toBackendError(error, { operation, provider: "api", fallbackCode: UNAVAILABLE });
  }
  const reply = await response.json().catch(() => null);
  if (!response.ok) throw backendErrorFromHttp(response.status, reply, operation);
  return reply;
}

const replaced = () => failure(AUTH_REQUIRED, "auth.callback", "새 로그인 시도로 대체되었습니다.");

/** The code that the browser brings back. A newer attempt takes the place of one that still waits. */
function codeFor(state: string): Promise<string> {
  pending?.fail(replaced());
  return new Promise((resolve, reject) => {
    const late = () =>
      attempt.fail(
        failure(
          AUTH_REQUIRED,
          "auth.callback",
          "로그인 응답이 오지 않았습니다. 브라우저에서 로그인을 마쳤는지 확인해 주세요.",
        ),
      );
    const timer = setTimeout(late, CALLBACK_TIMEOUT_MS);
    const end = () => {
      clearTimeout(timer);
      if (pending === attempt) pending = undefined;
    };
    const attempt: Pending = {
      state,
      done(code) {
        end();
        resolve(code);
      },
      fail(error) {
        end();
        reject(error);
      },
    };
    pending = attempt;
  });
}

/** Nobody waits for the page to open, but one that cannot open ends the attempt. */
function openInBrowser(address: string): void {
  const attempt = pending;
  const refused = () =>
    attempt?.fail(failure(CONFIG_INVALID, "auth.open", "로그인 창을 열 수 없는 환경입니다."));
  if (globalThis.kvosOidc?.open) globalThis.kvosOidc.open(address).catch(refused);
  else if (typeof globalThis.open === "function") globalThis.open(address, "_blank", "noopener");
  else refused();
}

/** The window's copy is a help for reloads; without it everything goes on. */
async function mirror(held = token ? { token, user } : null): Promise<void> {
  try {
    await globalThis.kvosSession?.set(held);
  } catch {
    // Nothing is held then, and a reload asks for a new sign-in.
  }
}

/** Whether somebody comes in: not at all, into this page, or into the one that a reload brings. */
export type Admission = "refused" | "here" | "reload";

/**
 * The whole sign-in. The present session holds until `admit` has let the new person in; when it refuses, the new
 * session ends at once and nobody's identity is given. A page that is to be loaded anew has no session from then on:
 * what still runs in it must not speak for the person who comes.
 */
export async function signInWithGoogle(
  admit?: (user: SessionUser) => Promise<Admission>,
): Promise<GoogleIdentity | null> {
  const attempt = ++attempts;
  await initAuthOnly();
  const redirectUri = redirectAddress();
  const { verifier, challenge } = await pkcePair();
  const start = await post("start", { redirectUri, challenge }, "auth.start");
  if (!start?.authUrl || !start.state)
    throw failure(INTERNAL, "auth.start", "로그인 시작 응답이 올바르지 않습니다.");
  // A double click asks twice, and one browser page is enough.
  if (attempt !== attempts) throw replaced();
  const state = String(start.state);
  const answer = codeFor(state);
  openInBrowser(String(start.authUrl));
  const code = await answer;
  const session = await post("exchange", { state, code, verifier, redirectUri }, "auth.exchange");
  if (!session?.token || !session.staffId)
    throw failure(AUTH_REQUIRED, "auth.exchange", "세션 토큰을 받지 못했습니다.");
  const next = Object.freeze({
    staffId: String(session.staffId),
    email: String(session.email ?? "").toLowerCase(),
    perm: String(session.perm || "member"),
  });
  const admission = admit ? await admit(next) : "here";
  if (admission === "refused") {
    void revoke(String(session.token));
    return null;
  }
  const held = { token: String(session.token), user: next };
  ({ token, user } = admission === "here" ? held : { token: null, user: null });
  await mirror(held);
  // The window's lock outlives the page, and was the other one's.
  if (admission === "reload") await rememberLocked(false);
  return identityOf(next);
}

export async function signInWithGoogleRedirect(): Promise<never> {
  throw failure(INVALID_ARGUMENT, "auth.redirect", "이 로그인 방식은 데스크톱 루프백 플로만 지원합니다.");
}

/** Takes over what the window held across a reload. */
export async function restoreSession(): Promise<boolean> {
  if (token) return true;
  try {
    const held = await globalThis.kvosSession?.get();
    if (!held?.token) return false;
    token = String(held.token);
    user = held.user ? Object.freeze({ ...held.user }) : null;
    lockedBefore = Boolean(held.locked);
    return true;
  } catch {
    return false;
  }
}

export const getGoogleRedirectResult = async (): Promise<GoogleIdentity | null> =>
  (await restoreSession()) ? identity() : null;

/** Being offline never keeps anybody in, and nobody waits long: the session ends by itself after a while. */
async function revoke(session: string): Promise<void> {
  const { baseUrl } = BACKEND_CONFIG.api;
  if (!baseUrl) return;
  await fetch(`${baseUrl}/v1/auth/session`, {
    method: "DELETE",
    // The page may be gone before the answer comes.
    keepalive: true,
    headers: { Authorization: `Bearer ${session}` },
    credentials: "omit",
    cache: "no-store",
    signal: AbortSignal.timeout(REVOKE_TIMEOUT_MS),
  }).catch(() => {});
}

/** Signs out, or ends only an older session when its token is given. The server hears of it in its own time. */
export async function signOutGoogle(session: string | null = token): Promise<void> {
  if (!session || session === token) {
    token = user = null;
    await mirror();
  }
  if (session) void revoke(session);
}

export async function rememberLocked(locked: boolean): Promise<void> {
  lockedBefore = Boolean(locked);
  try {
    await globalThis.kvosSession?.setLocked(lockedBefore);
  } catch {
    // The screen locks all the same.
  }
}
