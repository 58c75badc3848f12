import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { Outside } from "../apps/desktop/scripts/facade";
import { drop } from "./drop";
import { dropFilm } from "./film";
import { asksToClose, told } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { DOYUN, doyun, HARIN, harin } from "./small-company";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([harin, { ...doyun, name: "도윤", menus: ["mag"] }]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

async function compose(person: string): Promise<Page> {
  const { page } = await office.open(person, { at: "mag" });
  return page;
}
const step = (page: Page, name: string) =>
  page.getByRole("navigation", { name: "제작 단계" }).getByRole("button", { name }).click();
const item = (page: Page, at: number) => page.getByRole("listitem", { name: `아이템 ${at}` });
const publish = (page: Page) => page.getByRole("button", { name: "발행 큐에 등록" });
/** What is for the web is public at once: whoever left a placeholder in it is asked. */
async function goPublic(page: Page): Promise<string> {
  await publish(page).click();
  const question = page.getByRole("alertdialog", { name: "웹 매거진에 바로 공개할까요?" });
  const asked = await question.innerText();
  await question.getByRole("button", { name: "공개하기" }).click();
  return asked;
}

test("a film too large to publish gives its cover and scenes, and slides wait for their letters", async () => {
  const page = await compose(HARIN);
  // Published by a colleague of whom this page hears nothing.
  await office.control.disturb({ path: "/events", method: "GET", status: 503, times: 99 });
  await office.control.dropStreams();
  await office.control.seed("magazineIssues", [
    { id: "theirs", state: "published", title: "동료의 호", publishedAt: "2026-01-01T00:00:00.000Z" },
  ]);
  await dropFilm(page, "#mg-video > .drop", 96);
  await told(page, "95MB를 넘어 영상은 빼고 발행돼요");
  await page.waitForFunction(() =>
    [...document.querySelectorAll("video")].every((one) => one.readyState >= 2),
  );
  await page.getByRole("button", { name: "커버로 잡기" }).click();
  await told(page, "장면을 커버로 잡았어요");
  await page.getByRole("button", { name: "장면 담기" }).click();
  await told(page, "장면 1번을 담았어요");

  await page.evaluate(() => {
    const { toBlob } = HTMLCanvasElement.prototype;
    const loaded: boolean[] = [];
    Object.assign(window, { loaded });
    HTMLCanvasElement.prototype.toBlob = function (...args) {
      loaded.push(document.fonts.check('16px "Pretendard Variable"', "오늘 취향을 골라 퓁쀍"));
      toBlob.apply(this, args);
    };
  });
  await page.route("**/*.woff2", async (route) => {
    await new Promise((slowly) => setTimeout(slowly, 2500));
    await route.continue();
  });
  await step(page, "분류");
  await page.getByLabel("제목 둘째 줄").fill("퓁쀍");
  await step(page, "발행");
  const asked = await goPublic(page);
  expect(asked).toMatch(/1장 · 제목 첫 줄\n[\s\S]*3장 · 아이템 이름/);
  expect(asked).not.toContain("커버 컷");
  await told(page, "웹 매거진에 발행했어요");
  expect(await page.evaluate(() => Reflect.get(window, "loaded"))).toEqual(Array(5).fill(true));

  const issue = (await office.records("magazineIssues")).find(({ id }) => id !== "theirs");
  expect(issue).toMatchObject({
    title: "퓁쀍",
    state: "published",
    items: [],
    targets: ["web", "instagram"],
  });
  expect([issue?.media?.video, issue?.slides.length, issue?.shots.length]).toEqual([undefined, 5, 1]);
  const slide = await fetch(issue?.slides[0] ?? "");
  expect([slide.status, slide.headers.get("Content-Type")]).toEqual([200, "image/jpeg"]);
  const feed = await (
    await fetch(`${new URL(issue?.slides[0] ?? "").origin}/assets/magazine/feed.json`)
  ).json();
  expect(feed.issues.map(({ id }: { id: string }) => id)).toEqual([issue?.id, "theirs"]);
});

test("an issue in which nothing is left open is published without a question", async () => {
  const page = await compose(HARIN);
  await dropFilm(page, "#mg-video > .drop");
  await page.getByRole("button", { name: "커버로 잡기" }).click();
  await told(page, "장면을 커버로 잡았어요");
  await step(page, "분류");
  await page.getByLabel("제목 첫 줄").fill("봄의");
  await page.getByLabel("제목 둘째 줄").fill("가방");
  await step(page, "아이템");
  for (const at of [1, 2, 3]) await item(page, at).getByLabel("아이템 이름").fill(`가방 ${at}`);
  await step(page, "발행");
  await publish(page).click();
  await told(page, "웹 매거진에 발행했어요");
});

test("a film of which the window plays the sound alone stands in for no cover", async () => {
  const page = await compose(HARIN);
  const head = Buffer.from("UklGRmQfAABXQVZFZm10IBAAAAABAAEAQB8AAEAfAAABAAgAZGF0YUAfAAA=", "base64");
  const sound = Buffer.concat([head, Buffer.alloc(8000, 128)]);
  const chooser = page.waitForEvent("filechooser");
  await page.click("#mg-video > .drop");
  await (await chooser).setFiles({ name: "본편.mov", mimeType: "video/quicktime", buffer: sound });
  await told(page, "이 영상은 캡쳐할 수 없어요");
  await step(page, "발행");
  expect(await goPublic(page)).toContain("커버 컷");
  await told(page, "웹 매거진에 발행했어요");
});

test("a run that failed goes on under its number, and what is written meanwhile stays", async () => {
  const page = await compose(HARIN);
  const before = (await office.records("magazineIssues")).length;
  await step(page, "아이템");
  await item(page, 1).getByLabel("아이템 이름").fill("토트백");
  await step(page, "발행");
  await page.getByLabel("매거진 제목").fill("가방 속");

  // The public list is the last that is sent.
  await page.route("**/objects", async (route) => {
    const isFeed = route.request().postDataBuffer()?.includes("magazine/feed.json");
    await (isFeed ? route.abort() : route.continue());
  });
  await goPublic(page);
  await told(page, "발행에 실패했어요 — ");
  const entries = async () =>
    (await office.records("uploads")).filter(({ title }) => title === "가방 속").map(({ target }) => target);
  expect(await entries()).toEqual([]);
  await page.unroute("**/objects");

  await office.control.disturb({ path: "/objects", method: "POST", delay: 300, times: 99 });
  // The line may break at the issue itself, when all its files are there: the same run goes on.
  await office.control.disturb({
    path: "/records/magazineIssues",
    method: "PATCH",
    status: 503,
    body: { error: { code: "backend/read-only" } },
  });
  await goPublic(page);
  await page.getByText("웹 매거진 발행 중").waitFor();
  await page.keyboard.press("Escape");
  expect(await page.getByRole("button", { name: "발행 중…" }).isDisabled()).toBe(true);
  await step(page, "아이템");
  await page.getByRole("button", { name: "아이템 추가" }).click();
  await item(page, 4).getByLabel("아이템 이름").pressSequentially("새로 온 스카프");
  await step(page, "발행");
  await told(page, "웹 매거진에 발행했어요");
  await publish(page).waitFor();
  expect((await entries()).sort()).toEqual(["instagram", "web"]);
  const issues = await office.records("magazineIssues");
  expect([issues.length, issues.at(-1)?.items.map(({ name }) => name)]).toEqual([before + 1, ["토트백"]]);
  await step(page, "아이템");
  expect(await item(page, 4).getByLabel("아이템 이름").inputValue()).toBe("새로 온 스카프");

  // It becomes an issue of its own: readers have the first one by now.
  await step(page, "발행");
  await goPublic(page);
  await expect
    .poll(async () =>
      (await office.records("magazineIssues"))
        .slice(before)
        .map(({ items }) => items.map(({ name }) => name)),
    )
    .toEqual([["토트백"], ["토트백", "새로 온 스카프"]]);
});

test("an issue is not published without a picture that was moved since it was chosen", async () => {
  const page = await compose(HARIN);
  const before = (await office.records("magazineIssues")).length;
  const folder = mkdtempSync(join(tmpdir(), "card-"));
  const photo = join(folder, "가방.gif");
  writeFileSync(photo, Buffer.from("R0lGODlhAQABAIAAAAAAAP///yH5BAAAAAAALAAAAAABAAEAAAIBRAA7", "base64"));
  const chooser = page.waitForEvent("filechooser");
  await page.getByRole("button", { name: "사진 올리기" }).click();
  await (await chooser).setFiles(photo);
  await page.locator("#mg-shots img").waitFor();
  rmSync(folder, { recursive: true });
  await step(page, "발행");
  await goPublic(page);
  await told(page, "다시 골라 주세요 (가방.gif)");
  expect((await office.records("magazineIssues")).length).toBe(before);
});

test("a gateway that refuses one slide, one file and one advertiser holds up nothing else", async () => {
  await office.control.seed("crm", [
    { id: "stopped", brand: "별빛" },
    { id: "free", brand: "달빛" },
  ]);
  const page = await compose(HARIN);
  const html = "<html>Request blocked</html>";
  await step(page, "발행");
  await office.control.disturb({ path: "/objects", method: "POST", status: 413, html });
  await goPublic(page);
  await told(page, "발행에 실패했어요 — 저장 중 알 수 없는 문제가 생겼어요.");
  expect(await publish(page).isEnabled()).toBe(true);
  await goPublic(page);
  await told(page, "웹 매거진에 발행했어요");

  await page.click('[data-route="files"]');
  await office.control.disturb({ path: "/objects", method: "POST", status: 500 });
  await drop(page, ".drive-drop > .drop", { "견적.pdf": ["application/pdf", 0], "로고.ai": ["", 0] });
  const tray = page.getByRole("dialog", { name: "자료 올리기" });
  await tray.getByText("올리지 못했어요").waitFor();
  await tray.getByRole("button", { name: "1개 등록" }).waitFor();
  await tray.getByRole("button", { name: "다시 올리기" }).click();
  await tray.getByRole("button", { name: "2개 등록" }).click();
  await told(page, "2개 등록");

  await office.control.disturb({
    path: "/records/crm/stopped",
    method: "PATCH",
    status: 403,
    html,
    times: 99,
  });
  const isSaved = await page.evaluate(() => {
    const { OS } = globalThis as unknown as Outside;
    for (const brand of OS.DB.crm) brand.memo = "<b>통화함</b>";
    return OS.save("crm");
  });
  expect(isSaved).toBe(false);
  await page.getByText("저장 중 알 수 없는 문제가 생겼어요.").last().waitFor();
  const memos = async () =>
    Object.fromEntries((await office.records("crm")).map(({ id, memo }) => [id, memo]));
  expect(await memos()).toEqual({ stopped: "", free: "<b>통화함</b>" });
  await office.control.calm();
  await page.click("#sync-state.error");
  await page.getByRole("button", { name: "지금 다시 보내기" }).click();
  await expect.poll(memos).toEqual({ stopped: "<b>통화함</b>", free: "<b>통화함</b>" });
});

test("an issue that was only queued stays, and goes to the web or makes room when somebody says so", async () => {
  const page = await compose(HARIN);
  await step(page, "분류");
  await page.getByLabel("제목 둘째 줄").fill("여름 가방");
  await step(page, "발행");
  await page.getByRole("button", { name: "웹 매거진" }).click();
  await publish(page).click();
  await told(page, "1개 채널 발행 큐에 등록했어요");
  await page.click('[data-route="mag"]');
  // Its entry is in the queue already.
  await publish(page).click();
  await told(page, "발행 채널을 하나 이상 골라주세요");
  await page.getByRole("button", { name: "웹 매거진" }).click();
  await goPublic(page);
  await told(page, "웹 매거진에 발행했어요");
  const entries = (await office.records("uploads")).filter(({ title }) => title === "여름 가방");
  expect(entries.map(({ target }) => target).sort()).toEqual(["instagram", "web"]);

  await page.click('[data-route="mag"]');
  await step(page, "분류");
  const title = page.getByLabel("제목 둘째 줄");
  expect(await title.inputValue()).toBe("");
  await title.fill("가을 가방");
  await step(page, "아이템");
  await page.getByRole("button", { name: "새로 만들기" }).click();
  await page.getByRole("alertdialog").getByRole("button", { name: "새로 만들기" }).click();
  await step(page, "분류");
  expect(await title.inputValue()).toBe("");
});

test("the window asks before it takes an issue or a post along that is still being made", async () => {
  const magazine = await compose(HARIN);
  await step(magazine, "아이템");
  await item(magazine, 2).getByLabel("아이템 이름").fill("토트백");
  await asksToClose(magazine);
  expect(await item(magazine, 2).getByLabel("아이템 이름").inputValue()).toBe("토트백");

  const post = await compose(HARIN);
  await post.click('[data-route="upload"]');
  await post.fill("#u-body", "가방 속을 보여 드려요");
  await asksToClose(post);
  expect(await post.inputValue("#u-body")).toBe("가방 속을 보여 드려요");
});

test("the assistant's captions find their pages, and leave alone what was typed meanwhile", async () => {
  const page = await compose(HARIN);
  const caps = ["하나", "둘", "셋"];
  await office.control.answerAi([{ text: JSON.stringify({ caps }) }]);
  await office.control.disturb({ path: "/ai/complete", delay: 1500 });
  await step(page, "아이템");
  await item(page, 1).getByLabel("아이템 이름").fill("토트백");
  await step(page, "페이지");
  await page.getByRole("button", { name: "픽셈 초안 생성" }).click();
  await page.getByRole("button", { name: "3장 삭제" }).click();
  await page.getByLabel("3장 · 아이템 캡션").pressSequentially("직접 쓴 말");
  await told(page, "픽셈 초안을 채웠어요");
  const captions = page.getByLabel(/캡션$/);
  expect(await Promise.all([0, 1].map((at) => captions.nth(at).inputValue()))).toEqual([
    "하나",
    "직접 쓴 말",
  ]);
});

test("whoever may not publish hears of it before anything is sent", async () => {
  const page = await compose(DOYUN);
  await page.getByText("업로드 센터 메뉴 권한이 필요해요").waitFor();
  await step(page, "발행");
  await publish(page).click();
  await told(page, "업로드 센터 메뉴 권한이 필요해요");
  expect((await office.control.requests()).filter(({ path }) => path.endsWith("/objects"))).toEqual([]);
});
