import { BACKEND_ERROR, BackendError } from "../../backend/errors";
import { messageOf } from "../base/errors";

const MOST_SIGNS = 120;
const NO_ANSWER = "서버가 응답하지 않았어요";

/**
 * Why something failed, for whoever asked for it. Browsers and libraries say it in English, and to programmers: what
 * nobody can put into better words is told as `unknown`.
 */
export function reasonOf(error: unknown, unknown = "알 수 없는 문제가 생겼어요"): string {
  const own = messageOf(error);
  const isCutOff = error instanceof BackendError && error.code === BACKEND_ERROR.UNAVAILABLE;
  if (/[가-힣]/.test(own) && !(isCutOff && own === error.userMessage)) return own.slice(0, MOST_SIGNS);
  if (isCutOff || /fetch|network|time-?d? ?out|abort/i.test(own)) return NO_ANSWER;
  return error instanceof BackendError ? error.userMessage.replace(/\.$/, "") : unknown;
}
