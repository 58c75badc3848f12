import { createHash } from "node:crypto";
import { mkdirSync, rmSync } from "node:fs";
import { connect, createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { listens } from "./listen";

interface Instance {
  /** Ends the claim, so that the next start is the first again. */
  release(): void;
}

/** Socket paths of more bytes than this are cut or refused by the system. */
const LONGEST_PATH = 100;
const PATIENCE = 3000;

function socketOf(profile: string): string {
  const name = createHash("sha256").update(profile).digest("hex").slice(0, 16);
  if (process.platform === "win32") return `\\\\.\\pipe\\kvos-${name}`;
  const inside = join(profile, "instance.sock");
  return Buffer.byteLength(inside) < LONGEST_PATH ? inside : join(tmpdir(), `kvos-${name}.sock`);
}

/** True when another instance runs: it has the arguments, or it is too busy to say so. */
function handOver(socket: string, args: readonly string[]): Promise<boolean> {
  return new Promise((done) => {
    const first = connect(socket, () => first.write(`${JSON.stringify(args)}\n`));
    const end = (running: boolean) => {
      first.destroy();
      done(running);
    };
    first.once("error", () => end(false));
    first.once("data", () => end(true));
    first.setTimeout(PATIENCE, () => end(true));
  });
}

function argumentsIn(text: string): string[] {
  try {
    const given: unknown = JSON.parse(text);
    return Array.isArray(given) ? given.map(String) : [];
  } catch {
    return [];
  }
}

/**
 * Claims the profile. Resolves with nothing when another instance holds it; that one has then been given the
 * arguments of this launch.
 */
export async function claimInstance(
  profile: string,
  args: readonly string[],
  onSecondLaunch: (args: readonly string[]) => void,
): Promise<Instance | undefined> {
  mkdirSync(profile, { recursive: true, mode: 0o700 });
  const socket = socketOf(profile);
  const server = createServer((second) => {
    let text = "";
    second.setEncoding("utf8").on("error", () => {});
    second.on("data", (part) => {
      text += part;
      if (!text.endsWith("\n")) return;
      second.end("taken");
      onSecondLaunch(argumentsIn(text));
    });
  });
  while (!(await listens(server, { path: socket }))) {
    if (await handOver(socket, args)) return undefined;
    // Nobody answers: what lies there was left by an instance that ended without clearing up.
    if (process.platform !== "win32") rmSync(socket, { force: true });
  }
  server.unref();
  return { release: () => void server.close() };
}
