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

/** A field whose form the schema leaves open: it goes to the page as it is. `shown` of its codec reads it for screens. */
export const asStored = <T>(value: unknown, otherwise: T): T => (value ?? otherwise) as T;

/** The value if it is a list, else an empty one. */
export const listIn = <T>(value: T): Extract<T, readonly unknown[]> | never[] =>
  Array.isArray(value) ? (value as Extract<T, readonly unknown[]>) : [];

type Loose = Record<string, unknown>;
export const isRecord = (value: unknown): value is Loose =>
  !!value && typeof value === "object" && !Array.isArray(value);

/** The value if it has named fields, else one without any. */
export const fieldsIn = <T = unknown>(value: unknown): Record<string, T> =>
  isRecord(value) ? (value as Record<string, T>) : {};

/** Older records hold some numbers as text, and some texts as numbers. */
export const textIn = (value: unknown): string =>
  typeof value === "string" ? value : typeof value === "number" ? String(value) : "";
export const numberIn = (value: unknown): number =>
  typeof value === "string" && value.trim() ? numberOr(Number(value), 0) : numberOr(value, 0);

/**
 * The schema leaves the form of some fields open, and one odd value there would stop every screen that reads
 * it. So they are read part by part. Parts that this version does not know stay as they are.
 */
export const partsOf = <T extends object>(
  readers: {
    [Key in keyof T]-?: (value: unknown) => T[Key];
  },
): ((record: object) => T) => {
  const parts = Object.entries(readers) as [string, (value: unknown) => unknown][];
  return (record) => {
    const read: Loose = { ...record };
    for (const [key, reader] of parts) {
      const part = reader(read[key]);
      if (part === undefined) delete read[key];
      else read[key] = part;
    }
    return read as T;
  };
};

/** For a part that a record may lack. */
export const ifAny =
  <T>(reader: (value: unknown) => T) =>
  (value: unknown): T | undefined =>
    value === undefined || value === null ? undefined : reader(value);

export const recordIn = <T extends object>(value: unknown, read: (record: object) => T): T | null =>
  isRecord(value) ? read(value) : null;
export const recordsIn = <T extends object>(
  list: unknown,
  read: (record: object) => T = (record) => record as T,
): T[] => listIn(list).filter(isRecord).map(read);
export const textsIn = (list: unknown): string[] =>
  listIn(list)
    .filter((one) => typeof one === "string" || typeof one === "number")
    .map(textIn);

/**
 * Signs that nobody sees. Other programs leave them in what is copied, and some reverse the text after them: with one in
 * its name, the program "견적서fdp.exe" reads "견적서exe.pdf".
 */
const UNSEEN = /[\u00ad\u200b\u200e\u200f\u202a-\u202e\u2060-\u2069\ufeff]/g;
/**
 * A text as it is seen. Names of files from a Mac come in letters taken apart, which other computers show one by one.
 * Hardly any text has such, which is soon seen.
 */
export const asSeen = (text: string): string =>
  /[^ -~·가-힣]/.test(text) ? text.replace(UNSEEN, "").normalize() : text;
export const nameAsRead = (name: unknown): string => asSeen(String(name ?? ""));

/** Cuts to so many UTF-16 units, one less where the cut would split a character. */
export const cutText = (text: string, max: number): string =>
  text.length > max ? text.slice(0, max).replace(/[\uD800-\uDBFF]$/, "") : text;
