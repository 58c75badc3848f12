import { BACKEND_ERROR } from "../../../backend/errors";
import type { GoogleIdentity } from "../../../backend/oidc-auth";
import { setClock } from "../../base/dates";
import { messageOf } from "../../base/errors";
import { beginAnew } from "../person";
import { readInTurn } from "../records/reading";
import { whatIsOnItsWay } from "../records/save";
import { isUnread, sync } from "../records/sync";
import { server } from "../server";
import type { Collection } from "../store";

type Backend = typeof import("../../../backend");

/** Why the page has no server connection, in the words of staff. */
interface ConnectionError {
  why: string;
  code: string;
  /** Nobody has signed in; nothing is wrong. */
  signin?: true;
}

/** The sign-in of this window. */
export const session: {
  /** Missing when the installation's configuration cannot be used. */
  auth?: Backend;
  /** Whom a reload found signed in, until the page has made use of it. */
  initial: GoogleIdentity | null;
  connErr?: ConnectionError | undefined;
} = { initial: null };

declare global {
  /** Covers the page; the server client calls it when the sign-in is over. */
  var __lockApp: ((reason: "idle" | "manual" | "expired") => void) | undefined;
}

function note(error: unknown): void {
  const { code, message } = (error ?? {}) as { code?: string; message?: string };
  if (code === BACKEND_ERROR.AUTH_REQUIRED) {
    session.connErr = { why: "회사 구글 계정으로 로그인하면 서버에 연결됩니다", code, signin: true };
    return;
  }
  session.connErr = { why: message || "알 수 없는 오류", code: code ?? "" };
  console.warn("[KOVARIN] 백엔드 연결 실패 — 운영 저장은 비활성화됩니다.", error);
}

const connect = (auth: Backend) =>
  auth.createBackend({
    read(name, changes) {
      const collection = name as Collection;
      return changes && !isUnread(collection) ? sync().read(name, changes) : readInTurn(collection);
    },
    onTime: setClock,
    onExpired: () => globalThis.__lockApp?.("expired"),
  });

/** Connects for whoever is signed in, or notes why that is not possible. */
export async function reconnect(): Promise<void> {
  const { auth } = session;
  try {
    if (auth) server.client = await connect(auth);
  } catch (error) {
    note(error);
    if (!session.connErr?.signin) return;
    // The server no longer knows the sign-in that this window held: the person begins anew.
    session.initial = null;
    void auth?.signOutGoogle();
  }
}

/** Finds out who is signed in and connects for them. Sign-in comes first: without it there is no connection. */
export async function startSession(): Promise<void> {
  try {
    const auth = await import("../../../backend");
    await auth.initAuthOnly();
    session.initial = (await auth.getGoogleRedirectResult()) ?? (await auth.waitForAuth());
    session.auth = auth;
    if (session.initial) await reconnect();
    else note({ code: BACKEND_ERROR.AUTH_REQUIRED });
  } catch (error) {
    note(error);
  }
}

type Admit = Parameters<Backend["signInWithGoogle"]>[0];

/**
 * For a first sign-in, another account and the unlocking of a locked screen alike. Whoever is signed in stays so
 * until the new sign-in has succeeded; the same person keeps the connection with everything unsent.
 */
export async function signIn(auth: Backend, admit: Admit): Promise<GoogleIdentity | null> {
  const before = auth.getSessionToken();
  const identity = await auth.signInWithGoogle(admit);
  if (!identity) return null;
  const now = auth.getSessionToken();
  // A session that nobody ends would live on: its open event stream keeps extending it.
  const endLast = () => {
    if (before && before !== now) void auth.signOutGoogle(before);
  };
  if (!now) {
    endLast();
    return beginAnew();
  }
  // What is still being uploaded belongs to the last session, and the server would refuse it without that.
  void whatIsOnItsWay().then(endLast);
  if (server.client?.connected && server.client.identity?.staffId === identity.uid) {
    // What was written meanwhile has waited for this.
    void sync().flush();
    server.client.listenAgain?.();
    return identity;
  }
  try {
    const client = await connect(auth);
    if (client.connected) server.client = client;
    session.connErr = client.kind === "api" ? undefined : { why: client.reason, code: client.code };
  } catch (error) {
    console.warn("[연결] 로그인 후 재연결 실패", messageOf(error));
    note(error);
  }
  return identity;
}

export async function signOut(): Promise<void> {
  await session.auth?.signOutGoogle();
  await beginAnew();
}
