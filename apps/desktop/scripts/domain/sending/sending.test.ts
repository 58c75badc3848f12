// @vitest-environment happy-dom
import { expect, it } from "vitest";
import { createServer } from "../../../../../company-server/server";
import { safeAssetKey } from "../../../backend/commands-public";
import { isRunning, once } from "../../core/once";
import { S } from "../../core/store";
import { mailedKey, publicKey } from "./public-key";
import { sendInSlices } from "./slices";

function post() {
  const { controls } = createServer();
  let lost: "request" | "reply" | undefined;
  return {
    lose: (what: typeof lost) => {
      lost = what;
    },
    outbox: controls.outbox,
    batches: async () =>
      (await controls.requestAs("100005", "GET", "/sms/batches")).body.batches as {
        id: string;
        total: number;
      }[],
    cancel: (id: string) => controls.requestAs("100005", "POST", `/sms/batches/${id}/cancel`),
    async send(slice: object, key: string) {
      const fate = lost;
      if (fate === "request") throw new Error("offline");
      const headers = { "Idempotency-Key": key };
      const { status, body } = await controls.requestAs("100005", "POST", "/sms/batches", slice, headers);
      if (fate === "reply") throw new Error("offline");
      if (status !== 200) throw Object.assign(new Error(body.error.message), { code: body.error.code });
      return body;
    },
  };
}

const list = (count: number) => ({
  name: "안내",
  ad: false,
  text: "안녕하세요",
  items: Array.from({ length: count }, (_, at) => ({ phone: `010${20_000_000 + at}`, name: `${at}` })),
});

it.each(["request", "reply"] as const)(
  "goes on where a long list broke off, so that nobody is written to twice (lost %s)",
  async (what) => {
    const office = post();
    const steps: string[] = [];
    const send = () =>
      sendInSlices(list(450), office.send, (end, start) => {
        steps.push(`${start}-${end}`);
        office.lose(steps.length === 2 ? what : undefined);
      });
    await expect(send()).rejects.toThrow("offline");
    expect(await send()).toMatchObject({ queued: 450, skipped: 0 });
    expect(steps).toEqual(["0-200", "200-400", "200-400", "400-450"]);
    expect((await office.batches()).map(({ total }) => total)).toEqual([450]);
    // Sent once more on purpose, it is another batch.
    await sendInSlices(list(450), office.send);
    expect((await office.batches()).map(({ total }) => total)).toEqual([450, 450]);
  },
);

it("goes on in the same way with what is left, whatever that is called", async () => {
  const office = post();
  const { items, ...about } = list(450);
  const taken: number[] = [];
  const send = (rest: typeof items, name: string) =>
    sendInSlices({ ...about, name, items: rest }, office.send, (_, start) => {
      taken.push(start);
      office.lose(taken.length === 2 ? "reply" : undefined);
    });
  await expect(send(items, "가 외 449곳")).rejects.toThrow("offline");
  await send(items.slice(200), "나 외 249곳");
  expect(taken).toEqual([0, 200, 0, 200]);
  expect((await office.batches()).map(({ total }) => total)).toEqual([450]);
});

it("begins anew when what was sent of a list has been stopped", async () => {
  const office = post();
  const send = () =>
    sendInSlices(list(201), office.send, (end) => office.lose(end > 200 ? "request" : undefined));
  await expect(send()).rejects.toThrow("offline");
  const [begun] = await office.batches();
  await office.cancel(begun?.id ?? "");
  await expect(sendInSlices(list(201), office.send, () => office.lose(undefined))).rejects.toMatchObject({
    code: "backend/conflict",
  });
  expect(await sendInSlices(list(201), office.send)).toMatchObject({ queued: 201 });
});

it("runs work of one name once, and again when it has ended, whatever became of it", async () => {
  S.me = "100001";
  let runs = 0;
  const fail = async () => {
    runs += 1;
    // A button drawn by the work itself is out of reach.
    expect(isRunning("mail")).toBe(true);
    await Promise.resolve();
    throw new Error("offline");
  };
  const first = once("mail", fail);
  expect(await once("mail", fail)).toBeUndefined();
  await expect(first).rejects.toThrow("offline");
  await expect(once("mail", fail)).rejects.toThrow("offline");
  expect(runs).toBe(2);
});

it("gives each advertiser's document a name of its own that the server keeps as it is", () => {
  const [boram, haru] = ["0198a000-1111-7222-8333-444455556666", "0198a000-1111-7222-8333-444455557777"];
  const keys = [
    publicKey("proposal", "mail", boram),
    publicKey("proposal", "mail", haru),
    publicKey("proposal", "board", boram),
    publicKey("proposal", "mail", boram, haru),
    publicKey("script", "mail", boram),
    publicKey("proposal", "mail", "담당자@보람상점.example"),
    publicKey("proposal", "mail", "담당자@하루공방.example"),
    publicKey("proposal", "a-purpose-that-takes-all-the-room-there-is-in-a-name", boram),
    publicKey("proposal", "mail", ""),
    publicKey("proposal", "mail", undefined),
  ];
  expect(new Set(keys).size).toBe(keys.length);
  for (const key of keys) expect(safeAssetKey(key)).toBe(key);
  expect(keys[0]).toMatch(/^proposal-/);
  // A newer document takes the older one's place.
  expect(publicKey("proposal", "mail", boram)).toBe(keys[0]);
});

it("lets nobody work out where the papers for a typed address stand, and sends it the same ones twice", () => {
  const [boram, haru] = ["a@boram.example", "a@haru.example"].map((email) => ({ brand: email, email }));
  if (!boram || !haru) return;
  const key = mailedKey("proposal", boram);
  expect(mailedKey("proposal", { ...boram, email: " A@boram.example" })).toBe(key);
  expect(mailedKey("proposal", haru)).not.toBe(key);
  expect(key).not.toBe(publicKey("proposal", "mail", boram.email));
  expect(mailedKey("proposal", { ...boram, id: "boram" })).toBe(publicKey("proposal", "mail", "boram"));
});
