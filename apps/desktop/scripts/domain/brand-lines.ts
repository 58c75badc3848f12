import type { Brand } from "../../../../contracts";
import { parseCopied } from "../base/table";
import { crmBrandKey, crmIgNorm, crmSplitBrand } from "./brand-names";
import { newBrand } from "./brands";

/** Advertisers copied out of a spreadsheet: brand, contact, address, telephone, account, notes. */
export type BrandLine = readonly string[];

/** Lines typed by hand have commas instead. */
const cellsOf = (row: readonly string[]): readonly string[] =>
  row.length === 1 ? (row[0] ?? "").split(",") : row;

/** Each cell is trimmed by itself: an empty first one keeps its place, and the second does not become the brand. */
export const brandLines = (text: string): BrandLine[] =>
  parseCopied(text)
    .map((row) => cellsOf(row).map((cell) => cell.trim()))
    .filter(([brand]) => brand);

/** The advertisers that are not there yet. One that stands in two lines is made once. */
export function brandsFrom(lines: readonly BrandLine[], present: readonly Pick<Brand, "brand">[]): Brand[] {
  const known = new Set(present.map(({ brand }) => crmBrandKey(brand)));
  return lines.flatMap(([name = "", contact = "", email = "", phone = "", account = "", memo = ""]) => {
    const brand = crmSplitBrand(name);
    const key = crmBrandKey(brand);
    if (key && known.has(key)) return [];
    known.add(key);
    return newBrand({ brand, contact, email, phone, instagram: crmIgNorm(account), memo });
  });
}
