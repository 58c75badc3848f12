import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { ERROR_CODES, errorEnvelope, type PageRecords } from "../contracts";
import { told } from "./hand";
import { clock, dayIn, refusals, startWorkplace, type Workplace } from "./page";
import { DOYUN, doyun, HARIN, harin } from "./small-company";

const SEOJUN = "100003";
const NEW = "200417";
const GONE = "200416";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([
    harin,
    { ...doyun, name: "도윤" },
    { id: SEOJUN, name: "서준", perm: "member", workEmail: "seojun@kovarin.example" },
  ]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

async function sitDown(person = HARIN): Promise<Page> {
  const { page } = await office.open(person, { storage: { kvos_realtime: "on" }, at: "staff" });
  await page.setViewportSize({ width: 1440, height: 1300 });
  await page.waitForSelector(".team-h");
  return page;
}

const unit = (
  id: string,
  n: string,
  parent: string | null,
  jobs: Record<string, string[]>,
  more: Partial<PageRecords["org"]> = {},
) => ({
  id,
  parent,
  n,
  jobs: Object.entries(jobs).map(([job, who], at) => ({ id: `${id}-${at}`, n: job, who, pm: null })),
  ...more,
});
const onServer = async <Name extends "org" | "staff" | "leaves">(name: Name, id: string) =>
  (await office.records(name)).find((one) => one.id === id) as PageRecords[Name] | undefined;

const face = (page: Page, id: string) => page.locator(`[data-person="${id}"]`);
const box = (page: Page, id: string) => page.locator(`.org-b[data-id="${id}"]`);
/** Beside the buttons of a box. */
const EDGE = { x: 6, y: 40 };
/** For a record that nobody has changed yet. */
const FIRST = { "If-Match": '"v1"' };

test("somebody new signs in by their address, and what they choose meanwhile outlives a PM's open dialog", async () => {
  await office.control.seed("staff", [{ id: GONE, name: "떠난 이", perm: "member", color: "#888" }]);
  await office.control.requestAs(HARIN, "DELETE", `/records/staff/${GONE}`);
  const pm = await sitDown();
  await pm.click("#st-add");
  await pm.fill("[name=id]", GONE);
  await pm.fill("[name=name]", "하준");
  await pm.fill("[name=workEmail]", "Doyun@kovarin.example");
  await pm.getByRole("button", { name: "저장" }).click();
  await told(pm, "다른 직원이 쓰는 주소예요");
  await pm.fill("[name=workEmail]", "Hajun@kovarin.example");
  const photo = await pm.evaluate(() => {
    const canvas = Object.assign(document.createElement("canvas"), { width: 4000, height: 3000 });
    canvas.getContext("2d")?.fillRect(0, 0, 4000, 3000);
    return canvas.toDataURL("image/png").split(",")[1] ?? "";
  });
  const [chooser] = await Promise.all([pm.waitForEvent("filechooser"), pm.click("[data-a=photo]")]);
  await chooser.setFiles({ name: "나.png", mimeType: "image/png", buffer: Buffer.from(photo, "base64") });
  await told(pm, "사진을 골랐어요 · 저장을 눌러주세요");
  await pm.uncheck("[data-menu=sms]");
  await pm.getByRole("button", { name: "저장" }).click();
  await pm.getByRole("button", { name: "다른 사람이에요" }).click();
  await told(pm, "중복되지 않는 6자리 숫자가 필요해요");
  await pm.fill("[name=id]", NEW);
  await pm.getByRole("button", { name: "저장" }).click();
  await told(pm, "저장했습니다");
  const size = await pm.evaluate(
    async (address) => {
      const image = Object.assign(new Image(), { src: address });
      await image.decode();
      return [image.width, image.height];
    },
    (await onServer("staff", NEW))?.photo,
  );
  expect(size).toEqual([240, 240]);
  // No folder is there yet: one made later is open to them.
  expect(await onServer("staff", NEW)).toMatchObject({ workEmail: "hajun@kovarin.example", folders: null });

  await pm.click("#st-tab-card");
  await pm.locator(`.person[data-id="${NEW}"] [data-a=person]`).click();
  const desk = await office.open();
  desk.account = "hajun@kovarin.example";
  await desk.page.getByRole("button", { name: /Google/ }).click();
  await desk.page.click('[data-route="staff"]');
  expect(await desk.page.locator(".person").count()).toBe(1);
  expect(await desk.page.locator('[data-route="sms"]').count()).toBe(0);
  await desk.page.getByRole("button", { name: "내 정보" }).click();
  expect(await desk.page.locator("#modal :enabled:is(input, [data-v])").count()).toBe(0);
  await desk.page.click('[data-color="#0ca678"]');
  await desk.page.getByRole("button", { name: "저장" }).click();
  await told(desk.page, "저장했습니다");
  expect(await desk.page.getAttribute("#me-av", "style")).toContain("#0ca678");

  await pm.fill("[name=role]", "에디터");
  await pm.click("[data-v=lead]");
  expect(await pm.isChecked("[data-menu=sms]")).toBe(false);
  await pm.check("[data-menu=capacity]");
  expect(await pm.isEnabled("[data-menu=master]")).toBe(false);
  await pm.getByRole("button", { name: "저장" }).click();
  await expect
    .poll(() => onServer("staff", NEW))
    .toMatchObject({ role: "에디터", perm: "lead", color: "#0ca678" });
  const menus = (await onServer("staff", NEW))?.menus;
  expect(menus).toEqual(expect.arrayContaining(["dash", "tasks", "staff", "capacity"]));
  expect(menus).not.toContain("sms");
});

test("a colleague whom another PM has registered meanwhile is not registered twice", async () => {
  const { page } = await office.open(HARIN, { at: "staff" });
  await page.click("#st-add");
  const known = {
    perm: "member",
    color: "#888",
    name: "한새싹",
    workEmail: "saessak@kovarin.example",
  } as const;
  await office.control.seed("staff", [{ id: "100050", ...known }]);
  await page.fill("[name=id]", "100051");
  await page.fill("[name=workEmail]", "한새싹 <Saessak@kovarin.example>");
  await page.getByRole("button", { name: "저장", exact: true }).click();
  await told(page, "다른 직원이 쓰는 주소예요");
  expect(await onServer("staff", "100051")).toBeUndefined();
  await office.control.requestAs(HARIN, "DELETE", "/records/staff/100050");
});

test("members see everybody's work once the list is open, and nobody's number or rights", async () => {
  const pm = await sitDown();
  await pm.click("#st-vis");
  await pm.getByLabel("팀 명단 공개").check();
  await pm.getByRole("button", { name: "저장" }).click();
  await told(pm, "저장했습니다");
  const member = await sitDown(DOYUN);
  const card = member.locator(`.person[data-id="${SEOJUN}"]`);
  expect(await card.textContent()).toContain("미완료");
  expect(await card.textContent()).not.toMatch(/100003|멤버|메뉴/);
  expect(await card.locator("button").count()).toBe(0);
});

test("a right that is taken closes what it opened, and works at once when it is given back", async () => {
  await office.control.seed("crm", [{ id: "boram", brand: "보람상점", owner: SEOJUN }]);
  const pm = await sitDown();
  const { page } = await office.open(SEOJUN, { storage: { kvos_realtime: "on" }, at: "crm" });
  const give = async (isGiven: boolean) => {
    await pm.click("#st-tab-card");
    await pm.locator(`.person[data-id="${SEOJUN}"] [data-a=person]`).click();
    // Either of them opens the advertisers.
    for (const menu of ["crm", "mail"]) await pm.setChecked(`[data-menu=${menu}]`, isGiven);
    await pm.getByRole("button", { name: "저장" }).click();
    await told(pm, "저장했습니다");
  };
  const memo = page.locator("#modal-in [data-field=memo]");
  await page.locator('[data-crm="boram"]').click();
  await office.control.disturb({ path: "/records/crm/boram", method: "PATCH", status: 503, times: 99 });
  await page.getByRole("button", { name: "고객 정보" }).click();
  await memo.click();
  await page.keyboard.type("화요일에 다시");
  await give(false);
  await told(page, "접근 권한이 없습니다");
  await page.waitForSelector('[aria-current][data-route="dash"]');
  await memo.waitFor({ state: "hidden" });
  expect(refusals().length).toBeGreaterThan(0);
  const trash = () => page.evaluate(() => localStorage.kvos_trash_v1);
  await expect.poll(trash).toMatch(/권한이 없어진 항목에 쓰던 내용.*화요일에 다시/);

  await office.control.calm();
  await give(true);
  await page.click('[data-route="crm"]');
  await page.locator('[data-crm="boram"]').click();
  await page.getByRole("button", { name: "고객 정보" }).click();
  await memo.click();
  await page.keyboard.type("수요일에 다시");
  await expect
    .poll(async () => (await office.records("crm")).find(({ id }) => id === "boram")?.memo)
    .toBe("수요일에 다시");
});

test("faces and departments go where they are dropped, and a refused move goes back", async () => {
  await office.control.seed("org", [
    unit("whole", "본부", null, {}),
    unit("section", "사업부", "whole", {}),
    unit("makers", "제작팀", "section", {}),
    unit("sales", "영업팀", "whole", { 상담: [], 제안: [SEOJUN] }, { perm: "lead" }),
  ]);
  const page = await sitDown();
  await face(page, DOYUN).dragTo(box(page, "makers").locator("[data-head]"));
  await told(page, "도윤 님을 제작팀 팀장으로 세웠어요");
  expect(await onServer("org", "makers")).toMatchObject({
    jobs: [{ n: "부서 총괄", who: [DOYUN] }],
    ranks: { [DOYUN]: "lead" },
  });
  expect(await box(page, "makers").textContent()).toContain("도윤 · 팀장");

  await face(page, DOYUN).dragTo(box(page, "sales"), { targetPosition: EDGE });
  await page.getByRole("button", { name: "상담" }).last().click();
  await told(page, "도윤 님을 영업팀 · 상담 에 배정하고 리드 · 배정/고객관리 권한을 줬어요");
  expect(await onServer("staff", DOYUN)).toMatchObject({ perm: "lead" });
  expect(await box(page, "makers").textContent()).toContain("도윤 · 팀장 · 겸직");

  // By keyboard, past all departments and the place where it would be deleted.
  await box(page, "makers").getByRole("button", { name: "제작팀" }).focus();
  for (let step = 0; step < 6; step++) await page.keyboard.press("ArrowLeft");
  await page.keyboard.press("Enter");
  await told(page, "제작팀을 최상위로 옮겼어요");
  await box(page, "makers").dragTo(box(page, "sales"), { sourcePosition: EDGE, targetPosition: EDGE });
  await told(page, "제작팀을 영업팀 아래로 옮겼어요");
  await box(page, "sales").dragTo(box(page, "makers"), { sourcePosition: EDGE, targetPosition: EDGE });
  expect(await onServer("org", "sales")).toMatchObject({ parent: "whole" });

  const body = errorEnvelope(ERROR_CODES.FORBIDDEN, "");
  await office.control.disturb({ path: "/records/org/makers", method: "PATCH", status: 403, body });
  await box(page, "makers").dragTo(box(page, "section"), { sourcePosition: EDGE, targetPosition: EDGE });
  await page.waitForSelector("#fail.on, .fail.on");
  // Both boxes are drawn anew: the one below the other again.
  await page.locator('.org-n:has(> .org-b[data-id="sales"]) > .org-k .org-b[data-id="makers"]').waitFor();
  expect(await page.textContent("#toast")).not.toContain("사업부");
});

test("a deleted department leaves what is below it in place, and comes back with its jobs and ranks", async () => {
  await office.control.seed("org", [
    unit("content", "콘텐츠", null, {}),
    unit("magazine", "매거진", "content", { 편집: [DOYUN, SEOJUN] }, { ranks: { [SEOJUN]: "lead" } }),
    unit("cover", "표지", "magazine", {}),
    unit("article", "기사", "magazine", {}),
  ]);
  const page = await sitDown();
  await page.getByRole("button", { name: "매거진", exact: true }).click();
  await page.getByRole("button", { name: "부서 삭제" }).click();
  const question = page.getByRole("alertdialog", { name: '"매거진"을 삭제할까요?' });
  expect(await question.textContent()).toContain("아래 부서 2개는 한 단 위로 올라갑니다");
  await question.getByRole("button", { name: "삭제" }).click();
  await told(page, "매거진을 삭제했어요");
  for (const id of ["cover", "article"])
    expect(await onServer("org", id)).toMatchObject({ parent: "content" });
  expect(await face(page, SEOJUN).count()).toBe(1);

  await page.click("#set-btn");
  await page.getByRole("button", { name: "되살리기" }).first().click();
  await told(page, "부서 1개를 되살렸어요");
  expect(await onServer("org", "magazine")).toMatchObject({
    jobs: [{ n: "편집", who: [DOYUN, SEOJUN] }],
    ranks: { [SEOJUN]: "lead" },
  });
});

test("leave that waited for a deleted head goes to the superior who is left", async () => {
  await office.control.seed("staff", [
    { id: "100011", name: "신우람", perm: "member", color: "#3366cc" },
    { id: "100012", name: "한지유", perm: "member", color: "#3366cc" },
    { id: "100013", name: "임다온", perm: "member", color: "#3366cc" },
  ]);
  const ranks = { "100011": "lead", "100012": "div" } as const;
  await office.control.seed("org", [
    unit("video", "영상팀", null, { 총괄: ["100011", "100012"], 편집: ["100013"] }, { ranks }),
  ]);
  const day = "2027-01-04";
  await office.control.seed("leaves", [
    {
      id: "rest",
      staff: "100013",
      kind: "연차",
      from: day,
      to: day,
      at: `${day}T00:00:00Z`,
      status: "wait1",
    },
  ]);
  const approve = () =>
    office.control.requestAs("100012", "PATCH", "/records/leaves/rest", { status: "wait2" }, FIRST);
  expect((await approve()).status).toBe(403);

  const page = await sitDown();
  await page.click("#st-tab-card");
  await page.locator('.person[data-id="100011"] [data-a=person]').click();
  await page.getByRole("button", { name: "삭제" }).click();
  const question = page.getByRole("alertdialog", { name: "「신우람」을 지울까요?" });
  await question.getByRole("button", { name: "삭제" }).click();
  await told(page, "삭제했습니다");
  expect((await onServer("org", "video"))?.jobs[0]?.who).toEqual(["100012"]);
  expect((await approve()).status).toBe(200);
});

test("whoever comes back after months gets their number back, and all that carries it", async () => {
  const BACK = "100021";
  const person = { perm: "lead", color: "#3366cc", role: "에디터", joinDate: "2020-03-02" } as const;
  await office.control.seed("staff", [
    { id: BACK, name: "남이든", workEmail: "ideun@kovarin.example", ...person },
  ]);
  const due = dayIn();
  const task = { owner: BACK, owners: [BACK], by: BACK, created: due, due, shared: true };
  await office.control.seed("tasks", [
    { id: "cut", text: "가을 예고편 편집", ...task },
    { id: "over", text: "끝난 일", ...task, done: due },
  ]);
  await office.control.seed("projects", [
    { id: "film", title: "가을 예고편", assignee: BACK, status: "edit" },
    { id: "out", title: "여름 예고편", assignee: BACK, status: "done" },
  ]);
  await office.control.seed("crm", [{ id: "noeul", brand: "노을들", owner: BACK }]);

  const page = await sitDown();
  await page.click("#st-tab-card");
  await page.locator(`.person[data-id="${BACK}"] [data-a=person]`).click();
  await page.getByRole("button", { name: "삭제" }).click();
  const question = page.getByRole("alertdialog", { name: "「남이든」을 지울까요?" });
  expect(await question.textContent()).toContain(
    "열린 업무 1개 · 프로젝트 1개 · 광고주 1곳은 담당자 없이 남습니다",
  );
  await question.getByRole("button", { name: "삭제" }).click();
  await told(page, "삭제했습니다");
  await page.click('[data-route="crm"]');
  await page.selectOption("#crm-owner", { label: "퇴사한 동료" });
  await expect.poll(() => page.locator("[data-crm]").allInnerTexts()).toHaveLength(1);

  const { page: later } = await office.open(HARIN, {
    now: new Date(clock() + 150 * 86_400_000),
    at: "staff",
  });
  await later.click("#st-add");
  await later.fill("[name=id]", BACK);
  await later.fill("[name=role]", "수석 에디터");
  await later.getByRole("button", { name: "저장", exact: true }).click();
  const returning = later.getByRole("alertdialog", { name: "그 동료가 돌아오나요?" });
  expect(await returning.textContent()).toContain(
    "열린 업무 1개 · 프로젝트 1개 · 광고주 1곳이 아직 이 번호로 남아 있어요",
  );
  await returning.getByRole("button", { name: "네, 돌아와요" }).click();
  await told(later, "남이든님의 정보를 되살렸어요");
  expect(await later.inputValue("[name=name]")).toBe("남이든");
  expect(await later.inputValue("[name=role]")).toBe("수석 에디터");
  await later.getByRole("button", { name: "저장", exact: true }).click();
  await told(later, "저장했습니다");
  expect(await onServer("staff", BACK)).toMatchObject({ ...person, name: "남이든", role: "수석 에디터" });

  const { page: own } = await office.open(BACK, { now: new Date(clock() + 150 * 86_400_000) });
  await own.getByText("가을 예고편 편집").first().waitFor();
});

test("the open work of somebody who has left is taken over by whom a PM chooses", async () => {
  const LEFT = "100014";
  await office.control.seed("staff", [{ id: LEFT, name: "고은솔", perm: "member", color: "#3366cc" }]);
  const due = dayIn();
  await office.control.seed("tasks", [
    {
      id: "orphan",
      text: "촬영본 정리",
      owner: LEFT,
      owners: [LEFT],
      by: LEFT,
      start: due,
      due,
      shared: true,
      created: due,
    },
  ]);
  await office.control.requestAs(HARIN, "DELETE", `/records/staff/${LEFT}`);
  const { page } = await office.open(HARIN);
  await page.getByText("촬영본 정리").first().click();
  await page.locator(`[data-a=owner][data-id="${DOYUN}"]`).click();
  await page.getByRole("button", { name: "저장", exact: true }).click();
  await told(page, "도윤님에게 배정했어요");
  expect((await office.records("tasks")).find(({ id }) => id === "orphan")?.owners).toEqual([DOYUN]);
});
