import { find, S } from "../../apps/desktop/scripts/core/store";
import { deckHTML } from "../../apps/desktop/scripts/pieces/documents/introduction";
import { loadMailHTML } from "../../apps/desktop/scripts/pieces/documents/mail/designs";
import { mailFill, mailSubject } from "../../apps/desktop/scripts/pieces/documents/mail/fill";
import { MAIL_ASSETS } from "../../apps/desktop/scripts/pieces/documents/mail/papers";
import { standalone } from "../../apps/desktop/scripts/pieces/documents/print";
import { introHTML } from "../../apps/desktop/scripts/pieces/documents/retired/intro";
import { scriptDocHTML, scriptPrintHTML } from "../../apps/desktop/scripts/pieces/documents/script";
import { makeBoard, putOnline } from "../../apps/desktop/scripts/screens/campaigns/share/rows";
import { contractPaper } from "../../apps/desktop/scripts/screens/contracts/document/paper";

/** Prepares a mail, as its screen does. */
export const write = (mail: Partial<typeof S>): void => void Object.assign(S, mail);

/** An advertiser, or an address that nobody has named. */
const recipientOf = (id: string) => find("crm", id) ?? { brand: id, email: id };

/** A mail to somebody as it leaves. */
export async function mail(template: string, recipient: string) {
  const brand = recipientOf(recipient);
  const { subject, body } = find("templates", template) ?? { subject: "", body: "" };
  return {
    to: brand.email,
    subject: mailSubject(subject, brand),
    text: mailFill(body, brand, { sent: true }),
    html: mailFill(await loadMailHTML(template), brand, { html: true, sent: true }),
  };
}

/** A document as it is made for one recipient. */
export function paper(kind: keyof typeof MAIL_ASSETS, recipient: string): string {
  S.mailFor = recipientOf(recipient);
  const page = MAIL_ASSETS[kind].build();
  S.mailFor = undefined;
  return page;
}

/** Documents that belong to an advertiser's records. */
export function papersOf(ids: { script: string; contract: string }): Record<string, string> {
  const script = find("scripts", ids.script);
  const contract = find("contracts", ids.contract);
  if (!script || !contract) throw new Error("no script or contract");
  return {
    대본: scriptPrintHTML(script),
    "이름 없는 대본": scriptDocHTML({ script: "대사" }),
    계약서: standalone("계약서", contractPaper(contract, { fixed: true })),
    회사소개서: deckHTML(),
    "옛 소개서": introHTML(true),
  };
}

/** The rows of an advertiser's board, with their documents online. */
export async function board(crmId: string, rounds: readonly string[]): Promise<object[]> {
  const brand = find("crm", crmId);
  if (!brand) throw new Error(`no advertiser ${crmId}`);
  const { rows } = await putOnline(
    makeBoard(
      brand,
      rounds.flatMap((id) => find("campaigns", id) ?? []),
    ),
  );
  return rows;
}
