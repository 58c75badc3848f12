import type { MailboxItem } from "../../../backend/commands-sending";
import { clock, DAY_MS } from "../../base/dates";
import { onComingBack } from "../../core/coming-back";
import { onLeaving } from "../../core/person";
import { isUnread } from "../../core/records/sync";
import { render } from "../../core/render";
import { server } from "../../core/server";
import { S } from "../../core/store";
import { mailboxFailure, noMailbox, readMailbox } from "../../domain/sending/mailbox";
import { addressOwners } from "../../domain/sending/owners";
import { plain } from "../../domain/sending/recipients";
import { busy } from "../../ui/layers/busy";
import { toast } from "../../ui/layers/toast";

const DAYS = 60;
const MOST = 100;
const KEY = "kvos_mail_inbox";

/** Kept for this window: a page that loads anew shows it at once. */
const cache = {
  read(): MailboxItem[] | undefined {
    try {
      const items = JSON.parse(sessionStorage.getItem(KEY) ?? "null");
      return Array.isArray(items) ? items : undefined;
    } catch {
      return undefined;
    }
  },
  write(items: readonly MailboxItem[]): void {
    try {
      sessionStorage.setItem(KEY, JSON.stringify(items));
    } catch {
      // It is read anew then.
    }
  },
  forget(): void {
    try {
      sessionStorage.removeItem(KEY);
    } catch {
      // Nothing was kept.
    }
  },
};
onLeaving(cache.forget);
onComingBack(() => {
  S.mailInboxTried = false;
});

/** Times compare as text with those of our own mails, whatever zone the mail server writes. */
function inOurTime(item: MailboxItem): MailboxItem {
  const time = item.at.length > 10 ? Date.parse(item.at) : Number.NaN;
  return Number.isNaN(time) ? item : { ...item, at: new Date(time).toISOString() };
}

const nameOf = ({ from, at, subject, out }: MailboxItem): string => `${out} ${plain(from)} ${at} ${subject}`;

/**
 * The server gives the newest letters, and most are strangers': a hundred of them would drive an advertiser's answer out
 * of its conversation. So those that this window has read stay for as long as they would be asked for.
 */
function withKept(items: readonly MailboxItem[]): MailboxItem[] {
  const given = new Set(items.map(nameOf));
  const since = new Date(clock() - DAYS * DAY_MS).toISOString();
  const { ownerOf } = addressOwners();
  const typed = new Set(
    [S.mailDirect, S.mailChatDirect].flatMap((all) => all ?? []).map(({ email }) => plain(email)),
  );
  // At the start, nobody knows yet whose they are.
  const isEarly = (["crm", "mails", "inquiries"] as const).some(isUnread);
  const isKept = (item: MailboxItem): boolean =>
    item.at >= since &&
    !given.has(nameOf(item)) &&
    (isEarly || typed.has(plain(item.from)) || !!ownerOf(item.from));
  return [...items, ...(S.mailInbox ?? []).filter(isKept)];
}

/** Reads the mailbox into the window. Gives what the server gave. */
async function read(): Promise<MailboxItem[]> {
  const items = (await readMailbox({ days: DAYS, limit: MOST })).map(inOurTime);
  const all = withKept(items);
  S.mailInbox = all;
  cache.write(all);
  return items;
}

/**
 * Once by itself for whoever comes in or comes back, in the background: meanwhile, what this window has kept is shown. A
 * failure is no news: the button is there.
 */
export function readMailboxOnce(): void {
  S.mailInbox ??= cache.read();
  if (S.mailInboxTried) return;
  S.mailInboxTried = true;
  if (!server.client?.readMail) return;
  read().then(
    () => {
      if (S.route === "mail") render();
    },
    (error) => console.warn("[받은 메일 자동]", error),
  );
}

/** Reads it because somebody has asked, and says what came of it. */
export async function syncMailbox(): Promise<void> {
  const missing = noMailbox();
  if (missing) return toast(missing);
  busy.on("받은 메일 읽는 중", "최근 60일");
  try {
    const items = await read();
    render();
    const { ownerOf } = addressOwners();
    const known = new Set(items.flatMap(({ from }) => ownerOf(from) ?? []));
    toast(
      items.length
        ? `${items.length}통 확인 · 등록된 광고주 ${known.size}곳의 대화를 갱신했어요`
        : "최근 60일 받은 메일이 없어요",
    );
  } catch (error) {
    console.error("[받은 메일]", error);
    toast(mailboxFailure(error));
  } finally {
    busy.off();
  }
}
