import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { newBlock, ppBlock } from "../apps/desktop/scripts/domain/proposals/proposal";
import { PAGES } from "../company-server/public/site";
import type { SentMail } from "../company-server/sending/mail";
import type { Brand } from "../contracts";
import { importInPage } from "../tools/page";
import { answer, told } from "./hand";
import { PAINTED, startWorkplace, type Workplace } from "./page";
import { CLOSED, faultsOf, startReader, typedIn } from "./reader";

const PICTURE =
  "data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";
const LONG_LINK = `https://video.example/${"a".repeat(90)}`;
const LONG_NAME = "아주긴이름의브랜드로서띄어쓰기가없는광고주";

let office: Workplace;
let page: Page;
beforeAll(async () => {
  office = await startWorkplace(undefined, { sources: true });
  const { control } = office;
  await control.seed("crm", [
    { id: "lead", brand: LONG_NAME, email: "lead@brand.example", stage: "new" },
    ...Array.from({ length: 12 }, (_, at) => ({
      id: `form-${at}`,
      brand: at === 7 ? "달보늬\r\n펫" : `문의 ${at}`,
      email: `form${at}@brand.example`,
    })),
  ]);
  const links = ["javascript:alert(1)", LONG_LINK];
  const blocks = [
    newBlock({ id: "piece", title: "포켓룩", price: 5_000_000, shots: [PICTURE, null], links }),
  ];
  await control.seed("proposals", [{ id: "offer", brand: "OOO", owner: "100001", blocks, pkgOn: true }]);
  await seedAwkward(office);
  const { body } = await control.requestAs("100001", "GET", "/metadata/branding");
  const value = { ...body.value, ceoMobile: "+82 10-7777-0000" };
  await control.requestAs("100001", "PUT", "/metadata/branding", { value });
  const dark = { "kovi8-prefs": JSON.stringify({ theme: "dark" }) };
  ({ page } = await office.open("100001", { storage: dark }));
});
afterAll(() => office?.close());

const outgoing = () => importInPage<typeof import("./in-page/outgoing")>(page, "tests/in-page/outgoing.ts");

/** What a reader sees who reaches nothing but the document itself. */
async function seenAt(width: number, document: string) {
  const context = await page
    .context()
    .browser()
    ?.newContext({ viewport: { width, height: 800 } });
  const reader = await context?.newPage();
  const asked: string[] = [];
  await reader?.route("**/*", (route) => {
    asked.push(new URL(route.request().url()).host);
    return route.abort();
  });
  await reader?.setContent(document);
  const seen = await reader?.evaluate(() => ({
    width: globalThis.document.documentElement.scrollWidth,
    acting: globalThis.document.querySelectorAll('[href^="javascript"]').length,
    pictures: [...globalThis.document.images].filter(({ naturalWidth }) => naturalWidth > 0).length,
    ground: getComputedStyle(globalThis.document.body).backgroundColor,
  }));
  await context?.close();
  return { ...seen, asked };
}

