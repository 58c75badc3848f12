import { existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { UpdateStatus } from "../../../contracts/bridge";
import type { Question, ShellWindow } from "../window/window-host";
import { type Fixture, installedApplication } from "./release-fixture";
import type { ReleaseUpdater } from "./release-updates";
import { updateControl } from "./update-control";

let app: Fixture;
beforeEach(() => {
  app = installedApplication();
});
afterEach(() => {
  vi.useRealTimers();
  app.remove();
});

const inUpdates = (name: string) => join(app.place.updates, name);

/** The control with a window that notes what it is told and asked. */
function control(given: { platform?: NodeJS.Platform; loadUpdater?: () => Promise<ReleaseUpdater> } = {}) {
  const told: UpdateStatus[] = [];
  const questions: Question[] = [];
  const outside: string[] = [];
  const loads: (() => void)[] = [];
  const quit = vi.fn(async () => true);
  const answers: number[] = [];
  const window = {
    open: true,
    send: (_: string, status: unknown) => void told.push(status as UpdateStatus),
    ask: async (question: Question) => {
      questions.push(question);
      return answers.shift() ?? question.buttons.length - 1;
    },
    onLoad: (listener: () => void) => void loads.push(listener),
    evaluate: vi.fn<ShellWindow["evaluate"]>(async () => false),
  };
  const updates = updateControl({
    place: app.place,
    pageFolder: join(app.bundle, "Contents", "Resources", "page"),
    platform: "darwin",
    openOutside: async (address) => void outside.push(address),
    quit,
    ...given,
  });
  updates.attach(window as unknown as ShellWindow);
  const { handlers } = updates;
  return {
    updates,
    window,
    told,
    states: () => told.splice(0).map(({ state }) => state),
    questions,
    answers,
    outside,
    loads,
    quit,
    check: () => handlers["kvosUpdate.check"](),
    apply: () => handlers["kvosUpdate.apply"](),
    install: () => handlers["kvosUpdate.install"](),
    buildDate: () => handlers["kvosUpdate.buildDate"](),
  };
}

test("finds, downloads once, and installs what is still there", async () => {
  const mac = control();
  app.publish("1.1.0");
  expect(await mac.check()).toEqual({ state: "available", version: "1.1.0" });
  const [first, second] = await Promise.all([mac.apply(), mac.apply()]);
  expect([first.state, second.state]).toEqual(["downloaded", "downloading"]);
  expect(mac.states()).toEqual(["checking", "available", "downloading", "downloading", "downloaded"]);

  app.requests.length = 0;
  expect(await mac.apply()).toEqual({ state: "downloaded", version: "1.1.0" });
  expect(await mac.check()).toEqual({ state: "downloaded", version: "1.1.0" });
  expect(app.requests).toEqual([]);

  rmSync(inUpdates("1.1.0"), { recursive: true });
  expect(mac.install()).toEqual({ state: "installing" });
  expect(mac.told.at(-1)?.message).toBe("준비된 업데이트가 없어요 — 새 버전 확인을 눌러 주세요");
  expect(await mac.buildDate()).toMatch(/^\d{4}\.\d\d\.\d\d$/);
});

test("quits only after the swap has begun to wait", async () => {
  const mac = control();
  app.publish("1.1.0");
  await mac.apply();
  vi.stubEnv("PATH", app.env.PATH);
  writeFileSync(join(app.stand, "on-open"), `touch "$STAND/../profile/updates/booted-1.1.0"`);
  app.runs(process.pid);
  // Asked about unsaved work, the person stays, and leaves with the next press.
  mac.quit.mockResolvedValueOnce(false).mockImplementationOnce(async () => {
    app.quits();
    return true;
  });
  mac.install();
  mac.install();
  await expect.poll(() => mac.quit).toHaveBeenCalledOnce();
  await mac.quit.mock.results[0]?.value;
  mac.install();
  await expect.poll(() => mac.quit).toHaveBeenCalledTimes(2);
  vi.unstubAllEnvs();
  await expect.poll(() => existsSync(inUpdates(".swap.lock"))).toBe(false);
  expect(JSON.parse(readFileSync(inUpdates("last-swap.json"), "utf8")).reason).toBe("ok");
  expect(readFileSync(app.place.log, "utf8").match(/spawn helper/g)).toHaveLength(1);
});

test("says in the words of the office what went wrong", async () => {
  const mac = control();
  const message = async () => (await mac.apply()).message;
  app.answers.set("/latest-mac.yml", () => new Response("version: 1\n"));
  expect(await message()).toBe("업데이트 정보를 읽지 못했어요 · 잠시 후 다시 시도해 주세요");
  app.publish("1.1.0", { sha512: "AAAA" });
  expect(await message()).toBe("내려받기 실패 · 내려받은 파일이 손상됐어요");
  app.answers.clear();
  expect(await message()).toBe("내려받기 실패 · 사유: http-404");
  expect(await mac.check()).toEqual({ state: "error", message: "http-404" });
  app.place.packaged = false;
  expect(await message()).toBe("개발 모드에서는 업데이트를 적용하지 않아요");
});

test("a failed swap is told once; the automatic check then leaves it at that", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "setInterval"] });
  const mac = control();
  app.publish("1.1.0");
  await mac.apply();
  app.requests.length = 0;
  const result = (reason: string, failedVersion = "") =>
    writeFileSync(
      inUpdates("last-swap.json"),
      JSON.stringify({ ok: false, reason, failedVersion, to: "1.1.0" }),
    );

  result("boot-timeout", "1.1.0");
  mac.updates.initAutoUpdate();
  await vi.advanceTimersByTimeAsync(4000);
  expect(mac.questions).toEqual([
    {
      kind: "warning",
      title: "업데이트 실패",
      message: "지난 업데이트를 적용하지 못했어요 (1.1.0) · 새 버전이 화면을 못 띄워 되돌렸어요",
      buttons: ["확인"],
    },
  ]);
  expect(app.requests).toEqual([]);

  result("other-instance");
  expect((await mac.check()).state).toBe("latest");
  expect(mac.questions).toHaveLength(1);

  // The next automatic check offers a newer version; who takes it is asked to restart.
  app.publish("1.2.0");
  mac.answers.push(0);
  await vi.advanceTimersByTimeAsync(6 * 60 * 60 * 1000);
  vi.useRealTimers();
  await expect.poll(() => mac.questions).toHaveLength(3);
  expect(mac.questions.slice(1).map(({ title }) => title)).toEqual([
    "새 버전이 있어요",
    "업데이트 준비 완료",
  ]);
  expect(mac.questions[1]?.message).toBe("KOVARIN OS 1.2.0 가 나왔어요. (현재 1.0.0)");
});

