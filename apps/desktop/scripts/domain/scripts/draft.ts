import type { Scene, Script } from "../../../../../contracts";
import { DB } from "../../core/store";
import type { Sources } from "../papers";
import { isWritten, scGet, scriptScenes, scSet } from "./scenes";

/**
 * The machine's draft of a script, taken apart into scenes. It is asked to head each scene with "씬 1. 이름" and to end
 * with the days of the shoot; it keeps to the numbers, while names and signs vary.
 */
export type DraftScene = Required<Pick<Scene, "act" | "line">>;

export interface ScriptDraft {
  /** By the number of the scene, from 0. A scene that the draft leaves out is missing. */
  parts: (DraftScene | undefined)[];
  /** What belongs to no scene: the idea before the first, the schedule after the last. */
  rest: string;
}

/** "씬 1.", "**씬 1**", "## 씬 1:", "[씬 1]", "장면 1.", "S#1.", "Scene 1". */
const HEAD =
  /^[ \t#*\->[\]<（(【]*(?:씬|장면|scene|s[ \t]*#|(?<bare>s))[ \t]*#?[ \t]*(?<number>\d+)[ \t]*[.\-:)\]>】]*(?<heading>.*)$/i;
const MOST_SCENES = 200;

interface Head {
  at: number;
  number: number;
  heading: string;
}

function headsIn(lines: readonly string[]): Head[] {
  const heads: Head[] = [];
  for (const [at, line] of lines.entries()) {
    const { bare, number, heading = "" } = HEAD.exec(line)?.groups ?? {};
    // "S24 울트라로 찍으면" speaks of a telephone.
    const isNext = Number(number) === (heads.at(-1)?.number ?? 0) + 1;
    if (number && (!bare || isNext)) heads.push({ at, number: Number(number), heading });
  }
  return heads;
}

/** "일정 금액 이상 사면" and "(스케줄표를 들고)" are of the script: in a heading the word stands at an end. */
const SCHEDULE =
  /(?:일정|스케줄|타임라인|schedule|timeline)표?\s*(?:안내|계획|안)?\s*(?:[\])）】*|:：(–—-]|$)/i;
const SCHEDULE_FIRST =
  /^(?:촬영|편집|제작)?\s*(?:및|·|,)?\s*(?:촬영|편집)?\s*(?:일정|스케줄|타임라인)표?\s*(?:안내|계획|안)?\s*(?:[:：(–—-]|\d{1,2}\s*[/월.]|$)/;
/** Headings, bold lines, rows of a table and lines in brackets. */
const SET_APART = /^#{1,6}[ \t]|^\*\*.*\*\*$|^\|.*\|.*\||^[[(（【].*[\])）】]$/;

const isSchedule = (line: string): boolean => {
  const text = line.trim();
  return SCHEDULE_FIRST.test(text) || (SET_APART.test(text) && SCHEDULE.test(text));
};

const textOf = (lines: readonly string[]): string => lines.join("\n").trim();
const paragraphs = (...texts: string[]): string => texts.filter(Boolean).join("\n\n");

function pieceOf(heading: string, body: readonly string[]): DraftScene {
  const lines = body.map((line) => line.trim()).filter(Boolean);
  const isAct = (line: string) => /^[([（【]/.test(line);
  return {
    act: [heading.trim(), ...lines.filter(isAct)].filter(Boolean).join("\n"),
    line: lines.filter((line) => !isAct(line)).join("\n"),
  };
}

export function scParseRaw(draft: string): ScriptDraft {
  const lines = draft.replaceAll("\r", "").split("\n");
  const heads = headsIn(lines);
  const [first] = heads;
  if (!first) return { parts: [], rest: textOf(lines) };

  const headed = new Set(heads.map(({ at }) => at));
  const found = lines.findIndex((line, at) => at > first.at && !headed.has(at) && isSchedule(line));
  const end = found < 0 ? lines.length : found;
  const parts: ScriptDraft["parts"] = [];
  for (const [order, { at, number, heading }] of heads.entries()) {
    const next = heads[order + 1]?.at ?? lines.length;
    const slot = number >= 1 && number <= MOST_SCENES ? number - 1 : order;
    parts[slot] = pieceOf(heading, lines.slice(at + 1, Math.min(next, end)));
  }
  return { parts, rest: paragraphs(textOf(lines.slice(0, first.at)), textOf(lines.slice(end))) };
}

/** Stands above what the draft has beside its scenes. Advertisers read a note only down to it. */
export const DRAFT_REST = "── AI 초안에서 씬에 못 담은 글 ──";

/** The draft heads a scene with its name, which stands beside the scene already. */
const withoutName = (act: string, name: string): string =>
  act === name || act.startsWith(`${name}\n`) ? act.slice(name.length + 1) : act;

/**
 * Puts the draft into the scenes that nobody has written, and once into the note what no scene takes. The draft itself
 * stays. Answers how many places changed, so that a script that is opened again and again is saved once.
 */
export function scFillFromRaw(script: Script): number {
  const { parts, rest } = scParseRaw(script.raw ?? "");
  let changes = 0;
  let used = 0;
  for (const { block, names } of scriptScenes(script))
    for (const [index, name] of names.entries()) {
      const piece = parts[index];
      if (!piece?.act && !piece?.line) continue;
      used = Math.max(used, index + 1);
      const act = withoutName(piece.act, name);
      if ((!act && !piece.line) || isWritten(scGet(script, block, index))) continue;
      if (act) scSet(script, block, index, "act", act);
      if (piece.line) scSet(script, block, index, "line", piece.line);
      changes++;
    }
  const left = parts
    .slice(used)
    .filter((piece) => piece !== undefined)
    .map(({ act, line }, order) => [`[씬 ${used + order + 1}]`, act, line].filter(Boolean).join("\n"));
  const extra = paragraphs(rest, ...left);
  if (!extra || script.note?.includes(DRAFT_REST)) return changes;
  script.note = paragraphs(script.note?.trim() ?? "", DRAFT_REST, extra);
  return changes + 1;
}

/**
 * A script that was made by hand takes the draft of the advertiser's inquiry, unless that inquiry has a script: the next
 * one is about something else. From then on it is the inquiry's script, in the programme that a person has chosen.
 */
function takeDraft(script: Script, { inquiries, scripts }: NonNullable<Sources["records"]>): boolean {
  const { id, inq, crm, raw, usp } = script;
  if (raw?.trim() || script.script?.trim()) return false;
  const isTaken = (inquiry: string, its: string | null) =>
    scripts.some((other) => other.id !== id && (other.inq === inquiry || other.id === its));
  const inquiry = inq
    ? inquiries.find((one) => one.id === inq)
    : inquiries.find((one) => !!crm && one.crmId === crm && !isTaken(one.id, one.scriptId));
  if (!inquiry?.script?.trim()) return false;
  Object.assign(script, { inq: inquiry.id, raw: inquiry.script, usp: usp || inquiry.usp || "" });
  if (!inq) script.scenes = { ...script.scenes, __head: { ...script.scenes?.__head, fmtOk: "1" } };
  return true;
}

/** What happens when a script is opened: a draft that has come since is taken, and sorted into the empty scenes. */
export function sortDraft(script: Script, records: NonNullable<Sources["records"]> = DB): boolean {
  const isTaken = takeDraft(script, records);
  return scFillFromRaw(script) > 0 || isTaken;
}
