import { CALENDAR_BRIDGE } from "./settings";

export type CalendarOperation = "upsert" | "remove" | "list";

export interface CalendarReply {
  ok?: boolean;
  id?: string;
  events?: unknown;
  error?: string;
}

/** A service that hangs must not hold up the record's next change for ever. */
const PATIENCE_MS = 20_000;

/** Asks the service that writes into the company calendar. Fails when it does not run. */
export async function askCalendar(
  ask: typeof fetch,
  operation: CalendarOperation,
  event?: object,
): Promise<CalendarReply> {
  const post = {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify(event),
  };
  const response = await ask(`${CALENDAR_BRIDGE}/api/calendar/${operation}`, {
    ...(event && post),
    signal: AbortSignal.timeout(PATIENCE_MS),
  });
  return ((await response.json()) ?? {}) as CalendarReply;
}
