import { describe, expect, test } from "vitest";
import type { PageRecord, WireRecord } from "../entity";
import { codecByName } from "../registry";
import { filesCodec } from "./files";
import { inquiriesCodec } from "./inquiries";

const page = (fields: object) => ({ id: "a", ...fields }) as PageRecord;

const attachments = (record: WireRecord) => record.attachments as Record<string, unknown>[];

describe("files", () => {
  test.each([
    [{ at: "2026-08-11" }, { createdAt: "2026-08-11T00:00:00.000Z" }],
    [{ at: "2026/08/11" }, { createdAt: null }],
    [{ type: "Folder" }, { type: "file" }],
    [{ size: 2048 }, { size: "2048" }],
    [{ size: "" }, { size: null }],
    [{ size: "12KB" }, { size: "12KB" }],
    [{ hue: 0 }, { hue: 0 }],
    [{ driveStub: "true" }, { driveStub: false }],
    [{ taskreq: "r1" }, { taskReqId: "r1" }],
    [{ taskreq: null }, { taskReqId: null }],
    [{}, { tags: [], name: "", type: "file" }],
  ])("the page's %j is sent as %j", (given, sent) => {
    expect(filesCodec.fromLegacy(page(given))).toMatchObject(sent);
  });

  test("the link to a task request travels only where there is one", () => {
    expect(filesCodec.fromLegacy(page({}))).not.toHaveProperty("taskReqId");
    expect(filesCodec.toLegacy({ id: "a", taskReqId: null })).not.toHaveProperty("taskreq");
    expect(filesCodec.toLegacy({ id: "a", taskReqId: "r1" })).toHaveProperty("taskreq", "r1");
  });

  test("a name shows the ending that the file has, and whole letters where it comes from a Mac", () => {
    const name = "견적서\u202efdp.exe".normalize("NFD");
    expect(codecByName.get("files")?.forScreens({ id: "a", name })).toHaveProperty("name", "견적서fdp.exe");
    const attachment = attachments(inquiriesCodec.fromLegacy(page({ files: [{ name }] })))[0];
    const inquiry = { id: "a", attachments: [attachment, { ...attachment, state: "failed" }] };
    expect(codecByName.get("inquiries")?.forScreens(inquiry)).toMatchObject({
      files: [{ name: "견적서fdp.exe" }],
      uploadFails: [{ name: "견적서fdp.exe" }],
    });
  });

  test("a proposal's file shows its proposal as its document", () => {
    const wire = { id: "a", scriptId: null, proposalId: "p1", createdAt: "2026-08-11T23:30:00.000Z" };
    const read = filesCodec.toLegacy(wire);
    expect(read).toMatchObject({ script: "p1", at: "2026-08-11" });
    expect(codecByName.get("files")?.forScreens(wire)).toHaveProperty("at", "2026-08-12");
    expect(filesCodec.fromLegacy(read)).toMatchObject({ scriptId: "p1", proposalId: null });
  });
});

test.each(["uploads", "magazineIssues", "publicLinks", "channels"])("%s know who made them", (name) => {
  const read = codecByName.get(name)?.forScreens({ id: "a", createdById: "100001" });
  expect(read).toHaveProperty("by", "100001");
});

describe("inquiries", () => {
  test.each([
    [{ mode: "Seeding" }, { mode: "ppl" }],
    [{ mode: "seeding" }, { mode: "seeding" }],
    [{ dateTbd: true }, { dateTbd: "true" }],
    [{ dateTbd: false }, { dateTbd: "" }],
    [{ dateTbd: "미정" }, { dateTbd: "미정" }],
    [
      { price: "30000", maxCreators: "3" },
      { price: 0, maxCreators: null },
    ],
    [{ price: Number.NaN }, { price: 0 }],
    [{ seeding: null }, { seeding: null }],
  ])("the page's %j is sent as %j", (given, sent) => {
    expect(inquiriesCodec.fromLegacy(page(given))).toMatchObject(sent);
  });

  test("answers that a form left out are read as empty, not as missing", () => {
    const none = {
      price: null,
      wantDate: null,
      endDate: null,
      mode: null,
      maxCreators: null,
      seedBudget: null,
    };
    expect(inquiriesCodec.toLegacy({ id: "a", ...none })).toMatchObject({
      price: 0,
      wantDate: "",
      dateTbd: "",
      endDate: "",
      mode: "ppl",
      maxCreators: 0,
      seedBudget: 0,
      channels: [],
      format: null,
    });
  });

  test("structured answers that the page never had are not blanked", () => {
    expect(inquiriesCodec.fromLegacy(page({}))).not.toHaveProperty("seeding");
  });

  test("files and failed uploads travel in one list and part again", () => {
    const at = "2026-08-11T01:02:03.000Z";
    const files = [
      { name: "등록증.pdf", path: "inq/1.pdf", kind: "사업자등록증" },
      { name: "제품.png", path: "", kind: "제품 사진" },
    ];
    const uploadFails = [{ name: "통장.png", kind: "통장 사본", code: "", reason: "너무 큼" }];
    const record = page({ at, files, uploadFails });
    const sent = inquiriesCodec.fromLegacy(record);

    expect(
      attachments(sent).map((one) => [one.state, one.legacyPath, one.failureCode, one.createdAt]),
    ).toEqual([
      ["uploaded", "inq/1.pdf", null, at],
      ["uploaded", null, null, at],
      ["failed", null, null, at],
    ]);
    expect(inquiriesCodec.toLegacy(sent)).toMatchObject({ files, uploadFails });
    const again = attachments(inquiriesCodec.fromLegacy(record));
    expect(new Set([...attachments(sent), ...again].map(({ id }) => id)).size).toBe(6);
  });

  test("entries that are no attachments are left out", () => {
    const shown = inquiriesCodec.toLegacy({ id: "a", attachments: [null, "x", { state: "failed" }] });
    expect(shown).toMatchObject({ files: [], uploadFails: [{ name: "", kind: "", code: "", reason: "" }] });
  });
});
