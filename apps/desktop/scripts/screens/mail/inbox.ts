import type { MailboxItem } from "../../../backend/commands-sending";
import { S } from "../../core/store";
import { newestOf } from "../../domain/papers";
import { addressOwners } from "../../domain/sending/owners";
import { plain, type Recipient } from "../../domain/sending/recipients";
// Declares the mailbox.
import "./state";

function sortLetters({ nameBehind }: ReturnType<typeof addressOwners>, items: readonly MailboxItem[]) {
  const letters = new Map<string, MailboxItem[]>();
  for (const item of items) {
    const address = plain(item.from);
    const known = letters.get(address);
    if (known) known.push(item);
    else letters.set(address, [item]);
  }
  /** Addresses that are on no card, by the name of the advertiser for whom somebody writes from there. */
  const others = new Map<string, string[]>();
  for (const address of letters.keys()) {
    const name = nameBehind(address);
    if (name) others.set(name, [...(others.get(name) ?? []), address]);
  }
  /** Where an advertiser's people write from. */
  const addressesOf = ({ brand, email }: Recipient): readonly string[] => {
    const [own, more] = [plain(email), others.get(brand) ?? []];
    return own && !more.includes(own) ? [own, ...more] : more;
  };
  return {
    addressesOf,
    /** Everything that went to and fro between an advertiser and the company's mailbox. */
    of: (who: Recipient): readonly MailboxItem[] =>
      addressesOf(who).flatMap((address) => letters.get(address) ?? []),
  };
}

export type Inbox = ReturnType<typeof sortLetters>;

let known: { made: Inbox; from: readonly unknown[] } | undefined;

/** The letters of the mailbox by whose they are. It is the same until one comes, or somebody has another address. */
export function inboxNow(): Inbox {
  const [owners, items] = [addressOwners(), S.mailInbox];
  if (!known || known.from[0] !== owners || known.from[1] !== items)
    known = { made: sortLetters(owners, items ?? []), from: [owners, items] };
  return known.made;
}

/** Where a letter tells no name, its address stands there. */
export const writerOf = ({ contact, name, from }: MailboxItem): string =>
  contact || (plain(name) === plain(from) ? "" : name) || "";

/** The last letter that came from somebody, whichever of their people wrote it. */
export const lastLetter = (who: Recipient, inbox = inboxNow()): MailboxItem | undefined =>
  newestOf(inbox.of(who).filter(({ out }) => !out));
