// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { createServer } from "../../../../company-server/server";
import type { Brand, Inquiry, Proposal } from "../../../../contracts";
import { newPage } from "../../../../tests/new-page";
import { ApiBackend } from "../../backend/api-adapter";
import { device } from "../base/device";
import { newStaff } from "../core/people";
import { readAnew } from "../core/records/save";
import { server } from "../core/server";
import { DB, S } from "../core/store";
import { runMigrations } from "./migrations";

const ME = "100001";

beforeEach(() => {
  localStorage.clear();
  newPage();
  server.client = undefined;
  vi.spyOn(console, "info").mockImplementation(() => {});
  vi.useFakeTimers({ now: new Date("2026-08-20T10:00:00"), toFake: ["Date"] });
});

const give = (name: "crm" | "inquiries" | "proposals" | "notes" | "mails", ...records: object[]) =>
  void (DB[name] as object[]).push(...records);

test("old records take the present shape once, however often it is tried", async () => {
  give("crm", { id: "c1", bizName: "이미 있음", bizCeo: "", owner: "100002" } satisfies Partial<Brand>);
  give("inquiries", {
    id: "i1",
    crmId: "c1",
    at: "2026-07-01T01:00:00.000Z",
    bizInfo: { name: "(주)여름", representative: "한여름" },
    files: [{ name: "등록증.pdf", path: "in/1", kind: "사업자등록증" }],
  } satisfies Partial<Inquiry>);
  const scenes = { "b:0": [{ id: "s", text: "문을 연다" }] };
  give("proposals", { id: "p1", brand: "여름", blocks: [], script: "옛 글", scenes } as unknown as Proposal);
  give("proposals", { id: "p2", blocks: [], script: "  " } as unknown as Proposal);
  for (const _ of [1, 2]) {
    device.remove("kvos_schema_ver");
    await runMigrations();
  }
  expect(DB.crm).toMatchObject([{ bizName: "이미 있음", bizCeo: "한여름", bizFrom: "ocr" }]);
  expect(DB.files).toMatchObject([{ path: "in/1", doc: "license", crm: "c1" }]);
  expect(DB.scripts).toMatchObject([{ fromProp: "p1", raw: "", script: "옛 글", scenes }]);
  expect(device.text("kvos_schema_ver")).toBe("4");
});

test("an address that was misread, and that somebody has taken out, does not come back", async () => {
  give("crm", { id: "c1", bizAddr: "", bizFrom: "hand", bizOk: true } satisfies Partial<Brand>);
  give("inquiries", { id: "i1", crmId: "c1", bizInfo: { address: "옆집" } } satisfies Partial<Inquiry>);
  await runMigrations();
  expect(DB.crm).toMatchObject([{ bizAddr: "", bizOk: true }]);
});

test("what was thrown away since does not come back from a new computer, and nobody hears of it", async () => {
  const company = createServer({ example: false });
  const { controls } = company;
  controls.seed("staff", [
    newStaff({ id: ME, name: "김하나", perm: "pm", workEmail: "hana@kovarin.example" }),
  ]);
  controls.seed("crm", [{ id: "c1", brand: "여름" }]);
  const files = ["a", "b"].map((path) => ({ name: `${path}.pdf`, path, kind: "사업자등록증" }));
  controls.seed("inquiries", [{ id: "i1", crmId: "c1", at: "2026-07-01T01:00:00.000Z", files }]);
  const { token } = controls.openSession(ME);
  const api = new ApiBackend({
    config: { baseUrl: "http://company.example", workspace: "kovarin" },
    getToken: () => token,
    fetchImpl: (async (url: string, init: RequestInit) =>
      company.app.fetch(new Request(url, init))) as typeof fetch,
  });
  const client = { connected: true, identity: { staffId: ME }, records: api.records };
  server.client = { ...client, getMeta: async () => null, setMeta: async () => {} };
  S.me = ME;
  const start = async () => {
    device.remove("kvos_schema_ver");
    await Promise.all((["staff", "crm", "inquiries", "files"] as const).map(readAnew));
    await runMigrations();
    return [
      device.text("kvos_schema_ver"),
      DB.files
        .map(({ path }) => path)
        .sort()
        .join(),
    ];
  };
  expect(await start()).toEqual(["4", "a,b"]);
  await controls.requestAs(ME, "DELETE", "/records/files/i1-f0");
  expect(await start()).toEqual(["4", "b"]);
});
