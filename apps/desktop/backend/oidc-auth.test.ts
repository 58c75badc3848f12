import { createHash } from "node:crypto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { HeldSession, SignedIn, SignInCallback } from "../../../contracts/bridge";

/** The desktop window and the company server, as far as a sign-in meets them. */
function office({ port = "47613", held = null as HeldSession | null } = {}) {
  const requests: { method: string; path: string; body?: Record<string, string>; token?: string }[] = [];
  const replies: Record<string, unknown> = {
    start: { authUrl: "https://accounts.example/choose", state: "s1" },
    exchange: { token: "t-new", staffId: "100002", email: "Kim@Kovarin.Example", perm: "lead" },
  };
  const state = { held, come: (_: Partial<SignInCallback>) => {}, opened: [] as string[] };
  vi.stubGlobal("location", { port });
  vi.stubGlobal("fetch", async (url: string, init: RequestInit) => {
    const path = new URL(url).pathname;
    requests.push({
      method: init.method ?? "GET",
      path,
      ...(init.body ? { body: JSON.parse(String(init.body)) } : {}),
      token: (init.headers as Record<string, string>).Authorization,
    });
    return Response.json(replies[path.split("/").at(-1) ?? ""] ?? {});
  });
  vi.stubGlobal("kvosOidc", {
    open: async (address: string) => void state.opened.push(address),
    onCallback: (run: typeof state.come) => {
      state.come = run;
      return () => {};
    },
  });
  vi.stubGlobal("kvosSession", {
    get: async () => state.held,
    set: async (session: SignedIn | null) => {
      const locked = state.held?.locked ?? false;
      state.held = session && { token: session.token, user: session.user ?? null, locked };
      return true;
    },
    setLocked: async (locked: boolean) => {
      if (state.held) state.held.locked = locked;
      return true;
    },
  });
  return { requests, replies, state };
}

const load = () => import("./oidc-auth");
const opened = (state: { opened: string[] }, times = 1) =>
  expect.poll(() => state.opened).toHaveLength(times);

beforeEach(() => vi.resetModules());
afterEach(() => vi.unstubAllGlobals());

test("a sign-in proves itself to the server and survives a reload, not a sign-out", async () => {
  const { requests, state } = office();
  const auth = await load();
  const signIn = auth.signInWithGoogle();
  await opened(state);
  state.come({ state: "someone else's", code: "no" });
  state.come({ state: "s1", code: "c1" });
  expect(await signIn).toEqual({ uid: "100002", email: "kim@kovarin.example", name: "" });
  const [start, exchange] = requests.map(({ body }) => body);
  const proof = createHash("sha256")
    .update(exchange?.verifier ?? "")
    .digest("base64url");
  expect(proof).toBe(start?.challenge);
  expect(exchange).toMatchObject({
    state: "s1",
    code: "c1",
    redirectUri: "http://127.0.0.1:47613/oidc/callback",
  });

  await auth.rememberLocked(true);
  vi.resetModules();
  const reloaded = await load();
  expect(reloaded.getSessionToken()).toBeNull();
  expect(await reloaded.getGoogleRedirectResult()).toMatchObject({ uid: "100002" });
  expect([reloaded.getSessionToken(), reloaded.wasLockedBeforeReload()]).toEqual(["t-new", true]);

  await reloaded.signOutGoogle();
  expect([reloaded.getSessionToken(), state.held]).toEqual([null, null]);
  expect(requests.at(-1)).toMatchObject({
    method: "DELETE",
    path: "/v1/auth/session",
    token: "Bearer t-new",
  });
});

test("revoking an older session keeps the present one", async () => {
  const user = { staffId: "100001", email: "a@b.example", perm: "pm" };
  const { requests } = office({ held: { token: "t-now", user, locked: false } });
  const auth = await load();
  await auth.restoreSession();
  await auth.signOutGoogle("t-old");
  expect(auth.getSessionToken()).toBe("t-now");
  expect(requests.map(({ token }) => token)).toEqual(["Bearer t-old"]);
});

test("a page that is loaded anew for another person speaks for nobody until then", async () => {
  const user = { staffId: "100001", email: "a@b.example", perm: "pm" };
  const { state } = office({ held: { token: "t-before", user, locked: true } });
  const auth = await load();
  await auth.restoreSession();
  const signIn = auth.signInWithGoogle(async () => "reload");
  await opened(state);
  state.come({ state: "s1", code: "c1" });
  expect(await signIn).toMatchObject({ uid: "100002" });
  expect([auth.getSessionToken(), auth.currentGoogleUser()]).toEqual([null, null]);
  expect(state.held).toMatchObject({ token: "t-new", user: { staffId: "100002" }, locked: false });
});

test("a newer attempt takes the place of one that waits", async () => {
  const { state, replies } = office();
  const auth = await load();
  const first = auth.signInWithGoogle();
  const failed = expect(first).rejects.toThrow("새 로그인 시도로 대체되었습니다.");
  await opened(state);
  replies.start = { authUrl: "https://accounts.example/choose", state: "s2" };
  const second = auth.signInWithGoogle();
  await opened(state, 2);
  await failed;
  state.come({ state: "s1", code: "late" });
  state.come({ state: "s2", code: "c2" });
  expect(await second).toMatchObject({ uid: "100002" });
});

test("a double click opens one page in the browser", async () => {
  const { state } = office();
  const auth = await load();
  const first = expect(auth.signInWithGoogle()).rejects.toThrow("새 로그인 시도로 대체되었습니다.");
  const second = auth.signInWithGoogle();
  await first;
  await opened(state);
  state.come({ state: "s1", code: "c1" });
  expect(await second).toMatchObject({ uid: "100002" });
  expect(state.opened).toHaveLength(1);
});

test.each([
  ["the provider refuses", { error: "access_denied" }, {}, "구글 로그인이 거절되었습니다 (access_denied)"],
  ["no code comes back", {}, {}, "로그인 콜백에 코드가 없습니다."],
  ["the server names no person", { code: "c" }, { exchange: { token: "t" } }, "세션 토큰을 받지 못했습니다."],
])("a failed sign-in keeps the present session: %s", async (_, callback, replies, message) => {
  const user = { staffId: "100001", email: "a@b.example", perm: "pm" };
  const { state, replies: given } = office({ held: { token: "t-now", user, locked: false } });
  Object.assign(given, replies);
  const auth = await load();
  await auth.restoreSession();
  const failed = expect(auth.signInWithGoogle()).rejects.toThrow(message);
  await opened(state);
  state.come({ state: "s1", ...callback });
  await failed;
  expect(auth.getSessionToken()).toBe("t-now");
});

test("a page on a port of its own is told so before anything is sent", async () => {
  const { requests } = office({ port: "47618" });
  const auth = await load();
  await expect(auth.signInWithGoogle()).rejects.toThrow("앱이 예약 포트(47613~47617) 밖(47618)에서");
  expect(requests).toEqual([]);
});

test("a browser that cannot be opened ends the sign-in at once", async () => {
  const { state } = office();
  vi.stubGlobal("kvosOidc", {
    open: () => Promise.reject(new Error("no browser")),
    onCallback: () => () => {},
  });
  const auth = await load();
  await expect(auth.signInWithGoogle()).rejects.toThrow("로그인 창을 열 수 없는 환경입니다.");
  expect(state.opened).toEqual([]);
});
