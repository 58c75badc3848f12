import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { newProposal, ppBlock } from "../apps/desktop/scripts/domain/proposals/proposal";
import type { Outside } from "../apps/desktop/scripts/facade";
import { ERROR_CODES, errorEnvelope, type Proposal } from "../contracts";
import { newRecord } from "../contracts/new-record";
import { answer, asksToClose, button, press, scrollTo, told } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { onPaper } from "./printer";
import { onPhone } from "./reader";
import { DOYUN, doyun, HARIN, harin } from "./small-company";

const SEOYEON = "100003";
/** Has the menu of documents, and no other. */
const SUMIN = "100004";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([
    harin,
    doyun,
    { id: SEOYEON, name: "한서연", perm: "pm", workEmail: "seoyeon@kovarin.example" },
    {
      ...doyun,
      id: SUMIN,
      name: "정수민",
      workEmail: "sumin@kovarin.example",
      menus: ["prop"],
      menusFull: false,
    },
  ]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

const stored = async (id: string) => (await office.records("proposals")).find((one) => one.id === id);
const give = (id: string, more: Partial<Proposal> = {}) =>
  office.control.seed("proposals", [newProposal({ id, brand: id, owner: DOYUN, ...more })]);
const pieces = (id: string, count: number) =>
  (["pklook", "street", "magazine"] as const)
    .slice(0, count)
    .map((preset, at) => ({ ...ppBlock(preset), id: `${id}-${at}` }));

async function openPapers(person = DOYUN): Promise<Page> {
  const { page } = await office.open(person, { storage: { kvos_realtime: "on" }, at: "prop" });
  return page;
}
async function openPaper(id: string, person = DOYUN): Promise<Page> {
  const page = await openPapers(person);
  // Twice, as many people do, and where the paper has its programmes: the second half must take none off or in.
  await page.dblclick(`.trow[data-id="${id}"]`, { position: { x: 880, y: 20 } });
  await page.waitForSelector(".doc");
  return page;
}
const place = (page: Page, field: string) => page.locator(`[data-field="${field}"]`);
const total = (page: Page) => page.innerText(".doc-sum");

const dot = (color: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40"><rect width="40" height="40" fill="${color}"/></svg>`;
const picture = (color = "teal") => ({
  name: "컷.svg",
  mimeType: "image/svg+xml",
  buffer: Buffer.from(dot(color)),
});

test("a new proposal reckons by itself, until somebody types a discount", async () => {
  await office.control.seed("crm", [{ id: "dasom", brand: "다솜하우스", contact: "김다솜", owner: DOYUN }]);
  const page = await openPapers();
  const body = errorEnvelope(ERROR_CODES.FORBIDDEN, "제안서를 만들 권한이 없습니다.");
  await office.control.disturb({ path: "/records/proposals", method: "POST", status: 403, body });
  await page.click("#dm-prop");
  await press(page, "만들기");
  await told(page, "서버가 받지 않아 제안서를 만들지 못했어요");
  await page.click("#dm-prop");
  await page.getByRole("combobox", { name: "광고주" }).click();
  await page.waitForSelector(".ask-b input:focus");
  await page.keyboard.type("다솜");
  await page.keyboard.press("Enter");
  await press(page, "만들기");
  await told(page, "제안서를 만들었어요");
  for (const preset of ["street", "magazine"]) await page.click(`[data-id="${preset}"]`);
  expect(await page.innerText(".doc")).toContain("다솜하우스 김다솜 님 귀중");
  for (const text of ["12,617,000원 · VAT 포함", "공급가액 11,470,000원", "패키지 할인 −203만"])
    expect(await total(page)).toContain(text);

  await page.fill("#pp-dis", "1500000");
  await page.keyboard.press("Enter");
  await expect.poll(() => total(page)).toContain("13,200,000원");
  const mark = () => expect.poll(() => page.textContent("[data-save-mark]"), { timeout: 60_000 });
  await mark().toBe("방금 저장했습니다");
  // What could not be sent is named as long as it waits, and no longer.
  await page.context().setOffline(true);
  await page.fill("#pp-dis", "1400000");
  await page.keyboard.press("Enter");
  await mark().toBe("저장 못 함 · 연결 확인");
  await page.context().setOffline(false);
  await mark().toMatch(/^저장됨/);
  await page.reload();
  await page.click('[data-route="prop"]');
  await page.locator(".trow button", { hasText: "다솜하우스" }).click();
  expect(await total(page)).toContain("13,310,000원");
  await page.click('[data-id="magazine"]');
  await told(page, "뺐어요 · 할인은 140만 원에서 100만 원으로 다시 계산했어요");
  expect((await office.records("acts")).map(({ title }) => title)).toContain("제안서 작성 시작");
});

test("a proposal leaves as it was made, also in a mail that has no place for it", async () => {
  const email = "hello@narae.example";
  await office.control.seed("crm", [{ id: "narae", brand: "나래식탁", email }]);
  for (const person of [HARIN, DOYUN]) {
    const page = await openPapers(person);
    await page.click("#dm-prop");
    await page.getByRole("combobox", { name: "광고주" }).click();
    await page.locator(".ask-b input").fill("나래");
    await page.keyboard.press("Enter");
    await press(page, "만들기");
    // This news comes with the server's answer: late, it would cover what the mail says.
    await told(page, "제안서를 만들었어요");
    await page.getByRole("button", { name: "메일에 담기" }).click();
    await page.click("#m-send-all");
    await told(page, "제목과 본문을 입력해 주세요");
    await page.keyboard.type("제안서");
    await page.fill("#m-body", "안녕하세요\n\n{{signature}}");
    await page.click("#m-send-all");
    await page.locator(".ask.on").getByText("제안서에 아직 OOO로 남은 칸이 있어요").waitFor();
    await press(page, "보내기");
    await told(page, "나래식탁 · 1명에게 보냈어요");
  }
  const { mail } = await office.control.outbox();
  const [published, written] = mail.filter(({ to }) => to === email).map(({ text }) => text);
  expect(published).toMatch(/^안녕하세요\n\n- 제안서 · 견적서 : \S+\/proposal-\S+\n\n\S/);
  // Who may not publish a page sends it in words.
  expect(written).toMatch(/^안녕하세요\n\n① 포켓룩[^{]+$/);
  await expect
    .poll(async () => (await office.records("proposals")).filter(({ crm }) => crm === "narae"))
    .toMatchObject([{ status: "sent" }, { status: "sent" }]);
});

test("the total follows an amount, and the next letters stand where the click was", async () => {
  await give("amount", { pkgOn: false, lead: "처음부터 끝까지", blocks: pieces("amount", 1) });
  const page = await openPaper("amount");
  const price = place(page, "blocks.amount-0.price");
  await price.click();
  const before = await price.innerText();
  await page.keyboard.press("Control+A");
  await page.keyboard.type("20%");
  await page.keyboard.press("Enter");
  await page.getByRole("alert").getByText("「20%」 — 금액으로 읽지 못해").waitFor();
  await expect.poll(() => price.innerText()).toBe(before);
  await price.click();
  await page.keyboard.press("Control+A");
  await page.keyboard.type("450만원");
  const lead = place(page, "lead");
  await scrollTo(lead);
  const box = await lead.boundingBox();
  await page.mouse.click((box?.x ?? 0) + (box?.width ?? 0) - 1, (box?.y ?? 0) + 8);
  await page.keyboard.type("!");
  expect(await lead.innerText()).toBe("처음부터 끝까지!");
  await expect.poll(() => total(page)).toContain("4,950,000원");
  await expect.poll(async () => (await stored("amount"))?.lead).toBe("처음부터 끝까지!");

  await page.keyboard.type("?");
  await asksToClose(page);
});

test("an option goes off once it is a piece, and samples cost what is typed", async () => {
  await give("options", { pkgOn: false, blocks: pieces("options", 1) });
  const page = await openPaper("options");
  const option = page.getByRole("checkbox", { name: "통합 마케팅 플랜" });
  await option.check();
  await expect.poll(() => total(page)).toContain("7,700,000원");
  await page.click('.panel [data-id="complan"]');
  await told(page, "통합 마케팅 플랜을 담았어요 · 두 번 계산되지 않게 같은 커머스 옵션은 껐어요");
  expect(await total(page)).toContain("7,700,000원");
  expect([await option.isChecked(), await option.isDisabled()]).toEqual([false, true]);

  const price = place(page, "blocks.options-0.price");
  await price.click();
  await page.keyboard.press("Control+A");
  await page.keyboard.type("35,000원");
  await page.keyboard.press("Enter");
  await expect.poll(() => total(page)).toContain("2,238,500원");
  expect(await page.innerText('[data-id="options-0"] tbody tr:last-child')).toMatch(
    /비용\s+35,000원 \(VAT 별도\)/,
  );

  await price.click();
  await page.keyboard.press("Control+A");
  await page.keyboard.press("Delete");
  await page.keyboard.press("Enter");
  const shown = () => price.evaluate((cell) => getComputedStyle(cell, "::before").content);
  expect(await onPaper(page, shown)).toBe('"협의"');
});

test("a picture lands in its piece though a colleague removes another one meanwhile", async () => {
  await give("pictures", { blocks: pieces("pictures", 2) });
  const [page, other] = [await openPaper("pictures"), await openPaper("pictures", HARIN)];
  const chosen = page.waitForEvent("filechooser");
  await page.click("#shot-pictures-1-2");
  const chooser = await chosen;
  await other.locator('[data-id="pictures-0"] .doc-x').first().click();
  await expect.poll(() => page.locator(".doc section").count()).toBe(1);
  await chooser.setFiles(picture());
  await expect
    .poll(async () => (await stored("pictures"))?.blocks.map(({ id, shots }) => [id, shots.map(Boolean)]))
    .toEqual([["pictures-1", [false, false, true, false]]]);

  const broken = page.waitForEvent("filechooser");
  await page.click("#shot-pictures-1-0");
  await (await broken).setFiles({ name: "글.png", mimeType: "image/png", buffer: Buffer.from("글") });
  await told(page, "이미지를 읽지 못했어요");

  // Now it holds a picture of one's own.
  await page.click('.panel [data-id="street"]');
  await press(page, "취소");
  expect(await page.locator(".doc section").count()).toBe(1);
});

test("the saved page is light, whole on a phone without a network, and takes no letter", async () => {
  await give("saved", { brand: "다솜/하우스", lead: "", blocks: pieces("saved", 3) });
  const page = await openPaper("saved");
  await page.evaluate(() => document.documentElement.setAttribute("data-theme", "dark"));
  const [file] = await Promise.all([page.waitForEvent("download"), press(page, "HTML 저장")]);
  expect(file.suggestedFilename()).toMatch(/^제안서_다솜.하우스_\d{8}\.html$/);
  const saved = await readFile(await file.path(), "utf8");
  const seen = await onPhone(page.context().browser(), saved, () => ({
    width: document.documentElement.scrollWidth,
    ground: getComputedStyle(document.querySelector(".doc") as Element).backgroundColor,
    tools: document.querySelectorAll("button, input, [contenteditable], [role=textbox]").length,
    hint: document.querySelector(".doc-ph")?.textContent,
  }));
  expect(seen).toEqual({
    width: 390,
    ground: "rgb(255, 255, 255)",
    tools: 0,
    hint: "캠페인 방향을 적어주세요",
  });
  expect(saved).not.toContain("수신처를 지정해 주세요");
});

const win = async (page: Page) => {
  await press(page, "상태");
  await press(page, "수주");
};

test("a won proposal becomes work once, also from two windows", async () => {
  await give("won", { owner: null, blocks: pieces("won", 3) });
  const [page, other] = [await openPaper("won"), await openPaper("won", HARIN)];
  // Both have the question before them when the first one answers.
  await win(page);
  await button(page, "프로젝트 만들기").waitFor();
  await office.control.requestAs(SEOYEON, "PATCH", "/records/proposals/won", { status: "review" });
  await expect.poll(() => other.innerText(".docbar .tag")).toBe("검토 중");
  await win(other);
  await button(other, "프로젝트 만들기").waitFor();
  // The browser sends it again by itself.
  await office.control.disturb({ path: "/records/proposals/won", method: "PATCH", cut: "after" });
  await press(page, "프로젝트 만들기");
  await told(page, "3개 프로젝트와 15개 업무를 만들었어요");
  await press(other, "프로젝트 만들기");
  await told(other, "이미 이 제안서로 프로젝트를 만들었어요");
  const made = (await office.records("projects")).filter(({ fromProp }) => fromProp === "won");
  expect(made.map(({ assignee, pm }) => [assignee, pm])).toEqual(Array(3).fill([DOYUN, DOYUN]));
  const ids = made.map(({ id }) => id as string | null);
  expect((await office.records("tasks")).filter(({ proj }) => ids.includes(proj))).toHaveLength(15);
});

test("two who begin the work of a won proposal at the same moment make it once", async () => {
  await give("moment", { blocks: pieces("moment", 1) });
  const pages = [await openPaper("moment"), await openPaper("moment", HARIN)] as const;
  for (const page of pages) {
    await win(page);
    await button(page, "프로젝트 만들기").waitFor();
    await office.control.requestAs(SEOYEON, "PATCH", "/records/proposals/moment", { status: "review" });
    await expect.poll(() => page.innerText(".docbar .tag")).toBe("검토 중");
  }
  // Both have read that there are none yet by the time the first projects are there.
  await office.control.disturb({ path: "/records/projects", method: "POST", times: 2, delay: 1000 });
  // The server is busy, and whoever comes second waits for what it says.
  await office.control.disturb({ path: "/records/projects", method: "GET", times: 3, status: 503 });
  await Promise.all(pages.map((page) => press(page, "프로젝트 만들기")));
  const news = () => Promise.all(pages.map((page) => page.textContent("#toast")));
  await expect
    .poll(async () => (await news()).sort())
    .toEqual(["1개 프로젝트와 5개 업무를 만들었어요", "이미 이 제안서로 프로젝트를 만들었어요"]);
  await office.control.calm();
  const made = (await office.records("projects")).filter(({ fromProp }) => fromProp === "moment");
  expect(made).toHaveLength(1);
  expect((await office.records("tasks")).filter(({ proj }) => proj === made[0]?.id)).toHaveLength(5);
});

test("nothing follows from projects that the server refuses, and the next win offers them again", async () => {
  await give("refused", { blocks: pieces("refused", 1) });
  const page = await openPaper("refused", HARIN);
  const notices = async () => (await office.control.requestAs(SEOYEON, "GET", "/records/notes")).body.items;
  const before = (await notices()).length;
  const body = errorEnvelope(ERROR_CODES.FORBIDDEN, "");
  await office.control.disturb({ path: "/records/projects", method: "POST", status: 403, body, times: 1 });
  await win(page);
  await press(page, "프로젝트 만들기");
  await told(page, "서버가 받지 않아 만들지 못했어요");
  expect((await office.records("projects")).filter(({ fromProp }) => fromProp === "refused")).toEqual([]);
  expect([await notices(), (await stored("refused"))?.spawned]).toEqual([
    expect.objectContaining({ length: before }),
    false,
  ]);
  await press(page, "상태");
  await press(page, "발송");
  await told(page, "발송(으)로 바꿨어요");
  await win(page);
  await press(page, "프로젝트 만들기");
  await told(page, "1개 프로젝트와 5개 업무를 만들었어요");
});

test("of ten chosen proposals nine go, and come back with all their pictures", async () => {
  const shots = Array.from({ length: 8 }, (_, at) => `data:image/jpeg;base64,${"A".repeat(200_000)}${at}AAA`);
  await office.control.seed("proposals", [
    ...Array.from({ length: 9 }, (_, at) =>
      newProposal({
        id: `mine-${at}`,
        brand: `지움${at}`,
        owner: DOYUN,
        at: "2030-01-01",
        blocks: [{ ...ppBlock("pklook"), shots: at ? [null] : shots }],
      }),
    ),
    newProposal({ id: "theirs", brand: "남의 것", owner: HARIN, at: "2030-01-01" }),
  ]);
  const page = await openPapers();
  for (const id of [...Array.from({ length: 9 }, (_, at) => `mine-${at}`), "theirs"])
    await page.click(`[data-id="${id}"] .ck-i`);
  await press(page, "선택 삭제");
  const question = await page.innerText(".ask-b");
  for (const text of ["제안서 9건을 지울까요?", "외 1건", "못 지우는 것 1건", "30일간 보관"])
    expect(question).toContain(text);
  expect(question.match(/^· /gm)).toHaveLength(8);
  await press(page, "지우기");
  await told(page, "제안서 9건을 지웠어요 · 1건은 못 지웠어요");
  expect(await stored("mine-0")).toBeUndefined();

  const restored = await page.evaluate(() => {
    const { __trashList, __trashRestore } = globalThis as unknown as Outside;
    return __trashRestore(__trashList()[0]?.id ?? "");
  });
  expect(restored).toMatchObject({ ok: true });
  expect((await stored("mine-0"))?.blocks[0]?.shots).toEqual(shots);
});

test("of three deletes the server refuses one, and the advertisers of the others have it in their log", async () => {
  const brands = ["first", "kept", "last"];
  await office.control.seed(
    "crm",
    brands.map((id) => ({ id, brand: id, owner: DOYUN })),
  );
  for (const crm of brands) await give(`of-${crm}`, { crm, at: "2031-01-01" });
  const page = await openPapers();
  const next = async () => (await page.locator('[data-id="of-kept"]').boundingBox())?.y;
  const before = await next();
  for (const crm of brands) {
    await page.click(`[data-id="of-${crm}"] .ck-i`);
    // What can be done with them comes above the list, and must not push the next row from under the pointer.
    expect(await next()).toBe(before);
  }
  const body = errorEnvelope(ERROR_CODES.FORBIDDEN, "");
  await office.control.disturb({ path: "/records/proposals/of-kept", method: "DELETE", status: 403, body });
  await press(page, "선택 삭제");
  await press(page, "지우기");
  await told(page, "제안서 3건 중 2건을 지웠어요 · 1건은 서버가 받지 않았어요");
  const logged = async () =>
    (await office.records("acts")).filter(({ title }) => title === "제안서 삭제").map(({ crm }) => crm);
  await expect.poll(async () => (await logged()).sort()).toEqual(["first", "last"]);
});

test("who may not read advertisers sees whom a proposal is for, and saves it with that name", async () => {
  await office.control.seed("crm", [{ id: "gaon", brand: "가온상점", contact: "이가온", owner: DOYUN }]);
  await give("linked", { brand: "가온상점", crm: "gaon" });
  const page = await openPaper("linked", SUMIN);
  const side = page.locator(".part", { hasText: "광고주를 연결하려면" });
  expect(await side.innerText()).toContain("가온상점");
  const [saved] = await Promise.all([
    page.waitForEvent("download"),
    page.locator(".docbar").getByRole("button", { name: "HTML 저장" }).click(),
  ]);
  expect(await readFile(await saved.path(), "utf8")).toContain("가온상점 귀중");
});

test("words stay in their piece while a colleague takes another off, and a refused delete brings the paper back", async () => {
  await give("shared", { blocks: pieces("shared", 2) });
  const [page, other] = [await openPaper("shared"), await openPaper("shared", HARIN)];
  const title = place(page, "blocks.shared-1.title");
  await title.click();
  await page.keyboard.press("End");
  await page.keyboard.type("가을 ");
  await other.locator('[data-id="shared-0"] .doc-x').first().click();
  await expect.poll(() => page.locator(".doc section").count()).toBe(1);
  await page.keyboard.type("편");
  await page.keyboard.press("Enter");
  await expect
    .poll(async () => (await stored("shared"))?.blocks.map((block) => block.title))
    .toEqual(["길거리 인터뷰 콘텐츠가을 편"]);

  const body = errorEnvelope(ERROR_CODES.FORBIDDEN, "");
  await office.control.disturb({ path: "/records/proposals/shared", method: "DELETE", status: 403, body });
  for (const [said, sections] of [
    ["서버가 받지 않아 지우지 못했어요", 1],
    ["제안서를 삭제했어요", 0],
  ] as const) {
    await page.locator(".docbar").getByRole("button", { name: "삭제" }).click();
    await answer(page, "삭제");
    await told(page, said);
    await expect.poll(() => page.locator(".doc section").count()).toBe(sections);
  }
});

test("a raised price is that of whatever is offered from then on, and of nothing that was offered before", async () => {
  const items = ["포켓룩 메인 콘텐츠", "모렌토 코리아 협업"];
  const rate = (item: string, at: number) => newRecord("rates", { id: `rate-${at}`, item, price: 4_500_000 });
  await office.control.seed("rates", items.map(rate));
  await office.control.seed(
    "crm",
    ["before", "since"].map((id) => ({
      id,
      brand: `가온 ${id}`,
      email: `${id}@gaon.example`,
      kind: "client" as const,
    })),
  );
  const blocks = [ppBlock("pklook"), ppBlock("morent")].map((block) => ({ ...block, price: 4_500_000 }));
  await office.control.seed("proposals", [
    newProposal({ id: "before", crm: "before", brand: "가온 before", blocks }),
  ]);
  // Both pages know the old price.
  const pages = [
    (await office.open(HARIN, { at: "prop" })).page,
    (await office.open(HARIN, { at: "prop" })).page,
  ] as const;
  for (const at of items.keys())
    await office.control.requestAs(HARIN, "PATCH", `/records/rates/rate-${at}`, { price: 6_500_000 });

  await pages[0].click('.trow[data-id="before"] button');
  await expect.poll(() => pages[0].innerText('.panel [data-id="pklook"]')).toContain("650만");
  await pages[1].click("#dm-prop");
  await pages[1].getByRole("combobox", { name: "광고주" }).click();
  await pages[1].locator(".ask-b input").fill("since");
  await pages[1].keyboard.press("Enter");
  await press(pages[1], "만들기");
  await pages[1].click('[data-id="morent"]');
  for (const [page, id, sum, agreed] of [
    [pages[0], "before", "8,910,000원", 8_100_000],
    [pages[1], "since", "12,870,000원", 11_700_000],
  ] as const) {
    await expect.poll(() => total(page)).toContain(sum);
    await page.getByRole("button", { name: "메일에 담기" }).click();
    await page.fill("#m-sub", "제안서");
    await page.fill("#m-body", "{{programs}}");
    await page.click("#m-send-all");
    await press(page, "보내기");
    const letter = async () =>
      (await office.control.outbox()).mail.find(({ to }) => to === `${id}@gaon.example`)?.text;
    await expect.poll(letter).toContain(`총 제안 금액 : ${sum}`);
    await page.click('[data-route="crm"]');
    await page.getByText(`가온 ${id}`).first().click();
    await press(page, "계약서");
    await page.waitForSelector("#ct-doc");
    await expect
      .poll(async () => (await office.records("contracts")).find(({ crm }) => crm === id)?.amount)
      .toBe(agreed);
  }
});
