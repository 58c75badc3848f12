import { addDays, fmt, isDay, pad, parseD, today } from "../../base/dates";
import { DB } from "../../core/store";
import { mondayOf } from "../week";

/** The text without one stretch of it. */
export const without = (text: string, { index, 0: words }: RegExpExecArray): string =>
  `${text.slice(0, index)} ${text.slice(index + words.length)}`.replace(/\s{2,}/g, " ").trim();

/** "지난 금요일" is behind us, and the second half of "2~4시" tells no beginning. "부탁해요~ 내일까지" is no range. */
const NO_DATE_AFTER = /(?:(?:지난|저번) ?[주달]? ?|[\d)시일월화수목금토] ?~ ?|\d-)$/;

/** The typed line while its words are being taken out one after another. */
class Line {
  /** "이주" in "이주영" is no week, nor "오늘" in the brand "오늘식탁" a day. */
  readonly #names: string[];

  constructor(public text: string) {
    const names = [
      ...DB.staff.map(({ name }) => name),
      ...DB.crm.map(({ brand }) => brand?.trim()),
      ...DB.influencers.map(({ name }) => name),
    ];
    this.#names = names.filter((name) => name?.length > 1 && text.includes(name));
  }

  /** Takes out the first place that matches, fits and cuts into no name. The pattern is a global one. */
  take(pattern: RegExp, fits: (match: RegExpExecArray) => boolean = () => true): RegExpExecArray | undefined {
    const match = [...this.text.matchAll(pattern)].find(
      (found) =>
        !NO_DATE_AFTER.test(this.text.slice(0, found.index)) && !this.#cutsName(found) && fits(found),
    );
    if (match) this.text = without(this.text, match);
    return match;
  }

  #cutsName({ index, 0: words }: RegExpExecArray): boolean {
    const end = index + words.length;
    return this.#names.some((name) => {
      const at = this.text.lastIndexOf(name, end - 1);
      return at >= 0 && at + name.length > index && (at < index || at + name.length > end);
    });
  }
}

// "중" alone would cut into "오늘 중요한 미팅".
const UNTIL =
  "까지는|까지요|까지만|까지 ?부탁|까지 ?주세요|까지|안으로|안에요|안에|안까지|내로요|내로|내에요|내에|이내로|이내에|이내|" +
  "중으로요|중으로|중에요|중에|중까지|중(?![가-힣])|전까지|전에|이전에|이전까지|까정|꺼정|부로";
/** What may still hang on a date word goes with it: "금요일에 촬영" is the task "촬영". */
const PARTICLE = "(?:(?:까지|에는|에도|에|부터|쯤|으로|로|자|은|는|도|의)(?=\\s|$))?";

type Groups = Readonly<Record<string, string | undefined>>;

interface DateRule {
  words: RegExp;
  /** The day that is meant; nothing when the words form no date. */
  day(now: string, groups: Groups): string | undefined;
  /** Whether the task runs from today to that day. Where it is not said, a deadline suffix tells. */
  span?: boolean;
}

const rule = (words: string, day: DateRule["day"], span?: boolean): DateRule => ({
  words: new RegExp(`(?:${words})${PARTICLE}`, "g"),
  day,
  span,
});
/** With a deadline suffix the task runs up to the day, without one it stands on it. */
const dated = (words: string, day: DateRule["day"]) => rule(`(?:${words})(?:\\s*(?<until>${UNTIL}))?`, day);
const onDay = (words: string, day: DateRule["day"]) => rule(words, day, false);
const upTo = (words: string, day: DateRule["day"]) => rule(words, day, true);

const inDays = (days: number) => (now: string) => addDays(now, days);
const fromMonday = (days: number) => (now: string) => addDays(mondayOf(now), days);
/** A day of this month or a later one; day 0 is the last of the month before. */
const inMonth = (months: number, date: number) => (now: string) =>
  fmt(new Date(parseD(now).getFullYear(), parseD(now).getMonth() + months, date));

function weekend(now: string, { next }: Groups): string {
  const sunday = addDays(mondayOf(now), 6);
  if (next) return addDays(sunday, 7);
  return now === sunday ? addDays(now, 5) : sunday;
}

function weekday(now: string, { later, next, day = "" }: Groups): string {
  const thisWeek = addDays(mondayOf(now), "월화수목금토일".indexOf(day));
  if (later) return addDays(thisWeek, 14);
  return next || thisWeek < now ? addDays(thisWeek, 7) : thisWeek;
}

