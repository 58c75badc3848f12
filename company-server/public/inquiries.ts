import { createHash } from "node:crypto";
import { html } from "hono/html";
import { z } from "zod";
import { InquirySchema, newId, type WireRecord } from "../../contracts";
import { amountIn } from "../../contracts/amounts";
import { numbersIn } from "../../contracts/written-numbers";
import type { Company } from "../company";
import { invalid } from "../errors";
import { keepFile } from "../files/stored-files";
import { type App, readForm, readJson } from "../http";
import { addByServer } from "../records/changes";
import { isDeleted } from "../records/kinds";
import { checkedForm, FILE_MB, refuseForm } from "./forms";
import type { Readings } from "./inquiry-readings";
import { showPage } from "./pages";
import { FORM_PATHS } from "./site";

const FILES_MAX = 10;
const FILE_MAX = FILE_MB * 1024 * 1024;
/** Whoever sends the same once more within this time has pressed twice, or heard nothing of the first. */
const AGAIN_MS = 10 * 60_000;

const Line = z.string().trim().max(300);
const Text = z.string().trim().max(10_000);
const { shape } = InquirySchema;
// As loose as the forms: whoever passed there must not be turned away here.
const Email = Line.regex(/^[^\s@]+@[^\s@]+\.[^\s@]+$/, "메일 주소가 올바르지 않습니다.");
/** A form without a script sends numbers and yes or no as text, and nothing as an empty one. */
const number = (schema: z.ZodType<number | null>, read: (text: string) => number | undefined) =>
  z.preprocess((value) => (typeof value === "string" ? read(value) || null : value), schema.default(null));
const countIn = (text: string): number | undefined => numbersIn(text)[0]?.value;
const Day = z.preprocess((value) => value || null, shape.wantDate.default(null));
const Ticked = z.preprocess((value) => value === true || value === "on", z.boolean());

/** What an advertiser may fill in. Everything else of an inquiry is the server's. */
const Advertiser = z.strictObject({
  source: z.literal("form").default("form"),
  mode: shape.mode.default("ppl"),
  via: z.string().max(40).nullable().default(null),
  brand: Line.min(1),
  contact: Line.min(1),
  phone: Line.min(1),
  email: Email,
  signEmail: Line.default(""),
  taxEmail: Line.default(""),
  channels: z.array(Line).max(20).default([]),
  dealType: Line.default(""),
  product: Line.default(""),
  price: number(shape.price, amountIn),
  link: Text.default(""),
  usp: Text.default(""),
  wantDate: Day,
  dateTbd: z.string().max(4).default(""),
  format: Line.nullable().default(null),
  reuse: Line.nullable().default(null),
  reuseScope: z.array(Line).max(20).default([]),
  model: Text.nullable().default(null),
  caution: Text.default(""),
  note: Text.default(""),
  endDate: Day,
  maxCreators: number(shape.maxCreators, countIn),
  seedBudget: number(shape.seedBudget, amountIn),
  seedTier: Line.nullable().default(null),
  seedCat: Line.nullable().default(null),
  needShip: Ticked,
  seeding: z.json().default(null),
  turnstileToken: z.string().optional(),
});

/** A creator who wants to join the company's programme. */
const Creator = z.strictObject({
  source: z.literal("bridge"),
  brand: Line.min(1),
  email: z.union([z.literal(""), Email]).default(""),
  phone: Line.default(""),
  channels: z.array(Line).max(20).default([]),
  note: Text.default(""),
  turnstileToken: z.string().optional(),
});

const LISTS = ["channels", "reuseScope"];

interface Sent {
  fields: unknown;
  files: { kind: string; file: File }[];
}

