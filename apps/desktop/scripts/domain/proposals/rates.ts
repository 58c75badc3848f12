import {
  newId,
  PP_BM,
  PP_PRESETS,
  PROGRAM_KEYS,
  type Program,
  type ProgramKey,
  priceIn,
  type Rate,
} from "../../../../../contracts";
import { amountIn } from "../../../../../contracts/amounts";
import { newRecord } from "../../../../../contracts/new-record";
import { written } from "../../base/contact";
import { bySigns } from "../../base/dates";
import { cellUnder, parseCopied, parseCSV } from "../../base/table";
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

type Placed = Pick<Rate, "id" | "ord">;

/** The one order of the list, wherever it is shown. The server's own would follow the last change. */
const byPlace = (a: Placed, b: Placed): number => (a.ord || 0) - (b.ord || 0) || bySigns(a.id, b.id);

/** Places a new rate last. Lines that are added together count on from here: ids of one moment have no order. */
export const nextOrd = (rates: readonly Rate[] = DB.rates): number =>
  rates.reduce((last, { ord }) => Math.max(last, ord || 0), 0) + 1;

export const ratesInOrder = (): Rate[] => DB.rates.toSorted(byPlace);

/** What a programme costs today, wherever it is offered. Whatever is made of it keeps that price. */
export const priceOf = (key: ProgramKey): number => priceIn(ratesInOrder(), key);

export type RateLine =
  | { head: string; hint: string }
  /** `under` names the main product that the rate is shown under. */
  | { rate: Rate; under?: string };

/**
 * The price list as it is read: by business model, and what is added to a product right below it. Every rate has a
 * line: where the product it hangs on stands below another one itself, or is gone, it is a plain line of its own.
 */
export function rateTree(list: readonly Rate[]): RateLine[] {
  const rates = list.toSorted(byPlace);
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
const HEADING = /^(?:그룹|구분|분류|갈래|group)/i;

/** Typed by hand, an amount is parted by its own commas. */
function joinedAmount(cells: readonly string[]): string {
  const end = cells.findIndex((cell, at) => at > 0 && !/^\d{3}(?!\d)/.test(cell));
  return cells.slice(0, end < 0 ? undefined : end).join(",");
}

/**
 * Lines of group, product, content and amount as products of the price list, in their order. Copied cells have tabs
 * between them, and commas of their own. What stands where an amount should and is none comes back as `unread`.
 */
export function ratesFromText(text: string): { rates: Rate[]; unread: string[] } {
  const isCopied = text.includes("\t");
  const rows = (isCopied ? parseCopied(text) : parseCSV(text)).map((row) => row.map(written));
  const heading = rows.find(([first = ""]) => HEADING.test(first));
  const unread: string[] = [];
  const rates = rows
    .filter((row) => row.length > 1 && row !== heading)
    .map(([group, item = "", spec = "", ...amounts], at) => {
      const typed = isCopied ? (amounts[0] ?? "") : joinedAmount(amounts);
      const price = amountIn(cellUnder(heading?.[3] ?? "", typed));
      if (price === undefined) unread.push(typed);
      return newRecord("rates", { group: group || OTHER_GROUP, item, spec, price: price ?? 0, ord: at + 1 });
    });
  return { rates, unread };
}
