import { createHash } from "node:crypto";
import { html, raw } from "hono/html";
import { z } from "zod";
import {
  canRead,
  canUpdate,
  isPM,
  kstDay,
  PAYEE_WORDS,
  type Principal,
  type WireRecord,
} from "../../contracts";
import { digitsOf } from "../../contracts/written-numbers";
import { readForm, readJson } from "../bodies";
import type { Company } from "../company";
import { checked, forbidden, notFound, textUpTo } from "../errors";
import { type App, originOf } from "../http";
import { changeByServer } from "../records/changes";
import type { Seal } from "../store/seal";
import { checkedForm, type Fields, fieldsOf } from "./forms";
import { showPage } from "./pages";

const LinkBody = z.strictObject({ campaignId: z.string().optional() });
const LINK_DAYS = 14;

const digits = (name: string, length: RegExp) =>
  textUpTo(60)
    .transform(digitsOf)
    .refine((text) => length.test(text), `${name}를 다시 확인해 주세요.`);
const Line = textUpTo(60).trim().min(1);
const payment = {
  bankName: Line,
  bank: digits("계좌번호", /^\d{8,16}$/),
  /** A box that is not ticked sends nothing. */
  proposalOk: z
    .literal("on")
    .optional()
    .transform((answer) => answer === "on"),
};

/** What a performer sends: people are paid with tax withheld, businesses against an invoice. */
const Submission = z.discriminatedUnion("payeeType", [
  z.object({ payeeType: z.literal("person"), rrn: digits("주민등록번호", /^\d{13}$/), ...payment }),
  z.object({
    payeeType: z.literal("business"),
    bizNum: digits("사업자등록번호", /^\d{10}$/),
    bizName: Line,
    ...payment,
  }),
]);

interface FullNumbers {
  rrn: string;
  bank: string;
}

/** The birth date and what follows it stay readable. */
const maskId = (rrn: string): string => rrn && `${rrn.slice(0, 8)}******`;
/** The first three digits and the last two stay readable. */
const maskAccount = (bank: string): string =>
  `${bank.slice(0, 3)}-${"*".repeat(bank.length - 5)}${bank.slice(-2)}`;

/** What performers are paid by: the link under which they enter it, and the full numbers for one contract. */
export function payoutRoutes(workspace: App, open: App, company: Company, seal: Seal): void {
  /** `by` is the staff id of who issued it. */
  const links = company.store.space<{ influencerId: string; until: number; by?: string; sentAt?: string }>(
    "payout-links",
  );
  const numbers = company.store.space<string>("payout-numbers");
  const influencers = company.collections.of("influencers");

  const find = (principal: Principal, id: string): WireRecord => {
    const record = influencers.getLiving(id)?.record;
    if (!record || !canRead(principal, "influencers", record)) throw notFound();
    return record;
  };

  const numbersOf = (person: WireRecord): FullNumbers => {
    const sealed = numbers.get(String(person.id));
    return sealed ? JSON.parse(seal.open(sealed)) : madeUp(person);
  };

  workspace.post("/influencers/:id/payout-link", async (c) => {
    checked(LinkBody, await readJson(c));
    const principal = c.get("principal");
    const person = find(principal, c.req.param("id"));
    if (!canUpdate(principal, "influencers", person, {}).allowed) throw forbidden("권한이 없습니다.");
    const key = crypto.randomUUID();
    const [influencerId, until] = [String(person.id), company.now() + LINK_DAYS * 86_400_000];
    company.store.write(() => {
      links.put(key, { influencerId, until, by: principal.staffId });
      // Whoever has the link can have the performer's money sent to an account of theirs.
      company.audit(principal, "payout-link", `influencers/${influencerId}`, "issued");
    });
    return c.json({ url: `${originOf(c)}/payout/${key}`, name: person.name, days: LINK_DAYS });
  });

  const invited = (key: string) => {
    const link = links.get(key);
    const person = link && influencers.getLiving(link.influencerId)?.record;
    if (!person || link.until < company.now()) throw notFound("기한이 지난 주소입니다.");
    return { link, person, name: String(person.name) };
  };

  open.get("/payout/:key", (c) => {
    const { link, person, name } = invited(c.req.param("key"));
    const hasArrived = !!link.sentAt && !c.env?.refused && c.req.query("again") === undefined;
    return showPage(c, "출연료 정보", hasArrived ? arrived(name, link.sentAt) : formOf(person, fieldsOf(c)));
  });

  open.post("/payout/:key", async (c) => {
    const key = c.req.param("key");
    const { link, person, name } = invited(key);
    const sent = checkedForm(Submission, Object.fromEntries(await readForm(c)));
    const id = String(person.id);
    const { bank, bankName, payeeType, proposalOk } = sent;
    const rrn = sent.payeeType === "person" ? `${sent.rrn.slice(0, 6)}-${sent.rrn.slice(6)}` : "";
    const business = sent.payeeType === "business" ? sent : { bizNum: "", bizName: "" };
    const sentAt = company.nowIso();
    const before = numbersOf(person);
    c.get("countForm")();
    const isOther = before.bank !== "" && (before.bank !== bank || person.bankName !== bankName);
    company.store.write(() => {
      if (isOther)
        company.audit({ staffId: link.by ?? "" }, "payout-account", `influencers/${id}`, "replaced");
      links.put(key, { ...link, sentAt });
      numbers.put(id, seal.close(JSON.stringify({ rrn, bank } satisfies FullNumbers)));
      changeByServer(company, "influencers", id, {
        payeeType,
        proposalOk,
        bankName,
        rrnMask: maskId(rrn),
        bankMask: maskAccount(bank),
        bizNum: business.bizNum,
        bizName: business.bizName,
        payoutAt: sentAt,
        // The contract of an earlier submission names the numbers of then.
        contractUrl: "",
      });
    });
    return showPage(c, "출연료 정보", arrived(name, sentAt));
  });

  workspace.post("/influencers/:id/payout-reveal", (c) => {
    const principal = c.get("principal");
    const person = find(principal, c.req.param("id"));
    if (!isPM(principal)) {
      company.audit(principal, "payout-reveal", `influencers/${person.id}`, "rule");
      throw forbidden("출연료 정보는 PM만 볼 수 있습니다.");
    }
    company.audit(principal, "payout-reveal", `influencers/${person.id}`, "shown");
    const { rrn, bank } = numbersOf(person);
    return c.json({ id: person.id, name: person.name, rrn, bank, bankName: person.bankName });
  });
}

