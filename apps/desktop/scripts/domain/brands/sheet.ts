import type { Brand } from "../../../../../contracts";
import { isLost, isTotal, lostCells, rowName } from "../../base/table";
import { type BrandSetting, returningColumns } from "./columns";

/** The table of advertisers as it comes back from a spreadsheet: what each of its lines changes. */
export interface SheetLine {
  /** Whom it changes; nobody yet when it is somebody new. */
  id: string | undefined;
  brand: string;
  patch: Partial<Brand>;
}

interface Setting extends BrandSetting {
  brands: readonly Brand[];
}

/** Of several with one name, the line belongs to the one with its address. Null when nothing tells whose it is. */
function whose(brand: string, email: string | undefined, brands: readonly Brand[]): Brand | null | undefined {
  const same = brands.filter((one) => one.brand.trim() === brand);
  if (same.length < 2) return same[0];
  const [own, ...others] = same.filter((one) => email && one.email.toLowerCase() === email);
  return own && !others.length ? own : null;
}

/**
 * What the table would do, the lines that belong to nobody, and cells that came without what stood in them. Nothing when
 * it has no column for the brand.
 */
export function readSheet(
  [header = [], ...rows]: readonly (readonly string[])[],
  setting: Setting,
): { lines: SheetLine[]; skipped: string[]; lost: string[] } | undefined {
  const names = header.map((cell) => cell.trim());
  const brandAt = names.indexOf("브랜드");
  if (brandAt < 0) return undefined;
  const columns = returningColumns.map(({ name, takeBack }) => ({ place: names.indexOf(name), takeBack }));
  const nameOf = (staffId: string | null) => setting.staff.find(({ id }) => id === staffId)?.name;
  const lines: SheetLine[] = [];
  const skipped: string[] = [];
  for (const [at, row] of rows.entries()) {
    const brand = isLost(row[brandAt]) || isTotal(row) ? "" : (row[brandAt]?.trim() ?? "");
    const patch: Partial<Brand> = {};
    for (const { place, takeBack } of columns) {
      const cell = row[place];
      if (cell !== undefined && !isLost(cell)) Object.assign(patch, takeBack(cell.trim(), setting));
    }
    const advertiser = brand ? whose(brand, patch.email, setting.brands) : null;
    // Of two colleagues with one name, whoever has the advertiser keeps it.
    if (patch.owner && advertiser && nameOf(patch.owner) === nameOf(advertiser.owner))
      patch.owner = advertiser.owner;
    if (advertiser === null) skipped.push(rowName(at, row));
    else lines.push({ id: advertiser?.id, brand, patch });
  }
  const read = [brandAt, ...columns.map(({ place }) => place)].map((at) => [at, names[at]] as const);
  return { lines, skipped, lost: lostCells(rows, read) };
}
