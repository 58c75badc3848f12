import { namesAmount } from "../../../../../contracts/amounts";
import { firstOf } from "../../base/korean";
import type { Change } from "../../ui/layers/ask";

/** One thing that leaves, as whoever gets it will read it: a letter, a message, a paper behind a link. */
export interface Piece {
  /** The same for the same reader or paper, whatever has changed. */
  id: string;
  /** As staff call it: "루안", "1차 제안서". */
  name: string;
  /** The address or number it goes to. */
  to?: string;
  text?: string;
}

export interface News {
  /** Changes that people are only told: somebody is left out, another address is used. */
  told: string[];
  /** Changes that people have to agree to first: a text reads otherwise, or something new goes along. */
  shown: Change[];
}

const MOST_LINES = 3;
const MOST_CHANGES = 3;
const LONGEST = 160;
/** How many characters are shown before the first difference of two lines. */
const LEAD = 40;
/** How many characters two lines have in common that begin alike. */
const START = 6;

const linesOf = (text = ""): string[] =>
  text
    .split("\n")
    .map((line) => line.replace(/\s+/g, " ").trim())
    .filter(Boolean);

/** The lines of a text that another one lacks. The same line may stand there twice. */
function without(lines: readonly string[], others: readonly string[]): string[] {
  const left = new Map<string, number>();
  for (const line of others) left.set(line, (left.get(line) ?? 0) + 1);
  return lines.filter((line) => {
    const count = left.get(line) ?? 0;
    left.set(line, count - 1);
    return count <= 0;
  });
}

/** A line as far as there is room for it, with the place in which it differs from the other one. */
function inSight(line = "", other = ""): string {
  let same = 0;
  while (same < line.length && line[same] === other[same]) same++;
  const start = same > LONGEST - LEAD ? same - LEAD : 0;
  const end = start + LONGEST;
  return `${start ? "…" : ""}${line.slice(start, end)}${end < line.length ? "…" : ""}`;
}

/** How a line begins, whatever its numbers: "총액 550만원" and "총액 990만원" are one line that has changed. */
const startOf = (line: string): string => line.replace(/[\d,]/g, "").slice(0, START);

type Pair = [was: string | undefined, now?: string];

/** Old lines beside new ones: those that begin alike, and the others in their order. */
function paired(was: readonly string[], is: readonly string[]): Pair[] {
  const rest = [...was];
  const alike = is.map((line) => {
    const at = rest.findIndex((old) => startOf(old) === startOf(line));
    return at < 0 ? undefined : rest.splice(at, 1)[0];
  });
  const beside = is.map((line, at): Pair => [alike[at] ?? rest.shift(), line]);
  return [...beside, ...rest.map((line): Pair => [line])];
}

/** Also where none is left: "총액 550만원" is "총액 협의" by now. */
const hasNewAmount = ([was, now]: Pair): boolean =>
  !!was && !!now && (namesAmount(now) || (namesAmount(was) && startOf(was) === startOf(now)));

/** The lines that differ. Of many, only a few are shown: amounts that have changed, the last ones with the total. */
function changedLines(before: string | undefined, now: string | undefined): NonNullable<Change["lines"]> {
  const [old, fresh] = [linesOf(before), linesOf(now)];
  const pairs = paired(without(old, fresh), without(fresh, old));
  const amounts = pairs.filter(hasNewAmount).slice(-MOST_LINES);
  const lines = [...amounts, ...pairs.filter((pair) => !hasNewAmount(pair))]
    .slice(0, MOST_LINES)
    .map(([was, is]) => ({ was: inSight(was, is), now: inSight(is, was) }));
  return pairs.length > MOST_LINES ? [...lines, { now: `외 ${pairs.length - MOST_LINES}줄` }] : lines;
}

/** "루안 외 2곳". */
const inBrief = (names: readonly string[]): string => firstOf(names, "곳", 1);

/** What is otherwise than it was. A change that reaches many is shown once. */
export function newsOf(before: readonly Piece[], now: readonly Piece[]): News {
  const known = new Map(before.map((piece) => [piece.id, piece]));
  const staying = new Set(now.map(({ id }) => id));
  const gone = before.filter(({ id }) => !staying.has(id));
  const moved = now.filter(({ id, to }) => known.has(id) && known.get(id)?.to !== to);
  const added = now.filter(({ id }) => !known.has(id));

  const changes = new Map<string, { names: string[]; lines: Change["lines"] }>();
  for (const { id, name, text } of now) {
    const old = known.get(id);
    if (!old || old.text === text) continue;
    const lines = changedLines(old.text, text);
    const key = JSON.stringify(lines);
    const others = changes.get(key)?.names ?? [];
    if (lines.length) changes.set(key, { names: [...others, name], lines });
  }
  const all = [...changes.values()];
  const more = all.slice(MOST_CHANGES).flatMap(({ names }) => names);
  const inShort = (pieces: readonly Piece[], how: string): string[] =>
    pieces.length ? [`${inBrief(pieces.map(({ name }) => name))} ${how}`] : [];
  return {
    told: [...inShort(gone, "제외"), ...inShort(moved, "새 연락처로")],
    shown: [
      ...inShort(added, "추가").map((what) => ({ what })),
      ...all.slice(0, MOST_CHANGES).map(({ names, lines }) => ({ what: inBrief(names), lines })),
      ...(more.length ? [{ what: `${inBrief(more)}도 바뀌었어요` }] : []),
    ],
  };
}

const CELL = /<\/t[dh]>/gi;
const BLOCK = /<br\b|<\/(?:p|tr|li|h\d|div|article|section|header|footer|aside)>/gi;

/** What a document says, line by line, without its looks and pictures. */
export function wordsOf(page: string): string {
  const text = page.replace(CELL, " $&").replace(BLOCK, "\n$&");
  const { body } = new DOMParser().parseFromString(text, "text/html");
  for (const hidden of body.querySelectorAll("style, script")) hidden.remove();
  return body.textContent ?? "";
}
