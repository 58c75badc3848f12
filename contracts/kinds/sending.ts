import { z } from "zod";
import { codec, type Entity, usual } from "../entity";
import { asStored, isTrue, orDefault, orNull, textIn, textOrNull, textsIn } from "../values";
import { DateOnly, IsoDateTime, Money, managedOnly } from "../wire";

export const RateCardSchema = z.strictObject({
  id: z.string(),
  groupName: z.string(),
  item: z.string(),
  spec: z.string(),
  price: Money,
  note: z.string(),
  bm: z.string().default(""),
  kind: z.string().default(""),
  parentId: z.string().nullable().default(null),
  ord: z.number().int().default(0),
  ...managedOnly("version", "updatedAt", "deletedAt"),
});

export const ratesEntity: Entity = {
  ...usual,
  name: "rates",
  model: "RateCard",
  schema: RateCardSchema,
  sortKey: "updatedAt",
};

/** One product of the price list. */
export interface Rate {
  id: string;
  group: string;
  item: string;
  spec: string;
  /** Won; 0 has no fixed price. */
  price: number;
  note: string;
  /** "channel", "cardnews" or "seeding"; empty when not classified. */
  bm: string;
  /** "program", "addon" or "option"; empty when not classified. */
  kind: string;
  /** The main product it is sold with; null for any. */
  parent: string | null;
  ord: number;
}

export const ratesCodec = codec<z.infer<typeof RateCardSchema>, Rate>({
  name: "rates",
  toLegacy: (wire) => ({
    id: wire.id,
    group: wire.groupName,
    item: wire.item,
    spec: wire.spec,
    price: wire.price,
    note: wire.note,
    bm: wire.bm,
    kind: wire.kind,
    parent: orNull(wire.parentId),
    ord: wire.ord,
  }),
  fromLegacy: (page) => ({
    id: page.id,
    groupName: orDefault(page.group, ""),
    item: orDefault(page.item, ""),
    spec: orDefault(page.spec, ""),
    price: orDefault(page.price, 0),
    note: orDefault(page.note, ""),
    bm: textOrNull(page.bm) ?? "",
    kind: textOrNull(page.kind) ?? "",
    parentId: textOrNull(page.parent),
    ord: Number(page.ord) || 0,
  }),
});

export const MailMessageSchema = z.strictObject({
  id: z.string(),
  toAddr: z.string(),
  brand: z.string(),
  crmId: z.string().nullable(),
  subject: z.string(),
  body: z.string(),
  at: IsoDateTime,
  sender: z.string(),
  cc: z.unknown().nullable(),
  templateId: z.string().nullable(),
  followUpAt: DateOnly.nullable(),
  att: z.array(z.unknown()),
  providerMessageId: z.string().nullable(),
  ...managedOnly("createdById", "deletedAt"),
});

export const mailsEntity: Entity = {
  ...usual,
  name: "mails",
  model: "MailMessage",
  schema: MailMessageSchema,
  versioned: false,
  sortKey: "at",
};

/** One mail to one recipient. */
export interface Mail {
  id: string;
  to: string;
  brand: string;
  subject: string;
  body: string;
  at: string;
  sender: string;
  /** Addresses joined with commas; older records hold a list. */
  cc: string | string[];
  template: string | null;
  followUpAt: string | null;
  /** Names of what went with it. */
  att: string[];
  /** Who sent it. The server sets it. */
  by: string | null;
}

export const mailsCodec = codec<z.infer<typeof MailMessageSchema>, Mail>({
  name: "mails",
  toLegacy: (wire) => ({
    id: wire.id,
    to: wire.toAddr,
    brand: wire.brand,
    subject: wire.subject,
    body: wire.body,
    at: wire.at,
    sender: wire.sender,
    cc: asStored(wire.cc, []),
    template: orNull(wire.templateId),
    followUpAt: orNull(wire.followUpAt),
    att: asStored(wire.att, []),
    by: orNull(wire.createdById),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    toAddr: orDefault(page.to, ""),
    brand: orDefault(page.brand, ""),
    // The server fills in the advertiser and the provider's message id.
    crmId: null,
    providerMessageId: null,
    subject: orDefault(page.subject, ""),
    body: orDefault(page.body, ""),
    at: page.at,
    sender: orDefault(page.sender, ""),
    cc: orDefault(page.cc, []),
    templateId: textOrNull(page.template),
    followUpAt: textOrNull(page.followUpAt),
    att: orDefault(page.att, []),
    createdById: textOrNull(page.by),
  }),
  shown: (wire) => ({
    cc: Array.isArray(wire.cc) || !wire.cc ? textsIn(wire.cc) : textIn(wire.cc),
    att: textsIn(wire.att),
  }),
});

export const MailTemplateSchema = z.strictObject({
  id: z.string(),
  name: z.string(),
  purpose: z.string(),
  whenLabel: z.string(),
  subject: z.string(),
  body: z.string(),
  prices: z.boolean(),
  followUpDays: z.number().int(),
  att: z.array(z.unknown()),
  ...managedOnly("version", "updatedAt", "deletedAt"),
});

export const templatesEntity: Entity = {
  ...usual,
  name: "templates",
  model: "MailTemplate",
  schema: MailTemplateSchema,
  sortKey: "updatedAt",
};

export interface MailTemplate {
  id: string;
  name: string;
  /** Label of older templates; nothing sets it any more. */
  purpose?: string;
  when: string;
  subject: string;
  body: string;
  /** Prices are shown to everybody, not only to those who have replied. */
  prices: boolean;
  followUpDays: number;
  /** Keys of the standard attachments it switches on. */
  att: string[];
}

export const templatesCodec = codec<z.infer<typeof MailTemplateSchema>, MailTemplate>({
  name: "templates",
  toLegacy: (wire) => ({
    id: wire.id,
    name: wire.name,
    purpose: wire.purpose,
    when: wire.whenLabel,
    subject: wire.subject,
    body: wire.body,
    prices: wire.prices,
    followUpDays: wire.followUpDays,
    att: asStored(wire.att, []),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    name: orDefault(page.name, ""),
    purpose: orDefault(page.purpose, ""),
    whenLabel: orDefault(page.when, ""),
    subject: orDefault(page.subject, ""),
    body: orDefault(page.body, ""),
    prices: isTrue(page.prices),
    followUpDays: orDefault(page.followUpDays, 0),
    att: orDefault(page.att, []),
  }),
  shown: (wire) => ({ att: textsIn(wire.att) }),
});
