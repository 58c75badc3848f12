import { addDays, today } from "../../base/dates";
import { DB } from "../../core/store";
import { CLOCK, type Clock, clockOf } from "./clock-words";
import { DAYS, type DayRule, RANGE_ENDS } from "./day-words";
import { EVENT, WORK } from "./work-words";

type Place = Pick<RegExpExecArray, "index" | 0>;

/** The text without one stretch of it. */
export const without = (text: string, { index, 0: words }: Place): string =>
  `${text.slice(0, index)} ${text.slice(index + words.length)}`.replace(/\s{2,}/g, " ").trim();

/** Names that people know stand for themselves: "이주" in "이주영" is no week, nor "오늘" in the brand "오늘식탁" a day. */
export const namesIn = (text: string): string[] =>
  [
    ...DB.staff.map(({ name }) => name),
    ...DB.crm.map(({ brand }) => brand?.trim()),
    ...DB.influencers.map(({ name }) => name),
  ].filter((name) => name?.length > 1 && text.includes(name));

/**
 * "지난 금요일 3시" and "어제 3시" are behind us, "첫째 주 금요일" is some other week's, "매주 월요일 10시" comes again, and
 * the second half of "2~4시" tells no beginning. "부탁해요~ 내일까지" is no range.
 */
const NO_DAY_AFTER =
  /(?:(?:(?:지난|저번) ?[주달]?|매[주월달년]|격주|(?:[첫둘셋넷]째|마지막|\d) ?주차?) ?(?:[월화수목금토일](?:요일|욜)? ?)?|(?:어제|그제|그저께|아까) ?|[\d)시일월화수목금토] ?~ ?|\d-|일(?:이나|과|이랑|하고) ?)$/;

const KOREAN_AFTER = /^[가-힣]/;
const WORK_AFTER = new RegExp(`^(?:오[전후]|아침|점심|저녁|밤|새벽|${WORK}|${EVENT})`);
const WORK_BEFORE = new RegExp(`(?:${WORK}|${EVENT})$`);

/** Whether the words stand there as a day, and not as a piece of another word: "아모레퍼시픽", "내일투어". */
function isDayWord(text: string, { index, 0: words }: Place, kind: DayRule["kind"]): boolean {
  if (kind === "number") return true;
  const after = text.slice(index + words.length);
  const endsThere = !KOREAN_AFTER.test(after);
  const isInside = /[가-힣]/.test(text.charAt(index - 1));
  if (!isInside) return endsThere || (kind === "strong" && WORK_AFTER.test(after));
  if (kind === "weak" || !endsThere) return false;
  // "촬영내일까지", "촬영내일": typed in haste, and still clear.
  return /까지|부터/.test(words) || (/(?:오늘|내일)$/.test(words) && WORK_BEFORE.test(text.slice(0, index)));
}

interface Found extends Place {
  day: string;
  rule: DayRule;
  groups: Readonly<Record<string, string | undefined>>;
}

/** More signs than any words for a day have. */
const LONGEST_DAY = 24;

/** The typed line while its words are being taken out one after another. */
class Line {
  constructor(
    public text: string,
    private readonly names = namesIn(text),
  ) {}

  /** What follows a place, as a line of its own. */
  after({ index, 0: words }: Place): Line {
    return new Line(this.text.slice(index + words.length).slice(0, LONGEST_DAY), this.names);
  }

  /** The places that match and cut into no name. The pattern is a global one. */
  *places(pattern: RegExp): Generator<RegExpExecArray> {
    for (const match of this.text.matchAll(pattern))
      if (!NO_DAY_AFTER.test(this.text.slice(0, match.index)) && !this.#cutsName(match)) yield match;
  }

  *days(now: string, rules = DAYS): Generator<Found> {
    for (const rule of rules)
      for (const match of this.places(rule.words)) {
        const { index, 0: words, groups = {} } = match;
        const day = isDayWord(this.text, match, rule.kind) && rule.day(now, groups);
        if (day) yield { index, 0: words, day, rule, groups };
      }
  }

  cut(place: Place): void {
    this.text = without(this.text, place);
  }

  #cutsName({ index, 0: words }: Place): boolean {
    const end = index + words.length;
    return this.names.some((name) => {
      const at = this.text.lastIndexOf(name, end - 1);
      return at >= 0 && at + name.length > index && (at < index || at + name.length > end);
    });
  }
}

const NINE_MONTHS = 275;
/** What joins two days, without the blanks around it. */
const BESIDE = /^(?:[,·&/+]|이나|나|또는|혹은|및|와|과|하고)?\s*(?:또는|혹은)?$/;

interface Period {
  start: string;
  due: string;
}

