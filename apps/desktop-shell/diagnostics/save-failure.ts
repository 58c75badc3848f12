import type { NetworkProbe, SaveDiagnosis, SaveFailureKind } from "../../../contracts/bridge";
import { ERROR_CODES } from "../../../contracts/errors";

/** What staff read: what happened, why, and what to do. */
type Guidance = Pick<SaveDiagnosis, "message" | "why" | "action">;

export interface SaveFailure {
  collection: string;
  operation: string;
  code: string;
  message: string;
  kind: SaveFailureKind;
}

/** An error text can carry what the person typed: addresses and keys in it stay unknown. */
export const cleanText = (value: unknown, most = 240): string =>
  String(value ?? "")
    .replace(/[\r\n\t]+/g, " ")
    .replace(/https?:\/\/\S+/gi, "[url]")
    .replace(/[\p{L}\p{N}._%+-]+@[\p{L}\p{N}-]+(?:\.[\p{L}\p{N}-]+)+/gu, "[email]")
    .replace(/[A-Za-z0-9_-]{48,}/g, "[redacted]")
    .trim()
    .slice(0, most);

export const cleanCode = (value: unknown): string => cleanText(value, 80).replace(/[^A-Za-z0-9_./:-]/g, "");

const cleanName = (value: unknown, most: number): string =>
  cleanText(value, most).replace(/[^A-Za-z0-9_-]/g, "");

/** An address without its query, which may hold a key. */
export function safeRequestUrl(address: string): string {
  const url = URL.parse(address);
  return url?.protocol === "https:" ? `https://${url.host}${url.pathname}`.slice(0, 300) : "";
}

/** The first kind whose words occur decides: a program that did not load is no broken line, whatever follows. */
const KINDS: readonly [SaveFailureKind, RegExp][] = [
  ["authorization", /permission-denied|permission_denied|forbidden|권한/],
  [
    "authentication",
    /unauthenticated|user-token-expired|id-token-expired|invalid-user-token|requires-recent-login|no-current-user|token.*expir|로그인|인증/,
  ],
  ["quota", /resource-exhausted|quota|write safety cap|상한/],
  ["sdk", /sdk-unavailable|sdk\.load/],
  ["server-config", /failed-precondition|config-invalid/],
  ["validation", /invalid-argument|already-exists|validation/],
  [
    "network",
    /unavailable|deadline-exceeded|network|offline|fetch|timeout|timed?\s*out|err_(?:internet|name|connection|proxy|cert|failed|aborted|address)/,
  ],
];

export function classifySaveError(error: { code?: unknown; message?: unknown }): SaveFailureKind {
  const code = cleanCode(error.code);
  if (code === ERROR_CODES.AUTH_REQUIRED) return "authentication";
  const text = `${code} ${cleanText(error.message, 300)}`.toLowerCase();
  return KINDS.find(([, words]) => words.test(text))?.[0] ?? "unknown";
}

/** The error may also come as the report itself. */
export interface GivenFailure {
  collection?: unknown;
  operation?: unknown;
  code?: unknown;
  message?: unknown;
  error?: { code?: unknown; message?: unknown };
}

export function normalizeSaveFailure(given: GivenFailure): SaveFailure {
  const error = given.error ?? given;
  return {
    collection: cleanName(given.collection, 60),
    operation: cleanName(given.operation || "save", 30),
    code: cleanCode(error.code),
    message: cleanText(error.message, 300),
    kind: classifySaveError(error),
  };
}

