import { ID_RE, newId } from "../../../../../contracts/ids";
import { digest } from "./digest";
import type { Recipient } from "./recipients";

/** The server keeps no longer names. */
const LONGEST = 60;
/** Of an id, this much is chance alone. */
const END = 12;

const endOf = (part: string): string => (ID_RE.test(part) ? part.slice(-END) : digest(part));

/**
 * The name under which a document made for one recipient stands on the public server. Stored names keep Latin letters
 * only, so names of brands would meet: one advertiser would read the other's prices. `about` is the ids of the records
 * it is made from; the same ones give the same name, so that a newer document takes the older one's place. Who may
 * publish what goes by the kind in front.
 */
export function publicKey(
  kind: "proposal" | "lineup" | "script" | "company",
  purpose: string,
  ...about: readonly (string | null | undefined)[]
): string {
  const named = about.filter((part) => !!part).map((part) => String(part));
  // With nothing to go by, everybody would share one name.
  const ends = named.length ? named.map(endOf) : [endOf(newId())];
  const key = [kind, purpose, ...ends].join("-");
  return key.length > LONGEST ? `${kind}-${digest(JSON.stringify([purpose, ...named]))}` : key;
}

const strangers = new Map<string, string>();

/**
 * The name of a document that goes with somebody's mail. Whoever knows a typed address must not find what was sent
 * there, so its name is chance alone. It holds as long as this window: a mail that is sent once more after a silence
 * has to read the same, or it would arrive twice.
 */
export function mailedKey(kind: "proposal" | "lineup", { id, email }: Recipient): string {
  const address = email.trim().toLowerCase();
  const about = id ?? strangers.get(address) ?? newId();
  if (!id) strangers.set(address, about);
  return publicKey(kind, "mail", about);
}
