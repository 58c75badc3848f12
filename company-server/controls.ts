import { type CollectionName, DEFAULT_WORKSPACE, newId, normalizePhone, type WireRecord } from "../contracts";
import type { AiAnswer } from "./ai";
import type { Company } from "./company";
import { notFound } from "./errors";
import { type App, newApp } from "./http";
import type { Readings } from "./public/inquiry-readings";
import { keyOf } from "./records/kinds";
import { type Seed, seed, tellOf } from "./seed";
import type { SentMail } from "./sending/mail";
import type { SentSms } from "./sending/sms";
import type { Disturbance, LoggedRequest, Traffic } from "./traffic";

/**
 * Controls for tests: they set up what a test needs and look at what happened. Over HTTP each is a POST to
 * "/{name}" on the control port, with the list of its arguments as JSON; `tests/control.ts` is the client.
 */
export class Controls {
  constructor(
    private readonly company: Company,
    private readonly app: App,
    private readonly traffic: Traffic,
    private readonly answers: AiAnswer[],
    private readonly sent: { mail(): SentMail[]; sms(): SentSms[] },
    private readonly readings: Readings,
  ) {}

  /** Signs a person in without the account page. */
  openSession(staffId: string) {
    const principal = this.company.sessions.principal(staffId);
    if (!principal) throw notFound(`no such staff: ${staffId}`);
    const email = String(this.company.collections.of("staff").get(staffId)?.record.workEmail);
    return { token: this.company.sessions.open(staffId), staffId, email, perm: principal.perm };
  }

  /** As if the person had been idle for too long. */
  expireSession(token: string): void {
    this.company.sessions.end(token);
  }

  /** Puts records in the page's form into the store, past rights and references. Open pages hear of them. */
  seed<Name extends CollectionName>(name: Name, records: readonly Seed<Name>[], by?: string): void {
    seed(this.company, name, records, { by: by ?? null });
    tellOf(
      this.company,
      name,
      records.map(({ id }) => id),
    );
  }

  /** Puts records in the server's form into the store, past that form as well: another version may have left them so. */
  leave(name: CollectionName, records: readonly WireRecord[]): void {
    const collection = this.company.collections.of(name);
    this.company.store.write(() => {
      for (const record of records) collection.put(keyOf(collection.kind, record), record);
    });
  }

  /** Any request as another person, such as a colleague's change. The path begins behind the workspace. */
  async requestAs(
    staffId: string,
    method: string,
    path: string,
    body?: unknown,
    headers: Record<string, string> = {},
  ) {
    const { token } = this.openSession(staffId);
    const response = await this.app.request(`/v1/workspaces/${DEFAULT_WORKSPACE}${path}`, {
      method,
      headers: { "Content-Type": "application/json", ...headers, Authorization: `Bearer ${token}` },
      ...(body === undefined ? {} : { body: JSON.stringify(body) }),
    });
    this.company.sessions.end(token);
    const text = await response.text();
    return { status: response.status, body: text ? JSON.parse(text) : null };
  }

  /** Disturbs the next requests of a path. */
  disturb(disturbance: Disturbance): void {
    this.traffic.disturb(disturbance);
  }

  calm(): void {
    this.traffic.calm();
  }

  dropStreams(): void {
    this.company.feed.closeStreams();
  }

  /** Refuses every write with "backend/read-only" until it is called with false. */
  freeze(frozen: boolean): void {
    this.company.frozen = frozen;
  }

  /** The last requests, oldest first. Never their tokens. */
  requests(): LoggedRequest[] {
    return this.traffic.log;
  }

  clearRequests(): void {
    this.traffic.log = [];
  }

  /** Every mail and text message that was sent. */
  outbox(): { mail: SentMail[]; sms: SentSms[] } {
    return { mail: this.sent.mail(), sms: this.sent.sms() };
  }

  /** The other side answers the last mail that it got, or writes by itself. */
  answerMail(address: string, text: string): void {
    const last = this.sent.mail().findLast(({ to }) => to.toLowerCase() === address.toLowerCase());
    const brand = this.company.collections
      .of("crm")
      .living()
      .find(({ record }) => record.email === address)?.record;
    const contact = String(brand?.contact ?? "");
    this.company.spaces.inbox.put(newId(), {
      from: address,
      at: this.company.nowIso(),
      subject: last ? `Re: ${last.subject}` : "문의드립니다",
      snippet: text,
      name: contact || address,
      contact,
      brand: String(brand?.brand ?? ""),
      attachments: [],
    });
  }

  /** Somebody has pressed the link below an advertising mail. */
  optOutMail(address: string): void {
    this.company.spaces.mailOptOuts.put(address.toLowerCase(), this.company.nowIso());
  }

  /** A number wants no more text messages. */
  optOutSms(phone: string): void {
    this.company.spaces.smsOptOuts.put(normalizePhone(phone), this.company.nowIso());
  }

  /** Lets time pass for the server alone, as batches that go out over hours need it. */
  pass(minutes: number): void {
    this.company.pass(minutes);
  }

  /** The server's clock, by which pages go. */
  time(): number {
    return this.company.now();
  }

  /** Gives at once what the server finds out about new inquiries some time after they came in. */
  finishReadings(): void {
    this.readings.finish();
  }

  /** Gives the assistant something to say; with no answers it is out of reach again. */
  answerAi(answers: readonly AiAnswer[]): void {
    this.answers.splice(0, this.answers.length, ...answers);
  }
}

/** The controls as an application of their own. JSON alone is taken, so that no web page can reach them. */
export function controlApp(controls: Controls): App {
  const app = newApp();
  app.post("/:name", async (c) => {
    const name = c.req.param("name") as keyof Controls;
    const known = Object.getOwnPropertyNames(Object.getPrototypeOf(controls)).includes(name);
    if (!known || !c.req.header("Content-Type")?.startsWith("application/json"))
      return c.text("no such control", 404);
    const control = controls[name] as (...args: unknown[]) => unknown;
    return c.json({ result: (await control.apply(controls, await c.req.json())) ?? null });
  });
  app.onError((error, c) => c.json({ error: error.message }, 400));
  return app;
}
