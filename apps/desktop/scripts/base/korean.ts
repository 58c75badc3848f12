type Final = "none" | "rieul" | "other";

// How each digit ends when it is read aloud: 영 일 이 삼 사 오 육 칠 팔 구.
const DIGIT_FINAL: readonly Final[] = [
  "other",
  "rieul",
  "none",
  "other",
  "none",
  "none",
  "other",
  "rieul",
  "rieul",
  "none",
];

function finalOf(word: string): Final {
  const last = word.at(-1) ?? "";
  if (last >= "가" && last <= "힣") {
    const index = (last.charCodeAt(0) - 0xac00) % 28;
    return index === 0 ? "none" : index === 8 ? "rieul" : "other";
  }
  if (/\d/.test(last)) return DIGIT_FINAL[Number(last)] ?? "none";
  return /[lmnr]/i.test(last) ? "rieul" : "none";
}

const PAIRS = { 을: "를", 이: "가", 은: "는", 과: "와" } as const;
export type Particle = "을" | "를" | "이" | "가" | "은" | "는" | "과" | "와" | "로" | "으로";

/** The word with the fitting form of the particle: "업무를", "서울로", "「보람상점」을". Nobody reads quotes and brackets aloud. */
export function 조사(word: unknown, particle: Particle): string {
  const text = String(word ?? "").trim();
  const final = finalOf(text.replace(/[」』"'’”)\]]+$/, ""));
  if (particle === "로" || particle === "으로") return text + (final === "other" ? "으로" : "로");
  for (const [closed, open] of Object.entries(PAIRS))
    if (particle === closed || particle === open) return text + (final === "none" ? open : closed);
  return text + particle;
}

/** The fitting form alone, for a word that stands in markup of its own. */
export function particleOf(word: unknown, particle: Particle): string {
  const text = String(word ?? "").trim();
  return 조사(text, particle).slice(text.length);
}

const { compare } = new Intl.Collator("ko");

/** The consonant and vowel that a Korean name begins with, numbered in their order; 0 for any other name. */
function firstSound(name: string): number {
  const syllable = name.charCodeAt(0) - 0xac00;
  return syllable >= 0 && syllable < 11_172 ? Math.floor(syllable / 28) + 1 : 0;
}

/**
 * Names in the order in which people look for them. Thousands are compared at a draw: most begin with different sounds,
 * which is seen much sooner than the browser tells it.
 */
export function byName(a: string, b: string): number {
  const [first, second] = [firstSound(a), firstSound(b)];
  return first && second && first !== second ? first - second : compare(a, b);
}

/** What is known, in one line: "하린 · 대표". Whatever is missing leaves no gap. */
export const dotted = (...parts: readonly (string | number | false | null | undefined)[]): string =>
  parts.filter(Boolean).join(" · ");

/** The first of many by name, and how many more: "루안, 보람상점, 다솜하우스 외 2곳". */
export function firstOf(names: readonly string[], unit: string, most = 3): string {
  const more = names.length - most;
  return names.slice(0, most).join(", ") + (more > 0 ? ` 외 ${more}${unit}` : "");
}

/** An Enter that is meant: one that only ends the composition of a syllable is not. */
export const imeEnter = (event: KeyboardEvent): boolean =>
  event.key === "Enter" && !event.isComposing && event.keyCode !== 229;

/** The Latin letter on the key that was pressed: with the Korean input method on, K arrives as "ㅏ". */
export const letterOf = ({ key, code }: KeyboardEvent): string =>
  /^[a-z]$/i.test(key) ? key.toLowerCase() : (/^Key([A-Z])$/.exec(code)?.[1]?.toLowerCase() ?? "");
