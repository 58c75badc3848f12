import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { Outside } from "../apps/desktop/scripts/facade";
import { ERROR_CODES, errorEnvelope, type PageRecords } from "../contracts";
import { press, told } from "./hand";
import { startWorkplace, type Workplace } from "./page";

const CEO = "100001";
const LEAD = "100002";
const HARIN = "100003";
const FREELANCER = "100004";
const MONDAY = "2026-08-03";

let office: Workplace;
const seedOrg = (lead: string) => {
  const job = (id: string, ...who: string[]) => ({ id, n: "", who, pm: null });
  return office.control.seed("org", [
    { id: "top", n: "대표실", jobs: [job("j1", CEO)], ranks: { [CEO]: "ceo" } },
    { id: "team", n: "영업팀", parent: "top", jobs: [job("j2", lead, HARIN)], ranks: { [lead]: "lead" } },
  ]);
};
beforeAll(async () => {
  const person = (id: string, name: string, more: Partial<PageRecords["staff"]> = {}) => ({
    id,
    name,
    workEmail: `${id}@kovarin.example`,
    perm: "member" as const,
    joinDate: "2020-05-04",
    ...more,
  });
  office = await startWorkplace([
    person(CEO, "윤가람", { perm: "pm" }),
    person(LEAD, "민서준", { perm: "lead" }),
    person(HARIN, "강하린", { joinDate: "2025-11-20", leaveAdj: -8 }),
    person(FREELANCER, "유새벽", { emp: "part", joinDate: "" }),
  ]);
});
const rowsOf = async (name: string, person = CEO): Promise<{ id: string; version: number }[]> =>
  (await office.control.requestAs(person, "GET", `/records/${name}?limit=1000`)).body.items;
const clear = async (name: string, person?: string) => {
  for (const { id } of await rowsOf(name, person))
    await office.control.requestAs(person ?? CEO, "DELETE", `/records/${name}/${id}`);
};
afterEach(async () => {
  await office.tidyUp();
  await clear("leaves");
  await clear("schedules");
  for (const person of [CEO, LEAD, HARIN]) await clear("notes", person);
});
afterAll(() => office?.close());

/** Somebody at the roster, on Monday 3 August 2026. */
async function sitDown(person: string, live = "on"): Promise<Page> {
  const now = new Date(`${MONDAY}T10:00:00`);
  const { page } = await office.open(person, { storage: { kvos_realtime: live }, now, at: "roster" });
  await page.waitForSelector(".tbl-g");
  return page;
}

/** What somebody was told, the newest last. */
const notices = async (person: string): Promise<string[]> => {
  const { body } = await office.control.requestAs(person, "GET", "/records/notes?limit=1000");
  return body.items.map(({ title, desc }: { title: string; desc: string }) => `${title} | ${desc}`);
};
const leaveOf = (id: string, fields: Partial<PageRecords["leaves"]>) => ({
  id,
  staff: HARIN,
  by: HARIN,
  kind: "연차" as const,
  from: "2026-08-20",
  to: "2026-08-21",
  at: "2026-08-01T00:00:00.000Z",
  ...fields,
});
const listed = (page: Page, title: string) => page.locator(`.sec:has-text("${title}") + .list > li`);
const days = (page: Page, person: string) => page.locator(`.tbl-g [data-id="${person}"] .day`);
/** Fills in the question on show and presses its button. */
async function answer(page: Page, text: string): Promise<void> {
  await page.fill(".ask.on .field", text);
  await page.click(".ask.on [data-ok]");
}

test("a request goes out whatever it warns of, and its refusal gives the days back with a reason", async () => {
  await seedOrg(LEAD);
  const [lead, harin] = await Promise.all([sitDown(LEAD), sitDown(HARIN)]);
  await harin.click("#rt-leave");
  await harin.getByLabel("종료일").fill("2026-08-10");
  await harin.getByLabel("시작일").fill("2026-08-06");
  expect(await harin.textContent("#lv-warn")).toBe(
    "1주일이 안 남았어요 (D-3) · 팀에 미리 알려주세요 · 남은 연차(2일)보다 3일 많아요",
  );
  await harin.getByPlaceholder("예: 가족 행사").fill("비밀 수술");
  await press(harin, "신청");
  await told(harin, "08-06~08-10 연차 신청했어요 · 민서준님 승인을 기다려요");
  expect(await days(harin, HARIN).nth(3).innerText()).toContain("🕓 연차");
  const balance = harin.locator(`[data-a="person"][data-id="${HARIN}"]`);
  expect(await balance.innerText()).toContain("−3");

  await expect
    .poll(() => listed(lead, "승인 대기").allInnerTexts())
    .toEqual([expect.stringMatching(/강하린\s+연차 · 5일\s+08-06~08-10\s+1주일 미만\s+1차 내 차례/)]);
  // Neither the reason nor a colleague's balance has ever been on this page.
  const known = await lead.evaluate(() => JSON.stringify((globalThis as unknown as Outside).OS.DB.leaves));
  expect(known).toContain("2026-08-10");
  expect(known).not.toContain("비밀");
  expect(await lead.locator(".cards > li", { hasText: "강하린" }).innerText()).toContain("••••");

  await press(lead, "반려");
  await answer(lead, "그 주에 촬영이 있어요");
  await told(lead, "반려했어요");
  await expect.poll(() => notices(HARIN)).toEqual(["연차 반려됨 | 08-06 연차 · 그 주에 촬영이 있어요"]);
  await expect.poll(() => days(harin, HARIN).nth(3).innerText()).not.toContain("연차");
  expect(await balance.innerText()).toMatch(/2\s*일/);
});

