import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { dropFilm } from "./film";
import { fill, press, scrollTo, told } from "./hand";
import { clock, PAINTED, PICTURES, startWorkplace, type Workplace } from "./page";
import { withPrinter } from "./printer";
import { fillAccount } from "./reader";

/**
 * A customer's whole road through the example company, in the windows of those who go it with them. Each station
 * leaves a picture in the folder that PICTURES names.
 */
const BRAND = "하람결";
const PRODUCT = "수분 장벽 크림";
const ADDRESS = "seoa@haramgyeol.example";
const PERFORMER = "노아린 로그";

let office: Workplace;
/** Windows in the company. */
let boss: Page;
let head: Page;
let seller: Page;
let director: Page;
let scout: Page;
let editor: Page;
/** The telephone of the customer, and of the performer. */
let phone: Page;

beforeAll(async () => {
  office = await startWorkplace();
  const sitDown = async (person: string): Promise<Page> => {
    const { page, context } = await office.open(person, { storage: { kvos_realtime: "on" } });
    await context.grantPermissions(["clipboard-read", "clipboard-write"]);
    return page;
  };
  const people = ["100001", "100002", "100004", "100012", "100009", "100016"] as const;
  [boss, head, seller, director, scout, editor] = (await Promise.all(people.map(sitDown))) as [
    Page,
    Page,
    Page,
    Page,
    Page,
    Page,
  ];
  const browser = head.context().browser();
  if (!browser) throw new Error("no browser");
  phone = await browser.newPage({ locale: "ko-KR", viewport: { width: 390, height: 844 }, isMobile: true });
});
afterAll(() => office?.close());

let station = 0;
async function picture(page: Page, name: string): Promise<void> {
  station++;
  if (!PICTURES) return;
  const path = join(PICTURES, `${String(station).padStart(2, "0")} ${name}.png`);
  await page.screenshot({ path, animations: "disabled", style: PAINTED });
}

const go = (page: Page, route: string) => page.click(`[data-route="${route}"]`);
const dialog = (page: Page, name: string) => page.getByRole("dialog", { name, exact: true });
/** So many days from now, or the Monday after them. */
function day(offset: number, isWorkday = false): string {
  const date = new Date(clock() + offset * 86_400_000);
  while (isWorkday && date.getDay() % 6 === 0) date.setDate(date.getDate() + 1);
  return date.toLocaleDateString("sv");
}

/** The form becomes an advertiser with a first order, whom the seller looks after from then on. */
async function comesIn(): Promise<void> {
  await phone.goto(`${office.url}/form`);
  await fill(phone, {
    브랜드명: BRAND,
    "담당자 이름": "김서아",
    연락처: "010-0500-1234",
    이메일: ADDRESS,
    채널: "벤타 뷰티",
    제품: PRODUCT,
    "소구 포인트 · 키워드": "하루 종일 촉촉 · 무향",
    "희망 업로드 날짜": day(42),
  });
  const licence = { name: "사업자등록증.png", mimeType: "image/png", buffer: Buffer.from("등록증") };
  await phone.getByLabel("사업자등록증").setInputFiles(licence);
  await picture(phone, "form");
  await press(phone, "보내기");
  await phone.getByText("영업일 1일 안에 연락드리겠습니다.").waitFor();
  await told(head, `새 광고 문의 — ${BRAND}`);

  await office.control.finishReadings();
  await go(head, "crm");
  await head.click("#crm-seg-inq");
  await head.locator("#inq-list li", { hasText: BRAND }).getByRole("button").click();
  await head.getByText(`주식회사 ${BRAND}`).waitFor();
  await picture(head, "inquiry");
  await press(head, "고객관리에 등록");
  await press(head, /^등록하고 서류도 만들기/);
  await told(head, "고객관리에 등록하고 프로젝트·대본·계약서·진행표를 만들었어요");
  await press(dialog(head, BRAND), "민서준");
  await told(head, "민서준님이 맡습니다");
  await picture(head, "advertiser");
  await head.keyboard.press("Escape");
}

