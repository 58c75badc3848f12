import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { beforeAll, describe, expect, it } from "vitest";
import { codecByName } from "../contracts";
import { newRecord } from "../contracts/new-record";
import { createServer } from "./server";

/** Requests that no screen sends: what the server makes of a colleague's, and of a stranger's. */

const [PM, SUPERIOR, HARIN, TAERIN] = ["100001", "100004", "100005", "100006"];
/** Of the menus, this one has files alone. */
const CLERK = "100020";
const server = createServer();
const { controls, app } = server;
const ask = controls.requestAs.bind(controls);
beforeAll(() => ask(PM, "PATCH", `/records/staff/${CLERK}`, { menus: ["files"], menusFull: false }));

const NOBODY = { ok1ById: null, ok1At: null, okById: null, okAt: null, reject: null };
const leave = (id: string, fields: object) => {
  const page = { id, staff: HARIN, kind: "연차", from: "2026-08-20", to: "2026-08-20", at: "2026-08-11" };
  const { createdById: _, ...body } = codecByName.get("leaves")?.fromLegacy(page) ?? {};
  return { ...body, ...fields };
};

it.each([
  ["a member at its first step", HARIN, { status: "wait1" }, { status: "wait1" }],
  [
    "a member as agreed by the superior",
    HARIN,
    { status: "wait2", ok1ById: SUPERIOR, ok1At: "2026-08-11" },
    { status: "wait1", ...NOBODY },
  ],
  ["a member as approved", HARIN, { status: "ok" }, 403],
  [
    "the head of the company, above whom is nobody",
    PM,
    { status: "ok", okById: HARIN },
    { status: "ok", ...NOBODY },
  ],
  [
    "a member, called off before it began",
    HARIN,
    { status: "wait1", cancelStatus: "wait2" },
    { cancelStatus: null },
  ],
])("begins a leave that is asked for by %s where it belongs", async (name, who, fields, becomes) => {
  const id = `leave-${name.length}`;
  const { status, body } = await ask(who, "POST", "/records/leaves", leave(id, fields));
  if (typeof becomes === "number") expect(status).toBe(becomes);
  else expect(body).toMatchObject(becomes);
});

const approved = { status: "ok", by: HARIN, note: "가족 여행" } as const;
const calledOff = { kind: "del", by: HARIN, at: "2026-08-11", why: "", status: "wait1" } as const;

it.each<[string, string, object, object, number | object]>([
  ["the reason, by a colleague", TAERIN, approved, { note: "게임" }, 403],
  ["the reason, by its person", HARIN, approved, { note: "이사" }, { note: "이사" }],
  [
    "who agreed, by a colleague",
    TAERIN,
    { status: "wait1" },
    { ok1ById: SUPERIOR, ok1At: "2026-08-11" },
    403,
  ],
  ["why it was refused, by its person", HARIN, { status: "no", reject: "촬영" }, { reject: "" }, 403],
  [
    "its step, by the superior in another's name",
    SUPERIOR,
    { status: "wait1" },
    { status: "wait2", ok1ById: TAERIN, ok1At: "2020-01-01" },
    { status: "wait2", ok1ById: SUPERIOR, ok1At: expect.not.stringContaining("2020") },
  ],
  [
    "its step, by the superior with a reason",
    SUPERIOR,
    { status: "wait1" },
    { status: "no", reject: "촬영" },
    { status: "no", okById: SUPERIOR, reject: "촬영" },
  ],
  ["that it is called off, by a colleague", TAERIN, approved, { cancelStatus: "wait2" }, 403],
  [
    "that it is called off, by its person, past the superior",
    HARIN,
    approved,
    { cancelStatus: "wait2", cancelById: SUPERIOR, cancelOk1ById: SUPERIOR, cancelWhy: "촬영" },
    { cancelStatus: "wait1", cancelById: HARIN, cancelOk1ById: null, cancelWhy: "촬영" },
  ],
  [
    "the calling off, by its person",
    HARIN,
    { ...approved, change: calledOff },
    { cancelStatus: "wait2" },
    403,
  ],
  [
    "the calling off, by the superior",
    SUPERIOR,
    { ...approved, change: calledOff },
    { cancelStatus: "wait2", cancelOk1ById: PM },
    { cancelStatus: "wait2", cancelById: HARIN, cancelOk1ById: SUPERIOR },
  ],
])("takes of a leave %s", async (name, who, fields, patch, becomes) => {
  const id = `given-${name.length}`;
  const days = { kind: "연차", from: "2026-08-20", to: "2026-08-20", at: "2026-08-11" } as const;
  controls.seed("leaves", [{ id, staff: HARIN, ...days, ...fields }]);
  const { status, body } = await ask(who, "PATCH", `/records/leaves/${id}`, patch);
  if (typeof becomes === "number") expect(status).toBe(becomes);
  else expect(body).toMatchObject(becomes);
});

it.each([
  ["script-board-1", { [HARIN]: 200, [SUPERIOR]: 200, [CLERK]: 403, "": 401 }],
  ["proposal-board-1", { [HARIN]: 403, [SUPERIOR]: 200, [CLERK]: 403, "": 401 }],
  ["notice", { [HARIN]: 400, [PM]: 400 }],
])("publishes the page %s for those alone who may", async (key, answers) => {
  const path = `/v1/workspaces/kovarin/public-assets/${key}`;
  for (const [who, status] of Object.entries(answers)) {
    const headers = who && { Authorization: `Bearer ${controls.openSession(who).token}` };
    const reply = await app.request(path, { method: "PUT", body: '{"html":"<p>"}', headers: { ...headers } });
    expect([who, reply.status]).toEqual([who, status]);
  }
});

