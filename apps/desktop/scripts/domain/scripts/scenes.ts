import {
  programOf,
  programRows,
  SCENE_FALLBACK,
  type Scene,
  type SceneKey,
  type Script,
  type ScriptBlock,
  sceneNames,
} from "../../../../../contracts";

/** The scenes of a script: which there are, and what is written in them. */

interface SceneGroup {
  block: string;
  title: string;
  names: string[];
}

const UNNAMED = "콘텐츠";

/** A piece's own rows, else those of its programme. One that is listed without scenes has none. */
export const namesOf = ({ rows, preset }: Pick<ScriptBlock, "rows" | "preset">): string[] =>
  sceneNames(rows?.length ? rows : programRows(preset)) ?? [...SCENE_FALLBACK];

/** The scenes in the order of the paper, piece by piece. They are numbered anew in each. */
export const scriptScenes = ({ blocks }: Pick<Script, "blocks">): SceneGroup[] =>
  blocks?.length
    ? blocks.map((block) => ({
        block: block.id,
        title: block.title || programOf(block.preset)?.n || UNNAMED,
        names: namesOf(block),
      }))
    : [{ block: "_", title: UNNAMED, names: [...SCENE_FALLBACK] }];

/** By its place: what is written stays where a scene gets another name. */
export const scKey = (block: string, index: number): SceneKey => `${block}:${index}`;

export const scGet = ({ scenes }: Pick<Script, "scenes">, block: string, index: number): Scene =>
  scenes?.[scKey(block, index)] ?? {};

export function scSet(script: Script, block: string, index: number, field: keyof Scene, value: string): void {
  const scene = { ...scGet(script, block, index), [field]: value };
  script.scenes = { ...script.scenes, [scKey(block, index)]: scene };
}

const says = (text: string | undefined): boolean => !!text?.trim();

/** An emptied field may hold a line break: that is no text, and hides none beside it. */
export const isWritten = ({ act, line, memo }: Scene): boolean => says(act) || says(line) || says(memo);

/**
 * The places in which something is written, in their order. A programme may have lost a scene since, or a colleague has
 * changed it while somebody wrote there.
 */
export const writtenPlaces = (script: Pick<Script, "scenes">, block: string): number[] =>
  Object.keys(script.scenes ?? {})
    .filter((key) => key.startsWith(`${block}:`))
    .map((key) => Number(key.slice(block.length + 1)))
    .filter((index) => isWritten(scGet(script, block, index)))
    .sort((a, b) => a - b);

/** The scenes of a piece as people read them: what is written where it has none stands below the others. */
export const placesIn = (
  script: Pick<Script, "scenes">,
  { block, names }: SceneGroup,
): { index: number; name: string }[] => [
  ...names.map((name, index) => ({ index, name })),
  ...writtenPlaces(script, block)
    .filter((index) => index >= names.length)
    .map((index) => ({ index, name: "" })),
];

interface PlacedScene extends Scene {
  block: string;
  index: number;
  name: string;
}

/** All scenes of a script with their texts. */
export const scenesOf = (script: Pick<Script, "blocks" | "scenes">): PlacedScene[] =>
  scriptScenes(script).flatMap(({ block, names }) =>
    names.map((name, index) => ({ block, index, name, ...scGet(script, block, index) })),
  );

/** How many scenes have their spoken lines, and how many there are. */
export interface Filled {
  fil: number;
  tot: number;
}

/** For the script's own screen, which counts the scenes that it shows. */
export function scenesFilled(script: Pick<Script, "blocks" | "scenes">): Filled {
  const scenes = scenesOf(script);
  return { fil: scenes.filter(({ line }) => says(line)).length, tot: scenes.length };
}

/** For cards and lists elsewhere. A script without pieces, as older ones are, counts what is there. */
export function scFilledOf({ blocks, scenes }: Pick<Script, "blocks" | "scenes">): Filled {
  const { __head, ...written } = scenes ?? {};
  const texts: Scene[] = Object.values(written);
  const fil = texts.filter((scene) => says(scene?.line)).length;
  const tot = (blocks ?? []).reduce((sum, block) => sum + namesOf(block).length, 0);
  return { fil, tot: tot || Math.max(fil, texts.length) };
}

export const filledWord = ({ fil, tot }: Filled): string =>
  tot > 0 && fil >= tot ? "완성" : fil > 0 ? "작성 중" : "비어 있음";
