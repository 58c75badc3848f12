import { ApiBackend } from "../apps/desktop/backend/api-adapter";
import type { BackendError } from "../apps/desktop/backend/errors";
import { createFeed, type Feed } from "../apps/desktop/backend/feed";
import type { Loss } from "../apps/desktop/backend/outcome";
import { createSync, type Sync } from "../apps/desktop/backend/sync";
import { createWritings } from "../apps/desktop/scripts/core/records/create-writings";
import { createTrash, type Shelf, type TrashEntry } from "../apps/desktop/scripts/core/trash/shelf";
import { createServer } from "../company-server/server";
import type { PageRecord } from "../contracts/entity";
import type { EnumOf } from "../contracts/enums";
import { codecByName } from "../contracts/registry";
import { LaptopClock, SimClock } from "./sim-clock";

/** What happens to one request on its way. With `after`, the server has done the work all the same. */
export type Fate =
  /** `again`: the line broke before the answer, and the browser has sent the same once more by itself. */
  | { delay?: number; back?: number; again?: true }
  | { delay?: number; lose: "request" | "reply" }
  | { delay?: number; status: number; code?: string; html?: boolean; after?: boolean };

export interface Sent {
  method: string;
  path: string;
  body: string | undefined;
  at: number;
  status?: number;
}

/** A record in page form, with whatever fields a test looks at. */
export type Fields = PageRecord & Record<string, unknown>;

interface PageOptions {
  person?: string;
  fate?: (request: Sent) => Fate | undefined;
  drawer?: Drawer;
}

/** What a computer keeps for itself, reloads and further windows included. */
export class Drawer {
  private text = "[]";

  constructor(private readonly room = Number.POSITIVE_INFINITY) {}

  read = (): unknown => JSON.parse(this.text);

  fits = (letters: number): boolean => this.text.length + letters <= this.room;

  write = (entries: readonly TrashEntry[]): boolean => {
    const text = JSON.stringify(entries);
    if (text.length > this.room) return false;
    this.text = text;
    return true;
  };
}

export interface Page {
  readonly person: string;
  readonly api: ApiBackend;
  readonly sync: Sync;
  readonly feed: Feed;
  readonly records: Record<string, Fields[]>;
  readonly requests: Sent[];
  /** What the person was told. */
  readonly cards: BackendError[];
  readonly lost: Loss[];
  readonly trash: ReturnType<typeof createTrash>;
  readonly drawer: Drawer;
  readonly writings: ReturnType<typeof createWritings<string>>;
  readonly options: Pick<PageOptions, "fate">;
  find(name: string, id: string): Fields | undefined;
  /** Reads everything, as at start. */
  load(): Promise<unknown>;
  /** Writes that were sent since the last look. */
  writes(): string[];
  /** Whoever closes the page now is asked whether to lose something. */
  hasUnsaved(): boolean;
  expire(): void;
  signIn(): void;
  /** Breaks the event stream, as a lost connection does. */
  cutStream(): void;
  /** Shuts the lid for so long: nothing runs, and what was on its way is cut. */
  nap(ms: number): void;
  /** Closes the page for good. What it has sent may still arrive. */
  close(): void;
  readonly isClosed: boolean;
}

/** A write that the server has taken. */
export interface Commit {
  page: Page;
  method: string;
  name: string;
  id: string;
}

const PM = "100001";

/** A company server and the pages that work with it, in one process and in simulated time. */
export class Office {
  readonly clock = new SimClock();
  readonly server = createServer({ now: this.clock.now, example: false });
  onCommit: ((commit: Commit) => void) | undefined;

  constructor(people: Readonly<Record<string, EnumOf<"perm">>> = { [PM]: "pm" }) {
    this.server.controls.seed(
      "staff",
      Object.entries(people).map(([id, perm]) => ({
        id,
        name: `직원 ${id}`,
        perm,
        menusFull: true,
        color: "#888",
        workEmail: `${id}@kovarin.example`,
      })),
    );
  }

  /** What the server has now: living records in page form. */
  records(name: string): Fields[] {
    const { collections } = this.server.company;
    const codec = codecByName.get(name);
    return collections
      .of(name)
      .living()
      .map(({ record }) => codec?.forScreens(record) as Fields);
  }

  record(name: string, id: string): Fields | undefined {
    return this.records(name).find((record) => record.id === id);
  }

  /** What the server shows a person now, in page form. */
  async shownTo(person: string, name: string): Promise<Fields[]> {
    const { body } = await this.server.controls.requestAs(person, "GET", `/records/${name}?limit=1000`);
    return body.items.map((wire: object) => codecByName.get(name)?.forScreens(wire as never));
  }

