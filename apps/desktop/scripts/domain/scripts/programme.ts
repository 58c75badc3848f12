import {
  PP_PRESETS,
  PROGRAM_KEYS,
  type Program,
  type ProgramKey,
  programKeyByChannel,
  programRows,
  sceneNames,
} from "../../../../../contracts";

/** What older forms and people write for a channel, and the programme that is meant. The first that fits decides. */
const SPOKEN: readonly (readonly [RegExp, ProgramKey])[] = [
  [/모렌토/, "morent"],
  [/매거진/, "magazine"],
  [/타투|모터스|스포츠/, "pr"],
  [/코리아/, "street"],
];
const USUAL: ProgramKey = "pklook";

/** The programme for the channels that an advertiser has chosen. */
export function presetFromChannels(channels: readonly string[]): ProgramKey {
  for (const channel of channels) {
    const key = programKeyByChannel(channel);
    if (key) return key;
  }
  const all = channels.join(" ");
  return SPOKEN.find(([words]) => words.test(all))?.[1] ?? USUAL;
}

/** Programmes that a script can be written for: those that say how they are built. */
export const scriptablePresets = (): [ProgramKey, Program][] =>
  PROGRAM_KEYS.filter((key) => sceneNames(programRows(key))?.length).map((key) => [key, PP_PRESETS[key]]);
