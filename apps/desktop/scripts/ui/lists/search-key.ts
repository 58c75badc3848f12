import { asSeen } from "../../../../../contracts/values";

/**
 * What people look for by typing is found while they still type: "강나" finds "강남", and "간" finds "가나". Companies are
 * found however their name is written: its blanks and its legal form do not count.
 */

/**
 * It says how a company is registered, not who it is. The Korean ones are written without a blank as well; the others
 * are words of their own: "Inchwood" keeps its "inc".
 */
const LEGAL_FORM =
  /㈜|\([주유재사]\)|(?<=^|\s)(?:주식회사|유한회사|[주유재사]\))|(?:주식회사|유한회사)(?=\s|$)|(?<=^|\s)(?:co\.?,?\s*ltd|inc|ltd|co|corp|llc|gmbh)\.?(?=\s|$)/gi;
export const withoutLegalForm = (name: string): string => asSeen(name).replace(LEGAL_FORM, " ");

const wordsIn = (text: string): string[] => text.split(/\s+/).filter(Boolean);

// The closing consonants ㄱ to ㅎ, each as the opening ones it is typed with.
const FINALS =
  "ᄀ ᄁ ᄀᄉ ᄂ ᄂᄌ ᄂᄒ ᄃ ᄅ ᄅᄀ ᄅᄆ ᄅᄇ ᄅᄉ ᄅᄐ ᄅᄑ ᄅᄒ ᄆ ᄇ ᄇᄉ ᄉ ᄊ ᄋ ᄌ ᄎ ᄏ ᄐ ᄑ ᄒ".split(
    " ",
  );
const CONSONANTS = "ㄱㄲㄴㄷㄸㄹㅁㅂㅃㅅㅆㅇㅈㅉㅊㅋㅌㅍㅎ";
const GA = 0xac00;
const FINAL_FORMS = 28;
const PER_CONSONANT = 21 * FINAL_FORMS;

/** Any syllable that opens with the consonant. */
const opening = (consonant: number): string => {
  const from = GA + consonant * PER_CONSONANT;
  return `[${String.fromCharCode(from)}-${String.fromCharCode(from + PER_CONSONANT - 1)}]`;
};

const literal = (sign: string): string => sign.replace(/[^\p{L}\p{N}]/u, "\\$&");

/** What the sign typed last may become: "ㄴ" any 나…, "나" 날, "간" 가나…, "업" 없. */
function growing(sign: string): string {
  if (CONSONANTS.includes(sign)) return `(?:${sign}|${opening(CONSONANTS.indexOf(sign))})`;
  if (!/[가-힣]/.test(sign)) return literal(sign);
  const index = sign.charCodeAt(0) - GA;
  const final = index % FINAL_FORMS;
  const withFinal = (at: number): string => String.fromCharCode(GA + index - final + at);
  if (!final) return `[${sign}-${withFinal(FINAL_FORMS - 1)}]`;
  const letters = FINALS[final - 1] ?? "";
  const longer = FINALS.flatMap((form, at) => (form.startsWith(letters) ? [withFinal(at + 1)] : []));
  const moved = letters.charCodeAt(letters.length - 1) - 0x1100;
  return `(?:[${longer.join("")}]|${withFinal(FINALS.indexOf(letters.slice(0, -1)) + 1)}${opening(moved)})`;
}

/** The signs in a row, or with blanks between them from the beginning of a word on. */
function standsIn(signs: readonly string[]): RegExp {
  const all = [...signs.slice(0, -1).map(literal), growing(signs.at(-1) ?? "")];
  const inRow = all.join("");
  // A single sign has no blanks between: looking for it in both ways takes several times as long.
  if (all.length === 1) return new RegExp(inRow, "i");
  return new RegExp(`${inRow}|(?:(?<![가-힣\\w])|(?<=회사))${all.join("\\s*")}`, "i");
}

type Test = (text: string) => boolean;

/** Every word has to stand somewhere, or all of them together as one. */
function holds(words: readonly string[]): Test {
  const each = words.map((word) => standsIn([...word]));
  const whole = words.length > 1 ? standsIn([...words.join("")]) : undefined;
  return (text) => each.every((word) => word.test(text)) || !!whole?.test(text);
}

/** A test for texts as they stand: thousands may be gone through at every key. */
export function searchTexts(query: string): Test {
  const words = wordsIn(withoutLegalForm(query));
  const fits = holds(words.length ? words : wordsIn(asSeen(query)));
  return (text) => fits(asSeen(text));
}

/** Where a text, or one of its parts, "가을 촬영 · 한강", is just the name that was typed. */
function named(query: string): RegExp {
  const signs = [...wordsIn(withoutLegalForm(query)).join("")].map(literal);
  // Never more than two: a text that repeats one a hundred times would be gone through for minutes.
  const beside = `\\s*(?:(?:${LEGAL_FORM.source})\\s*){0,2}`;
  return new RegExp(signs.length ? `(?:^| · )${beside}${signs.join("\\s*")}${beside}(?:$| · )` : "(?!)", "i");
}
/** A test for names: whether somebody is called just what was typed. */
export function isCalled(query: string): Test {
  const name = named(query);
  return (text) => name.test(asSeen(text));
}

/**
 * Enter takes the first of those that were found: who is called just so, "한강" before "한강상사", and "Blue Corner" for
 * "Blue Co" before any other Blue.
 */
export function namedFirst<One>(query: string, found: readonly One[], textOf: (one: One) => string): One[] {
  const [name, asTyped] = [named(query), holds(wordsIn(asSeen(query)))];
  const place = (text: string): number => {
    const at = text.search(name);
    return at >= 0 ? Number(at > 0) : asTyped(text) ? 2 : 3;
  };
  return found
    .map((one) => ({ one, at: place(asSeen(textOf(one))) }))
    .sort((a, b) => a.at - b.at)
    .map(({ one }) => one);
}
