import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, it } from "vitest";
import type { Outside } from "../apps/desktop/scripts/facade";
import { makePdf } from "../apps/desktop-shell/printing";
import { importInPage } from "../tools/page";
import { startWorkplace, type Workplace } from "./page";
import { withPrinter } from "./printer";
import { onPhone } from "./reader";

let office: Workplace;
let page: Page;
beforeAll(async () => {
  office = await startWorkplace(undefined, { sources: true });
  ({ page } = await office.open("100001"));
});
afterAll(() => office?.close());

const documents = () => importInPage<typeof import("./in-page/document")>(page, "tests/in-page/document.ts");

it("makes a document that a phone shows whole without a network, and that prints in the screen's font", async () => {
  const proposal = await documents().proposal(5);
  // Its looks are a small part of it, whatever the application's sheets grow to.
  expect(/<style>([\s\S]*?)<\/style>/.exec(proposal)?.[1]?.length).toBeLessThan(12_000);
  const seen = await onPhone(page.context().browser(), proposal, () => ({
    width: document.documentElement.scrollWidth,
    pictures: [...document.images].map(({ naturalWidth }) => naturalWidth),
    grounds: [...document.querySelectorAll("[style]")].filter((one) => !one.outerHTML.includes("data:image"))
      .length,
    title: getComputedStyle(document.querySelector("h1") as Element).fontSize,
    tools: document.querySelectorAll("button, [contenteditable]").length,
  }));
  expect(seen).toEqual({ width: 390, pictures: Array(5).fill(960), grounds: 0, title: "22px", tools: 0 });

  await withPrinter(page);
  const [saved] = await Promise.all([
    page.waitForEvent("download"),
    documents().print(proposal, "제안서_보람상점.pdf"),
  ]);
  expect(saved.suggestedFilename()).toBe("제안서_보람상점.pdf");
  const text = await readFile(await saved.path(), "latin1");
  expect(text.match(/\/Type\s*\/Page\b/g)).toHaveLength(5);
  // The screen's font is one of variable weight, which has no name in a PDF. Any font of the computer has.
  expect(text).not.toContain("/BaseFont");
});

it("prints an offer of one piece on a single sheet, and the scenes of a script from the first sheet on", async () => {
  const sheets = async (paper: string) =>
    atob(await makePdf(paper, page.url())).match(/\/Type\s*\/Page\b/g)?.length;
  expect(await sheets(await documents().smallOffer())).toBe(1);
  expect(await sheets(await documents().longScript())).toBe(2);
});

it("files each edition of a document in the place of the last, for those who have a file box", async () => {
  const app = await page.evaluateHandle(() => globalThis as unknown as Outside);
  const contract = await app.evaluate(({ OS }) => OS.DB.contracts[0]?.id ?? "");
  const first = await documents().fileContract(contract, "초안");
  expect(first).toMatchObject({ outcome: "taken", filed: [{ type: "file", size: "1KB", pmOnly: true }] });
  const second = await documents().fileContract(contract, "최종본".repeat(1000));
  expect(second).toMatchObject({
    outcome: "taken",
    filed: [{ id: first.filed[0]?.id, size: "9KB", pmOnly: true }],
  });
  expect(second.filed[0]?.path).not.toBe(first.filed[0]?.path);

  await app.evaluate(({ OS }) => {
    const colleague = OS.DB.staff.find(({ perm }) => perm === "member");
    Object.assign(colleague ?? {}, { menus: ["crm"] });
    OS.S.me = colleague?.id ?? "";
  });
  expect((await documents().fileContract(contract, "")).outcome).toBeUndefined();
});

it("keeps of foreign markup what it was told, and nothing that acts", async () => {
  const cleaned = (markup: string) => documents().cleaned(markup);
  const cases = {
    '<p class="ct-p big" onclick="x()" style="color:red">조항</p>': '<p class="ct-p">조항</p>',
    '<h1 class="hero">제목</h1>': "<h1>제목</h1>",
    '<p>앞 <a href="https://a.example">링크</a> <img src=x onerror="globalThis.ran = 1"> 뒤</p>':
      "<p>앞 링크  뒤</p>",
    "<table><thead><tr><th>항목</th></tr></thead><tbody><tr><td><b>금액</b></td></tr></tbody></table>":
      "항목<b>금액</b>",
    "<p>글</p><script>x()</script><style>p{}</style><form><p>보냄</p></form><svg><text>그림</text></svg>":
      "<p>글</p>",
    "<p>3 &lt; 4 &amp; <b>5</b></p>": "<p>3 &lt; 4 &amp; <b>5</b></p>",
  };
  for (const [markup, expected] of Object.entries(cases)) expect(await cleaned(markup)).toBe(expected);
  expect(await page.evaluate(() => "ran" in globalThis)).toBe(false);
});
