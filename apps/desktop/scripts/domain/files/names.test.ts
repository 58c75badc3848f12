import { expect, it } from "vitest";
import { splitExt, upGlyph, upGuess } from "./names";

it.each([
  ["report.final.PDF", ["report.final", ".PDF"], "doc", "📕"],
  ["견적.xlsx", ["견적", ".xlsx"], "deal", "📗"],
  ["data.csv", ["data", ".csv"], "deal", "📗"],
  ["제안서.docx", ["제안서", ".docx"], "doc", "📘"],
  ["logo.ai", ["logo", ".ai"], "image", "🎨"],
  ["clip.mov", ["clip", ".mov"], "video", "🎞️"],
  ["모음.zip", ["모음", ".zip"], "etc", "🗂️"],
  [".gitignore", [".gitignore", ""], "etc", "📄"],
  ["readme", ["readme", ""], "etc", "📄"],
])("reads %s", (name, parts, kind, glyph) => {
  expect([splitExt(name), upGuess(name), upGlyph(name)]).toEqual([parts, kind, glyph]);
});
