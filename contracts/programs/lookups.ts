import type { BlockRow } from "../kinds/documents";
import type { Rate } from "../kinds/sending";
import { PP_PRESETS } from "./catalogue";
import { PP_BUNDLE, PP_CHAN_FORMAT } from "./groups";
import type { Program, ProgramKey } from "./types";

/** In the order in which lists show them. */
export const PROGRAM_KEYS = Object.keys(PP_PRESETS) as ProgramKey[];

/** Records may hold any key, also one that is no longer sold. */
export function programOf(key: string | null | undefined): Program | undefined {
  return PROGRAM_KEYS.includes(key as ProgramKey) ? PP_PRESETS[key as ProgramKey] : undefined;
}

/** By its present name, else by a former one. */
export function programKeyByName(name: string): ProgramKey | undefined {
  const wanted = name.trim();
  return (
    PROGRAM_KEYS.find((key) => PP_PRESETS[key].n === wanted) ??
    PROGRAM_KEYS.find((key) => PP_PRESETS[key].wasNamed?.includes(wanted))
  );
}

/**
 * A product's name without what people write or leave out: signs, blanks, capitals and these words. "V-Magazine" and
 * "V·MAGAZINE" are one.
 */
const productName = (name: string): string =>
  name
    .normalize("NFKC")
    .replace(/[^\p{L}\p{N}]/gu, "")
    .replace(/옵션|콘텐츠|협업/g, "")
    .toLowerCase();

const NAMES = PROGRAM_KEYS.map((key): [ProgramKey, string] => [key, productName(PP_PRESETS[key].n)]);
const FORMER = PROGRAM_KEYS.flatMap((key) =>
  (PP_PRESETS[key].wasNamed ?? []).map((name): [ProgramKey, string] => [key, productName(name)]),
);

/** The first programme whose name fits that of a line of the price list, else the one that was named just so. */
export function programFor(
  { item }: Pick<Rate, "item">,
  fits: (name: string, own: string) => boolean,
): ProgramKey | undefined {
  const own = productName(item ?? "");
  if (!own) return undefined;
  return (NAMES.find(([, name]) => fits(name, own)) ?? FORMER.find(([, name]) => name === own))?.[0];
}

/**
 * The lines of the price list that sell a programme. One that only contains its name sells something else, such as two
 * pieces together, and one with a former name counts where none has the present one.
 */
export function linesSelling(rates: readonly Rate[], key: ProgramKey): Rate[] {
  const lines = rates.filter((rate) => programFor(rate, (name, own) => name === own) === key);
  const present = lines.filter(({ item }) => productName(item) === productName(PP_PRESETS[key].n));
  return present.length ? present : lines;
}

type Placed = Pick<Rate, "id" | "ord">;
/** The one order of the price list, wherever it is read. The server's own would follow the last change. */
export const byRatePlace = (a: Placed, b: Placed): number =>
  (a.ord || 0) - (b.ord || 0) || (a.id < b.id ? -1 : 1);

/**
 * What a programme costs: what the company's price list says, where a line of it sells that for a price, else what this
 * catalogue says.
 */
export const priceIn = (rates: readonly Rate[], key: ProgramKey): number =>
  linesSelling(rates, key)
    .toSorted(byRatePlace)
    .find(({ price }) => price)?.price ?? PP_PRESETS[key].price;

export function programKeyByChannel(channel: string): ProgramKey | undefined {
  const wanted = channel.trim();
  return Object.hasOwn(PP_CHAN_FORMAT, wanted) ? PP_CHAN_FORMAT[wanted] : undefined;
}

/** Programmes that proposals offer as commerce options. */
export const COMMERCE_PROGRAMS = PROGRAM_KEYS.filter((key) => PP_PRESETS[key].commerceKey);

/** A programme's detail rows in the form that proposals and scripts keep and edit. */
export const programRows = (key: string | null | undefined): BlockRow[] =>
  (programOf(key)?.rows ?? []).map(([k, v]) => ({ k, v }));

/** Text of the first row whose label contains the word: structure, composition or commission. */
export const rowText = (rows: readonly BlockRow[], word: "구조" | "구성" | "커미션"): string | undefined =>
  rows.find(({ k }) => k.includes(word))?.v;

/** Scenes of a piece that does not say how it is built. */
export const SCENE_FALLBACK = ["INTRO", "PPL장면", "벤타"] as const;

/** Scene names of the structure row; nothing without such a row. */
export const sceneNames = (rows: readonly BlockRow[]): string[] | undefined =>
  rowText(rows, "구조")
    ?.split("\n")
    .map((line) => line.replace(/^[·\-\s]+/, "").trim())
    .filter(Boolean);

/** Percent off the whole sum, by the number of different products and not of pieces. */
export const bundlePercent = (products: number): number =>
  PP_BUNDLE.tiers.findLast(({ count }) => count <= products)?.percent ?? 0;
