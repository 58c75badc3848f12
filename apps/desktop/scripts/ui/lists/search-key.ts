/**
 * Text as a search compares it: lower case, syllables taken apart into their letters. A half-typed syllable then
 * finds what it is about to become: "강나" finds "강남", and "간" finds "가나". Blanks go: people leave them out.
 */
// The closing consonants ㄱ to ㅎ, each as the opening ones it is typed with.
const FINALS =
  "ᄀ ᄁ ᄀᄉ ᄂ ᄂᄌ ᄂᄒ ᄃ ᄅ ᄅᄀ ᄅᄆ ᄅᄇ ᄅᄉ ᄅᄐ ᄅᄑ ᄅᄒ ᄆ ᄇ ᄇᄉ ᄉ ᄊ ᄋ ᄌ ᄎ ᄏ ᄐ ᄑ ᄒ".split(
    " ",
  );

export const searchKey = (text: string): string =>
  text
    .toLowerCase()
    .normalize("NFKD")
    .replace(/\s+/g, "")
    .replace(/[\u11a8-\u11c2]/g, (final) => FINALS[final.charCodeAt(0) - 0x11a8] ?? final);

/** "(주)루담" is looked for as "루담": few lists tell how a company is registered. */
const REGISTERED_AS = String.raw`\([주유]\)|㈜|(?:주식|유한)회사`;
function wordsIn(query: string): string[] {
  const text = query.normalize();
  const named = text.replace(new RegExp(REGISTERED_AS, "g"), " ");
  return (named.trim() ? named : text).split(/\s+/).filter(Boolean);
}

/** A test for keys: every word of the query has to stand somewhere in them. */
export function searchFor(query: string): (key: string) => boolean {
  const words = wordsIn(query).map(searchKey);
  return (key) => words.every((word) => key.includes(word));
}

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

/** The same test for texts as they stand, for going through thousands at every key. */
export function searchTexts(query: string): (text: string) => boolean {
  const tests = wordsIn(query).map((word) => {
    const signs = [...word];
    const last = growing(signs.pop() ?? "");
    const all = [...signs.map(literal), last];
    return new RegExp(`${all.join("")}|(?<![가-힣\\w])${all.join("\\s*")}`, "i");
  });
  return (text) => tests.every((test) => test.test(text.normalize()));
}

/** Enter takes the first of those that fit: who is called just so, "루담" before "루담상점". */
export function namedFirst<One>(query: string, found: One[], nameOf: (one: One) => string): One[] {
  const name = [...wordsIn(query).join("")].map(literal).join("\\s*");
  const beside = `(?:${REGISTERED_AS}|\\s)*`;
  const isIt = new RegExp(`^${beside}${name}${beside}$`, "i");
  const named = found.filter((one) => isIt.test(nameOf(one).normalize()));
  return named.length ? [...new Set([...named, ...found])] : found;
}
