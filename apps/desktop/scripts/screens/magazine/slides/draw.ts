import {
  type Magazine,
  type MagItem,
  type MagPicture,
  MG_RATIO,
  MG_WM,
  mgCat,
  mgItem,
  type Slide,
} from "../../../domain/magazine/magazine";
import { type Box, Brush, isWide, type Source, shade, white } from "./brush";
import { regionsOf } from "./regions";

/** What an issue is drawn from: small copies on the screen, whole files for readers. */
export interface Studio {
  mag: Pick<Magazine, "ratio" | "orient" | "series" | "sub" | "sub1" | "sub2" | "outro1" | "outro2"> &
    Pick<Magazine, "poster" | "shots">;
  pictureOf(picture: MagPicture | null | undefined): Source | undefined;
  /** The video as it stands, for an issue without a cover. */
  video?: Source | undefined;
  /** Takes the name of each placeholder that stands where nobody has written or chosen anything. */
  missing?: Set<string>;
}

type PageSlide = Exclude<Slide, { k: "cover" } | { k: "outro" }>;

const GROUND = "#0c0c0e";
const CELL = "#16161a";
const CAPTION_LINES = 4;

/** Draws one slide, piece by piece. All sizes are shares of its width `W` and height `H`. */
class Painter {
  readonly W: number;
  readonly H: number;
  private readonly pad: number;
  /** Where the caption begins, on a page that has one. */
  private foot = Number.POSITIVE_INFINITY;

  constructor(
    private readonly brush: Brush,
    private readonly studio: Studio,
  ) {
    const { w, h } = MG_RATIO[studio.mag.ratio];
    this.W = w;
    this.H = h;
    this.pad = Math.round(w * 0.06);
  }

  draw(slide: Slide): void {
    this.brush.box(this.whole, GROUND);
    if (slide.k === "cover") this.cover();
    else if (slide.k === "outro") this.outro();
    else {
      this.header();
      const caption = this.captionLines(slide.cap);
      this[slide.k](slide);
      this.caption(caption);
    }
  }

  private get whole(): Box {
    return { x: 0, y: 0, w: this.W, h: this.H };
  }

  private get coverCut(): Source | undefined {
    return this.studio.pictureOf(this.studio.mag.poster) ?? this.studio.video;
  }

  private words(text: string, placeholder: string): string {
    if (!text) this.studio.missing?.add(placeholder);
    return text || placeholder;
  }

  private blank(box: Box, placeholder: string, size: number, down: number): void {
    this.studio.missing?.add(placeholder);
    this.brush.placeholder(box, placeholder, size, down);
  }

  private region(slide: PageSlide, key: string): Box {
    const { x, y, w, h } = regionsOf(slide).find(([name]) => name === key)?.[1] ?? { x: 0, y: 0, w: 1, h: 1 };
    const { W, H } = this;
    return { x: Math.round(x * W), y: Math.round(y * H), w: Math.round(w * W), h: Math.round(h * H) };
  }

  /** An item's photo. One without shows the cover's picture. */
  private photo(item: MagItem | undefined, box: Box, placeholder: string): void {
    this.paint(this.studio.pictureOf(item?.img) ?? this.coverCut, box, placeholder);
  }

  private paint(source: Source | undefined, box: Box, placeholder: string): void {
    if (source) this.brush.fill(source, box);
    else this.blank(box, placeholder, 0.1, 0.035);
  }

  /** The scene chosen for a page. Wide ones of a wide source stay whole. */
  private scene({ shot }: PageSlide, box: Box, placeholder: string): void {
    const { mag, pictureOf } = this.studio;
    const source = pictureOf(mag.shots[shot]) ?? this.coverCut;
    if (!source) this.blank(box, placeholder, 0.08, 0);
    else if (mag.orient === "horizontal" && isWide(source)) this.brush.frame(source, box);
    else this.brush.fill(source, box);
  }

  private header(): void {
    const { W, H, brush } = this;
    brush.letters(700, 0.036 * W).middle(MG_WM, W / 2, 0.05 * H, white(0.9), { spacing: 0.006 * W });
    brush.box({ x: W / 2 - 1, y: 0.068 * H, w: 2, h: 2 }, white(0.35));
  }

  /** Measured before the page is drawn, which leaves room for them. */
  private captionLines(text: string): string[] {
    if (!text.trim()) return [];
    const { W, H, brush, pad } = this;
    const lines = brush.letters(500, 0.03 * W).lines(text, W - 2 * pad, CAPTION_LINES);
    this.foot = H - (lines.length * 0.042 + 0.05) * W;
    return lines;
  }

