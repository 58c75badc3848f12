import type { Brand, BrandTags, Staff } from "../../../../../contracts";
import { phoneIn } from "../../../../../contracts/phone";
import { addDays, today } from "../../base/dates";
import { dotted } from "../../base/korean";
import { DB, S } from "../../core/store";
import { searchTexts } from "../../ui/lists/search-key";
import { searchedAccount } from "../accounts";
import { CRM_TAGS } from "../words";
import { repliedOf } from "./memory";

/**
 * Finds advertisers by a sentence: "20대 여성 패션 브랜드 중 아직 연락 안 한 곳". Each piece that is understood narrows the
 * list and gets a label; what is left over is looked for as words. Whoever is called what was typed is found in any case:
 * "윤슬 코스메틱" is a name before it is a trade.
 */

/** Further words that mean a tag. */
const NL_SYNONYM: Readonly<Record<string, readonly string[]>> = {
  패션: ["옷", "의류", "어패럴", "스트릿", "스트리트"],
  뷰티: ["화장품", "코스메틱", "메이크업", "스킨케어"],
  푸드: ["음식", "식품", "에프앤비", "f&b", "카페", "외식"],
  리빙: ["가구", "인테리어", "홈"],
  테크: ["it", "아이티", "전자", "가전", "앱"],
  헬스: ["건강", "피트니스", "헬스케어", "운동"],
  스포츠: ["스포츠웨어", "athleisure"],
  반려: ["펫", "반려동물", "강아지", "고양이"],
  엔터: ["엔터테인먼트", "연예", "아이돌"],
  커머스: ["이커머스", "쇼핑몰", "온라인몰"],
  여성: ["여자", "우먼", "걸"],
  남성: ["남자", "맨"],
  "10대": ["틴", "청소년", "teen"],
  "20대": ["이십대", "20s", "영"],
  "30대": ["삼십대", "30s"],
  "40대+": ["사십대", "중년"],
  인스타: ["인스타그램", "ig", "instagram"],
  유튜브: ["유툽", "yt", "youtube"],
  틱톡: ["tiktok", "틱"],
  대기업: ["대형", "엔터프라이즈"],
  중견: ["중견기업", "미들"],
  스타트업: ["스타트업", "신생", "벤처"],
  소상공인: ["소상공", "자영업", "로컬"],
};

/** What the screens call each stage, and what people say. */
const STAGE_WORDS: Readonly<Record<string, Brand["stage"]>> = {
  신규: "new",
  접촉: "contacted",
  협의: "nego",
  협상: "nego",
  진행: "live",
  계약: "live",
  보류: "lost",
  무산: "lost",
};

type Test = (brand: Brand) => boolean;
type Condition = readonly [label: string, test: Test];

/** Phrases for one thing. Those that say the opposite have a group `not`. */
const PHRASES: readonly (readonly [phrase: RegExp, so: Condition, not?: Condition])[] = [
  [/미계약/, ["미계약", ({ stage }) => stage !== "live"]],
  [/아직 연락|미접촉|(?:연락|컨택) ?[안못](?! ?[온받])/, ["아직 연락 전", ({ stage }) => stage === "new"]],
  [
    /(?:답변|답장|회신|응답|답(?= ?(?:[안못] |없))|연락(?= ?[안못] ?[온받]))[은이도]? ?(?<not>[안못](?=[ 온받한하])|없|대기)?/,
    ["답변 온 곳", ({ id }) => repliedOf(id) === true],
    // Nobody waits for an answer from those who were never written to.
    ["답변 안 온 곳", ({ id, stage }) => stage !== "new" && repliedOf(id) !== true],
  ],
  [
    /(?:인스타그램|인스타|계정)[은이도]? ?(?:있|(?<not>없))/,
    ["인스타 보유", ({ instagram }) => !!instagram],
    ["인스타 없음", ({ instagram }) => !instagram],
  ],
  [
    /(?:홈페이지|사이트)[는가도]? ?(?:있|(?<not>없))/,
    ["홈페이지 보유", ({ site }) => !!site],
    ["홈페이지 없음", ({ site }) => !site],
  ],
  [
    /(?:이메일|메일)(?: ?주소)?[은이가도]? ?(?:있|(?<not>없))/,
    ["이메일 보유", ({ email }) => !!email],
    ["이메일 없음", ({ email }) => !email],
  ],
];

