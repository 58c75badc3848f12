import type { Staff } from "../../../../../contracts";
import { $, fill, write } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { server } from "../server";
import { session } from "./session";

/** The screen in front of the application: sign-in, and lock. Only its texts live here. */

/** The line below the button: why somebody cannot enter or, calmly, why the screen is locked. */
export function loginError(why: string | Markup, calm = false): void {
  const line = $("#login-err");
  line?.classList.toggle("calm", calm);
  fill(line, typeof why === "string" ? html`${why}` : why);
}

/** True when a Google account is known, whatever became of the server connection. */
export function signedInGoogle(): boolean {
  try {
    return !!session.initial || !!session.auth?.currentGoogleUser();
  } catch {
    return false;
  }
}

export function connHintHTML(on: boolean): Markup {
  if (on) return html`<span class="tag ok">서버 연결됨</span>`;
  return signedInGoogle()
    ? html`<span class="tag bad">서버 연결 실패</span>`
    : html`<span class="tag warn">로그인 전</span>`;
}

const GUIDANCE: readonly (readonly [codes: RegExp, text: () => string])[] = [
  [
    /permission-denied|insufficient/i,
    () => "이 계정이 아직 직원 명부에 연결되지 않았어요 · PM 에게 이메일 등록을 요청해 주세요",
  ],
  [/unavailable|network/i, () => "서버에 닿지 못했어요 · 인터넷 연결을 확인한 뒤 다시 시도해 주세요"],
  [
    /unauthorized-domain/i,
    () => `이 주소(${location.hostname})가 아직 허용 목록에 없어요 · PM 에게 알려 주세요`,
  ],
];

/** What to do about a failed connection, where its code tells. The general words of a code speak of saving. */
export const guidanceFor = (code: string): string | undefined =>
  GUIDANCE.find(([codes]) => codes.test(code))?.[1]();

/** Why somebody with a known account still has no connection. */
export function connWhyHTML(): Markup {
  const { why, code = "" } = session.connErr ?? {};
  const email = session.auth?.currentGoogleUser()?.email ?? "";
  return withAccount(guidanceFor(code) ?? (why || "서버에 연결하지 못했어요"), email, code);
}

/** A line, and below it the account it is about. */
export const withAccount = (text: string, email: string, more = ""): Markup =>
  html`${text}<br><span class="cap">${email}${more && ` · ${more}`}</span>`;

/** Tells whose work waits behind the screen. */
export function setLockOwner(owner: Staff | undefined): void {
  if (owner && server.client?.connected)
    write($("#login-desc"), `${owner.name}님, Google 계정으로 다시 확인하면 이어서 작업할 수 있어요`);
}

/** Brings the texts in line with the connection. */
export function applyLoginMode(): void {
  const on = server.client?.connected === true;
  write($("#google-login-btn"), on ? "Google 계정으로 다시 확인" : "Google 계정으로 로그인");
  write($("#login-title"), "회사 Google 계정으로 로그인");
  write(
    $("#login-desc"),
    on ? "Google 계정으로 본인을 다시 확인해 주세요" : "Google 계정으로 본인을 확인한 뒤 업무 화면을 엽니다",
  );
  fill($("#login-hint"), connHintHTML(on));
  if (!on && signedInGoogle() && !$("#login-err")?.textContent?.trim()) loginError(connWhyHTML());
}

export function showLogin({ owner, why }: { owner?: Staff | undefined; why?: string } = {}): void {
  applyLoginMode();
  setLockOwner(owner);
  if (why !== undefined) loginError(why, true);
  $("#login")?.removeAttribute("hidden");
  $("#google-login-btn")?.focus();
}

export const hideLogin = (): void => $("#login")?.setAttribute("hidden", "");
