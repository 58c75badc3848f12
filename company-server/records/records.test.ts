import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { describe, expect, it } from "vitest";
import { codecByName } from "../../contracts";
import { createServer } from "../server";
import { openLedger } from "../store/ledger";
import { RECORD_KINDS } from "./kinds";

const PM = "100001";
const [HARIN, TAERIN] = ["100005", "100006"];

/** A task as the page sends it when it makes one. */
function task(id: string, more = {}) {
  const page = { id, text: "제안서 쓰기", owner: HARIN, created: "2026-08-11" };
  const { createdById: _, ...body } = codecByName.get("tasks")?.fromLegacy(page) ?? {};
  return { ...body, ...more };
}

/** A leave as its applicant asks for it. */
function leave(fromOn: string) {
  const page = {
    id: "leave-new",
    staff: HARIN,
    kind: "연차",
    to: "2026-08-20",
    status: "wait1",
    at: "2026-08-11",
  };
  const { createdById: _, ...body } = codecByName.get("leaves")?.fromLegacy(page) ?? {};
  return { ...body, fromOn };
}

describe("records", () => {
  const server = createServer();
  const ask = server.controls.requestAs.bind(server.controls);

  it("refuses the second of two changes made from the same version", async () => {
    const { version } = (await ask(PM, "GET", "/records/tasks/task-shoot")).body;
    const change = (staffId: string, memo: string) =>
      ask(staffId, "PATCH", "/records/tasks/task-shoot", { memo }, { "If-Match": `"v${version}"` });
    expect(await change(HARIN, "하나")).toMatchObject({
      status: 200,
      body: { memo: "하나", version: version + 1 },
    });
    expect(await change(TAERIN, "둘")).toMatchObject({
      status: 409,
      body: { error: { code: "backend/conflict" } },
    });
    expect((await ask(PM, "GET", "/records/tasks/task-shoot")).body.memo).toBe("하나");
  });

  it.each([
    ["a colleague's staff record", "PATCH", "/records/staff/100006", { name: "나" }, 403, "fields"],
    ["an unknown key", "PATCH", "/records/tasks/task-meeting", { colour: "red" }, 400, "colour"],
    ["a key that the server writes", "POST", "/records/tasks", task("t-1", { version: 3 }), 400, "version"],
    [
      "an advertiser that does not exist",
      "PATCH",
      "/records/campaigns/camp-001",
      { crmId: "nobody" },
      400,
      "crmId",
    ],
    [
      "a notice to nobody",
      "POST",
      "/records/notes",
      { id: "n", toId: "1", at: "2026-08-11", title: "", desc: "", go: "", read: false },
      400,
      "toId",
    ],
    [
      "a private task for two",
      "POST",
      "/records/tasks",
      task("t-2", { private: true, coOwnerIds: [TAERIN] }),
      403,
      "rule",
    ],
    ["an id of 65 characters", "POST", "/records/tasks", task("x".repeat(65)), 400, "id"],
    ["the read of such an id", "GET", `/records/tasks/${"x".repeat(65)}`, undefined, 400, "id"],
    ["an unknown collection", "GET", "/records/secrets", undefined, 400, "secrets"],
    [
      "a status that does not exist",
      "PATCH",
      "/records/inquiries/inq-001",
      { status: "lost" },
      400,
      "status",
    ],
    [
      "a leave that ends before it begins",
      "POST",
      "/records/leaves",
      leave("2099-01-01"),
      400,
      "휴가 시작일이",
    ],
    ["more days for a leave", "PATCH", "/records/leaves/leave-001", { toOn: "2099-01-01" }, 403, "fields"],
    [
      "approval of one's own leave",
      "PATCH",
      "/records/leaves/leave-001",
      { status: "wait2" },
      403,
      "transition",
    ],
    ["the price list from a member", "PATCH", "/records/rates/rate-pklook", { price: 1 }, 403, "rule"],
    [
      "a folder within one that it holds",
      "PATCH",
      "/records/files/folder-shoots",
      { parentId: "folder-shoots-old" },
      400,
      "자기 아래",
    ],
    ["an If-Match that names nothing", "DELETE", "/records/tasks/task-100005-1", undefined, 400, "If-Match"],
  ])("refuses %s", async (_, method, path, body, status, word) => {
    const headers: Record<string, string> = method === "DELETE" ? { "If-Match": "latest" } : {};
    const answer = await ask(HARIN, method, path, body, headers);
    expect(answer.status).toBe(status);
    expect(answer.body.error.message).toContain(word);
  });

  it("takes inquiries from the public form alone", async () => {
    const { body } = await ask(PM, "GET", "/records/inquiries/inq-001");
    const copy = RECORD_KINDS.get("inquiries")
      ?.createSchema.strip()
      .parse({ ...body, id: "inq-own" });
    expect((await ask(PM, "POST", "/records/inquiries", copy)).status).toBe(403);
    const form = {
      mode: "ppl",
      via: "sales-plan",
      brand: "루담",
      contact: "김서아",
      phone: "010",
      email: "광고@브랜드.한국",
    };
    const send = (body: object) =>
      server.app.request("/public/inquiries", {
        method: "POST",
        headers: { Origin: "https://plan.example", "Content-Type": "application/json" },
        body: JSON.stringify(body),
      });
    const { id } = await (await send({ ...form, note: "", turnstileToken: "" })).json();
    expect((await ask(PM, "GET", `/records/inquiries/${id}`)).body).toMatchObject({
      ...form,
      source: "form",
      status: "new",
    });
    expect((await send({ ...form, status: "done" })).status).toBe(400);
    const sendMany = (body: object) =>
      Promise.all(Array.from({ length: 40 }, (_, index) => send({ ...body, note: `${index}` })));
    // What is refused for its content leaves the pace to whoever shares the address.
    expect((await sendMany({})).at(-1)?.status).toBe(400);
    const answers = await sendMany(form);
    expect(answers.filter(({ ok }) => ok).length).toBeGreaterThan(25);
    expect(answers.at(-1)?.status).toBe(429);
    expect(answers.at(-1)?.headers.get("Access-Control-Allow-Origin")).toBe("*");
  });

  it("lets the superior and then the head of the company approve a leave", async () => {
    const step = (staffId: string, status: string) =>
      ask(staffId, "PATCH", "/records/leaves/leave-001", { status });
    expect((await step("100008", "wait2")).status).toBe(403);
    expect((await step("100004", "wait2")).status).toBe(200);
    expect((await step("100004", "ok")).status).toBe(403);
    expect((await step(PM, "ok")).status).toBe(200);
  });

  it("answers a repeated create with the first reply, while the record lives", async () => {
    const note = {
      id: "n-1",
      toId: TAERIN,
      at: "2026-08-11",
      title: "확인 부탁",
      desc: "",
      go: "tasks",
      read: false,
    };
    const send = (body: object, key = "rec:notes:n-1") =>
      ask(HARIN, "POST", "/records/notes", body, { "Idempotency-Key": key });
    const first = await send(note);
    expect(first.status).toBe(200);
    // The sender cannot read the notice back: only the recorded reply tells that it arrived.
    expect((await ask(HARIN, "GET", "/records/notes/n-1")).status).toBe(404);
    expect(await send(note)).toEqual(first);
    expect((await send({ ...note, title: "다른 글" })).status).toBe(409);
    expect((await send(note, "another")).status).toBe(409);
    // The key is this record's: another one would get the wrong reply, or be written under it.
    expect((await send({ ...note, id: "n-2" })).status).toBe(409);
    await ask(TAERIN, "DELETE", "/records/notes/n-1");
    expect((await send(note)).status).toBe(409);
  });

  it("brings a deleted record back as it was, and makes a late delete fail", async () => {
    const path = "/records/tasks/t-back";
    const made = (await ask(HARIN, "POST", "/records/tasks", task("t-back"))).body;
    expect((await ask(HARIN, "DELETE", path, undefined, { "If-Match": '"v1"' })).status).toBe(200);
    expect((await ask(HARIN, "GET", path)).status).toBe(404);
    expect((await ask(HARIN, "POST", "/records/tasks", task("t-back"))).status).toBe(409);
    expect((await ask(TAERIN, "POST", `${path}/restore`)).status).toBe(403);
    const restored = await ask(HARIN, "POST", `${path}/restore`);
    expect(restored.body).toEqual({ ...made, version: 3, updatedAt: restored.body.updatedAt });
    expect((await ask(HARIN, "DELETE", path, undefined, { "If-Match": '"v1"' })).status).toBe(409);
    expect((await ask(HARIN, "POST", "/records/tasks/never/restore")).status).toBe(404);
  });

  it("keeps masked fields out of lists, single reads and replies to changes", async () => {
    const path = "/records/influencers/inf-001";
    const seen = [
      (await ask(HARIN, "GET", "/records/influencers")).body.items[0],
      (await ask(HARIN, "GET", path)).body,
      (await ask(HARIN, "PATCH", path, { followers: "13만" })).body,
    ];
    for (const record of seen) expect(record).not.toHaveProperty("phone");
    expect((await ask(PM, "GET", path)).body).toMatchObject({
      followers: "13만",
      phone: expect.stringMatching(/^010/),
    });
  });

  it("keeps the fee agreed for a round from members, until they cast somebody else", async () => {
    const idsOf = async (name: string): Promise<string[]> =>
      (await ask(PM, "GET", `/records/${name}`)).body.items.map(({ id }: { id: string }) => id);
    const [performer, another] = await idsOf("influencers");
    const path = `/records/campaigns/${(await idsOf("campaigns"))[0]}`;
    const fee = async () => (await ask(PM, "GET", path)).body.castFee;
    await ask(PM, "PATCH", path, { castId: performer, castFee: 140_000 });
    const { body } = await ask(HARIN, "PATCH", path, { castId: performer, note: "촬영 확정" });
    expect([body.note, "castFee" in body, await fee()]).toEqual(["촬영 확정", false, 140_000]);
    await ask(HARIN, "PATCH", path, { castId: another });
    expect(await fee()).toBeNull();
  });

  it("shows a private task to its owner alone, in lists and by itself", async () => {
    const sees = async (staffId: string) => {
      const { items } = (await ask(staffId, "GET", "/records/tasks?limit=1000")).body;
      const alone = await ask(staffId, "GET", "/records/tasks/task-private-1");
      return [items.some(({ id }: { id: string }) => id === "task-private-1"), alone.status];
    };
    expect(await sees(HARIN)).toEqual([true, 200]);
    for (const other of [PM, TAERIN]) expect(await sees(other)).toEqual([false, 404]);
  });

  it("gives people without the menu an empty list, and everybody their own notices", async () => {
    expect((await ask("100020", "GET", "/records/crm")).body.items).toEqual([]);
    const notices = (await ask(HARIN, "GET", "/records/notes")).body.items;
    expect(notices.length).toBeGreaterThan(0);
    expect(new Set(notices.map(({ toId }: { toId: string }) => toId))).toEqual(new Set([HARIN]));
  });

  it("pages through a list without losing or repeating a record", async () => {
    const ids: string[] = [];
    let cursor = "";
    do {
      const { body } = await ask(PM, "GET", `/records/crm?limit=77${cursor && `&cursor=${cursor}`}`);
      ids.push(...body.items.map(({ id }: { id: string }) => id));
      cursor = body.nextCursor ?? "";
      if (cursor) expect((await ask(PM, "GET", `/records/tasks?cursor=${cursor}`)).status).toBe(400);
    } while (cursor);
    expect(new Set(ids).size).toBe(200);
    expect(ids).toHaveLength(200);
  });

  it("gives proposals full of pictures in several pages, and each of them once", async () => {
    const lead = "그림".repeat(2_500_000);
    const added = ["large-1", "large-2", "large-3", "large-4"];
    server.controls.seed(
      "proposals",
      added.map((id) => ({ id, lead })),
    );
    const pages: string[][] = [];
    let cursor: string | undefined = "";
    while (cursor !== undefined) {
      const { body } = await ask(PM, "GET", `/records/proposals?limit=1000${cursor && `&cursor=${cursor}`}`);
      pages.push(body.items.map(({ id }: { id: string }) => id).filter((id: string) => added.includes(id)));
      cursor = body.nextCursor;
    }
    expect(pages.flat().toSorted()).toEqual(added);
    expect(Math.max(...pages.map(({ length }) => length))).toBe(2);
  });

  it("tells proposals from scripts where a file names one of them", async () => {
    const path = "/records/files/file-001";
    const link = async (scriptId: string | null) => (await ask(PM, "PATCH", path, { scriptId })).body;
    expect(await link("prop-001")).toMatchObject({ scriptId: null, proposalId: "prop-001" });
    expect(await link("script-001")).toMatchObject({ scriptId: "script-001", proposalId: null });
    await link("prop-001");
    expect(await link(null)).toMatchObject({ scriptId: null, proposalId: null });
    expect((await ask(PM, "PATCH", path, { scriptId: "neither" })).status).toBe(400);
  });

  it("shows the full numbers that a performer is paid by to PMs alone", async () => {
    const { items } = (await ask(PM, "GET", "/records/influencers")).body;
    const { id } = items.find(({ rrnMask }: { rrnMask: string | null }) => rrnMask);
    expect((await ask(HARIN, "POST", `/influencers/${id}/payout-reveal`)).status).toBe(403);
    const { body } = await ask(PM, "POST", `/influencers/${id}/payout-reveal`);
    expect(body.rrn).toMatch(/^\d{6}-\d{7}$/);
    expect((await ask(PM, "POST", "/influencers/nobody/payout-reveal")).status).toBe(404);
  });
});

