/**
 * The conversions of the codecs. They differ on purpose: an empty text is a value to some fields and
 * "nothing" to others.
 */

/** A non-empty text is kept; everything else is nothing. */
export const textOrNull = (value: unknown): string | null =>
  typeof value === "string" && value !== "" ? value : null;

/** Only null and missing take the default: "", 0 and false stand. */
export const orDefault = <T, D>(value: T, otherwise: D): NonNullable<T> | D => value ?? otherwise;

/** The value, or null when it is missing. */
export const orNull = <T>(value: T): NonNullable<T> | null => value ?? null;

export const isTrue = (value: unknown): boolean => value === true;

export const numberOr = <D>(value: unknown, otherwise: D): number | D =>
  typeof value === "number" && Number.isFinite(value) ? value : otherwise;

export const booleanOrNull = (value: unknown): boolean | null => (typeof value === "boolean" ? value : null);

/** The value if it is a list, else an empty one. */
export const listIn = <T>(value: T): Extract<T, readonly unknown[]> | never[] =>
  Array.isArray(value) ? (value as Extract<T, readonly unknown[]>) : [];

/**
 * The records of a list whose form the wire leaves open. Anything else among them would stop every screen that reads
 * the list, for everybody.
 */
export const recordsIn = <T extends object>(list: readonly unknown[] | null | undefined): T[] =>
  (list ?? []).filter((entry): entry is T => !!entry && typeof entry === "object" && !Array.isArray(entry));

/** Signs that turn round what follows them: with one in its name, the program "견적서fdp.exe" reads "견적서exe.pdf". */
const TURNING = /[\u202a-\u202e\u2066-\u2069]/g;
export const nameAsRead = (name: unknown): string => String(name ?? "").replace(TURNING, "");

/** Cuts to so many UTF-16 units, one less where the cut would split a character. */
export const cutText = (text: string, max: number): string =>
  text.length > max ? text.slice(0, max).replace(/[\uD800-\uDBFF]$/, "") : text;
