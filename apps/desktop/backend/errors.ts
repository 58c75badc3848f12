import type { WireRecord } from "../../../contracts/entity";

/** Every way server access and sign-in can fail. Screens branch on these, never on a message. */
export const BACKEND_ERROR = Object.freeze({
  AUTH_REQUIRED: "auth/company-signin-required",
  FORBIDDEN: "backend/forbidden",
  INVALID_ARGUMENT: "backend/invalid-argument",
  CONFLICT: "backend/conflict",
  RATE_LIMITED: "backend/rate-limited",
  UNAVAILABLE: "backend/unavailable",
  READ_ONLY: "backend/read-only",
  CONFIG_INVALID: "backend/config-invalid",
  SDK_UNAVAILABLE: "backend/sdk-unavailable",
  INTERNAL: "backend/internal",
} as const);

export type BackendCode = (typeof BACKEND_ERROR)[keyof typeof BACKEND_ERROR];

interface Descriptor {
  status: number;
  retryable: boolean;
  /** What happened, why, and what to do now, in words of the office. */
  userMessage: string;
  whyMessage: string;
  action: string;
}

const DESCRIPTORS: Record<BackendCode, Descriptor> = {
  "auth/company-signin-required": {
    status: 401,
    retryable: false,
    userMessage: "로그인이 풀렸어요.",
    whyMessage: "한참 자리를 비웠거나 앱을 껐다 켜면 안전을 위해 로그인이 자동으로 풀립니다.",
    action: "오른쪽 위에서 구글 계정으로 다시 로그인해 주세요. 쓰시던 내용은 그대로 있어요.",
  },
  "backend/forbidden": {
    status: 403,
    retryable: false,
    userMessage: "이 항목은 저장할 수 없는 계정이에요.",
    whyMessage: "인터넷 문제가 아니에요. 지금 계정으로는 이 항목을 고칠 수 없게 되어 있어요.",
    action: "관리자에게 이 화면 이름을 말하고 수정 권한을 요청해 주세요. 다시 눌러도 똑같아요.",
  },
  "backend/invalid-argument": {
    status: 400,
    retryable: false,
    userMessage: "입력한 값이 형식에 맞지 않아요.",
    whyMessage: "숫자를 적는 칸에 글자가 들어갔거나, 꼭 채워야 하는 칸이 비어 있을 수 있어요.",
    action: "방금 고친 칸을 다시 확인해 주세요. 어디가 문제인지 모르겠으면 알려 주세요.",
  },
  "backend/conflict": {
    status: 409,
    retryable: true,
    userMessage: "다른 분이 먼저 고쳤어요.",
    whyMessage: "같은 항목을 동료가 조금 전에 수정했어요. 그냥 덮어쓰면 그분 작업이 사라져서 멈췄습니다.",
    action: "새로고침한 뒤(윈도우 Ctrl+R · 맥 ⌘R) 다시 저장해 주세요.",
  },
  "backend/rate-limited": {
    status: 429,
    retryable: true,
    userMessage: "저장이 한꺼번에 너무 몰렸어요.",
    whyMessage: "짧은 시간에 저장이 많이 일어나서 잠깐 멈춰 뒀어요.",
    action: "1분쯤 기다렸다가 다시 저장해 주세요. 계속 이러면 알려 주세요.",
  },
  "backend/unavailable": {
    status: 503,
    retryable: true,
    userMessage: "인터넷이 잠깐 끊겨서 저장하지 못했어요.",
    whyMessage: "와이파이가 끊겼다 붙는 중이거나, 회사 인터넷이 잠시 불안정했어요.",
    action: "앱이 이미 세 번 다시 시도했어요. 인터넷이 되는지 확인하고 한 번 더 저장해 주세요.",
  },
  "backend/read-only": {
    status: 503,
    retryable: true,
    userMessage: "지금은 저장이 잠겨 있어요.",
    whyMessage: "점검 중이라 잠시 보기만 되는 상태예요.",
    action: "조금 뒤에 다시 저장해 주세요. 급한 일이면 관리자에게 알려 주세요.",
  },
  "backend/config-invalid": {
    status: 500,
    retryable: false,
    userMessage: "서버 쪽 문제예요. 잘못 입력하신 게 아니에요.",
    whyMessage: "서버 준비가 덜 된 상태라서 저장을 받지 못했어요.",
    action: "다시 눌러도 안 돼요. 지금 화면 이름과 시각을 관리자에게 알려 주세요.",
  },
  "backend/sdk-unavailable": {
    status: 503,
    retryable: false,
    userMessage: "앱이 서버와 연결할 준비를 못 했어요.",
    whyMessage: "앱 안에 있어야 할 파일을 읽지 못했어요. 백신이나 회사 보안 프로그램이 막았을 수 있어요.",
    action:
      "① 앱을 완전히 껐다가 다시 켜 보세요. ② 그래도 같으면 앱을 다시 설치해 주세요. ③ 그래도 안 되면 전산 담당자에게 www.gstatic.com 주소가 막혀 있는지 확인해 달라고 해 주세요.",
  },
  "backend/internal": {
    status: 500,
    retryable: false,
    userMessage: "저장 중 알 수 없는 문제가 생겼어요.",
    whyMessage: "흔히 아는 원인에 해당하지 않아요. 앱 쪽 문제일 수 있어요.",
    action: "새로고침하고 다시 해 보세요. 또 나면 어느 화면에서 무엇을 눌렀는지 알려 주세요.",
  },
};

