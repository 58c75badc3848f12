import { expect, test } from "vitest";
import { parseMacYml } from "./feed";
import { isNewer } from "./version";

const zip = (url = "app.zip", size: string | number = 7) =>
  `  - url: ${url}\n    sha512: 'abc=='\n    size: ${size}\n`;

test("reads the archive among the files of a release", () => {
  const text = `version: '1.2.3'  \r\nfiles:\r\n${zip("app.dmg")}${zip('"app 1.ZIP"')}    size: 9\npath: app.dmg\nsha512: zzz\n`;
  expect(parseMacYml(text)).toEqual({
    version: "1.2.3",
    zip: { url: "app 1.ZIP", sha512: "abc==", size: 7 },
  });
});

test.each([
  ["no version", `files:\n${zip()}`, "yml-no-version"],
  ["more than a version", `version: 1.2.3evil\nfiles:\n${zip()}`, "yml-bad-version: 1.2.3evil"],
  ["a path for a version", `version: ../..\nfiles:\n${zip()}`, "yml-bad-version: ../.."],
  ["two archives", `version: 1.2.3\nfiles:\n${zip()}${zip("b.zip")}`, "yml-zip-count: 2"],
  ["an archive without a size", `version: 1.2.3\nfiles:\n${zip("app.zip", "many")}`, "yml-zip-count: 0"],
  ["a list without indent", `version: 1.2.3\nfiles:\n${zip().replace("  -", "-")}`, "yml-zip-count: 0"],
  ["files after the list", `version: 1.2.3\nfiles:\nnotes: x\n${zip()}`, "yml-zip-count: 0"],
])("refuses %s", (_, text, message) => {
  expect(() => parseMacYml(text)).toThrow(message);
});

test.each([
  ["1.0.10", "1.0.9", true],
  ["2", "1.9.9", true],
  ["1.0.3evil", "1.0.2", true],
  ["1.0.9", "1.0.9", false],
  ["1.0.3.1", "1.0.3", false],
  ["1.x.0", "1.0.0", false],
])("%s after %s: %s", (version, than, newer) => {
  expect(isNewer(version, than)).toBe(newer);
});
