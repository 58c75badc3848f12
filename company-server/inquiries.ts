import { z } from "zod";
import { InquirySchema, newId } from "../contracts";
import type { Company } from "./company";
import { checked } from "./errors";
import { type App, readJson } from "./http";
import { newRecord } from "./kinds";

const Line = z.string().trim().max(300);
const Text = z.string().trim().max(10_000);

/** What an advertiser may fill in. Everything else of an inquiry is the server's. */
const Form = z.strictObject({
  mode: InquirySchema.shape.mode.default("ppl"),
  via: z.string().max(40).nullable().default(null),
  brand: Line.min(1),
  contact: Line.min(1),
  phone: Line.min(1),
  // As loose as the forms: whoever passed there must not be turned away here.
  email: Line.regex(/^[^\s@]+@[^\s@]+\.[^\s@]+$/, "메일 주소가 올바르지 않습니다."),
  signEmail: Line.default(""),
  taxEmail: Line.default(""),
  channels: z.array(Line).max(20).default([]),
  dealType: Line.default(""),
  product: Line.default(""),
  price: InquirySchema.shape.price.default(null),
  link: Text.default(""),
  usp: Text.default(""),
  wantDate: InquirySchema.shape.wantDate.default(null),
  dateTbd: z.string().max(4).default(""),
  format: Line.nullable().default(null),
  caution: Text.default(""),
  note: Text.default(""),
  turnstileToken: z.string().optional(),
});

/** Inquiries come from the public forms alone: anybody may send one, from any page. */
export function inquiryRoutes(open: App, company: Company): void {
  const inquiries = company.collections.of("inquiries");

  open.post("/public/inquiries", async (c) => {
    const { turnstileToken: _, ...form } = checked(Form, await readJson(c));
    const { kind } = inquiries;
    const now = company.nowIso();
    const id = newId();
    const received = { id, at: now, status: "new", source: "form", needsReview: false, needShip: false };
    const lists = { reuseScope: [], attachments: [] };
    const record = newRecord(kind, { ...form, ...received, ...lists }, { now, staffId: null });
    company.store.write(() => {
      inquiries.put(id, record);
      company.feed.add({ entity: "inquiries", entityId: id, op: "c", version: 1 });
    });
    return c.json({ ok: true, id });
  });
}
