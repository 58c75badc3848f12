import type { Inquiry, Notice } from "../../../../contracts";
import { dDiff, newerFirst, today } from "../base/dates";
import { dotted, 조사 } from "../base/korean";
import { nf } from "../base/numbers";
import { canSee } from "../core/access";
import { inCharge, isMember, politeName } from "../core/people";
import type { Route } from "../core/routes";
import { DB, S } from "../core/store";
import { quietBrands } from "../domain/brands/quiet";
import { changedOn } from "../domain/papers";
import { REQ_MINE } from "../domain/tasks/requests";
import { isBridgeInq } from "../domain/words";

/** One line under the bell. Never stored: only notices are records, the rest is read off the work itself. */
export interface BellEntry {
  icon: string;
  color: "--green" | "--accent-text" | "--red" | "--orange" | "--ink-3" | "--purple";
  title: string;
  sub: string;
  go: Route;
  /** The advertiser or the proposal it leads to, on that screen. */
  id?: string;
  inq?: string;
  /** The notice it shows. */
  note?: string;
  /** It stands for so many others of its kind. */
  others?: number;
}

const INQUIRIES_SHOWN = 5;
const NOTES_SHOWN = 8;
const PATIENCE_DAYS = 3;

/** Inquiries nobody has taken up yet: everybody who sees the customers is told of them. */
export const newInquiries = (): Inquiry[] =>
  canSee("crm") ? DB.inquiries.filter(({ status }) => status === "new") : [];

export const unreadNotes = (): Notice[] => DB.notes.filter(({ to, read }) => to === S.me && !read);

/** Who asks, and what else to know at first sight. */
export function inquiryWords(inquiry: Inquiry): { from: string; about: string } {
  const { brand, email, phone, contact, product } = inquiry;
  return isBridgeInq(inquiry)
    ? { from: brand || "이름 미기재", about: email || phone || "연락처 미기재" }
    : {
        from: brand || "브랜드 미기재",
        about: dotted(contact || "담당자 미기재", product),
      };
}

const inquiryEntry = (inquiry: Inquiry): BellEntry => {
  const { from, about } = inquiryWords(inquiry);
  return {
    icon: "📥",
    color: "--green",
    title: `새 ${isBridgeInq(inquiry) ? "브릿지 지원" : "광고 문의"} · ${from}`,
    sub: `${about} — 확인해 주세요`,
    go: "crm",
    inq: inquiry.id,
  };
};

const inquiries = (): BellEntry[] =>
  newInquiries().sort(newerFirst).slice(0, INQUIRIES_SHOWN).map(inquiryEntry);

const notes = (): BellEntry[] =>
  DB.notes
    .filter(({ to }) => to === S.me)
    .sort((a, b) => Number(a.read) - Number(b.read) || newerFirst(a, b))
    .slice(0, NOTES_SHOWN)
    .map(({ id, title, desc, go, read }) => ({
      icon: read ? "○" : "●",
      color: "--accent-text",
      title,
      sub: desc,
      go: go as Route,
      note: id,
    }));

/** Years leave hundreds of a kind behind, and nobody would see what stands below them. */
const OF_A_KIND = 10;

/** All of a kind or, of more, the latest few and how many others there are. */
function latest<T>(
  all: readonly T[],
  order: (a: T, b: T) => number,
  entry: (one: T) => BellEntry,
  what: string,
): BellEntry[] {
  const others = all.length - OF_A_KIND;
  if (others <= 0) return all.map(entry);
  const shown = all.toSorted(order).slice(0, OF_A_KIND).map(entry);
  const { icon, color, go } = shown[0] as BellEntry;
  return [...shown, { icon, color, go, others, title: `외 ${nf(others)}건`, sub: what }];
}

const byDays = (a: { days: number }, b: { days: number }): number => a.days - b.days;

function dueWords(days: number): string {
  if (days < 0) return `마감 ${-days}일 지남`;
  return days ? `${days}일 뒤 마감` : "오늘 마감";
}

const deadlines = (): BellEntry[] =>
  DB.projects
    .filter(({ assignee, status }) => assignee === S.me && status !== "done")
    .map((project) => ({ ...project, days: project.due ? dDiff(today(), project.due) : Number.NaN }))
    .filter(({ days }) => days <= 2)
    .map(({ title, brand, days }) => ({
      icon: days < 0 ? "🔥" : "⏰",
      color: days < 0 ? "--red" : "--orange",
      title: dueWords(days),
      sub: `${title} · ${brand}`,
      go: "sched",
    }));

const assigned = (): BellEntry[] =>
  DB.tasks
    .filter((task) => !task.done && task.by && task.by !== S.me && isMember(task, S.me))
    .map(({ by, text }) => ({
      icon: "📌",
      color: "--accent-text",
      title: `${조사(politeName(by), "이")} 업무를 배정했어요`,
      sub: text,
      go: "tasks",
    }));

const requests = (): BellEntry[] =>
  REQ_MINE().map(({ by, text }) => ({
    icon: "🙋",
    color: "--orange",
    title: `${politeName(by)}의 업무 요청 · 수락 대기`,
    sub: text,
    go: "tasks",
  }));

const quiet = (): BellEntry[] =>
  latest(
    quietBrands(DB.crm.filter(({ owner }) => owner === S.me)).flatMap(({ brand, days }) =>
      days === undefined ? [] : { brand, days },
    ),
    byDays,
    ({ brand, days }) => ({
      icon: "💤",
      color: "--ink-3",
      title: `${brand.brand} · ${days}일째 무접촉`,
      sub: "팔로업이 필요해요",
      go: "crm",
      id: brand.id,
    }),
    "무접촉 광고주",
  );

const comments = (): BellEntry[] =>
  latest(
    DB.projects
      .filter(({ assignee }) => assignee === S.me)
      .flatMap((project) => project.comments?.findLast(({ by }) => by !== S.me) ?? []),
    newerFirst,
    ({ by, text }) => ({
      icon: "💬",
      color: "--purple",
      title: `${politeName(by)}의 코멘트`,
      sub: text,
      go: "sched",
    }),
    "프로젝트 코멘트",
  );

const proposals = (): BellEntry[] =>
  latest(
    DB.proposals
      .filter(({ status }) => status === "sent" || status === "review")
      .filter((proposal) => inCharge(proposal) === S.me)
      .map((proposal) => ({ proposal, days: dDiff(changedOn(proposal), today()) }))
      .filter(({ days }) => days >= PATIENCE_DAYS),
    byDays,
    ({ proposal: { id, brand }, days }) => ({
      icon: "📄",
      color: "--orange",
      title: `${brand} 제안서 · ${days}일째 응답 대기`,
      sub: "팔로업하거나 상태를 업데이트하세요",
      go: "prop",
      id,
    }),
    "응답을 기다리는 제안서",
  );

const SOURCES = [inquiries, notes, deadlines, assigned, requests, quiet, comments, proposals];

/** Everything that wants the present person's eye, source by source. */
export const notifs = (): BellEntry[] => SOURCES.flatMap((source) => source());

/** How much that is, with those that have no line of their own. */
export const countOf = (entries: readonly BellEntry[]): number =>
  entries.reduce((sum, { others = 1 }) => sum + others, 0);
