import { newId } from "../../../../../contracts/ids";
import { S } from "../../core/store";
import { BMS } from "../words";

/** Shapes of a slide, with its size in the preview. */
export const MG_RATIO = {
  "4:5": { n: "4:5 캐러셀", d: "인스타 피드 · 1080×1350", w: 216, h: 270 },
  "9:16": { n: "9:16 릴스", d: "스토리 · 릴스 · 1080×1920", w: 180, h: 320 },
  "1:1": { n: "1:1 정사각", d: "웹 매거진 · 1080×1080", w: 240, h: 240 },
} as const;

export const MG_SERIES = {
  celeb: { n: "셀럽 패션", subs: ["브랜드 행사", "공항패션", "시상식", "데일리룩"] },
  pklook: { n: "포켓룩", subs: ["가방 속 아이템", "파우치", "캐리어"] },
  frame: { n: "루미네 컷", subs: ["뮤비", "유튜브", "무대의상", "드라마"] },
} as const;

/** How the scenes were shot. The slides keep their shape. */
export const MG_ORIENT = {
  vertical: "세로형 · 직캠/행사컷",
  horizontal: "가로형 · 유튜브/예능 스틸",
} as const;

/** Kinds of pages between cover and outro. */
export const MG_KINDS = {
  item: { n: "아이템", d: "아이템을 1~4단으로 배치" },
  hero: { n: "히어로", d: "셀럽 컷 크게 + 우측 아이템 미리보기 스택" },
  brand: { n: "브랜드 카드", d: "브랜드 로고 + 셀럽 컷 + 아이템 1개" },
  qa: { n: "Q&A", d: "질문 헤드라인 + 영상 스틸 (유튜브형)" },
  intro: { n: "인트로", d: "검은 배경 헤드라인 카드 (포켓룩형)" },
  still: { n: "갈무리 컷", d: "사진 한 장으로 쉬어가는 장" },
} as const;

export const MG_COLS = { 1: "1단", 2: "2단", 3: "3단", 4: "4단" } as const;
export const MG_POS = { bottom: "하단", right: "우측" } as const;
/** Where an issue is published. */
export const MG_TARGETS = { web: "웹 매거진", instagram: "인스타그램" } as const;
export const MG_STEPS = [
  "영상 · 장면",
  "분류 · 문구",
  "아이템 등록",
  "페이지 구성",
  "미리보기",
  "발행",
] as const;
/** Stands on every slide. */
export const MG_WM = "V·MAGAZINE";

/** Pictures that the magazine takes. */
export const MG_IMAGE_MIME = /^image\/(?:jpeg|png|webp|gif|avif)$/i;
export const mgImageExt = (mime: string): string =>
  /^image\/(png|webp|gif|avif)$/i.exec(mime)?.[1]?.toLowerCase() ?? "jpg";

/** A picture taken in. Its file is what readers get; the screen shows a small copy, however large the file is. */
export interface MagPicture {
  file: Blob;
  /** Address of the copy in this window, for markup. Empty until the copy is made. */
  url: string;
  /** The copy again, for drawing. */
  copy?: ImageBitmap;
}

/** Something worn or shown in the video. It belongs to the issue: pages only say how many they take. */
export interface MagItem {
  id: string;
  img: MagPicture | null;
  logo: MagPicture | null;
  brand: string;
  name: string;
  price: string;
  desc: string;
}

/** A part of a slide that somebody has moved, in shares of the slide. */
export interface MagRegion {
  n: string;
  x: number;
  y: number;
  w: number;
  h: number;
}

export interface MagPage {
  id: string;
  k: keyof typeof MG_KINDS;
  cols: keyof typeof MG_COLS;
  pos: keyof typeof MG_POS;
  /** Position among the scenes; -1 for the cover's. */
  shot: number;
  cap: string;
  q1: string;
  q2: string;
  lay?: Record<string, MagRegion>;
  /** Size of the letters against the usual one. */
  fs?: number;
}

/** A scene of the video, or a picture beside it. */
export interface MagShot extends MagPicture {
  id: string;
  from: "video" | "upload";
}

export interface MagVideo {
  name: string;
  url: string;
  file: File;
  size: string;
  w: number;
  h: number;
  /** Seconds. */
  dur: number;
}

