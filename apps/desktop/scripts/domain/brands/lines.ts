import type { Brand } from "../../../../../contracts";
import { addressIn } from "../../base/addresses";
import { fmtPhone, written } from "../../base/contact";
import { headerIndex, parseCopied } from "../../base/table";
import { ACCOUNT_COLUMN } from "../accounts";
import { newBrand } from "./brands";
import { crmBrandKey, crmIgNorm, crmSplitBrand } from "./names";

/** Advertisers copied out of a spreadsheet: brand, contact, address, telephone, account, notes. */
export type BrandLine = readonly string[];

/** What tables of advertisers call their columns. */
export const BRAND_COLUMNS = {
  brand: ["브랜드", "브랜드명", "회사", "회사명", "업체", "업체명", "상호"],
  contact: ["담당자명", "담당자", "이름"],
  email: ["이메일", "메일", "email", "이메일 주소", "메일 주소"],
  phone: ["전화", "연락처", "휴대폰", "핸드폰", "전화번호", "휴대폰 번호"],
  instagram: ["인스타그램", ...ACCOUNT_COLUMN],
  memo: ["메모", "비고", "노트"],
};

/**
 * Whoever copies a whole table copies its headings too: they tell where each column stands. One such word may stand in a
 * line about an advertiser.
 */
function columnsIn(line: BrandLine = []): ReadonlyMap<string, number> | undefined {
  const columns = headerIndex(line, BRAND_COLUMNS);
  return columns.get("brand") === 0 || columns.size > 1 ? columns : undefined;
}

/** Lines typed by hand have commas instead. */
const cellsOf = (row: readonly string[]): readonly string[] =>
  row.length === 1 ? (row[0] ?? "").split(",") : row;

/** Each cell is trimmed by itself: an empty first one keeps its place, and the second does not become the brand. */
export function brandLines(text: string): BrandLine[] {
  const lines = parseCopied(text).map((row) => cellsOf(row).map(written));
  const columns = columnsIn(lines[0]);
  const order = columns?.has("brand") && Object.keys(BRAND_COLUMNS).map((field) => columns.get(field) ?? -1);
  return lines
    .slice(columns ? 1 : 0)
    .map((line) => (order ? order.map((column) => line[column] ?? "") : line))
    .filter(([brand]) => brand);
}

/** The advertisers that are not there yet. One that stands in two lines is made once. */
export function brandsFrom(lines: readonly BrandLine[], present: readonly Pick<Brand, "brand">[]): Brand[] {
  const known = new Set(present.map(({ brand }) => crmBrandKey(brand)));
  return lines.flatMap(([name = "", contact = "", email = "", phone = "", account = "", memo = ""]) => {
    const brand = crmSplitBrand(name);
    const key = crmBrandKey(brand);
    if (key && known.has(key)) return [];
    known.add(key);
    return newBrand({
      ...{ brand, contact, memo },
      email: addressIn(email),
      phone: fmtPhone(phone),
      instagram: crmIgNorm(account),
    });
  });
}
