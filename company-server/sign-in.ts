/*
 * Signs staff in by a redirect flow with a proof key. The application starts with a challenge, the
 * browser chooses an account at `/accounts` and is sent back with a code, and the exchange turns
 * code and verifier into a session token. The steps are tied together by `state`, the key of an
 * entry in `pending`; an entry lasts ten minutes and is good for one exchange. From then on
 * `company.sessions` answers who the caller is.
 */
import { createHash, randomBytes } from "node:crypto";
import { html } from "hono/html";
import { z } from "zod";
import { LOOPBACK_PORTS, type WireRecord } from "../contracts";
import { readForm, readJson, SHORT_LIMIT } from "./bodies";
import type { Company } from "./company";
import { checked, forbidden, invalid } from "./errors";
import { type App, originOf, tokenOf } from "./http";
import { type Part, showPage } from "./public/pages";
import { changeByServer } from "./records/changes";

/** The addresses to which a sign-in may return, compared exactly. */
const REDIRECTS = LOOPBACK_PORTS.map((port) => `http://127.0.0.1:${port}/oidc/callback`);
const LASTS = 10 * 60_000;
/** Far more than a company begins within that time. Beyond it the oldest make room. */
const PENDING_MAX = 100_000;

interface Pending {
  redirectUri: string;
  challenge: string;
  startedAt: number;
  /** Set once a person has chosen an account. */
  chosen?: { code: string; email: string };
}

const StartBody = z.strictObject({ redirectUri: z.string(), challenge: z.string().regex(/^[\w-]{43}$/) });
const ExchangeBody = z.strictObject({
  state: z.string(),
  code: z.string(),
  verifier: z.string(),
  redirectUri: z.string(),
});

const secret = (): string => randomBytes(24).toString("base64url");
const addressIn = (value: unknown): string => (typeof value === "string" ? value.trim().toLowerCase() : "");

const accountOf = ({ workEmail, googleEmail }: WireRecord): string =>
  addressIn(workEmail) || addressIn(googleEmail);

/** The one person whom an address belongs to. One that several have opens nothing: it could be any of them. */
function ownerOf(staff: readonly WireRecord[], email: string): WireRecord {
  // Staff without an address come out as the empty string here, so an empty `email` has to be
  // ruled out or it would match them. Somebody whose two addresses are the same counts once.
  const owners = staff.filter(({ workEmail, googleEmail }) =>
    [workEmail, googleEmail].some((own) => email !== "" && addressIn(own) === email),
  );
  const [owner] = owners;
  if (!owner) throw forbidden("직원 명부에 없는 계정입니다. PM에게 이메일 등록을 요청해 주세요.");
  if (owners.length > 1)
    throw forbidden("여러 직원에게 등록된 계정입니다. PM에게 이메일을 고쳐 달라고 요청해 주세요.");
  return owner;
}

/**
 * Sign-in with an account of the company. The account page stands in for the identity provider: it lists the
 * staff, and choosing one leads back to the application as the provider would.
 */
