import type { Activity, Brand, EnumOf, Inquiry, Project } from "../../../../contracts";

/**
 * The words of the business. Records keep only the keys, so each key here is a stored value; the labels are
 * what every screen, export and notice shows for it.
 */

/** Class of a small tag: neutral grey, accent, orange, green, red, purple. */
export type TagLook = "" | "a" | "warn" | "ok" | "bad" | "pu";
export type Word = readonly [label: string, look: TagLook];

interface ContentChannel {
  id: string;
  name: string;
  /** As shown, not a key of `PLATS`. */
  plat: string;
  glyph: string;
}

export interface ContentBrand {
  name: string;
  glyph: string;
  hue: number;
  /** Its channels are listed but not connected yet. */
  soon?: true;
  channels: readonly ContentChannel[];
}

/** The company's own content brands. A project's `channel` is the id of one of their channels. */
export const BMS: Readonly<Record<string, ContentBrand>> = {
  vantu: {
    name: "벤타",
    glyph: "💰",
    hue: 212,
    channels: [
      { id: "yt-main", name: "벤타 메인", plat: "YouTube", glyph: "▶️" },
      { id: "yt-shorts", name: "벤타 숏츠", plat: "YouTube", glyph: "⚡" },
      { id: "ig-main", name: "벤타 인스타", plat: "Instagram", glyph: "📸" },
      { id: "tt-main", name: "벤타 틱톡", plat: "TikTok", glyph: "🎵" },
    ],
  },
  morent: {
    name: "모렌토 코리아",
    glyph: "👕",
    hue: 28,
    soon: true,
    channels: [
      { id: "mo-yt", name: "모렌토 유튜브", plat: "YouTube", glyph: "▶️" },
      { id: "mo-ig", name: "모렌토 인스타", plat: "Instagram", glyph: "📸" },
    ],
  },
  magazine: {
    name: "벤타 매거진",
    glyph: "📰",
    hue: 330,
    channels: [
      { id: "mag-web", name: "매거진 웹앱", plat: "Web CMS", glyph: "🌐" },
      { id: "mag-ig", name: "매거진 인스타", plat: "Instagram", glyph: "📸" },
      { id: "mag-th", name: "매거진 스레드", plat: "Threads", glyph: "🧵" },
    ],
  },
};

export const chanOf = (id: string | null | undefined): ContentChannel | undefined =>
  Object.values(BMS)
    .flatMap(({ channels }) => channels)
    .find((channel) => channel.id === id);

/** The content brand whose channel it is. */
export const brandOfChannel = (channel: string | null): string | undefined =>
  Object.keys(BMS).find((key) => BMS[key]?.channels.some(({ id }) => id === channel));

export type ProjectStatus = EnumOf<"projectStatus">;

const PROJECT_WORDS: Record<ProjectStatus, Word> = {
  plan: ["예정", ""],
  edit: ["진행중", "a"],
  done: ["완료", "ok"],
};

/** Values of older records, and how they read today. */
const OLDER_STATUS = { shoot: "edit", ready: "edit" } as const;

/** Older values can be looked up as well, but are not listed: a board has three columns. */
export const STATUS: Record<ProjectStatus, Word> & { readonly [older in keyof typeof OLDER_STATUS]?: Word } =
  Object.defineProperties(
    { ...PROJECT_WORDS },
    Object.fromEntries(
      Object.entries(OLDER_STATUS).map(([older, now]) => [older, { value: PROJECT_WORDS[now] }]),
    ),
  );

/** Columns of the project board. */
export const statusCols = (): ProjectStatus[] => Object.keys(PROJECT_WORDS) as ProjectStatus[];

/** The column in which a project stands. */
export function statusOf(project: Pick<Project, "status"> | undefined): ProjectStatus {
  const columns = statusCols();
  const status: string | undefined = project?.status;
  const now = OLDER_STATUS[status as keyof typeof OLDER_STATUS] ?? status;
  return columns.find((column) => column === now) ?? "plan";
}

/** Brand pipeline. The brand list sorts by the weight when it is sorted by stage. */
export const STAGES: Record<EnumOf<"crmStage">, readonly [label: string, look: TagLook, weight: number]> = {
  new: ["신규", "", 0],
  contacted: ["접촉", "a", 25],
  nego: ["협상", "warn", 60],
  live: ["계약", "ok", 100],
  lost: ["보류", "bad", 0],
};

/** Customer tiers: name and rhythm of contact. */
export const TIERS = {
  core: { n: "핵심 고객", d: "전담 관리 · 주 1회 이상 접촉" },
  key: { n: "주요 고객", d: "정기 제안 · 격주 접촉" },
  watch: { n: "관망", d: "기회 있을 때 접촉" },
} as const;

export const PROP_STATUS: Record<EnumOf<"proposalStatus">, Word> = {
  draft: ["작성 중", ""],
  sent: ["발송", "a"],
  review: ["검토 중", "warn"],
  won: ["수주", "ok"],
  lost: ["무산", "bad"],
};

