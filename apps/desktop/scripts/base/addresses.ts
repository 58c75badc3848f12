import { written } from "./contact";
import { headerIndex, parseTable } from "./table";

const ADDRESS = String.raw`\w(?:[\w.&'+-]*[\w+-])?@(?:[A-Za-z0-9-]+\.)+[A-Za-z][A-Za-z0-9-]*[A-Za-z0-9]`;

/** Begins only where an address can begin, so that a long text without one is gone through once. */
const WITHIN = new RegExp(String.raw`(?<!\w|\w[.&'+-])${ADDRESS}`, "g");

/** Said where somebody has typed something else. */
export const NO_ADDRESS = "이메일 주소로 읽지 못했어요 — 고치거나 비워 주세요";

export interface Addressed {
  email: string;
  /** The name that stands with it, empty without any. */
  label: string;
}

const LABEL_MAX = 60;
/** Words that announce an address, and are nobody's name. */
const CAPTION =
  /(?:^| )(?:mailto|(?:대표|담당자?|업무|회사)? ?(?:e-?mail|이메일|메일)(?: ?주소)?|담당자?|문의|받는 ?(?:사람|곳)) ?(?=:|$)/gi;
const TELEPHONE = /\+?\d[\d -]{7,}\d/g;

/** The mark of a company's legal form: a greeting would make "주 블루펀" of it. */
const REGISTERED_AS = /\([주유재]\)/g;

const cleaned = (text: string): string =>
  text
    .replace(REGISTERED_AS, " ")
    .replace(/[<>,;"'“”()[\]\s]+/g, " ")
    .replace(TELEPHONE, "")
    .replace(CAPTION, " ")
    .replace(/^[^\p{L}\p{N}]+|[\s:·/|.-]+$/gu, "")
    .slice(0, LABEL_MAX);

/** Out of a table, the first cell that says anything has the name. */
function nameIn(text: string): string {
  const cells = text.split("\t").map(cleaned);
  return cells.find((cell) => /\p{L}/u.test(cell)) ?? cells.find(Boolean) ?? "";
}

/** "a@x.kr로 보내 주세요": a sentence has the address, and no name beside it. */
const GOES_ON = /^[가-힣]/;

function inLine(line: string): Addressed[] {
  const found = [...line.matchAll(WITHIN)];
  // A row of a table has its name in front, for all the addresses in it.
  const row = line.includes("\t") ? nameIn(line.slice(0, found[0]?.index)) : "";
  return found.map(([email], at) => {
    const start = found[at]?.index ?? 0;
    const last = found[at - 1];
    const before = line.slice(last ? last.index + last[0].length : 0, start);
    const after = line.slice(start + email.length);
    const label = GOES_ON.test(after) ? "" : nameIn(found.length > 1 ? before : `${before}\t${after}`);
    return { email: email.toLowerCase(), label: label || row };
  });
}

/** What a table calls the company that a line is about. */
export const BRAND_COLUMN = ["브랜드", "브랜드명", "회사", "회사명", "업체", "업체명", "상호"] as const;

/** Other words for it. Some tables have both, and then the brand goes first. */
export const COMPANY_COLUMN = [
  "광고주",
  "광고주명",
  "고객사",
  "고객사명",
  "기업",
  "기업명",
  "거래처",
  "상호명",
  "brand",
  "company",
] as const;

/** Beside any of these it is the name in the register, or whoever passes the order on. */
export const CLIENT_COLUMN = ["클라이언트", "클라이언트명", "거래처명", "법인명"] as const;

/** And the person there. */
export const CONTACT_COLUMN = ["담당자명", "담당자", "이름", "성함", "성명", "name"] as const;

/** Whom a line is about, the name to greet first. */
const NAMES = {
  brand: BRAND_COLUMN,
  company: COMPANY_COLUMN,
  client: CLIENT_COLUMN,
  person: CONTACT_COLUMN,
};

const hasAddress = (cell: string): boolean => cell.search(WITHIN) >= 0;

/** Where a table has headings, they say which cell has the name. Nothing where it has none. */
function inTable(text: string): Addressed[] | undefined {
  const rows = parseTable(text);
  const first = rows.findIndex((row) => row.some(hasAddress));
  const [columns] = rows
    .slice(0, Math.max(0, first))
    .map((row) => headerIndex(row, NAMES))
    .filter(({ size }) => size);
  const at = Object.keys(NAMES).flatMap((name) => columns?.get(name) ?? [])[0];
  if (at === undefined) return undefined;
  return rows.slice(first).flatMap((row) => {
    const name = row[at];
    const found = inLine(row.join("\t"));
    // Below the table may stand lines of another kind.
    if (name === undefined || hasAddress(name)) return found;
    return found.map(({ email }) => ({ email, label: cleaned(name) }));
  });
}

/** Every address of a text, each once: typed, or copied from a table, a memo or another mail. */
export function addressesIn(text: string): Addressed[] {
  const plain = text.normalize("NFKC");
  const found = new Map<string, Addressed>();
  for (const one of inTable(plain) ?? plain.split(/\r?\n|\r/).flatMap(inLine))
    if (!found.has(one.email)) found.set(one.email, one);
  return [...found.values()];
}

/** What stands between the addresses of a text. */
export const besideAddresses = (text: string): string => text.normalize("NFKC").replace(WITHIN, " ");

/** The address in a field for one, without what surrounds it. Several, and what is none yet, stay as they were typed. */
export function addressIn(text: string | null | undefined): string {
  const own = written(text);
  const [found, ...more] = own.normalize("NFKC").match(WITHIN) ?? [];
  return found && !more.length ? found : own;
}