/** Of the ranges that two days may form, the one that is not over. "3/1~9/30 캠페인" has begun, by August. */
function periodOf(first: Found, end: Found, now: string): Period | undefined {
  const isOfYear = first.groups.month && end.groups.month;
  const begun = isOfYear && first.rule.day(addDays(now, -NINE_MONTHS), first.groups);
  for (const start of [begun, first.day]) {
    if (!start) continue;
    // "토요일부터 수요일까지": the Wednesday after that Saturday.
    const due = end.rule.kind === "number" || end.day < start ? end.rule.day(start, end.groups) : end.day;
    if (due && due >= start && due >= now) return { start, due };
  }
}

/** "내일부터 금요일까지", "9/10~12": from the first day to the second. One that is over tells what the line is about. */
function takeRange(line: Line, now: string): Period | undefined {
  if (!/부터|[~∼～–-]/.test(line.text)) return undefined;
  for (const first of line.days(now)) {
    const { index, 0: words } = first;
    const [joint = ""] = /^\s*[~∼～–-]?\s*/.exec(line.text.slice(index + words.length)) ?? [];
    const isJoined = !!joint.trim();
    if (!isJoined && !words.endsWith("부터")) continue;
    for (const end of line.after({ index, 0: words + joint }).days(now, RANGE_ENDS)) {
      const period = !end.index && (isJoined || end.groups.until) && periodOf(first, end, now);
      if (!period) continue;
      line.cut({ index, 0: words + joint + end[0] });
      return period;
    }
  }
}

/** "8/27, 8/28 촬영", "화요일이나 수요일": no single day is meant. "수요일 9/2" says one day twice. */
const isOneOfMany = (text: string, one: Found, all: readonly Found[]): boolean =>
  all.some((other) => {
    const [first, second] = one.index < other.index ? [one, other] : [other, one];
    const between = text.slice(first.index + first[0].length, second.index).trim();
    const isBeside = first.index + first[0].length <= second.index && BESIDE.test(between);
    return isBeside && one.day !== other.day && !one.groups.until && !other.groups.until;
  });

/** Of several days the one that is a deadline: "금요일 미팅 자료 목요일까지". */
function takeDay(line: Line, now: string): Period | undefined {
  const all = [...line.days(now)];
  const places = all.filter((place) => place.day >= now && !isOneOfMany(line.text, place, all));
  const place = places.find(({ groups }) => groups.until) ?? places[0];
  if (!place) return undefined;
  line.cut(place);
  const { day: due, rule, groups } = place;
  return { start: (rule.span ?? groups.until) ? now : due, due };
}

const takeDate = (line: Line, now: string) => takeRange(line, now) ?? takeDay(line, now);

/** Whether the time goes with a day that the line is not about: "오늘 3시 미팅 자료 내일까지". */
const hasOwnDay = (line: Line, { index }: Place, now: string): boolean =>
  [...line.days(now)].some(
    (day) => /^\s*$/.test(line.text.slice(day.index + day[0].length, index)) && day.index < index,
  );

/** "2~4시" is at two. A task keeps no end, so the words stay, unless the whole line is cleared of them. */
function takeClock(line: Line, now: string, clears = false): Clock | undefined {
  for (const match of line.places(CLOCK)) {
    const { index, 0: words, groups = {} } = match;
    const after = line.text.slice(index + words.length);
    if (KOREAN_AFTER.test(after) && !WORK_AFTER.test(after)) continue;
    if (!clears && hasOwnDay(line, match, now)) continue;
    if (clears || !groups.to) line.cut(match);
    return clockOf(groups);
  }
}

/** Signs that stood around the words and now stand around nothing: "콘티 (내일까지)", "콘티, 금요일까지.", "내일까지!! 콘티". */
const tidy = (text: string): string =>
  text
    .replace(/[([【]\s*[)\]】]/g, " ")
    .replace(/^[\s,.·:!~–-]+|(?:\s*,|\s+[·:@~–-])[\s.!]*$/g, "")
    .replace(/\s{2,}/g, " ")
    .trim();

/** When a line says that something is to be done, and the line without the words that say so. */
export function takeWhen(text: string, now: string) {
  const line = new Line(text);
  const date = takeDate(line, now);
  const clock = takeClock(line, now);
  const { start, due } = date ?? { start: now, due: now };
  const nights = clock?.isNextDay ? 1 : 0;
  return {
    text: line.text === text ? text : tidy(line.text),
    time: clock?.time ?? null,
    days: (date || clock) && { start: addDays(start, start === due ? nights : 0), due: addDays(due, nights) },
  };
}

/** No message arranges more. One that repeats a day a thousand times would hold up whoever reads it. */
const MOST_PLACES = 20;

/** The text without any of its days and times, for whoever names what it asks for. */
export function withoutWhen(text: string, now = today()): string {
  const line = new Line(text);
  for (let left = MOST_PLACES; left > 0 && (takeDate(line, now) || takeClock(line, now, true)); left--);
  return line.text === text ? text : tidy(line.text);
}