/** What a brand is sorted by; several items of a group may hold. */
export const CRM_TAGS: Record<keyof NonNullable<Brand["tags"]>, { n: string; items: readonly string[] }> = {
  industry: {
    n: "업종",
    items: "패션, 뷰티, 푸드, 리빙, 테크, 헬스, 스포츠, 반려, 여행, 금융, 교육, 엔터, 커머스, 기타".split(
      ", ",
    ),
  },
  target: { n: "타깃", items: "10대, 20대, 30대, 40대+, 여성, 남성, 전연령".split(", ") },
  channel: { n: "채널", items: "인스타, 유튜브, 틱톡, 네이버, 오프라인, 자사몰".split(", ") },
  scale: { n: "규모", items: "대기업, 중견, 스타트업, 소상공인".split(", ") },
};

/** The doors through which a lead arrives, and the stage at which each begins. */
export const CRM_SOURCE: Readonly<Record<string, { n: string; stage: EnumOf<"crmStage"> }>> = {
  "form-ppl": { n: "광고문의 폼", stage: "nego" },
  "form-seeding": { n: "노리벤 폼", stage: "contacted" },
  "sales-plan": { n: "세일즈 플랜", stage: "contacted" },
  coldmail: { n: "콜드메일", stage: "contacted" },
  gmail: { n: "메일 수집", stage: "contacted" },
  "naver-local": { n: "발굴", stage: "new" },
  manual: { n: "직접 등록", stage: "new" },
  /** A creator who applies, not an advertiser. */
  bridge: { n: "브릿지 지원", stage: "new" },
};

export type LeadDoc = "script" | "contract" | "campaign" | "proposal";

/** Documents that suit a lead, by its door. A proposal is only suggested; see `AUTO_DOCS`. */
export const SOURCE_DOCS: Readonly<Record<string, readonly LeadDoc[]>> = {
  "form-ppl": ["script", "contract", "campaign"],
  "form-seeding": ["proposal"],
  "sales-plan": ["proposal"],
  coldmail: [],
  gmail: [],
  "naver-local": [],
  manual: [],
  bridge: [],
};

/** What the intake of inquiries makes by itself. */
export const AUTO_DOCS: ReadonlySet<LeadDoc> = new Set<LeadDoc>(["script", "contract", "campaign"]);

type Origin = Partial<Pick<Inquiry, "source" | "via" | "mode">>;

/** The door of an inquiry. Every web form says "form"; the page and the mode tell them apart. */
export function sourceKeyOf(inquiry: Origin | undefined): string {
  if (inquiry?.via === "sales-plan") return "sales-plan";
  if (inquiry?.source === "form") return inquiry.mode === "seeding" ? "form-seeding" : "form-ppl";
  return inquiry?.source || "manual";
}

export const isBridgeInq = (inquiry: Origin | undefined): boolean => inquiry?.source === "bridge";

/** An unknown door begins at the start: moving a card on is easier than winding back what someone else moved. */
export const stageForSource = (key: string): EnumOf<"crmStage"> => CRM_SOURCE[key]?.stage ?? "new";

/** Kinds of activity: symbol, and the style it has in a timeline. */
export const ACT_META: Record<Activity["type"], readonly [symbol: string, style: string]> = {
  mail: ["✉️", "mail"],
  call: ["📞", "call"],
  sms: ["💬", "call"],
  meet: ["🤝", "meet"],
  deal: ["📈", "deal"],
  memo: ["📝", "memo"],
  upload: ["🚀", "deal"],
  assign: ["📌", "memo"],
};
const OTHER_ACT = ["•", "memo"] as const;
export const actMeta = (type: string): readonly [symbol: string, style: string] =>
  ACT_META[type as Activity["type"]] ?? OTHER_ACT;

/** Channel platforms: name, badge and its colour. */
export const PLATS: Record<EnumOf<"channelPlat">, { n: string; ab: string; c: string }> = {
  youtube: { n: "YouTube", ab: "YT", c: "#ff0033" },
  instagram: { n: "Instagram", ab: "IG", c: "#d6409f" },
  tiktok: { n: "TikTok", ab: "TT", c: "#111114" },
  threads: { n: "Threads", ab: "TH", c: "#3d3d44" },
  web: { n: "웹 · 기타", ab: "W", c: "#0071e3" },
};

export const FILE_KINDS = {
  deal: { n: "계약 · 견적", hue: 150 },
  brand: { n: "브랜드 자산", hue: 212 },
  doc: { n: "원고 · 문서", hue: 330 },
  video: { n: "영상 소스", hue: 262 },
  image: { n: "썸네일 · 이미지", hue: 28 },
  etc: { n: "기타", hue: 200 },
} as const;
export type FileKind = keyof typeof FILE_KINDS;
