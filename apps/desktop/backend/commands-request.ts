import { type ApiBackend, type RequestOptions, requestId } from "./api-adapter";

/** What a command may take when a person has to wait for it: AI, the contract reader, mail with attachments. */
export const PATIENT_MS = 180_000;

interface CommandOptions extends Pick<RequestOptions, "method" | "body" | "timeoutMs"> {
  /**
   * Sends a key, by which the server does the work once however often the request arrives: a new one for
   * true, or the text of an earlier try that got no answer.
   */
  once?: boolean | string | undefined;
}

/** A command of the company server. The reply is handed back as it came; every failure reaches the caller. */
export async function command<Reply>(
  api: ApiBackend,
  operation: string,
  path: string,
  { once, ...options }: CommandOptions = {},
): Promise<Reply> {
  const { payload } = await api.request(api.wsPath(path), {
    ...options,
    operation,
    idempotencyKey: once === true ? requestId() : once || undefined,
  });
  return payload as Reply;
}

/** Parameters as a query; what is missing or no plain value stays out. */
export function queryOf(params: object = {}): string {
  const items = Object.entries(params).filter(([, value]) => value != null && typeof value !== "object");
  return items.length ? `?${new URLSearchParams(items.map(([key, value]) => [key, String(value)]))}` : "";
}