/**
 * The next such day of the calendar, or the one of the year that is named: "2/30" and "13/45" are none. A range that
 * has begun is not put off by a year: "7/1~7/31 성과 리포트" tells what the task is about.
 */
function monthAndDate(now: string, { year, month, date, range }: Groups): string | undefined {
  const present = parseD(now).getFullYear();
  const years = year ? [2000 + Number(year)] : range ? [present] : [present, present + 1];
  const days = years.map((one) => `${one}-${pad(Number(month))}-${pad(Number(date))}`);
  return days.find((day) => day >= now && isDay(day));
}

/** "다음 달 10일"; one that has gone by is none. */
function dateOfMonth(now: string, { next, date = "" }: Groups): string | undefined {
  const day = inMonth(next ? 1 : 0, Number(date))(now);
  return day >= now && Number(day.slice(8)) === Number(date) ? day : undefined;
}

const NEXT_MONTH = "(?:다음 ?달|담달|익월|내달)";
const THIS_MONTH = "(?:이번 ?달|금월|이달)";
// Neither its middle nor one of its days.
const WHOLE = "(?!\\s*(?:중순|\\d+일))";
const NEXT_WEEK = "다음 ?주|담주|(?<!\\d)차주";
const WEEK_AFTER_NEXT = "다다음 ?주|다담주|담담주";
const WHICH_WEEK = `(?:(?<later>${WEEK_AFTER_NEXT})|(?<next>${NEXT_WEEK})|이번 ?주|금주)\\s*`;
// Neither "8월 2주차" nor "3/4분기" names a day.
const DATE =
  "(?<![\\d/])(?:(?:20)?(?<year>\\d{2})년\\s*)?(?<month>\\d{1,2})\\s*[/월]\\s*(?<date>\\d{1,2})" +
  `(?:일|(?![\\d/]|분기|(?<=월\\s*\\d+)(?!${UNTIL}|부터|에\\s)[가-힣]))(?=(?<range> ?~ ?\\d|-\\d)?)`;
const WEEKDAY = "[월화수목금토일]요일";
// Not the beginnings of "초안", "말씀", "3일 후기", "3일 내용", "3일 간단히".
const EARLY = "초(?![안대기과청])";
const LATE = "말일?(?!씀)";
const AFTER = "(?:뒤|후(?![기보속원반]))";
const WITHIN = "내(?![용부역일년레])로?";
const LONG = "(?:간(?![단판식담격])|동안)";

