import type { MagPage, MagRegion, Slide } from "../../../domain/magazine/magazine";

const at = (n: string, x: number, y: number, w: number, h: number): MagRegion => ({ n, x, y, w, h });

/** The parts of a slide that can be moved, in shares of it. */
const MG_REGIONS = {
  hero: { media: at("셀럽 컷", 0.06, 0.1, 0.6, 0.66), stack: at("아이템 스택", 0.69, 0.12, 0.25, 0.7) },
  qa: { text: at("질문", 0.06, 0.09, 0.88, 0.15), media: at("장면", 0.06, 0.27, 0.88, 0.5) },
  brand: { celeb: at("셀럽 컷", 0.06, 0.19, 0.484, 0.52), item: at("아이템", 0.574, 0.19, 0.366, 0.32) },
  item1: { media: at("사진", 0.06, 0.1, 0.88, 0.5), text: at("텍스트", 0.06, 0.66, 0.88, 0.28) },
  /** The same above a caption. */
  captioned: { media: at("사진", 0.06, 0.1, 0.88, 0.42), text: at("텍스트", 0.06, 0.54, 0.72, 0.28) },
  right: { media: at("사진", 0, 0.1, 0.5, 0.82), text: at("텍스트", 0.55, 0.22, 0.39, 0.66) },
} as const satisfies Record<string, Record<string, MagRegion>>;

type Regions = Readonly<Record<string, MagRegion>>;

/** Which parts a slide has. Grids, covers and plain pictures arrange themselves. */
export function mgLayKind(slide: Slide | MagPage): keyof typeof MG_REGIONS | null {
  if (slide.k === "item" && slide.pos === "right") return "right";
  if (slide.k === "item") return slide.cols > 1 ? null : slide.cap.trim() ? "captioned" : "item1";
  return slide.k === "hero" || slide.k === "qa" || slide.k === "brand" ? slide.k : null;
}

/** The parts of a slide as they stand now. */
export function regionsOf(slide: Slide | MagPage): [key: string, region: MagRegion][] {
  const kind = mgLayKind(slide);
  if (!kind) return [];
  const own = "lay" in slide ? slide.lay : undefined;
  return Object.entries(MG_REGIONS[kind] as Regions).map(([key, usual]) => [key, own?.[key] ?? usual]);
}
