import { addDays, fmt, isDay, pad, parseD } from "../../base/dates";
import { mondayOf } from "../week";
import { EVENT, WORK } from "./work-words";

/** The words for days that a typed line may hold, and the day each of them means. */

// "중" alone would cut into "오늘 중요한 미팅".
const UNTIL =
  "까지는|까지요|까지만|까지 ?부탁(?![가-힣])|까지 ?주세요|까지|안으로|안에요|안에|안까지|내로요|내로|내에요|내에|이내로|이내에|이내|" +
  "중으로요|중으로|중에요|중에|중까지|중(?![가-힣])|전까지|전에|이전에|이전까지|까정|꺼정|부로";
/** What may still hang on a date word goes with it: "금요일에 촬영" is the task "촬영". */
const PARTICLE = "(?:부터|(?:까지|에는|에도|에|쯤|으로|로|자|은|는|도)(?![가-힣]))?";

type Groups = Readonly<Record<string, string | undefined>>;

export interface DayRule {
  words: RegExp;
  /** The day that is meant, which may have gone by; nothing when the words form no date. */
  day(now: string, groups: Groups): string | undefined;
  /** Whether the task runs from today to that day. Where it is not said, a deadline suffix tells. */
  span?: boolean;
  /**
   * Where the words may stand. "오늘" begins a word and may have the work behind it ("오늘촬영"). A weak one is a word of
   * its own: "예금주" and "당일치기" have none. Numbers stand anywhere.
   */
  kind: "strong" | "weak" | "number";
}

/** "오늘의 메뉴" is the name of a series. */
const rule = (kind: DayRule["kind"], words: string, day: DayRule["day"], span?: boolean): DayRule => ({
  words: new RegExp(`(?:${words})(?!의)${PARTICLE}`, "g"),
  day,
  span,
  kind,
});
/** With a deadline suffix the task runs up to the day, without one it stands on it. "내일(금)" says it twice. */
const dated = (kind: DayRule["kind"], words: string, day: DayRule["day"]) =>
  rule(kind, `(?:${words})(?:\\s*\\([월화수목금토일](?:요일)?\\))?(?:\\s*(?<until>${UNTIL}))?`, day);
const strong = (words: string, day: DayRule["day"]) => dated("strong", words, day);
const weak = (words: string, day: DayRule["day"]) => dated("weak", words, day);
const number = (words: string, day: DayRule["day"]) => dated("number", words, day);
const soon = (words: string, day: DayRule["day"]) => rule("weak", words, day, true);

const inDays = (days: number) => (now: string) => addDays(now, days);
const fromMonday = (days: number) => (now: string) => addDays(mondayOf(now), days);
/** A day of this month or a later one; day 0 is the last of the month before. */
const inMonth = (months: number, date: number) => (now: string) =>
  fmt(new Date(parseD(now).getFullYear(), parseD(now).getMonth() + months, date));

/** A day of this week. At the weekend, when it is over, what is left of the week. */
const thisWeek = (days: number) => (now: string) => {
  const day = fromMonday(days)(now);
  return day < now ? fromMonday(6)(now) : day;
};

function weekend(now: string, { next }: Groups): string {
  const sunday = addDays(mondayOf(now), 6);
  if (next) return addDays(sunday, 7);
  return now === sunday ? addDays(now, 5) : sunday;
}

/** "이번 주 화요일 회의록" is about a day that has gone by, "이번 주 화요일까지" is still to come. */
function weekday(now: string, { later, next, present, day = "", until }: Groups): string {
  const inWeek = addDays(mondayOf(now), "월화수목금토일".indexOf(day));
  if (later) return addDays(inWeek, 14);
  return next || (inWeek < now && (!present || until)) ? addDays(inWeek, 7) : inWeek;
}

/** For so many days a date counts as gone by: "8/20 촬영본" in late August is no day of next year. */
const PAST_DAYS = 90;

