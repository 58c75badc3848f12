import { z } from "zod";
import { codec, type Entity, usual } from "../entity";
import { ContractStatusSchema, type EnumOf } from "../enums";
import { orDefault, orNull, textOrNull } from "../values";
import { DateOnly, IsoDateTime, Money, managedOnly } from "../wire";

export const ContractSchema = z.strictObject({
  id: z.string(),
  crmId: z.string().nullable(),
  projectId: z.string().nullable().default(null),
  status: ContractStatusSchema,
  templateId: z.string().nullable(),
  proposalId: z.string().nullable(),
  company: z.string(),
  address: z.string(),
  bizNum: z.string(),
  ceo: z.string(),
  bizFrom: z.string(),
  program: z.string(),
  amount: Money,
  product: z.string(),
  usp: z.string(),
  channels: z.string(),
  guide: z.string(),
  shootDate: z.string().nullable(),
  len: z.string().nullable(),
  fmt: z.string().nullable(),
  revisions: z.number().int(),
  keepMonths: z.number().int(),
  termMonths: z.number().int(),
  pdfAt: IsoDateTime.nullable(),
  body: z.string().nullable().default(null),
  signOn: DateOnly.nullable().default(null),
  confirmedById: z.string().nullable().default(null),
  confirmedAt: IsoDateTime.nullable().default(null),
  ...managedOnly("version", "createdAt", "updatedAt", "createdById", "deletedAt"),
});

export const contractsEntity: Entity = {
  ...usual,
  name: "contracts",
  model: "Contract",
  schema: ContractSchema,
};

/** With an advertiser or, on a template of its own, with the performer of a round (계약서). */
export interface Contract {
  id: string;
  crm: string | null;
  proj?: string | null;
  status: EnumOf<"contractStatus">;
  /** Template; null for its own wording or the built-in one. */
  tpl: string | null;
  prop: string | null;
  company: string;
  address: string;
  bizNum: string;
  ceo: string;
  /** "ocr" while machine-read company data awaits confirmation. */
  bizFrom: string;
  program: string;
  amount: number;
  product: string;
  usp: string;
  channels: string;
  guide: string;
  shootDate: string;
  len: string;
  fmt: string;
  revisions: number;
  keepMonths: number;
  termMonths: number;
  pdfAt?: string | null;
  /** Markup of the contract's own wording, in place of a template's. */
  body?: string | null;
  signDate?: string | null;
  /** Who compared the machine-read company data with the original, and when. */
  confirmedBy?: string | null;
  confirmedAt?: string | null;
  /** Creator. The server sets it. */
  by: string | null;
  /** A date on a new record, the server's time stamp once it has been read back. */
  at: string | null;
  /** Lives in the window only. */
  updated?: string;
}

/**
 * Only some contracts have wording, a signing date or a confirmation of their own: a key that is missing on one
 * side stays missing on the other, so that a contract without it never clears it.
 */
export const contractsCodec = codec<z.infer<typeof ContractSchema>, Contract>({
  name: "contracts",
  toLegacy: (wire) => ({
    id: wire.id,
    crm: orNull(wire.crmId),
    proj: orNull(wire.projectId),
    status: wire.status,
    tpl: orNull(wire.templateId),
    prop: orNull(wire.proposalId),
    company: wire.company,
    address: wire.address,
    bizNum: wire.bizNum,
    ceo: wire.ceo,
    bizFrom: wire.bizFrom,
    program: wire.program,
    amount: wire.amount,
    product: wire.product,
    usp: wire.usp,
    channels: wire.channels,
    guide: wire.guide,
    shootDate: orDefault(wire.shootDate, ""),
    len: orDefault(wire.len, ""),
    fmt: orDefault(wire.fmt, ""),
    revisions: wire.revisions,
    keepMonths: wire.keepMonths,
    termMonths: wire.termMonths,
    pdfAt: orNull(wire.pdfAt),
    by: orNull(wire.createdById),
    at: orNull(wire.createdAt),
    ...("body" in wire ? { body: wire.body } : {}),
    ...("signOn" in wire ? { signDate: wire.signOn } : {}),
    ...("confirmedById" in wire ? { confirmedBy: wire.confirmedById } : {}),
    ...("confirmedAt" in wire ? { confirmedAt: wire.confirmedAt } : {}),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    crmId: textOrNull(page.crm),
    projectId: textOrNull(page.proj),
    status: orDefault(page.status, "draft"),
    templateId: textOrNull(page.tpl),
    proposalId: textOrNull(page.prop),
    company: orDefault(page.company, ""),
    address: orDefault(page.address, ""),
    bizNum: orDefault(page.bizNum, ""),
    ceo: orDefault(page.ceo, ""),
    bizFrom: orDefault(page.bizFrom, ""),
    program: orDefault(page.program, ""),
    amount: orDefault(page.amount, 0),
    product: orDefault(page.product, ""),
    usp: orDefault(page.usp, ""),
    channels: orDefault(page.channels, ""),
    guide: orDefault(page.guide, ""),
    shootDate: textOrNull(page.shootDate),
    len: textOrNull(page.len),
    fmt: textOrNull(page.fmt),
    revisions: orDefault(page.revisions, 0),
    keepMonths: orDefault(page.keepMonths, 0),
    termMonths: orDefault(page.termMonths, 0),
    pdfAt: textOrNull(page.pdfAt),
    createdById: textOrNull(page.by),
    ...("body" in page ? { body: textOrNull(page.body) } : {}),
    ...("signDate" in page ? { signOn: textOrNull(page.signDate) } : {}),
    ...("confirmedBy" in page ? { confirmedById: textOrNull(page.confirmedBy) } : {}),
    ...("confirmedAt" in page ? { confirmedAt: textOrNull(page.confirmedAt) } : {}),
  }),
});

export const ContractTemplateSchema = z.strictObject({
  id: z.string(),
  name: z.string(),
  fromId: z.string().nullable(),
  body: z.string(),
  status: z.string(),
  ...managedOnly("version", "createdAt", "updatedAt", "createdById", "deletedAt"),
});

export const ctTemplatesEntity: Entity = {
  ...usual,
  name: "ctTemplates",
  model: "ContractTemplate",
  schema: ContractTemplateSchema,
};

export interface ContractTemplate {
  id: string;
  name: string;
  /** The template it was copied from. */
  from?: string | null;
  /** Markup with placeholders. */
  body: string;
  /** "draft" or "ready". */
  status: string;
  by: string | null;
  /** A date on a new record, the server's time stamp once it has been read back. */
  at: string | null;
  /** Lives in the window only. */
  updated?: string;
}

export const ctTemplatesCodec = codec<z.infer<typeof ContractTemplateSchema>, ContractTemplate>({
  name: "ctTemplates",
  toLegacy: (wire) => ({
    id: wire.id,
    name: wire.name,
    from: orNull(wire.fromId),
    body: wire.body,
    status: wire.status,
    by: orNull(wire.createdById),
    at: orNull(wire.createdAt),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    name: orDefault(page.name, ""),
    fromId: textOrNull(page.from),
    body: orDefault(page.body, ""),
    status: orDefault(page.status, "draft"),
    createdById: textOrNull(page.by),
  }),
});
