/** What people type in haste, in the order in which it is put right. */
const TYPO: readonly [RegExp, string][] = [
  [/ㅂㅌ/g, "부탁"],
  [/ㅎㅇㅌ/g, "화이팅"],
  [/ㄱㅅ+/g, "감사"],
  [/ㄳ+/g, "감사"],
  [/ㅅㄱ+/g, "수고"],
  [/ㅎㅇ/g, "안녕"],
  [/ㅇㅋ/g, "오케이"],
  [/ㅇㅇ/g, "응"],
  [/ㄴㄴ/g, "아니"],
  [/ㅈㅅ/g, "죄송"],
  [/마니마니/g, "많이"],
  // "마니아" is a lover of something, "가마니" a sack.
  [/(?<![가-힣])마니(?![가-힣])/g, "많이"],
  [/넵넵/g, "네"],
  [/부탁드림/g, "부탁드립니다"],
  [/부탁여/g, "부탁해요"],
  [/해주셈/g, "해주세요"],
  [/해주셩|해주샤|해주셔요/g, "해주세요"],
  [/부탁드료|부탁드러요/g, "부탁드려요"],
  [/[것거]\s?같|것\s?ㄱ샅|걋같/g, "것 같"],
  [/함다|합니당|함니다/g, "합니다"],
  [/했슴다|했심다/g, "했습니다"],
];

/** Puts shorthand and typing errors right: "자료 ㅂㅌ" is "자료 부탁". */
export function fixTypo(text: string | null | undefined): string {
  const repaired = TYPO.reduce((line, [typed, meant]) => line.replace(typed, meant), text ?? "");
  // Single letters before a syllable are what is left of a slip.
  return repaired
    .replace(/(?<![ㄱ-ㅎㅏ-ㅣ])[ㄱ-ㅎㅏ-ㅣ]+(?=[가-힣])/g, "")
    .replace(/\s{2,}/g, " ")
    .trim();
}
