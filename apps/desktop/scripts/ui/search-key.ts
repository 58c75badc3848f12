/**
 * Text as a search compares it: lower case, syllables taken apart into their letters. A half-typed syllable then
 * finds what it is about to become: "강나" finds "강남", and "간" finds "가나".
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
    .replace(/[\u11a8-\u11c2]/g, (final) => FINALS[final.charCodeAt(0) - 0x11a8] ?? final);

/** A test for keys: every word of the query has to stand somewhere in them. */
export function searchFor(query: string): (key: string) => boolean {
  const words = searchKey(query).split(/\s+/);
  return (key) => words.every((word) => key.includes(word));
}
