import type { Leave } from "../../../../../contracts";
import { canLeaveWhy } from "../../core/access";
import { S } from "../../core/store";
import { kindTxt, lastDay } from "../../domain/team/leave";

const monthDay = (day: string): string => day.slice(5);

/** "08-20~08-22". */
export function periodText(leave: Leave): string {
  const last = lastDay(leave);
  return monthDay(leave.from) + (last === leave.from ? "" : `~${monthDay(last)}`);
}

/** "08-20~08-22 연차", and by its first day alone "08-20 연차". */
export const leaveText = (leave: Leave): string => `${periodText(leave)} ${kindTxt(leave)}`;
export const shortText = (leave: Leave): string => `${monthDay(leave.from)} ${kindTxt(leave)}`;

/** Reasons and balances are for the person alone, and for PMs. */
export const mayKnow = (staffId: string): boolean => staffId === S.me || canLeaveWhy();
