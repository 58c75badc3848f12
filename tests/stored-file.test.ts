import { afterAll, beforeAll, expect, it } from "vitest";
import { importInPage, type OpenPage } from "../tools/page";
import { openSources } from "./page";

let opened: OpenPage;
beforeAll(async () => {
  opened = await openSources();
});
afterAll(() => opened?.close());

const viewer = () =>
  importInPage<typeof import("./in-page/stored-file")>(opened.page, "tests/in-page/stored-file.ts");

it("shows a stranger's document without running it, and goes back to what was open", async () => {
  const { page } = opened;
  const document = `<h1>견적서</h1><script>document.querySelector("h1").textContent = "실행됨"; top.document.title = "실행됨"</script>`;
  await viewer().open(document, "text/html;charset=utf-8", "견적서.html");
  await page.frameLocator("iframe.viewer-v").getByRole("heading", { name: "견적서" }).waitFor();
  expect(await page.title()).not.toBe("실행됨");
  await page.click(".viewer [data-close]");
  await page.waitForSelector(".viewer", { state: "detached" });

  await viewer().open("<b>글자 그대로</b>", "text/plain", "메모.txt");
  expect(await page.textContent(".viewer-x")).toBe("<b>글자 그대로</b>");
  await page.keyboard.press("Escape");
  await page.waitForSelector(".viewer", { state: "detached" });
});

it("reads a text in the older encoding of Korean programs", async () => {
  const { page } = opened;
  await viewer().open([0xb0, 0xa1, 0xb3, 0xaa], "text/plain", "원고.txt");
  expect(await page.textContent(".viewer-x")).toBe("가나");
  await page.keyboard.press("Escape");
  await page.waitForSelector(".viewer", { state: "detached" });
});

it.each([
  ["application/zip", "원본 사진.zip"],
  ["image/heic", "IMG_0001.HEIC"],
])("saves what no browser shows under its own name: %s", async (type, name) => {
  const { page } = opened;
  const [saved] = await Promise.all([page.waitForEvent("download"), viewer().open("PK", type, name)]);
  expect(saved.suggestedFilename()).toBe(name);
  expect(await page.isVisible(".viewer")).toBe(false);
});
