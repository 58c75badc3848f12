import { z } from "zod";

/** The `If-Match` value of a record's version: `"v7"`, quotes included. */
export const etagOf = (version: number): string => `"v${version}"`;

export function versionFromEtag(text: string | null | undefined): number | undefined {
  const digits = /^\s*(?:W\/)?"?v?(\d+)"?\s*$/.exec(text ?? "")?.[1];
  const version = Number(digits);
  return Number.isSafeInteger(version) && version >= 1 ? version : undefined;
}

/** A place in a list, as that where a page ended: the record's sort-key value, and its id among equals. */
export interface CursorPosition {
  k: string;
  id: string;
}

export function encodeCursor({ k, id }: CursorPosition): string {
  const bytes = new TextEncoder().encode(JSON.stringify({ k, id }));
  const base64 = btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(""));
  return base64.replaceAll("+", "-").replaceAll("/", "_").replaceAll("=", "");
}

export function decodeCursor(text: string): CursorPosition | undefined {
  if (!/^[A-Za-z0-9_-]+$/.test(text)) return undefined;
  try {
    const binary = atob(text.replaceAll("-", "+").replaceAll("_", "/"));
    const bytes = Uint8Array.from(binary, (char) => char.charCodeAt(0));
    const { k, id } = JSON.parse(new TextDecoder("utf-8", { fatal: true }).decode(bytes)) ?? {};
    return typeof k === "string" && typeof id === "string" ? { k, id } : undefined;
  } catch {
    return undefined;
  }
}

export const LIST_DEFAULT_LIMIT = 200;
export const LIST_MAX_LIMIT = 1000;

/** Created, updated, deleted, restored. */
export const ChangeOpSchema = z.enum(["c", "u", "d", "r"]);

/** One committed change, as the event stream tells it. */
export const ChangeEventSchema = z.object({
  seq: z.number().int().min(0),
  entity: z.string(),
  entityId: z.string(),
  op: ChangeOpSchema,
  version: z.number().int(),
  at: z.string(),
});
export type ChangeEvent = z.infer<typeof ChangeEventSchema>;

/** Sent to a client that resumes from before the kept history: read everything again. */
export const SSE_RESET_EVENT = "reset";
export const SSE_HEARTBEAT_SECONDS = 25;
export const CHANGES_RETENTION_DAYS = 30;
/** How often a client reads its collections again while the stream is down. */
export const POLL_FALLBACK_SECONDS = 15;

export const IdempotencyStateSchema = z.enum(["running", "succeeded", "failed"]);
export const IDEMPOTENCY_RETENTION_DAYS = 7;

export const SESSION_IDLE_HOURS = 2;
/** Not enforced: a session ends only when it is idle. Clients may still read this. */
export const SESSION_ABSOLUTE_HOURS = 12;
