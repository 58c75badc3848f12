import { clock, DAY_MS, today } from "../base/dates";
import { device } from "../base/device";
import { S } from "../core/store";

/** What each person put aside on this device: single items for a month, or the whole briefing for a day. */
export const BRIEF_SEEN_KEY = "kvos-brief-seen";
const BRIEF_SEEN_DAYS = 30;

type Marks = Record<string, number>;

const briefSeenKey = (item: string): string => `${S.me}:${item}`;

export function briefSeenAll(): Marks {
  const stored = device.read(BRIEF_SEEN_KEY);
  if (!stored || typeof stored !== "object") return {};
  const oldest = clock() - BRIEF_SEEN_DAYS * DAY_MS;
  const all = Object.entries(stored);
  const alive = all.filter(([, at]) => typeof at === "number" && at > oldest);
  const marks = Object.fromEntries(alive);
  if (alive.length < all.length) device.write(BRIEF_SEEN_KEY, marks);
  return marks;
}

export const briefIsSeen = (item: string, marks: Marks = briefSeenAll()): boolean =>
  Object.hasOwn(marks, briefSeenKey(item));

export const briefMarkSeen = (item: string): boolean =>
  device.write(BRIEF_SEEN_KEY, { ...briefSeenAll(), [briefSeenKey(item)]: clock() });

const dayKey = (): string => `kovi8-brief-${S.me}-${today()}`;
export const isPutOff = (): boolean => device.text(dayKey()) === "1";
export const putOffToday = (): boolean => device.setText(dayKey(), "1");
