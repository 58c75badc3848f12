import { z } from "zod";
import { codec, type Entity, usual } from "../entity";
import { CrmKindSchema, CrmStageSchema, CrmTierSchema, type EnumOf } from "../enums";
import {
  asStored,
  ifAny,
  isTrue,
  numberOr,
  orDefault,
  orNull,
  partsOf,
  recordIn,
  textOrNull,
  textsIn,
} from "../values";
import { DateOnly, IsoDateTime, Money, managed } from "../wire";

export const CrmEntrySchema = z.strictObject({
  id: z.string(),
  workspaceId: z.string(),
  brand: z.string(),
  kind: CrmKindSchema,
  stage: CrmStageSchema,
  stageAuto: z.boolean(),
  contact: z.string(),
  email: z.string(),
  phone: z.string(),
  instagram: z.string(),
  site: z.string(),
  tier: CrmTierSchema,
  budget: Money,
  memo: z.string(),
  ownerId: z.string().nullable(),
  hue: z.number().int(),
  onDate: DateOnly.nullable(),
  collectedAt: z.string().nullable(),
  source: z.string().nullable(),
  tags: z.unknown().nullable(),
  bizName: z.string(),
  bizAddr: z.string(),
  bizNum: z.string(),
  bizCeo: z.string(),
  bizFrom: z.string(),
  bizOk: z.boolean(),
  bizOkAt: IsoDateTime.nullable(),
  bizOkById: z.string().nullable(),
  ...managed,
});

export const crmEntity: Entity = {
  ...usual,
  name: "crm",
  model: "CrmEntry",
  schema: CrmEntrySchema,
  workspaceScoped: true,
};

export type BrandTags = Partial<Record<"industry" | "target" | "channel" | "scale", string[]>>;

/**
 * An advertiser (광고주), from the first contact to the contract and beyond. Its collection is `crm`, its screen "고객관리",
 * and code calls one of them a brand.
 */
export interface Brand {
  id: string;
  brand: string;
  kind: EnumOf<"crmKind">;
  stage: EnumOf<"crmStage">;
  /** The stage was derived from where the lead came in, and no person has chosen one yet. */
  stageAuto?: boolean;
  contact: string;
  email: string;
  phone: string;
  instagram: string;
  site: string;
  tier: EnumOf<"crmTier">;
  budget: number;
  memo: string;
  owner: string | null;
  /** Degrees on the colour wheel. */
  hue?: number;
  at?: string | null;
  /** As the source wrote it: a date or a time stamp. */
  collectedAt?: string | null;
  source?: string | null;
  tags?: BrandTags;
  bizName: string;
  bizAddr: string;
  bizNum: string;
  bizCeo: string;
  /** How the registration data came in: "ocr", "hand" or not yet. */
  bizFrom: string;
  bizOk: boolean;
  bizOkAt?: string | null;
  bizOkBy?: string | null;
  /** Creator. The server sets it. */
  by?: string | null;
  /** Lives in the window only. */
  updated?: string;
}

const tagsOf = partsOf<BrandTags>({
  industry: ifAny(textsIn),
  target: ifAny(textsIn),
  channel: ifAny(textsIn),
  scale: ifAny(textsIn),
});

export const crmCodec = codec<z.infer<typeof CrmEntrySchema>, Brand>({
  name: "crm",
  toLegacy: (wire) => ({
    id: wire.id,
    brand: wire.brand,
    kind: wire.kind,
    stage: wire.stage,
    stageAuto: wire.stageAuto,
    contact: wire.contact,
    email: wire.email,
    phone: wire.phone,
    instagram: wire.instagram,
    site: wire.site,
    tier: wire.tier,
    budget: wire.budget,
    memo: wire.memo,
    owner: orNull(wire.ownerId),
    hue: wire.hue,
    at: orNull(wire.onDate),
    collectedAt: orNull(wire.collectedAt),
    source: orNull(wire.source),
    tags: asStored(wire.tags, {}),
    bizName: wire.bizName,
    bizAddr: wire.bizAddr,
    bizNum: wire.bizNum,
    bizCeo: wire.bizCeo,
    bizFrom: wire.bizFrom,
    bizOk: wire.bizOk,
    bizOkAt: orNull(wire.bizOkAt),
    bizOkBy: orNull(wire.bizOkById),
    by: orNull(wire.createdById),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    brand: orDefault(page.brand, ""),
    kind: orDefault(page.kind, "lead"),
    stage: orDefault(page.stage, "new"),
    stageAuto: page.stageAuto !== false,
    contact: orDefault(page.contact, ""),
    email: orDefault(page.email, ""),
    phone: orDefault(page.phone, ""),
    instagram: orDefault(page.instagram, ""),
    site: orDefault(page.site, ""),
    tier: orDefault(page.tier, "key"),
    budget: orDefault(page.budget, 0),
    memo: orDefault(page.memo, ""),
    ownerId: textOrNull(page.owner),
    hue: numberOr(page.hue, 0),
    onDate: textOrNull(page.at),
    collectedAt: textOrNull(page.collectedAt),
    source: textOrNull(page.source),
    tags: orDefault(page.tags, {}),
    bizName: orDefault(page.bizName, ""),
    bizAddr: orDefault(page.bizAddr, ""),
    bizNum: orDefault(page.bizNum, ""),
    bizCeo: orDefault(page.bizCeo, ""),
    bizFrom: orDefault(page.bizFrom, ""),
    bizOk: isTrue(page.bizOk),
    bizOkAt: textOrNull(page.bizOkAt),
    bizOkById: textOrNull(page.bizOkBy),
    createdById: textOrNull(page.by),
  }),
  shown: (wire) => ({ tags: recordIn(wire.tags, tagsOf) ?? {} }),
});
