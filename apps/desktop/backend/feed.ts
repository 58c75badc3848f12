import { POLL_FALLBACK_SECONDS, SSE_RESET_EVENT } from "../../../contracts/conventions";
import { type ApiBackend, segment } from "./api-adapter";
import { BACKEND_ERROR, BackendError, toBackendError } from "./errors";
import { type Changes, eventsBehind, noted, type ServerEvent } from "./history";

/** A burst of changes leads to one read. */
const GATHER_MS = 200;
/** The server lets itself be heard every 25 seconds; a stream this quiet is dead. */
const STALL_MS = 90_000;
const RECONNECT_MS = 1_000;
/** First readings wait no longer for the stream to open. */
const OPENING_MS = 3_000;
const RECONNECT_WHILE_POLLING_MS = 300_000;
const POLL_MS = POLL_FALLBACK_SECONDS * 1_000;
const FIRST_READ_WAITS = [5_000, 10_000, 20_000, 40_000, 60_000];

interface DeliveryMeta {
  /** The first state after subscribing. */
  initial: boolean;
}

export interface FeedTrouble {
  /** In how many milliseconds it is tried again; null when not. */
  retryIn?: number | null;
  gaveUp?: boolean;
}

type OnValue = (meta: DeliveryMeta) => void;
type OnTrouble = (error: BackendError, trouble: FeedTrouble) => void;

interface Subscription {
  name: string;
  onValue: OnValue;
  onError: OnTrouble | undefined;
  active: boolean;
  /** The first read is not done. */
  initial: boolean;
  /** It was told of trouble, and has yet to hear that this is over. */
  troubled: boolean;
  /** What has changed is being read. */
  reading: boolean;
  /** Records that changed since the last look; nothing when that can be any. */
  changes: Changes | undefined;
  cancelReload?: () => void;
  cancelPoll?: () => void;
  cancelRetry?: () => void;
}

interface Stream {
  active: boolean;
  failures: number;
  lastEventId: string;
  /** Settles once first readings may begin: what changes from then on is told. */
  opened: Promise<void>;
  begin(): void;
  begun: boolean;
  abort: AbortController;
  wakeUp?: () => void;
}

/**
 * Takes a collection in anew, or only the records named, and says whether the page's records changed by it.
 * Documents are saved at each pause in writing: without the names, every page would read all of them each
 * time.
 */
export type Read = (name: string, changes?: Changes) => Promise<boolean>;

export type Feed = ReturnType<typeof createFeed>;

