import type { Brand } from "../../../../../contracts";
import { BRAND_COLUMN, CLIENT_COLUMN, COMPANY_COLUMN } from "../../base/addresses";
import { written } from "../../base/contact";
import {
  headerIndex,
  isLost,
  isTotal,
  lostCells,
  parseCopied,
  rowName,
  unreadColumns,
} from "../../base/table";
import { newBrand } from "./brands";
import { BRAND_HEADINGS, factsIn } from "./columns";
import { crmBrandKey } from "./names";

/** Advertisers copied out of a spreadsheet: the cells in the order of the headings. */
export type BrandLine = readonly string[];

const FIELDS = Object.keys(BRAND_HEADINGS);

/** An account, an address or a telephone number. "2026.01" is too short for one. */
const REACHES_ONE = /@\w|\d[\d .-]{6}\d/;
/** Several empty cells before a filled one. */
const HAS_GAP = /\t{3}\S/;

/** What stands over the numbers of the lines. Nobody is called so. */
const NUMBERS = /^(?:no\.?|번호|순번|연번)$/i;

/**
 * Whoever copies a whole table copies its headings too: they tell where each column stands. One such word may stand in a
 * line about an advertiser, and two beside what reaches somebody there, or beside the gap where it is missing. Where one
 * of the two names the brand, they are headings: "2026.01.15 집행" only looks like a number.
 */
function columnsIn(line: BrandLine = []): ReadonlyMap<string, number> | undefined {
  const known = headerIndex(line, { ...BRAND_HEADINGS, company: COMPANY_COLUMN, client: CLIENT_COLUMN });
  const brand = known.get("brand") ?? known.get("company") ?? known.get("client");
  const cells = line.join("\t");
  const first = NUMBERS.test(line[0] ?? "") ? 1 : 0;
  if (brand !== first && (known.size < 2 || (!known.has("brand") && REACHES_ONE.test(cells))))
    return undefined;
  if (brand === undefined && HAS_GAP.test(cells)) return undefined;
  // Where no heading names it, the brand stands first, as in lines without headings.
  return headerIndex(line.with(brand ?? 0, BRAND_COLUMN[0]), BRAND_HEADINGS);
}

/** Lines typed by hand have commas instead. */
const cellsOf = (row: readonly string[]): readonly string[] =>
  row.length === 1 ? (row[0] ?? "").split(",") : row;

interface PastedBrands {
  lines: BrandLine[];
  /** Lines that name nobody, like the lower ones beside a merged cell. */
  skipped: string[];
  /** Cells that came without what stood in them. */
  lost: string[];
  /** Columns that nothing is taken from, where the table has headings. */
  unread: string[];
}

/** Each cell is trimmed by itself: an empty first one keeps its place, and the second does not become the brand. */
export function brandLines(text: string): PastedBrands {
  const lines = parseCopied(text).map((row) =>
    cellsOf(row).map((cell) => (isLost(cell) ? cell : written(cell))),
  );
  // The title of a table stands in a cell of its own, and over the headings may be others that gather them.
  const first = lines.findIndex((line) => line.filter(Boolean).length > 1);
  const heading = [first, first + 1, 0].find((at) => columnsIn(lines[at])) ?? -1;
  const columns = columnsIn(lines[heading]);
  const order = columns && FIELDS.map((field) => columns.get(field) ?? -1);
  const rows = lines
    .slice(heading + 1)
    .map((line) => (order ? order.map((column) => line[column] ?? "") : line))
    .filter((line) => line.some(Boolean));
  const whole = rows.map((line) => line.map((cell) => (isLost(cell) ? "" : cell)));
  const namesOne = (line: BrandLine): boolean => !!line[0] && !isTotal(line);
  return {
    lines: whole.filter(namesOne),
    skipped: whole.flatMap((line, at) => (namesOne(line) ? [] : rowName(at, line))),
    lost: lostCells(
      rows,
      FIELDS.map((field, at) => [at, BRAND_HEADINGS[field]?.[0]]),
    ),
    unread: columns ? unreadColumns(lines.slice(heading), columns) : [],
  };
}

/** The advertisers that are not there yet. One that stands in two lines is made once. */
export function brandsFrom(lines: readonly BrandLine[], present: readonly Pick<Brand, "brand">[]): Brand[] {
  const known = new Set(present.map(({ brand }) => crmBrandKey(brand)));
  return lines.flatMap((line) => {
    const facts = factsIn(Object.fromEntries(FIELDS.map((field, at) => [field, line[at]])));
    const key = crmBrandKey(facts.brand);
    if (key && known.has(key)) return [];
    known.add(key);
    return newBrand(facts);
  });
}
