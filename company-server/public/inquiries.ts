import { createHash } from "node:crypto";
import { html } from "hono/html";
import { z } from "zod";
import { InquirySchema, newId, type WireRecord } from "../../contracts";
import { amountIn } from "../../contracts/amounts";
import { REPLY_WITHIN } from "../../contracts/settings";
import { numbersIn } from "../../contracts/written-numbers";
import { type ComingFile, readForm, readJson, UPLOAD_LIMIT } from "../bodies";
import type { Company } from "../company";
import { invalid, listUpTo, textUpTo } from "../errors";
import type { App, Call } from "../http";
import { addByServer } from "../records/changes";
import { checkedForm, FILE_MB, fileTypeOf, refuseForm } from "./forms";
import type { Readings } from "./inquiry-readings";
import { fileRoom } from "./pace";
import { showPage } from "./pages";
import { FORM_PATHS } from "./site";

const FILES_MAX = 10;
const FILE_MAX = FILE_MB * 1024 * 1024;
/** Bytes for all that is typed into one form: staff load every inquiry at the start of their day. */
const TYPED_MAX = 50 * 1024;
/** Whoever sends the same once more within this time has pressed twice, or heard nothing of the first. */
const AGAIN_MS = 10 * 60_000;

const LINE_MAX = 300;
const Line = textUpTo(LINE_MAX).trim();
const Text = textUpTo(10_000).trim();
const Names = listUpTo(20, Line).default([]);
const { shape } = InquirySchema;
// As loose as the forms: whoever passed there must not be turned away here.
const Email = Line.regex(/^[^\s@]+@[^\s@][^\s@.]*\.[^\s@]+$/, "메일 주소가 올바르지 않습니다.");
/** A form without a script sends numbers and yes or no as text, and nothing as an empty one. */
const number = (schema: z.ZodType<number | null>, read: (text: string) => number | undefined) =>
  z.preprocess(
    (value) => (typeof value === "string" && value.length <= LINE_MAX ? read(value) || null : value),
    schema.default(null),
  );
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
  channels: Names,
  dealType: Line.default(""),
  product: Line.default(""),
  price: number(shape.price, amountIn),
  link: Text.default(""),
  usp: Text.default(""),
  wantDate: Day,
  dateTbd: z.string().max(4).default(""),
  format: Line.nullable().default(null),
  reuse: Line.nullable().default(null),
  reuseScope: Names,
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
  channels: Names,
  note: Text.default(""),
  turnstileToken: z.string().optional(),
});

const LISTS = ["channels", "reuseScope"];
const FORM_TYPE = /^(multipart\/form-data|application\/x-www-form-urlencoded)/i;

/** A file that came with a form. What it holds lies in the store. */
interface SentFile {
  /** What the file is: the name of its field says so. */
  kind: string;
  name: string;
  type: string;
  key: string;
  /** Of its content. Missing where the hour had no room left: then nothing is kept of it. */
  hash?: string;
  room: ReturnType<ReturnType<typeof fileRoom>>;
}

/** The fields of a browser's form as a script would send them. */
function fieldsIn(form: FormData): Record<string, unknown> {
  const fields: Record<string, unknown> = {};
  for (const [name, value] of form)
    if (typeof value === "string")
      fields[name] = LISTS.includes(name)
        ? form.getAll(name).filter(Boolean)
        : value.replaceAll("\r\n", "\n");
  return fields;
}