/** The fields of a browser's form as a script would send them. The name of a file's field says what the file is. */
function sentIn(form: FormData): Sent {
  const fields: Record<string, unknown> = {};
  const files: Sent["files"] = [];
  for (const [name, value] of form) {
    // A field in which nothing was chosen sends a file without a name.
    if (value instanceof File) {
      if (value.name || value.size > 0) files.push({ kind: name.slice(0, 60), file: value });
    } else
      fields[name] = LISTS.includes(name)
        ? form.getAll(name).filter(Boolean)
        : value.replaceAll("\r\n", "\n");
  }
  return { fields, files };
}

/** Inquiries come from the public forms alone: anybody may send one, from any page. */
export function inquiryRoutes(open: App, company: Company, readings: Readings): void {
  /** Keeps what came with a form. */
  const attach = (id: string, { kind, file }: Sent["files"][number], content: Uint8Array): WireRecord => {
    const path = newId();
    const type = file.type || "application/octet-stream";
    keepFile(company, { id: path, name: `inquiries/${id}/${file.name}`, type }, content);
    return {
      id: newId(),
      name: file.name.slice(0, 200) || "첨부",
      kind,
      state: "uploaded",
      objectId: path,
      failureCode: null,
      failureReason: null,
      createdAt: company.nowIso(),
      legacyPath: path,
    };
  };

  /** What came lately, by its content. */
  const lately = new Map<string, { id: string; at: number }>();
  const knownAs = (content: string): string | undefined => {
    for (const [known, { at }] of lately) if (company.now() - at > AGAIN_MS) lately.delete(known);
    const id = lately.get(content)?.id;
    const record = id && company.collections.of("inquiries").get(id)?.record;
    return record && !isDeleted(record) ? id : undefined;
  };

  open.on("POST", ["/public/inquiries", ...FORM_PATHS], async (c) => {
    const isForm = /^(multipart\/form-data|application\/x-www-form-urlencoded)/.test(
      c.req.header("Content-Type") ?? "",
    );
    const { fields, files } = isForm
      ? sentIn(await readForm(c))
      : { fields: await readJson(c), files: [] as Sent["files"] };
    if (files.length > FILES_MAX) throw invalid(`파일은 ${FILES_MAX}개까지 보낼 수 있습니다.`);
    const large = files.filter(({ file }) => file.size > FILE_MAX);
    if (large.length)
      throw refuseForm(
        Object.fromEntries(
          large.map(({ kind }) => [kind, `${FILE_MB}MB를 넘는 파일입니다. 줄여서 다시 골라 주세요.`]),
        ),
      );
    const isCreator = (fields as { source?: unknown } | null)?.source === "bridge";
    const { turnstileToken: _, ...form } = checkedForm(isCreator ? Creator : Advertiser, fields);
    const contents = await Promise.all(
      files.map(async ({ file }) => new Uint8Array(await file.arrayBuffer())),
    );

    const content = createHash("sha256").update(JSON.stringify([form, files.map(({ kind }) => kind)]));
    for (const file of contents) content.update(file);
    const key = content.digest("base64url");
    const known = knownAs(key);
    const id = known ?? newId();
    if (!known) {
      company.store.write(() => {
        const attachments = files.map((sent, index) => attach(id, sent, contents[index] as Uint8Array));
        addByServer(company, "inquiries", { ...EMPTY, ...form, id, at: company.nowIso(), attachments });
      });
      lately.set(key, { id, at: company.now() });
      readings.expect(id);
    }
    if (!c.req.header("Accept")?.includes("text/html")) return c.json({ ok: true, id });
    const body = html`<h1>접수됐습니다</h1>
      <p class="lead">영업일 1일 안에 연락드리겠습니다.</p>`;
    return showPage(c, "접수됐습니다", body);
  });
}

/** What a form may leave out and a record may not. */
const EMPTY = {
  status: "new",
  contact: "",
  signEmail: "",
  taxEmail: "",
  dealType: "",
  product: "",
  link: "",
  usp: "",
  dateTbd: "",
  reuseScope: [],
  caution: "",
  needsReview: false,
  needShip: false,
};
