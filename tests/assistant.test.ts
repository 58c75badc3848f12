import { createHash, generateKeyPairSync, sign } from "node:crypto";
import { mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, it, onTestFinished } from "vitest";
import { addDays, today } from "../apps/desktop/scripts/base/dates";
import { localAssistant } from "../apps/desktop-shell/assistant";
import { publishSmallModel } from "../apps/desktop-shell/assistant/files-fixture";
import { canonicalGenome } from "../apps/desktop-shell/assistant/rules";
import { PyxiRunner } from "../apps/desktop-shell/assistant/runner";
import { shellSettings } from "../apps/desktop-shell/settings";
import { startShell } from "../apps/desktop-shell/shell";
import { chromiumWindow } from "../apps/desktop-shell/window/chromium-window";
import { putOffBriefing, READY } from "../tools/page";
import { builtPage } from "../tools/page-build";
import { startCompany } from "./control";
import { told } from "./hand";
import { chooseAccount } from "./page";

const PM = "100001";
const keys = generateKeyPairSync("ed25519");
const profile = mkdtempSync(join(tmpdir(), "kvos-assistant-"));

let company: Awaited<ReturnType<typeof startCompany>>;
let published: Awaited<ReturnType<typeof publishSmallModel>>;
let pageFolder: string;

beforeAll(async () => {
  [company, published, pageFolder] = await Promise.all([startCompany(), publishSmallModel(), builtPage()]);
});
afterAll(async () => {
  await company?.close();
  published?.remove();
  rmSync(profile, { recursive: true, force: true });
});

async function openWindow() {
  const pages: Page[] = [];
  const shell = await startShell({
    settings: shellSettings({
      profile,
      pageFolder,
      apiUrl: company.url,
      signInPages: [`${company.url}/accounts`],
    }),
    host: await chromiumWindow(profile, { headless: true, onPage: (page) => void pages.push(page) }),
    openOutside: async (address) => void fetch(await chooseAccount(address, "garam@kovarin.example")),
    assistant: localAssistant({
      profile,
      rulesKey: keys.publicKey.export({ type: "spki", format: "der" }).toString("base64"),
      runner: (onStatus) =>
        new PyxiRunner({ rootDir: join(profile, "shared"), onStatus, ...published.tables }),
    }),
  });
  const [page] = pages;
  if (!page) throw new Error("no window");
  onTestFinished(() => shell.quit());
  await page.waitForSelector("#login:not([hidden])");
  await page.evaluate(putOffBriefing, { person: PM });
  return { shell, page };
}

async function signIn(page: Page): Promise<void> {
  await page.click("#google-login-btn");
  await page.waitForSelector(READY);
  await page.evaluate(() => document.getElementById("px")?.removeAttribute("hidden"));
  await page.click("#px-min");
}

/** What other screens ask through. The small model answers with the request that reached it. */
const ask = async (page: Page, question: string) => {
  const answer = await page.evaluate((text) => Reflect.get(globalThis, "__pxRaw")(text, "규칙"), question);
  return JSON.parse(answer) as { messages: { role: string; content: string }[] };
};
const filesBelow = (folder: string): string[] =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name));

