import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { errorEnvelope } from "../contracts";
import { answer, press, scrollTo, told } from "./hand";
import { startWorkplace, type Workplace } from "./page";

const PM = "100001";
const MEMBER = "100002";
const SEND = "/mail/send";
const BATCHES = "/mail/batches";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([
    { id: PM, name: "윤가람", perm: "pm", workEmail: "garam@kovarin.example" },
    { id: MEMBER, name: "서도윤", perm: "member", workEmail: "doyun@kovarin.example" },
  ]);
  const { control } = office;
  await control.seed("templates", [
    {
      id: "t-cold",
      name: "첫 제안",
      subject: "{{brand}} 제안",
      body: "{{brand}}님께\n\n{{programs}}\n\n{{links}}",
      att: ["proposal", "lineup"],
    },
  ]);
  const brand = (id: string, name: string) => ({ id, brand: name, email: `hello@${id}.example` });
  await control.seed("crm", [
    brand("ruan", "루안"),
    brand("idn", "이든안"),
    brand("raon-food", "라온"),
    brand("raon-skin", "라온"),
    brand("haru", "하루공방"),
  ]);
  await control.seed("rates", [
    { id: "pocket", group: "채널 광고", item: "포켓룩", price: 5_000_000, ord: 1 },
    { id: "street", group: "채널 광고", item: "길거리 인터뷰", price: 3_000_000, ord: 2 },
  ]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

async function sitDown(who = PM, storage: Record<string, string> = {}): Promise<Page> {
  const { page } = await office.open(who, { storage: { kvos_mail_tab: "bulk", ...storage }, at: "mail" });
  return page;
}
async function take(page: Page, ...addresses: string[]): Promise<void> {
  await page.fill("#m-add", addresses.join(" "));
  await page.click("#m-add-go");
}
async function paste(page: Page, list: string): Promise<void> {
  await page.click("#m-paste");
  await page.fill("[name=list]", list);
  await press(page, "명단에 담기");
}
async function send(page: Page, answer = "보내기"): Promise<void> {
  await page.click("#m-send-all");
  await press(page, answer);
}
const sentTo = async (address: string) =>
  (await office.control.outbox()).mail.filter(({ to }) => to === address);
const label = (page: Page) => page.textContent("#m-send-all");

/** As if the person had written to so many already: what they may send in a day is used up, and nothing leaves. */
async function useUp(count: number): Promise<void> {
  for (let left = count; left > 0; left -= 200) {
    const items = Array.from({ length: Math.min(200, left) }, () => ({
      to: "a@b.example",
      subject: "",
      text: "",
    }));
    const { body } = await office.control.requestAs(PM, "POST", BATCHES, {
      name: "",
      cc: "",
      ad: true,
      items,
    });
    await office.control.requestAs(PM, "POST", `${BATCHES}/${body.batchId}/cancel`);
  }
}

test("what the server takes of a long list is written down, and the rest follows the next day", async () => {
  await useUp(1100);
  const page = await sitDown();
  const lines = Array.from({ length: 450 }, (_, at) => `브랜드 ${at}\tmany${at}@long.example`);
  await paste(page, ["주소가 없는 줄", ...lines].join("\n"));
  await told(page, "450곳을 명단에 담았어요");
  await send(page, "접수하기");
  await told(page, "400명은 접수했고 50명은 접수하지 못했어요 · 하루에 보낼 수 있는");
  expect(await label(page)).toBe("50건 발송");
  await expect.poll(() => page.textContent("#m-hist .sec-n")).toBe("400");
  await office.control.pass(20);
  await page.click('[data-route="tasks"]');
  await page.click('[data-route="mail"]');
  // A full minute more may have gone by on the clock.
  await page.getByText(/10[05]\/400명 보냄 · 약 (60|59)분 남음/).waitFor();

  await office.control.pass(24 * 60);
  await send(page, "접수하기");
  await told(page, "50명 접수 완료");
  expect(await label(page)).toBe("0건 발송");
  await office.control.pass(24 * 60);
  const { mail } = await office.control.outbox();
  const people = mail.flatMap(({ to }) => (to.endsWith("@long.example") ? to : []));
  expect([people.length, new Set(people).size]).toEqual([450, 450]);
});

test("two advertisers of one name get their own proposal, under a link that shows the newer one later", async () => {
  const page = await sitDown();
  const linksOf = async (address: string) =>
    (await sentTo(address)).map(({ text }) => /https:\S+\/(proposal-\S+)/.exec(text)?.[1] ?? "");
  const shown = async (key: string) => (await fetch(`${office.url}/assets/${key}`)).text();
  const both = ["hello@raon-food.example", "hello@raon-skin.example"];
  await page.click('[data-id="proposal"] [data-a="material"]');
  await page.click('[data-id="pocket"] button');
  await take(page, ...both);
  const body = errorEnvelope("backend/unavailable", "잠시 쉬는 중입니다.");
  await office.control.disturb({ path: "/public-assets", status: 503, body, times: 9 });
  await send(page);
  await page.getByText("이대로 보내면 본문에 제안서 링크가 빠진 채로 나갑니다.").waitFor();
  await answer(page, "취소");
  await office.control.calm();
  await expect.poll(() => label(page)).toBe("2건 발송");
  expect(await sentTo(both[0] ?? "")).toEqual([]);
  await send(page);
  await told(page, "라온 외 1곳 · 2명에게 보냈어요");
  const [[food = ""], [skin = ""]] = (await Promise.all(both.map(linksOf))) as [string[], string[]];
  expect([!!food, food === skin]).toEqual([true, false]);
  expect(await shown(food)).toContain("포켓룩");

  await page.click('[data-id="pocket"] button');
  await page.click('[data-id="street"] button');
  await take(page, ...both);
  await send(page);
  await expect.poll(async () => (await linksOf(both[1] ?? "")).length).toBe(2);
  expect(await Promise.all(both.map(linksOf))).toEqual([
    [food, food],
    [skin, skin],
  ]);
  expect(await shown(skin)).toContain("길거리 인터뷰");
  expect(await shown(skin)).not.toContain("포켓룩");
});

test("a proposal handed over reaches its own advertiser alone, and counts as sent only then", async () => {
  await office.control.seed("proposals", [
    {
      id: "for-ruan",
      crm: "ruan",
      brand: "루안",
      owner: PM,
      status: "draft",
      blocks: [
        {
          id: "b",
          title: "루안만의 기획",
          price: 7_770_000,
          rows: [],
          links: [],
          shots: [],
          note: "",
          priceNote: "",
          optional: false,
          preset: null,
        },
      ],
    },
  ] as never);
  const page = await sitDown(PM, { kvos_mail_tab: "chat" });
  await page.click('[data-route="prop"]');
  await page.click('[data-id="for-ruan"] button');
  await page.click('#view [data-a="mail"]');
  await page.getByText("✓ 끌어온 제안서를 사용 중 — 본문·첨부 모두").waitFor();
  await page.locator(".m-to").getByText("루안").waitFor();
  await take(page, "hello@idn.example");
  const status = async () => (await office.records("proposals")).find(({ id }) => id === "for-ruan")?.status;
  expect(await status()).toBe("draft");
  await page.click("#m-send-all");
  await page.getByText("끌어온 제안서는 루안 메일에만 들어가요").waitFor();
  await press(page, "보내기");
  await told(page, "루안 외 1곳 · 2명에게 보냈어요");
  const [own] = await sentTo("hello@ruan.example");
  const [other] = await sentTo("hello@idn.example");
  expect(own?.text).toContain("루안만의 기획");
  expect(own?.text).toContain("/proposal-");
  expect(JSON.stringify([other?.subject, other?.text, other?.html])).not.toMatch(/루안|777|\/proposal-/);
  await expect.poll(status).toBe("sent");

  // In a mail to many nobody gets a paper of their own.
  await page.click('[data-route="prop"]');
  await page.click('#view [data-a="mail"]');
  await take(page, ...Array.from({ length: 9 }, (_, at) => `many${at}@list.example`));
  await page.getByText("루안 메일은 본문이 이 제안서로").waitFor();
});

test("advertisers chosen for a mail get it, and an address typed for an earlier one only when asked to", async () => {
  const page = await sitDown();
  await take(page, "typed@shop.example");
  await page.click('[data-route="crm"]');
  await page.click("#crm-mail");
  for (const name of ["루안", "하루공방"]) await page.locator(".ask.on").getByText(name).click();
  await page.getByRole("button", { name: "메일로 이동" }).click();
  await page.getByText("typed@shop.example는 받는 곳에서 빠져요").waitFor();
  await page.getByRole("button", { name: "새로 쓰기" }).click();
  await expect.poll(() => label(page)).toBe("2건 발송");
  expect(await page.locator(".m-to").innerText()).not.toContain("typed@shop.example");
});

test("beside a typed address, too, people read what colleagues have changed before the mail leaves", async () => {
  const moved = { id: "moved", brand: "가온뜰", email: "old@gaon.example" };
  await office.control.seed("crm", [moved]);
  const page = await sitDown();
  await take(page, "old@gaon.example", "new@stranger.example");
  await office.control.seed("crm", [{ ...moved, email: "new@gaon.example" }]);
  await page.fill("#m-sub", "안내");
  await page.fill("#m-body", "안녕하세요");
  await page.click("#m-send-all");
  await page.getByRole("alertdialog").getByText("가온뜰 새 연락처로").waitFor();
  await answer(page, "취소");
});

test("an address that was typed and not added gets the mail, and half a one is said at its field", async () => {
  const page = await sitDown();
  await take(page, "first@shop.example");
  await page.fill("#m-add", "second@shop.example third@shop");
  await page.click("#m-send-all");
  await page.getByText("「third@shop」").waitFor();
  expect(await page.inputValue("#m-add")).toBe("third@shop");
  await page.fill("#m-add", "third@shop.example");
  await page.click("#m-send-all");
  await page.getByText("3명에게").waitFor();
  await press(page, "보내기");
  for (const name of ["first", "second", "third"])
    await expect.poll(() => sentTo(`${name}@shop.example`)).toHaveLength(1);
});

test("who was refused stays in the form with the text, and alone gets the next press", async () => {
  const page = await sitDown(MEMBER);
  await page.click('[data-id="t-cold"]');
  await page.fill("#m-body", "{{brand}}님, 안녕하세요");
  const people = ["ruan", "idn", "haru"].map((id) => `hello@${id}.example`);
  await take(page, ...people, "new@shop.example", "last@shop.example");
  const body = errorEnvelope("backend/invalid-argument", "받을 수 없는 주소입니다.");
  await office.control.disturb({ path: SEND, status: 400, body });
  await office.control.disturb({ path: SEND, times: 3 });
  await office.control.disturb({ path: SEND, status: 400, body });
  const before = (await office.control.outbox()).mail.length;
  await send(page);
  await told(page, "이든안 외 2곳 · 3명 보냄 · 2명 실패");
  expect(await page.locator(".m-to button").allTextContents()).toEqual([
    expect.stringContaining("루안"),
    expect.stringContaining("last@shop.example"),
  ]);
  expect(await page.inputValue("#m-body")).toBe("{{brand}}님, 안녕하세요");
  await send(page);
  await told(page, "루안 외 1곳 · 2명에게 보냈어요");
  const sent = (await office.control.outbox()).mail.slice(before);
  // A member may not publish: no mail speaks of a document that nobody could open.
  expect(sent.filter(({ text }) => /proposal-|lineup-/.test(text))).toEqual([]);
  expect(sent.map(({ to }) => to)).toEqual([
    people[1],
    people[2],
    "new@shop.example",
    people[0],
    "last@shop.example",
  ]);
  expect(await page.inputValue("#m-sub")).toBe("{{brand}} 제안");
});

test("both faces show the same mail, and a restart the same face", async () => {
  const page = await sitDown();
  // In a small window, the list stands above the mail and not over it.
  await page.setViewportSize({ width: 880, height: 700 });
  const words = page.locator("#m-body");
  await scrollTo(words);
  const isInSight = (field: Element) => {
    const { left, top } = field.getBoundingClientRect();
    return document.elementFromPoint(left + 20, top + 20) === field;
  };
  expect(await words.evaluate(isInSight)).toBe(true);
  await page.setViewportSize({ width: 1440, height: 920 });
  await take(page, "hello@haru.example", "typed@shop.example");
  await page.click('[data-id="street"] button');
  await page.fill("#m-sub", "반쯤 쓴 제목");
  await page.fill("#m-body", "반쯤 쓴 글 {{programs}}");
  await page.click("#m-simple");
  await page.click("#m-next-2");
  expect([await page.inputValue("#m-sub"), await page.inputValue("#m-body")]).toEqual([
    "반쯤 쓴 제목",
    "반쯤 쓴 글 {{programs}}",
  ]);
  await page.click("#m-next-3");
  await page.getByText("2곳 — 하루공방 외 1곳").waitFor();
  await page.click("#m-preview");
  await page.locator(".m-read", { hasText: "길거리 인터뷰" }).waitFor();
  const preview = await page.innerText(".m-read");
  await press(page, "닫기");
  await page.click("#m-whole");
  expect(await page.inputValue("#m-body")).toBe("반쯤 쓴 글 {{programs}}");
  expect(await page.getAttribute('[data-id="street"] button', "aria-pressed")).toBe("true");
  await page.click("#m-simple");
  await send(page);
  await told(page, "하루공방 외 1곳 · 2명에게 보냈어요");
  const [mail] = (await sentTo("hello@haru.example")).slice(-1);
  expect(mail?.text.trim()).toBe(preview.trim());
  await page.reload();
  await page.click('[data-route="mail"]');
  await page.locator("#m-step-1").waitFor();
});

test("a list on its way is not sent again, and the assistant out of reach changes nothing", async () => {
  const page = await sitDown();
  await page.fill("#m-body", "한 번만 갑니다");
  await page.click("#m-polish");
  await page.getByText("AI 응답에 실패했어요.").waitFor();
  expect(await page.inputValue("#m-body")).toBe("한 번만 갑니다");
  await take(page, ...Array.from({ length: 12 }, (_, at) => `once${at}@shop.example`));
  await office.control.disturb({ path: BATCHES, method: "POST", delay: 4000 });
  await send(page, "접수하기");
  await page.locator("#busy").waitFor();
  await page.keyboard.press("Escape");
  await page.locator("#busy").waitFor({ state: "hidden" });
  await office.control.seed("crm", [{ id: "just-now", brand: "방금 온 광고주" }]);
  await expect.poll(() => page.isDisabled("#m-send-all")).toBe(true);
  await told(page, "12명 접수 완료");
  await office.control.pass(60);
  const mails = (await office.control.outbox()).mail.filter(({ text }) => text.includes("한 번만 갑니다"));
  expect([mails.length, new Set(mails.map(({ to }) => to)).size]).toEqual([12, 12]);

  // The answer is lost, and the server refuses to hear of the same list again while it is at it.
  await take(page, ...Array.from({ length: 12 }, (_, at) => `slow${at}@shop.example`));
  await office.control.disturb({ path: BATCHES, method: "POST", cut: "after" });
  const body = errorEnvelope("backend/conflict", "같은 요청을 처리하고 있습니다.");
  await office.control.disturb({ path: BATCHES, method: "POST", status: 409, body, times: 9 });
  await send(page, "접수하기");
  await told(page, "접수하지 못했어요");
  await office.control.calm();
  await page.click("#m-send-all");
  await told(page, "앞서 보낸 12곳은 이미 접수돼 있어서 뺐어요");
  expect(await label(page)).toBe("0건 발송");
});

test("people whom somebody picks while the assistant still chooses stay in the lineup", async () => {
  const stars = Array.from({ length: 12 }, (_, at) => ({ id: `star${at}`, name: `출연자${at}호` }));
  await office.control.seed("influencers", stars);
  const page = await sitDown();
  await page.evaluate(() => {
    const health = async () => ({ ok: true, ready: true });
    const ask = () => new Promise((answer) => Object.assign(globalThis, { answer }));
    Object.assign(globalThis, { kvosPyxi: { health, ask } });
  });
  await page.click("#m-inf-ask");
  await page.fill("#m-wish", "인플루언서 5명");
  await press(page, "골라줘");
  await page.waitForFunction(() => "answer" in globalThis);
  // The cover goes, and the assistant thinks on.
  await page.keyboard.press("Escape");
  for (const id of ["star7", "star8"]) await page.click(`#m-inf [data-id="${id}"] button`);
  await page.evaluate(async () => {
    Reflect.get(globalThis, "answer")({ ok: true, text: "0,1,2,3,4" });
    await new Promise((done) => setTimeout(done, 100));
  });
  expect(await page.innerText("#m-inf-cnt")).toBe("2");
});
