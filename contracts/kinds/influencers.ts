import { z } from "zod";
import { codec, type Entity, usual } from "../entity";
import { booleanOrNull, isTrue, listIn, numberOr, orDefault, orNull, textOrNull } from "../values";
import { DateOnly, IsoDateTime, managedOnly } from "../wire";

/** Screens draw the contract's address as a link, so only the two document hosts are stored. */
export const CONTRACT_URL_RE = /^(?:https:\/\/(?:docs|drive)\.google\.com\/[^\s"'<>]*)?$/;

export const InfluencerSchema = z.strictObject({
  id: z.string(),
  managerId: z.string().nullable(),
  gender: z.string(),
  name: z.string(),
  instagram: z.string(),
  followers: z.string(),
  price: z.string(),
  phone: z.string().default(""),
  address: z.string().default(""),
  rrnMask: z.string().default(""),
  bankMask: z.string().default(""),
  bankName: z.string().default(""),
  payeeType: z.enum(["", "person", "business"]).default(""),
  bizNum: z.string().default(""),
  bizName: z.string().default(""),
  payoutAt: IsoDateTime.nullable().default(null),
  proposalOk: z.boolean().nullable().default(null),
  contractUrl: z.string().regex(CONTRACT_URL_RE).default(""),
  payoutDoneAt: IsoDateTime.nullable().default(null),
  payoutDoneFor: IsoDateTime.nullable().default(null),
  contacted: z.boolean(),
  contactedAt: IsoDateTime.nullable(),
  progress: z.string(),
  mailing: z.boolean(),
  note: z.string(),
  addedOn: DateOnly.nullable(),
  ...managedOnly("version", "createdAt", "updatedAt", "deletedAt"),
});

export const influencersEntity: Entity = {
  ...usual,
  name: "influencers",
  model: "Influencer",
  schema: InfluencerSchema,
};

/** How a performer is paid: they choose it on their form, and staff read it beside their name. */
export const PAYEE_WORDS = { person: "개인", business: "사업자" } as const;

/** What the influencer hands in through the payout form. Numbers arrive masked. */
export interface PayoutData {
  rrnMask: string;
  bankMask: string;
  bankName: string;
  payeeType: "" | "person" | "business";
  bizNum: string;
  bizName: string;
  payoutAt: string;
  /** Null until asked. Staff may only withdraw it. */
  proposalOk: boolean | null;
  contractUrl: string;
  payoutDoneAt: string | null;
  /** The submission that was marked as processed; a newer one is open again. */
  payoutDoneFor: string | null;
}

/** Somebody who appears in videos (인플루언서, 출연자). Code also calls them a performer and, within a round, `cast`. */
export interface Influencer extends Partial<PayoutData> {
  id: string;
  /** Staff id; empty for nobody. */
  manager: string;
  gender: string;
  name: string;
  instagram: string;
  /** As people write it: "12.3만". */
  followers: string;
  /** Won, as people write it. */
  price: string;
  phone: string;
  address: string;
  /** Like `progress` and `note` missing for staff who are not PM: the server keeps them back. */
  contacted?: boolean;
  contactedAt: string;
  progress?: string;
  mailing: boolean;
  note?: string;
  added: string | null;
}

export const influencersCodec = codec<z.infer<typeof InfluencerSchema>, Influencer>({
  name: "influencers",
  toLegacy: (wire) => ({
    id: wire.id,
    manager: orDefault(wire.managerId, ""),
    gender: wire.gender,
    name: wire.name,
    instagram: wire.instagram,
    followers: orDefault(wire.followers, ""),
    price: orDefault(wire.price, ""),
    phone: orDefault(wire.phone, ""),
    address: orDefault(wire.address, ""),
    rrnMask: orDefault(wire.rrnMask, ""),
    bankMask: orDefault(wire.bankMask, ""),
    bankName: orDefault(wire.bankName, ""),
    payeeType: orDefault(wire.payeeType, ""),
    bizNum: orDefault(wire.bizNum, ""),
    bizName: orDefault(wire.bizName, ""),
    payoutAt: orDefault(wire.payoutAt, ""),
    proposalOk: booleanOrNull(wire.proposalOk),
    contractUrl: orDefault(wire.contractUrl, ""),
    payoutDoneAt: orDefault(wire.payoutDoneAt, ""),
    payoutDoneFor: orDefault(wire.payoutDoneFor, ""),
    contacted: wire.contacted,
    contactedAt: orDefault(wire.contactedAt, ""),
    progress: wire.progress,
    mailing: wire.mailing,
    note: wire.note,
    added: orNull(wire.addedOn),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    managerId: textOrNull(page.manager),
    gender: orDefault(page.gender, ""),
    name: orDefault(page.name, ""),
    instagram: orDefault(page.instagram, ""),
    followers: orDefault(page.followers, ""),
    price: orDefault(page.price, ""),
    phone: orDefault(page.phone, ""),
    address: orDefault(page.address, ""),
    rrnMask: orDefault(page.rrnMask, ""),
    bankMask: orDefault(page.bankMask, ""),
    bankName: orDefault(page.bankName, ""),
    payeeType: orDefault(page.payeeType, ""),
    bizNum: orDefault(page.bizNum, ""),
    bizName: orDefault(page.bizName, ""),
    payoutAt: textOrNull(page.payoutAt),
    proposalOk: booleanOrNull(page.proposalOk),
    contractUrl: textOrNull(page.contractUrl) ?? "",
    payoutDoneAt: textOrNull(page.payoutDoneAt),
    payoutDoneFor: textOrNull(page.payoutDoneFor),
    contacted: isTrue(page.contacted),
    contactedAt: textOrNull(page.contactedAt),
    progress: orDefault(page.progress, ""),
    mailing: isTrue(page.mailing),
    note: orDefault(page.note, ""),
    addedOn: textOrNull(page.added),
  }),
});

export const PublicInfluencerSchema = z.strictObject({
  id: z.string(),
  activityName: z.string(),
  category: z.string(),
  gender: z.string(),
  followers: z.string(),
  avgViews: z.string(),
  instagram: z.string(),
  tiktok: z.string(),
  youtube: z.string(),
  imageUrl: z.string(),
  thumbUrl: z.string(),
  cardImageUrl: z.string(),
  modalImageUrl: z.string(),
  focusY: z.number().nullable(),
  cropX: z.number().nullable(),
  cropY: z.number().nullable(),
  cropScale: z.number().nullable(),
  status: z.enum(["approved", "pending"]),
  ...managedOnly("version", "createdAt", "updatedAt", "deletedAt"),
});

export const publicInfluencersEntity: Entity = {
  ...usual,
  name: "publicInfluencers",
  model: "PublicInfluencer",
  schema: PublicInfluencerSchema,
};

/** An entry of the public web site's roster. */
export interface PublicInfluencer {
  id: string;
  activityName: string;
  category: string;
  gender: string;
  followers: string;
  avgViews: string;
  instagram: string;
  tiktok: string;
  youtube: string;
  imageUrl: string;
  thumbUrl: string;
  cardImageUrl: string;
  modalImageUrl: string;
  /** Image framing in percent; null is the middle. */
  focusY: number | null;
  cropX: number | null;
  cropY: number | null;
  cropScale: number | null;
  /** The public list shows approved entries only. */
  status: "approved" | "pending";
}

type RosterTexts = Omit<PublicInfluencer, "focusY" | "cropX" | "cropY" | "cropScale" | "status">;

const rosterTexts = (record: RosterTexts): RosterTexts => ({
  id: record.id,
  activityName: orDefault(record.activityName, ""),
  category: orDefault(record.category, ""),
  gender: orDefault(record.gender, ""),
  followers: orDefault(record.followers, ""),
  avgViews: orDefault(record.avgViews, ""),
  instagram: orDefault(record.instagram, ""),
  tiktok: orDefault(record.tiktok, ""),
  youtube: orDefault(record.youtube, ""),
  imageUrl: orDefault(record.imageUrl, ""),
  thumbUrl: orDefault(record.thumbUrl, ""),
  cardImageUrl: orDefault(record.cardImageUrl, ""),
  modalImageUrl: orDefault(record.modalImageUrl, ""),
});

export const publicInfluencersCodec = codec<z.infer<typeof PublicInfluencerSchema>, PublicInfluencer>({
  name: "publicInfluencers",
  toLegacy: (wire) => ({
    ...rosterTexts(wire),
    focusY: orNull(wire.focusY),
    cropX: orNull(wire.cropX),
    cropY: orNull(wire.cropY),
    cropScale: orNull(wire.cropScale),
    status: orDefault(wire.status, "approved"),
  }),
  fromLegacy: (page) => ({
    ...rosterTexts(page),
    focusY: numberOr(page.focusY, null),
    cropX: numberOr(page.cropX, null),
    cropY: numberOr(page.cropY, null),
    cropScale: numberOr(page.cropScale, null),
    status: page.status === "pending" ? "pending" : "approved",
  }),
});

export const ReferenceSchema = z.strictObject({
  id: z.string(),
  title: z.string(),
  work: z.string(),
  category: z.string(),
  categories: z.array(z.string()),
  imageUrl: z.string(),
  thumbUrl: z.string(),
  modalImageUrl: z.string(),
  ...managedOnly("version", "createdAt", "updatedAt", "deletedAt"),
});

export const referencesEntity: Entity = {
  ...usual,
  name: "references",
  model: "Reference",
  schema: ReferenceSchema,
};

/** Past work shown on the public web site. */
export interface Reference {
  id: string;
  title: string;
  work: string;
  category: string;
  categories: string[];
  imageUrl: string;
  thumbUrl: string;
  modalImageUrl: string;
}

/** Both sides hold the same keys. */
const reference = (record: Reference) => ({
  id: record.id,
  title: orDefault(record.title, ""),
  work: orDefault(record.work, ""),
  category: orDefault(record.category, ""),
  categories: listIn(record.categories),
  imageUrl: orDefault(record.imageUrl, ""),
  thumbUrl: orDefault(record.thumbUrl, ""),
  modalImageUrl: orDefault(record.modalImageUrl, ""),
});

export const referencesCodec = codec<z.infer<typeof ReferenceSchema>, Reference>({
  name: "references",
  toLegacy: reference,
  fromLegacy: reference,
});
