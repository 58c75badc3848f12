import { type ChangeEvent, SSE_RESET_EVENT } from "../../../contracts/conventions";
import type { ApiBackend } from "./api-adapter";
import { backendErrorFromHttp } from "./errors";

/**
 * An id older than any history that servers keep: they answer with their present place, instead of a month of
 * changes.
 */
const BEGINNING = "0";
/** The server tells at once what was missed: after such a silence, that was all. */
const TOLD_MS = 3_000;
/** Nobody waits longer for it. */
const ANSWER_MS = 15_000;
/** A first list hardly waits for its place: an earlier one than the present does no harm. */
const PLACE_MS = 200;
const PLACE_ANSWER_MS = 3_000;
/** Servers tell their time in whole seconds. */
const SECOND_MS = 1_000;

/** The newest version of each changed record; null for one that is gone. */
export type Changes = Map<string, number | null>;

/** What has changed behind a place in the server's history, and the place that this has come to. */
export interface News {
  place: string;
  /** Nothing when that can be anything: after weeks, and where the server cannot say. */
  changes?: Changes | undefined;
}

export interface ServerEvent {
  type: string;
  /** What it tells of a change. An event that cannot be read names nothing to read. */
  change: Partial<ChangeEvent>;
  /** Its place in the server's history. */
  id: string | undefined;
}

function changeIn(data: string): Partial<ChangeEvent> {
  try {
    return JSON.parse(data) ?? {};
  } catch {
    return {};
  }
}

function eventIn(text: string): ServerEvent {
  let type = "message";
  let id: string | undefined;
  const data: string[] = [];
  for (const line of text.split("\n")) {
    if (!line || line.startsWith(":")) continue;
    const [, field = "", value = ""] = /^([^:]*)(?:: ?(.*))?$/s.exec(line) ?? [];
    if (field === "id") id = value;
    else if (field === "event") type = value;
    else if (field === "data") data.push(value);
  }
  return { type, id, change: type === "change" ? changeIn(data.join("\n")) : {} };
}

/** Notes a change among others, or that they can be any where it does not name its record. */
export function noted(changes: Changes | undefined, change: Partial<ChangeEvent>): Changes | undefined {
  const { entityId, op } = change;
  // Not every server names a version where the kind has none: that is a change, too.
  const version = op === "d" ? null : (change.version ?? Number.POSITIVE_INFINITY);
  return entityId ? changes?.set(entityId, version) : undefined;
}

interface Listening {
  abort: AbortController;
  /** It ends when nothing comes for so long, with `QUIET` as the reason. */
  silence: number;
  onOpen(response: Response): void;
}

const QUIET = "quiet";

/** The events behind a place in the server's history, as they come. `isWhole` is false in the middle of one. */
export async function* eventsBehind(api: ApiBackend, place: string, { abort, silence, onOpen }: Listening) {
  const token = api.tokenFor("events");
  const response = await api.fetchImpl(`${api.baseUrl}${api.wsPath("/events")}`, {
    headers: {
      Accept: "text/event-stream",
      Authorization: `Bearer ${token}`,
      "Last-Event-ID": place || BEGINNING,
    },
    credentials: "omit",
    cache: "no-store",
    signal: abort.signal,
  });
  if (!response.ok || !response.body) {
    const payload = await response.json().catch(() => null);
    throw api.surfaceAuthRequired(backendErrorFromHttp(response.status, payload, "events"), token);
  }
  onOpen(response);
  const reader = response.body.getReader();
  const decoder = new TextDecoder();
  let buffer = "";
  for (;;) {
    const calm = api.clock.after(silence, () => abort.abort(QUIET));
    const { done, value } = await reader.read().finally(calm);
    if (done) return;
    // Some servers end their lines as Windows does.
    const text = decoder.decode(value, { stream: true }).replaceAll("\r", "");
    const events = (buffer + text).split("\n\n");
    buffer = events.pop() ?? "";
    yield { events: events.map(eventIn), isWhole: !buffer };
  }
}

/** Asks once what has changed in a collection behind a place. Without a place, only for the present one. */
export async function changesBehind(api: ApiBackend, name: string, from: string): Promise<News> {
  let changes: Changes | undefined = from ? new Map() : undefined;
  let place = from;
  let openedAt = Number.NaN;
  // Some gateways open a stream and hold back what it tells. The server begins with a word at once.
  let isWhole = false;
  const abort = new AbortController();
  const giveUp = api.clock.after(from ? ANSWER_MS : PLACE_ANSWER_MS, () => abort.abort());
  const onOpen = ({ headers }: Response): void => {
    openedAt = Date.parse(headers.get("date") ?? "");
  };
  try {
    const silence = from ? TOLD_MS : PLACE_MS;
    for await (const told of eventsBehind(api, from, { abort, silence, onOpen })) {
      for (const { id, type, change } of told.events) {
        place = id ?? place;
        if (type === SSE_RESET_EVENT || (!from && place)) return { place };
        if (change.entity === name) changes = noted(changes, change);
        // Where colleagues change something all the time, it is never silent. This came about only now.
        if (Date.parse(change.at ?? "") > openedAt + SECOND_MS) return { place, changes };
      }
      isWhole = told.isWhole;
    }
  } catch {
    // How it ended says whether that was all.
  } finally {
    giveUp();
    abort.abort();
  }
  return { place, changes: isWhole && abort.signal.reason === QUIET ? changes : undefined };
}
