/** What lists show for somebody without a name. */
export const NO_NAME = "이름 없음";

const ADDRESS = /^[^\s@]+@[^\s@][^\s@.]*\.[^\s@]+$/;
const NUMBER = /^[+(]?\d[\d\s().-]{8,}$/;

/** What somebody is called. Where nobody has named them, records repeat their address or number, which is no name. */
export function calledName(name: string | null | undefined): string {
  const own = (name ?? "").trim();
  return own === NO_NAME || ADDRESS.test(own) || NUMBER.test(own) ? "" : own;
}

const TITLE = "(?:담당자|매니저|대표|팀장|실장|마케터|관계자)";

/**
 * Fills the places of a name for somebody who has none: a greeting and a heading do without it, any other sentence
 * speaks of "귀사".
 */
export function fillNameless(text: string, places: readonly string[]): string {
  const place = `(<b>)?\\{\\{(?:${places.join("|")})\\}\\}(</b>)?`;
  return text
    .replace(new RegExp(`^${place}\\s+|${place}\\s*(?=${TITLE})`, "g"), "")
    .replace(new RegExp(`${place}\\s*(?=님)`, "g"), "담당자")
    .replace(new RegExp(place, "g"), "$1귀사$2");
}