/** Inquiries come from the public forms alone: anybody may send one, from any page. */
export function inquiryRoutes(open: App, company: Company, readings: Readings): void {
  const roomForFile = fileRoom(company);
  const drop = async ({ key, room }: SentFile) => {
    await company.store.removeFile(key);
    room.giveBack();
  };

  const attach = (id: string, { kind, name, type, key, hash }: SentFile): WireRecord => {
    const stored = hash ? key : null;
    if (stored)
      company.spaces.files.put(key, {
        id: key,
        name: `inquiries/${id}/${name}`,
        visibility: "internal",
        type,
      });
    return {
      id: newId(),
      name: name.slice(0, 200),
      kind,
      state: stored ? "uploaded" : "failed",
      objectId: stored,
      failureCode: stored ? null : "no-room",
      failureReason: stored ? null : "한 시간에 받을 수 있는 파일을 넘었습니다.",
      createdAt: company.nowIso(),
      legacyPath: stored,
    };
  };

  /** Takes a form in, and its files into the store: they are never held in memory. */
  const takeForm = async (c: Call, files: SentFile[]): Promise<unknown> => {
    if (!FORM_TYPE.test(c.req.header("Content-Type") ?? "")) return readJson(c);
    const faults: Record<string, string> = {};
    const take = async ({ field, name, content, isCut }: ComingFile) => {
      // A field in which nothing was chosen sends a file without a name.
      if (!name) return;
      const type = fileTypeOf(name);
      if (!type) {
        faults[field] = "사진이나 PDF가 아닙니다. 다시 골라 주세요.";
        return;
      }
      const file: SentFile = { kind: field.slice(0, 60), name, type, key: newId(), room: roomForFile() };
      files.push(file);
      await company.store.takeFile(file.key, noted(content, file));
      if (!file.hash) await drop(file);
      if (isCut()) faults[field] = `${FILE_MB}MB를 넘는 파일입니다. 줄여서 다시 골라 주세요.`;
    };
    const form = await readForm(c, { limit: UPLOAD_LIMIT, fileMax: FILE_MAX, filesMax: FILES_MAX, take });
    if (Object.keys(faults).length) throw refuseForm(faults);
    return fieldsIn(form);
  };

  /** What came lately, by its content. */
  const lately = new Map<string, { id: string; at: number }>();
  const knownAs = (content: string): string | undefined => {
    for (const [known, { at }] of lately) if (company.now() - at > AGAIN_MS) lately.delete(known);
    const id = lately.get(content)?.id;
    return id && company.collections.of("inquiries").getLiving(id) ? id : undefined;
  };

  /** Enters what was sent, once. Gives the inquiry, and whether it is a new one. */
  const enter = (c: Call, fields: unknown, files: readonly SentFile[]): { id: string; isNew: boolean } => {
    const isCreator = (fields as { source?: unknown } | null)?.source === "bridge";
    const { turnstileToken: _, ...form } = checkedForm(isCreator ? Creator : Advertiser, fields);
    const content = JSON.stringify([form, files.map(({ kind, name, hash }) => [kind, name, hash])]);
    if (Buffer.byteLength(content) > TYPED_MAX) throw invalid("너무 깁니다. 조금 줄여 주세요.");
    const key = createHash("sha256").update(content).digest("base64url");
    const known = knownAs(key);
    if (known) return { id: known, isNew: false };
    c.get("countForm")();
    const id = newId();
    company.store.write(() => {
      const attachments = files.map((file) => attach(id, file));
      addByServer(company, "inquiries", { ...EMPTY, ...form, id, at: company.nowIso(), attachments });
    });
    lately.set(key, { id, at: company.now() });
    readings.expect(id);
    return { id, isNew: true };
  };

  open.on("POST", ["/public/inquiries", ...FORM_PATHS], async (c) => {
    const files: SentFile[] = [];
    let entered: ReturnType<typeof enter> | undefined;
    try {
      entered = enter(c, await takeForm(c, files), files);
    } finally {
      if (!entered?.isNew) await Promise.all(files.map(drop));
    }
    const missing = files.flatMap(({ name, hash }) => (hash ? [] : [name]));
    const notice = missing.length
      ? `지금은 파일을 받지 못했습니다 (${missing.join(", ")}). 다시 보내지 마시고, 담당자가 연락드리면 그때 전해 주세요.`
      : undefined;
    if (!c.req.header("Accept")?.includes("text/html")) return c.json({ ok: true, id: entered.id, notice });
    const body = html`<h1>접수됐습니다</h1>
      <p class="lead">${REPLY_WITHIN} 안에 연락드리겠습니다.</p>${notice && html`<p class="fault notice">${notice}</p>`}`;
    return showPage(c, "접수됐습니다", body);
  });
}

/** Hands on what a file holds as long as there is room for it. */
async function* noted(content: AsyncIterable<Uint8Array>, file: SentFile): AsyncGenerator<Uint8Array> {
  const hash = createHash("sha256");
  for await (const piece of content) {
    if (!file.room.take(piece.length)) return;
    hash.update(piece);
    yield piece;
  }
  file.hash = hash.digest("base64url");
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
