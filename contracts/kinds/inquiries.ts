import { z } from "zod";
import { codec, type Entity, usual } from "../entity";
import {
  BizStateSchema,
  type EnumOf,
  InquiryModeSchema,
  InquiryStatusSchema,
  ScriptStateSchema,
} from "../enums";
import {
  asStored,
  ifAny,
  isTrue,
  listIn,
  nameAsRead,
  numberOr,
  orDefault,
  orNull,
  partsOf,
  recordIn,
  recordsIn,
  textIn,
  textOrNull,
  textsIn,
} from "../values";
import { DateOnly, IsoDateTime, Money, managedOnly } from "../wire";
import {
  attachmentsOf,
  filesIn,
  InquiryAttachmentSchema,
  type InquiryFile,
  type InquiryUploadFail,
  uploadFailsIn,
} from "./attachments";

export const InquirySchema = z.strictObject({
  id: z.string(),
  status: InquiryStatusSchema,
  brand: z.string(),
  contact: z.string(),
  email: z.string(),
  phone: z.string(),
  signEmail: z.string(),
  taxEmail: z.string(),
  channels: z.array(z.unknown()),
  dealType: z.string(),
  product: z.string(),
  price: Money.nullable(),
  link: z.string(),
  usp: z.string(),
  wantDate: DateOnly.nullable(),
  dateTbd: z.string(),
  format: z.string().nullable(),
  reuse: z.string().nullable(),
  reuseScope: z.array(z.unknown()),
  model: z.string().nullable(),
  caution: z.string(),
  note: z.string(),
  at: IsoDateTime,
  needsReview: z.boolean(),
  source: z.string(),
  via: z.string().nullable(),
  mode: InquiryModeSchema.nullable(),
  endDate: DateOnly.nullable(),
  maxCreators: z.number().int().min(0).nullable(),
  seedBudget: z.number().int().min(0).nullable(),
  seedTier: z.string().nullable(),
  seedCat: z.string().nullable(),
  needShip: z.boolean(),
  bizInfo: z.unknown().nullable(),
  bizInfoFrom: z.string().nullable(),
  bizState: BizStateSchema.nullable(),
  bizInfoError: z.string().nullable(),
  script: z.string().nullable(),
  scriptFormat: z.string().nullable(),
  scriptState: ScriptStateSchema.nullable(),
  scriptError: z.string().nullable(),
  marketing: z.unknown().nullable(),
  marketingError: z.string().nullable(),
  noriveId: z.string().nullable(),
  noriveAt: IsoDateTime.nullable(),
  noriveError: z.string().nullable(),
  seeding: z.unknown().nullable().default(null),
  crmId: z.string().nullable(),
  scriptId: z.string().nullable(),
  attachments: z.array(InquiryAttachmentSchema),
  ...managedOnly("version", "createdAt", "updatedAt", "deletedAt", "deletedById"),
});

export const inquiriesEntity: Entity = {
  ...usual,
  name: "inquiries",
  model: "Inquiry",
  schema: InquirySchema,
  sortKey: "at",
};

/** What the server read from the business licence. */
export interface BizInfo {
  name?: string;
  representative?: string;
  bizNum?: string;
  address?: string;
}

/** Notes for staff; never shown to the advertiser. */
export interface MarketingNote {
  target?: string;
  insight?: string;
  hook?: string;
  caution?: string;
  recommend?: { name: string; why: string }[];
}

export interface Inquiry {
  id: string;
  status: EnumOf<"inquiryStatus">;
  brand: string;
  contact: string;
  email: string;
  phone: string;
  signEmail: string;
  taxEmail: string;
  channels: string[];
  dealType: string;
  product: string;
  price: number;
  link: string;
  usp: string;
  wantDate: string;
  /** Filled when the upload day is still open. */
  dateTbd: string;
  format: string | null;
  reuse: string | null;
  reuseScope: string[];
  model: string | null;
  caution: string;
  note: string;
  files: InquiryFile[];
  uploadFails: InquiryUploadFail[];
  at: string;
  needsReview: boolean;
  source: string;
  via: string | null;
  mode: EnumOf<"inquiryMode">;
  endDate: string;
  maxCreators: number;
  seedBudget: number;
  seedTier: string | null;
  seedCat: string | null;
  needShip: boolean;
  bizInfo: BizInfo | null;
  bizInfoFrom: string | null;
  /** Open text: a reading under way may carry a word of its own. */
  bizState: string | null;
  bizInfoError: string | null;
  /** Draft written by the server, not a link. */
  script: string | null;
  scriptFormat: string | null;
  scriptState: EnumOf<"scriptState"> | null;
  scriptError: string | null;
  marketing: MarketingNote | null;
  marketingError: string | null;
  noriveId: string | null;
  noriveAt: string | null;
  noriveError: string | null;
  /** Sent back only when the record has the key. */
  seeding?: unknown;
  crmId: string | null;
  scriptId: string | null;
}

const someText = ifAny(textIn);
const bizInfoOf = partsOf<BizInfo>({
  name: someText,
  representative: someText,
  bizNum: someText,
  address: someText,
});
const adviceOf = partsOf<{ name: string; why: string }>({ name: textIn, why: textIn });
const marketingOf = partsOf<MarketingNote>({
  target: someText,
  insight: someText,
  hook: someText,
  caution: someText,
  recommend: ifAny((list) => recordsIn(list, adviceOf)),
});

