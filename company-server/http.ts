import type { HttpBindings } from "@hono/node-server";
import type { Context } from "hono";
import { html } from "hono/html";
import { Hono } from "hono/quick";
import { ERROR_CODES, errorEnvelope, type Principal } from "../contracts";
import type { Company } from "./company";
import { invalid, Refusal } from "./errors";
import { type Refused, showPage } from "./public/pages";
import type { Content } from "./store/contents";

export interface Env {
  /** Missing when a request is answered within the process. */
  Bindings: Partial<HttpBindings> & {
    /** The form that its page shows again. */
    refused?: Refused;
  };
  Variables: {
    principal: Principal;
    /** Where a body was too large to be taken in: how it begins. */
    start?: Buffer;
  };
}
export type App = Hono<Env>;
export type Call = Context<Env>;

export const newApp = (): App => new Hono<Env>();

const MB = 1024 * 1024;
const RECORD_LIMIT = 16 * MB;
const DEPTH_MAX = 200;
/** Text stands in front of files: this much of a form holds what somebody has typed. */
const START = MB;
/** For commands that carry files in their JSON. */
export const FILES_LIMIT = 40 * MB;
/** What stands in front of the server lets nothing larger through. */
export const UPLOAD_LIMIT = 100 * MB;

/** Sends what is JSON already. */
export const written = (c: Call, text: string | Uint8Array<ArrayBuffer>): Response =>
  c.body(text, 200, { "Content-Type": "application/json; charset=utf-8" });

/** Sends a file, or the part of it that was asked for: films are looked at from the middle, too. */
export function sendContent(c: Call, { size, part }: Content, headers: Record<string, string>): Response {
  const send = (from: number, to: number, more: Record<string, string> = {}) =>
    c.body(part(from, to) as ReadableStream<Uint8Array<ArrayBuffer>>, more["Content-Range"] ? 206 : 200, {
      ...headers,
      ...more,
      "Accept-Ranges": "bytes",
      "Content-Length": String(to - from),
    });
  const [, from = "", to = ""] = /^bytes=(\d*)-(\d*)$/.exec(c.req.header("Range") ?? "") ?? [];
  if (!from && !to) return send(0, size);
  const start = from ? Number(from) : Math.max(0, size - Number(to));
  const end = from && to ? Math.min(Number(to) + 1, size) : size;
  if (start >= end) return c.body(null, 416, { "Content-Range": `bytes */${size}` });
  return send(start, end, { "Content-Range": `bytes ${start}-${end - 1}/${size}` });
}

export const tokenOf = (c: Call): string | undefined =>
  /^Bearer (\S+)$/i.exec(c.req.header("Authorization") ?? "")?.[1];

/** The address by which the caller reached the server. */
export const originOf = (c: Call): string => new URL(c.req.url).origin;

/** Refuses a body that is too large only after taking it in: cut off while sending, a client sees no reply. */
export async function checkSize(
  c: Call,
  limit: number,
  message = `본문의 길이가 없거나 너무 큽니다 (최대 ${limit / MB}MB).`,
): Promise<void> {
  const length = Number(c.req.header("Content-Length") ?? 0);
  if (length <= limit && !c.req.header("Transfer-Encoding")) return;
  let taken = 0;
  const start: Uint8Array[] = [];
  for await (const part of c.req.raw.body ?? []) {
    if (taken < START) start.push(part);
    taken += part.length;
    if (taken > 2 * UPLOAD_LIMIT) break;
  }
  c.set("start", Buffer.concat(start));
  throw invalid(message);
}

/** A whole number from the query, at least 1. */
export function countIn(c: Call, name: string, otherwise: number): number {
  const text = c.req.query(name);
  if (text === undefined) return otherwise;
  if (!/^\d{1,5}$/.test(text) || Number(text) < 1) throw invalid(`${name}: 1 이상의 수여야 합니다.`);
  return Number(text);
}

export async function readJson(c: Call, limit = RECORD_LIMIT): Promise<unknown> {
  await checkSize(c, limit);
  const text = await c.req.text().catch(() => {
    throw invalid("본문을 끝까지 받지 못했습니다.");
  });
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    throw invalid("본문이 올바른 JSON이 아닙니다.");
  }
  if (isTooDeep(value)) throw invalid(`본문이 ${DEPTH_MAX}겹보다 깊습니다.`);
  return value;
}

/** Whether a value is nested deeper than anything the company keeps. Checks and texts of such ones never end. */
function isTooDeep(value: unknown): boolean {
  let level = [value];
  for (let depth = 0; level.length > 0; depth++) {
    if (depth > DEPTH_MAX) return true;
    const next: unknown[] = [];
    for (const one of level)
      if (typeof one === "object" && one !== null)
        for (const inner of Object.values(one)) if (typeof inner === "object") next.push(inner);
    level = next;
  }
  return false;
}

/** A form as browsers send it, with its files if it has any. */
export async function readForm(c: Call): Promise<FormData> {
  const tooLarge = `파일이 너무 큽니다. 모두 합쳐 ${FILES_LIMIT / MB}MB까지 보낼 수 있습니다.`;
  await checkSize(c, FILES_LIMIT, tooLarge);
  return c.req.formData().catch(() => {
    throw invalid("본문이 올바른 양식이 아닙니다.");
  });
}

/** Answers a command, whose body has been read, once per idempotency key. */
export async function answerOnce(c: Call, company: Company, work: () => unknown): Promise<Response> {
  const request = `${c.req.method} ${c.req.path} ${await c.req.text()}`;
  const reply = company.once.run(c.get("principal"), c.req.header("Idempotency-Key"), request, () =>
    JSON.stringify(work()),
  );
  return written(c, reply);
}

/** Somebody followed a link in a browser, or sent a form there. */
export const wantsPage = (c: Call): boolean => !!c.req.header("Accept")?.includes("text/html");

/** Answers with what went wrong. `again` gives the page of a form that was refused. */
export async function errorReply(
  c: Call,
  error: Error,
  again?: (refusal: Refusal) => Promise<Response | undefined>,
): Promise<Response> {
  if (!(error instanceof Refusal)) {
    console.error(`${c.req.method} ${c.req.path}`, error);
    return errorReply(c, new Refusal(ERROR_CODES.INTERNAL, "서버에서 문제가 생겼습니다."), again);
  }
  const { code, message, status } = error;
  if (wantsPage(c)) {
    const form = await again?.(error);
    if (form) return form;
    const body = html`<h1>열 수 없습니다</h1><p class="lead">${message}</p>`;
    return showPage(c, "열 수 없습니다", body, { status });
  }
  return c.json(errorEnvelope(code, message, c.req.header("X-Request-Id")?.slice(0, 100)), status);
}
