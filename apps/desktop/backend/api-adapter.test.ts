import { beforeEach, expect, test, vi } from "vitest";
import { SimClock } from "../../../tests/sim-clock";
import { ApiBackend } from "./api-adapter";

let token: string | null;
let replies: Response[];
const sent = vi.fn(async (..._call: Parameters<typeof fetch>) => replies.shift() ?? Response.json(null));
const locked = vi.fn();
const told = vi.fn();
let api: ApiBackend;

beforeEach(() => {
  token = "t1";
  replies = [];
  sent.mockClear();
  locked.mockClear();
  told.mockClear();
  api = new ApiBackend({
    config: { baseUrl: "http://localhost:1//", workspace: "kovarin" },
    getToken: () => token,
    fetchImpl: sent as typeof fetch,
    onExpired: locked,
    onTime: told,
  });
});

const refusal = (status: number, code: string) => Response.json({ error: { code, message: "" } }, { status });
const EXPIRED = () => refusal(401, "auth/company-signin-required");

test("a request names the person and carries no cookies, no cache, and no type of its own for a form", async () => {
  await api.request("/v1/a", { method: "POST", body: new FormData(), headers: { "X-Request-Id": "mine" } });
  const [url, init] = sent.mock.calls[0] ?? [];
  expect(url).toBe("http://localhost:1/v1/a");
  expect(init).toMatchObject({ method: "POST", credentials: "omit", cache: "no-store" });
  expect(init?.headers).toEqual({
    Accept: "application/json",
    Authorization: "Bearer t1",
    "X-Request-Id": "mine",
  });
});

test("without a token nothing leaves the page, and the screen is locked", async () => {
  token = null;
  await expect(api.request("/v1/a")).rejects.toMatchObject({ code: "auth/company-signin-required" });
  expect(sent).not.toHaveBeenCalled();
  expect(locked).toHaveBeenCalledOnce();
});

test("only the server's own refusal of the present token locks", async () => {
  replies = [new Response("<h1>Proxy</h1>", { status: 401 }), EXPIRED()];
  await expect(api.request("/v1/a")).rejects.toMatchObject({ code: "backend/unavailable", status: 503 });
  const late = api.request("/v1/a");
  token = "t2";
  await expect(late).rejects.toMatchObject({ code: "auth/company-signin-required" });
  expect(locked).not.toHaveBeenCalled();
  replies = [EXPIRED()];
  await expect(api.request("/v1/a")).rejects.toThrow();
  expect(locked).toHaveBeenCalledOnce();
});

test("a record full of pictures has the time that a weak line takes for it", async () => {
  const clock = new SimClock();
  const slow = new ApiBackend({
    config: { baseUrl: "http://localhost:1", workspace: "kovarin" },
    getToken: () => token,
    clock,
    fetchImpl: ((_, init) =>
      new Promise((answer, fail) => {
        init?.signal?.addEventListener("abort", fail);
        clock.after(40_000, () => answer(Response.json({})));
      })) as typeof fetch,
  });
  const save = (shot: string) =>
    slow.request("/v1/a", { method: "PATCH", body: { shot } }).then(
      () => "taken",
      ({ code }) => code,
    );
  const outcomes = Promise.all([save("A"), save("A".repeat(5_000_000))]);
  await clock.pass(60_000);
  expect(await outcomes).toEqual(["backend/unavailable", "taken"]);
});

test("the time is that of the reply, or of what the server has just written", async () => {
  const at = "2026-08-06T03:00:00.000Z";
  const record = { id: "b1", updatedAt: at };
  replies = [Response.json({}, { headers: { Date: new Date(at).toUTCString() } }), Response.json(record)];
  await api.request("/v1/health");
  await api.records.updateRecord("crm", "b1", {}, 1);
  expect(told.mock.calls.map(([time]) => time)).toEqual([Date.parse(at), Date.parse(at)]);
  replies = [Response.json(record)];
  await api.records.fetchRecord("crm", "b1");
  expect(told).toHaveBeenLastCalledWith(Number.NaN, expect.any(Number));
});

test("a guest network's sign-in page is not taken for the server's answer", async () => {
  const page = () => new Response("<h1>로그인</h1>", { headers: { "Content-Type": "text/html" } });
  replies = [page(), page(), page()];
  await expect(api.records.updateRecord("crm", "b1", {}, 1)).rejects.toMatchObject({ status: 503 });
  await expect(api.records.deleteRecord("crm", "b1", 1)).rejects.toMatchObject({ status: 503 });
  // Taken for "never written", the failed read would have the whole company record replaced by this one
  // field.
  await expect(api.updateTenant({ modules: ["sales"] })).rejects.toMatchObject({ status: 503 });
});

test("an unchanged setting is written once, unless somebody else has changed it", async () => {
  const puts = () => sent.mock.calls.filter(([, init]) => init?.method === "PUT").length;
  await api.setMeta("deck", { a: 1 });
  await api.setMeta("deck", { a: 1 });
  expect(puts()).toBe(1);
  replies = [Response.json({ value: { a: 2 } })];
  await api.getMeta("deck");
  await api.setMeta("deck", { a: 1 });
  expect(puts()).toBe(2);
});

test("the company record is written whole, and never after a failed read", async () => {
  replies = [Response.json({ value: { modules: ["core"], stages: ["a"] } })];
  await api.updateTenant({ modules: ["sales"] });
  expect(JSON.parse(String(sent.mock.calls[1]?.[1]?.body))).toEqual({
    value: { modules: ["sales"], stages: ["a"] },
  });
  replies = [refusal(500, "backend/internal")];
  await expect(api.updateTenant({ modules: [] })).rejects.toThrow();
  expect(sent).toHaveBeenCalledTimes(3);
  replies = [new Response('{"value":{"mod', { headers: { "Content-Type": "application/json" } })];
  await expect(api.updateTenant({ modules: [] })).rejects.toMatchObject({ status: 503 });
  expect(sent).toHaveBeenCalledTimes(4);
  for (const neverWritten of [refusal(404, "backend/not-found"), new Response(null, { status: 204 })]) {
    replies = [neverWritten];
    await api.updateTenant({ modules: [] });
  }
  expect(sent).toHaveBeenCalledTimes(8);
});

test("connecting tells an expired sign-in from an unknown person", async () => {
  replies = [Response.json({ ok: true }), Response.json({ ok: false })];
  await expect(api.connect()).rejects.toMatchObject({ code: "auth/company-signin-required" });
  await expect(api.connect()).rejects.toMatchObject({ code: "backend/forbidden" });
  replies = [Response.json({ ok: true, principal: { staffId: 7, email: "A@b.example" } })];
  expect((await api.connect()).identity).toEqual({ staffId: "7", email: "a@b.example", role: "member" });
  expect(await api.myStaffId()).toBe("7");
});
