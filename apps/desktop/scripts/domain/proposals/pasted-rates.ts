import type { Rate } from "../../../../../contracts";
import { amountIn } from "../../../../../contracts/amounts";
import { newRecord } from "../../../../../contracts/new-record";
import { written } from "../../base/contact";
import { cellUnder, headerIndex, isLost, isTotal, parseCopied, parseCSV } from "../../base/table";
import { OTHER_GROUP } from "./rates";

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

type Rows = readonly (readonly string[])[];

/** Whether VAT is in the amounts, which stand in the column `priceAt`. */
function hasVat(above: Rows, heading: readonly string[], rows: Rows, priceAt: number): boolean {
  // Most lists say it in a line of its own below the table.
  const notes = rows.filter((row) => row.filter(Boolean).length === 1);
  // Beside prices without VAT, such a line tells what is to be paid in the end.
  const isWithout = /(?:vat|부가세) ?별도/i.test([above, heading, notes].join());
  return WITH_VAT.test([above, isWithout ? "" : notes, rows.map((row) => row[priceAt])].join());
}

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
  const missing = columns.map((column) => COLUMNS[column][0]);
  return { rates, unread, missing, hasVat: hasVat(above, heading, rows, priceAt) };
}
