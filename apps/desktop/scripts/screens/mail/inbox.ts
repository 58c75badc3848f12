import type { Brand, Inquiry } from "../../../../../contracts";
import type { MailboxItem } from "../../../backend/commands-sending";
import { lastingEach } from "../../base/lasting-each";
import { hooks } from "../../core/hooks";
import { DB, S } from "../../core/store";
import { registeredFor } from "../../domain/inquiries";
import { plain } from "../../domain/sending/recipients";
import { byTime, sentMails } from "./sent";
// Declares the mailbox.
import "./state";

type Known = Pick<Brand, "id" | "brand" | "email">;

const advertisers = lastingEach(
  ({ id, brand, email }: Brand): Known => ({ id, brand, email }),
  (made, { brand, email }) => made.brand === brand && made.email === email,
);

const askers = lastingEach(
  (one: Inquiry) => ({ email: one.email, at: one.at, crmId: registeredFor(one) }),
  (made, one) => made.email === one.email && made.at === one.at && made.crmId === registeredFor(one),
);

/** The first one counts. */
function idsBy(brands: readonly Known[], keyOf: (one: Known) => string): ReadonlyMap<string, string> {
  const ids = new Map<string, string>();
  for (const one of brands) {
    const key = keyOf(one);
    if (key && !ids.has(key)) ids.set(key, one.id);
  }
  return ids;
}

/**
 * Whose the letters in the mailbox are. Contact persons change: an address that no advertiser has on their card belongs
 * to the one under whose name our own mails went there, or for whom somebody has asked from it.
 */
function sortLetters(
  brands: readonly Known[],
  sent: ReturnType<typeof sentMails>,
  asked: ReturnType<typeof askers>,
  items: readonly MailboxItem[],
) {
  const byAddress = idsBy(brands, ({ email }) => plain(email));
  const byName = idsBy(brands, ({ brand }) => brand);
  const nameOf = new Map(brands.map(({ id, brand }) => [id, brand]));
  const askedFor = new Map(
    asked.toSorted(byTime).map(({ email, crmId }) => [plain(email), nameOf.get(crmId ?? "")]),
  );
  const formerOf = (address: string): string | undefined =>
    address && !byAddress.has(address)
      ? (sent.namesAt(address).find((name) => byName.has(name)) ?? askedFor.get(address))
      : undefined;

  const letters = new Map<string, MailboxItem[]>();
  for (const item of items) {
    const address = plain(item.from);
    const known = letters.get(address);
    if (known) known.push(item);
    else letters.set(address, [item]);
  }
  const former = new Map<string, MailboxItem[]>();
  for (const [address, own] of letters) {
    const name = formerOf(address);
    if (name) former.set(name, [...(former.get(name) ?? []), ...own]);
  }
  return {
    /** Everything that went to and fro between an advertiser and the company's mailbox. */
    of({ brand, email }: Pick<Brand, "brand" | "email">): readonly MailboxItem[] {
      const address = plain(email);
      const own = (address && letters.get(address)) || [];
      const before = former.get(brand);
      return before ? [...own, ...before] : own;
    },
    /** The advertiser who has an address, or had it. */
    ownerOf(address: string): string | undefined {
      const key = plain(address);
      return byAddress.get(key) ?? byName.get(formerOf(key) ?? "");
    },
  };
}

export type Inbox = ReturnType<typeof sortLetters>;

let known: { made: Inbox; from: readonly unknown[] } | undefined;

/** The same as long as no letter comes, no mail goes, and no advertiser has another name or address. */
export function inboxNow(): Inbox {
  const [brands, sent, asked] = [advertisers(DB.crm), sentMails(), askers(DB.inquiries)];
  const from = [brands, sent, asked, S.mailInbox];
  if (!known || from.some((one, at) => one !== known?.from[at]))
    known = { made: sortLetters(brands, sent, asked, S.mailInbox ?? []), from };
  return known.made;
}
hooks.ownerOfAddress = (address) => inboxNow().ownerOf(address);
