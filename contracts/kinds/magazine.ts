import { z } from "zod";
import { codec, type Entity, usual } from "../entity";
import {
  asStored,
  ifAny,
  listIn,
  numberIn,
  orDefault,
  orNull,
  partsOf,
  recordIn,
  recordsIn,
  textIn,
  textOrNull,
  textsIn,
} from "../values";
import { IsoDateTime, managedOnly } from "../wire";

export const MagazineIssueSchema = z.strictObject({
  id: z.string(),
  state: z.string(),
  publishedAt: IsoDateTime.nullable(),
  title: z.string(),
  sub1: z.string(),
  sub2: z.string(),
  series: z.string(),
  category: z.string(),
  ratio: z.string(),
  orient: z.string(),
  targets: z.array(z.string()),
  slideSize: z.unknown().nullable(),
  media: z.unknown().nullable(),
  slides: z.array(z.unknown()),
  shots: z.array(z.unknown()),
  outro: z.unknown().nullable(),
  items: z.array(z.unknown()),
  deck: z.array(z.unknown()),
  ...managedOnly("version", "createdAt", "updatedAt", "createdById", "deletedAt"),
});

export const magazineIssuesEntity: Entity = {
  ...usual,
  name: "magazineIssues",
  model: "MagazineIssue",
  schema: MagazineIssueSchema,
};

export interface IssueItem {
  img: string | null;
  logo: string | null;
  brand: string;
  name: string;
  price: string;
  desc: string;
}

/** A page of the issue. Cover and outro carry their kind alone. */
export interface IssuePage {
  k: string;
  cols?: number;
  pos?: string;
  cap?: string;
  q1?: string;
  q2?: string;
  /** Position in `shots`; -1 for the cover cut. */
  shot?: number;
  lay?: Record<string, unknown>;
  fs?: number;
  /** Positions in `items`. */
  itemIdx?: number[];
}

export interface MagazineIssue {
  id: string;
  state: string;
  publishedAt: string | null;
  /** The publisher's name in a record made here, the publisher's id in one read from the server. */
  by: string | null;
  title: string;
  sub1: string;
  sub2: string;
  series: string;
  category: string;
  ratio: string;
  orient: string;
  targets: string[];
  slideSize: { w: number; h: number } | null;
  /** Addresses of the cover's video and still, and the still's second in the video. */
  media: { video?: string; poster?: string; posterT: number } | null;
  slides: string[];
  /** One address a scene; null where its upload failed. */
  shots: (string | null)[];
  outro: { line1: string; line2: string } | null;
  items: IssueItem[];
  deck: IssuePage[];
}

const [someText, someNumber] = [ifAny(textIn), ifAny(numberIn)];
const sizeOf = partsOf<{ w: number; h: number }>({ w: numberIn, h: numberIn });
const mediaOf = partsOf<NonNullable<MagazineIssue["media"]>>({
  video: someText,
  poster: someText,
  posterT: numberIn,
});
const outroOf = partsOf<{ line1: string; line2: string }>({ line1: textIn, line2: textIn });
const itemOf = partsOf<IssueItem>({
  img: textOrNull,
  logo: textOrNull,
  brand: textIn,
  name: textIn,
  price: textIn,
  desc: textIn,
});
const pageOf = partsOf<IssuePage>({
  k: textIn,
  cols: someNumber,
  pos: someText,
  cap: someText,
  q1: someText,
  q2: someText,
  shot: someNumber,
  lay: ifAny((lay) => recordIn(lay, (one) => one as Record<string, unknown>) ?? {}),
  fs: someNumber,
  itemIdx: ifAny((list) => listIn(list).map(numberIn)),
});

export const magazineIssuesCodec = codec<z.infer<typeof MagazineIssueSchema>, MagazineIssue>({
  name: "magazineIssues",
  toLegacy: (wire) => ({
    id: wire.id,
    state: wire.state,
    publishedAt: orNull(wire.publishedAt),
    by: orNull(wire.createdById),
    title: wire.title,
    sub1: wire.sub1,
    sub2: wire.sub2,
    series: wire.series,
    category: wire.category,
    ratio: wire.ratio,
    orient: wire.orient,
    targets: orDefault(wire.targets, []),
    slideSize: asStored(wire.slideSize, null),
    media: asStored(wire.media, null),
    slides: asStored(wire.slides, []),
    shots: asStored(wire.shots, []),
    outro: asStored(wire.outro, null),
    items: asStored(wire.items, []),
    deck: asStored(wire.deck, []),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    state: orDefault(page.state, "published"),
    publishedAt: textOrNull(page.publishedAt),
    createdById: null,
    title: orDefault(page.title, ""),
    sub1: orDefault(page.sub1, ""),
    sub2: orDefault(page.sub2, ""),
    series: orDefault(page.series, ""),
    category: orDefault(page.category, ""),
    ratio: orDefault(page.ratio, ""),
    orient: orDefault(page.orient, ""),
    targets: listIn(page.targets),
    slideSize: orNull(page.slideSize),
    media: orNull(page.media),
    slides: listIn(page.slides),
    shots: listIn(page.shots),
    outro: orNull(page.outro),
    items: listIn(page.items),
    deck: listIn(page.deck),
  }),
  shown: (wire) => ({
    slideSize: recordIn(wire.slideSize, sizeOf),
    media: recordIn(wire.media, mediaOf),
    slides: textsIn(wire.slides),
    shots: listIn(wire.shots).map(textOrNull),
    outro: recordIn(wire.outro, outroOf),
    items: recordsIn(wire.items, itemOf),
    deck: recordsIn(wire.deck, pageOf),
  }),
});
