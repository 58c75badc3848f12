import { expect, test } from "vitest";
import type { Inquiry } from "../../../../contracts";
import { newRecord } from "../../../../contracts/new-record";
import { inquiriesFor, ordersOf } from "./orders";

const inquiry = (id: string, day: string, fields: Partial<Inquiry> = {}): Inquiry =>
  newRecord("inquiries", { id, crmId: "b1", scriptId: `s-${id}`, at: `${day}T01:00:00.000Z`, ...fields });

const cream = inquiry("cream", "2026-03-02");
const ampoule = inquiry("ampoule", "2027-03-02");
const scripts = [
  newRecord("scripts", { id: "s-cream", proj: "p1", inq: "cream" }),
  newRecord("scripts", { id: "s-ampoule", proj: "p2", inq: "ampoule" }),
];

test.each([
  ["the inquiry that it names", { inq: "cream", proj: "p2", at: "2027-04-01" }, "cream"],
  ["that of its project", { proj: "p1", at: "2027-04-01" }, "cream"],
  ["the last that had come, in a project of a won proposal", { proj: "won", at: "2027-03-02" }, "ampoule"],
  ["the last that had come by its day", { at: "2027-03-01" }, "cream"],
  ["the last that had come by its hour", { at: "2027-03-02T00:30:00.000Z" }, "cream"],
  ["the first, made before any", { at: "2025-01-01" }, "cream"],
  ["the newest, made on no known day", {}, "ampoule"],
])("what was made belongs to %s", (_, made, order) => {
  const elsewhere = inquiry("other", "2027-03-20", { crmId: "b2" });
  const asked = inquiry("asked", "2027-03-10", { scriptId: null });
  const inquiries = [cream, asked, elsewhere, ampoule];
  expect(ordersOf("b1", { inquiries, scripts, campaigns: [] })(made)?.id).toBe(order);
});

test("whoever asks again orders nothing new, but tells about what is made from then on", () => {
  const asked = inquiry("asked", "2027-03-10", { scriptId: null });
  const records = { inquiries: [asked, cream], scripts, campaigns: [] };
  const made = [{ proj: "p1", at: "2027-04-01" }, { at: "2026-03-03" }, { at: "2027-03-10" }, {}];
  expect(made.map((one) => ordersOf("b1", records)(one)?.id)).toEqual(Array(4).fill("cream"));
  expect(made.map((one) => inquiriesFor("b1", records)(one)?.id)).toEqual([
    "cream",
    "cream",
    "asked",
    "asked",
  ]);
});

test("a round that was there before any form tells of an order without one", () => {
  const campaigns = [newRecord("campaigns", { crm: "b1", at: "2026-01-05" })];
  const orderOf = ordersOf("b1", { inquiries: [cream], scripts, campaigns });
  const made = [{ at: "2026-02-01" }, { at: "2026-03-02" }, { script: "s-cream", at: "2026-02-01" }];
  expect(made.map((one) => orderOf(one)?.id)).toEqual([undefined, "cream", "cream"]);
});