it("sets those to off in the morning who forgot to, and nobody who has begun the day", async () => {
  let now = Date.parse("2026-08-11T18:00:00+09:00");
  const { controls } = createServer({ now: () => now });
  const at = (day: string, clock: string) => new Date(`2026-08-${day}T${clock}:00+09:00`).toISOString();
  const evening = { day: "2026-08-11", at: at("11", "18:00"), inAt: at("11", "09:00"), log: [] };
  const look = async () => {
    const { items } = (await controls.requestAs(PM, "GET", "/records/presence")).body;
    return items.flatMap(({ staffId, state }: { staffId: string; state: string }) =>
      ["100019", "100020"].includes(staffId) ? state : [],
    );
  };
  await look();
  controls.seed("presence", [
    { id: "100019", state: "field", ...evening },
    { id: "100020", state: "in", ...evening, at: at("12", "05:40"), day: "2026-08-12" },
  ]);
  now = Date.parse("2026-08-12T05:59:00+09:00");
  expect(await look()).toEqual(["field", "in"]);
  now += 60_000;
  expect(await look()).toEqual(["off", "in"]);
  const { body } = await controls.requestAs(PM, "GET", "/records/presence/100019");
  expect(body).toMatchObject({ at: evening.at, outAt: null, log: [] });
});

it("writes down whom it refused what", async () => {
  const data = mkdtempSync(join(tmpdir(), "company-"));
  const server = createServer({ data });
  const rate = { id: "r-1", groupName: "", item: "", spec: "", price: 1, note: "" };
  await server.controls.requestAs(HARIN, "POST", "/records/rates", rate);
  await server.controls.requestAs(HARIN, "DELETE", "/records/rates/rate-street");
  server.close();

  const ledger = openLedger(data);
  const noted = [...ledger.load()]
    .filter(({ space }) => space === "audit")
    .map(({ text }) => JSON.parse(text));
  expect(noted).toMatchObject([
    { staffId: HARIN, action: "create", target: "rates/r-1" },
    { staffId: HARIN, action: "delete", target: "rates/rate-street" },
  ]);
  ledger.close();
  rmSync(data, { recursive: true });
});
