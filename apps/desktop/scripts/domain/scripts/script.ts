import {
  type Campaign,
  newId,
  type ProgramKey,
  programKeyByName,
  programOf,
  programRows,
  type Scene,
  type Script,
  type ScriptBlock,
  type ScriptHead,
} from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { today } from "../../base/dates";
import { dotted } from "../../base/korean";
import { DB, find, S } from "../../core/store";
import type { Sources } from "../papers";
import { scFillFromRaw } from "./draft";
import { presetFromChannels } from "./programme";
import { isWritten, placesIn, scenesOf, scGet, scriptScenes } from "./scenes";

export const blockOf = (preset: ProgramKey): ScriptBlock => ({
  id: newId(),
  preset,
  title: programOf(preset)?.n ?? "콘텐츠",
  rows: programRows(preset),
});

interface ScriptFields extends Partial<Script> {
  /** The programme that gives the scenes. Without it, the one for which the inquiry's draft was written. */
  preset?: ProgramKey;
}

/**
 * A script of the present person. It opens with the draft of an inquiry that is named, its scenes written already. No
 * other is looked up: the next script of an advertiser is about something else.
 */
export function newScript(
  { preset, ...fields }: ScriptFields = {},
  { inquiry, records = DB, now = today() }: Sources = {},
): Script {
  const crm = fields.crm ?? inquiry?.crmId ?? null;
  const program =
    preset ?? programKeyByName(inquiry?.scriptFormat ?? "") ?? presetFromChannels(inquiry?.channels ?? []);
  const script = newRecord("scripts", {
    inq: inquiry?.id ?? null,
    product: inquiry?.product ?? "",
    raw: inquiry?.script ?? "",
    usp: inquiry?.usp ?? "",
    blocks: [blockOf(program)],
    owner: S.me,
    at: now,
    updated: now,
    ...fields,
    crm,
    brand: records.crm.find(({ id }) => id === crm)?.brand || fields.brand || inquiry?.brand || "",
  });
  scFillFromRaw(script);
  return script;
}

export const scOf = (crmId: string, scripts: readonly Script[] = DB.scripts): Script[] =>
  scripts.filter(({ crm }) => crm === crmId);

/** The lines at the top of the paper, in order. */
export const SC_HEAD_KEYS = ["format", "product", "cast", "intro", "ppl"] as const;
type HeadKey = keyof ScriptHead | "product";

export const scHead = (script: Script | undefined, key: HeadKey): string =>
  (key === "product" ? script?.product : script?.scenes?.__head?.[key]) ?? "";

export function scHeadSet(script: Script, key: HeadKey, value: string): void {
  if (key === "product") script.product = value;
  else script.scenes = { ...script.scenes, __head: { ...script.scenes?.__head, [key]: value } };
}

/** Its advertiser as they are called by now, or the brand of theirs that it was written for. */
export const scBrand = (script: Script): string =>
  scHead(script, "brand") || find("crm", script.crm)?.brand || script.brand;

/**
 * Names scripts, for going through many of them: a script knows nothing of its rounds, so these are gone through once.
 * The title that somebody has written, else "다솜하우스 · 썸머 세트업 · 1차 · 08-08". `nobody` stands for an advertiser
 * without a name.
 */
export function scTitles(
  rounds: readonly Campaign[] = DB.campaigns,
  nobody = "OOO",
): (script: Script | undefined) => string {
  const linked = new Map<string, string>();
  for (const { script, round } of rounds) {
    if (!script || !round) continue;
    const before = linked.get(script);
    linked.set(script, before ? `${before}·${round}` : round);
  }
  return (script) => {
    if (!script) return "OOO 촬영 대본";
    const parts = [scBrand(script) || nobody, script.product, linked.get(script.id), script.at?.slice(5, 10)];
    return scHead(script, "title") || dotted(...parts);
  };
}

export const scTitle = (script: Script | undefined, nobody?: string): string =>
  scTitles(DB.campaigns, nobody)(script);

function sceneText(number: number, name: string, { act, line, memo }: Scene): string {
  const texts = [act?.trim() && `(${act})`, line?.trim() && line, memo?.trim() && `※ ${memo}`];
  return [`\n[씬 ${number}]${name && ` ${name}`}`, ...texts].filter(Boolean).join("\n");
}

/** The scenes as plain text, with their names also where nothing is written yet. */
export const scriptText = (script: Script): string =>
  scriptScenes(script)
    .flatMap((group) => [
      `【${group.title}】`,
      ...placesIn(script, group).map(({ name, index }) =>
        sceneText(index + 1, name, scGet(script, group.block, index)),
      ),
      "",
    ])
    .join("\n")
    .trim();

/**
 * Call it with each change: it brings the text in line with the scenes, and notes the day for this window.
 */
export function renewScript(script: Script, now = today()): void {
  script.script = scriptText(script);
  script.updated = now;
}

/**
 * The text to read: the machine's draft until somebody has written. It is made anew from the scenes, since
 * two people may have written at once.
 */
export const scriptNow = (script: Script): string => (script.script ? scriptText(script) : script.raw) || "";

/** The same, for whoever gets it: nothing while no scene is written. An empty skeleton is no script. */
export const scriptFilled = (script: Script): string =>
  scenesOf(script).some(isWritten) ? scriptText(script) : "";

/** Begins what the application has put into a note: "── AI 초안에서 씬에 못 담은 글 ──". People rule lines without words. */
const RULED = "── ";

/**
 * What leaves of a note, on whatever way: the words of people, down to the first ruled line. They may have been typed
 * into that line.
 */
export const notedByPeople = ({ note }: Pick<Script, "note">): string =>
  (note ?? "").split(RULED, 1)[0]?.trim() ?? "";

/** What is noted beside a script in the file box: the whole draft stands below what people wrote. */
export const scDocNote = ({ note, raw }: Pick<Script, "note" | "raw">): string =>
  [note?.trim(), raw?.trim() && `── AI 초안 전문 ──\n\n${raw.trim()}`].filter(Boolean).join("\n\n");