/** The day of the calendar that is nearest ahead, or the one of the year that is named: "2/30" and "13/45" are none. */
function monthAndDate(now: string, { year, month, date }: Groups): string | undefined {
  const since = addDays(now, -PAST_DAYS);
  const first = parseD(since).getFullYear();
  const years = year ? [2000 + Number(year)] : [first, first + 1];
  const days = years.map((one) => `${one}-${pad(Number(month))}-${pad(Number(date))}`);
  return days.find((day) => (year || day >= since) && isDay(day));
}

/** "다음 달 10일"; one that has gone by is none. */
function dateOfMonth(now: string, { next, date = "" }: Groups): string | undefined {
  const day = inMonth(next ? 1 : 0, Number(date))(now);
  return Number(day.slice(8)) === Number(date) ? day : undefined;
}

/** "28일": of this month, or of the next that has one. Beside a mere event only of this one: "15일 촬영" may be over. */
function dateAlone(now: string, { date = "", event, nights }: Groups): string | undefined {
  // "2박 3일" is how long a trip takes, "2박 28일부터" when it begins.
  if ([1, 2].includes(Number(date) - Number(nights))) return undefined;
  const days = (event ? [0] : [0, 1, 2]).map((months) => inMonth(months, Number(date))(now));
  return days.find((day) => day >= now && Number(day.slice(8)) === Number(date));
}

const NEXT_MONTH = "(?:다음 ?달|담달|익월|내달)";
const THIS_MONTH = "(?:이번 ?달|금월|이달)";
// Neither its middle nor one of its weeks or days.
const WHOLE = "(?!\\s*(?:중순|\\d+일|[첫둘셋넷]째|마지막))";
const NEXT_WEEK = "다음 ?주|담주|(?<!\\d)차주";
const WEEK_AFTER_NEXT = "다다음 ?주|다담주|담담주";
// "예금주" has no week in it.
const THIS_WEEK = "(?:이번 ?주|(?<![가-힣])금주)";
const WHICH_WEEK = `(?:(?<later>${WEEK_AFTER_NEXT})|(?<next>${NEXT_WEEK})|(?<present>${THIS_WEEK}))\\s*`;
// Neither "다음 주 화, 목" nor a day of this week that has gone by.
const WHOLE_WEEK = "(?!\\s*(?:[월화수목금토]{1,3}(?:[\\s,·/]|$)|[월화수목금토일](?:요일|욜)))";
// Neither "8월 2주차" nor "3/4분기" names a day, nor "1/2 크기". "1월 5일자" is what a paper bears.
const DATE =
  "(?<![\\d/])(?:(?:20)?(?<year>\\d{2})년\\s*)?(?<month>\\d{1,2})\\s*[/월]\\s*(?<date>\\d{1,2})" +
  `(?:일(?!자)|(?![\\d/일]|분기|\\s*(?:정도|크기|사이즈|분량|수준|지점|가격|컷|완료)|(?<=월\\s*\\d+)(?!${UNTIL}|부터|에\\s)[가-힣]))`;
const WEEKDAY = "[월화수목금토일]요일";
// Not the beginnings of "초안", "말씀", "3일 후기", "3일 내용", "3일 간단히".
const EARLY = "초(?![안대기과청])";
const LATE = "말일?(?!씀)";
const AFTER = "(?:뒤|후(?![기보속원반]))";
const WITHIN = "(?:내(?![용부역일년레])로?|안에|안으로)";
const LONG = "(?:간(?![단판식담격])|동안)";
/** Not the day of something that was named before: "촬영 당일 준비물", "행사 다음 날". */
const OWN =
  "(?<!(?:촬영|녹화|방송|행사|회의|미팅|이벤트|발표|오픈|런칭|계약|구매|주문|결제|출고|배송|정산|입금|방문|업로드|게시)일? ?)";
/** What shops promise. */
const NO_DELIVERY = "(?! ?(?:배송|출고|도착|할인|구매|시공|수령|치기))";

