import type { MailTemplate } from "../../../../../contracts";
import { bySigns } from "../../base/dates";
import { DB, S } from "../../core/store";
import { hasReplied, type Recipient } from "./recipients";

/** After so many days somebody looks whether a mail was answered. */
export const FOLLOW_UP_DAYS = 7;

/** What the subject and the text of a template may hold, and what stands there in the mail. */
export const MAIL_VARS: readonly { key: string; label: string; about: string }[] = [
  { key: "{{brand}}", label: "브랜드명", about: "받는 회사 이름" },
  { key: "{{programs}}", label: "제안 프로그램", about: "고른 상품·제안서가 표로" },
  { key: "{{lineup}}", label: "인플루언서", about: "고른 라인업이 표로" },
  { key: "{{links}}", label: "자료 링크", about: "회사소개서·제안서 등" },
  { key: "{{month}}", label: "기준월", about: "2026년 8월" },
  { key: "{{signature}}", label: "서명", about: "보내는 사람 정보" },
];

const STANDARD = ["t-cold", "t-warm", "t-followup", "t-processA-inf"];

/** The standard texts, then those of the company's own. The server's order would follow the last change. */
export function templatesInOrder(templates: readonly MailTemplate[] = DB.templates): MailTemplate[] {
  const place = ({ id }: MailTemplate): number => STANDARD.indexOf(id) + 1 || STANDARD.length + 1;
  return templates.toSorted((a, b) => place(a) - place(b) || bySigns(a.id, b.id));
}

/** The standard texts for strangers and for those who have answered. The second id is that of older companies. */
const COLD = ["t-cold", "t1"];
const WARM = ["t-warm", "t2"];

/** One stranger among the recipients, and all get the text for strangers. */
export function recommendedMailTemplate(
  recipients: readonly Partial<Recipient>[],
  templates: readonly MailTemplate[] = DB.templates,
): MailTemplate | undefined {
  const ids = !recipients.length ? COLD.slice(0, 1) : recipients.every(hasReplied) ? WARM : COLD;
  const standard = ids.map((id) => templates.find((template) => template.id === id));
  return standard.find((template) => !!template) ?? templatesInOrder(templates)[0];
}

export const templateShowsPrices = (template: MailTemplate | null | undefined): boolean =>
  !!template && (template.prices || WARM.includes(template.id));

/** The documents of the mail being written show prices when its template does, unless somebody has chosen otherwise. */
export function applyTemplatePriceMode(template: MailTemplate | null | undefined): void {
  S.prodPrice = S.mailPrices ?? templateShowsPrices(template);
}
