import { holdsDrafts } from "../../../core/drafts";
import { find, S } from "../../../core/store";
import { mailTab } from "../../../domain/sending/mail-tabs";
import type { Recipient } from "../../../domain/sending/recipients";
import { brandsByAddress } from "../conversations";
import { plain } from "../sent";

/** Advertisers chosen for the mail to many, in the order chosen. */
export const chosenBrands = () => (S.mailTo ?? []).flatMap((id) => find("crm", id) ?? []);

export const countPeople = (): number => chosenBrands().length + (S.mailDirect?.length ?? 0);

/** Everybody on the list. An address that an advertiser has by now is that advertiser. */
export function everybody(): Recipient[] {
  const brands = chosenBrands();
  const direct = S.mailDirect ?? [];
  if (!direct.length) return brands;
  const known = brandsByAddress();
  const typed = direct.map(
    ({ email, label }): Recipient => known.get(plain(email)) ?? { brand: label || email, email },
  );
  return [...new Set([...brands, ...typed])];
}

/** They have their mail, and leave the list, whichever tab is on show by now. */
export function letGoOf(people: readonly Recipient[]): void {
  const isHere = mailTab() === "bulk";
  const [to, direct] = isHere
    ? (["mailTo", "mailDirect"] as const)
    : (["mailBulkTo", "mailBulkDirect"] as const);
  const ids = new Set(people.map(({ id }) => id));
  const addresses = new Set(people.map(({ email }) => plain(email)));
  S[to] = S[to]?.filter((id) => !ids.has(id));
  S[direct] = S[direct]?.filter(({ email }) => !addresses.has(plain(email)));
}

const countListed = (): number =>
  mailTab() === "bulk" ? countPeople() : (S.mailBulkTo?.length ?? 0) + (S.mailBulkDirect?.length ?? 0);

/** Nobody is left to send to, whichever tab is on show. */
export const isListEmpty = (): boolean => !countListed();

// A single one is soon chosen again.
holdsDrafts(() => countListed() > 1);