/** "모래" is sand. Many write the day so: then a time, an ending or work follows. */
const SLIP =
  "(?<!(?:고양이|강아지|반려[동묘견]물?|냥이|벤토나이트|두부|카사바|바다|해변|놀이)용? ?)모래(?=까지|\\s*(?:오[전후]|\\d)" +
  `|\\s+(?!리뷰|구매|발주|건|모델|브랜드|광고주|클라이언트|고객사)(?:${EVENT}|${WORK}))`;

const AT_TIME = "\\s*(?:오[전후]|아침|점심|저녁|밤|낮|새벽)?\\s*\\d{1,2}(?::\\d\\d|\\s*시(?![간안즌리]))";
/** "28일 3시 미팅" and "28일까지" name a date, "30일 챌린지", "2일 촬영" and "기간 7일~10일 소요" how long something takes. */
const LASTING =
  "챌린지|루틴|플랜|무료|체험|이벤트|프로그램|코스|습관|완성|다이어트|만에|정도|이상|이내|이하|[간전후뒤치분째]|짜리";
const DATE_ALONE =
  "(?<![\\d월]\\s*|기간[은이을]?\\s*(?!\\d+일(?:까지|부터|\\s?~\\s*\\d+일)(?!\\s*(?:정도|소요|걸[려리린립])))|[dD]-|\\d일?\\s?[/.~-]\\s*|\\d\\s?[,·&]\\s?)" +
  "(?<=(?<nights>\\d{1,2})박\\s*|)(?<date>\\d{1,2})일" +
  "(?=까지|부터|로 (?:변경|옮|미[뤄뤘루]|연기|조정|확정|잡)|에(?!\\s*(?:한|\\d+) ?[번회편개])(?![가-힣])|\\s*~\\s*\\d{1,2}일" +
  `|${AT_TIME}` +
  `|\\s*(?:오[전후]|아침|저녁|밤|새벽)\\s|(?<=\\d\\d일)(?!\\s*(?:${LASTING}))(?:\\s+[^\\s\\d]+){0,2}\\s*(?<event>${EVENT}))`;

