// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from "vitest";
import { createServer } from "../../../../../company-server/server";
import type { BatchStatus, SmsBatch } from "../../../backend/commands-sending";
import { backendErrorFromHttp } from "../../../backend/errors";
import { outboxFor, type Taken } from "./outbox";

// Pauses between tries pass at once.
beforeEach(() => void vi.stubGlobal("setTimeout", setImmediate));

const PM = "100005";
type Lost = "request" | "reply";

/** Somebody with a list of numbers: whom the server has leaves it. */
function writer() {
  const { controls } = createServer();
  let lost: Lost | undefined;
  const call = async (path: string, body?: object, key = "") => {
    const headers = { "Idempotency-Key": key };
    const answer = await controls.requestAs(PM, body ? "POST" : "GET", `/sms/batches${path}`, body, headers);
    if (answer.status !== 200) throw backendErrorFromHttp(answer.status, answer.body, "sms");
    return answer.body;
  };
  const status = (): Promise<BatchStatus> => call("");
  const outbox = outboxFor<SmsBatch>(() => ({
    status,
    async enqueue(slice, key): Promise<Taken> {
      if (lost === "request") throw new Error("offline");
      const answer = await call("", slice, key);
      if (lost === "reply") throw new Error("offline");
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
    /** Of the slice that `loses` names, and of all that follow, requests or replies do not arrive. */
    async send(text: string, loses?: { from: number; what: Lost }) {
      const taken = (those: readonly string[]) => {
        list = list.filter((one) => !those.includes(one));
      };
      const step = (_: number, start: number) => {
        lost = loses && start >= loses.from ? loses.what : undefined;
      };
      await outbox.send({ people: list, batch: batch(text), taken, step });
    },
    totals: async () => (await status()).batches.map(({ total }) => total),
    stopNewest: async () => call(`/${(await status()).batches[0]?.id}/cancel`, {}),
  };
}

it.each<Lost>(["request", "reply"])(
  "goes on where a long list broke off, so that nobody is written to twice (lost %s)",
  async (what) => {
    const office = writer();
    office.choose(450);
    await expect(office.send("안내", { from: 200, what })).rejects.toThrow("offline");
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
  { what: "request", has: 0 },
  { what: "reply", has: 3 },
] as const)(
  "leaves out who has the last text before another one goes (lost $what)",
  async ({ what, has }) => {
    const office = writer();
    office.choose(3);
    await expect(office.send("오타", { from: 0, what })).rejects.toThrow("offline");
    expect(await office.settle("고친 글")).toBe(!has);
    expect(office.left()).toBe(3 - has);
    // The first text again, on purpose and much later: nobody may be left out because its beginning is remembered.
    office.choose(3);
    await office.send("오타");
    expect(await office.totals()).toEqual(has ? [3, 3] : [3]);
  },
);

it("begins anew when what was sent of a list has been stopped", async () => {
  const office = writer();
  office.choose(201);
  await expect(office.send("안내", { from: 200, what: "request" })).rejects.toThrow("offline");
  await office.stopNewest();
  await expect(office.send("안내")).rejects.toMatchObject({ code: "backend/conflict" });
  await office.send("안내");
  expect([office.left(), await office.totals()]).toEqual([0, [1, 200]]);
});
