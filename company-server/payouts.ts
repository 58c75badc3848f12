import { createHash } from "node:crypto";
import { html } from "hono/html";
import { z } from "zod";
import { canRead, canUpdate, isPM, type Principal, type WireRecord } from "../contracts";
import type { Company } from "./company";
import { checked, forbidden, notFound } from "./errors";
import { type App, originOf, readJson } from "./http";
import { isDeleted } from "./kinds";
import { showPage } from "./pages";

const LinkBody = z.strictObject({ campaignId: z.string().optional() });
const LINK_DAYS = 14;

/** What performers are paid by: the link under which they enter it, and the full numbers for one contract. */
export function payoutRoutes(workspace: App, open: App, company: Company): void {
  const links = company.store.space<{ influencerId: string; until: number }>("payout-links");

  const find = (principal: Principal, id: string): WireRecord => {
    const record = company.collections.of("influencers").get(id)?.record;
    if (!record || isDeleted(record) || !canRead(principal, "influencers", record)) throw notFound();
    return record;
  };

  workspace.post("/influencers/:id/payout-link", async (c) => {
    checked(LinkBody, await readJson(c));
    const person = find(c.get("principal"), c.req.param("id"));
    if (!canUpdate(c.get("principal"), "influencers", person, {}).allowed)
      throw forbidden("권한이 없습니다.");
    const key = crypto.randomUUID();
    links.put(key, { influencerId: String(person.id), until: company.now() + LINK_DAYS * 86_400_000 });
    return c.json({ url: `${originOf(c)}/payout/${key}`, name: person.name, days: LINK_DAYS });
  });

  open.get("/payout/:key", (c) => {
    const link = links.get(c.req.param("key"));
    if (!link || link.until < company.now()) throw notFound("기한이 지난 주소입니다.");
    const name = String(company.collections.of("influencers").get(link.influencerId)?.record.name ?? "");
    const body = html`<h1>출연료 정보</h1>
      <p class="lead">${name} 님이 계좌와 세금 정보를 적는 곳입니다. 예시 서버라 아무것도 받지 않습니다.</p>`;
    return showPage(c, "출연료 정보", body);
  });

  workspace.post("/influencers/:id/payout-reveal", (c) => {
    const principal = c.get("principal");
    const person = find(principal, c.req.param("id"));
    if (!isPM(principal)) {
      company.audit(principal, "payout-reveal", `influencers/${person.id}`, "rule");
      throw forbidden("출연료 정보는 PM만 볼 수 있습니다.");
    }
    company.audit(principal, "payout-reveal", `influencers/${person.id}`, "shown");
    const full = (mask: unknown) => unmask(String(mask ?? ""), String(person.id));
    return c.json({
      id: person.id,
      name: person.name,
      rrn: full(person.rrnMask),
      bank: full(person.bankMask),
      bankName: person.bankName,
    });
  });
}

/** Made-up digits in place of the hidden ones, always the same for one person: there are no real ones to keep. */
function unmask(mask: string, id: string): string {
  const digits = createHash("sha256")
    .update(id)
    .digest()
    .map((byte) => byte % 10);
  return mask.replace(/\*/g, (_, at: number) => String(digits[at % digits.length]));
}