const GRADE = /(?<![a-z\d_])([sabc])\s*(?:등급|급)/;
const PERIOD = /(\d+)\s*(일|주|개월|달)/;
const DAYS: Readonly<Record<string, number>> = { 일: 1, 주: 7, 개월: 30, 달: 30 };

const STOP_WORDS = new Set(
  (
    "브랜드 광고주 회사 업체 기업 찾아 찾아줘 알려줘 보여줘 중에서 중에 중인 같은 좋아할 좋아하는 만한 " +
    "하는 있는 없는 아닌 말고 빼고 제외 담당 담당하는 아직 최근 받은 파는 이상 업종 타깃 채널 단계 단계인 완료"
  ).split(" "),
);

/** A condition that was understood, and the pieces of the sentence that said it. */
interface Understood {
  label: string;
  test: Test;
  used: readonly string[];
}

/** Short words stand in many others: "영" in "올리브영", "홈" in "홈페이지". They count as words of their own. */
const SHORT = 2;
const ALONE = "(?:은|는|이|가|을|를|도|과|와|랑|이랑|의)?(?![\\p{L}\\d])";
const says = (text: string, word: string): boolean =>
  text.includes(word) &&
  (word.length > SHORT || new RegExp(`(?<![\\p{L}\\d])${word}${ALONE}`, "u").test(text));

/** "유튜브 안 하는 곳", "패션 말고", "진행이 안 된 곳": the opposite of what was said just before. */
const TURNED =
  /^(?: ?계정| ?채널| ?브랜드| ?업체| ?담당| ?단계)?[은는이가을를도]? ?(?:[안못](?=[ 한하된되])|없|아닌|말고|빼고|제외)/;
const isTurned = (text: string, word: string): boolean =>
  TURNED.test(text.slice(text.indexOf(word) + word.length));

const condition = (text: string, label: string, test: Test, used: readonly string[]): Understood =>
  used.some((word) => isTurned(text, word))
    ? { label: `${label} 제외`, test: (brand) => !test(brand), used }
    : { label, test, used };

function* tagsIn(text: string): Generator<Understood> {
  for (const [group, { n, items }] of Object.entries(CRM_TAGS)) {
    const picked = items.flatMap((item) => {
      const synonyms = (NL_SYNONYM[item] ?? []).filter((word) => says(text, word));
      const said = [...(text.includes(item) ? [item] : []), ...synonyms];
      return said.length ? [{ item, said, isOut: said.some((word) => isTurned(text, word)) }] : [];
    });
    for (const isOut of [false, true]) {
      const some = picked.filter((one) => one.isOut === isOut);
      if (!some.length) continue;
      const names = new Set(some.map(({ item }) => item));
      const has: Test = ({ tags }) => !!tags?.[group as keyof BrandTags]?.some((item) => names.has(item));
      yield {
        label: `${n}: ${[...names].join("·")}${isOut ? " 제외" : ""}`,
        test: (brand) => has(brand) !== isOut,
        used: some.flatMap(({ said }) => said),
      };
    }
  }
}

function* stagesIn(text: string): Generator<Understood> {
  // "미접촉" and "미계약" say the opposite, and have phrases of their own. "계약서" is a paper.
  const said = text.replace(/미(?:접촉|계약)|계약서/g, " ");
  for (const [word, key] of Object.entries(STAGE_WORDS))
    if (said.includes(word)) yield condition(said, `단계: ${word}`, ({ stage }) => stage === key, [word]);
}

function* phrasesIn(text: string): Generator<Understood> {
  for (const [phrase, so, not = so] of PHRASES) {
    const match = phrase.exec(text);
    if (!match) continue;
    const [label, test] = match.groups?.not ? not : so;
    yield { label, test, used: [match[0]] };
  }
}

function* gradeIn(text: string): Generator<Understood> {
  const [said, letter] = GRADE.exec(text) ?? [];
  const grade = letter?.toUpperCase();
  if (said) yield condition(text, `등급 ${grade}`, ({ tier }) => tier === grade, [said]);
}

const MINE = /(?<!\p{L})(?:내|제)(?:가)? 담당/u;

