import { MAIL_SUBJECT_MAX } from "../../../../../../contracts";
import { calledName, fillNameless } from "../../../../../../contracts/called";
import { clock } from "../../../base/dates";
import { esc, html, joined, type Markup, safeHref } from "../../../base/html";
import { BRAND } from "../../../domain/company";
import { lineupBlock } from "../../../domain/sending/lineup";
import { mailLinks, salesPlan, stdLinksBlock } from "../../../domain/sending/links";
import { type Filling, programsBlock } from "../../../domain/sending/offer-text";
import { hasReplied, type Recipient } from "../../../domain/sending/recipients";
import { mailSignature, signatureRows } from "../../../domain/sending/sender";
import { lineupBlockHTML } from "./lineup";
import { INK, link, note, SOFT, style } from "./parts";
import { programsBlockHTML } from "./programs";

/** The list under "함께 보실 자료". */
function stdLinksBlockHTML({ sent = false }: Filling = {}): Markup | string {
  const links = mailLinks().flatMap(({ title, url }) => {
    const href = safeHref(url);
    return href
      ? html`<div ${style(`font-size:14px;line-height:2;color:${SOFT}`)}>→&nbsp;${link(href, title)}</div>`
      : [];
  });
  if (links.length) return html`${links}`;
  return sent ? "" : note("준비된 자료 링크가 없습니다.");
}

/** The company's official signature, whoever sends the mail. */
export function mailSignatureHTML(): Markup {
  const { ceoName, ceoEnName, companyEn, ceoTitle } = BRAND;
  const address = (page: string) => link(`https://${page}`, page, `color:${INK}`);
  const rows = signatureRows().map(
    ([label, lines]) =>
      html`<tr><td valign="top" ${style(`padding:3px 14px 3px 0;font-size:11px;line-height:1.7;letter-spacing:.08em;color:${SOFT}`)}>${label}</td><td ${style(`padding:3px 0;font-size:13px;line-height:1.5;color:${INK}`)}>${joined(label === "WEBSITE" ? lines.map(address) : lines, html`<br>`)}</td></tr>`,
  );
  return html`<div ${style(`font-size:16px;color:${INK}`)}><b>${ceoName}</b> <span style="font-size:13px;color:${SOFT}">${ceoEnName}</span></div>
<div ${style(`margin:2px 0 10px;font-size:13px;color:${INK}`)}>${[companyEn, ceoTitle].filter(Boolean).join(" | ")}</div>
<table role="presentation" cellpadding="0" cellspacing="0" border="0">${rows}</table>`;
}

interface MailFilling extends Filling {
  /** For a design: large blocks come as markup. */
  html?: boolean;
}

const thisMonth = (): string => {
  const now = new Date(clock());
  return `${now.getFullYear()}년 ${now.getMonth() + 1}월`;
};

/** Who greets in a design is who signs it. A company that has named nobody greets all the same. */
const signer = (): string => BRAND.ceoName && ` ${BRAND.ceoName}`;

/**
 * A text with everything that one recipient is told. `sent` is for what leaves: hints for those who write it stay
 * behind. Placeholders are filled one after the other, in words just filled in as well.
 */
export function mailFill(text: unknown, recipient?: Partial<Recipient>, options: MailFilling = {}): string {
  const plan = salesPlan();
  const both = (plain: () => string, designed: () => unknown) => (options.html ? designed : plain);
  const brand = recipient?.brand ?? "";
  const values: [name: string, value: () => unknown][] = [
    [
      "brand",
      both(
        () => brand,
        () => esc(brand),
      ),
    ],
    ["sender", both(signer, () => esc(signer()))],
    ["month", thisMonth],
    [
      "programs",
      both(
        () => programsBlock(recipient, options),
        () => programsBlockHTML(recipient, options),
      ),
    ],
    [
      "lineup",
      both(
        () => lineupBlock(recipient, { showAmounts: hasReplied(recipient) }),
        () => lineupBlockHTML(recipient, options),
      ),
    ],
    [
      "links",
      both(
        () => stdLinksBlock(options),
        () => stdLinksBlockHTML(options),
      ),
    ],
    ["sales_plan_title", () => `VANTU 조회수 이후 판매 플랜${plan.mark}`],
    ["sales_plan_url", () => plan.url],
    ["sales_plan_label", () => plan.label],
    ["signature", both(mailSignature, mailSignatureHTML)],
  ];
  const isNameless = !!recipient && !calledName(brand);
  let filled = isNameless ? fillNameless(String(text ?? ""), ["brand"]) : String(text ?? "");
  for (const [name, value] of values) {
    const placeholder = `{{${name}}}`;
    // Each block is some work, and most texts hold few of them.
    if (filled.includes(placeholder)) filled = filled.replaceAll(placeholder, () => String(value()));
  }
  return filled;
}

/**
 * A subject has one line: a name from a public form may bring more, and the server would refuse everybody's mail with
 * it.
 */
export const mailSubject = (template: string, recipient?: Partial<Recipient>): string =>
  mailFill(template, recipient, { sent: true })
    .replace(/\s*[\r\n]\s*/g, " ")
    .trim()
    .slice(0, MAIL_SUBJECT_MAX);