  private caption(lines: readonly string[]): void {
    if (!lines.length) return;
    const { W, H, foot, brush, pad } = this;
    const from = foot - 0.06 * H;
    brush.fade({ x: 0, y: from, w: W, h: H - from }, [0, 0.94]);
    brush.letters(500, 0.03 * W);
    lines.forEach((line, at) => void brush.write(line, pad, foot + (0.015 + at * 0.042) * W, white(0.86)));
  }

  /**
   * What an item is called and costs, from its first line down, and as much of its description as fits above `end`.
   * Gives the height below it.
   */
  private itemText(item: MagItem, x: number, y: number, w: number, end = this.foot): number {
    const { brush } = this;
    let line = y;
    const one = (text: string, weight: number, size: number, color: string, step: number, brand = false) => {
      if (!text) return;
      brush.letters(weight, size * w, { brand }).write(text, x, line, color, { width: w });
      line += step * w;
    };
    const several = (
      text: string,
      weight: number,
      size: number,
      color: string,
      step: number,
      most: number,
    ) => {
      for (const part of text ? brush.letters(weight, size * w).lines(text, w, most) : []) {
        brush.write(part, x, line, color);
        line += step * w;
      }
    };
    one(item.brand, 700, 0.115, white(0.9), 0.115, true);
    several(this.words(item.name, "아이템 이름"), 700, 0.078, white(1), 0.088, 2);
    one(item.price, 600, 0.062, white(0.55), 0.08);
    const room = Math.max(0, Math.round((end - line) / (0.07 * w)));
    several(item.desc, 500, 0.055, white(0.42), 0.07, Math.min(3, room));
    return line;
  }

  private cover(): void {
    const { W, H, brush, pad } = this;
    const { mag } = this.studio;
    this.coverGround();
    const middle = 0.78 * H;
    const bar = { x: pad, y: middle - 0.028 * W, w: Math.max(1, 0.008 * W), h: 0.038 * W };
    brush.box(bar, white(0.85));
    brush.letters(600, 0.032 * W).write(mgCat(mag), pad + 0.026 * W, middle, white(1));
    const width = W - 2 * pad;
    brush.letters(800, 0.068 * W);
    brush.write(this.words(mag.sub1, "제목 첫 줄"), pad, middle + 0.085 * W, white(1), { width });
    brush.write(this.words(mag.sub2, "제목 둘째 줄"), pad, middle + 0.165 * W, white(1), { width });
  }

  private coverGround(): void {
    const { W, H, brush } = this;
    this.paint(this.coverCut, this.whole, "커버 컷");
    brush.fade({ x: 0, y: 0.4 * H, w: W, h: 0.6 * H }, [0, 0.92]);
    brush.fade({ x: 0, y: 0, w: W, h: 0.15 * H }, [0.55, 0]);
    this.header();
  }

  private outro(): void {
    const { W, H, brush, pad } = this;
    const { outro1, outro2 } = this.studio.mag;
    this.coverGround();
    brush.box(this.whole, shade(0.5));
    brush.letters(600, 0.032 * W).middle("오늘 취향을 골라", W / 2, 0.43 * H, white(0.72));
    brush.letters(800, 0.086 * W).middle(MG_WM, W / 2, 0.52 * H, white(1), { spacing: 0.008 * W });
    const pill = { x: 0.38 * W, y: 0.555 * H, w: 0.24 * W, h: 0.072 * H };
    brush.on.fillStyle = white(1);
    brush.on.beginPath();
    brush.on.roundRect(pill.x, pill.y, pill.w, pill.h, pill.h / 2);
    brush.on.fill();
    brush.letters(700, 0.036 * W).middle("FOLLOW", W / 2, pill.y + 0.72 * pill.h, GROUND);
    const width = W - 2 * pad;
    brush.letters(600, 0.03 * W).middle(outro1, W / 2, 0.68 * H, white(0.7), { width });
    brush.middle(outro2, W / 2, 0.72 * H, white(0.48), { width });
  }

  private hero(slide: PageSlide): void {
    const { W, brush } = this;
    this.scene(slide, this.region(slide, "media"), "셀럽 컷");
    const { x, y, w, h } = this.region(slide, "stack");
    const row = h / Math.max(1, slide.items.length);
    const high = Math.max(8, Math.round(row - 0.06 * W - 0.032 * W));
    slide.items.forEach((item, at) => {
      const top = y + at * row;
      this.photo(item, { x, y: top, w, h: high }, "아이템");
      brush.letters(600, 0.024 * W);
      brush.write(this.words(item.name, "아이템"), x, top + high + 0.032 * W, white(0.85), { width: w });
    });
  }

  private qa(slide: PageSlide): void {
    const { W, brush } = this;
    const { x, y, w, h } = this.region(slide, "text");
    const question = this.words(slide.q1, "질문을 입력해 주세요");
    brush.letters(800, 0.048 * W).middle(question, x + w / 2, y + 0.45 * h, white(1), { width: w });
    brush.letters(600, 0.036 * W).middle(slide.q2, x + w / 2, y + 0.82 * h, white(0.75), { width: w });
    this.scene(slide, this.region(slide, "media"), "영상 장면");
  }