const named = <File extends { name: string }>(file: File): File => ({ ...file, name: nameAsRead(file.name) });

/** Older records hold a yes or no. */
function dateTbdText(value: unknown): string {
  if (typeof value === "string") return value;
  return value === true ? "true" : "";
}

export const inquiriesCodec = codec<z.infer<typeof InquirySchema>, Inquiry>({
  name: "inquiries",
  toLegacy: (wire) => ({
    id: wire.id,
    status: wire.status,
    brand: wire.brand,
    contact: wire.contact,
    email: wire.email,
    phone: wire.phone,
    signEmail: wire.signEmail,
    taxEmail: wire.taxEmail,
    channels: asStored(wire.channels, []),
    dealType: wire.dealType,
    product: wire.product,
    price: orDefault(wire.price, 0),
    link: wire.link,
    usp: wire.usp,
    wantDate: orDefault(wire.wantDate, ""),
    dateTbd: orDefault(wire.dateTbd, ""),
    format: orNull(wire.format),
    reuse: orNull(wire.reuse),
    reuseScope: asStored(wire.reuseScope, []),
    model: orNull(wire.model),
    caution: wire.caution,
    note: wire.note,
    files: filesIn(wire.attachments),
    uploadFails: uploadFailsIn(wire.attachments),
    at: wire.at,
    needsReview: wire.needsReview,
    source: wire.source,
    via: orNull(wire.via),
    mode: orDefault(wire.mode, "ppl"),
    endDate: orDefault(wire.endDate, ""),
    maxCreators: orDefault(wire.maxCreators, 0),
    seedBudget: orDefault(wire.seedBudget, 0),
    seedTier: orNull(wire.seedTier),
    seedCat: orNull(wire.seedCat),
    needShip: wire.needShip,
    bizInfo: asStored(wire.bizInfo, null),
    bizInfoFrom: orNull(wire.bizInfoFrom),
    bizState: orNull(wire.bizState),
    bizInfoError: orNull(wire.bizInfoError),
    script: orNull(wire.script),
    scriptFormat: orNull(wire.scriptFormat),
    scriptState: orNull(wire.scriptState),
    scriptError: orNull(wire.scriptError),
    marketing: asStored(wire.marketing, null),
    marketingError: orNull(wire.marketingError),
    noriveId: orNull(wire.noriveId),
    noriveAt: orNull(wire.noriveAt),
    noriveError: orNull(wire.noriveError),
    seeding: orNull(wire.seeding),
    crmId: orNull(wire.crmId),
    scriptId: orNull(wire.scriptId),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    status: orDefault(page.status, "new"),
    brand: orDefault(page.brand, ""),
    contact: orDefault(page.contact, ""),
    email: orDefault(page.email, ""),
    phone: orDefault(page.phone, ""),
    signEmail: orDefault(page.signEmail, ""),
    taxEmail: orDefault(page.taxEmail, ""),
    channels: listIn(page.channels),
    dealType: orDefault(page.dealType, ""),
    product: orDefault(page.product, ""),
    price: numberOr(page.price, 0),
    link: orDefault(page.link, ""),
    usp: orDefault(page.usp, ""),
    wantDate: textOrNull(page.wantDate),
    dateTbd: dateTbdText(page.dateTbd),
    format: textOrNull(page.format),
    reuse: textOrNull(page.reuse),
    reuseScope: listIn(page.reuseScope),
    model: textOrNull(page.model),
    caution: orDefault(page.caution, ""),
    note: orDefault(page.note, ""),
    at: page.at,
    needsReview: isTrue(page.needsReview),
    source: orDefault(page.source, "form"),
    via: textOrNull(page.via),
    mode: page.mode === "seeding" ? "seeding" : "ppl",
    endDate: textOrNull(page.endDate),
    maxCreators: numberOr(page.maxCreators, null),
    seedBudget: numberOr(page.seedBudget, null),
    seedTier: textOrNull(page.seedTier),
    seedCat: textOrNull(page.seedCat),
    needShip: isTrue(page.needShip),
    bizInfo: orNull(page.bizInfo),
    bizInfoFrom: textOrNull(page.bizInfoFrom),
    bizState: textOrNull(page.bizState),
    bizInfoError: textOrNull(page.bizInfoError),
    script: textOrNull(page.script),
    scriptFormat: textOrNull(page.scriptFormat),
    scriptState: textOrNull(page.scriptState),
    scriptError: textOrNull(page.scriptError),
    marketing: orNull(page.marketing),
    marketingError: textOrNull(page.marketingError),
    noriveId: textOrNull(page.noriveId),
    noriveAt: textOrNull(page.noriveAt),
    noriveError: textOrNull(page.noriveError),
    ...("seeding" in page ? { seeding: page.seeding } : {}),
    crmId: textOrNull(page.crmId),
    scriptId: textOrNull(page.scriptId),
    attachments: attachmentsOf(page),
  }),
  shown: (wire) => ({
    channels: textsIn(wire.channels),
    reuseScope: textsIn(wire.reuseScope),
    bizInfo: recordIn(wire.bizInfo, bizInfoOf),
    marketing: recordIn(wire.marketing, marketingOf),
    files: filesIn(wire.attachments).map(named),
    uploadFails: uploadFailsIn(wire.attachments).map(named),
    // Lists go by it.
    at: wire.at || orDefault(wire.createdAt, ""),
  }),
});
