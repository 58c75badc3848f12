import { execFileSync } from "node:child_process";
import { randomBytes } from "node:crypto";
import { once } from "node:events";
import { mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { basename, join } from "node:path";
import { sha256 } from "./download";
import type { MODELS, PinnedFile, RUNTIMES } from "./files";

const TYPE = "application/octet-stream";

export interface FileHost {
  /** Name of each file asked for, and from which byte on. */
  requests: string[];
  /** Breaks the connection of the next answer after so many bytes. */
  breakAfter: number | undefined;
  close(): void;
}

/** Publishes a build of the model server and a model on this computer, as their publishers do. */
export async function publishFiles(archive: string, executable: string, model: string) {
  const files = new Map([archive, model].map((file) => [basename(file), readFileSync(file)]));
  const host: FileHost = {
    requests: [],
    breakAfter: undefined,
    close: () => void server.close().closeAllConnections(),
  };
  const server = createServer((request, response) => {
    const name = basename(request.url ?? "");
    const whole = files.get(name);
    const from = Number(/^bytes=(\d+)-$/.exec(request.headers.range ?? "")?.[1] ?? 0);
    host.requests.push(`${name} ${from}`);
    if (!whole) return void response.writeHead(404).end();
    const body = whole.subarray(from);
    response.writeHead(from ? 206 : 200, { "Content-Type": TYPE, "Content-Length": body.length });
    const { breakAfter } = host;
    host.breakAfter = undefined;
    if (breakAfter === undefined) response.end(body);
    // Ended, not cut: what lies unread at the other end of a connection that is cut is lost.
    else response.write(body.subarray(0, breakAfter), () => response.socket?.end());
  }).listen(0, "127.0.0.1");
  await once(server, "listening");

  const { port } = server.address() as AddressInfo;
  const pinned = async (file: string): Promise<PinnedFile> => ({
    name: basename(file),
    url: `http://127.0.0.1:${port}/${basename(file)}`,
    bytes: statSync(file).size,
    sha256: await sha256(file),
  });
  const build = { id: "here", version: "b1", executable, unpackedBytes: 0 };
  const runtimes: typeof RUNTIMES = {
    [`${process.platform}-${process.arch}`]: { ...(await pinned(archive)), ...build },
  };
  const one = { ...(await pinned(model)), id: "small", license: "" };
  const models: typeof MODELS = { lite: one, standard: { ...one, thinks: true } };
  return { host, tables: { runtimes, models } };
}

/**
 * Speaks the two addresses of the model server. Its answer is the request itself; to "…" there is none, and after one
 * to "✝" it is gone. It imports nothing: how it may do so depends on any `package.json` above it.
 */
const PROGRAM = `#!${process.execPath}
const { createServer } = process.getBuiltinModule("node:http");
const option = (name) => process.argv[process.argv.indexOf(name) + 1];
if (process.getBuiltinModule("node:fs").statSync(option("--model")).size === 0) {
  console.error("model is empty");
  process.exit(1);
}
createServer(async (request, response) => {
  if (request.headers.authorization !== "Bearer " + process.env.LLAMA_API_KEY) return response.writeHead(401).end();
  if (request.url === "/health") return response.end("{}");
  let content = "";
  for await (const part of request) content += part;
  if (!content.includes("…")) response.end(JSON.stringify({ choices: [{ message: { content } }] }), () => {
    if (content.includes("✝")) process.kill(process.pid, "SIGKILL");
  });
}).listen(Number(option("--port")), option("--host"), () => {
  process.stdout.write("listen");
  setTimeout(() => console.log("ing on http://" + option("--host") + ":" + option("--port")), 50);
});
`;

/** A small program and a "model" without any sense, published. */
export async function publishSmallModel() {
  const root = mkdtempSync(join(tmpdir(), "kvos 픽셈 "));
  const build = join(root, "build");
  mkdirSync(build);
  writeFileSync(join(build, "llama-server"), PROGRAM, { mode: 0o755 });
  const archive = join(root, "build.tar.gz");
  execFileSync("tar", ["-czf", archive, "-C", build, "."]);
  rmSync(build, { recursive: true });
  const model = join(root, "model.gguf");
  writeFileSync(model, randomBytes(1_000_000));
  const { host, tables } = await publishFiles(archive, "llama-server", model);
  return {
    host,
    tables,
    /** An empty folder for a runner. */
    folder: () => mkdtempSync(join(root, "shared ")),
    remove() {
      host.close();
      rmSync(root, { recursive: true, force: true });
    },
  };
}
