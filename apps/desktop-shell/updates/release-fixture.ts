import { execFileSync } from "node:child_process";
import { createHash } from "node:crypto";
import { chmodSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { basename, delimiter, dirname, join } from "node:path";
import { APP_NAME, EXE_REL, type Installation } from "./installation";

/** The system's tools for bundles, as far as updates use them. `open` notes what it opened. */
const TOOLS: Record<string, string> = {
  ditto: `case "$1" in
-xk) exec tar -xf "$2" -C "$3" ;;
-c) exec tar -cf "$6" -C "$(dirname "$5")" "$(basename "$5")" ;;
*) exec cp -R "$1" "$2" ;;
esac`,
  PlistBuddy: `sed -n 's/.*<string>\\(.*\\)<\\/string>.*/\\1/p' "$3"`,
  xattr: `exit 0`,
  open: `echo "$1" >>"$STAND/opened"
if [ -f "$STAND/on-open" ]; then . "$STAND/on-open"; fi`,
  // Ended processes that nobody has waited for do not run any more.
  ps: `[ -f "$STAND/processes" ] || exit 0
while read -r pid path; do
  case "$(/bin/ps -o stat= -p "$pid")" in '' | Z*) ;; *) printf '%5d %s\\n' "$pid" "$path" ;; esac
done <"$STAND/processes"`,
  sleep: `if [ -f "$STAND/on-wait" ]; then . "$STAND/on-wait"; fi
exec /bin/sleep 0.005`,
};

/** The header of a program for one processor: 64 bits, little-endian. */
export function program(type = process.arch === "x64" ? 0x01000007 : 0x0100000c): Buffer {
  const head = Buffer.alloc(32);
  head.writeUInt32LE(0xfeedfacf, 0);
  head.writeUInt32LE(type, 4);
  return head;
}

export function makeBundle(bundle: string, version: string, executable = program()): void {
  const exe = join(bundle, EXE_REL);
  mkdirSync(dirname(exe), { recursive: true });
  mkdirSync(join(bundle, "Contents", "Resources", "page"), { recursive: true });
  writeFileSync(exe, executable, { mode: 0o755 });
  writeFileSync(
    join(bundle, "Contents", "Info.plist"),
    `<plist><key>CFBundleShortVersionString</key>\n<string>${version}</string></plist>`,
  );
}

export const versionOf = (bundle: string): string | undefined =>
  /<string>(.*)<\/string>/.exec(readFileSync(join(bundle, "Contents", "Info.plist"), "utf8"))?.[1];

export interface Fixture {
  place: Installation;
  /** Where the application is installed. */
  bundle: string;
  /** What the tools note, and what steers them. */
  stand: string;
  requests: string[];
  /** Answers of the release host, by path. */
  answers: Map<string, () => Response>;
  publish(
    version: string,
    changes?: { bundle?: string; executable?: Buffer; sha512?: string; size?: number },
  ): void;
  /** From now on the process list shows this process as the installed application. */
  runs(pid: number): void;
  /** None runs any more. */
  quits(): void;
  /** The environment in which a script finds the tools. */
  env: NodeJS.ProcessEnv;
  remove(): void;
}

/** An installed application of version 1.0.0, its release host, and a system around them. */
export function installedApplication(): Fixture {
  // A name that would run a command if it ever became part of one.
  const root = mkdtempSync(join(tmpdir(), "kvos it's $(touch owned) "));
  const stand = join(root, "stand");
  const processes = join(stand, "processes");
  const bundle = join(root, "Applications", APP_NAME);
  const profile = join(root, "profile");
  for (const folder of [stand, profile]) mkdirSync(folder);
  for (const [name, lines] of Object.entries(TOOLS)) {
    writeFileSync(join(stand, name), `#!/bin/bash\nSTAND=\${0%/*}\n${lines}\n`);
    chmodSync(join(stand, name), 0o755);
  }
  makeBundle(bundle, "1.0.0");

  const requests: string[] = [];
  const answers = new Map<string, () => Response>();
  const place: Installation = {
    releaseBase: "https://releases.test",
    version: "1.0.0",
    packaged: true,
    executable: join(bundle, EXE_REL),
    archive: "page",
    updates: join(profile, "updates"),
    log: join(root, "logs", "self-update.log"),
    temp: stand,
    fetch: async (address) => {
      const { host, pathname } = new URL(String(address));
      requests.push(pathname);
      if (host !== "releases.test") throw new Error(`unexpected host ${host}`);
      return answers.get(pathname)?.() ?? new Response("", { status: 404 });
    },
    run: (tool, args) => execFileSync(join(stand, basename(tool)), args, { encoding: "utf8" }),
    freeBytes: () => Number.POSITIVE_INFINITY,
  };

  return {
    place,
    bundle,
    stand,
    requests,
    answers,
    runs: (pid) => writeFileSync(processes, `${pid} ${place.executable}\n`, { flag: "a" }),
    quits: () => rmSync(processes),
    env: { ...process.env, PATH: [stand, process.env.PATH].join(delimiter) },
    publish(version, changes = {}) {
      const build = join(root, `build ${version}`);
      makeBundle(join(build, APP_NAME), changes.bundle ?? version, changes.executable);
      const archive = execFileSync("tar", ["-cf", "-", "-C", build, APP_NAME]);
      rmSync(build, { recursive: true });
      const sha512 = changes.sha512 ?? createHash("sha512").update(archive).digest("base64");
      const feed = `version: ${version}\nfiles:\n  - url: app-${version}.zip\n    sha512: ${sha512}\n    size: ${changes.size ?? archive.length}\n`;
      answers.set("/latest-mac.yml", () => new Response(feed));
      answers.set(`/app-${version}.zip`, () => new Response(new Uint8Array(archive)));
    },
    remove: () => rmSync(root, { recursive: true, force: true }),
  };
}
