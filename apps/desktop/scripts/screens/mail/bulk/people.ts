import { holdsDrafts } from "../../../core/drafts";
import { find, S } from "../../../core/store";
import { mailTab } from "../../../domain/sending/mail-tabs";
import { addressOwners } from "../../../domain/sending/owners";
import { plain, type Recipient } from "../../../domain/sending/recipients";

/** Where the list of the mail to many stands: the conversations may be on show, whose people are no recipients. */
const list = () =>
  mailTab() === "bulk" ? (["mailTo", "mailDirect"] as const) : (["mailBulkTo", "mailBulkDirect"] as const);
const idsNow = (): readonly string[] => S[list()[0]] ?? [];
const directNow = () => S[list()[1]] ?? [];

/** Whether they stand on the list as an address alone, whoever has it by now. */
export const isTyped = ({ id, email }: Recipient): boolean =>
  !(id && idsNow().includes(id)) && directNow().some((entry) => plain(entry.email) === plain(email));

/** Advertisers chosen for the mail to many, in the order chosen. */
export const chosenBrands = () => idsNow().flatMap((id) => find("crm", id) ?? []);

export const countPeople = (): number => chosenBrands().length + directNow().length;

/** Everybody on the list. An address that an advertiser has by now is that advertiser. */
export function everybody(): Recipient[] {
  const brands = chosenBrands();
  const direct = directNow();
  if (!direct.length) return brands;
  const { brandAt } = addressOwners();
  const typed = direct.map(
    ({ email, label }): Recipient => brandAt(email) ?? { brand: label || email, email },
  );
  return [...new Set([...brands, ...typed])];
}

/** They have their mail, and leave the list. */
export function takeOffList(people: readonly Recipient[]): void {
  const [to, direct] = list();
  const ids = new Set(people.map(({ id }) => id));
  const addresses = new Set(people.map(({ email }) => plain(email)));
  S[to] = S[to]?.filter((id) => !ids.has(id));
  S[direct] = S[direct]?.filter(({ email }) => !addresses.has(plain(email)));
}

// A single one is soon chosen again.
holdsDrafts("메일", () => countPeople() > 1);
