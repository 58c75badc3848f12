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
import { amountIn } from "../../../../../contracts/amounts";
import { newRecord } from "../../../../../contracts/new-record";
import { written } from "../../base/contact";
import { cellUnder, headerIndex, isLost, isTotal, parseCopied, parseCSV } from "../../base/table";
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

const PRICE = ["금액", "단가", "가격", "기준가", "정가", "판매가", "공급가", "공급가액", "요금", "price"];

/** What the columns are called, in the order in which they stand where nobody has written that down. */
const COLUMNS = {
  group: ["그룹", "그룹명", "구분", "분류", "갈래", "카테고리", "group", "category"],
  item: [
    "상품",
    "상품명",
    "품목",
    "품명",
    "항목",
    "제품",
    "제품명",
    "프로그램",
    "서비스명",
    "item",
    "product",
  ],
  spec: ["사양", "구성", "내용", "상세", "상세 내용", "규격", "spec"],
  price: [...PRICE, "비용"],
} as const;

const isHeading = (row: readonly string[]): boolean =>
  /^(?:그룹|group)/i.test(row[0] ?? "") || headerIndex(row, COLUMNS).size > 1;

/** "제안가", "판매단가": a price by a name that nobody knows. */
const PRICE_LIKE = /(?:가|금액|견적)(?: ?\([^)]*\))?$/;

/** Where the columns stand. One that the heading does not name has its usual place, unless another stands there. */
function placesIn(heading: readonly string[]): Map<string, number> {
  const named = headerIndex(heading, COLUMNS);
  // Beside a price, "비용" is what we pay ourselves.
  const sold = headerIndex(heading, { price: PRICE });
  if (!sold.size && heading.some((name) => PRICE_LIKE.test(name))) named.delete("price");
  const usual = Object.keys(COLUMNS).map((column, at) => [column, at] as const);
  // Under a name that nobody knows may stand the very one that seems to follow behind the last heading.
  const free = named.size < heading.length ? "" : undefined;
  return new Map([...usual.filter(([, at]) => named.size < 2 || heading[at] === free), ...named, ...sold]);
}

/** Typed by hand, an amount is parted by its own commas, and its line has as many cells to spare. */
function withAmount(row: readonly string[], at: number, spare: number): string[] {
  let end = at + 1;
  if (/^\d{1,3}$/.test(row[at] ?? "")) while (end <= at + spare && /^\d{3}(?!\d)/.test(row[end] ?? "")) end++;
  return at < 0 ? [...row] : row.toSpliced(at, end - at, row.slice(at, end).join(","));
}

/** Any other word in the column of amounts belongs to another column. */
const NO_AMOUNT_YET = /협의|상담|문의|별도|무료|무상|미정|추후|견적|서비스|포함/;

function amountUnder(heading: string, cell: string): number | undefined {
  const amount = amountIn(cellUnder(heading, cell));
  // Nothing is sold for 500 won: it may be 만 or 천, unless the list says 원.
  if (amount && amount < 1000 && !/원/.test(heading + cell)) return undefined;
  return !cell || amount || /\d/.test(cell) || NO_AMOUNT_YET.test(cell) ? amount : undefined;
}

/** "(단위: 천원, VAT 별도)" or "(천원)" stands above a table for all its amounts. */
const UNIT_ABOVE =
  /(?<=단위[:：(]?)(?:[십백천만억]*원|[십백천만억]+(?=\p{P}|$)|₩|krw)|(?<=\p{P})[십백천만억]+원(?=\p{P}|$)/iu;

/**
 * Offers add VAT to every price. "300만 (VAT 포함 330만)" names the one without it, too, and where VAT is "포함되지 않은",
 * there is no other.
 */
const WITH_VAT = /(?:vat|부가세|부가가치세)[\d%() 가를]*포함(?! ?시|[^,)\d]{0,4}\d|[^,]*(?:않|안 ?됨))/i;

interface PastedRates {
  rates: Rate[];
  /** What stands where an amount should, and is none, and cells that came without what stood in them. */
  unread: string[];
  /** Columns that the heading lacks, by the names people know them by. */
  missing: string[];
  hasVat: boolean;
}

/**
 * Lines of a table as products of the price list, in their order. Copied cells have tabs between them, and commas of
 * their own. A line with nothing but its group is a title, and so is one without an amount above the headings.
 */
export function ratesFromText(text: string): PastedRates {
  const isCopied = text.includes("\t");
  const rows = (isCopied ? parseCopied(text) : parseCSV(text)).map((row) => row.map(written));
  const heading = rows.find(isHeading) ?? [];
  const places = placesIn(heading);
  const priceAt = places.get("price") ?? -1;
  const above = rows.slice(0, Math.max(0, rows.indexOf(heading)));
  const [unit = ""] = UNIT_ABOVE.exec(above.join().replace(/\s/g, "")) ?? [];
  // One that nobody knows would change every amount.
  const unread = unit ? [] : above.flat().filter((cell) => /단위 ?[:：\d]/.test(cell));
  const rates: Rate[] = [];
  for (const row of rows) {
    if (row.length < 2 || isHeading(row) || isTotal(row)) continue;
    const spare = heading.length ? row.length - heading.length : row.length;
    const cells = isCopied ? row : withAmount(row, priceAt, spare);
    const cell = (column: keyof typeof COLUMNS): string => cells[places.get(column) ?? -1] ?? "";
    const [item, spec, typed] = [cell("item"), cell("spec"), cell("price")];
    if (!(item || spec || typed) || (above.includes(row) && !amountIn(typed))) continue;
    unread.push(...[item, spec, cell("group")].filter(isLost));
    const price = amountUnder(`${heading[priceAt] ?? ""} (${unit})`, typed);
    if (price === undefined) unread.push(typed);
    const group = cell("group") || OTHER_GROUP;
    rates.push(newRecord("rates", { group, item, spec, price: price ?? 0, ord: rates.length + 1 }));
  }
  const columns = (["item", "price"] as const).filter((column) => !places.has(column));
  // Most lists say it in a line of its own below the table.
  const notes = rows.filter((row) => row.filter(Boolean).length === 1);
  // Beside prices without VAT, they tell what is to be paid in the end.
  const isWithout = /(?:vat|부가세) ?별도/i.test([above, heading, notes].join());
  const hasVat = WITH_VAT.test([above, isWithout ? "" : notes, rows.map((row) => row[priceAt])].join());
  return { rates, unread, missing: columns.map((column) => COLUMNS[column][0]), hasVat };
}
