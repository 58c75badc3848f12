import type { MiddlewareHandler } from "hono";
import type { StatusCode } from "hono/utils/http-status";
import { unavailable } from "./errors";
import { type Env, tokenOf } from "./http";
import type { Sessions } from "./sessions";

/** What happens to the next requests of a path in place of their answer, or around it. */
export interface Disturbance {
  /** Part of the path with its query, such as "/records/tasks". */
  path: string;
  method?: string;
  /** How many requests it meets; one if not said. */
  times?: number;
  /** Milliseconds to wait first. Alone it only slows the answer. */
  delay?: number;
  status?: number;
  body?: unknown;
  /** A page as a proxy would send it, with status 200 if no other is given. */
  html?: string;
  /** The connection breaks before the work is done, or after it, when the reply is lost. */
  cut?: "before" | "after";
}

export interface LoggedRequest {
  at: string;
  method: string;
  path: string;
  status: number;
  staffId?: string;
  idempotencyKey?: string;
  ifMatch?: string;
  /** The body's text, when the request got as far as having it read. */
  body?: string;
}

/** Marks an answer that a test has put in place of the server's. */
export const DISTURBED = "X-Disturbed";

const LOG_LENGTH = 2000;
const BODY_LENGTH = 100_000;
/** Bodies are the most of it: only the last ones stay. */
const BODIES_KEPT = 300;

/** Watches the requests, and disturbs those that a test has asked to be disturbed. */
export class Traffic {
  log: LoggedRequest[] = [];
  #disturbances: (Disturbance & { left: number })[] = [];

  constructor(private readonly sessions: Sessions) {}

  disturb(disturbance: Disturbance): void {
    this.#disturbances.push({ ...disturbance, left: disturbance.times ?? 1 });
  }

  calm(): void {
    this.#disturbances = [];
  }

  readonly middleware: MiddlewareHandler<Env> = async (c, next) => {
    const path = c.req.url.slice(new URL(c.req.url).origin.length);
    const entry: LoggedRequest = { at: new Date().toISOString(), method: c.req.method, path, status: 0 };
    if (this.log.push(entry) > LOG_LENGTH) this.log.shift();
    delete this.log.at(-BODIES_KEPT)?.body;
    const known = this.sessions.peek(tokenOf(c));
    if (known) entry.staffId = known;
    const [idempotencyKey, ifMatch] = [c.req.header("Idempotency-Key"), c.req.header("If-Match")];
    if (idempotencyKey) entry.idempotencyKey = idempotencyKey;
    if (ifMatch) entry.ifMatch = ifMatch;

    const disturbance = this.#next(c.req.method, path);
    if (disturbance?.delay) await new Promise((done) => setTimeout(done, disturbance.delay));
    const { status, body, html, cut } = disturbance ?? {};
    const cutOff = () => {
      if (!c.env?.incoming) throw unavailable("cut: only a real connection can be cut");
      c.env.incoming.socket.destroy();
    };
    if (cut === "before") cutOff();
    if (cut === "before" || html !== undefined || status !== undefined) {
      entry.status = status ?? 200;
      const type = html === undefined ? "application/json; charset=utf-8" : "text/html; charset=utf-8";
      // Through the context: what allows other origins has to stand on this answer too.
      return c.newResponse(
        html ?? (body === undefined ? null : JSON.stringify(body)),
        entry.status as StatusCode,
        { "Content-Type": type, [DISTURBED]: "yes" },
      );
    }

    await next();
    entry.status = c.res.status;
    const text = await Promise.resolve(c.req.bodyCache.text).catch(() => undefined);
    if (text && text.length <= BODY_LENGTH) entry.body = text;
    if (cut === "after") cutOff();
  };

  #next(method: string, path: string): Disturbance | undefined {
    const found = this.#disturbances.find(
      (one) => one.left > 0 && path.includes(one.path) && (!one.method || one.method === method),
    );
    if (found) found.left--;
    return found;
  }
}
