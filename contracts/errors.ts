export const ERROR_CODES = {
  AUTH_REQUIRED: "auth/company-signin-required",
  FORBIDDEN: "backend/forbidden",
  INVALID_ARGUMENT: "backend/invalid-argument",
  /** Also for a record the caller may not read, so that ids cannot be probed. */
  NOT_FOUND: "backend/not-found",
  CONFLICT: "backend/conflict",
  RATE_LIMITED: "backend/rate-limited",
  UNAVAILABLE: "backend/unavailable",
  READ_ONLY: "backend/read-only",
  INTERNAL: "backend/internal",
} as const;

export type ErrorCode = (typeof ERROR_CODES)[keyof typeof ERROR_CODES];

export const ERROR_STATUS = {
  "auth/company-signin-required": 401,
  "backend/forbidden": 403,
  "backend/invalid-argument": 400,
  "backend/not-found": 404,
  "backend/conflict": 409,
  "backend/rate-limited": 429,
  "backend/unavailable": 503,
  "backend/read-only": 503,
  "backend/internal": 500,
} as const satisfies Record<ErrorCode, number>;

/** The body of every error reply. */
export interface ErrorEnvelope {
  error: { code: ErrorCode; message: string; requestId?: string };
}

export const errorEnvelope = (code: ErrorCode, message: string, requestId?: string): ErrorEnvelope => ({
  error: { code, message, ...(requestId ? { requestId } : {}) },
});

/** A frozen server shares the status of a busy one, but trying again does not help there. */
export const isRetryable = (code: string): boolean =>
  code === ERROR_CODES.UNAVAILABLE || code === ERROR_CODES.RATE_LIMITED;
