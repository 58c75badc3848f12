import type { HttpBindings } from "@hono/node-server";
import type { Context } from "hono";
import { html } from "hono/html";
import { Hono } from "hono/quick";
import { ERROR_CODES, errorEnvelope, type Principal } from "../contracts";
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
    /** What stood in the form that came. */
    typed?: FormData;
    /** Counts a public form that is in order, or refuses one too many. */
    countForm(): void;
  };
}
export type App = Hono<Env>;
export type Call = Context<Env>;

export const newApp = (): App => new Hono<Env>();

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

/** A whole number from the query, at least 1. */
export function countIn(c: Call, name: string, otherwise: number): number {
  const text = c.req.query(name);
  if (text === undefined) return otherwise;
  if (!/^\d{1,5}$/.test(text) || Number(text) < 1) throw invalid(`${name}: 1 이상의 수여야 합니다.`);
  return Number(text);
}

/** Somebody followed a link in a browser, or sent a form there. */
const wantsPage = (c: Call): boolean => !!c.req.header("Accept")?.includes("text/html");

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
