import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { isSignInPage, navigationWay, newWindowWay } from "./addresses";
import { sessionHold } from "./bridge";
import { claimInstance } from "./instance";
import { DeepLinks, fragmentOf, LINK_DELAY, linkAmong } from "./links";
import { runApplication } from "./run";
import { desktopEntry, registerScheme } from "./scheme";
import { LINUX_NAME, shellSettings } from "./settings";
import { ClosedEarly, type ShellWindow, type WindowHost } from "./window/window-host";

beforeEach(() => void vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] }));
afterEach(() => void vi.useRealTimers());

it("keeps the latest link until the page can open it, and delivers it once", () => {
  const opened: string[] = [];
  let window = true;
  const links = new DeepLinks((fragment) => window && opened.push(fragment) > 0);
  for (const link of ["kvos://task=t1", "kvos:///inq=abc", "kvos://", "kvos:///", "https://x.test"])
    links.handle(link);
  links.pageLoaded();
  links.pageLoaded();
  expect(opened).toEqual([]);
  vi.advanceTimersByTime(LINK_DELAY);
  links.pageLoaded();
  vi.advanceTimersByTime(LINK_DELAY);
  // As Windows hands it over.
  links.handle("kvos://task=t2/");
  expect(opened).toEqual(["inq=abc", "task=t2"]);

  window = false;
  links.handle("kvos://task=t3");
  window = true;
  links.pageLoaded();
  vi.advanceTimersByTime(LINK_DELAY);
  expect(opened).toEqual(["inq=abc", "task=t2", "task=t3"]);
  expect(fragmentOf(linkAmong(["--flag", "kvos://proj=p1"]) ?? "")).toBe("proj=p1");
});

it.each([
  "kvos-one-",
  // Short enough in letters, too long in bytes.
  `kvos-${"한".repeat(40)}-`,
])("gives a second launch's arguments to the first, and takes over from one that died: %s", async (name) => {
  vi.useRealTimers();
  const profile = mkdtempSync(join(tmpdir(), name));
  writeFileSync(join(profile, "instance.sock"), "");
  const heard: (readonly string[])[] = [];
  const first = await claimInstance(profile, [], (args) => heard.push(args));
  expect(first).toBeDefined();
  expect(await claimInstance(profile, ["kvos://task=업무"], () => {})).toBeUndefined();
  await expect.poll(() => heard).toEqual([["kvos://task=업무"]]);
  first?.release();
  const claims = [1, 2, 3].map(() => claimInstance(profile, [], () => {}));
  const winners = (await Promise.all(claims)).filter((instance) => instance !== undefined);
  expect(winners).toHaveLength(1);
  winners[0]?.release();
  rmSync(profile, { recursive: true });
});

it.each([
  ["https://accounts.google.com/signin", "sign-in", "stay"],
  ["https://accounts.google.com.evil.test/", "outside", "outside"],
  ["http://localhost:47613/#/tasks", "outside", "stay"],
  ["http://localhost:8080/", "outside", "outside"],
  ["mailto:a@kovarin.example", "refused", "outside"],
  ["smb://server/share", "refused", "refused"],
  ["blob:http://localhost:47613/1", "refused", "refused"],
  ["", "refused", "refused"],
])("opens %s beside the page: %s, instead of it: %s", (address, beside, instead) => {
  expect([newWindowWay(address), navigationWay(address, ["http://localhost:47613"])]).toEqual([
    beside,
    instead,
  ]);
});

it.each([
  ["https://accounts.google.com/o/oauth2/v2/auth?x=1", true],
  ["http://accounts.google.com/", false],
  ["https://someone@accounts.google.com/", false],
  ["http://127.0.0.1:47620/accounts?state=1", true],
  ["http://127.0.0.1:47620/payout/1", false],
  ["not an address", false],
])("allows a sign-in at %s: %s", (address, allowed) => {
  expect(isSignInPage(address, ["https://accounts.google.com", "http://127.0.0.1:47620/accounts"])).toBe(
    allowed,
  );
});

it("holds token, person and lock of a sign-in, and nothing else of what the page sends", async () => {
  const hold = sessionHold();
  const user = { staffId: "100001", email: "a@kovarin.example", perm: "pm" };
  await hold["kvosSession.set"]({ token: "t", user, more: "x" } as never);
  await hold["kvosSession.setLocked"](true);
  expect(hold["kvosSession.get"]()).toEqual({ token: "t", user, locked: true });
  await hold["kvosSession.set"]({ user } as never);
  expect(hold["kvosSession.get"]()).toBeNull();
  await hold["kvosSession.set"]({ token: "t2" });
  expect(hold["kvosSession.get"]()).toEqual({ token: "t2", user: null, locked: false });
});

it("gives the bridge to a development page of this computer only", () => {
  const complain = vi.spyOn(console, "error").mockImplementation(() => {});
  const devUrl = (KVOS_DEV_URL: string) => shellSettings({}, { KVOS_DEV_URL }).devUrl;
  expect(devUrl("http://localhost:5173")).toBe("http://localhost:5173/");
  expect(devUrl("http://192.168.0.7:5173")).toBe("");
  expect(complain).toHaveBeenCalledOnce();
  complain.mockRestore();
});

it("names a program with unusual characters so that the system starts exactly it", () => {
  expect(desktopEntry(["/usr/bin/node", "/opt/my $app/100% start"])).toContain(
    'Exec=/usr/bin/node "/opt/my \\\\$app/100%% start" %u',
  );
});

it.runIf(process.platform === "linux")(
  "stays in the menu when somebody starts the sources beside it",
  async () => {
    const folder = mkdtempSync(join(tmpdir(), "kvos-menu-"));
    vi.stubEnv("XDG_DATA_HOME", folder);
    // The system is told nothing of these links.
    vi.stubEnv("PATH", "");
    await registerScheme(["/opt/installed"], true).catch(() => {});
    await registerScheme(["node", "start.mjs"], false).catch(() => {});
    vi.unstubAllEnvs();
    const entry = readFileSync(join(folder, "applications", `${LINUX_NAME}.desktop`), "utf8");
    expect(entry).toContain("Exec=/opt/installed ");
    rmSync(folder, { recursive: true });
  },
);

const refuse = (error: Error) => () => Promise.reject(error);
const closeWindow = vi.fn(async () => {});
const windowWith = (load: ShellWindow["load"]) =>
  ({
    closed: Promise.resolve(),
    load,
    close: closeWindow,
    onLoad() {},
    send() {},
  }) as Partial<ShellWindow> as ShellWindow;

it.each<[string, WindowHost, tabs: number, closed: number]>([
  [
    "opens in a tab where the browser refuses what its own window needs",
    async () => windowWith(refuse(new Error("Protocol error"))),
    1,
    2,
  ],
  ["ends where somebody has closed its empty window", refuse(new ClosedEarly()), 0, 0],
])("%s", async (_, host, tabs, closed) => {
  vi.useRealTimers();
  closeWindow.mockClear();
  const complain = vi.spyOn(console, "error").mockImplementation(() => {});
  const profile = mkdtempSync(join(tmpdir(), "kvos-tab-"));
  const inTab = vi.fn(async () => {});
  const ran = await runApplication(profile, async () => ({
    settings: shellSettings({ profile }),
    host,
    otherwise: async () => windowWith(inTab),
  }));
  expect([ran, inTab.mock.calls.length, closeWindow.mock.calls.length]).toEqual([true, tabs, closed]);
  complain.mockRestore();
  rmSync(profile, { recursive: true });
});