interface BackendErrorOptions {
  message?: string;
  status?: unknown;
  retryable?: unknown;
  userMessage?: string;
  whyMessage?: string;
  action?: string;
  operation?: string;
  provider?: string;
  details?: unknown;
  cause?: unknown;
}

const isCode = (code: unknown): code is BackendCode =>
  typeof code === "string" && Object.hasOwn(DESCRIPTORS, code);

export class BackendError extends Error {
  readonly code: BackendCode;
  readonly status: number;
  readonly retryable: boolean;
  readonly userMessage: string;
  readonly whyMessage: string;
  readonly action: string;
  readonly operation: string;
  readonly provider: string;
  readonly details: unknown;

  constructor(code: string, options: BackendErrorOptions = {}) {
    const known = isCode(code) ? code : BACKEND_ERROR.INTERNAL;
    const texts = DESCRIPTORS[known];
    super(options.message || texts.userMessage);
    this.name = "BackendError";
    this.code = known;
    this.status = Number(options.status) || texts.status;
    this.retryable = options.retryable === undefined ? texts.retryable : Boolean(options.retryable);
    this.userMessage = options.userMessage || texts.userMessage;
    this.whyMessage = options.whyMessage ?? texts.whyMessage;
    this.action = options.action ?? texts.action;
    this.operation = options.operation ?? "";
    this.provider = options.provider ?? "";
    this.details = options.details ?? null;
    if (options.cause !== undefined) this.cause = options.cause;
  }

  toJSON() {
    const { name, code, status, retryable, userMessage, whyMessage, action, operation, provider, details } =
      this;
    return {
      name,
      code,
      status,
      retryable,
      userMessage,
      whyMessage,
      action,
      operation,
      provider,
      details,
    };
  }
}

const textOf = (value: unknown, key: string): string => {
  const own = value && typeof value === "object" ? (value as Record<string, unknown>)[key] : undefined;
  return own === undefined || own === null ? "" : String(own);
};

export const rawCodeOf = (error: unknown): string => textOf(error, "code").trim().toLowerCase();

/** Codes of other libraries, by what they contain. The first that matches wins. */
const ALIASES: readonly (readonly [BackendCode, readonly string[]])[] = [
  [BACKEND_ERROR.AUTH_REQUIRED, ["company-signin-required", "unauthenticated"]],
  [BACKEND_ERROR.FORBIDDEN, ["permission-denied", "forbidden"]],
  [BACKEND_ERROR.INVALID_ARGUMENT, ["invalid-argument", "validation"]],
  [BACKEND_ERROR.CONFLICT, ["already-exists", "aborted", "conflict"]],
  [BACKEND_ERROR.RATE_LIMITED, ["resource-exhausted", "quota", "rate-limit"]],
  [BACKEND_ERROR.UNAVAILABLE, ["unavailable", "deadline-exceeded", "network", "offline"]],
  [BACKEND_ERROR.CONFIG_INVALID, ["failed-precondition", "config"]],
];

