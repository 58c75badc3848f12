import { firstOf, 조사 } from "../../base/korean";

const NAMED = 4;

/** People look for these in their table. */
export const MOST_SKIPPED = 20;

/** Says which cells a table brings without what stood in them. */
export const lostText = (cells: readonly string[]): string =>
  cells.length ? `엑셀에서 잘려 와 넣지 않는 칸: ${firstOf(cells, "칸", MOST_SKIPPED)}` : "";

/** Says which columns of a table nothing is taken from. */
export const unreadText = (columns: readonly string[]): string =>
  columns.length ? `안 읽는 칸: ${columns.join(" · ")}` : "";

/** The words of a column that nobody here understands, each once; empty without any. */
export function unreadWords(
  cells: readonly (string | undefined)[],
  isRead: (word: string) => boolean,
): string {
  const words = [...new Set(cells.map((cell = "") => cell.trim()))].filter((word) => word && !isRead(word));
  const named = words.slice(0, NAMED).map((word) => `「${word}」`);
  const more = words.length - named.length;
  return `${named.join(" · ")}${more > 0 ? ` 외 ${more}개` : ""}`;
}

/** Says which telephone numbers of a table will not be taken in; empty without any. */
export function unreadPhones(
  cells: readonly (string | undefined)[],
  isRead: (phone: string) => boolean,
): string {
  const words = unreadWords(cells, isRead);
  return words && `연락처 ${조사(words, "는")} 번호로 읽지 못해 넣지 않아요`;
}

/** Says which names of a column nobody and nothing here has; empty without any. */
export function unknownNames(
  what: string,
  cells: readonly (string | undefined)[],
  known: readonly string[],
): string {
  const words = unreadWords(cells, (word) => known.includes(word));
  return words && `${what} ${조사(words, "는")} 찾지 못해 넣지 않아요`;
}
