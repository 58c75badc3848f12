/*
 * Builds one company's HTTP server and hands back its app, the company, controls and a way to
 * close. A request passes compression, the origin and read-only checks and the traffic middleware
 * before it reaches a route; workspace routes also need a session. Route groups that need company
 * state share one `Company`, and with it one store. Refusals are thrown, and `onError` turns them
 * into replies. Order counts, because Hono runs middleware and handlers as they were registered.
 */
import { compress } from "hono/compress";
import { DEFAULT_WORKSPACE, LIST_DEFAULT_LIMIT } from "../contracts";
import { type AiAnswer, aiRoutes } from "./ai";
import { RECORD_LIMIT, readJson, readToEnd } from "./bodies";
import { chatRoutes } from "./chat";
import { Company } from "./company";
import { Controls } from "./controls";
import { forbidden, notFound, readOnly } from "./errors";
import { fillExample } from "./example";
import { fileRoutes } from "./files/files";
import { type App, countIn, errorReply, newApp, tokenOf, written } from "./http";
import { metadataRoutes } from "./metadata";
import { boardRoutes } from "./public/boards";
import { formAgain } from "./public/forms";
import { inquiryRoutes } from "./public/inquiries";
import { Readings } from "./public/inquiry-readings";
import { formPace } from "./public/pace";
import { Papers } from "./public/papers";
import { payoutRoutes } from "./public/payouts";
import { publishedRoutes } from "./public/published";
import { FORM_PATHS } from "./public/site";
import { nightWatch } from "./records/presence";
import { Records } from "./records/records";
import { mailRoutes } from "./sending/mail";
import { smsRoutes } from "./sending/sms";
import { signInRoutes } from "./sign-in";
import { openLedger } from "./store/ledger";
import { openSeal } from "./store/seal";
import { Store } from "./store/store";
import { Traffic } from "./traffic";

export interface ServerOptions {
  /** Folder of the company's file. Without one everything stays in memory. */
  data?: string | undefined;
  /** The time in milliseconds. */
  now?: () => number;
  /** An empty company is filled with example data, unless this is false. */
  example?: boolean;
  /** Prepared answers of the assistant. */
  ai?: readonly AiAnswer[];
  /** Answers prompts for which none is prepared; without it the assistant is then out of reach. */
  assistant?: ((prompt: string) => string) | undefined;
  /** Offers no more than the company's own server is sure to have: fields and routes that came later are missing. */
  strict?: boolean;
}

/** Pages that everybody may open and forms that everybody may send. */
const PUBLIC = /^\/((public|assets|board|payout|chat)\/|form)/;
const LOOPBACK = /^http:\/\/(localhost|127\.0\.0\.1)(:\d+)?$/;

const CORS = {
  "Access-Control-Allow-Methods": "GET, POST, PUT, PATCH, DELETE",
  "Access-Control-Allow-Headers":
    "Authorization, Content-Type, Accept, X-Request-Id, Idempotency-Key, If-Match, Last-Event-ID",
  "Access-Control-Max-Age": "600",
};

