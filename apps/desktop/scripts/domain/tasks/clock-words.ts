import { pad } from "../../base/dates";

/** Times of day as a typed line tells them. */

const PART = "오전|아침|새벽|오후|저녁|밤|낮";
/**
 * "시안" is a draft, "시간" an hour long, "9:16" the shape of a video, "0:15" and "01:23 자막" a place in it, and
 * "24시 카페" is always open: none tells the time.
 */
const FROM =
  "(?<![\\d:~])(?<hour>\\d{1,2}):(?<minute>[0-5]\\d)(?![\\d:]| ?(?:자막|컷|구간|지점|장면|부분|씬|효과))" +
  "|(?<![\\d:~])(?<hour2>\\d{1,2})\\s*시(?![간안]| ?뉴스)(?:\\s*(?<half>반)|\\s*(?<minute2>[0-5]?\\d)\\s*분)?" +
  "|(?<![\\d:~])(?<hour3>\\d{1,2})(?=\\s*[~-]\\s*\\d{1,2}\\s*시(?!간))|(?<noon>정오)";
const TO = `(?:부터|에서|\\s*[~-])\\s*(?:(?:${PART})\\s*)?\\d{1,2}(?::[0-5]\\d|\\s*시(?!간)(?:\\s*반|\\s*\\d{1,2}\\s*분)?)(?:\\s*까지)?`;

export const CLOCK = new RegExp(
  `(?:(?<part>${PART})\\s*|(?!9:16|0[0-6]?:|24))(?:${FROM})(?:(?<to>${TO})|(?:\\s*정각)?(?:\\s*(?:에요|예요|이요|(?<until>(?:이?전)?까지)|(?:이?전|쯤|경)?(?:에|으?로)|쯤|경|부터|께)(?![가-힣]))?)`,
  "g",
);

export interface Clock {
  time: string;
  /** It belongs to the night of the day that is named, and to the next one of the calendar. */
  isNextDay: boolean;
}

/** The time that a match of `CLOCK` tells. */
export function clockOf({
  part = "",
  hour,
  hour2,
  hour3,
  minute,
  minute2,
  half,
  noon,
  until,
}: Readonly<Record<string, string | undefined>>): Clock {
  if (noon) return { time: "12:00", isNextDay: false };
  const written = Number(hour ?? hour2 ?? hour3);
  const at = (hours: number): string =>
    `${pad(hours % 24)}:${pad(half ? 30 : Number(minute ?? minute2 ?? 0))}`;
  const isMidnight = /밤|저녁/.test(part) && written % 12 === 0;
  // Work that is due at midnight is due that day.
  if (isMidnight && until && at(0) === "00:00") return { time: "23:59", isNextDay: false };
  if (isMidnight || (part === "밤" && written <= 5)) return { time: at(written % 12), isNextDay: true };
  if (/오전|아침|새벽/.test(part)) return { time: at(written % 12), isNextDay: false };
  const isLater = part === "낮" ? written <= 6 : part ? written < 12 : written >= 1 && written <= 7;
  return { time: at(isLater ? written + 12 : written), isNextDay: false };
}
