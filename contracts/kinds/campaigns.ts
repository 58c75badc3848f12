import { z } from "zod";
import { codec, type Entity, usual } from "../entity";
import { CampaignStatusSchema, type EnumOf } from "../enums";
import { isTrue, numberOr, orDefault, orNull, textOrNull } from "../values";
import { DateOnly, Money, managedOnly } from "../wire";

export const CampaignSchema = z.strictObject({
  id: z.string(),
  crmId: z.string().nullable(),
  projectId: z.string().nullable().default(null),
  castId: z.string().nullable().default(null),
  round: z.string(),
  channel: z.string(),
  brand: z.string(),
  product: z.string(),
  planSent: z.string().nullable(),
  upload: z.string().nullable(),
  shootFromManual: z.string().nullable().default(null),
  shootToManual: z.string().nullable().default(null),
  cutSentManual: z.string().nullable().default(null),
  cutOkManual: z.string().nullable().default(null),
  status: CampaignStatusSchema,
  gotProduct: z.boolean(),
  gotAt: DateOnly.nullable(),
  note: z.string(),
  shareProp: z.boolean(),
  shareScript: z.boolean(),
  keep: z.boolean(),
  proposalId: z.string().nullable(),
  scriptId: z.string().nullable(),
  onAt: DateOnly.nullable(),
  shipCarrier: z.string().nullable(),
  shipTrackingNo: z.string().nullable(),
  shipSentOn: DateOnly.nullable(),
  videoUrl: z.string().nullable().default(null),
  castFee: Money.nullable().default(null),
  ...managedOnly("version", "createdAt", "updatedAt", "createdById", "deletedAt"),
});

type CampaignWire = z.infer<typeof CampaignSchema>;

export const campaignsEntity: Entity = {
  ...usual,
  name: "campaigns",
  model: "Campaign",
  schema: CampaignSchema,
};

/** The parcel with the product, as the advertiser reports it. */
export interface Shipment {
  /** Courier. */
  co: string;
  /** Tracking number. */
  no: string;
  at: string;
}

/** One round of an advertiser's campaign (차수, 진행표). Dates that nobody has set are empty. */
export interface Campaign {
  id: string;
  crm: string | null;
  proj?: string | null;
  /** The influencer of this round. */
  cast?: string | null;
  round: string;
  channel: string;
  brand: string;
  product: string;
  planSent: string;
  upload: string;
  /** Set by hand, like the three below. While it is empty, the date that is worked out holds. */
  shootFrom?: string;
  shootTo?: string;
  cutSentFix?: string;
  cutOkFix?: string;
  status: EnumOf<"campaignStatus">;
  gotProduct: boolean;
  gotAt: string;
  note: string;
  shareProp: boolean;
  shareScript: boolean;
  /** The clean-up of old rounds leaves it alone. */
  keep?: boolean;
  prop: string | null;
  script: string | null;
  at: string | null;
  /** Creator. The server sets it. */
  by: string | null;
  /** Read only: the advertiser enters it on the shared board. */
  ship?: Shipment | null;
  /** Address of the finished video. */
  video?: string | null;
  /**
   * Won agreed with the performer for this round, whatever their usual price is by now; that holds where it is missing.
   * The server keeps it back from staff who are not PM.
   */
  castFee?: number | null;
  /** Lives in the window only. */
  updated?: string;
}

function shipmentOf({ shipCarrier, shipTrackingNo, shipSentOn }: CampaignWire): Shipment | null {
  const parts = [shipCarrier, shipTrackingNo, shipSentOn];
  if (parts.every((part) => orNull(part) === null)) return null;
  return { co: orDefault(shipCarrier, ""), no: orDefault(shipTrackingNo, ""), at: orDefault(shipSentOn, "") };
}

/** Not every round has a video or an agreed fee: a key that is missing on one side stays missing on the other. */
export const campaignsCodec = codec<CampaignWire, Campaign>({
  name: "campaigns",
  toLegacy: (wire) => ({
    id: wire.id,
    crm: orNull(wire.crmId),
    proj: orNull(wire.projectId),
    cast: orNull(wire.castId),
    round: wire.round,
    channel: wire.channel,
    brand: wire.brand,
    product: wire.product,
    planSent: orDefault(wire.planSent, ""),
    upload: orDefault(wire.upload, ""),
    shootFrom: orDefault(wire.shootFromManual, ""),
    shootTo: orDefault(wire.shootToManual, ""),
    cutSentFix: orDefault(wire.cutSentManual, ""),
    cutOkFix: orDefault(wire.cutOkManual, ""),
    status: wire.status,
    gotProduct: wire.gotProduct,
    gotAt: orDefault(wire.gotAt, ""),
    note: wire.note,
    shareProp: wire.shareProp,
    shareScript: wire.shareScript,
    keep: wire.keep,
    prop: orNull(wire.proposalId),
    script: orNull(wire.scriptId),
    at: orNull(wire.onAt),
    by: orNull(wire.createdById),
    ship: shipmentOf(wire),
    ...(wire.videoUrl ? { video: wire.videoUrl } : {}),
    ...(orNull(wire.castFee) === null ? {} : { castFee: wire.castFee }),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    crmId: textOrNull(page.crm),
    projectId: textOrNull(page.proj),
    castId: textOrNull(page.cast),
    round: orDefault(page.round, ""),
    channel: orDefault(page.channel, ""),
    brand: orDefault(page.brand, ""),
    product: orDefault(page.product, ""),
    planSent: textOrNull(page.planSent),
    upload: textOrNull(page.upload),
    shootFromManual: textOrNull(page.shootFrom),
    shootToManual: textOrNull(page.shootTo),
    cutSentManual: textOrNull(page.cutSentFix),
    cutOkManual: textOrNull(page.cutOkFix),
    status: orDefault(page.status, "ready"),
    gotProduct: isTrue(page.gotProduct),
    gotAt: textOrNull(page.gotAt),
    note: orDefault(page.note, ""),
    shareProp: isTrue(page.shareProp),
    shareScript: isTrue(page.shareScript),
    keep: isTrue(page.keep),
    proposalId: textOrNull(page.prop),
    scriptId: textOrNull(page.script),
    onAt: textOrNull(page.at),
    createdById: textOrNull(page.by),
    shipCarrier: textOrNull(page.ship?.co),
    shipTrackingNo: textOrNull(page.ship?.no),
    shipSentOn: textOrNull(page.ship?.at),
    ...("video" in page ? { videoUrl: textOrNull(page.video) } : {}),
    ...("castFee" in page ? { castFee: numberOr(page.castFee, null) } : {}),
  }),
});
