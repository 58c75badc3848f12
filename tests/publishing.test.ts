import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { ERROR_CODES, errorEnvelope } from "../contracts";
import { drop } from "./drop";
import { choose, press, told } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { DOYUN, doyun, HARIN, harin } from "./small-company";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([harin, { ...doyun, name: "도윤" }]);
  await office.control.seed("projects", [
    { id: "summer", title: "여름 화보", assignee: HARIN, pm: HARIN, status: "plan", due: "2026-09-20" },
    { id: "autumn", title: "가을 편", assignee: HARIN, pm: HARIN, status: "plan", due: "2026-10-20" },
  ]);
  await office.control.seed("tasks", [
    { id: "cut", text: "컷 고르기", proj: "summer", owner: HARIN, created: "2026-09-01" },
  ]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

/** Somebody at a screen, on Monday 7 September 2026. */
async function sitDown(person: string, at: string, live = "on"): Promise<Page> {
  const now = new Date("2026-09-07T10:00:00");
  const { page } = await office.open(person, { storage: { kvos_realtime: live }, now, at });
  return page;
}

const dialog = (page: Page, name: string) => page.getByRole("dialog", { name });

/** Breaks the connection of every upload of that name until it is mended. */
const breakUploadsOf = (page: Page, name: string) =>
  page.evaluate((broken) => {
    const { send } = XMLHttpRequest.prototype;
    XMLHttpRequest.prototype.send = function (body) {
      const file = body instanceof FormData && body.get("file");
      if (file instanceof File && file.name === broken && !Reflect.get(window, "mended"))
        setTimeout(() => this.onabort?.(new ProgressEvent("abort")));
      else send.call(this, body);
    };
  }, name);

test("what cannot be stored says why and is not registered, and colleagues open the rest", async () => {
  const harin = await sitDown(HARIN, "files");
  await breakUploadsOf(harin, "사진.png");
  await drop(harin, ".drive-drop > .drop", {
    "견적.pdf": ["application/pdf", 0],
    "로고.ai": ["", 0],
    "원본.mov": ["video/quicktime", 120],
    "사진.png": ["image/png", 0],
  });
  const tray = dialog(harin, "자료 올리기");
  await tray.getByText("95MB를 넘는 파일은 올릴 수 없어요").waitFor();
  await tray.getByText("연결이 끊겼어요 · 이어지면 저절로 다시 올려요").waitFor();
  await tray.getByRole("button", { name: "2개 등록" }).waitFor();
  await harin.keyboard.press("Escape");
  await harin.getByRole("button", { name: "계속 쓰기" }).click();

  await harin.evaluate(() => {
    Object.assign(window, { mended: true });
    dispatchEvent(new Event("online"));
  });
  await tray.getByRole("button", { name: "3개 등록" }).waitFor();
  await tray.getByLabel("파일 이름").first().fill("최종 견적");
  await tray.getByLabel("공통 태그").fill("견적, , 2차");
  await tray.getByRole("combobox", { name: "업무" }).first().click();
  await choose(harin, "업무 고르기", "컷");
  await tray.getByRole("button", { name: "3개 등록" }).click();
  await told(harin, "3개 등록 · 여름 화보에 연결");
  expect((await office.records("files")).map(({ name, proj, tags }) => [name, proj, tags])).toEqual([
    ["최종 견적.pdf", "summer", ["견적", "2차"]],
    ["로고.ai", null, ["견적", "2차"]],
    ["사진.png", null, ["견적", "2차"]],
  ]);

  const doyun = await sitDown(DOYUN, "files");
  await doyun.getByRole("button", { name: "최종 견적.pdf" }).click();
  await dialog(doyun, "최종 견적.pdf").getByRole("button", { name: "열기" }).click();
  await doyun.waitForSelector("iframe.viewer-v");
  await doyun.keyboard.press("Escape");
  await doyun.keyboard.press("Escape");
  await doyun.getByRole("button", { name: "로고.ai" }).click();
  const [saved] = await Promise.all([
    doyun.waitForEvent("download"),
    dialog(doyun, "로고.ai").getByRole("button", { name: "열기" }).click(),
  ]);
  expect(saved.suggestedFilename()).toBe("로고.ai");
});

test("all files show again once the project that they were narrowed to is gone", async () => {
  await office.control.seed("projects", [{ id: "short", title: "짧은 편", assignee: HARIN, pm: HARIN }]);
  await office.control.seed("files", [{ id: "other", name: "다른 자료.pdf", type: "file" }]);
  const page = await sitDown(HARIN, "files");
  await page.click("#f-proj");
  await choose(page, "프로젝트 고르기", "짧은");
  const other = page.getByText("다른 자료.pdf");
  await other.waitFor({ state: "hidden" });
  await office.control.requestAs(HARIN, "DELETE", "/records/projects/short");
  await other.waitFor();
});

test("a file linked from another project's sheet stands there alone", async () => {
  await office.control.seed("files", [
    { id: "guide", name: "가이드.pdf", type: "file", task: "cut", proj: "summer" },
  ]);
  const page = await sitDown(HARIN, "sched");
  const open = async (title: string) => {
    await page.click("#sch-mode-board");
    await page.locator(".kcard").getByRole("button", { name: title, exact: true }).click();
  };
  await open("가을 편");
  await page.getByRole("button", { name: "기존 파일 연결" }).click();
  const question = dialog(page, "기존 파일 연결");
  await question.getByRole("option", { name: /^가이드\.pdf.*현재/ }).click();
  await question.getByRole("button", { name: "연결 1" }).click();
  await told(page, "1개 자료를 연결했어요");
  await dialog(page, "가을 편").getByRole("button", { name: "가이드.pdf" }).waitFor();

  await page.reload();
  await page.click('[data-route="sched"]');
  await open("여름 화보");
  await dialog(page, "여름 화보").waitFor();
  expect(await dialog(page, "여름 화보").getByText("가이드.pdf").count()).toBe(0);
});

test("a file that was locked a moment ago opens no more, though it was open before", async () => {
  const harin = await sitDown(HARIN, "files");
  await drop(harin, ".drive-drop > .drop", { "연봉.pdf": ["application/pdf", 0] });
  await harin.getByRole("button", { name: "1개 등록" }).click();
  await told(harin, "1개 등록");

  const doyun = await sitDown(DOYUN, "files");
  await doyun.getByRole("button", { name: "연봉.pdf" }).click();
  const show = dialog(doyun, "연봉.pdf").getByRole("button", { name: "열기" });
  await show.click();
  await doyun.waitForSelector("iframe.viewer-v");
  await doyun.keyboard.press("Escape");
  await doyun.waitForSelector(".viewer", { state: "detached" });

  // This page does not hear of it.
  await office.control.disturb({ path: "/events", method: "GET", status: 503, times: 99 });
  await office.control.dropStreams();
  await harin.getByRole("button", { name: "연봉.pdf" }).click();
  await harin.getByLabel("PM만 열람 가능(잠금)").check();
  await told(harin, "PM 전용으로 잠갔어요");
  await show.click();
  await told(doyun, "그 자료를 찾을 수 없어요");
  expect(await doyun.locator(".viewer").count()).toBe(0);
});

test("a request to publish outlives what colleagues do, and names its day and hour", async () => {
  const page = await sitDown(HARIN, "upload");
  await drop(page, "#u-drop > .drop", { "본편.mp4": ["video/mp4", 1] });
  await page.getByRole("button", { name: "벤타 메인" }).click();
  await page.getByRole("button", { name: "벤타 인스타" }).click();
  await page.locator("#u-body").pressSequentially("여름의 끝");
  await office.control.seed("uploads", [{ id: "other", title: "동료의 영상", state: "review" }]);
  await page.getByText("동료의 영상").waitFor();
  await page.keyboard.type("에서");
  await page.click("#u-proj");
  await choose(page, "어떤 업무의 업로드인가요?", "여름");
  await page.getByText("일정 연결됨").waitFor();
  expect(await page.inputValue("#u-body")).toBe("여름의 끝에서");
  expect(await page.inputValue("#u-title")).toBe("여름 화보");
  await page.getByText("1.0 MB · 준비 완료").waitFor();
  await page.fill("#u-when", "2026-09-10");
  await page.fill("#u-time", "저녁 8시쯤");
  for (const screen of ["파일함", "업로드 센터"]) await press(page, screen);
  await page.click("#pub-btn");
  await page.getByText("시간을 읽지 못했어요").waitFor();
  await page.fill("#u-time", "오후 6시 30분");
  await page.click("#pub-btn");
  await told(page, "2개 채널 발행 요청 — 검수 대기");
  const asked = (await office.records("uploads")).filter(({ proj }) => proj === "summer");
  const entry = {
    title: "여름 화보",
    when: "2026-09-10",
    meta: { time: "18:30" },
    by: HARIN,
    state: "review",
  };
  expect(asked).toMatchObject([
    { ...entry, chan: "yt-main" },
    { ...entry, chan: "ig-main" },
  ]);
  const project = async () => (await office.records("projects")).find(({ id }) => id === "summer")?.status;
  expect(await project()).toBe("edit");

  const old = await sitDown(HARIN, "upload", "off");
  await page.getByRole("button", { name: "검수 완료 처리" }).click();
  const question = page.getByRole("alertdialog");
  for (const text of [
    "검수 대기 3건을 모두 발행 완료로 처리할까요?",
    "예약 발행: 9.10 2건 · 날짜 없음 1건\n연결된 프로젝트 1개와 남은 업무 1건도 함께 완료됩니다.",
  ])
    expect(await question.innerText()).toContain(text);
  await question.getByRole("button", { name: "발행 완료" }).click();
  await told(page, "발행 완료 — 연결 업무 1건 자동 완료");
  expect(await project()).toBe("done");
  const finished = async () =>
    (await office.records("acts")).filter(({ title }) => title === "발행 완료").length;
  expect(await finished()).toBe(1);
  await old.getByRole("button", { name: "검수 완료 처리" }).click();
  await told(old, "그 사이 상태가 바뀌었어요");
  expect(await finished()).toBe(1);
  expect((await office.records("tasks")).find(({ id }) => id === "cut")).toMatchObject({
    done: "2026-09-07",
  });
});

test("the assistant's words go below one's own, once, and a refused request can be sent again", async () => {
  const draft = {
    titles: ["가방 털기", "필수템"],
    caption: "오늘의 가방.",
    hashtags: ["#가방"],
    thumbnail: "뭐가 나올까",
  };
  const next = { ...draft, caption: "가방 속 열 가지.", hashtags: "#가방 #필수템" };
  await office.control.answerAi([
    { when: "가방 속", text: `\`\`\`json\n${JSON.stringify(draft)}\n\`\`\`` },
    { when: "가방 털기", text: JSON.stringify(next) },
  ]);
  const page = await sitDown(DOYUN, "upload");
  await page.fill("#u-title", "가방 속");
  await page.fill("#u-body", "직접 쓴 말");
  await page.click("#ai-btn");
  await page.getByRole("button", { name: "가방 털기" }).click();
  await page.getByRole("button", { name: "본문에 적용" }).click();
  expect(await page.inputValue("#u-title")).toBe("가방 털기");
  expect(await page.inputValue("#u-body")).toBe("직접 쓴 말\n\n오늘의 가방.\n\n#가방");
  await page.click("#ai-btn");
  await page.getByText("가방 속 열 가지.").waitFor();
  await page.getByRole("button", { name: "본문에 적용" }).click();
  expect(await page.inputValue("#u-body")).toBe("직접 쓴 말\n\n가방 속 열 가지.\n\n#가방 #필수템");

  await page.getByRole("button", { name: "벤타 틱톡" }).click();
  await page.click("#pub-btn");
  await told(page, "영상 파일을 먼저 올려 주세요");
  await drop(page, "#u-drop > .drop", { "가방.mp4": ["video/mp4", 1] });
  const body = errorEnvelope(ERROR_CODES.FORBIDDEN, "");
  await office.control.disturb({ path: "/records/uploads", method: "POST", status: 403, body });
  await page.click("#pub-btn");
  await page.getByText("1.0 MB · 준비 완료").waitFor();
  await expect.poll(() => page.inputValue("#u-title")).toBe("가방 털기");
  await page.click("#pub-btn");
  await told(page, "1개 채널 발행 요청 — 검수 대기");
  expect(await page.inputValue("#u-title")).toBe("");
});

test("a member clears away their own published entries alone", async () => {
  const published = (id: string) => ({ id, title: id, state: "published" }) as const;
  // A magazine on the web is out without a review.
  const issue = { ...published("mine-2"), kind: "magazine", target: "web", state: "live" } as const;
  await office.control.seed("uploads", [published("mine-1"), issue], DOYUN);
  await office.control.seed("uploads", [published("hers")], HARIN);
  const page = await sitDown(DOYUN, "upload");
  await page.locator(".up-q li", { hasText: "mine-2" }).getByText("발행됨").waitFor();
  await page.getByRole("button", { name: "발행 완료된 2건 목록에서 지우기" }).click();
  await page.getByRole("alertdialog").getByRole("button", { name: "지우기" }).click();
  await told(page, "2건을 목록에서 지웠어요");
  const left = (await office.records("uploads")).map(({ id }) => id);
  expect([left.includes("hers"), left.includes("mine-1")]).toEqual([true, false]);
});

test("two people who store the first addresses at once leave each of them once", async () => {
  const pages = await Promise.all([sitDown(HARIN, "guide"), sitDown(DOYUN, "guide")]);
  await Promise.all(pages.map((page) => page.getByRole("button", { name: "서버에 담기" }).click()));
  for (const page of pages) await told(page, "기본 목록 15개를 서버에 담았어요");
  await expect.poll(async () => (await office.records("publicLinks")).length).toBe(15);
  for (const page of pages) await expect.poll(() => page.locator(".pl-t").count()).toBe(15);
});

test("channels stand in groups that are renamed whole, and one's own belong to no advertiser", async () => {
  await office.control.seed("crm", [{ id: "rudam", brand: "루담", owner: HARIN }]);
  const page = await sitDown(HARIN, "channels");
  const channels = async () =>
    (await office.records("channels")).map(({ name, url, group, kind, crm }) => [
      name,
      url,
      group,
      kind,
      crm,
    ]);
  await page.click("#ch-add");
  const added = dialog(page, "채널 추가");
  await added.getByLabel("채널 이름").fill("루담 공식");
  await added.getByLabel("링크").fill("루담 티비");
  await added.getByRole("button", { name: "저장" }).click();
  await told(page, "주소를 알아볼 수 없어요");
  await added.getByLabel("링크").fill("rudam.example/tv");
  await added.getByRole("button", { name: "고객", exact: true }).click();
  await added.getByRole("combobox", { name: "광고주" }).click();
  await choose(page, "광고주 고르기", "루담");
  await added.getByRole("button", { name: "+ 새 그룹" }).click();
  await added.getByLabel("새 그룹 이름").fill("광고주");
  await added.getByRole("button", { name: "저장" }).click();
  await told(page, "채널을 추가했어요");
  expect(await channels()).toEqual([["루담 공식", "https://rudam.example/tv", "광고주", "client", "rudam"]]);

  await page.getByRole("button", { name: "광고주 그룹 이름 변경" }).click();
  await dialog(page, "그룹 이름 변경").getByRole("textbox").fill("고객 채널");
  await page.keyboard.press("Enter");
  await told(page, "그룹 이름을 바꿨어요");
  await page.getByRole("button", { name: "루담 공식 수정" }).click();
  await dialog(page, "채널 수정").getByRole("button", { name: "자사" }).click();
  await dialog(page, "채널 수정").getByRole("button", { name: "저장" }).click();
  await told(page, "저장했습니다");
  expect(await channels()).toEqual([["루담 공식", "https://rudam.example/tv", "고객 채널", "own", null]]);

  await page.getByRole("button", { name: "고객 채널 그룹 이름 변경" }).click();
  await dialog(page, "그룹 이름 변경").getByRole("textbox").fill("늦은 이름");
  const [first] = await office.records("channels");
  await office.control.seed("channels", [{ ...first, id: first?.id ?? "", group: "동료가 먼저" }]);
  await page.getByText("동료가 먼저").waitFor();
  await page.keyboard.press("Enter");
  await told(page, "그 사이 삭제된 항목이라 저장하지 못했어요");

  await office.control.seed("channels", [{ id: "his", name: "도윤 채널", group: "동료가 먼저" }], DOYUN);
  const doyun = await sitDown(DOYUN, "channels");
  const drop = async (name: string) => {
    await doyun.getByRole("button", { name: `${name} 수정` }).click();
    await dialog(doyun, "채널 수정").getByRole("button", { name: "삭제" }).click();
  };
  await drop("루담 공식");
  await told(doyun, "만든 사람이나 PM 만 지울 수 있어요");
  await doyun.keyboard.press("Escape");
  await drop("도윤 채널");
  await told(doyun, "삭제했습니다");
});