/** Tells when colleagues changed something. The server's events only name it. One stream serves all subscriptions. */
export function createFeed(api: ApiBackend, read: Read) {
  const { clock } = api;
  const subscriptions = new Set<Subscription>();
  let stream: Stream | undefined;
  let polling = false;

  const aboutEvents = { operation: "events", provider: "api", fallbackCode: BACKEND_ERROR.UNAVAILABLE };

  async function readFirst(one: Subscription, attempt = 0): Promise<void> {
    try {
      await stream?.opened;
      await read(one.name);
      if (!one.active) return;
      one.initial = false;
      if (polling) poll(one);
      // That read may have been answered before they changed. Without their names that can be any.
      if (one.changes?.size !== 0) reloadSoon(one);
      one.onValue({ initial: true });
    } catch (failure) {
      if (!one.active) return;
      const error = toBackendError(failure, {
        operation: `collection.subscribe:${one.name}`,
        provider: "api",
      });
      const retryIn = FIRST_READ_WAITS[attempt];
      if (retryIn !== undefined)
        one.cancelRetry = clock.after(retryIn, () => void readFirst(one, attempt + 1));
      one.onError?.(error, retryIn === undefined ? { retryIn: null, gaveUp: true } : { retryIn });
    }
  }

  function fail(one: Subscription, error: BackendError, trouble: FeedTrouble): void {
    one.troubled = true;
    one.onError?.(error, trouble);
  }

  async function reload(one: Subscription): Promise<void> {
    const { changes } = one;
    one.changes = new Map();
    one.reading = true;
    try {
      const hasChanged = await read(one.name, changes);
      if (!one.active || !(hasChanged || one.troubled)) return;
      // The server answers again, perhaps after a new start: its stream spares everybody all lists.
      if (one.troubled) stream?.wakeUp?.();
      one.troubled = false;
      one.onValue({ initial: false });
    } catch (failure) {
      if (!one.active) return;
      fail(one, toBackendError(failure, { operation: `collection.poll:${one.name}`, provider: "api" }), {});
      one.changes = undefined;
      if (!polling) reloadSoon(one, POLL_MS);
    } finally {
      one.reading = false;
    }
  }

  function reloadSoon(one: Subscription, wait = GATHER_MS): void {
    if (one.initial) return;
    one.cancelReload?.();
    // While a colleague imports, a list that takes seconds would be asked for again and again before it is there.
    one.cancelReload = clock.after(wait, () => void (one.reading ? reloadSoon(one) : reload(one)));
  }

  function poll(one: Subscription): void {
    one.cancelPoll = clock.after(POLL_MS, async () => {
      one.changes = undefined;
      await reload(one);
      if (one.active && polling) poll(one);
    });
  }

  function setPolling(on: boolean): void {
    polling = on;
    for (const one of subscriptions) {
      one.cancelPoll?.();
      if (on && !one.initial) poll(one);
    }
  }

  function handle({ id, type, change }: ServerEvent, of: Stream, isNew: boolean): void {
    of.lastEventId = id ?? of.lastEventId;
    // Where nothing had been read before it opened, everything is being read now.
    if (type === SSE_RESET_EVENT && !isNew)
      for (const one of subscriptions) {
        one.changes = undefined;
        reloadSoon(one);
      }
    for (const one of subscriptions) {
      if (one.name !== change.entity) continue;
      one.changes = noted(one.changes, change);
      reloadSoon(one);
    }
  }

  async function listen(own: Stream): Promise<void> {
    const abort = new AbortController();
    own.abort = abort;
    let isNew = false;
    let isHeard = false;
    const giveUp = clock.after(STALL_MS, () => abort.abort());
    const onOpen = ({ headers }: Response): void => {
      giveUp();
      if (!headers.get("content-type")?.includes("event-stream"))
        throw new Error("이벤트 스트림이 아닙니다.");
      isNew = !own.begun;
      own.begin();
    };
    for await (const { events } of eventsBehind(api, own.lastEventId, { abort, silence: STALL_MS, onOpen })) {
      // Some gateways open a stream, or not even that, and hold back what it tells: only its first word ends the polling.
      if (!isHeard) {
        isHeard = true;
        own.failures = 0;
        setPolling(false);
        for (const one of subscriptions) if (one.troubled) reloadSoon(one);
      }
      for (const event of events) handle(event, own, isNew);
    }
  }

  async function follow(own: Stream): Promise<void> {
    while (own.active) {
      try {
        await listen(own);
        throw new BackendError(BACKEND_ERROR.UNAVAILABLE, {
          ...aboutEvents,
          message: "이벤트 스트림이 끊겼습니다.",
        });
      } catch (failure) {
        if (!own.active) return;
        own.begin();
        own.failures++;
        if (own.failures === 2) {
          setPolling(true);
          const error = toBackendError(failure, aboutEvents);
          for (const one of subscriptions) if (!one.initial) fail(one, error, { retryIn: POLL_MS });
        }
      }
      await new Promise<void>((resume) => {
        const wait = own.failures > 1 ? RECONNECT_WHILE_POLLING_MS : RECONNECT_MS;
        const cancel = clock.after(wait, resume);
        own.wakeUp = () => {
          cancel();
          resume();
        };
      });
    }
  }

  function start(): void {
    let resume = () => {};
    const opened = new Promise<void>((done) => {
      resume = done;
    });
    const own: Stream = {
      active: true,
      failures: 0,
      lastEventId: "",
      opened,
      begun: false,
      begin() {
        own.begun = true;
        resume();
      },
      abort: new AbortController(),
    };
    clock.after(OPENING_MS, own.begin);
    stream = own;
    void follow(own);
  }

  function stop(): void {
    if (!stream) return;
    stream.active = false;
    stream.abort.abort();
    stream.wakeUp?.();
    stream = undefined;
    polling = false;
  }

  /** Follows a collection from now on. Gives the operation that ends it. */
  function subscribeCollection(name: string, onValue: OnValue, onError?: OnTrouble): () => void {
    segment(name, "collection");
    const one: Subscription = {
      name,
      onValue,
      onError,
      active: true,
      initial: true,
      troubled: false,
      reading: false,
      changes: new Map(),
    };
    subscriptions.add(one);
    if (!stream) start();
    void readFirst(one);
    return () => {
      one.active = false;
      for (const cancel of [one.cancelReload, one.cancelPoll, one.cancelRetry]) cancel?.();
      subscriptions.delete(one);
      if (!subscriptions.size) stop();
    };
  }

  return {
    subscribeCollection,
    /** What kept the stream away is over, a lost line or sign-in: it need not wait for its next turn. */
    listenAgain: (): void => stream?.wakeUp?.(),
    /** Settles once lists may be read without missing what changes meanwhile; at once where nothing is followed. */
    opened: (): Promise<void> => stream?.opened ?? Promise.resolve(),
  };
}
