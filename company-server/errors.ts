import { z } from "zod";
import { ERROR_CODES, ERROR_STATUS, type ErrorCode, ID_RE } from "../contracts";

/** A refusal that the caller is told about, in words for people. */
export class Refusal extends Error {
  constructor(
    readonly code: ErrorCode,
    message: string,
    /** What is wrong with a form, by the names of its fields. */
    readonly faults: Readonly<Record<string, string>> = {},
  ) {
    super(message);
  }

  get status(): (typeof ERROR_STATUS)[ErrorCode] {
    return ERROR_STATUS[this.code];
  }
}

const refuse = (code: ErrorCode) => (message: string) => new Refusal(code, message);

export const signInRequired = () =>
  new Refusal(ERROR_CODES.AUTH_REQUIRED, "로그인이 필요하거나 만료되었습니다.");
export const notFound = (message = "찾을 수 없습니다.") => new Refusal(ERROR_CODES.NOT_FOUND, message);
export const forbidden = refuse(ERROR_CODES.FORBIDDEN);
export const invalid = refuse(ERROR_CODES.INVALID_ARGUMENT);
export const conflict = refuse(ERROR_CODES.CONFLICT);
export const rateLimited = refuse(ERROR_CODES.RATE_LIMITED);
export const unavailable = refuse(ERROR_CODES.UNAVAILABLE);
export const readOnly = () =>
  new Refusal(ERROR_CODES.READ_ONLY, "데이터를 옮기는 중이라 지금은 저장할 수 없습니다.");

/** Refuses a key under which nothing can be kept; `field` is what the caller knows it by. */
export function checkId(id: string, field = "id"): void {
  if (!ID_RE.test(id)) throw invalid(`${field}: 1~64자의 영문, 숫자, _, - 만 쓸 수 있습니다.`);
}

/**
 * Text and lists of limited length. It is checked before anything else: what looks for an address in a text, or at each
 * entry of a list, takes its time.
 */
export const textUpTo = (max: number, error?: string) => z.string().max(max, { abort: true, error });
export const listUpTo = <One extends z.ZodType>(max: number, one: One) =>
  z.array(z.unknown()).max(max, { abort: true }).pipe(z.array(one));

const NAME_MAX = 60;
const FAULTS_MAX = 5;

/** What is wrong with a value, for people. Where the schema has no sentence of its own, its name follows. */
const inWords = ({ code, path = [] }: { code: string; path?: PropertyKey[] }, names?: readonly string[]) => {
  const where = [...path, ...(names ? [names.slice(0, FAULTS_MAX).join(", ")] : [])]
    .join(".")
    .slice(0, NAME_MAX);
  const what = code === "too_big" ? "너무 길거나 커요" : "올바르지 않은 값이 있어요";
  return where ? `${what} (${where})` : what;
};

/** A body in the form that the schema wants, or a refusal that names the first things wrong with it. */
export function checked<Schema extends z.ZodType>(schema: Schema, body: unknown): z.infer<Schema> {
  const { success, data, error } = schema.safeParse(body, { error: () => "" });
  if (success) return data;
  const faults = error.issues
    .slice(0, FAULTS_MAX)
    .map(
      (issue) => issue.message || inWords(issue, issue.code === "unrecognized_keys" ? issue.keys : undefined),
    );
  throw invalid([...new Set(faults)].join(" · "));
}
