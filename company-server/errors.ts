import type { z } from "zod";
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

/** A body in the form that the schema wants, or a refusal that names the first things wrong with it. */
export function checked<Schema extends z.ZodType>(schema: Schema, body: unknown): z.infer<Schema> {
  const { success, data, error } = schema.safeParse(body);
  if (success) return data;
  const faults = error.issues.slice(0, 5).map((issue) => {
    const where = issue.path.join(".");
    if (issue.code === "unrecognized_keys")
      return `알 수 없는 항목: ${[...issue.path, issue.keys.join(", ")].join(".")}`;
    return where ? `${where}: ${issue.message}` : issue.message;
  });
  throw invalid(faults.join(" · "));
}
