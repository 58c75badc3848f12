import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { type Contract, CT_CAST_SEED, CT_CAST_TPL_NAME, CT_SEED } from "../contracts";
import { newRecord } from "../contracts/new-record";
import { answer, asksToClose, button, press, told } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { withPrinter } from "./printer";
import { HARIN, harin } from "./small-company";

const REFUSAL = { error: { code: "FORBIDDEN", message: "권한이 없습니다." } };

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([harin]);
  await office.control.seed("crm", [{ id: "rudam", brand: "루담", owner: HARIN }]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

const give = (id: string, more: Partial<Contract> = {}) =>
  office.control.seed("contracts", [
    newRecord("contracts", { id, crm: "rudam", company: "루담", by: HARIN, ...more }),
  ]);
const giveTemplate = (id: string, name: string, body = CT_SEED) =>
  office.control.seed("ctTemplates", [{ id, name, body, status: "ready", by: HARIN }]);
const contract = async (id: string) => (await office.records("contracts")).find((one) => one.id === id);
const template = async (name: string) =>
  (await office.records("ctTemplates")).find((one) => one.name === name);

async function sitDown(): Promise<Page> {
  const { page } = await office.open(HARIN, { storage: { kvos_realtime: "on" }, at: "contract" });
  await page.waitForSelector("#cp-q");
  return page;
}
async function show(page: Page, id: string): Promise<void> {
  await page.click('[data-route="prop"]');
  await page.click("#kind-ct");
  await page.click(`.trow[data-id="${id}"] button`);
  await page.waitForSelector("#ct-doc");
}
async function open(id: string, live = "on"): Promise<Page> {
  const { page } = await office.open(HARIN, { storage: { kvos_realtime: live } });
  await show(page, id);
  return page;
}
/** Marks words of the wording that is being written, as a person does with the mouse: no draw comes in between. */
const mark = (page: Page, words: string, { behind = false } = {}) =>
  page.evaluate(
    ([text, after]) => {
      const written = document.querySelector<HTMLElement>(".ct-write");
      if (!written) throw new Error("No wording is being written.");
      const parts = document.createTreeWalker(written, NodeFilter.SHOW_TEXT);
      let part = parts.nextNode() as Text | null;
      while (part && !part.data.includes(text)) part = parts.nextNode() as Text | null;
      if (!part) throw new Error(`Nobody has written ${text}.`);
      const from = part.data.indexOf(text);
      written.focus();
      getSelection()?.setBaseAndExtent(part, after ? from + text.length : from, part, from + text.length);
    },
    [words, behind] as const,
  );

/** Half a syllable after the other, with a draw between them. */
async function typeKorean(page: Page): Promise<void> {
  const keyboard = await page.context().newCDPSession(page);
  for (const text of ["ㅎ", "하", "한"]) {
    await keyboard.send("Input.imeSetComposition", { text, selectionStart: 1, selectionEnd: 1 });
    await office.control.seed("crm", [{ id: `other-${text}`, brand: text }]);
    await page.waitForTimeout(80);
  }
  await keyboard.send("Input.insertText", { text: "한" });
}

test("a copy keeps the hole and the letters that were put in around it just before it was left", async () => {
  const page = await sitDown();
  for (const name of ["PPL 광고 계약서 복사본", "PPL 광고 계약서 복사본 2"]) {
    await press(page, "틀 관리");
    await press(page, "기본 틀에서 새로 만들기");
    await page.getByRole("heading", { name, exact: true }).waitFor();
    await told(page, "복사했어요 — 이제 고칠 수 있어요");
    await button(page, "일정 유효기간(개월)").or(button(page, "유효기간(개월)")).click();
    await told(page, "먼저 글에서 넣을 자리를 눌러 주세요");
    if (name.endsWith("2")) break;
    await press(page, "← 계약서");
  }
  await mark(page, "체결일");
  await press(page, "유효기간(개월)");
  await typeKorean(page);
  await page.keyboard.type("!");
  await mark(page, "선지급한다.", { behind: true });
  await button(page, "금액").press("Enter");
  await page.keyboard.type("?");
  const amount = page.locator("p", { hasText: "선지급한다." }).locator("[data-hole=amount]").last();
  await amount.click({ position: { x: 12, y: 8 } });
  await page.keyboard.type("+");
  await press(page, "← 계약서");
  await page.reload();
  await page.waitForSelector("#cp-q");
  const { body = "" } = (await template("PPL 광고 계약서 복사본 2")) ?? {};
  expect(body).toContain("본 계약의 유효기간은 계약 {{termMonths}}한!부터 {{termMonths}}개월로 한다.</p>");
  expect(body).toContain("선지급한다.+{{amount}}?</p>");
  expect(body.replace(/{{termMonths}}한!/, "체결일").replace("+{{amount}}?", "")).toBe(CT_SEED);
});

const FROM_WORD = `<html><head><style>p { color: red }</style></head><body><!--StartFragment-->
<p class=MsoNormal><span style='font-family:"Batang";color:red'>첫 <b>굵은</b> 문단 <a href="https://x.example">주소</a></span></p>
<p class=MsoListParagraph style='mso-list:l0 level1 lfo1'><![if !supportLists]><span style='mso-list:Ignore'>1.<span>&nbsp; </span></span><![endif]>하나</p>
<p class=MsoListParagraph style='mso-list:l0 level1 lfo1'><![if !supportLists]><span style='mso-list:Ignore'>2.<span>&nbsp; </span></span><![endif]>둘</p>
<table width=100><tr><td><p style="font-weight:700">항목</p></td></tr></table><img src=x onerror="stolen=1"><!--EndFragment--></body></html>`;

test("pasted text brings its paragraphs, lists, tables and bold words, and nothing else", async () => {
  await giveTemplate(
    "paste",
    "붙여넣기",
    '<p class="ct-p">앞</p><p class="ct-p"><br></p><p class="ct-p">뒤</p>',
  );
  const page = await sitDown();
  await press(page, "틀 관리");
  await press(page, "붙여넣기 고치기");
  await page.locator(".ct-write p").nth(1).click();
  await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  await page.evaluate(
    (markup) =>
      navigator.clipboard.write([
        new ClipboardItem({ "text/html": new Blob([markup], { type: "text/html" }) }, {}),
      ]),
    FROM_WORD,
  );
  await page.keyboard.press("Control+V");
  await expect
    .poll(async () => (await template("붙여넣기"))?.body)
    .toBe(
      '<p class="ct-p">앞</p><p class="ct-p">첫 <b>굵은</b> 문단 주소</p><ol class="ct-ol"><li>하나</li><li>둘</li></ol>' +
        '<table class="ct-t"><tbody><tr><td><p><b>항목</b></p></td></tr></tbody></table><p class="ct-p">뒤</p>',
    );
  expect(await page.evaluate(() => "stolen" in globalThis)).toBe(false);
});

test("letters go beside a hole that two lines share, and stay in the paragraph that ends with one", async () => {
  await giveTemplate("ends", "끝자리", "<p>갑 {{company}}</p><p>을 {{company}}</p><p>끝</p>");
  await give("ends", { tpl: "ends", company: "루담 컴퍼니 서울 사무소" });
  const page = await open("ends");
  await press(page, "글 고치기");
  await page.addStyleTag({ content: ".ct-write p { width: 6em; }" });
  const pressBeside = async (nth: number) => {
    const box = await page.locator(".ct-write [data-hole]").nth(nth).boundingBox();
    if (box) await page.mouse.click(box.x + box.width + 40, box.y + 8);
  };
  await pressBeside(0);
  await page.keyboard.type("에서");
  await pressBeside(1);
  await page.keyboard.press("End");
  await page.keyboard.type("까지");
  expect(await page.innerText(".ct-write")).toMatch(/갑 .* 사무소에서\s+을 .* 사무소까지\s+끝/);
});

test.each([
  ["amount", "1억5", { amount: 5_000_000 }],
  ["termMonths", "내년까지", { termMonths: 6 }],
])("what cannot be read as %s is said, and stays as it was", async (hole, typed, says) => {
  await give(`value-${hole}`, { amount: 5_000_000, termMonths: 6 });
  const page = await open(`value-${hole}`);
  await press(page, "글 고치기");
  await page.locator(`.ct-write [data-hole="${hole}"]`).first().click();
  await page.locator(".ask.on .field").fill(typed);
  await press(page, "저장");
  await told(page, `「${typed}」`);
  expect((await office.records("contracts")).find(({ id }) => id === `value-${hole}`)).toMatchObject(says);
});

test("taking back leaves what a colleague has written in the same template", async () => {
  await giveTemplate("both", "함께 쓰는 글", "<p>첫 문단</p><p>둘째 문단</p><p>끝</p>");
  const page = await sitDown();
  await press(page, "틀 관리");
  await press(page, "함께 쓰는 글 고치기");
  await page.waitForSelector(".ct-write");
  await mark(page, "둘째 문단", { behind: true });
  await page.keyboard.type(" abc");
  await expect.poll(async () => (await template("함께 쓰는 글"))?.body).toContain("abc");
  const body = "<p>첫 문단</p><p>동료가 고친 둘째 문단 abc</p><p>동료가 쓴 끝</p>";
  await office.control.requestAs(HARIN, "PATCH", "/records/ctTemplates/both", { body });
  await page.getByText("동료가 고친").waitFor();
  await page.keyboard.press("Control+z");
  await page.keyboard.type("!");
  expect(await page.innerText(".ct-write")).toMatch(/^첫 문단\s+동료가 고친 둘째 문단 abc!\s+동료가 쓴 끝$/);
});

test("a sentence written over a template reaches its other contracts, and takes no values along", async () => {
  await giveTemplate("shared", "함께 쓰는 틀");
  await give("first", { tpl: "shared", company: "첫째상사", amount: 1_100_000, program: "포켓룩" });
  await give("second", { tpl: "shared", company: "둘째상사", amount: 2_200_000, program: "매거진" });
  const page = await open("first", "off");
  // Signed while this page was open.
  await give("third", { tpl: "shared", company: "셋째상사", status: "signed" });
  const read = page.waitForResponse(/\/records\/contracts/);
  await press(page, "글 고치기");
  await read;
  await mark(page, "2차로", { behind: true });
  await page.keyboard.type(" 다시");
  expect(await button(page, "PDF 만들기").isDisabled()).toBe(true);
  await press(page, "✓ 글 고치는 중");
  await press(page, /^「함께 쓰는 틀」 틀에 덮기.*계약서 3건.*서명된 1건 포함/);
  await told(page, "「함께 쓰는 틀」 틀을 바꿨어요");
  expect((await template("함께 쓰는 틀"))?.body).toBe(CT_SEED.replace("2차로", "2차로 다시"));
  await show(page, "second");
  for (const text of ["2차로 다시 활용", "[둘째상사]", "금액 : 2,200,000원"])
    expect(await page.innerText("#ct-doc")).toContain(text);

  await press(page, "틀 관리");
  await press(page, "함께 쓰는 틀 지우기");
  await told(page, "이 틀로 만든 계약서가 3건 있어 지울 수 없어요");
});

test("a template stays when a colleague has begun a contract on it since the page was opened", async () => {
  await giveTemplate("free", "빈 틀");
  await give("known");
  const page = await open("known", "off");
  await give("begun", { tpl: "free" });
  await press(page, "틀 관리");
  await press(page, "빈 틀 지우기");
  await answer(page, "지우기");
  await told(page, "이 틀로 만든 계약서가 1건 있어 지울 수 없어요");
  expect(await template("빈 틀")).toBeDefined();
});

test("half a sentence outlasts dialogs and other screens, and the window asks before it goes", async () => {
  await give("half", { program: "옛 프로그램" });
  const page = await open("half");
  await press(page, "글 고치기");
  await mark(page, "미리 합의하여야", { behind: true });
  await page.keyboard.type(" 반쯤");
  await page.locator("#ct-doc p").getByRole("button", { name: "옛 프로그램" }).first().click();
  await page.getByRole("checkbox", { name: /^포켓룩 메인/ }).check();
  await page.getByLabel("직접 적기", { exact: true }).fill("");
  await press(page, "계약서에 넣기");
  await told(page, "프로그램을 넣었어요");
  await page.keyboard.type(" 쓴");
  await page.click('[data-route="tasks"]');
  await page.waitForSelector("#assign-t");
  await page.click("#nav-back");
  const paper = page.locator("#ct-doc");
  await paper.waitFor();
  expect(await paper.innerText()).toContain("미리 합의하여야 반쯤 쓴 한다.");
  expect(await paper.getByRole("button", { name: "포켓룩 메인 콘텐츠" }).count()).toBeGreaterThan(2);
  expect(await contract("half")).toMatchObject({ program: "포켓룩 메인 콘텐츠", body: null });
  await asksToClose(page);

  await office.control.disturb({ path: "/records/ctTemplates", method: "POST", status: 403, body: REFUSAL });
  const keepAsNew = async () => {
    await press(page, "✓ 글 고치는 중");
    await press(page, /^새 틀로 저장/);
    await press(page, "만들기");
  };
  await keepAsNew();
  await told(page, "서버가 받지 않아 만들지 못했어요");
  expect(await template("루담 틀")).toBeUndefined();
  expect(await paper.innerText()).toContain("반쯤 쓴 한다.");
  await keepAsNew();
  await told(page, "「루담 틀」 틀로 저장했어요");
  expect(await contract("half")).toMatchObject({ tpl: (await template("루담 틀"))?.id, body: null });
  await button(page, "글 고치기").waitFor();
});

test("wording of its own gives way to a template once the person knows, and comes back from the trash", async () => {
  await give("own", { body: '<p class="ct-p">{{company}}만의 글</p>' });
  const page = await open("own");
  const paper = page.locator("#ct-doc");
  await press(page, "틀 관리");
  await press(page, /^기본 틀 · PPL 광고 계약서/);
  await press(page, "이 틀로 바꾸기");
  await told(page, "기본 틀로 돌아갔어요");
  expect(await paper.innerText()).toContain("제12조");
  await page.click("#set-btn");
  await page.locator(".line", { hasText: "루담 계약서의 글" }).getByText("되살리기", { exact: true }).click();
  await expect.poll(async () => (await contract("own"))?.body).toContain("만의 글");
  expect(await paper.innerText()).toBe("루담만의 글");
});

test("a performer's contract stays one with wording of its own", async () => {
  await giveTemplate("cast", CT_CAST_TPL_NAME, CT_CAST_SEED);
  const bank = { bankName: "새은행", bankMask: "110-***-****19" };
  await office.control.seed("influencers", [
    { id: "sori", name: "한소리", rrnMask: "900101-2******", ...bank },
  ]);
  await give("sori-1", {
    company: "한소리",
    tpl: "cast",
    bizNum: "900101-2******",
    guide: "새은행 110-***-****19",
    amount: 500_000,
  });
  await giveTemplate("copy", `${CT_CAST_TPL_NAME} 복사본`, CT_CAST_SEED);
  const page = await open("sori-1");
  await press(page, "틀 관리");
  await page.click('[data-id="copy"] [data-a="choose"]');
  await page.getByRole("alertdialog", { name: "계약서 1건이 광고 계약서로 바뀌어요" }).waitFor();
  await answer(page, "취소");
  await press(page, "닫기");
  await press(page, "글 고치기");
  await mark(page, "성실하게 촬영에 임합니다.", { behind: true });
  await page.keyboard.type(" 한 문장 더.");
  await page.locator("#ct-doc").getByRole("button", { name: "500,000" }).click();
  await page.getByRole("textbox", { name: "출연료 (원)" }).fill("700,000");
  await page.keyboard.press("Enter");
  await told(page, "저장했어요");
  expect(await page.locator("#ct-doc").getByRole("button", { name: /\*/ }).count()).toBe(0);
  await press(page, "✓ 글 고치는 중");
  await press(page, /^이 계약서만/);
  await told(page, "이 계약서에만 담았어요");

  const printed = await withPrinter(page);
  const download = page.waitForEvent("download");
  await press(page, "PDF 만들기");
  expect((await download).suggestedFilename()).toMatch(/^루담_출연계약서_/);
  expect(printed.html.match(/<table class="ct-t">/g)).toHaveLength(2);
  expect(printed.html).toMatch(/새은행 110-\d{3}-\d{4}19/);
  for (const text of ["한 문장 더.", "700,000"]) expect(printed.html).toContain(text);
});

test("whoever writes in the template of signed contracts knows it, and can go on with a copy", async () => {
  await giveTemplate("agreed", CT_CAST_TPL_NAME, '<p class="ct-p">출연료 {{amount}}</p>');
  await give("agreed", { tpl: "agreed", company: "하늘", status: "signed" });
  await office.control.seed("influencers", [{ id: "haneul", name: "하늘", rrnMask: "900101-2******" }]);
  await office.control.seed("campaigns", [
    { id: "next", round: "2차", crm: "rudam", cast: "haneul", by: HARIN, at: "2099-01-01" },
  ]);
  const page = await sitDown();
  const edit = async (way: RegExp) => {
    await press(page, "틀 관리");
    await page.locator('[data-id="agreed"]').getByRole("button", { name: "고치기" }).click();
    await page.getByRole("dialog", { name: "서명된 계약서 1건이 이 틀을 쓰고 있어요" }).waitFor();
    await press(page, way);
    await page.waitForSelector(".ct-write");
  };
  await edit(/^복사해서 고치기/);
  await told(page, "복사했어요 — 이제 고칠 수 있어요");
  await mark(page, "출연료", { behind: true });
  await page.keyboard.type(" 총액");
  await press(page, "이름 바꾸기");
  await page.getByRole("textbox", { name: "틀 이름" }).fill(CT_CAST_TPL_NAME);
  await page.keyboard.press("Enter");
  await page.getByRole("heading", { name: CT_CAST_TPL_NAME, exact: true }).waitFor();
  await press(page, "← 계약서");
  await edit(/^이 틀 고치기/);
  expect(await page.innerText(".ct-write")).not.toContain("총액");
  // Under another name, what was signed with a performer would be an advertiser's.
  await press(page, "이름 바꾸기");
  await page.getByRole("textbox", { name: "틀 이름" }).fill("옛 출연 계약서");
  await page.keyboard.press("Enter");
  const question = page.getByRole("alertdialog", { name: "계약서 1건이 광고 계약서로 바뀌어요" });
  await question.getByRole("button", { name: "취소" }).click();
  await page.getByRole("heading", { name: CT_CAST_TPL_NAME, exact: true }).waitFor();

  await page.click('[data-route="campaign"]');
  await press(page, "출연 계약서 만들기");
  await told(page, "하늘님 출연 계약서를 만들었어요");
  expect(await page.innerText("#ct-doc")).toContain("출연료 총액");
});

test("a file that takes long to read waits for what is written and opened meanwhile", async () => {
  const read = {
    name: "다솜 계약서",
    body: '<p class="ct-p big">{{company}} <a href="https://x.example">약관</a> 주식회사 다솜하우스</p><p onclick="x()">02-345-6789</p>',
    found: [{ was: "루담", key: "company" }],
  };
  await office.control.disturb({ path: "/contracts/extract", status: 200, body: read, delay: 1500 });
  const page = await sitDown();
  const choose = async (name: string, buffer: Buffer) => {
    const chooser = page.waitForEvent("filechooser");
    await press(page, "PDF로 틀 만들기");
    await (await chooser).setFiles({ name, mimeType: "text/plain", buffer });
  };
  await choose("빈.txt", Buffer.alloc(0));
  await told(page, "빈 파일이에요");
  const answered = page.waitForResponse(/contracts\/extract/);
  await choose("다솜.txt", Buffer.from("계약서"));
  await page.getByText("한 번에 1~2분 걸립니다").waitFor();
  await page.keyboard.press("Escape");
  await page.click('[data-route="tasks"]');
  // The answer comes in the middle of a word.
  const line = "한 줄 더 쓰는 중";
  await page.locator("#qa").pressSequentially(line, { delay: 200 });
  await answered;
  expect(await page.inputValue("#qa")).toBe(line);
  await page.click("#assign-t");
  const title = page.getByRole("dialog").getByRole("textbox").first();
  await title.fill("쓰는 중");
  await page.waitForTimeout(500);
  expect(await title.inputValue()).toBe("쓰는 중");
  await page.keyboard.press("Escape");
  await press(page, "저장하지 않고 닫기");

  const review = page.getByRole("dialog", { name: "이렇게 바꿨어요" });
  await review.waitFor();
  for (const text of ["회사 이름 · 주식회사 다솜하우스", "계좌번호 같은 것 · 02-345-6789"])
    expect(await review.innerText()).toContain(text);
  await page.keyboard.press("Escape");
  // The question before may be fading still.
  await answer(page, "계속 쓰기");
  await press(page, "틀로 저장");
  await told(page, "저장했어요 — 확인하고 고쳐 주세요");
  expect((await template("다솜 계약서"))?.body).toBe(
    '<p class="ct-p">{{company}} 약관 주식회사 다솜하우스</p><p>02-345-6789</p>',
  );
  const offered = page.locator("#cp-tpl").getByRole("button", { name: /^다솜 계약서/ });
  const back = button(page, "← 계약서");
  await back.click();
  await page.waitForSelector("#cp-q");
  expect(await offered.count()).toBe(0);
  await press(page, "틀 관리");
  await press(page, "다솜 계약서 고치기");
  await press(page, "완성으로 표시");
  await told(page, "완성으로 표시했어요");
  await back.click();
  await offered.waitFor();
});