  /** Opens a page for a person. `fate` decides over each request. */
  open(collections: readonly string[], { person = PM, fate, drawer = new Drawer() }: PageOptions = {}): Page {
    const { server } = this;
    const clock = new LaptopClock(this.clock);
    const requests: Sent[] = [];
    const cards: BackendError[] = [];
    const lost: Loss[] = [];
    const options = { fate };
    const streams = new Set<() => void>();
    let token: string | null = server.controls.openSession(person).token;
    const records: Record<string, PageRecord[]> = Object.fromEntries(collections.map((name) => [name, []]));

    const api = new ApiBackend({
      config: { baseUrl: "http://company.example", workspace: "kovarin" },
      getToken: () => token,
      clock,
      fetchImpl: (async (url: string, init: RequestInit) => {
        const request: Sent = {
          method: init.method ?? "GET",
          path: url.replace(/^.*?kovarin(?=\/)/, ""),
          body: typeof init.body === "string" ? init.body : undefined,
          at: clock.now(),
        };
        requests.push(request);
        const answer = async () => {
          const headers = { ...(init.headers as Record<string, string>), Origin: "http://127.0.0.1:47613" };
          const response = await this.server.app.fetch(new Request(url, { ...init, headers, signal: null }));
          const [, records, name = "", id = ""] = request.path.split("/");
          if (response.ok && records === "records" && request.method !== "GET")
            this.onCommit?.({
              page,
              method: request.method,
              name,
              id: id || JSON.parse(request.body ?? "").id,
            });
          return response;
        };
        const { naps } = clock;
        const reply = travel(options.fate?.(request) ?? {}, this.clock, answer);
        if (request.path === "/events") return follow(await reply, init.signal, streams);
        const response = await Promise.race([reply, aborted(init.signal)]).finally(clock.awake);
        if (naps !== clock.naps) throw new TypeError("network changed");
        request.status = response.status;
        return response;
      }) as typeof fetch,
    });
    const { read, write, fits } = drawer;
    const shelf: Shelf = { read, write, fits, me: () => person, shown: (entry) => entry };
    const trash = createTrash(shelf);
    const sync = createSync({
      records,
      server: () => api.records,
      clock,
      on: {
        changed() {},
        failed: (error) => cards.push(error),
        lost(loss) {
          lost.push(structuredClone(loss));
          trash.keep(loss);
        },
        progress() {},
      },
    });
    const feed = createFeed(api, sync.read);
    const find = (name: string, id: string) => (records[name] as Fields[]).find((record) => record.id === id);
    const writings = createWritings({
      find: sync.find,
      send: sync.save,
      edit: (name, id, edit) => sync.edit(name, id, edit as never),
      after: clock.after,
    });
    const page: Page = {
      person,
      api,
      sync,
      feed,
      records: records as Record<string, Fields[]>,
      requests,
      cards,
      lost,
      trash,
      drawer,
      writings,
      options,
      find,
      load: () => Promise.all(collections.map((name) => sync.read(name))),
      writes: () =>
        requests
          .splice(0)
          .filter(({ method }) => method !== "GET")
          .map(({ method, path, status }) => `${method} ${path.replace("/records/", "")} ${status ?? "–"}`),
      hasUnsaved: () => sync.isBusy() || writings.isTyped() || trash.unstored().length > 0,
      expire: () => void (token && server.controls.expireSession(token)),
      signIn: () => {
        token = server.controls.openSession(person).token;
      },
      cutStream: () => {
        for (const cut of streams) cut();
      },
      nap(ms) {
        page.cutStream();
        clock.shut(ms);
      },
      isClosed: false,
      close() {
        Object.assign(page, { isClosed: true });
        page.nap(Number.POSITIVE_INFINITY);
      },
    };
    return page;
  }
}

/** An event stream that can break. */
function follow(
  response: Response,
  signal: AbortSignal | null | undefined,
  streams: Set<() => void>,
): Response {
  const reader = response.ok ? response.body?.getReader() : undefined;
  if (!reader) return response;
  const body = new ReadableStream({
    start(controller) {
      const cut = () => {
        if (!streams.delete(cut)) return;
        void reader.cancel();
        controller.error(new TypeError("terminated"));
      };
      streams.add(cut);
      signal?.addEventListener("abort", cut);
      const pump = async (): Promise<void> => {
        const { done, value } = await reader.read();
        if (!streams.has(cut)) return;
        if (done) {
          streams.delete(cut);
          return controller.close();
        }
        controller.enqueue(value);
        return pump();
      };
      void pump();
    },
  });
  return new Response(body, response);
}

const aborted = (signal: AbortSignal | null | undefined): Promise<never> =>
  new Promise((_, fail) => {
    signal?.addEventListener("abort", () => fail(new DOMException("aborted", "AbortError")));
  });

async function travel(fate: Fate, clock: SimClock, answer: () => Promise<Response>): Promise<Response> {
  await clock.sleep(fate.delay ?? 20);
  if ("status" in fate) {
    const { status, code = "backend/internal", html, after } = fate;
    if (after) await answer();
    if (html) return new Response("<h1>Gateway</h1>", { status, headers: { "Content-Type": "text/html" } });
    return Response.json({ error: { code, message: "" } }, { status });
  }
  if (!("lose" in fate)) {
    if (fate.again) await answer();
    const response = await answer();
    await clock.sleep(fate.back ?? 20);
    return response;
  }
  if (fate.lose === "reply") await answer();
  throw new TypeError("fetch failed");
}
