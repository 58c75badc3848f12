/** Tables as text: the form in which spreadsheets give and take cells. The one reader and writer of the page. */

import { MOST_UNITS } from "../../../../contracts/amounts";
import { written } from "./contact";
import { today } from "./dates";

export type Cell = string | number | null | undefined;

/** What a spreadsheet would run as a formula. Texts of strangers reach our tables through public forms. */
const FORMULA = /^'*[=+\-@\t\r]/;
/** A plain number, a phone number or a handle only looks like one. */
const HARMLESS = /^(?:[+-]?\d[\d,]*(?:\.\d+)?%?|\+\d[\d\s()-]*|@[\p{L}\p{N}._]+)$/u;
const GUARDED = /^'+[=+\-@\t\r]/;

const guard = (text: string): string => (FORMULA.test(text) && !HARMLESS.test(text) ? `'${text}` : text);
const unguard = (text: string): string => (GUARDED.test(text) ? text.slice(1) : text);

export function csvCell(value: Cell): string {
  const text = typeof value === "string" ? guard(value) : String(value ?? "");
  // Outside quotes a reader drops carriage returns, and with it the reason for the apostrophe.
  return /[",\n]|^'+\r/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

export const toCSV = (header: readonly string[], rows: readonly (readonly Cell[])[]): string =>
  [header, ...rows].map((row) => row.map(csvCell).join(",")).join("\r\n");

const hasText = (row: readonly string[]): boolean => row.some((cell) => cell.trim());

const SIGN = /["\r\n,]/g;

/** Reads in runs of plain text: a long table is read anew at every key that is pressed in it. */
export function parseCSV(text: string): string[][] {
  const rows: string[][] = [];
  let row: string[] = [];
  let cell = "";
  let quoted = false;
  let at = text.startsWith("\uFEFF") ? 1 : 0;
  const endCell = (): void => {
    row.push(unguard(cell));
    cell = "";
  };
  const endRow = (): void => {
    endCell();
    rows.push(row);
    row = [];
  };
  while (at < text.length) {
    SIGN.lastIndex = at;
    const found = quoted ? text.indexOf('"', at) : (SIGN.exec(text)?.index ?? -1);
    const end = found < 0 ? text.length : found;
    cell += text.slice(at, end);
    at = end + 1;
    const sign = text[end];
    if (quoted && text[at] === '"') cell += text[at++];
    else if (sign === '"') quoted = !quoted;
    else if (sign === ",") endCell();
    else if (sign === "\n") endRow();
  }
  if (cell || row.length) endRow();
  return rows.filter(hasText);
}

const count = (text: string, sign: string): number => text.split(sign).length - 1;

const COPIED = /("[^"\t]*(?:""[^"\t]*)*"(?=[\t\n]|$)|[^\t\n]*)(\t|\n|$)/g;

/**
 * Quotes are text here, except around a cell with a line break in it: spreadsheets copy that one as in a file. On a Mac,
 * their lines end with the return alone.
 */
export function parseCopied(text: string): string[][] {
  const rows: string[][] = [[]];
  for (const [, cell = "", end] of text.replace(/\r\n?/g, "\n").matchAll(COPIED)) {
    rows.at(-1)?.push(unguard(cell.includes("\n") ? cell.slice(1, -1).replaceAll('""', '"') : cell));
    if (end !== "\t") rows.push([]);
  }
  return rows.filter(hasText);
}

/** A line as people find it again: by its number below the headings, and by what stands first in it. */
export const rowName = (at: number, cells: readonly (string | undefined)[]): string =>
  `${at + 1}번째 줄 ${cells.find((cell) => cell?.trim())?.trim() ?? ""}`.trim();

/** A comma as in "4,000,000" parts no cells. */
const THOUSANDS = /(?<=\d),(?=\d{3}(?!\d))/g;

/** It may be of two lines, in quotes then. */
const FIRST_HEADING = /^"[^"\t]*"(?=[\t,])/;

/** Cells copied out of a spreadsheet come with tabs between them, files with commas. */
export function parseTable(text: string): string[][] {
  const first = (text.replace(FIRST_HEADING, "").split(/\r?\n/, 1)[0] ?? "").replace(THOUSANDS, "");
  const tabs = count(first, "\t");
  return tabs > 0 && tabs >= count(first, ",") ? parseCopied(text) : parseCSV(text);
}

/** A bracket that nothing closes takes the rest of the text along, so that it is looked for only once. */
const headerKey = (text: string): string =>
  text
    .replace(/[\s·-]+/g, "")
    .replace(/\([^)]*(\)?)/g, (part, closed) => (closed ? "" : part))
    .toLowerCase();

/** The column of each field that has one: the leftmost whose heading is among the field's names. */
export function headerIndex(
  header: readonly string[],
  fields: Readonly<Record<string, readonly string[]>>,
): Map<string, number> {
  const names = Object.entries(fields).map(
    ([field, texts]) => [field, new Set(texts.map(headerKey))] as const,
  );
  const columns = new Map<string, number>();
  header.forEach((text, column) => {
    const key = headerKey(text);
    for (const [field, keys] of names) if (!columns.has(field) && keys.has(key)) columns.set(field, column);
  });
  return columns;
}

const FAILED = "#N/A|#NAME\\?|#(?:REF|VALUE|DIV/0|NUM|NULL|SPILL|CALC|ERROR)!";
const LOST = new RegExp(`^(?:#+|${FAILED}|\\d[\\d.,]*E[+-]\\d+)$`, "i");
/**
 * What a spreadsheet copies out of a column too narrow for the number, "########" or "1.32E+06", and where a formula fails.
 * Nobody has written that, and what it stands for is gone.
 */
export const isLost = (cell: string | undefined): boolean => LOST.test(cell?.trim() ?? "");

/** Where such cells stand, among the columns that are read: "3번째 줄 팔로워". */
export const lostCells = (
  rows: readonly (readonly string[])[],
  columns: readonly (readonly [at: number, heading: string | undefined])[],
): string[] =>
  rows.flatMap((row, line) =>
    columns.flatMap(([at, heading]) => (isLost(row[at]) ? rowName(line, [heading]) : [])),
  );

const TOTAL = /^(?:총? ?합|[총소누]) ?계 ?(?:[(:].*)?$/;
/** The sums at the foot of a table, or of a part of it: nobody and nothing is called so. */
export const isTotal = (row: readonly (string | undefined)[]): boolean =>
  TOTAL.test(row.find((cell) => cell?.trim())?.trim() ?? "");

/** The columns that nothing is taken from, by their headings. One without any counts where something stands in it. */
export function unreadColumns(
  [header = [], ...rows]: readonly (readonly string[])[],
  columns: ReadonlyMap<string, number>,
): string[] {
  const read = new Set(columns.values());
  const filled = new Set(rows.flatMap((row) => row.flatMap((cell, at) => (written(cell) ? at : []))));
  const width = Math.max(header.length, ...[...filled].map((at) => at + 1));
  return Array.from({ length: width }, (_, at) => {
    if (read.has(at)) return "";
    return header[at]?.trim() || (filled.has(at) ? `${at + 1}번째 칸` : "");
  }).filter(Boolean);
}

/** In "(원/천명)" it is what the amount is for. */
const UNIT = /(?<!원 ?)[(,/·] ?(?:단위 ?[:：]? ?)?([십백천]?[만억]|[백천]|[km]) ?(?:원|명)? ?[),/·]/i;

/** "50", "50~80", "50 (VAT 별도)": nothing behind the number says what it counts. */
const BARE = /^\d[\d,.]*(?:\s*[~∼～–-]\s*\d[\d,.]*)?(?=\s*[~∼～]?\s*(?:[+(]|vat|부가세|$))/i;

/** A cell under "단가(만원)" or "팔로워 (단위: 천명)" as it would stand anywhere else: "50만". */
export function cellUnder(heading: string, cell: string): string {
  const unit = UNIT.exec(heading)?.[1];
  const bare = unit && BARE.exec(cell)?.[0];
  if (!bare) return cell;
  // Of "50,000~150,000" the second one tells that both are in won.
  const numbers = bare
    .replaceAll(",", "")
    .split(/[~∼～–-]/)
    .map(Number.parseFloat);
  if (Math.max(...numbers) >= MOST_UNITS) return cell;
  return bare.replace(/\d[\d,.]*/g, `$&${unit}`) + cell.slice(bare.length);
}

const DAY = /^(\d{4}|\d{2}(?= ?년))(?: ?년 ?|[-./\s]+)(\d{1,2})(?: ?월 ?|[-./\s]+)(\d{1,2})/;

/**
 * A date as people write it in tables: 2026-08-07, 2026/8/7, 2026년 8월 7일. Empty for anything else, "8월 7일" included:
 * nobody knows of which year it is, and a date that was misread would become one on which something is due.
 */
export function dateCell(cell: Cell): string {
  const text = String(cell ?? "").trim();
  const [found, written = "", month = "", day = ""] = DAY.exec(text) ?? [];
  const year = found && `${today().slice(0, 4 - written.length)}${written}`;
  const fits = year && Number(month) >= 1 && Number(month) <= 12 && Number(day) >= 1 && Number(day) <= 31;
  return fits ? `${year}-${month.padStart(2, "0")}-${day.padStart(2, "0")}` : "";
}

/** Fields that hold any text: one with a fixed set of values has to be translated first. */
type TextField<Of> = { [Field in keyof Of]-?: string extends Of[Field] ? Field : never }[keyof Of];

/** Takes a cell over when something stands in it: an empty one changes nothing. */
export function putIf<Of extends object>(record: Of, field: TextField<Of>, cell: string | undefined): void {
  if (cell?.trim()) record[field] = cell as Of[typeof field];
}
