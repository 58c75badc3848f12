import type { Influencer } from "../../../../contracts";
import { clock } from "../base/dates";
import { canSee, isPM } from "../core/access";
import { fillHooks, hooks } from "../core/hooks";
import { pushNote } from "../core/notes";
import { readAgain } from "../core/records/read-again";
import { REALTIME_ON } from "../core/records/realtime";
import { isUnread } from "../core/records/sync";
import { server } from "../core/server";
import { appShown } from "../core/sign-in/lock";
import { DB, S } from "../core/store";
import { raiseNotice } from "../ui/layers/system-notice";
import { toast } from "../ui/layers/toast";
import { isBridgeInq } from "./words";

/** Tells staff of what arrives from outside the company: inquiries, and performers' payout information. */
function notifyHidden(title: string, body: string, tag: string): void {
  if (document.hidden && appShown()) raiseNotice(title, body, tag);
}

let isFollowing = false;
/** Unread inquiries that need no announcing; nothing before the first list. */
let seenInquiries: Set<string> | undefined;

/** Announces what is new in the list. The first list is what was there before. */
function watchInquiries(): void {
  const unread = DB.inquiries.filter(({ status }) => status === "new");
  const fresh = seenInquiries ? unread.filter(({ id }) => !seenInquiries?.has(id)) : [];
  seenInquiries = new Set([...(seenInquiries ?? []), ...unread.map(({ id }) => id)]);
  if (fresh.length && appShown() && canSee("crm")) {
    const bridge = fresh.filter(isBridgeInq).length;
    const kind = bridge === fresh.length ? "브릿지 지원" : bridge ? "문의" : "광고 문의";
    const brand = fresh[0]?.brand || "브랜드 미기재";
    const many = fresh.length > 1;
    toast(many ? `새 ${kind} ${fresh.length}건이 들어왔어요` : `새 ${kind} — ${brand}`);
    notifyHidden(
      kind === "광고 문의" ? "새 광고 PPL 문의" : `새 ${kind}`,
      `${many ? `${fresh.length}건` : brand} · 확인해 주세요`,
      "kvos-inq",
    );
  }
  hooks.refreshBell?.();
}

/** Another read may have brought one in: the watch then finds nothing new. */
export function inquiriesChanged(): void {
  if (seenInquiries) watchInquiries();
}

/** Follows the inquiry box alone: it is small and changes only when a form arrives. */
export function startInquiryWatch(followedAnyway = REALTIME_ON): void {
  if (isFollowing || followedAnyway || !canSee("crm") || !server.client?.connected) return;
  isFollowing = !!server.client.subscribeCollection?.("inquiries", watchInquiries, (error) =>
    console.warn("[문의 지킴이]", error.message),
  );
}

let seenPayouts: Set<string> | undefined;
let seenPayees = new Set<string>();

const payoutKey = ({ id, payoutAt }: Influencer): string => `${id}|${payoutAt ?? ""}`;

const payeeOf = ({ name, payeeType }: Influencer): string =>
  `${name || "출연자"}${payeeType === "business" ? " (사업자)" : ""}`;

/** Their window at another computer may have told them hours ago, and they may have dealt with it since. */
const isTold = (one: Influencer): boolean =>
  DB.notes.some(
    ({ to, title, at }) =>
      to === S.me && title.endsWith(`도착 · ${payeeOf(one)}`) && at >= (one.payoutAt ?? ""),
  );

const JUST_NOW_MS = 60_000;

/** Only a PM draws up the contract, and only a PM should know that the numbers are there. */
export async function watchPayout(list: unknown = DB.influencers): Promise<void> {
  if (!Array.isArray(list) || !isPM()) return;
  const received = (list as (Influencer & { deletedAt?: string | null })[]).filter(
    ({ payoutAt, rrnMask, bankMask, deletedAt }) => !deletedAt && (payoutAt || rrnMask || bankMask),
  );
  const news = seenPayouts ? received.filter((one) => !seenPayouts?.has(payoutKey(one))) : [];
  const again = new Set(news.filter(({ id }) => seenPayees.has(id)));
  seenPayouts = new Set([...(seenPayouts ?? []), ...received.map(payoutKey)]);
  for (const { id } of received) seenPayees.add(id);
  if (!news.length) return;
  const isSentNow = news.every(({ payoutAt }) => clock() - Date.parse(payoutAt ?? "") < JUST_NOW_MS);
  // After a laptop's sleep the performers may come in before the notices.
  if (!isSentNow) await readAgain({ notes: "all" }).catch(() => {});
  // Of two with one name, a notice tells nobody which it was about: rather twice than never.
  const isAlone = (one: Influencer) =>
    received.filter((other) => payeeOf(other) === payeeOf(one)).length === 1;
  const fresh = news.filter((one) => !(isAlone(one) && isTold(one)));
  const [first] = fresh;
  if (!first || !isPM()) return;
  for (const one of fresh) {
    const business = one.payeeType === "business";
    pushNote(S.me, {
      kind: "req",
      go: "inf",
      title: `정산 정보 ${again.has(one) ? "다시 " : ""}도착 · ${payeeOf(one)}`,
      desc: business
        ? "사업자예요 — 세금계산서(부가세 별도)를 받아 정산해요 · 「정산 제출」에서 계약서를 확인하고 처리해 주세요"
        : "계약서를 확인하고 처리할 차례예요 — 계약 초안은 자동으로 만들어져 「정산 제출」의 「계약서 ↗」로 열려요",
    });
  }
  const text =
    fresh.length > 1
      ? `정산 정보 ${fresh.length}건이 도착했어요 — 「정산 제출」에서 확인하고 처리해 주세요`
      : `${first.name || "출연자"}님이 정산 정보를 ${again.has(first) ? "다시 " : ""}보냈어요 — 「정산 제출」에서 확인하고 처리해 주세요`;
  if (appShown()) toast(text);
  notifyHidden("정산 정보 도착", text, "kvos-payout");
  hooks.refreshBell?.();
}

/** Single performers may be read before the list is: beside them, all others would seem to have sent something now. */
function payoutsChanged(): void {
  if (!isUnread("influencers")) void watchPayout();
}

function forgetPayouts(): void {
  seenPayouts = undefined;
  seenPayees = new Set();
}

fillHooks({
  recordsFollowed(name) {
    if (name === "influencers") payoutsChanged();
    if (name === "inquiries") watchInquiries();
  },
  recordsRead(name) {
    if (name === "influencers") payoutsChanged();
    if (name === "inquiries") inquiriesChanged();
  },
  startInquiryWatch() {
    // What was read before anybody had entered is there already, and no news.
    payoutsChanged();
    startInquiryWatch();
  },
});

// For trying the rule for PMs by hand.
Object.assign(globalThis, { __watchPayout: watchPayout, __payoutReset: forgetPayouts });
