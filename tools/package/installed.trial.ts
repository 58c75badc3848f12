import { execFileSync, spawn } from "node:child_process";
import { once } from "node:events";
import {
  appendFileSync,
  chmodSync,
  chownSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { createServer } from "node:https";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium, type Page } from "playwright-core";
import { afterAll, beforeAll, expect, it } from "vitest";
import { LINUX_NAME } from "../../apps/desktop-shell/settings";
import { FEEDS } from "../../apps/desktop-shell/updates/feed";
import { findChromium } from "../../apps/desktop-shell/window/find-chromium.mjs";
import { startCompany } from "../../tests/control";
import { chooseAccount } from "../../tests/page";
import { packLinux } from "./linux";
import { announce } from "./release";
import { makeResources } from "./resources";
import { installToolbox } from "./toolbox";

/** Somebody without Node, sources or any rights, where this computer can have such a person. */
const NOBODY = 65534;
const asNobody = process.getuid?.() === 0 ? { uid: NOBODY, gid: NOBODY } : {};

const root = mkdtempSync(join(tmpdir(), "kvos-trial-"));
const [home, releases, work, bin] = ["home", "releases", "work", "bin"].map((name) => join(root, name)) as [
  string,
  string,
  string,
  string,
];
const installed = join(home, "applications", LINUX_NAME);
const program = join(installed, LINUX_NAME);
const profile = join(home, "profile");
const opened = join(home, "opened");
const endings: (() => unknown)[] = [() => rmSync(root, { recursive: true, force: true })];
let company: Awaited<ReturnType<typeof startCompany>>;
let env: NodeJS.ProcessEnv;

const script = (path: string, lines: string) => {
  writeFileSync(path, `#!/bin/sh\n${lines}\n`);
  chmodSync(path, 0o755);
};

/** A release host with a certificate that the person's browser trusts, as a company installs its own. */
async function startReleaseHost(): Promise<string> {
  const [key, certificate] = [join(work, "key.pem"), join(work, "certificate.pem")];
  const subject = ["-subj", "/CN=localhost", "-addext", "subjectAltName=DNS:localhost"];
  const written = ["-keyout", key, "-out", certificate];
  execFileSync("openssl", ["req", "-x509", "-newkey", "rsa:2048", "-nodes", ...subject, ...written], {
    stdio: "pipe",
  });
  const store = join(home, ".pki", "nssdb");
  mkdirSync(store, { recursive: true });
  execFileSync("certutil", ["-N", "-d", `sql:${store}`, "--empty-password"]);
  execFileSync("certutil", ["-A", "-d", `sql:${store}`, "-n", "releases", "-t", "C,,", "-i", certificate]);
  const server = createServer(
    { key: readFileSync(key), cert: readFileSync(certificate) },
    (request, response) => {
      const file = join(releases, (request.url ?? "").slice(1));
      if (existsSync(file)) response.end(readFileSync(file));
      else response.writeHead(404).end();
    },
  ).listen(0, "localhost");
  await once(server, "listening");
  endings.push(() => server.close().closeAllConnections());
  return `https://localhost:${(server.address() as AddressInfo).port}`;
}

async function startDisplay(): Promise<string> {
  const display = spawn("Xvfb", ["-displayfd", "1", "-screen", "0", "1600x1000x24"], {
    stdio: ["ignore", "pipe", "ignore"],
  });
  endings.push(() => display.kill());
  // Fails where it is not installed.
  await once(display, "spawn");
  const [number] = await once(display.stdout, "data");
  return `:${String(number).trim()}`;
}

async function release(version: string): Promise<string> {
  const resources = join(work, "resources");
  writeFileSync(join(resources, "package.json"), JSON.stringify({ version }));
  const file = await packLinux({ version, resources, work: join(work, version), out: releases });
  await announce(releases, FEEDS.linux, version, file);
  return join(releases, file);
}

beforeAll(async () => {
  for (const folder of [join(home, "applications"), releases, work, bin])
    mkdirSync(folder, { recursive: true });
  company = await startCompany();
  endings.push(company.close);
  installToolbox();
  await makeResources(join(work, "resources"), "1.0.0", {
    apiUrl: company.url,
    releaseBase: await startReleaseHost(),
    signInPages: [`${company.url}/accounts`],
    smsUnsubNumber: "0801234567",
    assistantFiles: {},
  });
  const first = await release("1.0.0");
  execFileSync("tar", ["-xzf", first, "-C", join(home, "applications")]);

  for (const tool of ["tar", "gzip"]) symlinkSync(join("/usr/bin", tool), join(bin, tool));
  script(join(bin, "xdg-open"), `echo "$1" >>"${opened}"`);
  script(join(bin, "xdg-mime"), "");
  // The window is looked at through a door that the application itself leaves closed.
  script(
    join(bin, "browser"),
    `export PATH=/usr/bin:/bin\nexec "${findChromium()}" --remote-debugging-port=0 "$@"`,
  );
  env = {
    HOME: home,
    PATH: bin,
    DISPLAY: await startDisplay(),
    KVOS_USER_DATA_DIR: profile,
    KVOS_CHROMIUM: join(bin, "browser"),
  };
  chmodSync(root, 0o755);
  const give = (path: string) => chownSync(path, NOBODY, NOBODY);
  if (asNobody.uid)
    for (const path of [home, ...readdirSync(home, { recursive: true }).map((name) => join(home, `${name}`))])
      give(path);
}, 600_000);

