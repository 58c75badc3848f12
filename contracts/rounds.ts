import type { EnumOf } from "./enums";

/**
 * The words and days of a round. Staff read them on their screens and the advertiser on the board that was shared with
 * them, which the company server draws: both have them from here.
 */
export const CAMP_STATUS = {
  ready: ["준비 중", "", "📋"],
  product: ["제품 수령", "a", "📦"],
  plan: ["기획안 검토", "warn", "📝"],
  shoot: ["촬영", "pu", "🎬"],
  edit: ["편집", "pu", "✂️"],
  review: ["검수", "warn", "🔍"],
  live: ["업로드 완료", "ok", "🚀"],
  hold: ["보류", "bad", "⏸"],
} as const satisfies Record<EnumOf<"campaignStatus">, readonly [label: string, look: string, icon: string]>;

/** A round among others of its advertiser. */
export const roundTitle = ({ round, product }: { round: string; product: string }): string =>
  `${round} · ${product || "제품 미기재"}`;

interface CampStep {
  label: string;
  icon: string;
  /** Who enters the day by hand. */
  who?: string;
  /** How it is worked out, as the schedule says it. */
  auto?: string;
  /** The field for a day fixed by hand; the filming has two, for its first and its last day. */
  fix?: readonly ("shootFrom" | "shootTo" | "cutSentFix" | "cutOkFix")[];
}

export type CampStepKey = "planSent" | "planOk" | "shoot" | "cutSent" | "cutOk" | "upload";

/** The columns of the schedule, in order. */
export const CAMP_STEPS: Readonly<Record<CampStepKey, CampStep>> = {
  planSent: { label: "기획안 전달", icon: "📝", who: "코바리" },
  planOk: { label: "기획안 컨펌", icon: "✅", auto: "전달 +2일" },
  shoot: { label: "촬영", icon: "🎬", auto: "컨펌 ~ 업로드 -14일", fix: ["shootFrom", "shootTo"] },
  cutSent: { label: "수정본 전달", icon: "✂️", auto: "업로드 -7일", fix: ["cutSentFix"] },
  cutOk: { label: "최종 검수", icon: "🔍", auto: "수정본 +2일", fix: ["cutOkFix"] },
  upload: { label: "영상 업로드", icon: "🚀", who: "브랜드" },
};
export const CAMP_STEP_KEYS = Object.keys(CAMP_STEPS) as CampStepKey[];

/** The days that people enter. Where none is entered, the page has an empty text and the server nothing. */
export type EnteredDays = Partial<
  Record<"planSent" | "upload" | "shootFrom" | "shootTo" | "cutSentFix" | "cutOkFix", string | null>
>;

/** Days that are not known are empty. */
export interface CampDates {
  planSent: string;
  planOk: string;
  autoFrom: string;
  autoTo: string;
  fixedFrom: string;
  fixedTo: string;
  shootFixed: boolean;
  shootFrom: string;
  shootTo: string;
  /** The filming as the schedule shows it. */
  shoot: string;
  autoCutSent: string;
  cutSentFixed: boolean;
  cutSent: string;
  autoCutOk: string;
  cutOkFixed: boolean;
  cutOk: string;
  upload: string;
}

const DAY_MS = 86_400_000;

/**
 * So many days later. Older rounds may hold any text for a day, such as "1월 중": nothing follows from that. Counted in
 * one time zone, as the server's clock may stand in another than the page's.
 */
function after(day: string, days: number): string {
  const start = new Date(`${day}T00:00:00Z`);
  const isDay = !Number.isNaN(start.getTime()) && start.toISOString().slice(0, 10) === day;
  return isDay ? new Date(start.getTime() + days * DAY_MS).toISOString().slice(0, 10) : "";
}

/** A last day that lies before the first one moves on to it. */
const notBefore = (first: string, last: string): string => (last && last < first ? first : last);

const span = (from: string, to: string): string => (from || to ? `${from} ~ ${to}`.trim() : "");

/**
 * All days of a round. People enter two, the plan's and the upload's; the others follow from them. Three of those can be
 * fixed by hand, and are worked out again once the hand's day is taken away.
 */
export function campDates(entered: EnteredDays): CampDates {
  const [planSent, upload] = [entered.planSent ?? "", entered.upload ?? ""];
  const [fixedFrom, fixedTo] = [entered.shootFrom ?? "", entered.shootTo ?? ""];
  const planOk = after(planSent, 2);
  const autoTo = notBefore(planOk, after(upload, -14));
  const autoCutSent = after(upload, -7);
  const cutSent = entered.cutSentFix || autoCutSent;
  // A cut that is late or early takes its review along.
  const autoCutOk = after(cutSent, 2);
  const shootFixed = !!(fixedFrom || fixedTo);
  return {
    planSent,
    planOk,
    autoFrom: planOk,
    autoTo,
    fixedFrom,
    fixedTo,
    shootFixed,
    shootFrom: fixedFrom || (fixedTo && fixedTo < planOk ? fixedTo : planOk),
    shootTo: fixedTo || notBefore(fixedFrom, autoTo),
    // Advertisers read when filming may begin; its day stands in the performer's contract.
    shoot: shootFixed ? span(fixedFrom, fixedTo) : span(planOk, planOk ? "" : autoTo),
    autoCutSent,
    cutSentFixed: !!entered.cutSentFix,
    cutSent,
    autoCutOk,
    cutOkFixed: !!entered.cutOkFix,
    cutOk: entered.cutOkFix || autoCutOk,
    upload,
  };
}
