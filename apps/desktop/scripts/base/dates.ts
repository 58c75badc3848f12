/** Day keys ("YYYY-MM-DD", local) and instants (ISO, UTC). Day keys compare as plain text. */
export const KO_DAY = ["일", "월", "화", "수", "목", "금", "토"] as const;
export const DAY_MS = 86_400_000;

export const pad = (n: number): string => String(n).padStart(2, "0");

export const fmt = (date: Date): string =>
  `${String(date.getFullYear()).padStart(4, "0")}-${pad(date.getMonth() + 1)}-${pad(date.getDate())}`;

/** Local midnight of a day key; an invalid date for anything else. */
export function parseD(day: string): Date {
  const [year = Number.NaN, month = Number.NaN, date = Number.NaN] = String(day ?? "")
    .slice(0, 10)
    .split("-")
    .map((part) => (part ? Number(part) : Number.NaN));
  return new Date(year, month - 1, date);
}

/**
 * By how many milliseconds the company server's clock, which everybody goes by, is ahead of this computer's.
 */
let ahead = 0;
/** A smaller difference is no fault of the clock: answers take time on their way. */
const TRUSTED_MS = 120_000;

/** The time in milliseconds. */
export const clock = (): number => Date.now() + ahead;

/** Takes the time over from an answer of the server to what was asked at a time by this computer's own clock. */
export function setClock(serverTime: number, asked: number): void {
  const received = Date.now();
  // The computer slept meanwhile, or somebody has set its clock: the next answer tells.
  if (Number.isNaN(serverTime) || Math.abs(received - asked) > TRUSTED_MS) return;
  if (Math.abs(serverTime - clock()) > TRUSTED_MS) ahead = serverTime - received;
}

export const today = (): string => fmt(new Date(clock()));
/** Today as it stands in the names of files. */
export const dayInName = (): string => today().replaceAll("-", "");
export const nowISO = (): string => new Date(clock()).toISOString();

export function addDays(day: string, days: number): string {
  const date = parseD(day);
  date.setDate(date.getDate() + days);
  return fmt(date);
}

/** Whole days from a to b; the rounding absorbs a daylight-saving hour. */
export const dDiff = (a: string, b: string): number =>
  Math.round((parseD(b).getTime() - parseD(a).getTime()) / DAY_MS);

/** True for a day that stands in the calendar: "2026-02-30" does not. */
export const isDay = (text: unknown): text is string =>
  typeof text === "string" && /^\d{4}-\d{2}-\d{2}$/.test(text) && fmt(parseD(text)) === text;

/** "8.07": month without a leading zero, day with one. */
export const shortDay = (day: string): string => `${Number(day.slice(5, 7))}.${day.slice(8, 10)}`;

/** "08-07" or, once that could be taken for a day of this year, "2025-08-07". Yesterday needs none in January. */
export const dayInTalk = (day: string): string => (dDiff(day, today()) < 300 ? day.slice(5) : day);

/** An instant as its local day key, and as its local clock time "HH:MM". */
export const dayOf = (instant: string): string =>
  instant.length <= 10 ? instant : Number.isNaN(Date.parse(instant)) ? "" : fmt(new Date(instant));
export function timeOf(instant: string): string {
  const date = new Date(instant);
  return Number.isNaN(date.getTime()) ? "" : `${pad(date.getHours())}:${pad(date.getMinutes())}`;
}

/** Plain text order, for day keys, instants and ids. Names have `byName`. */
export const bySigns = (a: string, b: string): number => (a < b ? -1 : a > b ? 1 : 0);

/** Sorts records by when they came about. Those that do not say stand last. */
export const newerFirst = (a: { at?: string | null }, b: { at?: string | null }): number =>
  bySigns(b.at ?? "", a.at ?? "");

export function ago(instant: string): string {
  const minutes = Math.floor((clock() - Date.parse(instant)) / 60_000);
  if (Number.isNaN(minutes)) return "";
  if (minutes < 1) return "방금";
  if (minutes < 60) return `${minutes}분 전`;
  if (minutes < 1440) return `${Math.floor(minutes / 60)}시간 전`;
  if (minutes < 43_200) return `${Math.floor(minutes / 1440)}일 전`;
  return dayOf(instant);
}
