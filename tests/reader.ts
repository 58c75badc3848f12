import type { Browser, Locator, Page } from "playwright-core";
import { fill, press, told } from "./hand";

const WIDTH = 360;
/** What is not open any more says so. */
export const CLOSED = "/board/closed";

/** What no customer and no performer should read, and why. */
const WORDS: Record<string, RegExp> = {
  placeholder: /OOO|\{\{|undefined|\bnull\b|\bNaN\b|\[object|미지정/,
  "not a name": /\S+@\S+ *(?:담당자|매니저|브랜드|님|귀중|에 )|\d{4}-\d{4} *(?:담당자|님)/,
  English: /\b[a-z]{2,}(?:,? [a-z]{2,}){3,}/,
};

const white = new WeakSet<Page>();

/**
 * Somebody outside the company, with a phone on a line on which the company's server alone answers: what waits for
 * another address waits for good.
 */
export async function startReader(browser: Browser, server: string) {
  const context = await browser.newContext({
    viewport: { width: WIDTH, height: 740 },
    isMobile: true,
    hasTouch: true,
    locale: "ko-KR",
  });
  await context.route(
    (url) => url.origin !== server,
    () => {},
  );
  return {
    /** Opens an address, and waits until there is something to read. */
    async open(address: string): Promise<Page> {
      const page = await context.newPage();
      const reply = await page.goto(server + new URL(address, server).pathname, { waitUntil: "commit" });
      if (reply?.status() === 404 && address !== CLOSED) throw new Error(`nothing at ${address}`);
      const isThere = () => performance.getEntriesByName("first-contentful-paint").length > 0;
      // What waits for others never ends, and a busy computer is slow.
      const patience = { polling: 50, timeout: 15_000 };
      await page.waitForFunction(isThere, undefined, patience).catch(() => white.add(page));
      return page;
    },
    close: () => context.close(),
  };
}

/** Looks at a file that somebody has sent on, as a phone without a network shows it, at night. */
export async function onPhone<Seen>(browser: Browser | null, file: string, look: () => Seen) {
  const context = await browser?.newContext({
    viewport: { width: 390, height: 844 },
    isMobile: true,
    offline: true,
    colorScheme: "dark",
  });
  const phone = await context?.newPage();
  await phone?.setContent(file);
  const seen = await phone?.evaluate(look);
  await context?.close();
  return seen;
}

/** What is wrong with the page as its reader has it. */
export async function faultsOf(page: Page): Promise<string[]> {
  if (white.has(page)) return ["white until another address answers"];
  const text = `${await page.title()}\n${await page.innerText("body")}`;
  const { wide, torn } = await page.evaluate(() => {
    const words = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    const torn: string[] = [];
    for (let node = words.nextNode(); node; node = words.nextNode())
      for (const { 0: amount, index } of (node.textContent ?? "").matchAll(/\d+(?:,\d{3})+/g)) {
        const range = new Range();
        range.setStart(node, index);
        range.setEnd(node, index + amount.length);
        if (new Set([...range.getClientRects()].map(({ top }) => top)).size > 1) torn.push(amount);
      }
    return { wide: document.documentElement.scrollWidth, torn };
  });
  return [
    ...Object.entries(WORDS).flatMap(([what, pattern]) => {
      const found = pattern.exec(text);
      return found ? `${what}: ${found[0]}` : [];
    }),
    ...(wide > WIDTH ? [`${wide} px wide`] : []),
    ...torn.map((amount) => `torn: ${amount}`),
  ];
}

/** The performer of a round is asked for their account, and fills in the form behind the link. It is not sent yet. */
export async function fillAccount(phone: Page, round: Locator): Promise<void> {
  await press(round, "요청 링크 만들기");
  const desk = round.page();
  await told(desk, "링크를 복사했어요");
  await phone.goto(await desk.evaluate(() => navigator.clipboard.readText()));
  await fill(phone, { 주민등록번호: "950101-2345678", 은행: "예시은행", 계좌번호: "110-555-666677" });
}

/** What stands in the fields of a form, hidden ones and files aside. */
export const typedIn = (page: Page): Promise<Record<string, string>> =>
  page.$$eval("input:not([type=hidden], [type=file], [type=radio]), textarea", (fields) =>
    Object.fromEntries(
      (fields as HTMLInputElement[]).map(({ name, type, checked, value }) => [
        name,
        type === "checkbox" ? String(checked) : value,
      ]),
    ),
  );