it("sets itself up at the first question, and keeps no word of any", async () => {
  const { shell, page } = await openWindow();
  const first = ask(page, "캡션 뷁쉛0");
  await told(page, "첫 실행 준비 · 약 0.0GB");
  expect((await first).messages.at(-1)).toEqual({ role: "user", content: "캡션 뷁쉛0" });
  for (let at = 1; at < 20; at++) await ask(page, `${at % 2 ? "후보" : "캡션"} 뷁쉛${at}`);
  const { usage } = await page.evaluate(() => globalThis.kvosPyxi?.upstreamBundle() ?? Promise.reject());
  expect(usage).toEqual({
    writing: { uses: 10, success: 10, failure: 0 },
    selection: { uses: 10, success: 10, failure: 0 },
  });

  const genes = [
    {
      id: "a".repeat(64),
      kind: "rule",
      scope: "writing",
      text: "캡션은 두 줄로 쓴다",
      confidence: 0.9,
      uses: 1,
      acceptedAt: "",
    },
  ];
  const bundle = { ok: true, changed: true, revision: 1, issuedAt: "", genes };
  const canonical = canonicalGenome(bundle);
  const digest = createHash("sha256").update(canonical).digest("hex");
  const signature = sign(null, Buffer.from(canonical), keys.privateKey).toString("base64");
  const apply = (genome: object) =>
    page.evaluate((given) => globalThis.kvosPyxi?.applyMotherGenome(given as never), genome);
  expect(await apply({ ...bundle, digest, signature })).toMatchObject({ ok: true, genes: 1 });
  const changed = { ...bundle, revision: 2, genes: [{ ...genes[0], text: "캡션은 세 줄로 쓴다" }] };
  expect(await apply({ ...changed, digest, signature })).toEqual({ ok: false, error: "게놈 digest 불일치" });
  expect((await ask(page, "캡션")).messages[1]?.content).toContain("- [마더 검증] 캡션은 두 줄로 쓴다");

  await shell.quit();
  const words = [Buffer.from("뷁쉛"), Buffer.from("뷁쉛", "utf16le")];
  const telling = filesBelow(profile).filter((file) => {
    const bytes = readFileSync(file);
    return words.some((word) => bytes.includes(word));
  });
  expect(telling).toEqual([]);
});

it("tells in its panel what is pressing, asks the model the rest, and forgets with the person", async () => {
  await company.control.seed("tasks", [
    {
      id: "t-late",
      text: "밀린 견적 보내기",
      owner: PM,
      owners: [PM],
      due: addDays(today(), -2),
      created: "2026-03-02",
    },
  ]);
  const { shell, page } = await openWindow();
  await signIn(page);
  const bubbles = page.locator("#px-bd .px-msg");
  const last = bubbles.last();

  await page.keyboard.type("오늘 뭐가 급해?");
  // The Enter that ends a syllable.
  await page.dispatchEvent("#px-in", "keydown", { key: "Enter", isComposing: true, bubbles: true });
  expect(await page.inputValue("#px-in")).toBe("오늘 뭐가 급해?");
  await page.keyboard.press("Enter");
  await expect.poll(() => last.textContent()).toContain("밀린 견적 보내기 (2일 지남)");

  await page.keyboard.type("캠페인 문구 세 개");
  await page.keyboard.press("Enter");
  await expect.poll(() => last.textContent()).toContain('"messages"');
  const { messages } = JSON.parse((await last.textContent()) ?? "");
  expect(messages[2].content).toMatch(/^\[현재 요청용 회사 데이터\]\n\[프로젝트 \d+건\]/);
  expect(messages[2].content).not.toMatch(/\[업무|\[광고주/);

  const height = async (at: Page) => Math.round((await at.locator("#px-full").boundingBox())?.height ?? 0);
  const grip = await page.locator("#px-grip").boundingBox();
  if (!grip) throw new Error("no grip");
  await page.mouse.move(grip.x + 50, grip.y + 2);
  await page.mouse.down();
  await page.mouse.move(grip.x + 50, grip.y - 98);
  await page.mouse.up();
  expect(await height(page)).toBe(520);

  await page.fill("#px-in", "…");
  await page.click("#px-send");
  await page.waitForSelector("#px-bd .think");
  await page.click("#more-btn");
  await page.click("#logout-btn");
  await page.waitForSelector("#login:not([hidden])");
  await page.evaluate(() => globalThis.kvosPyxi?.growthStatus());
  expect(await bubbles.allTextContents()).toEqual([expect.stringContaining("안녕하세요.")]);
  await shell.quit();

  const again = await openWindow();
  await signIn(again.page);
  expect(await height(again.page)).toBe(520);

  // Beside the chat, a small window is narrower than the assistant would like to be.
  await again.page.setViewportSize({ width: 920, height: 700 });
  await again.page.click("#slk-tab");
  await again.page.waitForSelector(".slk-on");
  expect((await again.page.locator("#px-full").boundingBox())?.x).toBeGreaterThan(0);
});
