import type { Brand, Staff } from "../../../../../contracts";
import { amountIn } from "../../../../../contracts/amounts";
import { digitsOf } from "../../../../../contracts/written-numbers";
import { addressIn, BRAND_COLUMN, CONTACT_COLUMN } from "../../base/addresses";
import { fmtPhone, written } from "../../base/contact";
import type { Cell } from "../../base/table";
import { ACCOUNT_COLUMN } from "../accounts";
import { STAGES, TIERS } from "../words";
import { crmIgNorm, crmSplitBrand } from "./names";

export interface BrandSetting {
  staff: readonly Pick<Staff, "id" | "name">[];
  /** Whoever may not see grades and amounts exports empty cells, which would wipe out good values on their way back. */
  money: boolean;
}

interface BrandColumn {
  /** What its column is called. The exported table has the first name. */
  names: readonly string[];
  /** What a filled cell of anybody's table says; nothing where it cannot be read. Without it, such tables may not set it. */
  read?: (cell: string) => string | undefined;
  /** Its cell in the exported table. */
  show?: (brand: Brand, setting: BrandSetting) => Cell;
  /** What a cell of the exported table changes when it comes back, empty or not. */
  takeBack?: (cell: string, setting: BrandSetting) => Partial<Brand>;
}

const LETTERS = ["S", "A", "B", "C"];
const isTier = (text: string): text is Brand["tier"] => Object.hasOwn(TIERS, text) || LETTERS.includes(text);

/**
 * Out of a narrow column, "8.21012E+11" and "####" have lost their digits. Anything else that is no number may be a
 * note in its place.
 */
export const hasLostPhone = (cell: string | undefined): boolean =>
  /[\d#]/.test(cell ?? "") && !digitsOf(cell);

/** Nothing where the cell says no amount. An empty one says that there is none. */
const budgetIn = (cell: string): number | undefined =>
  !written(cell) || /\d/.test(cell) ? amountIn(cell) : undefined;

/**
 * An advertiser in tables, a line for each field: the export, its way back, and what is copied out of other tables all
 * go by it. Copied lines without headings have their cells in this order too.
 */
export const BRAND_COLUMNS = {
  brand: {
    names: BRAND_COLUMN,
    read: crmSplitBrand,
    show: ({ brand }) => brand,
  },
  contact: {
    names: CONTACT_COLUMN,
    read: (cell) => cell,
    show: ({ contact }) => contact,
    takeBack: (contact) => ({ contact }),
  },
  email: {
    names: ["이메일", "메일", "email", "이메일 주소", "메일 주소"],
    read: (cell) => addressIn(cell) || undefined,
    show: ({ email }) => email,
    takeBack: (cell) => ({ email: addressIn(cell).toLowerCase() }),
  },
  phone: {
    names: ["전화", "연락처", "휴대폰", "핸드폰", "전화번호", "휴대폰 번호"],
    read: (cell) => (hasLostPhone(cell) ? undefined : fmtPhone(cell) || undefined),
  },
  instagram: { names: ["인스타그램", ...ACCOUNT_COLUMN], read: crmIgNorm },
  memo: { names: ["메모", "비고", "노트"], read: (cell) => cell },
  kind: {
    names: ["구분"],
    show: ({ kind }) => (kind === "client" ? "계약" : "리드"),
    takeBack: (cell) => ({ kind: cell === "계약" ? "client" : "lead" }),
  },
  stage: {
    names: ["진행 단계"],
    show: ({ stage }) => STAGES[stage]?.[0],
    takeBack(cell) {
      const stage = (Object.keys(STAGES) as Brand["stage"][]).find((key) => STAGES[key][0] === cell);
      return stage ? { stage } : {};
    },
  },
  owner: {
    names: ["내부 담당"],
    show: ({ owner }, { staff }) => staff.find(({ id }) => id === owner)?.name ?? owner,
    takeBack(cell, { staff }) {
      const person = staff.find(({ name }) => name === cell);
      return person ? { owner: person.id } : {};
    },
  },
  tier: {
    names: ["등급"],
    show: ({ tier }, { money }) => (money ? tier : ""),
    takeBack: (cell, { money }) => (money && isTier(cell) ? { tier: cell } : {}),
  },
  budget: {
    names: ["집행 규모"],
    show: ({ budget }, { money }) => (money ? budget : ""),
    takeBack(cell, { money }) {
      const budget = money ? budgetIn(cell) : undefined;
      return budget === undefined ? {} : { budget };
    },
  },
} satisfies Partial<Record<keyof Brand, BrandColumn>>;

/** The fields that anybody's table may bring. */
export type BroughtField = {
  [Field in keyof typeof BRAND_COLUMNS]: (typeof BRAND_COLUMNS)[Field] extends { read: unknown }
    ? Field
    : never;
}[keyof typeof BRAND_COLUMNS];

const ALL: [string, BrandColumn][] = Object.entries(BRAND_COLUMNS);

/** What the fields are called that anybody's table may bring. */
export const BRAND_HEADINGS: Readonly<Record<string, readonly string[]>> = Object.fromEntries(
  ALL.filter(([, { read }]) => read).map(([field, { names }]) => [field, names]),
);

/** What the filled cells of anybody's table say. */
export const factsIn = (cells: Readonly<Partial<Record<string, string>>>): Partial<Brand> =>
  Object.fromEntries(
    ALL.flatMap(([field, { read }]) => {
      const cell = cells[field];
      const fact = cell?.trim() ? read?.(cell) : undefined;
      return fact === undefined ? [] : [[field, fact]];
    }),
  );

/** The exported columns, each with what stands under it. */
export const exportedColumns = (setting: BrandSetting): Record<string, (brand: Brand) => Cell> =>
  Object.fromEntries(
    ALL.flatMap(([, { names, show }]) => (show ? [[names[0], (brand: Brand) => show(brand, setting)]] : [])),
  );

/** What can come back of them: the heading, and what a cell under it changes. */
export const returningColumns = ALL.flatMap(([, { names, takeBack }]) =>
  takeBack ? [{ name: names[0] ?? "", takeBack }] : [],
);
