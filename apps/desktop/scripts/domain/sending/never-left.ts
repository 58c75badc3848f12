import type { Activity, Mail } from "../../../../../contracts";
import type { BatchStatus, LeftOut } from "../../../backend/commands-sending";
import { nothingIfWithheld } from "../../../backend/errors";
import { wait } from "../../base/wait";
import { may } from "../../core/access";
import { PATIENCE_MS } from "../../core/records/read-again";
import { queueRealtimeRender } from "../../core/records/realtime";
import { server } from "../../core/server";
import { DB, find } from "../../core/store";
import { withoutMark } from "./mailbox";
import { mailIsFor, plain } from "./recipients";

/**
 * A mail to many is written down once the server has taken it. Only the server knows which of them never leave after
 * that, and who wants no more advertising. One that does not tell leaves it at what was written down.
 */
interface Told {
  leftOut: readonly LeftOut[];
  optOuts: ReadonlySet<string>;
}
let told: Told = { leftOut: [], optOuts: new Set() };
let heard = "";

function take({ batches, optOuts = [] }: BatchStatus): void {
  const leftOut = (batches ?? []).flatMap((batch) => batch.leftOut ?? []);
  const text = JSON.stringify([leftOut, optOuts]);
  if (text === heard) return;
  const isFirst = !heard && !leftOut.length;
  heard = text;
  told = { leftOut, optOuts: new Set(optOuts.map(plain)) };
  if (!isFirst) queueRealtimeRender();
}

let askedAt = Number.NEGATIVE_INFINITY;

/** The batches of mail as the server has them; nothing where it has none. Whoever asks for them brings this up to date. */
export async function mailBatches(): Promise<BatchStatus | undefined> {
  askedAt = performance.now();
  const status = await server.client?.mailBatchStatus?.();
  if (status) take(status);
  return status;
}

const LEAST_MS = 60_000;

/** For screens that show mails, at each draw: what they say is a minute old at most. */
export function followMails(): void {
  if (performance.now() - askedAt < LEAST_MS || !may("read", "crm")) return;
  mailBatches().catch(() => {});
}

/** For what is made once, such as a table. Without an answer, it counts as known here. */
export async function lookForNeverLeft(): Promise<void> {
  if (may("read", "crm")) await Promise.race([mailBatches().catch(() => {}), wait(PATIENCE_MS)]);
}

/** Who wants no more advertising, as of now. Fails where a server that may know cannot be asked. */
export async function readOptOuts(): Promise<void> {
  await mailBatches().catch(nothingIfWithheld);
}
export const hasOptedOut = ({ email }: { email: string }): boolean => told.optOuts.has(plain(email));

/** The page writes a mail down when it has heard that the server took it. Their clocks may be two minutes apart. */
const EARLY_MS = 180_000;
const LATE_MS = 600_000;

const nameOf = (to: string, subject: string): string => `${plain(to)} ${withoutMark(subject)}`;

/** Each of them is the mail of its words that was written down nearest to when the server took it. */
function findNeverLeft({ leftOut }: Told, mails: readonly Mail[]): Set<string> {
  const found = new Set<string>();
  if (!leftOut.length) return found;
  const alike = new Map(leftOut.map(({ to, subject }) => [nameOf(to, subject), [] as Mail[]]));
  for (const mail of mails) alike.get(nameOf(mail.to, mail.subject))?.push(mail);
  for (const { to, subject, at } of leftOut) {
    const [nearest] = (alike.get(nameOf(to, subject)) ?? [])
      .map(({ id, at: written }) => ({ id, after: Date.parse(written) - Date.parse(at) }))
      .filter(({ id, after }) => after > -EARLY_MS && after < LATE_MS && !found.has(id))
      .sort((a, b) => Math.abs(a.after) - Math.abs(b.after));
    if (nearest) found.add(nearest.id);
  }
  return found;
}

/** What is found in a list that grows at its end, until it or what it was found by changes. */
function lastingIds<One extends { id: string }, By>(
  find: (by: By, list: readonly One[]) => ReadonlySet<string>,
): (by: By, list: readonly One[]) => ReadonlySet<string> {
  let from: readonly unknown[] = [];
  let ids: ReadonlySet<string> = new Set();
  return (by, list) => {
    const now = [by, list, list.length, list.at(-1)];
    if (now.some((one, at) => one !== from[at])) {
      const found = find(by, list);
      // The very same set, or everything that goes by it would be worked out anew with each mail.
      if (found.size !== ids.size || [...found].some((id) => !ids.has(id))) ids = found;
      from = now;
    }
    return ids;
  };
}

const mailsNeverLeft = lastingIds(findNeverLeft);

/** The ids of the mails that have never left. */
export const neverLeft = (): ReadonlySet<string> => mailsNeverLeft(told, DB.mails);

/** The log tells of a mail in the same moment. */
const isEntryOf = ({ to, brand, subject, at }: Mail, act: Activity): boolean =>
  (act.desc ?? "").startsWith(subject) &&
  Math.abs(Date.parse(at) - Date.parse(act.at)) < 1000 &&
  mailIsFor({ to, brand }, find("crm", act.crm));

const actsNeverDone = lastingIds((ids: ReadonlySet<string>, acts: readonly Activity[]) => {
  const found = new Set<string>();
  if (!ids.size) return found;
  const mails = DB.mails.filter(({ id }) => ids.has(id));
  for (const act of acts)
    if (act.type === "mail" && mails.some((mail) => isEntryOf(mail, act))) found.add(act.id);
  return found;
});

/** The ids of the entries in the log that tell of them: nobody was in touch with anybody by these. */
export const neverDone = (): ReadonlySet<string> => actsNeverDone(neverLeft(), DB.acts);

/** What such a mail reads wherever it stands. */
export const NEVER_LEFT = "안 나감";