/** The proposal leaves by mail, its reader says yes, and it becomes work. */
async function isWon(): Promise<void> {
  await go(seller, "crm");
  await seller.fill("#crm-q", BRAND);
  await seller.locator("[data-crm]", { hasText: BRAND }).click();
  await press(dialog(seller, BRAND), "제안서");
  await seller.click('.panel [data-id="magazine"]');
  await seller.locator(".doc [data-field]", { hasText: /^OOO$/ }).click();
  await seller.keyboard.press("Control+A");
  await seller.keyboard.type(PRODUCT);
  await picture(seller, "proposal");
  await press(seller, "메일에 담기 (본문 + 디자인 첨부)");
  await picture(seller, "mail");
  await press(seller, "1건 발송");
  await press(seller.getByRole("alertdialog"), "보내기");
  await told(seller, `${BRAND} · 1명에게 보냈어요`);

  const mail = (await office.control.outbox()).mail.find(({ to }) => to === ADDRESS);
  await phone.goto(/http\S+\/proposal-\S+/.exec(mail?.text ?? "")?.[0] ?? "no proposal");
  for (const text of [PRODUCT, "8,415,000원"]) await phone.getByText(text).first().waitFor();
  await picture(phone, "proposal at the customer's");
  await office.control.answerMail(ADDRESS, "이대로 진행해 주세요!");
  await press(seller, "💬 대화");
  await seller.fill("#m-q", BRAND);
  await seller.click(`#m-list button:has-text("${BRAND}")`);
  await seller.click("#m-sync");
  await seller.locator(".letter", { hasText: "이대로 진행해 주세요!" }).waitFor();
  await picture(seller, "answer");

  await go(seller, "prop");
  await press(seller, "상태");
  await press(seller, "수주");
  await press(seller, "프로젝트 만들기");
  await told(seller, "2개 프로젝트와 10개 업무를 만들었어요");
  await go(seller, "tasks");
  await seller.locator(".trow", { hasText: "포켓룩 메인 콘텐츠 · 촬영" }).waitFor();
  await picture(seller, "tasks");
}

const line = (page: Page, scene: number) =>
  page.locator("#sc-doc").getByRole("textbox", { name: `씬 ${scene} 대사`, exact: true });
async function write(page: Page, scene: number, text: string): Promise<void> {
  await line(page, scene).click();
  await page.keyboard.press("Control+End");
  await page.keyboard.type(text, { delay: 20 });
  await page.keyboard.press("Tab");
}

/** The seller asks the director for help, and both write on the script at once. */
async function isScripted(): Promise<void> {
  await go(seller, "prop");
  await press(seller, "대본 열기");
  await press(seller, /^포켓룩 메인 콘텐츠 그대로/);
  await expect.poll(() => seller.textContent("[data-save-mark]")).toBe("방금 저장했습니다");
  await go(seller, "tasks");
  await seller.fill("#qa", `다온이에게 ${BRAND} 대본 다듬기 내일까지`);
  await seller.press("#qa", "Enter");
  await picture(seller, "request");
  await press(seller, "요청 보내기");
  await told(seller, "임다온님에게 요청을 보냈어요");
  await go(director, "tasks");
  await press(director.locator("li", { hasText: `${BRAND} 대본 다듬기` }), "수락");
  await told(director, "업무로 등록했어요");
  await picture(director, "request taken");

  await go(director, "prop");
  await director.click("#kind-script");
  await director.locator("#view li", { hasText: BRAND }).getByRole("button").click();
  await go(seller, "prop");
  await press(seller, "대본 열기");
  await Promise.all([write(director, 1, " 보여 주세요!"), write(seller, 3, " 기다릴게요!")]);
  await line(director, 3).getByText("기다릴게요!").waitFor();
  await line(seller, 1).getByText("보여 주세요!").waitFor();
  await picture(director, "script");
}

/** A performer is found, and tells where the money goes. */
async function isCast(): Promise<void> {
  await go(scout, "campaign");
  await scout.locator(".cp-list button", { hasText: BRAND }).click();
  await press(scout, "출연자 정하기");
  await scout.fill("#cp-find", PERFORMER);
  await scout.keyboard.press("Enter");
  await picture(scout, "casting");
  await press(scout, "저장");
  await fillAccount(phone, scout.locator("#view"));
  await picture(phone, "payout form");
  await press(phone, "보내기");
  await told(head, `${PERFORMER}님이 정산 정보를 보냈어요`);
  await scout.getByText("950101-2******").waitFor();
  await picture(scout, "cast");
}

/** The seller takes a day off in the middle of it. */
async function sellerRests(): Promise<void> {
  await go(seller, "roster");
  await seller.click("#rt-leave");
  await fill(seller, { 종료일: day(20, true), 시작일: day(20, true) });
  await press(seller, "신청");
  await told(seller, "서도현님 승인을 기다려요");
  for (const [approver, said] of [
    [head, "대표 결재로 넘어갔어요"],
    [boss, "민서준님 연차를 수락했어요"],
  ] as const) {
    await go(approver, "roster");
    await press(approver.locator('.sec:has-text("승인 대기") + .list > li', { hasText: "민서준" }), "수락");
    await told(approver, said);
  }
  const own = seller.locator('.sec:has-text("다가오는 연차") + .list > li', { hasText: "민서준" });
  await own.getByText("삭제 요청").waitFor();
  await scrollTo(own);
  await picture(seller, "leave");
}

