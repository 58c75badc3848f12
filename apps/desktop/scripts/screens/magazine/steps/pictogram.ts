import { html, joined, type Markup, nothing } from "../../../base/html";
import { type Magazine, type MagPage, MG_RATIO } from "../../../domain/magazine/magazine";

/** Pieces of a miniature: a picture, a line of text, an accented one, and groups of them below or beside each other. */
const piece = (look: string, share = 1): Markup => html`<i class="${look}" style="--n:${share}"></i>`;
const picture = (share = 1) => piece("mg-p", share);
const line = (width = 1) => html`<i class="mg-l" style="--w:${width * 100}%"></i>`;
const accent = html`<i class="mg-l mg-a"></i>`;
const group = (look: string, share: number, ...inner: Markup[]): Markup =>
  html`<span class="${look}" style="--n:${share}">${inner}</span>`;
const column = (share: number, ...inner: Markup[]) => group("mg-v", share, ...inner);
const row = (share: number, ...inner: Markup[]) => group("mg-h", share, ...inner);
const times = (count: number, make: () => Markup): Markup =>
  joined(Array.from({ length: count }, make), nothing);

type Kind = MagPage["k"] | "cover" | "outro";

function inside(kind: Kind, cols: number, pos: MagPage["pos"]): Markup {
  if (kind === "cover") return html`${picture()}${line()}${line(0.7)}`;
  if (kind === "outro") return html`${picture()}${line(0.6)}${line(0.4)}`;
  if (kind === "hero") return row(1, picture(2.4), column(1, picture(), picture(), picture()));
  if (kind === "qa") return html`${line(0.8)}${line(0.5)}${picture()}`;
  if (kind === "still") return picture();
  if (kind === "intro") return html`${column(1)}${line(0.8)}${line(0.5)}${column(1)}`;
  if (kind === "brand")
    return html`${line(0.5)}${row(1, picture(1.3), column(1, picture(), line(), accent))}`;
  if (pos === "right")
    return row(
      1,
      picture(),
      column(
        1,
        times(cols, () => html`${line()}${accent}`),
      ),
    );
  if (cols === 1) return html`${picture()}${line()}${line(0.8)}${line(0.6)}`;
  const rows =
    cols === 4 ? times(2, () => row(1, piece("mg-c"), piece("mg-c"))) : times(cols, () => piece("mg-c"));
  return html`${picture(0.6)}${column(1, rows)}`;
}

/** A page in miniature, `width` pixels wide. */
export function mgPic(
  kind: Kind,
  width: number,
  { ratio, cols = 1, pos = "bottom" }: Pick<Magazine, "ratio"> & Partial<Pick<MagPage, "cols" | "pos">>,
): Markup {
  const { w, h } = MG_RATIO[ratio];
  return html`<span class="mg-pic" style="--w:${width}px;--ratio:${w} / ${h}" aria-hidden="true"><i class="mg-l mg-t"></i>${inside(kind, cols, pos)}</span>`;
}
