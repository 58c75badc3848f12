import { addDays, dDiff, fmt, isDay, pad, parseD, today } from "../base/dates";
import { DB, S } from "../core/store";
import { mondayOf } from "./week";
import { ddTxt, type TaskKind } from "./work";

/** What one typed line tells about a task. */
export interface ParsedLine {
  /** The line without its date, time and (when their part is clear) teammate words. */
  text: string;
  /** Only when the teammate's part is unclear: the text without them as well. */
  textNoWho: string | null;
  whoRaw: string | null;
  start: string | null;
  due: string | null;
  time: string | null;
  kind: TaskKind | null;
  who: string | null;
  /** Do it together, ask that person to do it, or not told. */
  whoMode: "with" | "ask" | "unsure" | null;
  crm: string | null;
  /** Where the task was placed, for the toast. Empty without a date. */
  label: string;
}

/** The day a date word means. A span runs from today to it, else the task stands on that day alone. */
interface Period {
  due: string;
  start?: string;
  span: boolean;
}

const squeeze = (text: string): string => text.replace(/\s{2,}/g, " ").trim();

/** The typed line while its words are being taken out one after another. */
class Line {
  constructor(public text: string) {}

  take(pattern: RegExp): RegExpExecArray | null {
    const match = pattern.exec(this.text);
    if (match) this.text = squeeze(this.text.replace(match[0], () => " "));
    return match;
  }
}

// "중" alone would cut into "오늘 중요한 미팅".
const UNTIL =
  "까지는|까지요|까지만|까지 ?부탁|까지 ?주세요|까지|안으로|안에요|안에|안까지|내로요|내로|내에요|내에|이내로|이내에|이내|" +
  "중으로요|중으로|중에요|중에|중까지|중(?![가-힣])|전까지|전에|이전에|이전까지|까정|꺼정|부로";

/** A date word with its optional deadline suffix, in the group `until`. */
const dated = (words: string): RegExp => new RegExp(`(?:${words})(?:\\s*(?<until>${UNTIL}))?`);
const isSpan = (match: RegExpExecArray): boolean => match.groups?.until !== undefined;

// "낼" and "넬" must begin a word: "자료 보낼 곳" names no day.
const DAYS: readonly [offset: number, words: RegExp][] = [
  [4, dated("그글피|글페|글피 ?다음 ?날")],
  [3, dated("글피|모[레래] ?다음 ?날|다다다음 ?날")],
  [2, dated("(?:내일|(?<![가-힣])낼) ?모[레래]|글모[레래]|저모[레래]|모[레래]쯤|모[레래]|다다음 ?날|다담날")],
  [1, dated("내일|(?<![가-힣])[낼넬]|명일|익일|담날|다음 ?날|이튿날")],
  [0, dated("오늘|금일|당일|투데이")],
];

const WEEKEND = dated("(?:이번 ?)?주말");
// What follows must not be the start of another word: "3일 후기", "3일 내용", "3일 간단히".
const DAYS_AFTER = /(\d+)\s*일\s*(?:뒤|후(?!기|보|속|원|반)|내(?!용|부|역|일|년|레))/;
const WEEKS_AFTER = /(\d+)\s*주\s*(?:뒤|후(?!기|보|속|원|반))/;
const DAYS_LONG = /(\d+)\s*일\s*(?:간(?!단|판|식|담|격)|동안)/;
// "일주일" is a week, not a Sunday.
const WEEKDAY = dated(
  "(?:(?<week>이번 ?주|다음 ?주|담주|차주|금주)\\s*)?(?:(?<day>[월화수목금토일])(?:요일|욜)|(?<day2>[월화수목금토])주일)",
);
const NEXT_WEEK = /^(?:다음 ?주|담주|차주)$/;

// Days after this week's Monday.
const WEEKS: readonly [offset: number, words: RegExp][] = [
  [18, dated("다다음 ?주|다담주|담담주")],
  [11, dated("다음 ?주|담주|차주")],
  [4, dated("이번 ?주|금주|이주")],
  [7, dated("주 ?초")],
  [5, dated("주 말")],
];

/** A day of this month or a later one; day 0 is the last of the month before. */
const monthDay = (now: string, months: number, day: number): string =>
  fmt(new Date(parseD(now).getFullYear(), parseD(now).getMonth() + months, day));