test("a version counts as started once its page has drawn itself", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const blank = control();
  for (const loaded of [...blank.loads, ...blank.loads]) loaded();
  await vi.advanceTimersByTimeAsync(200_000);
  expect(blank.window.evaluate).toHaveBeenCalledTimes(220);
  expect(existsSync(inUpdates("booted-1.0.0"))).toBe(false);

  const drawn = control();
  drawn.window.evaluate.mockRejectedValueOnce(new Error("navigating")).mockResolvedValueOnce(true);
  for (const loaded of drawn.loads) loaded();
  await vi.advanceTimersByTimeAsync(1000);
  expect(existsSync(inUpdates("booted-1.0.0"))).toBe(true);
});

test("without the updater of a release there is only the download page", async () => {
  const windows = control({ platform: "win32" });
  expect(await windows.check()).toEqual({ state: "error", message: "updater unavailable" });
  expect(windows.states()).toEqual(["checking", "error"]);
  expect(await windows.apply()).toEqual({ state: "error" });
  expect(windows.install()).toEqual({ state: "opened" });
  expect(windows.outside).toEqual(["https://releases.test/"]);
  expect(windows.told).toEqual([]);
});

test("a Windows release follows its updater", async () => {
  let events: Parameters<ReleaseUpdater["on"]>[0] | undefined;
  const updater = {
    installAtEnd: vi.fn(),
    on: (given: typeof events) => {
      events = given;
    },
    check: vi.fn(async () => "1.0.1"),
    download: vi.fn(async () => events?.progress(41.6)),
    quitAndInstall: vi.fn(),
  };
  const windows = control({ platform: "win32", loadUpdater: async () => updater });
  expect(await windows.check()).toEqual({ state: "available", version: "1.0.1" });
  await windows.apply();
  expect((await windows.apply()).state).toBe("downloading");
  expect(updater.download).toHaveBeenCalledOnce();
  events?.downloaded("1.0.1");
  expect(windows.told.slice(1)).toEqual([
    { state: "downloading", percent: 0 },
    { state: "downloading", percent: 42 },
    { state: "downloaded", version: "1.0.1" },
  ]);
  updater.download.mockRejectedValueOnce(new Error("x".repeat(200)));
  expect((await windows.apply()).message).toHaveLength(120);
  expect(windows.install()).toEqual({ state: "installing" });
  expect(updater.quitAndInstall).toHaveBeenCalledOnce();
});
