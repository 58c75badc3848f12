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

/** "씬 1.", "**씬 1**", "## 씬 1:", "[씬 1]", "🎬 장면 1.", "S#1.", "Scene 1". What follows names the scene. */
const HEAD =
  /^[ \t#*\->[\]<（(【\p{So}\p{M}]*(?:씬|장면|scene|s[ \t]*#|(?<bare>s))[ \t]*(?:#[ \t]*)?(?<number>\d+)[ \t]*[.\-:)\]>】]*/iu;
const MOST_SCENES = 200;

interface Head {
  at: number;
  number: number;
  heading: string;
}

function headsIn(lines: readonly string[]): Head[] {
  const heads: Head[] = [];
  for (const [at, line] of lines.entries()) {
    const [head = "", ...groups] = HEAD.exec(line) ?? [];
    const [bare, digits] = groups;
    const number = Number(digits);
    // "S24 울트라로 찍으면" speaks of a telephone.
    const isNext = number === (heads.at(-1)?.number ?? 0) + 1;
    if (head && (!bare || isNext)) heads.push({ at, number, heading: line.slice(head.length) });
  }
  return heads;
}

/** A schedule by its name. "타임라인 0~5초" speaks of the scene. */
const SCHEDULE = String.raw`(?:일정|스케줄|타임라인(?![ :(]*\d+(?::\d|(?:[~-]\d+)?초))|schedule|timeline)`;
const WORK = "(?:촬영|편집|제작|업로드|전체|예상)";
/** It comes first in its line, and only days or a remark follow: "일정이 빡빡해도" is spoken. */
const SCHEDULE_FIRST = new RegExp(
  `^(?:${WORK}[ ·,/]*(?:및 ?)?)*${SCHEDULE}표? ?(?:안내|계획|제안|요약|안)? ?(?:[:：(\\])】>–—/·&-]|및 |\\d{1,2} ?[/월.]|$)`,
  "i",
);
/** It may stand anywhere in a heading, and where its days are announced: "다음은 촬영 일정입니다:". */
const SCHEDULE_HEADED = new RegExp(`^#{1,6} .*${SCHEDULE}|${WORK} ?${SCHEDULE}.*[:：]$`, "i");

function isSchedule(text: string): boolean {
  // Drafts may hold thousands of blanks in a row.
  const line = text.trim().replace(/\s+/g, " ");
  // "5. 촬영 일정", "■ 일정표", "**일정**: 9월 3일".
  const words = line.replaceAll("*", "").replace(/^[^\p{L}]+/u, "");
  return !HEAD.test(line) && (SCHEDULE_FIRST.test(words) || SCHEDULE_HEADED.test(line));
}

/**
 * Where the numbers begin again, there is more than one list of scenes: an outline before the script is far shorter, and
 * one behind it tells when each is shot.
 */
function scenesAmong(heads: readonly Head[]): readonly Head[] {
  const lists: Head[][] = [[]];
  for (const head of heads) {
    const list = lists.at(-1) ?? [];
    if (list.slice(0, -1).some(({ number }) => number === head.number)) lists.push([head]);
    else list.push(head);
  }
  const length = (list: readonly Head[]): number => (list.at(-1)?.at ?? 0) - (list[0]?.at ?? 0);
  const most = Math.max(...lists.map(length));
  return lists.find((list) => length(list) * 2 > most) ?? heads;
}

/** "---" parts as a blank line does. */
const GAP = /^[\s*_=–—-]*$/;
/** Directions, and tables of what is seen and said, stand in any scene. */
const OF_SCENE = /^(?:[([（【].*[)\]）】]|\|.*(?:화면|대사|자막).*)$/;
const DIRECTION = "()";
/** What tells a line's kind: a heading as a whole, who speaks, or the sign of an item or a table. */
const SIGN = /^(?:#.*|[^:：.!?]{1,12}[:：]|\d+[.)] |[^\p{L}\d])/u;
const NAME = /.[:：]$/;
/** "또 만나요", "진짜?": people talk like this. Notes end as "30만원" or "진행합니다" do. */
const TALKS = /[요죠까네지자야어!?]["”’)!?.~…]*$/;

interface Line {
  at: number;
  sign: string;
  talks: boolean;
}

function paragraphsIn(lines: readonly string[], from: number, to: number): Line[][] {
  const found: Line[][] = [[]];
  let above = "";
  for (let at = from; at < to; at++) {
    const text = (lines[at] ?? "").replaceAll("**", "").trim();
    const [sign = ""] = OF_SCENE.test(text) ? [DIRECTION] : (SIGN.exec(text) ?? []);
    if (GAP.test(text)) found.push([]);
    // The first row of a table tells what it is about.
    else if (!text.startsWith("|") || !above.startsWith("|"))
      found.at(-1)?.push({ at, sign, talks: TALKS.test(text) });
    above = text;
  }
  return found.filter(({ length }) => length);
}

/**
 * Where the last scene is over. A head ends the others, and behind this one stands what is for us, under any heading or
 * none. So it is built like the others: of the same kinds of lines, and longer only where somebody goes on talking.
 */
function endOf(lines: readonly string[], scenes: readonly Head[], to: number): number {
  const others = scenes.map(({ at }, order) => paragraphsIn(lines, at + 1, scenes[order + 1]?.at ?? to));
  const [first = [], ...more] = others.pop() ?? [];
  const usual = new Set([DIRECTION, ...others.flat(2).map(({ sign }) => sign)]);
  const heading = first.find(({ sign }) => /^[#|]/.test(sign) && !usual.has(sign));
  if (heading) return heading.at;

  for (const { sign } of first) usual.add(sign);
  const most = Math.max(...others.map(({ length }) => length));
  const speaks = ({ sign, talks }: Line): boolean => NAME.test(sign) && (talks || usual.has(sign));
  // Where the others are one paragraph each, "수정이 필요하면 말씀해 주세요!" is said to us.
  const isSaid = (line: Line): boolean => speaks(line) || (line.talks && most !== 1);
  const goesOn = (paragraph: readonly Line[], order: number): boolean =>
    paragraph.every((line) => usual.has(line.sign) || speaks(line)) &&
    (order + 1 < most || paragraph.some(isSaid));
  const behind = more.find((paragraph, order) => !goesOn(paragraph, order));
  return behind?.[0]?.at ?? to;
}

const textOf = (lines: readonly string[]): string => lines.join("\n").trim();
const paragraphs = (...texts: string[]): string => texts.filter(Boolean).join("\n\n");

function pieceOf(heading: string, body: readonly string[]): DraftScene {
  const lines = body.map((line) => line.trim()).filter((line) => !GAP.test(line));
  const isAct = (line: string) => /^[([（【]/.test(line);
  return {
    act: [heading.trim(), ...lines.filter(isAct)].filter(Boolean).join("\n"),
    line: lines.filter((line) => !isAct(line)).join("\n"),
  };
}

export function scParseRaw(draft: string): ScriptDraft {
  const lines = draft.replaceAll("\r", "").split("\n");
  const heads = headsIn(lines);
  const [top] = heads;
  if (!top) return { parts: [], rest: textOf(lines) };

  const plan = lines.findIndex((line, at) => at > top.at && isSchedule(line));
  const to = plan < 0 ? lines.length : plan;
  const scenes = scenesAmong(heads.filter(({ at }) => at < to));
  const [from = 0, last = 0] = [scenes[0]?.at, scenes.at(-1)?.at];
  const behind = heads.find(({ at }) => at > last)?.at ?? to;
  const end = endOf(lines, scenes, Math.min(to, behind));
  const parts: ScriptDraft["parts"] = [];
  for (const [order, { at, number, heading }] of scenes.entries()) {
    const slot = number >= 1 && number <= MOST_SCENES ? number - 1 : order;
    parts[slot] = pieceOf(heading, lines.slice(at + 1, scenes[order + 1]?.at ?? end));
  }
  return { parts, rest: paragraphs(textOf(lines.slice(0, from)), textOf(lines.slice(end))) };
}

/** Stands above what the draft has beside its scenes. */
export const DRAFT_REST = "── AI 초안에서 씬에 못 담은 글 ──";

/** The draft heads a scene with its name, often behind a dash. It stands beside the scene already. */
function withoutName(act: string, name: string): string {
  const text = act.replace(/^[–—] */, "");
  return text === name || text.startsWith(`${name}\n`) ? text.slice(name.length + 1) : text;
}

/** Signs for bold print, which nobody draws here. */
const withoutBold = (text: string): string => text.replaceAll("**", "").trim();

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
      const act = withoutName(withoutBold(piece.act), name);
      const line = withoutBold(piece.line);
      if ((!act && !line) || isWritten(scGet(script, block, index))) continue;
      if (act) scSet(script, block, index, "act", act);
      if (line) scSet(script, block, index, "line", line);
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