export function signInRoutes(app: App, company: Company): void {
  // Lives in memory, so a restart ends sign-ins under way. A map keeps the order of insertion, so
  // the oldest come first.
  const pending = new Map<string, Pending>();
  const staff = () =>
    company.collections
      .of("staff")
      .living()
      .map(({ record }) => record);

  // Unknown, expired and malformed states get the same answer.
  const find = (state: unknown): Pending => {
    const found = typeof state === "string" ? pending.get(state) : undefined;
    if (!found || company.now() - found.startedAt > LASTS)
      throw invalid("로그인 시간이 지났습니다. 앱에서 다시 시작해 주세요.");
    return found;
  };

  app.post("/v1/auth/google/start", async (c) => {
    const { redirectUri, challenge } = checked(StartBody, await readJson(c, SHORT_LIMIT));
    if (!REDIRECTS.includes(redirectUri)) throw invalid("redirectUri: 허용된 주소가 아닙니다.");
    // One pass drops what has expired and, while the map is full, the oldest: with 100,000 fresh
    // entries one goes, the size is 99,999 and the rest stay.
    for (const [state, { startedAt }] of pending)
      if (company.now() - startedAt > LASTS || pending.size >= PENDING_MAX) pending.delete(state);
    const state = secret();
    pending.set(state, { redirectUri, challenge, startedAt: company.now() });
    return c.json({ authUrl: `${originOf(c)}/accounts?state=${state}`, state });
  });

  app.get("/accounts", (c) => {
    const state = c.req.query("state") ?? "";
    find(state);
    return showPage(c, "계정 선택", accountsBody(state, staff()));
  });

  app.post("/accounts", async (c) => {
    const form = await readForm(c, { limit: SHORT_LIMIT });
    const [state, email] = [form.get("state"), form.get("email")];
    const found = find(state);
    const back = new URL(found.redirectUri);
    back.searchParams.set("state", String(state));
    // The cancel button sends no `email`. An empty one passes here and is refused at the exchange.
    if (typeof email === "string") {
      // Choosing again replaces the code, so the earlier one no longer works.
      found.chosen = { code: secret(), email: addressIn(email) };
      back.searchParams.set("code", found.chosen.code);
    } else back.searchParams.set("error", "access_denied");
    return c.redirect(back.href, 303);
  });

  app.post("/v1/auth/google/exchange", async (c) => {
    const { state, code, verifier, redirectUri } = checked(ExchangeBody, await readJson(c, SHORT_LIMIT));
    const { chosen, challenge, redirectUri: started } = find(state);
    // Removed before the checks, so a wrong code or verifier costs the whole sign-in and cannot be
    // tried again.
    pending.delete(state);
    const proof = createHash("sha256").update(verifier).digest("base64url");
    if (!chosen || chosen.code !== code || proof !== challenge || started !== redirectUri)
      throw invalid("로그인 확인에 실패했습니다. 다시 시도해 주세요.");

    const person = ownerOf(staff(), chosen.email);
    const staffId = String(person.id);
    // Someone found by work address alone gets it noted as `googleEmail` too, and is still found
    // by it if the work address changes later.
    if (!person.googleEmail) changeByServer(company, "staff", staffId, { googleEmail: chosen.email });
    const token = company.sessions.open(staffId);
    return c.json({ token, staffId, email: chosen.email, perm: person.perm });
  });

  app.delete("/v1/auth/session", (c) => {
    const token = tokenOf(c);
    // Throws without a valid session, so the empty string below is never used.
    company.sessions.require(token);
    company.sessions.end(token ?? "");
    return c.json({ ok: true });
  });

  // Answers without a session too, and then names nobody. With one, asking counts as use.
  app.get("/v1/health", (c) => {
    const principal = company.sessions.find(tokenOf(c));
    if (!principal) return c.json({ ok: true });
    const { staffId, perm } = principal;
    const email = company.collections.of("staff").get(staffId)?.record.workEmail;
    return c.json({ ok: true, principal: { staffId, email, role: perm } });
  });

  app.get("/v1/identity/me", (c) => {
    const { staffId } = company.sessions.require(tokenOf(c));
    return c.json({ staffId });
  });
}

const LEVELS: Record<string, string> = { pm: "PM", lead: "리드", member: "멤버" };

function accountsBody(state: string, staff: readonly WireRecord[]): Part {
  // Without an address there is no account to choose.
  const accounts = staff.filter((person) => accountOf(person));
  const teams = [...new Set(accounts.map(({ dept }) => String(dept)))];
  const entry = (person: WireRecord) => {
    // The value goes into a style attribute, so anything but a hex colour gives way to grey.
    const color = /^#[0-9a-f]{3,8}$/i.test(String(person.color)) ? String(person.color) : "#686b73";
    return html`<button class="person" name="email" value="${accountOf(person)}">
      <span class="face" style="background:${color}" aria-hidden="true">${String(person.name).slice(0, 1)}</span>
      <span class="who"><b>${String(person.name)}</b> ${String(person.role)}<small>${accountOf(person)}</small></span>
      <span class="level">${LEVELS[String(person.perm)] ?? ""}</span>
    </button>`;
  };
  // Each person is a submit button that carries the address. The cancel button has no name, so it
  // sends the state alone.
  return html`<h1>계정 선택</h1>
    <p class="lead">예시 회사의 직원으로 로그인합니다. 비밀번호는 없습니다.</p>
    <form method="post" action="/accounts">
      <input type="hidden" name="state" value="${state}">
      ${teams.map((team) => html`<h2>${team}</h2>${accounts.filter(({ dept }) => dept === team).map(entry)}`)}
      <div class="foot">
        <button class="btn">취소</button>
        <button class="btn" name="email" value="guest@elsewhere.example">명부에 없는 계정으로 계속</button>
      </div>
    </form>`;
}