/** In this order: the first rule that finds its words decides. */
const DATES: readonly DateRule[] = [
  dated("그글피|글페|글피 ?다음 ?날", inDays(4)),
  dated("글피|모[레래] ?다음 ?날|다다다음 ?날", inDays(3)),
  dated("(?:내일|낼) ?모[레래]|글모[레래]|저모[레래]|모[레래]쯤|모[레래]|다다음 ?날|다담날", inDays(2)),
  // Neither "안내일정" nor "보낼 곳" names a day.
  dated("(?<!안)내일|(?<![가-힣])[낼넬]|명일|익일|담날|다음 ?날|이튿날", inDays(1)),
  // Nor "입금일", "해당일" or "오늘의식탁".
  dated("오늘(?!의[가-힣])|(?<![가-힣])(?:금일|당일)|투데이", inDays(0)),

  dated("(?:이번 ?|(?<next>다음 ?))?주말", weekend),

  // "9월 11일 내에" is that day, not eleven days on.
  onDay(`(?<!\\d|월\\s*)(?<days>\\d{1,3})\\s*일\\s*(?:${AFTER}|${WITHIN})`, (now, { days }) =>
    addDays(now, Number(days)),
  ),
  onDay(`(?<!\\d)(?<weeks>\\d{1,2})\\s*주\\s*${AFTER}`, (now, { weeks }) => addDays(now, 7 * Number(weeks))),
  // "금요일부터 3일간" does not begin today.
  upTo(`(?<!\\d|부터\\s*)(?<days>\\d{1,3})\\s*일\\s*${LONG}`, (now, { days }) =>
    addDays(now, Number(days) - 1),
  ),

  // "8월 14일 금요일" is that Friday, not the next one.
  dated(`${DATE}\\s*(?:${WEEKDAY}|\\([월화수목금토일](?:요일)?\\))`, monthAndDate),
  dated(`${WEEKDAY}\\s*\\(${DATE}\\)`, monthAndDate),
  // "일주일" is a week, not a Sunday.
  dated(`(?:${WHICH_WEEK})?(?<day>[월화수목금토일])(?:요일|욜|(?<!일)주일)`, weekday),
  dated(`${WHICH_WEEK}(?<day>[월화수목금토])(?=[\\s~]|$)`, weekday),
  // "광고주 초안" has no week in it.
  dated(`(?:다음 ?|(?<![가-힣]|이번 ))주 ?${EARLY}`, fromMonday(7)),
  dated(`다음 ?주 ${LATE}`, fromMonday(12)),
  dated(`(?:이번 ?|(?<![가-힣]))주 ${LATE}`, fromMonday(5)),
  dated(WEEK_AFTER_NEXT, fromMonday(18)),
  dated(NEXT_WEEK, fromMonday(11)),
  dated(`이번 ?주(?: ?${EARLY})?|금주|이주(?![일민])`, fromMonday(4)),

  // "익월 말" and "9월 말" are not the end of this month.
  dated(`${THIS_MONTH} ?${LATE}|(?<![\\d익])월말|(?<!(?:${NEXT_MONTH}|\\d월) ?)말일`, inMonth(1, 0)),
  dated(`${NEXT_MONTH} ?${EARLY}`, inMonth(1, 5)),
  dated(`(?:(?<next>${NEXT_MONTH})|${THIS_MONTH})\\s*(?<date>\\d{1,2})일`, dateOfMonth),
  dated(`${NEXT_MONTH}(?: ?${LATE}|${WHOLE})`, inMonth(2, 0)),
  dated(`${THIS_MONTH}${WHOLE}`, inMonth(1, 0)),

  upTo("(?:퇴근|점심) ?전|퇴근 ?(?=까지)|오[전후] ?중(?![요간])(?:으로)?|EOD|eod", inDays(0)),
  upTo(
    "급하게|급히|시급(?:하게|히)?|최대한 ?빨리|되는 ?대로|지금 ?바로|바로(?!가기)|즉시|ASAP|asap",
    inDays(0),
  ),
  upTo("조만간|빠른 ?시일 ?내(?:로)?|시간 ?날 ?때|여유 ?될 ?때", inDays(7)),

  dated(DATE, monthAndDate),
];

function takeDate(line: Line, now: string): { due: string; span: boolean } | undefined {
  for (const { words, day, span } of DATES) {
    const match = line.take(words, ({ groups = {} }) => !!day(now, groups));
    const due = match && day(now, match.groups ?? {});
    if (due) return { due, span: span ?? !!match.groups?.until };
  }
}

// "시안" is a draft, "시간" an hour long, "시즌" a season and "9:16" the shape of a video: none tells the time.
const CLOCK =
  /(?:(?<part>오전|아침|새벽|오후|저녁|밤|낮)\s*|(?!9:16))(?:(?<![\d:])(?<hour>\d{1,2}):(?<minute>[0-5]\d)(?!\d)|(?<![\d:])(?<hour2>\d{1,2})\s*시(?![간안즌])(?:\s*(?<half>반)|\s*(?<minute2>[0-5]?\d)\s*분)?|(?<noon>정오))(?:\s*정각)?(?:\s*(?:에요|예요|이요|(?:이?전)?까지|(?:이?전|쯤|경)?(?:에|으?로)|쯤|경|부터|께)(?![가-힣]))?/g;

function takeTime(line: Line): string | null {
  const found = line.take(CLOCK)?.groups;
  if (!found) return null;
  if (found.noon) return "12:00";
  const written = Number(found.hour ?? found.hour2);
  const minute = found.half ? 30 : Number(found.minute ?? found.minute2 ?? 0);
  const morning = /오전|아침|새벽/.test(found.part ?? "");
  const later = found.part ? !morning && written < 12 : written >= 1 && written <= 7;
  const hour = morning ? written % 12 : later ? written + 12 : written % 24;
  return `${pad(hour)}:${pad(minute)}`;
}

/** When a line says that something is to be done, and the line without the words that say so. */
export function takeWhen(text: string, now: string) {
  const line = new Line(text);
  const date = takeDate(line, now);
  const time = takeTime(line);
  return { text: line.text, date, time };
}

/** The text without any of its days and times, for whoever names what it asks for. */
export function withoutWhen(text: string, now = today()): string {
  const line = new Line(text);
  while (takeDate(line, now) || takeTime(line));
  return line.text;
}
