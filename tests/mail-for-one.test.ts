import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { SentMail } from "../company-server/sending/mail";
import { errorEnvelope } from "../contracts";
import { answer, told } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { DOYUN, doyun, HARIN, harin } from "./small-company";

const OFFER = "{{brand}}님께 제안드립니다\n\n{{programs}}\n\n{{links}}";
const SIGNS = "한서준";

let office: Workplace;
let page: Page;
let seen = 0;
beforeAll(async () => {
  office = await startWorkplace([harin, doyun]);
  const { control } = office;
  await control.requestAs(HARIN, "PUT", "/metadata/branding", { value: { ceoName: SIGNS } });
  await control.seed("templates", [
    { id: "t-cold", name: "첫 제안", subject: "{{brand}} 제안", body: OFFER, att: ["proposal"] },
  ]);
  const brand = (id: string, name: string, more = {}) => ({
    id,
    brand: name,
    email: `${id}@brand.example`,
    ...more,
  });
  await control.seed("crm", [
    brand("hangang", "한강상사", { stage: "nego" }),
    brand("idn", "이든안"),
    brand("haru", "하루공방"),
    brand("mirae", "미래상점", { email: "" }),
  ]);
  await control.seed("rates", [{ id: "pocket", group: "채널 광고", item: "팝업 촬영", price: 1_000_000 }]);
  const proposal = (id: string, more: object) => ({
    id,
    owner: HARIN,
    status: "draft",
    blocks: [{ id, title: "강변 기획", price: 7_770_000, rows: [], links: [] }],
    ...more,
  });
  await control.seed("proposals", [
    proposal("linked", { crm: "hangang", brand: "한강상사" }),
    proposal("named", { crm: null, brand: "(주)한강 상사" }),
    proposal("nameless", { crm: null, brand: "OOO" }),
  ] as never);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

async function sitDown(who = HARIN): Promise<void> {
  ({ page } = await office.open(who, { storage: { kvos_mail_tab: "bulk" }, at: "mail" }));
  seen = (await office.control.outbox()).mail.length;
}
async function take(...addresses: string[]): Promise<void> {
  await page.fill("#m-add", addresses.join(" "));
  await page.click("#m-add-go");
}
async function hand(proposal: string): Promise<void> {
  await page.click('[data-route="prop"]');
  await page.click(`[data-id="${proposal}"] button`);
  await page.click('#view [data-a="mail"]');
  await page.locator("#m-send-all").waitFor();
}
async function pick(...names: string[]): Promise<void> {
  await page.click('[data-route="crm"]');
  await page.click("#crm-mail");
  for (const name of names) await page.locator(".ask.on").getByText(name).click();
  await page.getByRole("button", { name: "메일로 이동" }).click();
}
async function attach(name: string): Promise<void> {
  const chooser = page.waitForEvent("filechooser");
  await page.click("#m-file");
  await (await chooser).setFiles({ name, mimeType: "text/plain", buffer: Buffer.from(name) });
}

const offerIn = (text: string): string => {
  const offer = ["강변 기획", "팝업 촬영"].find((name) => text.includes(name)) ?? "no offer";
  return /777만|7,770,000|100만/.test(text) ? `${offer} with its price` : offer;
};

/** What one customer has before them: the offer in the letter and in its design, the paper behind its link, files. */
async function received({ text, html, attachments }: SentMail): Promise<string> {
  const link = /\/(proposal-\S+)/.exec(text)?.[1];
  const paper = link && (await (await fetch(`${office.url}/assets/${link}`)).text());
  return [
    offerIn(text),
    html && `design: ${offerIn(html)}`,
    paper && `paper: ${offerIn(paper)}`,
    ...attachments.map(({ filename }) => filename),
  ]
    .filter(Boolean)
    .join(", ");
}

/** Sends what stands there. Gives what the question said, and what has reached whom. */
async function send() {
  await page.click("#m-send-all");
  const question = page.getByRole("alertdialog");
  const asked = await question.innerText();
  await question.getByRole("button", { name: "보내기" }).click();
  await told(page, "보냈어요");
  const mails = (await office.control.outbox()).mail.slice(seen);
  seen += mails.length;
  const got: Record<string, string> = {};
  for (const mail of mails) got[mail.to.split("@")[0] ?? ""] = await received(mail);
  return { asked, got, mails };
}

const OWN = "강변 기획, design: 강변 기획, paper: 강변 기획";
const OWN_PRICED = "강변 기획 with its price, design: 강변 기획 with its price, paper: 강변 기획";
const PICKED = "팝업 촬영, design: 팝업 촬영, paper: 팝업 촬영";

test.each([
  ["linked", "한강상사 메일에만 들어가요 (이든안 외 1곳은 제외)", { idn: PICKED, typed: PICKED }],
  ["named", "한강상사 외 1곳 메일에만 들어가요 (이든안은 제외)", { idn: PICKED, typed: OWN }],
  ["nameless", "", { idn: OWN, typed: OWN }],
])(
  "a %s proposal reaches those it is meant for, and the others get what is picked",
  async (id, left, others) => {
    await sitDown();
    await page.click('[data-id="pocket"] button');
    await hand(id);
    await take("hangang@brand.example", "idn@brand.example", "typed@shop.example");
    const caption = page.locator(".tip", { hasText: "끌어온 제안서를 사용 중" });
    expect(await caption.innerText()).toContain(left ? "메일은 고른 상품으로" : "모두 이 제안서로");
    const { asked, got } = await send();
    expect(asked).toContain(left);
    expect(asked.includes("제외")).toBe(!!left);
    expect(got).toEqual({ hangang: OWN_PRICED, ...others });
  },
);

test("who is picked is all who get the mail, and what was written for others goes along only when asked to", async () => {
  await sitDown();
  await take("idn@brand.example");
  await pick("한강상사", "하루공방");
  await expect.poll(() => page.locator(".m-to button").allInnerTexts()).toEqual(["한강상사", "하루공방"]);
  await page.fill("#m-body", "두 분께만 드리는 말씀");
  // As a Mac names it: a customer's computer would show each letter by itself.
  await attach("견적.txt".normalize("NFD"));
  await pick("이든안", "하루공방");
  const question = page.locator(".ask.on");
  await question.getByText("한강상사는 받는 곳에서 빠져요").waitFor();
  await question.getByRole("button", { name: "쓰던 메일 그대로" }).click();
  const { asked, got, mails } = await send();
  expect(asked).toContain("직접 첨부한 파일도 함께 가요 (견적.txt)");
  expect(asked).toContain("디자인 없이 글만 나가요");
  expect(got).toEqual({ idn: "no offer, 견적.txt", haru: "no offer, 견적.txt" });
  expect(mails.map(({ text }) => text)).toEqual(["두 분께만 드리는 말씀", "두 분께만 드리는 말씀"]);
});

test("a letter keeps its design while its template is mended and words are added, and loses it with its own text", async () => {
  await sitDown();
  await take("idn@brand.example");
  await page.click("#m-tpl-edit");
  await page.fill("#modal-in [name=body]", "새로 고친 글");
  await page.getByRole("dialog").getByRole("button", { name: "저장" }).click();
  await told(page, "저장했어요");
  const field = page.locator("#m-body");
  expect(await field.inputValue()).toBe(OFFER);
  await field.press("Control+Home");
  await page.keyboard.insertText("{{brand}}님, <어제> 반가웠습니다.\n\n");
  await field.press("Control+End");
  await page.keyboard.insertText("\n\n곧 뵙겠습니다.");
  const added = await send();
  expect(added.asked).not.toContain("디자인 없이");
  const [html = ""] = added.mails.map((mail) => mail.html);
  const words = [
    `코바리 ${SIGNS}입니다.`,
    "이든안님, &lt;어제&gt; 반가웠습니다.",
    "곧 뵙겠습니다.",
    "1. 코바리 소개",
  ];
  const places = words.map((one) => html.indexOf(one));
  expect(places).toEqual(places.filter((place) => place > 0).toSorted((a, b) => a - b));

  await take("idn@brand.example");
  await page.click('[data-id="t-cold"]');
  await page.click('[data-id="pocket"] button');
  await office.control.answerAi([{ text: JSON.stringify({ subject: "제안", body: "다듬은 글" }) }]);
  await page.click("#m-polish");
  await page.click("#m-polish-take");
  const polished = await send();
  expect(polished.asked).toContain("디자인 없이 글만 나가요");
  expect(polished.mails).toMatchObject([{ text: expect.stringMatching(/^다듬은 글/), html: "" }]);
  expect(polished.got).toEqual({ idn: "no offer, paper: 팝업 촬영" });
});

test("what was begun for nobody yet goes to who is picked then, and a file waits with whom the server refused", async () => {
  await sitDown();
  await page.fill("#m-sub", "견적");
  await page.fill("#m-body", "먼저 써 둔 글");
  await attach("견적.txt");
  await pick("이든안", "하루공방");
  await answer(page, /^쓰던 메일 그대로/);
  await office.control.disturb({
    path: "/mail/send",
    status: 400,
    body: errorEnvelope("backend/invalid-argument", "받을 수 없는 주소입니다."),
  });
  await page.click("#m-send-all");
  await page.getByRole("alertdialog").getByRole("button", { name: "보내기" }).click();
  await told(page, "1명 보냄 · 1명 실패");
  expect(await page.locator(".m-to button").count()).toBe(1);
  const { asked, got, mails } = await send();
  expect(asked).toContain("직접 첨부한 파일도 함께 가요 (견적.txt)");
  expect(got).toEqual({ idn: "no offer, 견적.txt", haru: "no offer, 견적.txt" });
  expect(mails.map(({ text }) => text)).toEqual(["먼저 써 둔 글", "먼저 써 둔 글"]);
});

test("a file goes with one mail alone, though somebody without an address was on its list, and a plain word without papers", async () => {
  await sitDown();
  await page.click('[data-id="t-cold"]');
  await page.click('[data-id="pocket"] button');
  await pick("이든안", "미래상점");
  await attach("이든안 견적.txt");
  const first = await send();
  expect(first.asked).toContain("미래상점은 빼고 보내요");
  expect(first.got.idn).toMatch(/paper: 팝업 촬영, 이든안 견적\.txt$/);

  expect(await page.locator(".m-to button").count()).toBe(0);
  await take("haru@brand.example");
  await page.click("#m-free");
  await page.fill("#m-sub", "내일");
  await page.fill("#m-body", "내일 3시에 뵙겠습니다.");
  const { mails } = await send();
  expect(mails).toMatchObject([{ text: "내일 3시에 뵙겠습니다.", html: "", attachments: [] }]);
});

test("a typed address that a colleague has just registered is that advertiser's", async () => {
  await sitDown();
  await office.control.seed("crm", [{ id: "bom", brand: "새봄상회", email: "bom@brand.example" }]);
  await take("bom@brand.example");
  const { mails } = await send();
  expect(mails).toMatchObject([{ subject: "새봄상회 제안" }]);
});

test("who may not publish learns which paper stays behind", async () => {
  await sitDown(DOYUN);
  await page.click('[data-id="t-cold"]');
  await page.click('[data-id="pocket"] button');
  await take("idn@brand.example");
  const { asked, got } = await send();
  expect(asked).toContain("올릴 권한이 없어 제안서 · 견적서는 빠지고 나가요");
  expect(got.idn).not.toContain("paper");
});