/** The issue being made. It lives in the window until it is published. */
export interface Magazine {
  step: number;
  video: MagVideo | null;
  /** The cover's picture, and its second in the video. */
  poster: MagPicture | null;
  posterT: number;
  ratio: keyof typeof MG_RATIO;
  series: keyof typeof MG_SERIES;
  sub: string;
  orient: keyof typeof MG_ORIENT;
  title: string;
  sub1: string;
  sub2: string;
  /** The slide on show; 0 is the cover. */
  cur: number;
  targets: (keyof typeof MG_TARGETS)[];
  outro1: string;
  outro2: string;
  shots: MagShot[];
  items: MagItem[];
  pages: MagPage[];
  /** The number under which a first attempt has begun to publish it. */
  issueId?: string;
  layEdit?: boolean;
}

declare module "../../core/store" {
  interface UiState {
    mag?: Magazine;
  }
}

export const mgItem = (): MagItem => ({
  id: newId(),
  img: null,
  logo: null,
  brand: "",
  name: "",
  price: "",
  desc: "",
});

export const mgPage = (k: MagPage["k"], fields: Partial<MagPage> = {}): MagPage => ({
  id: newId(),
  k,
  cols: 1,
  pos: "bottom",
  shot: -1,
  cap: "",
  q1: "",
  q2: "",
  ...fields,
});

const newMagazine = (): Magazine => ({
  step: 0,
  video: null,
  poster: null,
  posterT: 0,
  ratio: "4:5",
  series: "celeb",
  sub: MG_SERIES.celeb.subs[0],
  orient: "vertical",
  title: "",
  sub1: "",
  sub2: "",
  cur: 0,
  targets: ["web", "instagram"],
  outro1: `${BMS.magazine?.name}을 팔로우하면`,
  outro2: "최신 트렌드 뉴스레터를 받아보실 수 있습니다",
  shots: [],
  items: [mgItem(), mgItem(), mgItem()],
  pages: [mgPage("hero"), mgPage("item"), mgPage("item", { cols: 2 })],
});

/** The issue being made, begun when there is none. */
export function magInit(): Magazine {
  S.mag ??= newMagazine();
  return S.mag;
}

/** Whether it holds anything that would have to be made again. */
export function isBegun(mag: Magazine): boolean {
  const { video, poster, shots, title, sub1, sub2, outro1, outro2, items, pages } = mag;
  const fresh = newMagazine();
  return (
    !!(video || poster || shots.length || title || sub1 || sub2) ||
    outro1 !== fresh.outro1 ||
    outro2 !== fresh.outro2 ||
    items.some(({ id, ...parts }) => Object.values(parts).some(Boolean)) ||
    pages.some(({ cap, q1, q2 }) => !!(cap || q1 || q2))
  );
}

/** How many items a page uses up. A hero page only shows some. */
export const mgConsume = ({ k, cols }: Pick<MagPage, "k" | "cols">): number =>
  k === "item" ? cols || 1 : k === "brand" ? 1 : 0;

export type MagPlan = Pick<Magazine, "items" | "pages">;

export const mgUsed = ({ pages }: Pick<MagPlan, "pages"> = magInit()): number =>
  pages.reduce((sum, page) => sum + mgConsume(page), 0);
/** Items without a page. Below zero there are more places than items. */
export const mgLeft = (plan: MagPlan = magInit()): number => plan.items.length - mgUsed(plan);

const SHOWN_BY_HERO = 4;

/** Each page with its items, which are dealt out in order. */
export function mgAssign({ items, pages }: MagPlan = magInit()): { page: MagPage; items: MagItem[] }[] {
  let next = 0;
  return pages.map((page) => {
    if (page.k === "hero") return { page, items: items.slice(0, SHOWN_BY_HERO) };
    const from = next;
    next += mgConsume(page);
    return { page, items: items.slice(from, next) };
  });
}

export type Slide = { k: "cover" } | { k: "outro" } | (MagPage & { items: MagItem[] });

/** All slides, from the cover to the outro. */
export const mgDeck = (plan: MagPlan = magInit()): Slide[] => [
  { k: "cover" },
  ...mgAssign(plan).map(({ page, items }) => ({ ...page, items })),
  { k: "outro" },
];

/** What a slide is, in a word. */
export function slideName(slide: Slide): string {
  if (slide.k === "cover") return "커버";
  if (slide.k === "outro") return "아웃트로";
  return slide.k === "item" ? MG_COLS[slide.cols] : MG_KINDS[slide.k].n;
}

export const mgCat = ({ series, sub }: Pick<Magazine, "series" | "sub"> = magInit()): string =>
  `${MG_SERIES[series].n} · ${sub}`;