/** Performers of the example company never sent a form: digits of their own stand in place of the hidden ones. */
function madeUp({ id, rrnMask, bankMask }: WireRecord): FullNumbers {
  const own = createHash("sha256")
    .update(String(id))
    .digest()
    .map((byte) => byte % 10);
  const full = (mask: unknown) =>
    String(mask ?? "").replace(/\*/g, (_, at: number) => String(own[at % own.length]));
  return { rrn: full(rrnMask), bank: full(bankMask) };
}

const arrived = (name: string, sentAt = "") =>
  html`<h1>잘 받았습니다</h1>
    <p class="lead">${name} 님, 담당자가 계약서를 준비해 연락드리겠습니다.</p>
    <p>${kstDay(sentAt)}에 보내 주신 정보입니다. 잘못 적은 곳이 있으면 다시 보내 주세요. 새로 보내신 것으로 바뀝니다.</p>
    <div class="foot"><a class="btn" href="?again">다시 적기</a></div>`;

/**
 * Both kinds stand in the page: whoever changes their mind keeps what is typed. Somebody who only corrects a number takes
 * back no consent by it.
 */
const formOf = ({ name, proposalOk }: WireRecord, { field, typed, isTicked }: Fields) => {
  const kind = (value: keyof typeof PAYEE_WORDS) =>
    html`<input type="radio" class="pick" name="payeeType" value="${value}" id="${value}"${typed("payeeType", "person") === value ? raw(" checked") : ""}>
      <label class="btn" for="${value}">${PAYEE_WORDS[value]}</label>`;
  return html`<h1>출연료 정보</h1>
    <p class="lead">${name} 님이 계좌와 세금 정보를 적는 곳입니다. 예시 서버이니 실제 번호는 적지 마세요.</p>
    <form method="post">
      ${kind("person")} ${kind("business")}
      <div class="of-person">${field("주민등록번호", "rrn", { placeholder: "000000-0000000", inputmode: "numeric", required: false })}</div>
      <div class="of-business">${field("상호", "bizName", { required: false })}
        ${field("사업자등록번호", "bizNum", { placeholder: "000-00-00000", inputmode: "numeric", required: false })}</div>
      ${field("은행", "bankName")} ${field("계좌번호", "bank", { inputmode: "numeric" })}
      <label class="check"><input type="checkbox" name="proposalOk"${isTicked("proposalOk", proposalOk === true) ? raw(" checked") : ""}> 앞으로도 광고 제안을 받겠습니다</label>
      <div class="foot"><button class="btn main">보내기</button></div>
    </form>`;
};