test("proposal and lineup are light and whole on any screen, and ask for nothing but a font", async () => {
  const influencers = await page.evaluate(() =>
    (globalThis as unknown as import("../apps/desktop/scripts/facade").Outside).OS.DB.influencers
      .slice(0, 12)
      .map(({ id }) => id),
  );
  await outgoing().write({ mailProposalId: "offer", mailInf: influencers });
  const proposal = await outgoing().paper("proposal", "lead");
  const lineup = await outgoing().paper("lineup", "lead");
  expect(proposal).toContain(`${LONG_NAME} 귀중`);
  // Telephones of 2022 pass over a rule within another.
  expect(proposal).not.toMatch(/&(?![\w#])/);
  for (const width of [390, 1280]) {
    const usual = { width, acting: 0 };
    expect(await seenAt(width, proposal)).toEqual({
      ...usual,
      pictures: 1,
      ground: "rgb(236, 236, 239)",
      asked: [],
    });
    expect(await seenAt(width, lineup)).toEqual({
      ...usual,
      pictures: 0,
      ground: "rgb(255, 255, 255)",
      asked: ["fonts.googleapis.com"],
    });
  }
});

test("every design fits a phone, filled and signed as the server says now", async () => {
  for (const template of ["t-cold", "t-warm", "t-followup", "t-processA-inf"]) {
    const { html, text } = await outgoing().mail(template, "lead");
    expect(
      [html, text].filter((one) => one.includes("+82 10-7777-0000") && !one.includes("{{")),
    ).toHaveLength(2);
    for (const width of [360, 600]) expect(await seenAt(width, html)).toMatchObject({ width, asked: [] });
  }
});

test("the server takes a batch in which a name has a line break", async () => {
  const items = [];
  for (let at = 0; at < 12; at++) items.push(await outgoing().mail("t-cold", `form-${at}`));
  expect(items[7]?.subject).toBe("달보늬 펫 담당자님께 — 코바리 콘텐츠 제안");
  const { status, body } = await office.control.requestAs("100001", "POST", "/mail/batches", {
    name: "문의 0 외 11곳",
    ad: true,
    items,
  });
  expect([status, body.queued]).toEqual([200, 12]);
});

/** An advertiser and a performer whose names and notes fit nowhere. */
async function seedAwkward({ control }: Workplace): Promise<void> {
  const performer = { id: "far", name: LONG_NAME, instagram: `instagram.com/${"a".repeat(40)}` };
  await control.seed("influencers", [{ ...performer, address: LONG_LINK, followers: "8400", mailing: true }]);
  await control.seed("proposals", [
    { id: "shared", crm: "lead", brand: "OOO", owner: "100001", blocks: [ppBlock("pklook")] },
  ]);
  const scenes = { "_:0": { act: "", line: LONG_LINK, memo: "" } };
  await control.seed("scripts", [{ id: "scenes", crm: "lead", brand: "", owner: "100001", scenes }]);
  const round = { crm: "lead", by: "100001", note: LONG_LINK, cast: "far" };
  const papers = { prop: "shared", shareProp: true, script: "scenes", shareScript: true };
  await control.seed("campaigns", [
    { ...round, ...papers, id: "round", round: "1차", product: LONG_NAME },
    { ...round, id: "bare", round: "2차", product: "" },
  ]);
}

/** Puts a page online, as the application does with everything that others open. */
const publish = async (key: string, html: string): Promise<string> =>
  (await office.control.requestAs("100001", "PUT", `/public-assets/${key}`, { html })).body.url;
const asPage = (text: string): string =>
  `<!doctype html><meta name="viewport" content="width=device-width"><p style="white-space:pre-wrap;overflow-wrap:anywhere">${text.replaceAll("<", "&lt;")}`;

/** Everything that people outside the company open, made for awkward ones: where each thing stands. */
async function everythingOutside(): Promise<Record<string, string>> {
  const { control } = office;
  const nobody = "hello@noname.example";
  const { body: link } = await control.requestAs("100001", "POST", "/influencers/far/payout-link", {});

  await page.addStyleTag({ content: PAINTED });
  await outgoing().write({ mailProds: ["rate-pklook", "rate-magazine"], mailInf: ["far", "inf-001"] });
  const rows = await outgoing().board("lead", ["round", "bare"]);
  const { body } = await control.requestAs("100001", "PUT", "/crm/lead/board", {
    brand: LONG_NAME,
    contact: "",
    rows,
  });
  const { propUrl = "", scriptUrl = "" } = rows[0] as Record<string, string>;

  const [contract] = await office.records("contracts");
  const papersOf = { script: "scenes", contract: contract?.id ?? "" };
  const made: Record<string, string> = await outgoing().papersOf(papersOf);
  for (const kind of ["proposal", "lineup"] as const)
    made[`${kind} for nobody`] = await outgoing().paper(kind, nobody);
  const templates = ["t-cold", "t-warm", "t-followup", "t-processA-inf"];
  const items = [];
  for (const template of templates) items.push(await outgoing().mail(template, nobody));
  await control.requestAs("100001", "POST", "/mail/batches", { name: "아무도", ad: true, items });
  const sms = { phone: "01077770001", name: "귀사" };
  const text = "{{brand}} 담당자님, 코바리입니다.";
  await control.requestAs("100001", "POST", "/sms/batches", { name: "", ad: true, text, items: [sms] });
  await control.pass(60);
  const sent = await control.outbox();
  for (const { subject, text, html } of sent.mail.filter(({ to }) => to === nobody))
    Object.assign(made, { [subject]: html, [`${subject} as text`]: asPage(`${subject}\n${text}`) });
  const [, wayOut = ""] = /수신거부: (\S+)/.exec(sent.mail.at(-1)?.text ?? "") ?? [];
  made["text message"] = asPage(sent.sms.at(-1)?.text ?? "");

  const things: Record<string, string> = {
    board: body.board.url,
    "proposal of the board": propUrl,
    "script of the board": scriptUrl,
    payout: link.url,
    "the way off the mailing list": wayOut,
    "sales plan": "/sales-plan",
    "sales plan with prices": "/sales-plan-price",
    "an address that was closed": CLOSED,
    ...Object.fromEntries(Object.keys(PAGES).map((path) => [path, path || "/"])),
  };
  for (const [at, [name, html]] of Object.entries(made).entries())
    things[name] = await publish(`company-${at}`, html);
  return things;
}

/** Forms of these pages: what is wrong at first, and then right. Everything else is filled in by itself. */
const FORMS: Record<string, Record<string, [wrong: string, right: string]>> = {
  "/form": { email: ["seoa@rudam", "seoa@rudam.example"] },
  "/form/norive": { email: ["seoa@rudam", "seoa@rudam.example"] },
  "/form-cast": { email: ["seoa@rudam", "seoa@rudam.example"] },
  payout: { rrn: ["950101", "950101-2345678"], bank: ["110", "110-555-666677"] },
};

test("whatever people outside open is there at once, whole on a phone, and speaks to them", async () => {
  const things = await everythingOutside();
  // The application has just put it online.
  await expect.poll(async () => (await fetch(`${office.url}/sales-plan-price`)).status).toBe(200);
  const browser = page.context().browser();
  if (!browser) throw new Error("no browser");
  const reader = await startReader(browser, office.url);
  const faults: Record<string, string[]> = {};
  const look = async (name: string, thing: Page) => {
    const found = await faultsOf(thing);
    if (found.length) faults[name] = found;
  };
  for (const [name, address] of Object.entries(things)) {
    const thing = await reader.open(address);
    await look(name, thing);
    const wrong = FORMS[name];
    if (wrong) {
      for (const field of await thing
        .locator(".field :is(input:not([type=file], [type=date]), textarea):visible")
        .all())
        await field.fill((await field.getAttribute("inputmode")) ? "3" : LONG_NAME);
      for (const [field, [text]] of Object.entries(wrong)) await thing.fill(`[name="${field}"]`, text);
      const typed = await typedIn(thing);
      await thing.getByRole("button", { name: "보내기" }).click();
      await thing.getByText("표시된 칸을 다시 확인해 주세요.").waitFor();
      await look(`${name}, refused`, thing);
      expect(await typedIn(thing)).toEqual(typed);
      expect(await thing.locator("[aria-invalid] + .fault").count()).toBe(Object.keys(wrong).length);
      for (const [field, [, text]] of Object.entries(wrong)) await thing.fill(`[name="${field}"]`, text);
      await thing.getByRole("button", { name: "보내기" }).click();
      await thing.getByText(/접수됐습니다|잘 받았습니다/).waitFor();
    }
    await thing.close();
  }
  expect(faults).toEqual({});
  expect(Object.keys(things).length).toBeGreaterThan(28);

  // One press keeps the parcels of all rounds, and of their numbers what belongs to them.
  const board = await reader.open(things.board ?? "");
  const numbers = { round: "6543-2100-1234", bare: "6543-2100-1235" };
  for (const [id, number] of Object.entries(numbers))
    await board.fill(`[name="no.${id}"]`, `CJ대한통운 - ${number}`);
  await board.getByRole("button", { name: "저장" }).last().click();
  await expect.poll(() => board.getByText("저장했습니다").count()).toBe(2);
  const parcels = (await office.records("campaigns")).filter(({ crm }) => crm === "lead");
  expect(Object.fromEntries(parcels.map(({ id, ship }) => [id, ship?.no]))).toEqual(numbers);
  await reader.close();
});

/** What one recipient got: in the mail, and on the paper that it leads to. */
async function received({ subject, text, html, attachments }: SentMail) {
  const link = /\S+\/(proposal-\S+)/.exec(text)?.[1];
  const paper = link && (await (await fetch(`${office.url}/assets/${link}`)).text());
  const offer = (page: string): string =>
    !page.includes("포켓룩 메인") ? "nothing" : /500만 ?원/.test(page) ? "prices" : "no prices";
  return {
    letter: subject.includes("견적") ? "warm" : "cold",
    text: offer(text),
    design: offer(html),
    paper: paper ? offer(paper) : "none",
    plan: /sales-plan(-price)?/.exec(text)?.[0],
    files: attachments.length,
  };
}

test("each gets the letter, prices and papers meant for them, whoever was written to before", async () => {
  const brands = (await office.records("crm")).filter(
    ({ email }) => email && !email.endsWith("@brand.example"),
  );
  const firstOf = (stage: string) => brands.find((brand) => brand.stage === stage) as Brand;
  for (const { id, brand, stage } of [firstOf("new"), firstOf("nego")])
    await office.control.seed("proposals", [
      { id: `for-${stage}`, crm: id, brand, owner: "100001", blocks: [ppBlock("pklook")] },
    ]);
  const { page: desk } = await office.open("100001", { storage: { kvos_mail_tab: "bulk" }, at: "mail" });
  const take = (stage: string, count: number) =>
    brands
      .filter((brand) => brand.stage === stage)
      .flatMap(({ email }) => email)
      .slice(-count);
  const send = async (addresses: readonly string[], asked: RegExp) => {
    const chooser = desk.waitForEvent("filechooser");
    await desk.click("#m-file");
    await (await chooser).setFiles({ name: "소개.txt", mimeType: "text/plain", buffer: Buffer.from("소개") });
    await desk.fill("#m-add", addresses.join(" "));
    await desk.click("#m-add-go");
    return sendNow(addresses, asked);
  };
  const sendNow = async (addresses: readonly string[], asked: RegExp) => {
    await desk.click("#m-send-all");
    await desk.locator(".ask.on").getByText(asked).waitFor();
    await desk.locator(".ask.on").getByRole("button").last().click();
    await expect.poll(() => desk.textContent("#m-send-all")).toBe("0건 발송");
    await office.control.pass(60);
    const mails = (await office.control.outbox()).mail.filter(({ to }) => addresses.includes(to));
    expect(mails).toHaveLength(addresses.length);
    const all = await Promise.all(mails.map(received));
    for (const one of all) expect(one).toEqual(all[0]);
    return all[0];
  };
  const cold = {
    letter: "cold",
    text: "no prices",
    design: "no prices",
    paper: "no prices",
    plan: "sales-plan",
    files: 1,
  };
  const warm = {
    letter: "warm",
    text: "prices",
    design: "prices",
    paper: "prices",
    plan: "sales-plan-price",
    files: 1,
  };
  const inBulk = { paper: "none", files: 0 };

  await desk.click('[data-id="proposal"] [data-a="material"]');
  await desk.click('[data-id="rate-pklook"] button');
  expect(await send(take("live", 2), /함께 가요 \(소개\.txt\)$/)).toEqual(warm);
  expect(await send(["typed@shop.example"], /함께 가요 \(소개\.txt\)$/)).toEqual(cold);
  expect(await send(take("nego", 10), /직접 첨부한 파일도 함께 가지 않아요 \(소개\.txt\)/)).toEqual({
    ...warm,
    ...inBulk,
  });
  expect(await send(take("new", 9), /함께 가요 \(소개\.txt\)$/)).toEqual(cold);

  // A proposal that somebody comes with, while a mail to others is being written there.
  const ways = importInPage<typeof import("./in-page/ways-in")>(desk, "tests/in-page/ways-in.ts");
  for (const [others, stage, expected] of [
    ["live", "new", cold],
    ["new", "nego", warm],
  ] as const) {
    await desk.fill("#m-add", take(others, 2).join(" "));
    await desk.click("#m-add-go");
    await desk.fill("#m-body", "여러분께만 4,000,000원");
    await desk.click('[data-id="lineup"] [data-a="material"]');
    const { id, email } = firstOf(stage);
    await ways.come("mail", { to: [id], proposal: `for-${stage}` });
    await answer(desk, /^새로 쓰기/);
    await told(desk, "제안서를 메일에 담았어요");
    expect(await sendNow([email], /되돌릴 수 없어요/)).toEqual({ ...expected, files: 0 });
  }

  // A typed address is a stranger's: with it, the letter is another one for all.
  await desk.fill("#m-add", take("live", 1).join());
  await desk.click("#m-add-go");
  await told(desk, "글을 「후속 제안」으로 바꿨어요(단가 포함)");
  await desk.fill("#m-add", "another@shop.example");
  await desk.click("#m-add-go");
  await told(desk, "글을 「첫 제안」으로 바꿨어요(단가 숨김)");
  // What somebody has chosen by hand stays, whatever text comes with the list.
  await desk.click('[data-a="price"][data-id="false"]');
  await desk.locator(".m-to button", { hasText: "another@shop.example" }).click();
  await told(desk, "글을 「후속 제안」으로 바꿨어요(단가 숨김)");
  const [client, other] = brands.filter(({ stage }) => stage === "live") as [Brand, Brand];
  await desk.click('[data-id="rate-pklook"] button');
  await desk.click('[data-mtab="chat"]');
  await desk.click('[data-mtab="bulk"]');
  await desk.click("#m-none");
  await desk.click("#m-paste");
  await desk.fill("[name=list]", other.email);
  await desk.getByRole("button", { name: "명단에 담기" }).click();
  await ways.come("mail", { to: [client.id] });
  await desk.locator(".m-to button", { hasText: other.brand }).waitFor({ state: "detached" });
  await desk.fill("#m-add", other.brand);
  await desk.press("#m-add", "Enter");
  await desk.locator(".m-to button", { hasText: client.brand }).click();
  const unpriced = { ...warm, paper: "no prices", plan: "sales-plan", files: 0 };
  expect(await sendNow([other.email], /되돌릴 수 없어요/)).toEqual(unpriced);

  // A conversation has no place for what is picked for many, and takes none of it along.
  await desk.click('[data-mtab="chat"]');
  await desk.fill("#m-q", client?.email ?? "");
  await desk.click(`#m-list [data-id="${client?.id}"] button`);
  await desk.click("#m-tpl");
  await desk.click('[data-a="template"][data-id="t-warm"]');
  await desk.click("#m-send");
  await desk.locator(".ask.on").getByText("고른 제안 프로그램이 없어").waitFor();
  await desk.locator(".ask.on").getByRole("button").last().click();
  await told(desk, "1명에게 보냈어요");
  const [last] = (await office.control.outbox()).mail.slice(-1);
  expect(last && (await received(last))).toMatchObject({
    letter: "warm",
    text: "nothing",
    design: "nothing",
  });
});