afterAll(async () => {
  for (const end of endings.reverse()) await end();
});

function start(...args: string[]) {
  const started = spawn(program, args, { env, cwd: home, ...asNobody, stdio: ["ignore", "pipe", "pipe"] });
  for (const output of [started.stdout, started.stderr])
    output.on("data", (text) => appendFileSync(join(root, "said"), text));
  return started;
}

const door = join(profile, "window", "DevToolsActivePort");

/** The page in the application's window, once that has opened after `before`. */
async function windowAfter(before: () => unknown): Promise<Page> {
  rmSync(door, { force: true });
  await before();
  await expect.poll(() => existsSync(door) && readFileSync(door, "utf8").includes("\n")).toBe(true);
  const [port] = readFileSync(door, "utf8").split("\n");
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  const find = () =>
    browser
      .contexts()
      .flatMap((context) => context.pages())
      .find((page) => page.url().startsWith("http://localhost:"));
  await expect.poll(find).toBeDefined();
  const page = find();
  if (!page) throw new Error("no window");
  // The window may first look through what was written under other ports.
  await page.waitForSelector("#login", { state: "attached" });
  return page;
}

/** Closes the window as the person does, and waits for the application to end. */
async function close(page: Page): Promise<void> {
  await page.close();
  await expect.poll(() => existsSync(join(profile, "instance.sock"))).toBe(false);
}

const versionOf = (page: Page) => page.evaluate(() => globalThis.kvosUpdate?.version());

it("signs in, opens a link in the running window, prints, and becomes its next version", async () => {
  let page = await windowAfter(start);
  await page.click("#google-login-btn");
  await expect.poll(() => existsSync(opened)).toBe(true);
  const back = await chooseAccount(readFileSync(opened, "utf8").trim(), "garam@kovarin.example");
  await fetch(back);
  await page.waitForSelector("#app.on");
  expect(await versionOf(page)).toBe("1.0.0");

  const [code] = await once(start("kvos://task=missing-task"), "exit");
  expect(code).toBe(0);
  await expect.poll(() => page.textContent("#toast")).toContain("그 업무를 찾을 수 없어요");

  await page.evaluate(() => {
    location.hash = "#route=sms";
  });
  // The day's briefing may lie over it.
  await page.dispatchEvent("#sms-ad", "click");
  await expect.poll(() => page.textContent("#sms-look")).toContain("무료거부 0801234567");

  const pdf = await page.evaluate(() => globalThis.kvosPDF?.make("<p>계약서</p>"));
  expect(Buffer.from(pdf ?? "", "base64").toString("latin1", 0, 5)).toBe("%PDF-");

  const update = (what: "check" | "apply" | "install") =>
    page.evaluate((asked) => globalThis.kvosUpdate?.[asked](), what);
  expect(await update("check")).toEqual({ state: "latest", version: "1.0.0" });

  // Other bytes than announced.
  const file = await release("1.1.0");
  const good = readFileSync(file);
  writeFileSync(file, Buffer.concat([good.subarray(0, -1), Buffer.from("x")]));
  expect(await update("check")).toEqual({ state: "available", version: "1.1.0" });
  expect((await update("apply"))?.message).toBe("내려받기 실패 · 내려받은 파일이 손상됐어요");
  writeFileSync(file, good);

  // Changed between download and quitting: the old version stays, and starts again.
  expect(await update("apply")).toEqual({ state: "downloading" });
  const downloaded = join(profile, "updates", "1.1.0", file.split("/").at(-1) ?? "");
  appendFileSync(downloaded, "x");
  page = await windowAfter(() => update("install").catch(() => {}));
  expect(await versionOf(page)).toBe("1.0.0");

  await update("apply");
  await close(page);
  await expect
    .poll(() => readFileSync(join(profile, "logs", "self-update.log"), "utf8"))
    .toContain("installed 1.1.0 over 1.0.0");
  page = await windowAfter(start);
  expect(await versionOf(page)).toBe("1.1.0");
  expect(readdirSync(installed).sort()).toEqual([LINUX_NAME, "resources"]);
  await close(page);
});
