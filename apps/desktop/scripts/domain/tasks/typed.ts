import { add, type Outcome } from "../../core/records/save";
import { S } from "../../core/store";
import { CLOCK } from "./clock-words";
import type { ParsedLine } from "./parse-when";
import { newTask } from "./task";
import { timeTxt } from "./work";

/**
 * Makes a task of what `parseWhen` has read in a typed line. `partner` shares the work: without one the task is one's
 * own, and a name in the line is a part of its text.
 */
export function addTyped(line: ParsedLine, partner?: string | null): Promise<Outcome> {
  const { start, due, time, kind, crm } = line;
  return add(
    "tasks",
    newTask({
      text: partner ? (line.textNoWho ?? line.text) : line.named,
      owners: partner ? [S.me, partner] : [S.me],
      start,
      due,
      time,
      kind,
      crm,
    }),
  );
}

/** What a colleague is asked for. A request has no time of day of its own, so the words keep it. */
export function requestText(line: ParsedLine): string {
  const text = line.textNoWho ?? line.text;
  // "2~4시 촬영" tells it already.
  return [text.search(CLOCK) < 0 && timeTxt(line), text].filter(Boolean).join(" ");
}
