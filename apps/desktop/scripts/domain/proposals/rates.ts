import {
  byRatePlace,
  COMMERCE_PROGRAMS,
  linesSelling,
  newId,
  PP_BM,
  PP_PRESETS,
  PROGRAM_KEYS,
  type Program,
  type ProgramKey,
  priceIn,
  programFor,
  type Rate,
} from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { DB } from "../../core/store";

/** Business models of the price list, in the order of its sections. */
export const RATE_BM = {
  channel: { n: "채널 광고", d: "벤타 채널에 콘텐츠를 올립니다" },
  cardnews: { n: "외부 카드뉴스", d: "벤타 밖의 제휴 채널에 올립니다" },
  seeding: { n: "씨딩", d: "제품을 보내 후기를 받습니다" },
} as const;

export const RATE_KIND = {
  program: "단독으로 판다",
  addon: "다른 상품에 더한다",
  option: "진행 조건을 바꾼다",
} as const;

const isClassified = ({ bm }: Pick<Rate, "bm">): boolean => Object.hasOwn(RATE_BM, bm ?? "");

/** Places a new rate last. Lines that are added together count on from here: ids of one moment have no order. */
export const nextOrd = (rates: readonly Rate[] = DB.rates): number =>
  rates.reduce((last, { ord }) => Math.max(last, ord || 0), 0) + 1;

export const ratesInOrder = (): Rate[] => DB.rates.toSorted(byRatePlace);

/** What a programme costs today, wherever it is offered. Whatever is made of it keeps that price. */
export const priceOf = (key: ProgramKey): number => priceIn(DB.rates, key);

/**
 * What a line of the price list is offered for. Without a price of its own it keeps that of its programme, which may go by a
 * part of its name there.
 */
export function priceOfLine(rate: Pick<Rate, "item" | "price">): number {
  const key = rate.price ? undefined : programFor(rate, (name, own) => name.includes(own));
  return key ? priceOf(key) : rate.price || 0;
}

/**
 * Programmes that new offers sell for another price than a line of the list says, for how much and why. Offers hold an
 * option's key alone, and the catalogue's price with it.
 */
export function soldOtherwise(rates: readonly Rate[]) {
  const programmes = PROGRAM_KEYS.map((key) => {
    const lines = linesSelling(rates, key);
    const prices = new Set(lines.flatMap(({ price }) => price || []));
    return { key, lines, prices, usual: PP_PRESETS[key].price, price: priceIn(rates, key) };
  });
  type Programme = (typeof programmes)[number];
  const told = (why: string, isSo: (one: Programme) => boolean, costs: "usual" | "price" = "usual") =>
    programmes.filter(isSo).map((one) => ({ key: one.key, price: one[costs], why }));
  const isUnpriced = ({ usual, prices }: Programme): boolean => !!usual && !prices.size;
  return rates.length
    ? [
        ...told(
          "커머스 옵션은 기본가",
          (one) => COMMERCE_PROGRAMS.includes(one.key) && one.price !== one.usual,
        ),
        ...told("같은 상품이 여러 줄", ({ prices }) => prices.size > 1, "price"),
        ...told("표에 없는 이름이라 기본가", (one) => isUnpriced(one) && !one.lines.length),
        ...told("0원으로 적혀 기본가", (one) => isUnpriced(one) && one.lines.length > 0),
      ]
    : [];
}

export type RateLine =
  | { head: string; hint: string }
  /** `under` names the main product that the rate is shown under. */
  | { rate: Rate; under?: string };

/**
 * The price list as it is read: by business model, and what is added to a product right below it. Every rate has a
 * line: where the product it hangs on stands below another one itself, or is gone, it is a plain line of its own.
 */
export function rateTree(list: readonly Rate[]): RateLine[] {
  const rates = list.toSorted(byRatePlace);
  const ids = new Set(rates.map(({ id }) => id));
  const isMain = (rate: Rate): boolean => isClassified(rate) && !(rate.parent && ids.has(rate.parent));
  /** What is shown below each main product. */
  const added = new Map<string, Rate[]>(rates.filter(isMain).map(({ id }) => [id, []]));
  for (const rate of rates) added.get(rate.parent ?? "")?.push(rate);
  const plain = (of: readonly Rate[]): RateLine[] => of.map((rate) => ({ rate }));

  const section = ([bm, { n, d }]: [string, { n: string; d: string }]): RateLine[] => {
    const own = rates.filter((rate) => rate.bm === bm);
    if (!own.length) return [];
    const withAdded = (rate: Rate): RateLine[] => [
      { rate },
      ...(added.get(rate.id) ?? []).map((child) => ({ rate: child, under: rate.item ?? "" })),
    ];
    const loose = own.filter(({ id, parent }) => !added.has(id) && !added.has(parent ?? ""));
    return [
      { head: n, hint: d },
      ...own.filter(({ id }) => added.has(id)).flatMap(withAdded),
      ...plain(loose),
    ];
  };

  const unsorted = rates.filter((rate) => !isClassified(rate));
  return [
    ...Object.entries(RATE_BM).flatMap(section),
    ...(unsorted.length ? [{ head: "분류 안 됨", hint: "갈래를 정하면 위로 올라갑니다" }] : []),
    ...plain(unsorted),
  ];
}

const SPEC_SIGNS = 60;

function specOf({ d, rows }: Program): string {
  const [, text = ""] = rows.find(([, cell]) => cell) ?? [];
  return d || (text.split("\n", 1)[0] ?? "").slice(0, SPEC_SIGNS);
}

function rateModel(key: string, { bm }: Program): keyof typeof RATE_BM {
  if (key === "cardnews") return "cardnews";
  return bm === "seeding" ? "seeding" : "channel";
}

/** The price list as the product master has it, for a company that begins one. */
export function ratesFromPrograms(): Rate[] {
  const ids = new Map<string, string>(PROGRAM_KEYS.map((key) => [key, newId()]));
  return PROGRAM_KEYS.map((key, index) => {
    const program: Program = PP_PRESETS[key];
    return newRecord("rates", {
      id: ids.get(key),
      group: PP_BM[program.bm].n,
      item: program.n,
      spec: specOf(program),
      price: program.price,
      note: program.priceNote ?? "",
      bm: rateModel(key, program),
      kind: program.kind,
      parent: ids.get(program.parent ?? "") ?? null,
      ord: index + 1,
    });
  });
}

/** Where lines without a group are gathered. */
export const OTHER_GROUP = "기타";
