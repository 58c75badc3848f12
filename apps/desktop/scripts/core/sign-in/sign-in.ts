import type { Staff } from "../../../../../contracts";
import type { SessionUser } from "../../../../../contracts/bridge";
import { BACKEND_ERROR } from "../../../backend/errors";
import type { Admission, GoogleIdentity } from "../../../backend/oidc-auth";
import { $ } from "../../base/dom";
import { messageOf } from "../../base/errors";
import { busy } from "../../ui/layers/busy";
import { comeBack } from "../coming-back";
import { router } from "../navigation";
import { leave, mayLeave } from "../person";
import { readAnew, unread } from "../records/save";
import { server } from "../server";
import { DB, find, S } from "../store";
import { enterAs } from "./enter";
import { devLocalMode } from "./local";
import { appShown, disarmIdleLock, overLock, setLocked } from "./lock";
import {
  connHintHTML,
  connWhyHTML,
  guidanceFor,
  loginError,
  showLogin,
  signedInGoogle,
  withAccount,
} from "./login";
import { session, signIn, signOut } from "./session";

const NOT_ON_ROSTER = "등록되지 않은 구글 계정이에요 · PM에게 이메일 등록을 요청하세요";

const byEmail = (email: string): Staff | undefined =>
  DB.staff.find(({ workEmail, googleEmail }) =>
    [workEmail, googleEmail].some((own) => own?.trim().toLowerCase() === email),
  );

/**
 * The staff record of an account; null when it is not on the roster, nothing when nobody could tell. A first sign-in
 * may not read the whole roster yet, so the server helps.
 */
async function staffFor(email: string): Promise<Staff | null | undefined> {
  const { client } = server;
  if (!client?.connected) return byEmail(email);
  let told = true;
  await readAnew("staff").catch((error) => {
    told = error.code === BACKEND_ERROR.FORBIDDEN;
    console.warn("[로그인] 직원 명부 조회 실패", messageOf(error));
  });
  const staff = byEmail(email) ?? ((await client.findStaffByEmail?.(email)) as Staff | null | undefined);
  return staff ?? (told ? null : undefined);
}

/** The server has to name the same person. */
async function confirm(id: string): Promise<void> {
  const { client } = server;
  if (!client?.connected || !client.linkMember) throw new Error("서버에 연결되지 않았어요");
  await client.linkMember(id);
  const own = client.myStaffId ? await client.myStaffId() : id;
  if (String(own) !== id) throw new Error(`다른 직원으로 확인됨: ${own}`);
}

/** Enters as the person of a Google account, or says on the sign-in screen why not. */
export async function handleGoogleIdentity(identity: GoogleIdentity | null | undefined): Promise<void> {
  const email = identity?.email?.toLowerCase();
  if (!email) return;
  const staff = await staffFor(email);
  if (!staff) {
    loginError(
      staff === null
        ? NOT_ON_ROSTER
        : withAccount("서버에 연결되지 않아 계정을 확인할 수 없어요", email, "잠시 후 다시 시도해 주세요"),
    );
    return;
  }
  try {
    await confirm(staff.id);
  } catch (error) {
    console.warn("[보안] 계정 연결 실패", messageOf(error));
    const code = (error as { code?: string }).code;
    loginError(
      withAccount(
        "Google 계정을 직원 정보와 연결하지 못했어요 · PM 에게 계정 등록을 확인해 주세요",
        email,
        code,
      ),
    );
    return;
  }
  const reading = comeBack();
  // Whoever comes back to their own work need not wait for what colleagues did meanwhile.
  if (S.me !== staff.id || unread().length) await reading;
  enterAs(staff.id);
}

/** Another person may sit down once the work of the one before is safe, or given up. */
async function admit({ staffId }: SessionUser): Promise<Admission> {
  const before = S.me || session.auth?.currentGoogleUser()?.uid;
  if (!before || before === staffId) return "here";
  if (!(await overLock(() => mayLeave(find("staff", before)?.name)))) return "refused";
  leave();
  return "reload";
}

function failed(error: unknown): string {
  const { userMessage, message, code = "" } = (error ?? {}) as Record<string, string | undefined>;
  if (code === BACKEND_ERROR.FORBIDDEN) return NOT_ON_ROSTER;
  return `로그인 실패 · ${guidanceFor(code) || userMessage || message || code || "알 수 없는 오류"}`;
}

let attempts = 0;

async function pressGoogle(): Promise<void> {
  const attempt = ++attempts;
  const { auth } = session;
  if (!auth) {
    loginError("Google 로그인을 지금은 쓸 수 없어요");
    return;
  }
  loginError("열린 브라우저에서 로그인을 기다리고 있어요", true);
  try {
    const identity = await signIn(auth, admit);
    if (attempt === attempts) loginError("");
    if (identity) busy.on("로그인 중", "자료를 불러오고 있어요");
    await handleGoogleIdentity(identity);
  } catch (error) {
    // An attempt that a newer one has replaced stays silent.
    if (attempt === attempts) {
      loginError(failed(error));
      console.warn("[구글 로그인 실패]", error);
    }
  }
  busy.off();
  if (!appShown()) showLogin({ owner: find("staff", S.me) });
}

async function pressSignOut(): Promise<void> {
  if (!(await mayLeave())) return;
  setLocked(false);
  disarmIdleLock();
  router.stop();
  $("#app")?.classList.remove("on");
  leave();
  await signOut();
}

/** What the screen would say in situations that are hard to bring about. Changes nothing. */
function __loginProbe() {
  const { auth, connErr, initial } = session;
  const pair = () => ({
    목업: devLocalMode({ connected: server.client?.connected === true, signedIn: signedInGoogle() }),
    딱지: connHintHTML(false).text,
  });
  const withCode = (code: string) => {
    session.connErr = { why: "", code };
    return connWhyHTML().text;
  };
  try {
    Object.assign(session, { auth: undefined, initial: null });
    const 로그인전 = pair();
    const example = { uid: "100001", email: "me@kovarin.example", name: "" };
    Object.assign(session, { auth: { currentGoogleUser: () => example } });
    return {
      로그인전,
      연결실패: pair(),
      권한거부: withCode("permission-denied"),
      네트워크: withCode("unavailable"),
    };
  } finally {
    Object.assign(session, { auth, connErr, initial });
  }
}

/** Binds the sign-in and sign-out buttons, once. */
export function installSignIn(): void {
  $("#google-login-btn")?.addEventListener("click", () => void pressGoogle());
  $("#logout-btn")?.addEventListener("click", () => void pressSignOut());
  Object.assign(globalThis, { __loginProbe });
}
