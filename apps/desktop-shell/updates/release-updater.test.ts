import { execFileSync } from "node:child_process";
import { createHash } from "node:crypto";
import {
  appendFileSync,
  chmodSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  writeFileSync,
} from "node:fs";
import { dirname, join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { type Fixture, installedApplication } from "./release-fixture";
import { releaseUpdater } from "./release-updater";

let app: Fixture;
let folder: string;
/** What is told of, in order. */
let told: string[];
const quit = vi.fn(async () => true);

/** An application of one file, beside something that the person keeps there. */
function lay(at: string, version: string): void {
  mkdirSync(join(at, "resources"), { recursive: true });
  writeFileSync(join(at, "resources", "package.json"), JSON.stringify({ version }));
  writeFileSync(join(at, "kovarin-os"), `#!/bin/sh\necho ${version} >"$(dirname "$0")/started"\n`, {
    mode: 0o755,
  });
}

beforeEach(() => {
  app = installedApplication();
  folder = join(dirname(app.bundle), "kovarin-os");
  lay(folder, "1.0.0");
  writeFileSync(join(folder, "notes.txt"), "mine");
  app.place.executable = join(folder, "kovarin-os");
  app.place.run = (tool, args) => execFileSync(tool, args, { encoding: "utf8" });
  told = [];
});
afterEach(() => {
  vi.restoreAllMocks();
  quit.mockReset();
  app.remove();
});

function publish(feed: string, file: string, version: string, bytes: Buffer, announced = bytes): void {
  const sha512 = createHash("sha512").update(announced).digest("base64");
  const text = `version: ${version}\nfiles:\n  - url: ${file}\n    sha512: ${sha512}\n    size: ${bytes.length}\n`;
  app.answers.set(`/${feed}`, () => new Response(text));
  app.answers.set(`/${file}`, () => new Response(new Uint8Array(bytes)));
}

function publishFolder(version: string, inside = version): void {
  const build = join(app.stand, "build");
  lay(join(build, "kovarin-os"), inside);
  const bytes = execFileSync("tar", ["-czf", "-", "-C", build, "kovarin-os"]);
  publish("latest-linux.yml", "app.tar.gz", version, bytes);
}

/** The updater, and what ends the application. */
function running(platform: NodeJS.Platform = "linux") {
  let atExit = () => {};
  vi.spyOn(process, "once").mockImplementation((_, listener) => {
    atExit = listener as () => void;
    return process;
  });
  const updater = releaseUpdater(app.place, quit, platform);
  updater.installAtEnd();
  vi.mocked(process.once).mockRestore();
  updater.on({
    available: (version) => void told.push(`available ${version}`),
    none: () => void told.push("none"),
    progress() {},
    downloaded: (version) => void told.push(`downloaded ${version}`),
    failed: (error) => void told.push(error.message),
  });
  return { updater, end: () => atExit() };
}

const installed = () => JSON.parse(readFileSync(join(folder, "resources", "package.json"), "utf8")).version;
const started = () =>
  existsSync(join(folder, "started")) && readFileSync(join(folder, "started"), "utf8").trim();

test("a release that was downloaded takes over when the application ends, and nothing else changes", async () => {
  publishFolder("1.1.0");
  const { updater, end } = running();
  updater.quitAndInstall();
  expect(quit).not.toHaveBeenCalled();
  expect(await updater.check()).toBe("1.1.0");
  await updater.download();
  await updater.check();
  expect(told).toEqual([
    "준비된 업데이트가 없어요 — 새 버전 확인을 눌러 주세요",
    "available 1.1.0",
    "downloaded 1.1.0",
    "downloaded 1.1.0",
  ]);
  expect(installed()).toBe("1.0.0");

  updater.quitAndInstall();
  expect(quit).toHaveBeenCalledOnce();
  end();
  expect(installed()).toBe("1.1.0");
  await expect.poll(started).toBe("1.1.0");
  expect(readdirSync(folder).sort()).toEqual(["kovarin-os", "notes.txt", "resources", "started"]);
});

test.each<[string, () => void]>([
  ["changed since the download", () => appendFileSync(join(app.place.updates, "1.1.0", "app.tar.gz"), "x")],
  [
    "that can only half be put in place",
    () => {
      const { run } = app.place;
      // In the way of the second part, when the program itself has already been exchanged.
      app.place.run = (tool, args) => {
        const said = run(tool, args);
        mkdirSync(join(folder, ".old", "resources", "full"), { recursive: true });
        return said;
      };
    },
  ],
])("a release %s leaves the old version, which starts again", async (_, spoil) => {
  publishFolder("1.1.0");
  const { updater, end } = running();
  await updater.download();
  spoil();
  updater.quitAndInstall();
  end();
  expect(installed()).toBe("1.0.0");
  await expect.poll(started).toBe("1.0.0");
  expect(readFileSync(app.place.log, "utf8")).toContain("1.1.0 was not installed");
});

test("refuses what differs from its announcement", async () => {
  publish("latest-linux.yml", "app.tar.gz", "1.1.0", Buffer.from("other"), Buffer.from("bytes"));
  const { updater, end } = running();
  await expect(updater.download()).rejects.toThrow("내려받기 실패 · 내려받은 파일이 손상됐어요");
  end();
  expect(installed()).toBe("1.0.0");
  publishFolder("1.1.0", "1.0.5");
  await updater.download();
  end();
  expect(installed()).toBe("1.0.0");
});

test.each([
  ["has left", true, "/S /RESTART\n"],
  ["stays for unsaved work, and ends it in the evening", false, "/S\n"],
])("on Windows the installer does it, once the application has ended: who %s", async (_, left, options) => {
  const noted = join(app.stand, "noted");
  publish(
    "latest.yml",
    "setup.exe",
    "1.1.0",
    Buffer.from(`#!/bin/sh\necho "$@" >"${app.stand.replace(/[$]/g, "\\$")}/noted"\n`),
  );
  const { updater, end } = running("win32");
  await updater.download();
  chmodSync(join(app.place.updates, "1.1.0", "setup.exe"), 0o755);
  quit.mockResolvedValueOnce(left);
  updater.quitAndInstall();
  await quit.mock.results[0]?.value;
  expect(existsSync(noted)).toBe(false);
  end();
  await expect.poll(() => existsSync(noted) && readFileSync(noted, "utf8")).toBe(options);
});