/** A company server. Its `app` answers requests within the process; `listen` puts it on a port. */
export function createServer({
  data,
  now = Date.now,
  example = true,
  ai = [],
  assistant,
  strict = false,
}: ServerOptions = {}) {
  const store = new Store(data ? openLedger(data) : undefined);
  const company = new Company(store, now, strict);
  const answers = [...ai];
  const app = newApp();
  const workspace = newApp();
  const endNight = nightWatch(company);

  app.onError((error, c) => errorReply(c, error, (refusal) => formAgain(app, c, refusal)));
  app.notFound((c) => errorReply(c, notFound("없는 주소입니다.")));
  // A year of records is a twentieth of its size then: staff start their day on whatever line they have.
  app.use(compress());
  // Runs once the reply stands, also after a refusal further in, because Hono turns a thrown error
  // into a reply before `next` returns.
  app.use(async (c, next) => {
    await next();
    await readToEnd(c);
  });
  app.use(async (c, next) => {
    const origin = c.req.header("Origin");
    const isPublic = PUBLIC.test(c.req.path);
    const allowed = isPublic || (origin !== undefined && LOOPBACK.test(origin));
    if (origin && allowed) {
      c.header("Access-Control-Allow-Origin", isPublic ? "*" : origin);
      // The reply differs by origin, so a cache must not hand one origin's copy to another.
      c.header("Vary", "Origin");
      // Pages go by this clock: those of computers may be hours off.
      c.header("Date", new Date(company.now()).toUTCString());
      c.header("Access-Control-Expose-Headers", "Date");
    }
    // Stands before the answer to `OPTIONS`, so a preflight from a foreign page is refused as
    // well. Requests without an `Origin` pass.
    if (origin && !allowed) throw forbidden("이 주소의 페이지에서는 쓸 수 없습니다.");
    // Preflights carry no token, so they are answered before any session is asked for.
    if (c.req.method === "OPTIONS") return c.body(null, 204, CORS);
    // While the company is frozen people can still sign in and out: `/v1/auth/session` and
    // `/accounts` match, `/accountsx` does not.
    const isSignIn = /^\/(v1\/auth|accounts)\b/.test(c.req.path);
    if (company.frozen && !isSignIn && c.req.method !== "GET") throw readOnly();
    await next();
  });
  const traffic = new Traffic(company.sessions);
  app.use(traffic.middleware);
  app.on("POST", ["/public/inquiries", ...FORM_PATHS, "/payout/*", "/board/*"], formPace(company));

  // The session comes first: without one the caller is refused before the workspace name is looked
  // at. The workspace's handlers rely on `principal` being set here.
  workspace.use(async (c, next) => {
    c.set("principal", company.sessions.require(tokenOf(c)));
    if (c.req.param("workspace") !== DEFAULT_WORKSPACE) throw notFound("없는 작업 공간입니다.");
    endNight();
    await next();
  });

  app.get("/healthz", (c) => c.json({ ok: true }));
  recordRoutes(workspace, company);
  metadataRoutes(workspace, company);
  aiRoutes(workspace, answers, assistant);
  const mail = mailRoutes(workspace, app, company);
  const sms = smsRoutes(workspace, company);
  // Without a folder the key is a fresh one and ends with the process. A key file of the wrong
  // length throws here, and the server does not start.
  payoutRoutes(workspace, app, company, openSeal(data));
  chatRoutes(workspace, app, company);
  const papers = new Papers(store);
  boardRoutes(workspace, app, company, papers);
  const published = publishedRoutes(workspace, app, company, papers);
  fileRoutes(workspace, company);
  const readings = new Readings(company);
  inquiryRoutes(app, company, readings);
  signInRoutes(app, company);
  // Hono copies the routes at this moment; one added to `workspace` later would not be reached.
  app.route("/v1/workspaces/:workspace", workspace);
  published.site();

  // An empty roster marks a new company, so a file that already has living staff is left as it is.
  if (example && company.collections.of("staff").living().length === 0) fillExample(company);

  const sent = { mail: mail.outbox, sms: sms.outbox };
  const controls = new Controls(company, app, traffic, answers, sent, readings);
  const close = () => {
    readings.stop();
    store.close();
  };
  return { app, company, controls, close };
}

export type CompanyServer = ReturnType<typeof createServer>;

/**
 * Translates HTTP into calls of `Records`: the principal, the path, the body and the headers go
 * in, and what is thrown there becomes the reply.
 */
function recordRoutes(workspace: App, company: Company): void {
  const records = new Records(company);

  workspace.get("/records/:name", (c) => {
    const limit = countIn(c, "limit", LIST_DEFAULT_LIMIT);
    return written(c, records.list(c.get("principal"), c.req.param("name"), limit, c.req.query("cursor")));
  });
  workspace.post("/records/:name", async (c) => {
    const body = await readJson(c, RECORD_LIMIT);
    return written(
      c,
      records.create(c.get("principal"), c.req.param("name"), body, c.req.header("Idempotency-Key")),
    );
  });
  workspace.get("/records/:name/:id", (c) =>
    written(c, records.read(c.get("principal"), c.req.param("name"), c.req.param("id"))),
  );
  workspace.patch("/records/:name/:id", async (c) => {
    const { name, id } = c.req.param();
    const body = await readJson(c, RECORD_LIMIT);
    return written(c, records.patch(c.get("principal"), name, id, body, c.req.header("If-Match")));
  });
  workspace.delete("/records/:name/:id", (c) => {
    records.delete(c.get("principal"), c.req.param("name"), c.req.param("id"), c.req.header("If-Match"));
    return c.json({ ok: true });
  });
  if (!company.strict)
    workspace.post("/records/:name/:id/restore", (c) =>
      written(c, records.restore(c.get("principal"), c.req.param("name"), c.req.param("id"))),
    );

  workspace.get("/events", (c) => {
    const { staffId } = c.get("principal");
    const token = tokenOf(c) ?? "";
    const stream = company.feed.follow({
      lastEventId: c.req.header("Last-Event-ID"),
      // Looked up at each call, so that a change of rights in the roster counts for a stream that
      // is already open.
      reader: () => company.sessions.principal(staffId),
      // Ties the stream to its session: the session does not go idle while the stream is held, and
      // signing out closes it. The function that `hold` returns lets go again.
      onOpen: (close) => company.sessions.hold(token, close),
    });
    return c.body(stream, 200, { "Content-Type": "text/event-stream", "Cache-Control": "no-store" });
  });
}
