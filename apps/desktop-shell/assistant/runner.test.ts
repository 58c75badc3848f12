/*
 * Takes PyxiRunner from an empty folder to an answered chat, with small files that a test host
 * publishes. The host serves the whole run and logs each request with the byte it starts from, so
 * the tests can tell a resumed download from a new one. Folder, statuses and log are set anew
 * before each test, and the runners a test made through runnerWith are stopped after it. Later
 * tests damage one thing at a time: the connection, the disk space, the unpacking, a digest, the
 * server program or the port.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  truncateSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from "vitest";
import type { PyxiRunnerStatus } from "../../../contracts/bridge";
import { isRoot, programOf, SOMEBODY_ELSE } from "../program-fixture";
import { freeBytes } from "../updates/installation";
import { publishSmallModel } from "./files-fixture";
import { PyxiRunner, type RunnerOptions } from "./runner";

const GIB = 2 ** 30;
const HERE = `${process.platform}-${process.arch}`;
const asked = { messages: [{ role: "user" as const, content: "안녕?" }] };

let published: Awaited<ReturnType<typeof publishSmallModel>>;
let rootDir: string;
let statuses: PyxiRunnerStatus[];
const runners: PyxiRunner[] = [];

beforeAll(async () => {
  published = await publishSmallModel();
});
beforeEach(() => {
  rootDir = published.folder();
  statuses = [];
  // Emptied in place, because the host goes on writing to this same array.
  published.host.requests.length = 0;
});
afterEach(() => {
  // splice(0) empties the list while handing out its members, so that no runner is stopped again
  // after the next test.
  for (const runner of runners.splice(0)) runner.stop();
});
afterAll(() => published.remove());

function runnerWith(options: Partial<RunnerOptions> = {}): PyxiRunner {
  const onStatus = (status: PyxiRunnerStatus) => void statuses.push(status);
  // The options come last, so that a test can replace one of the published tables and keep the
  // other.
  const runner = new PyxiRunner({ rootDir, onStatus, ...published.tables, ...options });
  runners.push(runner);
  return runner;
}
/**
 * Drops a phase that only repeats the one before it, as progress does during a download:
 * downloading, downloading, verifying becomes downloading, verifying. The two downloads of one
 * setup stay apart, because other phases lie between them.
 */
const phases = () => statuses.map(({ phase }) => phase).filter((phase, at, all) => phase !== all[at - 1]);
const modelAt = () => join(rootDir, "models", "model.gguf");

it("fetches once what two ask for, starts it, answers, and starts it anew when it was killed", async () => {
  const runner = runnerWith({ totalMemory: 14 * GIB });
  expect(await runner.health()).toMatchObject({ ready: false, setupRequired: true, profile: "standard" });
  const [first, second] = await Promise.all([runner.prepare(), runner.prepare()]);
  expect(first).toMatchObject({ ok: true, ready: true });
  // The very same object, not an equal one: both calls waited for one promise, so the setup ran
  // once.
  expect(second).toBe(first);
  expect(published.host.requests).toEqual(["build.tar.gz 0", "model.gguf 0"]);
  expect(phases()).toEqual([
    "preparing",
    "downloading",
    "verifying",
    "extracting",
    "downloading",
    "verifying",
    "ready",
  ]);
  // The test server answers with the request body it got, which lets the test see what chat has
  // sent.
  expect(JSON.parse(await runner.chat(asked))).toMatchObject({
    ...asked,
    chat_template_kwargs: { enable_thinking: false },
  });

  // Its answer is not looked at. What counts is the next chat, which has to find the server gone
  // and start it again from the files on disk, without a third request.
  await runner.chat({ messages: [{ role: "user", content: "✝" }] });
  expect(JSON.parse(await runner.chat(asked))).toMatchObject(asked);
  expect(await runner.health()).toMatchObject({ ready: true, setupRequired: false });
  expect(published.host.requests).toHaveLength(2);
});

it("fetches only the rest after the connection broke", async () => {
  const runner = runnerWith();
  const { host } = published;
  await runner.prepare();
  rmSync(modelAt());
  // From here on the log shows the model alone: the archive still lies in the downloads folder and
  // is not asked for again.
  host.requests.length = 0;
  host.breakAfter = 600_000;
  expect(await runner.prepare()).toMatchObject({ ok: false });
  expect(await runner.prepare()).toMatchObject({ ok: true });
  // What had come but was not written yet when it broke is fetched again.
  expect(host.requests).toEqual(["model.gguf 0", expect.stringMatching(/^model\.gguf [1-6]\d{5}$/)]);
  // Compared with the whole file, since a rest joined on at the wrong byte would still give a file
  // that looks plausible.
  const whole = await fetch(runner.model.url);
  expect(readFileSync(modelAt()).equals(Buffer.from(await whole.arrayBuffer()))).toBe(true);
});

