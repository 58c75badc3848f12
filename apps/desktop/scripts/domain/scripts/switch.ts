import type { ProgramKey, Scene, Script } from "../../../../../contracts";
import { namesOf, scGet, scKey, scriptScenes, writtenPlaces } from "./scenes";
import { blockOf } from "./script";

/** A script that changes to another programme: its scenes are other ones then, and what is written moves along. */

interface Moving extends Scene {
  name: string;
}

/** What is written in the first piece, in the order of its scenes. */
export function writtenScenes(script: Script): Moving[] {
  const [first] = scriptScenes(script);
  if (!first) return [];
  const { block, names } = first;
  return writtenPlaces(script, block).map((index) => ({
    ...scGet(script, block, index),
    name: names[index] ?? `씬 ${index + 1}`,
  }));
}

/** The scenes that a programme begins with. */
export const programmeScenes = (preset: ProgramKey): string[] => namesOf({ preset, rows: [] });

/** Stands above the scenes for which a new programme has no place. */
const MOVED = "── 포맷을 바꾸며 옮긴 대사 ──";

const inOneLine = ({ name, act, line, memo }: Moving): string =>
  [`[${name}]`, act?.trim() && `(${act})`, line?.trim(), memo?.trim() && `※ ${memo}`]
    .filter(Boolean)
    .join(" ");

/** Answers how many scenes went along, and how many of them into the note. The other pieces stay as they are. */
export function switchProgramme(script: Script, preset: ProgramKey): { moved: number; noted: number } {
  const written = writtenScenes(script);
  const [first, ...others] = script.blocks ?? [];
  const { id, ...programme } = blockOf(preset);
  const block = { ...first, ...programme, id: first?.id ?? id };
  const old = scriptScenes(script)[0]?.block ?? "";
  script.blocks = [block, ...others];
  if (!written.length) return { moved: 0, noted: 0 };

  const places = namesOf(block).length;
  const isOld = (key: string) => key.slice(0, key.lastIndexOf(":")) === old;
  const kept = Object.entries(script.scenes ?? {}).filter(([key]) => !isOld(key));
  const placed = written
    .slice(0, places)
    .map(({ name: _, ...scene }, index) => [scKey(block.id, index), scene] as const);
  script.scenes = Object.fromEntries([...kept, ...placed]);
  const rest = written.slice(places);
  if (rest.length)
    script.note = [script.note?.trim(), MOVED, ...rest.map(inOneLine)].filter(Boolean).join("\n");
  return { moved: written.length, noted: rest.length };
}
