import type { Brand, BrandTags, Staff } from "../../../../../contracts";
import { addDays, today } from "../../base/dates";
import { DB } from "../../core/store";
import { CRM_TAGS } from "../words";
import { repliedOf } from "./memory";

/**
 * Finds advertisers by a sentence: "20대 여성 패션 브랜드 중 아직 연락 안 한 곳". Each piece that is understood narrows the
 * list and gets a label; what is left over is looked for as words.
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

const STAGE_WORDS: Readonly<Record<string, Brand["stage"]>> = {
  신규: "new",
  접촉: "contacted",
  협의: "nego",
  진행: "live",
  보류: "lost",
  무산: "lost",
};

type Test = (brand: Brand) => boolean;

/** Phrases for one thing, and what is said to be understood. */
const PHRASES: readonly (readonly [phrases: readonly string[], label: string, test: Test])[] = [
  [["아직 연락", "미접촉", "연락 안", "컨택 안"], "아직 연락 전", ({ stage }) => stage === "new"],
  [["답변", "회신", "응답"], "답변 온 곳", ({ id }) => repliedOf(id) === true],
  [["인스타 있", "인스타그램 있", "계정 있"], "인스타 보유", ({ instagram }) => !!instagram],
  [["홈페이지 있", "사이트 있"], "홈페이지 보유", ({ site }) => !!site],
  [["이메일 있", "메일 있"], "이메일 보유", ({ email }) => !!email],
  [["이메일 없", "메일 없"], "이메일 없음", ({ email }) => !email],
];

const GRADE = /(?<![a-z\d_])([sabc])\s*(?:등급|급)/;
const PERIOD = /(\d+)\s*(일|주|개월|달)/;
const DAYS: Readonly<Record<string, number>> = { 일: 1, 주: 7, 개월: 30, 달: 30 };

const STOP_WORDS = new Set(
  "브랜드 광고주 회사 업체 찾아 찾아줘 알려줘 보여줘 중에서 중에 같은 좋아할 좋아하는 만한".split(" "),
);

/** A condition that was understood, and the pieces of the sentence that said it. */
interface Understood {
  label: string;
  test: Test;
  used: readonly string[];
}

function* tagsIn(text: string): Generator<Understood> {
  for (const [group, { n, items }] of Object.entries(CRM_TAGS)) {
    const picked = new Map<string, string>();
    for (const item of items) {
      const said = [item, ...(NL_SYNONYM[item] ?? [])].find((word) => text.includes(word));
      if (said) picked.set(item, said);
    }
    if (!picked.size) continue;
    yield {
      label: `${n}: ${[...picked.keys()].join("·")}`,
      test: ({ tags }) => !!tags?.[group as keyof BrandTags]?.some((item) => picked.has(item)),
      used: [...picked.values()],
    };
  }
}

function* stagesIn(text: string): Generator<Understood> {
  // "미접촉" says the opposite, and has a phrase of its own.
  const said = text.replaceAll("미접촉", " ");
  for (const [word, key] of Object.entries(STAGE_WORDS))
    if (said.includes(word))
      yield { label: `단계: ${word}`, test: ({ stage }) => stage === key, used: [word] };
}

function* phrasesIn(text: string): Generator<Understood> {
  for (const [phrases, label, test] of PHRASES) {
    const said = phrases.find((phrase) => text.includes(phrase));
    if (said) yield { label, test, used: [said] };
  }
}

function* gradeIn(text: string): Generator<Understood> {
  const [said, letter] = GRADE.exec(text) ?? [];
  const grade = letter?.toUpperCase();
  if (said) yield { label: `등급 ${grade}`, test: ({ tier }) => tier === grade, used: [said] };
}

function* staffIn(text: string, staff: readonly Pick<Staff, "id" | "name">[]): Generator<Understood> {
  for (const { id, name } of staff) {
    const said = name.toLowerCase();
    if (said && text.includes(said))
      yield { label: `담당 ${name}`, test: ({ owner }) => owner === id, used: [said] };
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
    .filter((word) => word.length >= 2 && !STOP_WORDS.has(word));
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
  const text = sentence.trim().toLowerCase();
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
  const words = wordsLeft(
    text,
    understood.flatMap(({ used }) => used),
  );
  if (words.length) {
    hits.push(`검색어: ${words.join(" ")}`);
    tests.push((brand) => {
      const own = searchText(brand);
      return words.every((word) => own.includes(word));
    });
  }
  return { list: tests.length ? brands.filter((brand) => tests.every((test) => test(brand))) : brands, hits };
}
