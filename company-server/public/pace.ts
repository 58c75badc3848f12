import type { MiddlewareHandler } from "hono";
import type { Company } from "../company";
import { rateLimited } from "../errors";
import type { Env } from "../http";

/** More than a whole office fills in, and less than a program could send. */
const FORMS_PER_MINUTE = 30;

/** Holds back an address that sends one public form after the other. */
export function formPace(company: Company): MiddlewareHandler<Env> {
  let minute = 0;
  const sent = new Map<string, number>();
  return async (c, next) => {
    const now = Math.floor(company.now() / 60_000);
    if (now !== minute) sent.clear();
    minute = now;
    const address = c.env?.incoming?.socket.remoteAddress ?? "";
    const count = (sent.get(address) ?? 0) + 1;
    sent.set(address, count);
    if (count > FORMS_PER_MINUTE)
      throw rateLimited("잠시 동안 너무 많이 보내셨습니다. 1분 뒤에 다시 보내 주세요.");
    await next();
  };
}