const MONTHS: readonly [words: RegExp, day: (now: string) => string][] = [
  [dated("이번 ?달 ?말|월 ?말|말일|이달 ?말"), (now) => monthDay(now, 1, 0)],
  [dated("다음 ?달 ?초|담달 ?초|익월 ?초"), (now) => monthDay(now, 1, 5)],
  [dated("다음 ?달|담달|익월|내달"), (now) => monthDay(now, 2, 0)],
  [dated("이번 ?달|금월|이달"), (now) => monthDay(now, 1, 0)],
];

const SAME_DAY = /퇴근 ?(?:전에|전|까지)|오[전후] ?중|점심 ?전|EOD|eod/;
const URGENT = /급하게|급히|시급|최대한 ?빨리|되는 ?대로|지금 ?바로|바로|즉시|ASAP|asap/;
const SOMETIME = /조만간|빠른 ?시일 ?내|시간 ?날 ?때|여유 ?될 ?때/;
const NUMERIC = dated("(?<![\\d/])(?<month>\\d{1,2})\\s*[/월]\\s*(?<date>\\d{1,2})(?![\\d/])일?");

/** The first of several words that occurs, as an offset in days. */
function takeOffset(line: Line, table: readonly [number, RegExp][], from: string): Period | undefined {
  for (const [offset, words] of table) {
    const match = line.take(words);
    if (match) return { due: addDays(from, offset), span: isSpan(match) };
  }
}

function takeWeekday(line: Line, now: string, monday: string): Period | undefined {
  const match = line.take(WEEKDAY);
  if (!match) return;
  const index = "월화수목금토일".indexOf(match.groups?.day ?? match.groups?.day2 ?? "");
  const thisWeek = addDays(monday, index);
  const next = NEXT_WEEK.test(match.groups?.week ?? "") || thisWeek < now;
  return { due: next ? addDays(thisWeek, 7) : thisWeek, span: isSpan(match) };
}

function takeNumeric(line: Line, now: string): Period | undefined {
  const match = NUMERIC.exec(line.text);
  if (!match) return;
  const inYear = (year: number) =>
    `${year}-${pad(Number(match.groups?.month))}-${pad(Number(match.groups?.date))}`;
  const year = parseD(now).getFullYear();
  const due = inYear(year) < now ? inYear(year + 1) : inYear(year);
  if (!isDay(due)) return;
  line.take(NUMERIC);
  return { due, span: isSpan(match) };
}

/** Takes the date words out of the line. The first rule that finds some decides. */
function takePeriod(line: Line, now: string): Period | undefined {
  const monday = mondayOf(now);
  const sunday = addDays(monday, 6);
  const number = (match: RegExpExecArray) => Number(match[1]);
  let match: RegExpExecArray | null;

  const relative = takeOffset(line, DAYS, now);
  if (relative) return relative;
  match = line.take(WEEKEND);
  if (match) return { due: now === sunday ? addDays(now, 5) : sunday, span: isSpan(match) };
  match = line.take(DAYS_AFTER);
  if (match) return { due: addDays(now, number(match)), span: false };
  match = line.take(WEEKS_AFTER);
  if (match) return { due: addDays(now, 7 * number(match)), span: false };
  match = line.take(DAYS_LONG);
  if (match) return { start: now, due: addDays(now, number(match) - 1), span: true };

  const week = takeWeekday(line, now, monday) ?? takeOffset(line, WEEKS, monday);
  if (week) return week;
  for (const [words, day] of MONTHS) {
    match = line.take(words);
    if (match) return { due: day(now), span: isSpan(match) };
  }
  if (line.take(SAME_DAY) ?? line.take(URGENT)) return { due: now, span: true };
  if (line.take(SOMETIME)) return { due: addDays(now, 7), span: true };
  return takeNumeric(line, now);
}

// "시안" is a draft and "시간" an hour long: neither tells the time.
const CLOCK =
  /(?:(?<part>오전|아침|새벽|오후|저녁|밤|낮)\s*)?(?:(?<![\d:])(?<hour>\d{1,2}):(?<minute>[0-5]\d)(?!\d)|(?<![\d:])(?<hour2>\d{1,2})\s*시(?![간안])(?:\s*(?<half>반)|\s*(?<minute2>\d{1,2})\s*분)?|(?<noon>정오))(?:\s*(?:에요|예요|이요|에|쯤|경|부터|께)(?![가-힣]))?/;