function* staffIn(text: string, staff: readonly Pick<Staff, "id" | "name">[]): Generator<Understood> {
  const [mine] = MINE.exec(text) ?? [];
  if (mine) yield condition(text, "내 담당", ({ owner }) => owner === S.me, [mine]);
  for (const name of new Set(staff.map((one) => one.name))) {
    const said = name.toLowerCase();
    // Several colleagues may have it.
    const isTheirs: Test = ({ owner }) => staff.some((one) => one.id === owner && one.name === name);
    if (said && text.includes(said)) yield condition(text, `담당 ${name}`, isTheirs, [said]);
  }
}

/** When the advertiser was entered, not when anybody last spoke with them. */
function* periodIn(text: string, now: string): Generator<Understood> {
  const [said, count, unit = ""] = PERIOD.exec(text) ?? [];
  if (!said) return;
  const days = Number(count) * (DAYS[unit] ?? 1);
  const since = addDays(now, -days);
  yield {
    label: `최근 ${days}일`,
    test: ({ collectedAt, at }) => (collectedAt || at || "") >= since,
    used: [said],
  };
}

/** "서울에", "브랜드들은": the word without what hangs on it. */
const stemOf = (word: string): string =>
  word.replace(/(?<=..)(?:들?(?:에서|에게|에|[은는이가을를의과와도])|들|님)$/, "");

/**
 * What nobody has understood. All pieces are marked in the whole sentence and go together: taken out one by one,
 * "인스타" would leave the end of "인스타 있" behind as a word.
 */
function wordsLeft(text: string, used: readonly string[]): string[] {
  const signs = text.replace(/[,·]/g, " ").split("");
  for (const piece of used)
    for (let from = text.indexOf(piece); from >= 0; from = text.indexOf(piece, from + 1))
      signs.fill(" ", from, from + piece.length);
  return signs
    .join("")
    .split(/\s+/)
    .filter((word) => word.length >= 2 && !STOP_WORDS.has(word) && !STOP_WORDS.has(stemOf(word)));
}

/** Fewer digits stand in any number. */
const PHONE_DIGITS = 4;

/** Whoever's name, contact, address, account or telephone number holds all that was typed. */
function calledBy(typed: string): (brand: Brand) => boolean {
  const fits = searchTexts(typed);
  const digits = /^[\d\s()+.-]+$/.test(typed) ? phoneIn(typed) : "";
  return ({ brand, contact, email, instagram, phone }) =>
    fits(dotted(brand, contact, email, instagram)) ||
    (digits.length >= PHONE_DIGITS && phoneIn(phone).includes(digits));
}

const searchText = ({ brand, contact, memo, email, site, instagram, tags }: Brand): string =>
  [brand, contact, memo, email, site, instagram, ...Object.values(tags ?? {}).flat()].join(" ").toLowerCase();

export interface Found {
  list: readonly Brand[];
  /** What was understood, in words for the person. */
  hits: string[];
}

export function nlSearchCRM(
  sentence: string,
  brands: readonly Brand[],
  { staff = DB.staff as readonly Pick<Staff, "id" | "name">[], now = today() } = {},
): Found {
  const text = searchedAccount(sentence).trim().toLowerCase();
  const understood = [
    ...tagsIn(text),
    ...stagesIn(text),
    ...phrasesIn(text),
    ...gradeIn(text),
    ...staffIn(text, staff),
    ...periodIn(text, now),
  ];
  const hits = understood.map(({ label }) => label);
  const tests = understood.map(({ test }) => test);
  const left = wordsLeft(
    text,
    understood.flatMap(({ used }) => used),
  );
  if (left.length) {
    // "가온들" is a name, and nobody is called "서울에".
    const words = left.map((word) =>
      brands.some((brand) => searchText(brand).includes(word)) ? word : stemOf(word),
    );
    hits.push(`검색어: ${words.join(" ")}`);
    tests.push((brand) => {
      const own = searchText(brand);
      return words.every((word) => own.includes(word));
    });
  }
  if (!tests.length) return { list: brands, hits };
  const isCalled = calledBy(text);
  return {
    list: brands.filter((brand) => tests.every((test) => test(brand)) || isCalled(brand)),
    hits,
  };
}
