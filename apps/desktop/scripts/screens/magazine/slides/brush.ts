import { clippedTo, type Letters, linesIn } from "./letters";

/** Letters as the application has them everywhere; brands stand in italics beside them. */
const MGF = `"Pretendard Variable", Pretendard, -apple-system, sans-serif`;
const BRAND_FONT = `Georgia, ${MGF}`;

const EMPTY = "#212126";
const EMPTY_INK = "#55555f";

export type Source = ImageBitmap | HTMLVideoElement;
export interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

export const white = (alpha: number): string => `rgb(255 255 255 / ${alpha})`;
export const shade = (alpha: number): string => `rgb(8 8 10 / ${alpha})`;

const sizeOf = (source: Source): [wide: number, high: number] =>
  source instanceof HTMLVideoElement
    ? [source.videoWidth, source.videoHeight]
    : [source.width, source.height];

/** Draws on one slide, in the units of its preview. `factor` makes its letters larger, and nothing else. */
export class Brush {
  private font = "";

  constructor(
    readonly on: CanvasRenderingContext2D,
    private readonly factor: number,
  ) {}

  /** Chooses the letters for what is written next. */
  letters(weight: number, size: number, { brand = false } = {}): this {
    const whole = Math.round(size);
    const pixels = this.factor === 1 ? whole : (whole * this.factor).toFixed(1);
    this.font = `${brand ? "italic " : ""}${weight} ${pixels}px ${brand ? BRAND_FONT : MGF}`;
    this.on.font = this.font;
    return this;
  }

  private get chosen(): Letters {
    return { font: this.font, on: this.on };
  }

  write(text: string, x: number, y: number, color: string, { width = 0, spacing = 0 } = {}): void {
    this.on.fillStyle = color;
    if (spacing) this.on.letterSpacing = `${spacing}px`;
    this.on.fillText(clippedTo(text, width, this.chosen), x, y);
    if (spacing) this.on.letterSpacing = "0px";
  }

  /** The same, with its middle at x. */
  middle(...[text, x, y, color, more]: Parameters<Brush["write"]>): void {
    this.on.textAlign = "center";
    this.write(text, x, y, color, more);
    this.on.textAlign = "start";
  }

  lines(text: string, width: number, most: number): string[] {
    return linesIn(text, width, this.chosen).slice(0, most);
  }

  box({ x, y, w, h }: Box, color: string | CanvasGradient): void {
    this.on.fillStyle = color;
    this.on.fillRect(x, y, w, h);
  }

  /** Darkens a band from one height to another. */
  fade(band: Box, [top, bottom]: [top: number, bottom: number]): void {
    const gradient = this.on.createLinearGradient(0, band.y, 0, band.y + band.h);
    gradient.addColorStop(0, shade(top));
    gradient.addColorStop(1, shade(bottom));
    this.box(band, gradient);
  }

  /** The place of a picture that is not there yet. */
  placeholder(box: Box, name: string, share: number, below: number): void {
    this.box(box, EMPTY);
    this.letters(600, box.w * share);
    this.middle(name, box.x + box.w / 2, box.y + box.h / 2 + below * box.w, EMPTY_INK);
  }

  /** Fills the box with the middle of a picture. */
  fill(source: Source, { x, y, w, h }: Box): void {
    const [wide, high] = sizeOf(source);
    if (!wide || !high) return;
    const scale = Math.min(wide / w, high / h);
    const [cutWide, cutHigh] = [w * scale, h * scale];
    this.on.drawImage(source, (wide - cutWide) / 2, (high - cutHigh) / 2, cutWide, cutHigh, x, y, w, h);
  }

  /** Puts a whole picture into the middle of the box, in a white frame. */
  frame(source: Source, { x, y, w, h }: Box): void {
    const [wide, high] = sizeOf(source);
    const scale = Math.min(w / wide, h / high);
    const [ownWide, ownHigh] = [wide * scale, high * scale];
    const [left, top] = [x + (w - ownWide) / 2, y + (h - ownHigh) / 2];
    this.box({ x: left - 2, y: top - 2, w: ownWide + 4, h: ownHigh + 4 }, "#fff");
    this.on.drawImage(source, left, top, ownWide, ownHigh);
  }

  /** A picture at most so wide and high, with its middle at a point. */
  mark(source: Source, x: number, y: number, width: number, height: number): void {
    const [wide, high] = sizeOf(source);
    const scale = Math.min(width / wide, height / high);
    this.on.drawImage(source, x - (wide * scale) / 2, y - (high * scale) / 2, wide * scale, high * scale);
  }
}

/** Clearly wider than high. */
export const isWide = (source: Source): boolean => {
  const [wide, high] = sizeOf(source);
  return wide > 1.2 * high;
};