it.each([
  ["magazine/1/a.png", { [HARIN]: 200, [CLERK]: 403, "": 401 }],
  ["doc/a.png", { [HARIN]: 400, [PM]: 400 }],
  ["sales-plan", { [PM]: 400 }],
])("takes the public file %s from those alone who may", async (name, answers) => {
  for (const [who, status] of Object.entries(answers)) {
    const body = new FormData();
    body.set("visibility", "public");
    body.set("name", name);
    body.set("file", new File(["x"], "a.png", { type: "image/png" }));
    const headers = who && { Authorization: `Bearer ${controls.openSession(who).token}` };
    const reply = await app.request("/v1/workspaces/kovarin/objects", {
      method: "POST",
      body,
      headers: { ...headers },
    });
    expect([who, reply.status]).toEqual([who, status]);
  }
});

describe("text messages and files", () => {
  /** Has contracts and files, and neither text messages nor mail. */
  const FILER = "100019";
  /** Has text messages alone. */
  const TEXTER = "100018";
  const STRANGER = "";

  const send = async (who: string, request: string, body?: object | FormData) => {
    const [method = "", path] = request.split(" ");
    const headers = { ...(who && { Authorization: `Bearer ${controls.openSession(who).token}` }) };
    const content = body instanceof FormData ? body : JSON.stringify(body);
    const init = { method, headers, ...(content && { body: content }) };
    return app.request(`/v1/workspaces/kovarin${path}`, init);
  };
  const upload = async (who: string): Promise<string> => {
    const body = new FormData();
    body.set("visibility", "internal");
    body.set("name", `${who}.pdf`);
    body.set("file", new File(["%PDF"], "계약서.pdf", { type: "application/pdf" }));
    return (await (await send(who, "POST /objects", body)).json()).id;
  };
  const entry = (fields: object) => {
    const page = newRecord("files", { type: "file", name: "계약서.pdf", ...fields });
    const { createdById: _, createdAt: __, ...body } = codecByName.get("files")?.fromLegacy(page) ?? {};
    return body;
  };

  /** Of a colleague. */
  let stored = "";
  beforeAll(async () => {
    for (const [who, menus] of Object.entries({ [FILER]: ["files", "contract"], [TEXTER]: ["sms"] }))
      await ask(PM, "PATCH", `/records/staff/${who}`, { perm: "member", menus, menusFull: false });
    stored = await upload(TAERIN);
    controls.seed("files", [{ id: "quote", type: "file", name: "견적.pdf", path: stored }], TAERIN);
  });

  const text = { to: "01012345678", text: "안내" };
  const batch = { name: "", ad: false, text: "안내", items: [{ phone: "01012345678" }] };

  it.each<[request: string, without: string, answers: number[], body?: () => object]>([
    ["GET /sms/messages", FILER, [401, 403, 200, 200, 200]],
    ["GET /sms/health", FILER, [401, 403, 200, 200, 200]],
    ["POST /sms/send", FILER, [401, 403, 200, 200, 200], () => text],
    ["POST /sms/batches", FILER, [401, 403, 200, 200, 200], () => batch],
    ["GET /sms/batches", FILER, [401, 403, 200, 200, 200]],
    ["POST /sms/batches/none/cancel", FILER, [401, 403, 404, 404, 404]],
    ["GET /mail/batches", FILER, [401, 403, 200, 200, 200]],
    ["GET /records/files/quote", TEXTER, [401, 404, 200, 200, 200]],
    [`GET /objects/${TAERIN}.pdf/download`, TEXTER, [401, 404, 200, 200, 200]],
    ["PATCH /records/files/quote", TEXTER, [401, 404, 200, 200, 200], () => ({ name: "x", pmOnly: false })],
    ["POST /records/files", TEXTER, [401, 403, 200, 200, 200], () => entry({ path: stored })],
    // Only PMs hide a colleague's file, and find it then.
    ["POST /records/files", TEXTER, [401, 403, 403, 403], () => entry({ path: stored, pmOnly: true })],
    ["PATCH /records/files/quote", TEXTER, [401, 404, 403, 403, 200], () => ({ pmOnly: true })],
    ["PATCH /records/files/quote", TEXTER, [401, 404, 404, 404, 200], () => ({ pmOnly: false })],
    ["DELETE /records/files/quote", TEXTER, [401, 404, 403, 403, 200]],
  ])(
    "answers %s by a stranger, a member without the menu (%s), another, a lead and a PM with %j",
    async (request, without, answers, body) => {
      const got: number[] = [];
      for (const who of [STRANGER, without, HARIN, SUPERIOR, PM].slice(0, answers.length))
        got.push((await send(who, request, body?.())).status);
      expect(got).toEqual(answers);
    },
  );

  it("lets a member with the menu of contracts file a contract's PDF for PMs alone", async () => {
    const path = await upload(FILER);
    const filed = await send(FILER, "POST /records/files", entry({ path, doc: "contract", pmOnly: true }));
    const opened = [HARIN, PM].map(async (who) => (await send(who, `GET /objects/${path}/download`)).status);
    expect([filed.status, ...(await Promise.all(opened))]).toEqual([200, 404, 200]);
  });
});

it("does not start with a damaged key for the numbers of performers", () => {
  const data = mkdtempSync(join(tmpdir(), "company-"));
  writeFileSync(join(data, "payouts.key"), "");
  expect(() => createServer({ data, example: false })).toThrow("payouts.key");
  rmSync(data, { recursive: true });
});