it("is not refused the rest of a file for the room that its beginning takes", async () => {
  // Example with 110 units free: the model takes 100, so about 120 are required. The 110 alone
  // would be refused, but with the 99 that lie in the .part file there is room for 209. One byte
  // is missing, hence the request that starts at bytes - 1. How prepare ends is not looked at.
  const { lite } = published.tables.models;
  // Nearly all of a file that would fill the disk, without taking any room.
  const bytes = Math.floor(freeBytes(rootDir) / 1.1);
  mkdirSync(join(rootDir, "models"));
  writeFileSync(`${modelAt()}.part`, "");
  truncateSync(`${modelAt()}.part`, bytes - 1);
  await runnerWith({ models: { lite: { ...lite, bytes }, standard: { ...lite, bytes } } }).prepare();
  expect(published.host.requests).toEqual(["build.tar.gz 0", `model.gguf ${bytes - 1}`]);
});

it("unpacks anew when the application was killed meanwhile", async () => {
  await runnerWith().prepare();
  const runtime = join(rootDir, "runtime");
  rmSync(runtime, { recursive: true });
  published.host.requests.length = 0;

  // It writes the program and then takes its time, until the application is gone.
  const slow = join(rootDir, "tar");
  // The script is itself called tar and its folder stands first in PATH. Cutting off that first
  // entry lets the inner call find the real tar instead of calling itself without end.
  writeFileSync(slow, `#!/bin/sh\nPATH=\${PATH#*:} tar "$@"\nexec cat\n`, { mode: 0o755 });
  const options = JSON.stringify({ rootDir, ...published.tables });
  const script = `const { PyxiRunner } = await import(${JSON.stringify(join(import.meta.dirname, "runner.ts"))});
    await new PyxiRunner(${options}).prepare();`;
  // A process of its own, because SIGKILL leaves no chance for a catch, a finally or an exit
  // handler to tidy up. Killing it is the only honest way to leave an unpacking half done.
  const application = spawn(process.execPath, ["--import", "tsx", "--input-type=module", "-e", script], {
    env: { ...process.env, PATH: `${rootDir}:${process.env.PATH}` },
    stdio: "inherit",
  });
  // False until the folder exists, then the names below it joined into one string, so that the
  // program is found under whatever folder it is unpacked to.
  const unpacked = () => existsSync(runtime) && String(readdirSync(runtime, { recursive: true }));
  await expect.poll(unpacked).toContain("llama-server");
  application.kill("SIGKILL");
  await once(application, "exit");

  const runner = runnerWith();
  // The program has been written somewhere below runtime, yet it must not count as installed:
  // health looks for it at its final path.
  expect(await runner.health()).toMatchObject({ setupRequired: true });
  expect(await runner.prepare()).toMatchObject({ ok: true });
  expect(JSON.parse(await runner.chat(asked))).toMatchObject(asked);
  // Archive and model are left from the first prepare, so that unpacking is the only step to
  // repeat.
  expect(published.host.requests).toEqual([]);
});

it("runs nothing that it cannot check, and says what is wrong", async () => {
  const { runtimes, models } = published.tables;
  const runtime = runtimes[HERE];
  if (!runtime) throw new Error("no build");
  const missing = { [HERE]: { ...runtime, url: `${runtime.url}.missing` } };
  const refusal = async (options: Partial<RunnerOptions>) => (await runnerWith(options).prepare()).error;

  const unknown = { ...models.lite, sha256: "" };
  expect(await refusal({ models: { lite: unknown, standard: unknown } })).toMatch(
    /모델 무결성 검증에 실패했습니다\.$/,
  );
  expect(published.host.requests).toEqual([]);
  expect(phases()).toEqual(["error"]);

  const forged = { [HERE]: { ...runtime, sha256: "0".repeat(64) } };
  expect(await refusal({ runtimes: forged })).toBe("픽셈 실행기 무결성 검증에 실패했습니다.");
  // Neither the archive nor a .part of it may stay behind after a wrong digest, or the next
  // attempt would build on bytes already refused. The 404 below also needs the folder empty, since
  // an archive in place is not requested.
  expect(readdirSync(join(rootDir, "downloads"))).toEqual([]);

  expect(await refusal({ runtimes: missing })).toBe("픽셈 실행기 다운로드 실패(404)");

  // 2 ** 60 bytes are 2 ** 30 GiB, and a fifth on top makes 1073741824 * 1.2 = 1288490188.8,
  // beside which the small runtime does not show.
  const vast = { ...models.lite, bytes: 2 ** 60 };
  expect(await refusal({ models: { lite: vast, standard: vast } })).toBe(
    "픽셈 모델 준비에 1288490188.8GB의 빈 공간이 필요합니다.",
  );
});

