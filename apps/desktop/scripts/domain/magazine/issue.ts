import type { IssueItem, IssuePage, MagazineIssue, Upload } from "../../../../../contracts";
import { newId } from "../../../../../contracts/ids";
import { newRecord } from "../../../../../contracts/new-record";
import { hasName } from "../../base/contact";
import { bySigns, dayInName, nowISO, today } from "../../base/dates";
import { staffOf } from "../../core/people";
import { S } from "../../core/store";
import { type Magazine, type MagItem, MG_RATIO, mgCat, mgDeck, type Slide, slideName } from "./magazine";

/** What readers and the queue get of an issue. */

export const newIssueId = (): string => `mg-${dayInName()}-${newId().slice(-4)}`;

export const issueTitle = (mag: Magazine): string =>
  mag.title.trim() || [mag.sub1, mag.sub2].filter(Boolean).join(" ") || `${mgCat(mag)} 매거진`;

/** A price or a description alone is no item to readers: at most a slide shows it. */
export const isPublic = ({ name, brand, img, logo }: MagItem): boolean =>
  hasName(name) || hasName(brand) || !!img || !!logo;

/** The public addresses of all that was sent. */
export interface Sent {
  video?: string;
  poster?: string;
  /** By the item's id. */
  items: ReadonlyMap<string, Pick<IssueItem, "img" | "logo">>;
  shots: (string | null)[];
  slides: string[];
}

function pageOf(slide: Slide, places: ReadonlyMap<string, number>): IssuePage {
  if (slide.k === "cover" || slide.k === "outro") return { k: slide.k };
  const { k, cols, pos, cap, q1, q2, shot, lay, fs, items } = slide;
  const itemIdx = items.flatMap(({ id }) => places.get(id) ?? []);
  return { k, cols, pos, cap, q1, q2, shot, ...(lay && { lay }), ...(fs && { fs }), itemIdx };
}

export function issueOf(mag: Magazine, id: string, sent: Sent): MagazineIssue {
  const { series, ratio, orient, sub1, sub2, outro1, outro2, posterT, targets } = mag;
  const shown = mag.items.filter(isPublic);
  const places = new Map(shown.map((item, at) => [item.id, at]));
  const { w, h } = MG_RATIO[ratio];
  const { video, poster, shots, slides } = sent;
  return {
    id,
    state: "published",
    publishedAt: nowISO(),
    by: staffOf(S.me).name,
    title: issueTitle(mag),
    sub1,
    sub2,
    series,
    category: mgCat(mag),
    ratio,
    orient,
    targets: [...targets],
    slideSize: { w: 1080, h: Math.round((1080 * h) / w) },
    media: { posterT, ...(video && { video }), ...(poster && { poster }) },
    slides,
    shots,
    outro: { line1: outro1, line2: outro2 },
    items: shown.map(({ id: item, brand, name, price, desc }) => ({
      ...(sent.items.get(item) ?? { img: null, logo: null }),
      brand,
      name,
      price,
      desc,
    })),
    deck: mgDeck(mag).map((slide) => pageOf(slide, places)),
  };
}

/** The public list that the magazine's site reads: newest first, and nothing about the staff. */
export const feedOf = (issues: readonly MagazineIssue[]) => ({
  version: 1,
  updatedAt: nowISO(),
  issues: issues
    .filter(({ state }) => state === "published")
    .toSorted((a, b) => bySigns(b.publishedAt ?? "", a.publishedAt ?? ""))
    .map(({ state: _, by: __, targets: ___, ...issue }) => issue),
});

const layoutOf = (slide: Slide): string =>
  slideName(slide) + (slide.k === "item" && slide.pos === "right" ? "(우측)" : "");

/** One entry a channel. Only the web has the issue already. */
export function queueEntries(mag: Magazine, issueId: string | undefined): Upload[] {
  const deck = mgDeck(mag);
  const meta: Upload["meta"] = {
    cat: mgCat(mag),
    ratio: mag.ratio,
    pages: deck.length,
    ...(issueId && { issueId }),
    layout: deck.map(layoutOf),
    items: mag.items
      .filter(({ name }) => hasName(name))
      .map(({ brand, name, price }) => [brand, name, price].filter(Boolean).join(" ")),
  };
  return mag.targets.map((target) =>
    newRecord("uploads", {
      title: issueTitle(mag),
      kind: "magazine",
      target,
      state: target === "web" && issueId ? "live" : "review",
      at: today(),
      by: S.me,
      meta,
    }),
  );
}