const REFUSALS: Partial<Record<SaveFailureKind, Guidance>> = {
  authorization: {
    message: "이 항목은 저장할 수 없는 계정이에요.",
    why: "인터넷 문제가 아니에요. 지금 계정으로는 이 항목을 고칠 수 없게 되어 있어요.",
    action: "관리자에게 이 화면 이름을 말하고 수정 권한을 요청해 주세요. 다시 눌러도 똑같아요.",
  },
  authentication: {
    message: "로그인이 풀렸어요.",
    why: "한참 자리를 비웠거나 앱을 껐다 켜면 안전을 위해 로그인이 자동으로 풀립니다.",
    action: "오른쪽 위에서 구글 계정으로 다시 로그인해 주세요. 쓰시던 내용은 그대로 있어요.",
  },
  quota: {
    message: "오늘 저장할 수 있는 양을 다 썼어요.",
    why: "비용이 갑자기 늘지 않도록 하루 저장량에 한도를 걸어 뒀어요.",
    action: "관리자에게 알려 주세요. 한도는 다음 날 자동으로 풀립니다.",
  },
  validation: {
    message: "입력한 값이 형식에 맞지 않아요.",
    why: "숫자를 적는 칸에 글자가 들어갔거나, 꼭 채워야 하는 칸이 비어 있을 수 있어요.",
    action: "방금 고친 칸을 다시 확인해 주세요.",
  },
  "server-config": {
    message: "서버 쪽 문제예요. 잘못 입력하신 게 아니에요.",
    why: "서버 준비가 덜 된 상태라서 저장을 받지 못했어요.",
    action: "다시 눌러도 안 돼요. 지금 화면 이름과 시각을 관리자에게 알려 주세요.",
  },
};

const unreachable = (host: string): Guidance => ({
  message: `회사 서버(${host})에 연결이 안 돼요.`,
  why: "이 컴퓨터에서 회사 서버까지 닿지 못했어요. 인터넷이 끊겼거나, 회사 네트워크가 이 주소를 막고 있거나, 서버가 잠시 내려간 상태예요.",
  action:
    "① 와이파이/랜선을 확인하고 다시 저장해 보세요. ② 휴대폰 핫스팟으로 되는지 확인해 보세요 — 핫스팟에서는 되면 회사 네트워크 문제예요. ③ 계속되면 관리자에게 알려 주세요. 쓰시던 내용은 사라지지 않아요.",
});

const NETWORK: Guidance = {
  message: "인터넷이 잠깐 끊겨서 저장하지 못했어요.",
  why: "와이파이가 끊겼다 붙는 중이거나, 회사 인터넷이 잠시 불안정했어요.",
  action: "앱이 이미 세 번 다시 시도했어요. 인터넷이 되는지 확인하고 한 번 더 저장해 주세요.",
};

const UNKNOWN: Guidance = {
  message: "저장 중 알 수 없는 문제가 생겼어요.",
  why: "서버에는 정상적으로 닿았는데 저장이 되지 않았어요. 앱 쪽 문제일 수 있어요.",
  action: "새로고침하고 다시 해 보세요. 또 나면 어느 화면에서 무엇을 눌렀는지 알려 주세요.",
};

type Reach = Pick<NetworkProbe, "apiReachable">;

/** What the server itself refused comes first: it is never shown as a broken connection. */
export function guidanceFor(kind: SaveFailureKind, network: Reach, host: string): Guidance {
  const refusal = REFUSALS[kind];
  if (refusal) return refusal;
  if (network.apiReachable === false) return unreachable(host);
  return kind === "network" ? NETWORK : UNKNOWN;
}

export const userMessageFor = (kind: SaveFailureKind, reachable: boolean, host: string): string =>
  guidanceFor(kind, { apiReachable: reachable }, host).message;

const PAGE_KNOWS_BETTER: readonly string[] = [
  ERROR_CODES.READ_ONLY,
  ERROR_CODES.CONFLICT,
  ERROR_CODES.RATE_LIMITED,
];

/** The texts of a diagnosis. They are empty where the page has the right ones already. */
export const diagnosisTexts = (
  { code }: SaveFailure,
  kind: SaveFailureKind,
  network: Reach,
  host: string,
): Guidance =>
  PAGE_KNOWS_BETTER.includes(code) && network.apiReachable !== false
    ? { message: "", why: "", action: "" }
    : guidanceFor(kind, network, host);
