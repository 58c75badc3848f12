import type { Brand, Staff } from "../../../../../contracts";
import { amountIn } from "../../../../../contracts/amounts";
import { addressIn } from "../../base/addresses";
import { written } from "../../base/contact";
import { STAGES, TIERS } from "../words";

/** The table of advertisers as it comes back from a spreadsheet: what each of its lines changes. */
export interface SheetLine {
  /** Whom it changes; nobody yet when it is somebody new. */
  id: string | undefined;
  brand: string;
  patch: Partial<Brand>;
}

interface Setting {
  brands: readonly Brand[];
  staff: readonly Pick<Staff, "id" | "name">[];
  /** Whoever may not see grades and amounts has exported empty cells, which would wipe out good values. */
  money: boolean;
}

const LETTERS = ["S", "A", "B", "C"];
const isTier = (text: string): text is Brand["tier"] => Object.hasOwn(TIERS, text) || LETTERS.includes(text);

/** Nothing where the cell says no amount. An empty one says that there is none. */
const budgetIn = (cell: string): number | undefined =>
  !written(cell) || /\d/.test(cell) ? amountIn(cell) : undefined;

type Reader = (cell: string, setting: Setting) => Partial<Brand>;

/** What a cell says, by the heading of its column. One that says nothing usable changes nothing. */
const READERS: Readonly<Record<string, Reader>> = {
  담당자명: (contact) => ({ contact }),
  이메일: (email) => ({ email: addressIn(email).toLowerCase() }),
  구분: (kind) => ({ kind: kind === "계약" ? "client" : "lead" }),
  "진행 단계": (label) => {
    const stage = (Object.keys(STAGES) as Brand["stage"][]).find((key) => STAGES[key][0] === label);
    return stage ? { stage } : {};
  },
  "내부 담당": (name, { staff }) => {
    const person = staff.find((one) => one.name === name);
    return person ? { owner: person.id } : {};
  },
  등급: (tier, { money }) => (money && isTier(tier) ? { tier } : {}),
  "집행 규모": (cell, { money }) => {
    const budget = money ? budgetIn(cell) : undefined;
    return budget === undefined ? {} : { budget };
  },
};

/** Of several with one name, the line belongs to the one with its address. Null when nothing tells whose it is. */
function whose(brand: string, email: string | undefined, brands: readonly Brand[]): Brand | null | undefined {
  const same = brands.filter((one) => one.brand.trim() === brand);
  if (same.length < 2) return same[0];
  const [own, ...others] = same.filter((one) => email && one.email.toLowerCase() === email);
  return own && !others.length ? own : null;
}

/** What the table would do. Nothing when it has no column for the brand. */
export function readSheet(
  [header = [], ...rows]: readonly (readonly string[])[],
  setting: Setting,
): { lines: SheetLine[]; skipped: number } | undefined {
  const names = header.map((cell) => cell.trim());
  const brandAt = names.indexOf("브랜드");
  if (brandAt < 0) return undefined;
  const columns = Object.entries(READERS).map(([name, read]) => ({ at: names.indexOf(name), read }));
  const lines: SheetLine[] = [];
  let skipped = 0;
  for (const row of rows) {
    const brand = row[brandAt]?.trim();
    if (!brand) continue;
    const patch: Partial<Brand> = {};
    for (const { at, read } of columns) {
      const cell = row[at];
      if (cell !== undefined) Object.assign(patch, read(cell.trim(), setting));
    }
    const owner = whose(brand, patch.email, setting.brands);
    if (owner === null) skipped++;
    else lines.push({ id: owner?.id, brand, patch });
  }
  return { lines, skipped };
}