export function normalizeBackendCode(
  error: unknown,
  fallback: BackendCode = BACKEND_ERROR.INTERNAL,
): BackendCode {
  const raw = rawCodeOf(error);
  if (isCode(raw)) return raw;
  if (raw.includes("network-request-failed") && textOf(error, "name").toLowerCase().includes("auth"))
    return BACKEND_ERROR.AUTH_REQUIRED;
  return ALIASES.find(([, words]) => words.some((word) => raw.includes(word)))?.[0] ?? fallback;
}

export function toBackendError(
  error: unknown,
  { fallbackCode, ...options }: BackendErrorOptions & { fallbackCode?: BackendCode } = {},
): BackendError {
  if (error instanceof BackendError) return error;
  const message = options.message || textOf(error, "message");
  return new BackendError(normalizeBackendCode(error, fallbackCode), { ...options, message, cause: error });
}

const CODE_OF_STATUS: Record<number, BackendCode> = {
  400: BACKEND_ERROR.INVALID_ARGUMENT,
  401: BACKEND_ERROR.AUTH_REQUIRED,
  403: BACKEND_ERROR.FORBIDDEN,
  409: BACKEND_ERROR.CONFLICT,
  429: BACKEND_ERROR.RATE_LIMITED,
  503: BACKEND_ERROR.UNAVAILABLE,
};

/** What a gateway answers while the server is out of reach, or to whoever has to sign in to a guest network first. */
const UNREACHED: readonly number[] = [401, 408, 429, 502, 503, 504, 511];

/** What a plain answer says. A page is no reason that anybody could read. */
function plainText(payload: unknown): string {
  const text = textOf(payload, "message");
  return text.trimStart().startsWith("<") ? "" : text;
}

/** The server's own account of a failure. A proxy's page has none. */
function ownError(payload: unknown): WireRecord | null {
  const error = (payload as { error?: unknown } | null)?.error;
  return error && typeof error === "object" && rawCodeOf(error) ? (error as WireRecord) : null;
}

/**
 * The error of a reply that was no success. Only the company server's own error body says what it thinks of the request.
 * Whatever else answers stands between: mostly it means that the server was not reached. But a gateway may have rules of
 * its own for what is `sent`, and what it refuses once it refuses again.
 */
export function backendErrorFromHttp(
  status: number,
  payload: unknown,
  operation: string,
  { sent = false } = {},
): BackendError {
  const own = ownError(payload);
  if (!own) {
    const isRefused = sent && status >= 300 && !UNREACHED.includes(status);
    return new BackendError(isRefused ? BACKEND_ERROR.INTERNAL : BACKEND_ERROR.UNAVAILABLE, {
      status: isRefused ? status : undefined,
      message: plainText(payload),
      operation,
      provider: "api",
    });
  }
  const code = isCode(own.code) ? own.code : (CODE_OF_STATUS[status] ?? BACKEND_ERROR.INTERNAL);
  return new BackendError(code, {
    status,
    message: textOf(own, "message"),
    operation,
    provider: "api",
    details: own,
  });
}

/** The server itself answered, so what it says about the request holds. */
export const serverSaid = (error: BackendError): boolean => ownError({ error: error.details }) !== null;

/** The record is not there, or not for this person. */
export const isNotFound = (error: unknown): boolean =>
  error instanceof BackendError && error.status === 404 && serverSaid(error);

/** To catch with, where the server may have no such thing or keep it from this person: that is nothing, then. */
export function nothingIfWithheld(error: unknown): undefined {
  if (!isNotFound(error) && (error as BackendError).code !== BACKEND_ERROR.FORBIDDEN) throw error;
}
