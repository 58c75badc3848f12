import type { Mail } from "../../../../../contracts";
import { bySigns, newerFirst } from "../../base/dates";
import { FirstFew } from "../../base/first-few";
import { DB } from "../../core/store";
import { neverLeft } from "./never-left";
import { mailIsFor, plain, type Recipient } from "./recipients";

export const byTime = (a: { at: string }, b: { at: string }): number => bySigns(a.at, b.at);

/** The later of two, and the second one at the same moment. */
export const later = <One extends { at: string }>(a: One | undefined, b: One | undefined): One | undefined =>
  a && b ? (a.at > b.at ? a : b) : (a ?? b);

/** The latest of each key. There are few keys and many mails. */
function latest<One extends { at: string }>(all: readonly One[], keyOf: (one: One) => string) {
  const found = new Map<string, One>();
  for (const one of all) {
    const key = keyOf(one);
    const known = found.get(key);
    if (!known || known.at <= one.at) found.set(key, one);
  }
  return found;
}

/** The latest of each address. */
function latestOf<One extends { at: string }>(all: readonly One[], addressOf: (one: One) => string) {
  const joined = new Map<string, One>();
  for (const [address, one] of latest(all, addressOf)) {
    const key = plain(address);
    joined.set(key, later(joined.get(key), one) ?? one);
  }
  return joined;
}

/**
 * The company's mails, gone through once. There are tens of thousands, the screen is drawn at every change anywhere,
 * and none of them changes once it has left: what was found holds until one comes or goes.
 */
interface Sent {
  list: readonly Mail[];
  count: number;
  last: Mail | undefined;
  /** Those that have never left: nobody was in touch with anybody by them. */
  unsent: ReadonlySet<string>;
  toAddress: ReadonlyMap<string, Mail>;
  toBrand: ReadonlyMap<string, Mail>;
  newest: readonly Mail[];
  threads: Map<string, readonly Mail[]>;
  /** The names under which mails went to an address, the last one first. */
  namesAt(address: string): readonly string[];
}
let sent: Sent | undefined;
const NEWEST = 6;

/** Hardly anybody writes from an address that no advertiser has: found out when somebody does. */
function namesByAddress(mails: readonly Mail[]): Sent["namesAt"] {
  let found: Map<string, Mail[]> | undefined;
  return (address) => {
    if (!found) {
      found = new Map();
      for (const mail of latest(mails, ({ to, brand }) => `${plain(to)} ${brand}`).values()) {
        const known = found.get(plain(mail.to));
        if (known) known.push(mail);
        else found.set(plain(mail.to), [mail]);
      }
    }
    return (found.get(address) ?? []).toSorted(newerFirst).map(({ brand }) => brand);
  };
}

export function sentMails(): Sent {
  const { mails } = DB;
  // New ones come last, so the last one tells as well whether one went and another came.
  const isSame = sent?.list === mails && sent.count === mails.length && sent.last === mails.at(-1);
  const unsent = neverLeft();
  if (sent && isSame && sent.unsent === unsent) return sent;
  const gone = unsent.size ? mails.filter(({ id }) => !unsent.has(id)) : mails;
  const newest = new FirstFew<Mail>(NEWEST, (a, b) => a.at > b.at);
  for (const mail of mails) newest.offer(mail);
  sent = {
    list: mails,
    count: mails.length,
    last: mails.at(-1),
    unsent,
    newest: newest.items,
    toAddress: latestOf(gone, ({ to }) => to),
    toBrand: latest(gone, ({ brand }) => brand),
    threads: new Map(),
    namesAt: namesByAddress(gone),
  };
  return sent;
}

/** All mails to somebody, oldest first. */
export function mailsTo(who: Recipient): readonly Mail[] {
  const { list, threads } = sentMails();
  const name = `${plain(who.email)} ${who.brand}`;
  const own = threads.get(name) ?? list.filter((mail) => mailIsFor(mail, who)).sort(byTime);
  threads.set(name, own);
  return own;
}
