/*
 * Runs the whole sign-in against a server in memory: `choose` plays the browser up to the
 * redirect, and `exchange` plays the application that trades the code for a session. The tests
 * share one server, so roster changes of one are still there for the next.
 */
import { createHash } from "node:crypto";
import { expect, it } from "vitest";
import { createServer } from "./server";

/**
 * Has to be on the server's list of return addresses. Nothing needs to listen there: the tests
 * read the `Location` header instead of following it.
 */
const REDIRECT = "http://127.0.0.1:47613/oidc/callback";
const verifier = "v".repeat(43);
/**
 * A SHA-256 hash is 32 bytes, which gives the 43 characters that the server demands of a
 * challenge.
 */
const challenge = createHash("sha256").update(verifier).digest("base64url");

const server = createServer();
const post = (path: string, body: object) =>
  server.app.request(path, {
    method: "POST",
    body: JSON.stringify(body),
    headers: { "Content-Type": "application/json" },
  });

/**
 * No `email` means that the person cancelled, while an empty one is a choice that the exchange has
 * to refuse.
 */
async function choose(email?: string) {
  const { authUrl, state } = await (
    await post("/v1/auth/google/start", { redirectUri: REDIRECT, challenge })
  ).json();
  expect(await (await server.app.request(authUrl)).text()).toContain("강하린");
  const form = new URLSearchParams({ state, ...(email === undefined ? {} : { email }) });
  const reply = await server.app.request("/accounts", { method: "POST", body: form });
  expect(reply.status).toBe(303);
  const back = new URL(reply.headers.get("Location") ?? "");
  expect(back.origin + back.pathname).toBe(REDIRECT);
  expect(back.searchParams.get("state")).toBe(state);
  return { state, code: back.searchParams.get("code") ?? "", error: back.searchParams.get("error") };
}

const exchange = (body: object) =>
  post("/v1/auth/google/exchange", { verifier, redirectUri: REDIRECT, ...body });

it("signs a member of staff in once per chosen account", async () => {
  const { state, code } = await choose("harin@kovarin.example");
  const reply = await exchange({ state, code });
  const session = await reply.json();
  expect(session).toMatchObject({ staffId: "100005", email: "harin@kovarin.example", perm: "member" });
  const headers = { Authorization: `Bearer ${session.token}` };
  const health = await (await server.app.request("/v1/health", { headers })).json();
  expect(health.principal).toEqual({ staffId: "100005", email: "harin@kovarin.example", role: "member" });
  // The first exchange removed the state, so the same pair finds nothing.
  expect((await exchange({ state, code })).status).toBe(400);

  expect((await server.app.request("/v1/auth/session", { method: "DELETE", headers })).status).toBe(200);
  expect((await server.app.request("/v1/identity/me", { headers })).status).toBe(401);
});

it("refuses what does not belong together", async () => {
  const wrongVerifier = await choose("harin@kovarin.example");
  expect((await exchange({ ...pick(wrongVerifier), verifier: "w".repeat(43) })).status).toBe(400);
  // The attempt used the state up.
  expect((await exchange(pick(wrongVerifier))).status).toBe(400);
  // Here state, code and verifier all fit; the refusal comes from the roster.
  expect((await exchange(pick(await choose("guest@elsewhere.example")))).status).toBe(403);
  expect((await choose()).error).toBe("access_denied");
  for (const redirectUri of [
    "http://127.0.0.1:47618/oidc/callback",
    `${REDIRECT}/`,
    "https://evil.example/oidc/callback",
  ])
    expect((await post("/v1/auth/google/start", { redirectUri, challenge })).status).toBe(400);
});

it("opens nothing by an address that nobody has, or that two have", async () => {
  // Clears `googleEmail` too, since the server matches either address.
  const set = (id: string, workEmail: string) =>
    server.controls.requestAs("100001", "PATCH", `/records/staff/${id}`, { workEmail, googleEmail: null });
  for (const id of ["100018", "100019"]) expect((await set(id, "")).status).toBe(200);
  expect((await exchange(pick(await choose("")))).status).toBe(403);
  // Blanks are trimmed away, which leaves the empty address that nobody may match.
  expect((await exchange(pick(await choose("  ")))).status).toBe(403);
  for (const id of ["100018", "100019"]) await set(id, "team@kovarin.example");
  expect((await exchange(pick(await choose("team@kovarin.example")))).status).toBe(403);
  await set("100019", "");
  // One person alone has the address now, and capitals do not count.
  const reply = await exchange(pick(await choose("Team@kovarin.example")));
  expect(await reply.json()).toMatchObject({ staffId: "100018" });
});

it("tells a browser on an old address in words, not in code", async () => {
  const reply = await server.app.request("/accounts?state=old", { headers: { Accept: "text/html,*/*" } });
  expect(reply.status).toBe(400);
  expect(reply.headers.get("Content-Type")).toContain("text/html");
  expect(await reply.text()).toContain("앱에서 다시 시작해 주세요");
});

/**
 * Leaves out `error`, because the exchange refuses a body with unknown fields. The tests run after
 * the module has loaded, so they may use it above this line.
 */
const pick = ({ state, code }: { state: string; code: string }) => ({ state, code });
