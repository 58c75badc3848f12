import { dDiff, today } from "../../base/dates";
import { DB, S } from "../../core/store";
import { namesIn, takeWhen, without } from "./when-words";
import { ddTxt, type TaskKind } from "./work";
import { kindIn } from "./work-words";

/** What one typed line tells about a task. */
export interface ParsedLine {
  /** The line without its date, time and (when their part is clear) teammate words. */
  text: string;
  /** The same with every name still in it. */
  named: string;
  /** Only when the teammate's part is unclear: the text without them as well. */
  textNoWho: string | null;
  whoRaw: string | null;
  start: string | null;
  due: string | null;
  time: string | null;
  kind: TaskKind | null;
  who: string | null;
  /** Do it together, ask that person to do it, or not told. */
  whoMode: "with" | "ask" | "unsure" | null;
  crm: string | null;
  /** Where the task was placed, for the toast. Empty without a date. */
  label: string;
}

/** Two signs that belong to one word. */
const JOINED = /^(?:[가-힣]{2}|[a-z\d]{2})$/i;
/** A name begins a word: nobody speaks of "루담" in "크루담당자". */
function isNamed(text: string, name: string): boolean {
  for (let at = text.indexOf(name); at >= 0; at = text.indexOf(name, at + 1))
    if (!at || !JOINED.test(text.slice(at - 1, at + 1))) return true;
  return false;
}

/** The advertiser named in the text; of several the one with the longest name. */
function brandIn(text: string): string | null {
  let best: { id: string; length: number } | undefined;
  for (const { id, brand } of DB.crm) {
    const name = (brand ?? "").trim();
    if (name.length >= 2 && name.length > (best?.length ?? 0) && isNamed(text, name))
      best = { id, length: name.length };
  }
  return best?.id ?? null;
}

/** A "스튜디오" or a "드라이브" in a name makes no shoot. */
const withoutNames = (text: string): string =>
  namesIn(text).reduce((rest, name) => rest.replaceAll(name, " "), text);

const escaped = (name: string): string => name.replace(/[\\^$.*+?()[\]{}|]/g, "\\$&");
const TOGETHER = /^(?:이랑|랑|하고|과|와)$/;
/** "하린이에게" speaks to 하린: people add the syllable to a name that ends in a consonant. */
const FAMILIAR = "(?:이(?=에게|한테|하고|와|가))?";

interface Teammate extends Pick<ParsedLine, "who" | "whoRaw" | "whoMode"> {
  /** The text without the teammate's words. */
  rest: string;
}

function teammateIn(text: string): Teammate | undefined {
  for (const { id, name } of DB.staff) {
    if (id === S.me || !name) continue;
    for (const called of name.length > 2 ? [name, name.slice(1)] : [name]) {
      if (!text.includes(called)) continue;
      const match = new RegExp(
        `(?<=^|\\s)${escaped(called)}(?:\\s*(?:님|씨|쌤|선배|프로)|${FAMILIAR})(?:\\s*(?<particle>이랑|랑|하고|과|와|에게|한테|께|이|가))?(?=\\s|$)`,
      ).exec(text);
      if (!match) continue;
      const particle = match.groups?.particle;
      const whoMode = !particle ? "unsure" : TOGETHER.test(particle) ? "with" : "ask";
      return { who: id, whoRaw: match[0], whoMode, rest: without(text, match) };
    }
  }
}

const monthAndDay = (day: string): string => day.slice(5);

function placement(start: string, due: string, time: string | null): string {
  const days =
    start === due
      ? `${ddTxt(dDiff(today(), due))} · ${monthAndDay(due)}`
      : `${monthAndDay(start)} ~ ${monthAndDay(due)}`;
  return `${[days, time].filter(Boolean).join(" ")} 로 배치했어요`;
}

/**
 * Reads a task typed in one line of Korean. Changes nothing; callers decide what to make of it. Words like "내일" count
 * from `now`: for a message that is the day on which it was written.
 */
export function parseWhen(raw: string, now = today()): ParsedLine {
  const { text, days, time } = takeWhen(raw, now);
  const { start = null, due = null } = days ?? {};

  const { who = null, whoRaw = null, whoMode = null, rest = text } = teammateIn(text) ?? {};
  const unsure = whoMode === "unsure";
  return {
    text: (unsure ? text : rest) || raw,
    named: text || raw,
    textNoWho: unsure ? rest || raw : null,
    whoRaw,
    start,
    due,
    time,
    kind: kindIn(withoutNames(text)),
    who,
    whoMode,
    crm: brandIn(text),
    label: start && due ? placement(start, due, time) : "",
  };
}
