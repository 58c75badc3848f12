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

/**
 * "씬 1.", "**씬 1**", "## 씬 1:", "[씬 1]", "🎬 장면 1.", "S#1.", "Scene 1". What follows names the scene. "S24 울트라" is
 * a telephone, and "(씬 1과 같은 거리)" a place.
 */
const HEAD =
  /^[ \t#*\->[\]<（(【\p{So}\p{M}]*(?:씬|장면|scene|s(?![ \t]*\d\d[^.:)\]]))[ \t]*(?:#[ \t]*)?(\d+)번?(?![\d\p{L}])[ \t]*[.\-:)\]>】]*/iu;
const MOST_SCENES = 200;

interface Head {
  at: number;
  number: number;
  heading: string;
}

/** The work that a schedule is for, or how it is called. */
const WORK =
  "촬영(?: 당일)?|편집|제작|작업|업로드|진행|전체|세부|상세|예상|향후|역산|주간|추천|권장|주요|캠페인|프로젝트|콘텐츠|섭외|외주|납품|검수|기준|까지의?|및";
/** Times, or what is seen and said: such a table or timeline is of the scene. */
const SEEN = String.raw`(?:\||[^\p{L}]*타임라인).*(?:화면|대사|\d초|\b0:)`;
const HEADING = String.raw`(?=#+ |[■□◆]|[*[【].*[*\]】]$)`;
/** No sentence goes on like this. */
const NAMED = String.raw`$|은 (?:다음|아래)|입니다| ?(?:및|안내|계획|제안|구분|[\d:：([\])】>*|/·&–—-])`;
/**
 * It is named first in its line, in a heading, or behind the work that it is for: "일정: 9월 3일", "**추천 일정**", "촬영 일정
 * (30초 릴스)", "|시기|일정|비고|". "여행 일정", "일정이 빡빡해도" and "자막: 바쁜 일정" are of the scene.
 */
const SCHEDULE = new RegExp(
  String.raw`^(?!${SEEN})(?:\((?=촬영|제작|일정))?(?:[^\p{L}:：(]*|${HEADING}[^:：(]*|[^:：(]*(?:${WORK}|[a-z\d|]) ?)(?:일정|스케줄|타임라인|schedule|timeline)표?(?:${NAMED})`,
  "iu",
);

/**
 * Where a number comes again, another list begins: the script behind a short outline, or when each scene is shot. That
 * may be longer than the script, but the schedule is named above it. Heads without a line between them are an outline.
 */
function scenesAmong(heads: readonly Head[], lines: readonly string[]): readonly Head[] {
  const lists: Head[][] = [[]];
  const length = (list: readonly Head[]): number => (list.at(-1)?.at ?? 0) - (list[0]?.at ?? 0);
  for (const head of heads) {
    const list = lists.at(-1) ?? [];
    const above = lines.slice((list.at(-1)?.at ?? 0) + 1, head.at);
    if (!list.some(({ number }) => number === head.number)) list.push(head);
    else if (length(list) >= list.length && above.some((line) => SCHEDULE.test(line))) break;
    else lists.push([head]);
  }
  const most = Math.max(...lists.map(length));
  return lists.find((list) => !most || length(list) * 2 > most) ?? heads;
}

/** What is for us may stand before that, or in its place: "**제작 노트**", "예상 비용: 30만원", "※ 광고주에겐 비공개". */
const FOR_US =
  /^[^\p{L}\d(（]*(?:(?:촬영|제작|편집|예상|내부) ?(?:팁|준비물?|노트|비용|예산|메모|참고(?: ?사항)?|정보|포인트(?=[\s:*]*$))(?=[\s*\])】>]*(?:$|[:：(])))|광고주.*비공개|내부용/u;
const RULED = /^[*_=–—─━-]{3,}$/;

/** Where the last scene is over: at the schedule, at what is for us, at a ruled line, or at a heading that ranks with its own. */
function endOf(lines: readonly string[], last: number): number {
  const rank = /^#+/.exec(lines[last] ?? "")?.[0].length ?? 6;
  const signs = [HEAD, SCHEDULE, FOR_US, new RegExp(`^#{1,${rank}} `)];
  const isOver = (line: string, at: number): boolean =>
    // Right below the head, it only underlines that.
    signs.some((sign) => sign.test(line)) || (RULED.test(line) && at > last + 1);
  const end = lines.findIndex((line, at) => at > last && isOver(line, at));
  return end < 0 ? lines.length : end;
}

const textOf = (lines: readonly string[]): string => lines.join("\n").trim();
const paragraphs = (...texts: string[]): string => texts.filter(Boolean).join("\n\n");

function pieceOf(heading: string, body: readonly string[]): DraftScene {
  const lines = body.map((line) => line.trim()).filter((line) => line && !RULED.test(line));
  const isAct = (line: string) => /^[([（【]/.test(line);
  return {
    act: [heading.trim(), ...lines.filter(isAct)].filter(Boolean).join("\n"),
    line: lines.filter((line) => !isAct(line)).join("\n"),
  };
}

export function scParseRaw(draft: string): ScriptDraft {
  const lines = draft.split("\n").map((line) => line.trimEnd());
  const heads = lines.flatMap((line, at): Head[] => {
    const [head, number] = HEAD.exec(line) ?? [];
    return head ? [{ at, number: Number(number), heading: line.slice(head.length) }] : [];
  });
  const scenes = scenesAmong(heads, lines);
  const [first, last] = [scenes[0], scenes.at(-1)];
  if (!first || !last) return { parts: [], rest: textOf(lines) };

  const end = endOf(lines, last.at);
  const parts: ScriptDraft["parts"] = [];
  for (const [order, { at, number, heading }] of scenes.entries()) {
    const slot = number >= 1 && number <= MOST_SCENES ? number - 1 : order;
    parts[slot] = pieceOf(heading, lines.slice(at + 1, scenes[order + 1]?.at ?? end));
  }
  return { parts, rest: paragraphs(textOf(lines.slice(0, first.at)), textOf(lines.slice(end))) };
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