/** In this order: the first rule that finds its words decides. */
export const DAYS: readonly DayRule[] = [
  strong("그글피|글페|글피 ?다음 ?날", inDays(4)),
  strong("글피|모[레래] ?다음 ?날|다다다음 ?날", inDays(3)),
  strong(
    `(?:내일|낼) ?모[레래]|글모[레래]|저모[레래]|모[레래]쯤|(?<!아)모레|${SLIP}|다다음 ?날|다담날`,
    inDays(2),
  ),
  // Neither "행사 안내일" nor "보낼 곳" and "광고 낼 곳" name a day.
  strong("(?:오늘 ?)?(?<!안)내일", inDays(1)),
  weak("[낼넬](?! ?(?:곳|것|거|건|수|때|만|예정|계획|사람|분|돈|비용))|명일|담날", inDays(1)),
  weak(`${OWN}(?:익일|다음 ?날|이튿날)${NO_DELIVERY}`, inDays(1)),
  strong("(?<!어제 ?)오늘", inDays(0)),
  weak(`금일|투데이|${OWN}당일${NO_DELIVERY}`, inDays(0)),

  weak("(?:이번 ?(?:주 ?)?|금(?:주 ?)?|(?<next>다음 ?(?:주 ?)?))?주말", weekend),

  // "9월 11일 내에" is that day, not eleven days on.
  rule(
    "number",
    `(?<!\\d|월\\s*)(?<days>\\d{1,3})\\s*일\\s*(?:${AFTER}|${WITHIN})`,
    (now, { days }) => addDays(now, Number(days)),
    false,
  ),
  rule(
    "number",
    `(?<!\\d)(?<weeks>\\d{1,2})\\s*주\\s*(?:${AFTER}|${WITHIN})`,
    (now, { weeks }) => addDays(now, 7 * Number(weeks)),
    false,
  ),
  // "금요일부터 3일간" does not begin today.
  rule(
    "number",
    `(?<!\\d|부터\\s*)(?<days>\\d{1,3})\\s*일\\s*${LONG}`,
    (now, { days }) => addDays(now, Number(days) - 1),
    true,
  ),

  // "8월 14일 금요일" is that Friday, not the next one.
  number(`${DATE}\\s*(?:${WEEKDAY}|\\([월화수목금토일](?:요일)?\\))`, monthAndDate),
  number(`${WEEKDAY}\\s*\\(${DATE}\\)`, monthAndDate),
  number(`(?<![\\d월/]\\s*)(?<date>\\d{1,2})일\\s*(?:${WEEKDAY}|\\([월화수목금토일](?:요일)?\\))`, dateAlone),
  // "일주일" is a week, not a Sunday.
  strong(`(?:${WHICH_WEEK})?(?<day>[월화수목금토일])(?:요일|욜|(?<!일)주일)`, weekday),
  strong(`${WHICH_WEEK}(?<day>[월화수목금토])(?=[\\s~]|까지|$)`, weekday),
  strong(`(?<!\\d)(?<day>[월화수목금토])(?=${AT_TIME})`, weekday),
  // "광고주 초안" has no week in it.
  strong(`(?:다음 ?|(?<!이번 |금))주 ?${EARLY}`, fromMonday(7)),
  strong(`다음 ?주 ${LATE}`, fromMonday(12)),
  strong(`(?:이번 ?|(?<![가-힣])금)?주 ${LATE}`, thisWeek(5)),
  strong(WEEK_AFTER_NEXT, fromMonday(18)),
  strong(`다음 ?주${WHOLE_WEEK}`, fromMonday(11)),
  weak(`(?:담주|(?<!\\d)차주)${WHOLE_WEEK}`, fromMonday(11)),
  strong(`${THIS_WEEK}(?: ?${EARLY})?${WHOLE_WEEK}`, thisWeek(4)),
  // "이주 뒤" is two weeks on, and "이주 여성" have come from abroad.
  weak("이주(?!자| ?(?:뒤|후|간|동안|여성|노동|가정|배경|민))", thisWeek(4)),

  // "익월 말" and "9월 말" are not the end of this month.
  weak(`${THIS_MONTH} ?${LATE}|(?<![\\d익])월말|(?<!(?:${NEXT_MONTH}|\\d월) ?)말일`, inMonth(1, 0)),
  weak(`${NEXT_MONTH} ?${EARLY}`, inMonth(1, 5)),
  number(`(?:(?<next>${NEXT_MONTH})|${THIS_MONTH})\\s*(?<date>\\d{1,2})일`, dateOfMonth),
  weak(`${NEXT_MONTH}(?: ?${LATE}|${WHOLE})`, inMonth(2, 0)),
  weak(`${THIS_MONTH}${WHOLE}`, inMonth(1, 0)),

  soon("(?:퇴근|점심) ?전|퇴근 ?(?=까지)|오[전후] ?중(?:으로)?|EOD|eod", inDays(0)),
  // What follows something else is not done at once: "촬영 후 바로".
  soon(
    "급하게|급히|시급(?:하게|히)?(?! ?\\d)|최대한 ?빨리|되는 ?대로|지금 ?바로|ASAP|asap|" +
      `(?<!(?:[후뒤면고]|직후) )바로(?! ?(?:위|아래|옆|앞|뒤|다음))|즉시${NO_DELIVERY}`,
    inDays(0),
  ),
  soon("조만간|빠른 ?시일 ?내(?:로)?|시간 ?날 ?때|여유 ?될 ?때", inDays(7)),

  number(DATE, monthAndDate),
  number(DATE_ALONE, dateAlone),
];

/** Behind the "~" of a range the month or the "요일" need not be said again: "9/10~12", "월~수". */
export const RANGE_ENDS: readonly DayRule[] = [
  ...DAYS,
  number(
    "(?<![^])(?<date>\\d{1,2})일?(?![\\d가-힣:%./~]|[A-Za-z]\\b|,\\d{3}|\\s*(?:시|개|명|만|번|편|회|차|종|컷|분|초))",
    dateAlone,
  ),
  strong("(?<![^])(?<day>[월화수목금토일])(?![가-힣])", weekday),
];
