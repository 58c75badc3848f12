// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from "vitest";
import { createServer } from "../../../../../company-server/server";
import { errorEnvelope } from "../../../../../contracts";
import type { BatchStatus, SmsBatch } from "../../../backend/commands-sending";
import { backendErrorFromHttp } from "../../../backend/errors";
import { outboxFor, type Taken } from "./outbox";

// Pauses between tries pass at once.
beforeEach(() => void vi.stubGlobal("setTimeout", setImmediate));

const PM = "100005";
/**
 * What becomes of a request: it arrives, it or its reply is lost, the server hears nobody for a moment, or is still at
 * the last try.
 */
type Fate = "arrives" | "request lost" | "reply lost" | "refused" | "too early";
const OUT = errorEnvelope("auth/company-signin-required", "로그인이 풀렸습니다.");
const KEPT_BACK = errorEnvelope("backend/forbidden", "발송 현황을 볼 권한이 없습니다.");
const AT_IT = errorEnvelope("backend/conflict", "같은 요청을 처리하고 있습니다.");
/** Each request is tried three times. */
const always = (fate: Fate): Fate[] => [fate, fate, fate];

/** Somebody with a list of numbers: whom the server has leaves it. */
function writer({ tells = true } = {}) {
  const { controls } = createServer();
  let fates: Fate[] = [];
  const call = async (path: string, body?: object, key = "") => {
    const headers = { "Idempotency-Key": key };
    const answer = await controls.requestAs(PM, body ? "POST" : "GET", `/sms/batches${path}`, body, headers);
    if (answer.status !== 200) throw backendErrorFromHttp(answer.status, answer.body, "sms");
    return answer.body;
  };
  const status = (): Promise<BatchStatus> => call("");
  const outbox = outboxFor<SmsBatch>(() => ({
    status: tells ? status : () => Promise.reject(backendErrorFromHttp(403, KEPT_BACK, "sms")),
    async enqueue(slice, key): Promise<Taken> {
      const fate = fates.shift();
      if (fate === "refused") throw backendErrorFromHttp(401, OUT, "sms");
      if (fate === "too early") throw backendErrorFromHttp(409, AT_IT, "sms");
      if (fate === "request lost") throw new Error("offline");
      const answer = await call("", slice, key);
      if (fate === "reply lost") throw new Error("offline");
      return answer;
    },
  }));
  let list: string[] = [];
  const batch = (text: string): SmsBatch => ({
    name: `${list[0]} 외 ${list.length - 1}곳`,
    ad: false,
    text,
    items: list.map((phone) => ({ phone, name: "" })),
  });
  return {
    choose(count: number) {
      list = Array.from({ length: count }, (_, at) => `010${20_000_000 + at}`);
    },
    left: () => list.length,
    settle: (text: string) => outbox.settle(batch(text)),
    async send(text: string, ...requests: Fate[]) {
      fates = requests;
      const taken = (those: readonly string[]) => {
        list = list.filter((one) => !those.includes(one));
      };
      await outbox.send({ people: list, batch: batch(text), taken, step() {} });
    },
    totals: async () => (await status()).batches.map(({ total }) => total),
    colleague: (count: number) => {
      const { name, ...rest } = batch("동료의 글");
      const items = Array.from({ length: count }, (_, at) => ({ phone: `010${30_000_000 + at}`, name: "" }));
      return controls.requestAs("100001", "POST", "/sms/batches", { ...rest, name, items });
    },
    stopNewest: async () => call(`/${(await status()).batches[0]?.id}/cancel`, {}),
  };
}

it.each(["request lost", "reply lost"] as const)(
  "goes on where a long list broke off, so that nobody is written to twice (%s)",
  async (what) => {
    const office = writer();
    office.choose(450);
    await expect(office.send("안내", "arrives", ...always(what))).rejects.toThrow("offline");
    expect(office.left()).toBe(250);
    expect(await office.settle("안내")).toBe(true);
    await office.send("안내");
    expect([office.left(), await office.totals()]).toEqual([0, [450]]);
    // Sent once more on purpose, it is another batch.
    office.choose(450);
    await office.send("안내");
    expect(await office.totals()).toEqual([450, 450]);
  },
);

it.each([
  { what: "request lost", has: 0 },
  { what: "reply lost", has: 3 },
] as const)("leaves out who has the last text before another one goes ($what)", async ({ what, has }) => {
  const office = writer();
  office.choose(3);
  await expect(office.send("오타", ...always(what))).rejects.toThrow("offline");
  await office.colleague(4);
  expect(await office.settle("고친 글")).toBe(!has);
  expect(office.left()).toBe(3 - has);
  // The first text again, on purpose and much later: nobody may be left out because its beginning is remembered.
  office.choose(3);
  await office.send("오타");
  expect(await office.totals()).toEqual(has ? [3, 4, 3] : [3, 4]);
});

it("sends also for whom the server tells of no batches", async () => {
  const office = writer({ tells: false });
  office.choose(3);
  await office.send("안내");
  expect([office.left(), await office.totals()]).toEqual([0, [3]]);
});

it("begins anew when what was sent of a list has been stopped", async () => {
  const office = writer();
  office.choose(201);
  await expect(office.send("안내", "arrives", ...always("request lost"))).rejects.toThrow("offline");
  await office.stopNewest();
  await expect(office.send("안내")).rejects.toMatchObject({ code: "backend/conflict" });
  await office.send("안내");
  expect([office.left(), await office.totals()]).toEqual([0, [1, 200]]);
});

it.each<{ count: number; fates: Fate[]; why: string; tells?: boolean }>([
  { count: 3, fates: ["reply lost", "refused"], why: "로그인" },
  { count: 3, fates: ["reply lost", "too early", "too early"], why: "처리하고" },
  { count: 201, fates: ["arrives", "reply lost", "too early", "too early"], why: "처리하고" },
  { count: 201, fates: ["arrives", "reply lost", "too early", "too early"], why: "처리하고", tells: false },
])(
  "keeps the key of a slice that may have arrived, whatever the server says to it again ($fates)",
  async (one) => {
    const office = writer(one);
    office.choose(one.count);
    await expect(office.send("안내", ...one.fates)).rejects.toThrow(one.why);
    await office.send("안내");
    expect([office.left(), await office.totals()]).toEqual([0, [one.count]]);
  },
);