/** The contract names what was agreed, and is printed. */
async function isSigned(): Promise<void> {
  const printed = await withPrinter(head);
  await go(head, "prop");
  await head.click("#kind-ct");
  await head.locator(".trow", { hasText: BRAND }).getByRole("button").click();
  await press(head, "네 칸을 원본과 대조했습니다");
  await press(head, "대조했습니다");
  await press(head, "프로그램 고치기");
  for (const name of [/^포켓룩/, /^V·MAGAZINE/]) await head.getByRole("checkbox", { name }).check();
  await picture(head, "programmes");
  await press(head, "계약서에 넣기");
  await told(head, "프로그램을 넣었어요");
  await picture(head, "contract");
  await press(head, "PDF 만들기");
  await told(head, "PDF 를 만들고 파일함(PM 전용)에 넣었어요");
  const text = printed.html.replace(/<[^>]+>/g, "");
  for (const agreed of [`주식회사 ${BRAND}`, "7,650,000원"]) expect(text).toContain(agreed);
}

/** The customer follows the round on a board, and tells there of the parcel. */
async function isFollowed(): Promise<void> {
  await go(head, "campaign");
  await press(head, "더 두기");
  await head.locator(".cp-list button", { hasText: BRAND }).click();
  await press(head, "브랜드에 공유");
  await press(head, "주소 만들기");
  await phone.goto(await head.locator(".cp-url").innerText());
  await phone.getByText("제품 보내실 곳 보기").click();
  await fill(phone, { 택배사: "예시택배", "송장 번호": "1234-5678", "보낸 날": day(0) });
  await picture(phone, "board");
  await press(phone, "저장");
  await phone.waitForLoadState();
  await press(head, "닫기");
  await go(director, "campaign");
  await director.locator(".cp-list button", { hasText: BRAND }).click();
  await director.getByText("예시택배 1234-5678").waitFor();
  await picture(director, "parcel");
}

/** The film is published, becomes an issue of the magazine, and the performer is paid. */
async function isPublished(): Promise<void> {
  await go(director, "upload");
  await dropFilm(director, "#u-drop > .drop");
  await director.click("#u-proj");
  const question = dialog(director, "어떤 업무의 업로드인가요?").getByRole("combobox");
  await question.fill(`${BRAND} 포켓룩`);
  await question.press("Enter");
  await director.getByText("준비 완료").waitFor();
  await picture(director, "upload");
  await director.click("#pub-btn");
  await told(director, "1개 채널 발행 요청 — 검수 대기");
  await go(head, "upload");
  await head.locator("#view li", { hasText: BRAND }).getByText("검수 대기").waitFor();
  await press(head, /^검수 완료 처리/);
  await press(head.getByRole("alertdialog"), "발행 완료");
  await told(head, "발행 완료");
  await picture(head, "published");

  await go(editor, "mag");
  await dropFilm(editor, "#mg-video > .drop");
  await press(editor, "커버로 잡기");
  await told(editor, "장면을 커버로 잡았어요");
  await picture(editor, "cover");
  const steps = editor.getByRole("navigation", { name: "제작 단계" });
  await steps.getByRole("button", { name: "아이템" }).click();
  await editor.getByLabel("아이템 이름").first().fill(PRODUCT);
  await steps.getByRole("button", { name: "발행" }).click();
  await editor.getByLabel("매거진 제목").fill("촉촉한 하루");
  await picture(editor, "magazine");
  await press(editor, "발행 큐에 등록");
  await press(editor.getByRole("alertdialog"), "공개하기");
  await told(editor, "웹 매거진에 발행했어요");

  await go(head, "inf");
  await head.click("#inf-payouts");
  await press(head.locator("#inf-table tr", { hasText: PERFORMER }), "처리 전");
  await press(head.getByRole("alertdialog"), "처리 완료");
  await told(head, `${PERFORMER} — 처리 완료로 표시했어요`);
  await picture(head, "paid");
}

const TEN_MINUTES = 600_000;

test("a customer goes from a form to a paid round through the hands of six colleagues", {
  timeout: TEN_MINUTES,
}, async () => {
  await comesIn();
  await isWon();
  await isScripted();
  await isCast();
  await sellerRests();
  await isSigned();
  await isFollowed();
  await isPublished();

  const projects = (await office.records("projects")).filter(({ brand }) => brand === BRAND);
  expect(projects.map(({ status }) => status).sort()).toEqual(["done", "plan", "plan"]);
  expect((await office.records("magazineIssues")).map(({ title }) => title)).toContain("촉촉한 하루");
  // Nobody was told of a failure on the way.
  for (const page of [boss, head, seller, director, scout, editor])
    expect(await page.locator(".fail").allInnerTexts()).toEqual([]);
});
