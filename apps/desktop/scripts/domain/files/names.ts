import type { FileKind } from "../words";

/** What the name of a file tells. An ending keeps its dot; a name that begins with its only dot has none. */
export function splitExt(name: string): [base: string, ending: string] {
  const dot = name.lastIndexOf(".");
  return dot > 0 ? [name.slice(0, dot), name.slice(dot)] : [name, ""];
}

/** The first line of which a part stands anywhere in the ending decides: "xlsx" and "docx" need none of their own. */
type Table<T> = readonly (readonly [endings: string, meaning: T])[];
const meaningOf = <T>(name: string, table: Table<T>, other: T): T => {
  const ending = name.slice(name.lastIndexOf(".") + 1).toLowerCase();
  return table.find(([endings]) => endings.split(" ").some((part) => ending.includes(part)))?.[1] ?? other;
};

const KINDS: Table<FileKind> = [
  ["pdf hwp", "doc"],
  ["xls csv", "deal"],
  ["doc docx txt md ppt key", "doc"],
  ["png jpg jpeg gif webp svg psd ai fig sketch", "image"],
  ["mp4 mov avi mkv prproj", "video"],
];
const GLYPHS: Table<string> = [
  ["pdf", "📕"],
  ["xls csv", "📗"],
  ["doc", "📘"],
  ["ppt key", "📙"],
  ["png jpg jpeg gif webp svg", "🖼️"],
  ["zip rar 7z", "🗂️"],
  ["psd ai fig", "🎨"],
  ["mp4 mov avi mkv", "🎞️"],
];

export const upGuess = (name: string): FileKind => meaningOf(name, KINDS, "etc");
export const upGlyph = (name: string): string => meaningOf(name, GLYPHS, "📄");
