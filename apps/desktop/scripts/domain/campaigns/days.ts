import type { Campaign } from "../../../../../contracts";
import { addDays, dDiff, isDay, today } from "../../base/dates";

/**
 * The days of a round. People enter two, the plan's and the upload's; the others follow from them. Three of those can
 * be fixed by hand, and are worked out again once the hand's day is taken away.
 */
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

type Dated = Pick<Campaign, "planSent" | "upload" | "shootFrom" | "shootTo" | "cutSentFix" | "cutOkFix">;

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

/** An upload this near is urgent. */
export const HOT_DAYS = 3;

/** Days from today; nothing where no real day is entered. */
export const daysTo = (day: string): number | undefined => (isDay(day) ? dDiff(today(), day) : undefined);

/** Older rounds may hold any text for a day: nothing follows from that. */
const after = (day: string, days: number): string => (isDay(day) ? addDays(day, days) : "");

const span = (from: string, to: string): string => (from || to ? `${from} ~ ${to}`.trim() : "");

export function campDates(round: Dated): CampDates {
  const { planSent, upload, shootFrom = "", shootTo = "", cutSentFix = "", cutOkFix = "" } = round;
  const planOk = after(planSent, 2);
  const autoTo = after(upload, -14);
  const autoCutSent = after(upload, -7);
  const cutSent = cutSentFix || autoCutSent;
  // A cut that is late or early takes its review along.
  const autoCutOk = after(cutSent, 2);
  const shootFixed = !!(shootFrom || shootTo);
  return {
    planSent,
    planOk,
    autoFrom: planOk,
    autoTo,
    fixedFrom: shootFrom,
    fixedTo: shootTo,
    shootFixed,
    shootFrom: shootFrom || planOk,
    shootTo: shootTo || autoTo,
    // Advertisers read when filming may begin; its day stands in the performer's contract.
    shoot: shootFixed ? span(shootFrom, shootTo) : span(planOk, planOk ? "" : autoTo),
    autoCutSent,
    cutSentFixed: !!cutSentFix,
    cutSent,
    autoCutOk,
    cutOkFixed: !!cutOkFix,
    cutOk: cutOkFix || autoCutOk,
    upload,
  };
}

/** The filming counts by its last day. */
const COUNTED = ["planSent", "planOk", "shootTo", "cutSent", "cutOk", "upload"] as const;

/** How far a round is, in percent. Steps without a day are still to come. */
export function campProgress(round: Dated, now = today()): number {
  const dates = campDates(round);
  const passed = COUNTED.filter((step) => dates[step] && dates[step] <= now);
  return Math.round((passed.length / COUNTED.length) * 100);
}