function takeTime(line: Line): string | null {
  const found = line.take(CLOCK)?.groups;
  if (!found) return null;
  if (found.noon) return "12:00";
  const written = Number(found.hour ?? found.hour2);
  const minute = found.half ? 30 : Number(found.minute ?? found.minute2 ?? 0);
  const morning = /오전|아침|새벽/.test(found.part ?? "");
  const later = found.part ? !morning && written < 12 : written >= 1 && written <= 7;
  const hour = morning ? written % 12 : later ? written + 12 : written % 24;
  return `${pad(hour)}:${pad(minute % 60)}`;
}

const KINDS: readonly [TaskKind, RegExp][] = [
  ["shoot", /촬영|녹화|생방|라이브|리허설|스튜디오/],
  ["meet", /미팅|면담|상담|인터뷰|면접|출장|방문|답사|외근|현장/],
  ["conf", /회의|브리핑|킥오프|통화|전화|콜|줌|zoom|구글 ?밋|화상/i],
];

/** The advertiser named in the text; of several the one with the longest name. */
function brandIn(text: string): string | null {
  let best: { id: string; length: number } | undefined;
  for (const { id, brand } of DB.crm) {
    const name = (brand ?? "").trim();
    if (name.length >= 2 && name.length > (best?.length ?? 0) && text.includes(name))
      best = { id, length: name.length };
  }
  return best?.id ?? null;
}

const escaped = (name: string): string => name.replace(/[\\^$.*+?()[\]{}|]/g, "\\$&");
const TOGETHER = /^(?:이랑|랑|하고|과|와)$/;

function teammateIn(text: string): Pick<ParsedLine, "who" | "whoRaw" | "whoMode"> {
  for (const { id, name } of DB.staff) {
    if (id === S.me || !name) continue;
    for (const called of name.length > 2 ? [name, name.slice(1)] : [name]) {
      if (!text.includes(called)) continue;
      const match = new RegExp(
        `(?:^|\\s)(${escaped(called)}(?:\\s*(?:님|씨|쌤|선배|프로))?(?:\\s*(이랑|랑|하고|과|와|에게|한테|께|이|가))?)(?=\\s|$)`,
      ).exec(text);
      if (!match) continue;
      const particle = match[2];
      const whoMode = !particle ? "unsure" : TOGETHER.test(particle) ? "with" : "ask";
      return { who: id, whoRaw: (match[1] ?? "").trim(), whoMode };
    }
  }
  return { who: null, whoRaw: null, whoMode: null };
}

const monthAndDay = (day: string): string => day.slice(5);

/** Reads a task typed in one line of Korean. Changes nothing; callers decide what to make of it. */
export function parseWhen(raw: string): ParsedLine {
  const now = today();
  const line = new Line(raw);
  const named = takePeriod(line, now);
  const time = takeTime(line);
  const period = named ?? (time ? { due: now, span: false } : undefined);

  const kind = KINDS.find(([, words]) => words.test(line.text))?.[0] ?? null;
  const crm = brandIn(line.text);
  const mate = teammateIn(line.text);
  const withoutMate = mate.whoRaw ? squeeze(line.text.replace(mate.whoRaw, () => " ")) : null;
  const unsure = mate.whoMode === "unsure";
  const text = (unsure ? line.text : (withoutMate ?? line.text)) || raw;

  const due = period?.due ?? null;
  const first = period?.start ?? (period?.span ? now : due);
  const start = first && due && first > due ? due : first;
  const place =
    !due || !start
      ? ""
      : start !== due
        ? `${monthAndDay(start)} ~ ${monthAndDay(due)}`
        : `${ddTxt(dDiff(now, due))} · ${monthAndDay(due)}`;
  return {
    ...mate,
    text,
    textNoWho: unsure ? withoutMate || raw : null,
    start,
    due,
    time,
    kind,
    crm,
    label: place && `${place}${time ? ` ${time}` : ""} 로 배치했어요`,
  };
}
