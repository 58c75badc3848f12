import { z } from "zod";
import { codec, type Entity, usual } from "../entity";
import { ChannelKindSchema, ChannelPlatSchema, type EnumOf, GuideLockSchema } from "../enums";
import { isTrue, orDefault, orNull, textOrNull } from "../values";
import { managed, managedOnly } from "../wire";

/** White space and control characters, which address parsers drop without a word. */
const UNSAFE_IN_ADDRESS = /[^!-~\u0080-\uffff]|\s/;

/** The address that a text names; nothing when it is none, or not written cleanly. */
export function parseAddress(text: string, base?: string): URL | undefined {
  if (UNSAFE_IN_ADDRESS.test(text)) return undefined;
  try {
    return new URL(text, base);
  } catch {
    return undefined;
  }
}

function isDocumentAddress(text: string): boolean {
  if (text.length > 2000) return false;
  const url = parseAddress(text);
  return url?.protocol === "https:" && url.hostname.includes(".") && !url.username && !url.password;
}

export const GuideUrlSchema = z.string().refine(isDocumentAddress, "https:// 로 시작하는 문서 주소만");

const OWN_SITE = "https://own-site.invalid";

/** Whether the path stays on the site: "//other.example" and "/\other.example" both name another host. */
function isOwnSitePath(text: string): boolean {
  return text.startsWith("/") && text.length <= 400 && parseAddress(text, OWN_SITE)?.origin === OWN_SITE;
}

export const PublicLinkPathSchema = z
  .string()
  .refine(
    isOwnSitePath,
    "자사 사이트 경로만 담습니다 (/deck) · 바깥 문서는 「바깥 문서 추가」로 담아 주세요",
  );

export const GuideSchema = z.strictObject({
  id: z.string(),
  title: z.string(),
  desc: z.string(),
  groupName: z.string(),
  feature: z.string().nullable(),
  lock: GuideLockSchema,
  isBase: z.boolean(),
  url: GuideUrlSchema,
  ...managedOnly("version", "updatedAt", "deletedAt"),
});

export const guidesEntity: Entity = {
  ...usual,
  name: "guides",
  model: "Guide",
  schema: GuideSchema,
  sortKey: "updatedAt",
};

/** A link to an outside document. */
export interface Guide {
  id: string;
  title: string;
  desc: string;
  group: string;
  /** The menu whose label it shows. */
  feature: string | null;
  /** Who may open it; empty for everybody. */
  lock: EnumOf<"guideLock">;
  /** Came with the system. */
  guide: boolean;
  url: string;
}

export const guidesCodec = codec<z.infer<typeof GuideSchema>, Guide>({
  name: "guides",
  toLegacy: (wire) => ({
    id: wire.id,
    title: wire.title,
    desc: wire.desc,
    group: wire.groupName,
    feature: orNull(wire.feature),
    lock: orDefault(wire.lock, ""),
    guide: orDefault(wire.isBase, false),
    url: wire.url,
  }),
  fromLegacy: (page) => ({
    id: page.id,
    title: orDefault(page.title, ""),
    desc: orDefault(page.desc, ""),
    groupName: orDefault(page.group, ""),
    feature: textOrNull(page.feature),
    lock: page.lock || "",
    isBase: isTrue(page.guide),
    url: orDefault(page.url, ""),
  }),
});

/** Counts as fields of a page do, in UTF-16 units. The schema's own `max` takes an emoji for one. */
const upTo = (units: number) =>
  z.refine<string>((text) => text.length <= units, `${units} characters at most`);

export const PublicLinkSchema = z.strictObject({
  id: z.string(),
  title: z.string().trim().min(1).check(upTo(120)),
  path: PublicLinkPathSchema,
  desc: z.string().check(upTo(300)).default(""),
  groupName: z.string().trim().min(1).check(upTo(80)),
  ord: z.number().int().min(0).default(0),
  noLink: z.boolean().default(false),
  ...managed,
});

export const publicLinksEntity: Entity = {
  ...usual,
  name: "publicLinks",
  model: "PublicLink",
  schema: PublicLinkSchema,
};

/** A page of the company's own site that staff share. */
export interface PublicLink {
  id: string;
  title: string;
  path: string;
  desc: string;
  group: string;
  /** Place within the group. */
  ord: number;
  /** Shown as a notice: each advertiser gets an address of its own. */
  noLink: boolean;
  /** Creator. The server sets it. */
  by?: string | null;
}

export const publicLinksCodec = codec<z.infer<typeof PublicLinkSchema>, PublicLink>({
  name: "publicLinks",
  toLegacy: (wire) => ({
    id: wire.id,
    title: wire.title,
    path: wire.path,
    desc: orDefault(wire.desc, ""),
    group: wire.groupName,
    ord: orDefault(wire.ord, 0),
    noLink: orDefault(wire.noLink, false),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    title: orDefault(page.title, ""),
    path: orDefault(page.path, ""),
    desc: orDefault(page.desc, ""),
    groupName: orDefault(page.group, ""),
    ord: orDefault(page.ord, 0),
    noLink: isTrue(page.noLink),
  }),
  shown: (wire) => ({ by: orNull(wire.createdById) }),
});

export const ChannelSchema = z.strictObject({
  id: z.string(),
  name: z.string(),
  plat: ChannelPlatSchema,
  url: z.string(),
  groupName: z.string(),
  kind: ChannelKindSchema,
  crmId: z.string().nullable(),
  ...managedOnly("version", "createdAt", "updatedAt", "deletedAt"),
  /** Who may delete it goes by its maker, whom not every server sends. */
  createdById: managed.createdById.optional(),
});

export const channelsEntity: Entity = { ...usual, name: "channels", model: "Channel", schema: ChannelSchema };

/** A content channel of the company or of a client. */
export interface Channel {
  id: string;
  name: string;
  plat: EnumOf<"channelPlat">;
  url: string;
  group: string;
  kind: EnumOf<"channelKind">;
  /** The client it belongs to. */
  crm: string | null;
  /** Creator. The server sets it. */
  by?: string | null;
}

export const channelsCodec = codec<z.infer<typeof ChannelSchema>, Channel>({
  name: "channels",
  toLegacy: (wire) => ({
    id: wire.id,
    name: wire.name,
    plat: wire.plat,
    url: wire.url,
    group: wire.groupName,
    kind: wire.kind,
    crm: orNull(wire.crmId),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    name: orDefault(page.name, "무제 채널"),
    plat: orDefault(page.plat, "youtube"),
    url: orDefault(page.url, ""),
    groupName: orDefault(page.group, ""),
    kind: orDefault(page.kind, "own"),
    crmId: textOrNull(page.crm),
  }),
  shown: (wire) => ({ by: orNull(wire.createdById) }),
});