  private still(slide: PageSlide): void {
    this.scene(slide, this.whole, "장면");
    this.brush.fade({ x: 0, y: 0, w: this.W, h: 0.14 * this.H }, [0.55, 0]);
    this.header();
  }

  private intro(_: PageSlide): void {
    const { W, H, brush, pad } = this;
    const { sub1, sub2 } = this.studio.mag;
    const width = W - 2 * pad;
    brush.letters(800, 0.055 * W).middle(this.words(sub1, "제목 첫 줄"), W / 2, 0.4 * H, white(1), { width });
    brush.letters(700, 0.042 * W).middle(sub2, W / 2, 0.47 * H, white(0.8), { width });
    brush.box({ x: W / 2 - 0.06 * W, y: 0.52 * H, w: 0.12 * W, h: 1 }, white(0.35));
  }

  private brand(slide: PageSlide): void {
    const { W, H, brush, pad } = this;
    const item = slide.items[0] ?? mgItem();
    const logo = this.studio.pictureOf(item.logo);
    if (logo) brush.mark(logo, W / 2, 0.095 * H, 0.3 * W, 0.055 * H);
    else {
      brush.letters(700, 0.06 * W, { brand: true });
      brush.middle(this.words(item.brand, "브랜드"), W / 2, 0.14 * H, white(0.92), { width: W - 2 * pad });
    }
    this.scene(slide, this.region(slide, "celeb"), "셀럽 컷");
    const box = this.region(slide, "item");
    this.photo(item, box, "아이템");
    this.itemText(item, box.x, box.y + box.h + 0.055 * W, box.w);
  }

  private item(slide: PageSlide): void {
    const { W } = this;
    const items = Array.from({ length: slide.cols }, (_, at) => slide.items[at] ?? mgItem());
    if (slide.pos !== "right" && slide.cols > 1) {
      this.grid(items);
      return;
    }
    this.photo(items[0], this.region(slide, "media"), "사진");
    const { x, y, w } = this.region(slide, "text");
    if (slide.pos !== "right") this.itemText(items[0] ?? mgItem(), x, y + 0.06 * W, w);
    else {
      // Names and prices of those below need so much.
      const endOf = (at: number): number => this.foot - (items.length - 1 - at) * 0.5 * w;
      items.reduce((line, item, at) => this.itemText(item, x, line, w, endOf(at)) + 0.05 * W, y);
    }
  }

  /** Two or three items below each other, or four in two rows. */
  private grid(items: readonly MagItem[]): void {
    const { W, H, brush, pad } = this;
    const [columns, rows] = items.length === 4 ? [2, 2] : [1, items.length];
    const top = 0.1 * H;
    const gap = Math.round(0.028 * W);
    const w = Math.round((W - 2 * pad - gap * (columns - 1)) / columns);
    const bottom = Math.min(H - pad, this.foot - gap);
    const h = Math.round((bottom - top - gap * (rows - 1)) / rows);
    items.forEach((item, at) => {
      const row = Math.floor(at / columns);
      const x = pad + (at % columns) * (w + gap);
      const y = top + row * (h + gap);
      const end = this.foot - (rows - 1 - row) * (h + gap);
      brush.box({ x, y, w, h }, CELL);
      if (columns === 1) {
        const wide = 0.4 * w;
        this.photo(item, { x, y, w: wide, h }, "사진");
        this.itemText(item, x + wide + 0.035 * W, y + 0.3 * h, w - wide - 0.07 * W, end);
      } else {
        const high = 0.58 * h;
        this.photo(item, { x, y, w, h: high }, "사진");
        this.itemText(item, x + 0.02 * W, y + high + 0.055 * W, w - 0.04 * W, end);
      }
    });
  }
}

/** Draws one slide: small for the preview, and the same way at `scale` for readers. */
export function mgDraw(canvas: HTMLCanvasElement, slide: Slide, studio: Studio, scale = 1): void {
  const { w, h } = MG_RATIO[studio.mag.ratio];
  const [wide, high] = [Math.round(w * scale), Math.round(h * scale)];
  if (canvas.width !== wide || canvas.height !== high) Object.assign(canvas, { width: wide, height: high });
  const on = canvas.getContext("2d", { alpha: false });
  if (!on) return;
  on.setTransform(scale, 0, 0, scale, 0, 0);
  on.imageSmoothingEnabled = scale > 1;
  on.imageSmoothingQuality = scale > 2 ? "high" : "low";
  new Painter(new Brush(on, ("fs" in slide && slide.fs) || 1), studio).draw(slide);
}