test("leave that two people approved is called off by the same two, and stands until then", async () => {
  await seedOrg(LEAD);
  await office.control.seed("leaves", [
    leaveOf("mine", { from: "2026-08-06", to: "2026-08-07", status: "wait1" }),
  ]);
  const [lead, ceo, harin] = await Promise.all([sitDown(LEAD), sitDown(CEO), sitDown(HARIN)]);
  await press(lead, "수락");
  await told(lead, "1차 승인했어요 · 대표 결재로 넘어갔어요");
  await press(ceo, "수락");
  await told(ceo, "강하린님 연차를 수락했어요");
  await expect
    .poll(() => notices(HARIN))
    .toEqual(["연차 1차 승인됨 | 08-06~08-07 연차 · 대표 승인을 기다려요", "연차 승인됨 | 08-06~08-07 연차"]);
  expect(await notices(CEO)).toEqual([
    "연차 2차 결재 · 강하린 | 08-06~08-07 연차 · 민서준님이 1차 승인했어요",
  ]);

  const askOff = async () => {
    await press(harin, "삭제 요청");
    await answer(harin, "");
    await expect.poll(() => listed(harin, "다가오는 연차").innerText()).toContain("취소 요청 중");
  };
  await askOff();
  await lead.getByRole("button", { name: "반려" }).click();
  await answer(lead, "대체 인원이 없어요");
  await expect
    .poll(() => notices(HARIN))
    .toContain("연차 취소 요청이 반려됐어요 | 08-06 연차 · 대체 인원이 없어요");
  expect(await days(lead, HARIN).nth(3).innerText()).toContain("🌴 연차");

  await askOff();
  await press(lead, "수락");
  await press(ceo, "수락");
  await expect.poll(() => notices(HARIN)).toContain("연차 취소됨 | 08-06~08-07 연차");
  await expect.poll(() => days(harin, HARIN).nth(3).innerText()).not.toContain("연차");
});

test("an approval whose answer got lost is told like any other", async () => {
  await seedOrg(LEAD);
  await office.control.seed("leaves", [leaveOf("mine", { status: "wait1" })]);
  const lead = await sitDown(LEAD, "off");
  const lose = () => office.control.disturb({ path: "/records/leaves/mine", method: "PATCH", cut: "after" });
  await lose();
  await press(lead, "수락");
  await told(lead, "1차 승인했어요 · 대표 결재로 넘어갔어요");
  await expect.poll(() => notices(CEO)).toHaveLength(1);
  await expect
    .poll(() => notices(HARIN))
    .toEqual(["연차 1차 승인됨 | 08-20~08-21 연차 · 대표 승인을 기다려요"]);
  const ceo = await sitDown(CEO, "off");
  await lose();
  await press(ceo, "수락");
  await told(ceo, "강하린님 연차를 수락했어요");

  const harin = await sitDown(HARIN, "off");
  await lose();
  await press(harin, "삭제 요청");
  await answer(harin, "촬영이 잡혔어요");
  await told(harin, "취소 요청을 보냈어요 · 승인 전까지는 연차로 남아요");
  await expect.poll(() => notices(LEAD)).toEqual(["연차 취소 요청 · 강하린 | 08-20 연차 · 촬영이 잡혔어요"]);
});

