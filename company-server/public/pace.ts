import type { MiddlewareHandler } from "hono";
import type { Company } from "../company";
import { rateLimited } from "../errors";
import type { Env } from "../http";

/** More than a whole office fills in, and less than a program could send. */
const FORMS_PER_MINUTE = 30;
/** Of what only arrives, and may be refused. */
const POSTS_PER_MINUTE = 300;

/**
 * Holds back an address that sends one public form after the other. A form counts once it is found in order
 * (`countForm`): many share an address, and none of them is shut out by what another has filled in wrongly.
 */
export function formPace(company: Company): MiddlewareHandler<Env> {
  let minute = 0;
  const sent = new Map<string, number>();
  const count = (what: string, limit: number) => {
    const now = Math.floor(company.now() / 60_000);
    if (now !== minute) sent.clear();
    minute = now;
    const known = (sent.get(what) ?? 0) + 1;
    sent.set(what, known);
    if (known > limit) throw rateLimited("잠시 동안 너무 많이 보내셨습니다. 1분 뒤에 다시 보내 주세요.");
  };
  return async (c, next) => {
    const address = c.env?.incoming?.socket.remoteAddress ?? "";
    count(`${address} post`, POSTS_PER_MINUTE);
    c.set("countForm", () => count(`${address} form`, FORMS_PER_MINUTE));
    await next();
  };
}

const HOUR = 3_600_000;
/** Of all public forms together. */
const FILES_PER_HOUR = 200 * 1024 * 1024;

/** Holds the files of public forms to a sum for each hour, or strangers could fill the disk at the allowed pace. */
export function fileRoom(company: Company) {
  let hour = { since: Number.NEGATIVE_INFINITY, left: FILES_PER_HOUR };
  /** For one file: it takes its room as it arrives, and gives it back when it is not kept. */
  return () => {
    if (company.now() - hour.since >= HOUR) hour = { since: company.now(), left: FILES_PER_HOUR };
    const own = hour;
    let size = 0;
    return {
      /** False where nothing is left. */
      take(more: number): boolean {
        if (own.left < more) return false;
        own.left -= more;
        size += more;
        return true;
      },
      giveBack(): void {
        own.left += size;
        size = 0;
      },
    };
  };
}