it("tells what the server said when it does not start", async () => {
  await runnerWith().prepare();
  const { lite } = published.tables.models;
  // An empty file with an expected size of 0 passes the size check, so that chat gets as far as
  // starting the server. Its last words must then reach the caller in the error.
  const empty = { ...lite, bytes: 0 };
  writeFileSync(modelAt(), "");
  const runner = runnerWith({ models: { lite: empty, standard: empty } });
  await expect(runner.chat(asked)).rejects.toThrow("픽셈 실행기가 종료됐습니다. model is empty");
});

it("asks nobody at the port before the server has said that it listens there", async () => {
  await runnerWith().prepare();
  // Somebody else was quicker and answers whatever is asked, until the server gives up.
  const asked = join(rootDir, "asked");
  // Takes the place of the server program and listens on the port it was given, but never reports
  // that it does. After 1.5 seconds it exits with code 1. Any request before that leaves a file
  // behind, whose absence is checked at the end.
  const quicker = `#!${process.execPath}
const { createServer } = process.getBuiltinModule("node:http");
createServer((request, response) => {
  process.getBuiltinModule("node:fs").writeFileSync(${JSON.stringify(asked)}, request.url);
  response.end("{}");
}).listen(process.argv[process.argv.indexOf("--port") + 1], "127.0.0.1", () => setTimeout(process.exit, 1500, 1));
`;
  const runtime = join(rootDir, "runtime");
  const program = readdirSync(runtime, { recursive: true, encoding: "utf8" }).find((path) =>
    path.endsWith("llama-server"),
  );
  // Overwriting a file keeps its mode, so the replacement remains executable.
  writeFileSync(join(runtime, program ?? ""), quicker);
  expect(await runnerWith().health()).toMatchObject({ ready: false, error: "픽셈 실행기가 종료됐습니다." });
  expect(existsSync(asked)).toBe(false);
});

it.each([
  ["win32", 14 * GIB - 1, { profile: "lite", downloadBytes: 1_135_697_347 }],
  ["win32", 14 * GIB, { profile: "standard", downloadBytes: 2_515_656_867 }],
])("knows what %s with %i bytes of memory has to fetch", async (platform, totalMemory, info) => {
  const empty = mkdtempSync(join(tmpdir(), "kvos-empty-"));
  // No tables are passed, so the sizes are those of the real ones: build and model added up. One
  // byte below 14 GiB already means the lite profile. Nothing is fetched or started, because
  // health stops at the missing files, and so a Windows runner can be tested anywhere.
  const runner = new PyxiRunner({ rootDir: empty, platform, arch: "x64", totalMemory });
  expect(await runner.health()).toMatchObject({ ...info, ready: false, error: "첫 실행 준비가 필요합니다." });
  rmSync(empty, { recursive: true });
});

it.each([
  ["win32", "arm64", "Windows ARM은 아직 지원 준비 중입니다."],
  ["linux", "x64", "이 플랫폼은 관리형 로컬 런너를 지원하지 않습니다."],
])("asks a server of the person's own on %s %s", async (platform, arch, error) => {
  const asks: string[] = [];
  const answers: Record<string, object> = {
    "/api/tags": { models: [{ name: "qwen2.5:7b:latest" }] },
    "/api/chat": { message: { content: " 네 " } },
  };
  const fetchImpl = (async (address: string) => {
    asks.push(address);
    return Response.json(answers[new URL(address).pathname]);
  }) as typeof fetch;
  const runner = new PyxiRunner({ rootDir, platform, arch, fetchImpl });
  expect(await runner.prepare()).toEqual({ ok: false, error });
  expect(await runner.health()).toMatchObject({ ready: true, provider: "ollama-existing" });
  expect(await runner.chat(asked)).toBe("네");
  // The exact list also proves that prepare has asked nobody.
  expect(asks).toEqual(["http://127.0.0.1:11434/api/tags", "http://127.0.0.1:11434/api/chat"]);
  // Nobody answering gives a null model. A server that answers but lacks the model would be
  // reported with the model's name.
  const silent = new PyxiRunner({
    rootDir,
    platform,
    arch,
    fetchImpl: () => Promise.reject(new Error("off")),
  });
  expect(await silent.health()).toMatchObject({
    ready: false,
    model: null,
    error: "이 컴퓨터의 로컬 모델을 찾지 못했습니다.",
  });
});

it.runIf(isRoot)("takes another person's model server for none, and tells it nothing", async () => {
  const { bytes } = await programOf(SOMEBODY_ELSE, 11434);
  // Without a build the runner turns to the person's own server, and without a fetchImpl it does
  // so through localFetch, which is what this test is about.
  const runner = runnerWith({ platform: "linux", arch: "x64", runtimes: {} });
  const asks = [() => runner.health(), () => runner.chat(asked).catch(() => "refused")];
  const answers: unknown[] = [];
  for (const ask of asks) {
    // Counting begins before the question is put, so that no early byte is missed. Zero means that
    // not even the request line was sent.
    const brought = bytes();
    answers.push(await ask(), await brought);
  }
  expect(answers).toEqual([expect.objectContaining({ ready: false, model: null }), 0, "refused", 0]);
});