test("nobody hears of a decision that the server has refused", async () => {
  await seedOrg(LEAD);
  await office.control.seed("leaves", [leaveOf("mine", { status: "wait1" })]);
  const lead = await sitDown(LEAD, "off");
  const body = errorEnvelope(ERROR_CODES.FORBIDDEN, "");
  await office.control.disturb({ path: "/records/leaves/mine", method: "PATCH", status: 403, body });
  await press(lead, "수락");
  await lead.waitForSelector(".fail.on");
  await expect.poll(() => listed(lead, "다가오는 연차").innerText()).toContain("1차 대기");
  expect(await lead.evaluate(() => (globalThis as unknown as Outside).OS.DB.notes)).toEqual([]);

  // Somebody else leads the team by now: then nothing is sent that would be refused.
  await seedOrg(FREELANCER);
  await press(lead, "수락");
  await told(lead, "그 사이 상태가 바뀌었어요");
  await expect.poll(() => listed(lead, "승인 대기").count()).toBe(0);
});

test("whoever leads the team by now hears of a leave, whatever the applicant's page knows", async () => {
  await seedOrg(FREELANCER);
  const harin = await sitDown(HARIN, "off");
  await seedOrg(LEAD);
  await harin.click("#rt-leave");
  await press(harin, "신청");
  await told(harin, "08-10 연차 신청했어요 · 민서준님 승인을 기다려요");
  await expect.poll(() => notices(LEAD)).toEqual(["연차 신청 · 강하린 | 08-10 연차 · 승인이 필요해요"]);
});

test("who writes a refusal for a request that is withdrawn meanwhile is told so", async () => {
  await seedOrg(LEAD);
  await office.control.seed("leaves", [leaveOf("mine", { status: "wait1" })]);
  const [lead, harin] = await Promise.all([sitDown(LEAD), sitDown(HARIN)]);
  await press(lead, "반려");
  await lead.fill(".ask.on .field", "그날은 안 돼요");
  await listed(harin, "승인 대기").getByTitle("신청 취소").click();
  await press(harin, "취소하기");
  await told(harin, "연차를 취소했어요");
  await expect.poll(() => listed(lead, "다가오는 연차").count()).toBe(0);
  await lead.click(".ask.on [data-ok]");
  await told(lead, "그 연차를 찾을 수 없어요");
  expect(await notices(HARIN)).toEqual([]);
});

test("one's own approved leave is listed behind however many colleagues are away before", async () => {
  await office.control.seed("leaves", [
    ...Array.from({ length: 20 }, (_, at) => leaveOf(`other-${at}`, { staff: LEAD, status: "ok" })),
    leaveOf("mine", { from: "2026-12-24", to: "2026-12-24", status: "ok" }),
  ]);
  const harin = await sitDown(HARIN);
  const rows = listed(harin, "다가오는 연차");
  expect(await rows.count()).toBe(13);
  expect(await rows.last().innerText()).toMatch(/강하린.*12-24.*삭제 요청/s);
});

test("hours for one week stay in it, and members take back their own alone", async () => {
  await office.control.seed("schedules", [
    { id: "leads", staff: LEAD, day: 0, start: "10:00", end: "19:00", week: null },
  ]);
  const page = await sitDown(FREELANCER);
  const week = async () => (await days(page, FREELANCER).allInnerTexts()).map((text) => text.split("\n")[0]);
  await page.click("#rt-add");
  await press(page, "목");
  await press(page, "화");
  await page.getByLabel("시작").fill("19:00");
  await page.getByLabel("종료").fill("10:00");
  await press(page, "추가");
  await told(page, "시작·종료 시간을 확인하세요");
  await page.getByLabel("시작").fill("13:00");
  await page.getByLabel("종료").fill("18:00");
  await press(page, "추가");
  await told(page, "근무 2개를 추가했어요");
  expect((await week()).map((text) => text === "13:00–18:00")).toEqual([0, 1, 0, 1, 0, 0, 0].map(Boolean));
  await page.click("#rt-next");
  expect(await week()).not.toContain("13:00–18:00");
  expect(await days(page, LEAD).first().innerText()).toBe("10:00–19:00");
  expect(await days(page, LEAD).locator("button").count()).toBe(0);

  await page.click("#rt-now");
  await days(page, FREELANCER).nth(1).getByText("13:00").click();
  await press(page, "지우기");
  await told(page, "근무를 삭제했어요");
  expect((await rowsOf("schedules")).length).toBe(2);
});

test("beside the open chat, the dates of the week stay whole", async () => {
  const page = await sitDown(HARIN);
  const day = page.locator(".week.names .day").first();
  const wide = (await day.boundingBox())?.width ?? 0;
  await page.click("#slk-tab");
  await expect.poll(async () => (await day.boundingBox())?.width).toBeLessThan(wide * 0.6);
  const lines = await day.locator("span").evaluateAll((spans) =>
    spans.map((span) => {
      const words = document.createRange();
      words.selectNodeContents(span);
      return words.getClientRects().length;
    }),
  );
  expect(lines).toEqual([1, 1]);
});
