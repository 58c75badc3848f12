import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { importInPage } from "../tools/page";
import { told } from "./hand";
import type { Way } from "./in-page/ways-in";
import { startWorkplace, type Workplace } from "./page";
import { doyun, HARIN, harin, task } from "./small-company";

/** Of everything there is one that was worked on before, and one that somebody comes with. */
const BOTH = [
  { at: "old", name: "먼저" },
  { at: "new", name: "나중" },
];

let office: Workplace;
let page: Page;
beforeAll(async () => {
  office = await startWorkplace([harin, doyun], { sources: true });
  const { control } = office;
  const template = (id: string, name: string) => ({
    id,
    name,
    subject: `${name} {{brand}}`,
    body: `${name} {{programs}}`,
  });
  await control.seed("templates", [template("t-cold", "첫 제안"), template("t-warm", "후속 제안")]);
  await control.seed("rates", [
    { id: "pocket", group: "채널 광고", item: "포켓룩", price: 5_000_000, ord: 1 },
  ]);
  await control.seed("ctTemplates", [{ id: "wording", name: "다른 틀", body: "제1조", by: HARIN }]);
  for (const { at, name } of BOTH) {
    const own = { crm: `crm-${at}`, brand: `${name} 상점`, owner: HARIN };
    await control.seed("crm", [
      {
        id: `crm-${at}`,
        brand: `${name} 상점`,
        email: `${at}@shop.example`,
        stage: at === "old" ? "live" : "new",
      },
      { id: `more-${at}`, brand: `${name} 공방`, email: `${at}@craft.example` },
    ]);
    await control.seed("proposals", [{ ...own, id: `proposal-${at}` }]);
    await control.seed("scripts", [{ ...own, id: `script-${at}` }]);
    await control.seed("contracts", [{ id: `contract-${at}`, crm: own.crm, company: own.brand, by: HARIN }]);
    await control.seed("projects", [
      {
        id: `project-${at}`,
        title: `${name} 화보`,
        crm: own.crm,
        assignee: HARIN,
        pm: HARIN,
        status: "edit",
      },
    ]);
    await control.seed("files", [
      {
        id: `file-${at}`,
        type: "file",
        name: `${name}.pdf`,
        kind: at === "old" ? "doc" : "image",
        proj: `project-${at}`,
        by: HARIN,
      },
    ]);
    await control.seed("tasks", [task(`task-${at}`, `${name} 일`)]);
    await control.seed("campaigns", [
      { id: `round-${at}`, crm: own.crm, round: `${name} 1차`, script: `script-${at}`, by: HARIN },
    ]);
  }
  ({ page } = await office.open(HARIN));
});
afterAll(() => office?.close());

const ways = () => importInPage<typeof import("./in-page/ways-in")>(page, "tests/in-page/ways-in.ts");

/** What is there once nothing moves any more. */
async function seen(): Promise<string[]> {
  let [before, now] = [[""], await ways().seen()];
  while (`${before}` !== `${now}`) {
    await page.waitForTimeout(300);
    [before, now] = [now, await ways().seen()];
  }
  return now;
}

const press = (selector: string) => page.click(selector);
const settings = '[data-id="round-old"] [data-a="settings"]';

/** How somebody left what they had come with before, and where its words are when they come back. */
const USED: [Way, first: unknown, use: () => Promise<unknown>, next: unknown, kept?: string][] = [
  [
    "talk",
    "crm-old",
    async () => {
      await page.fill("#m-q", "먼저");
      await page.fill("#m-body", "반쯤 쓴 답장");
      await press("#m-more");
      await press('#m-cc [data-id="100002"]');
      await press("#m-more");
    },
    "crm-new",
    "#m-body",
  ],
  ["mail", { to: ["crm-old", "more-old"] }, writeToMany, { to: ["crm-new", "more-new"] }],
  [
    "mail",
    { to: ["crm-old"], proposal: "proposal-old" },
    writeToMany,
    { to: ["crm-new"], proposal: "proposal-new" },
  ],
  [
    "upload",
    "project-old",
    async () => {
      await page.fill("#u-title", "반쯤 쓴 제목");
      await page.fill("#u-body", "반쯤 쓴 글");
      await press("[data-chips=up-chans] button");
    },
    "project-new",
    "#u-body",
  ],
  ["files", "file-old", () => press("#f-kind-doc"), "file-new"],
  [
    "script",
    "script-old",
    () => page.locator("#view [data-field]").first().fill("반쯤 쓴 대사"),
    "script-new",
  ],
  [
    "proposal",
    "proposal-old",
    () => page.locator("#view [data-field]").first().fill("반쯤 쓴 제안"),
    "proposal-new",
  ],
  // Its template lay open over the very contract.
  ["contract", "contract-new", () => ways().openTemplate("wording"), "contract-new"],
  [
    "campaigns",
    "crm-old",
    async () => {
      await press(settings);
      await page.fill("[name=note]", "반쯤 쓴 비고");
      await press('#modal-in [data-a="edit"][data-k="script"]');
      await page.getByText("← 대본 목록").waitFor();
    },
    "crm-new",
    "[name=note]",
  ],
  ["project", "project-old", () => page.fill("#pj-comment", "반쯤 쓴 코멘트"), "project-new", "#pj-comment"],
  ["brand", "crm-old", () => press('#modal-in [data-a="info"]'), "crm-new"],
  ["file", "file-old", () => press('#modal-in [data-a="relink"]'), "file-new"],
  ["task", "task-old", () => page.fill("#modal-in [name=text]", "반쯤 고친 일"), "task-new"],
];

async function writeToMany(): Promise<void> {
  await page.fill("#m-body", "단골에게만 드리는 말씀");
  await press('[data-id="lineup"] [data-a="material"]');
  await press('[data-id="pocket"] button');
  await press('#m-cc [data-id="100002"]');
}

/** Comes with something, and begins anew where something else is being written. */
async function come(way: Way, given: unknown): Promise<string[]> {
  await ways().come(way, given as string);
  const arrived = await seen();
  const anew = page.locator(".ask.on").getByRole("button", { name: "새로 쓰기" });
  if (!(await anew.count())) return arrived;
  await anew.click();
  return seen();
}

test("what arrives is what was handed over, whatever the screen was used for before", async () => {
  const fresh: string[][] = [];
  for (const [way, , , next] of USED) fresh.push(await come(way, next));
  for (const [at, [way, first, use, next, kept]] of USED.entries()) {
    await come(way, first);
    await use();
    expect(await come(way, next), `${at} ${way}`).toEqual(fresh[at]);
    if (!kept) continue;
    await come(way, first);
    if (way === "campaigns") await press(settings);
    expect(await page.inputValue(kept), way).toContain("반쯤 쓴");
  }
});

test("who comes with something that a colleague has deleted hears so", async () => {
  const gone: [Way, unknown, string][] = [
    ["mail", { to: ["gone"] }, "광고주를"],
    ["mail", { proposal: "gone" }, "제안서를"],
    ["upload", "gone", "프로젝트를"],
    ["files", "gone", "자료를"],
    ["script", "gone", "대본을"],
    ["proposal", "gone", "제안서를"],
    ["contract", "gone", "계약서를"],
    ["campaigns", "gone", "광고주를"],
    ["project", "gone", "프로젝트를"],
    ["brand", "gone", "광고주를"],
    ["inquiry", "gone", "문의를"],
    ["task", "gone", "업무를"],
    ["file", "gone", "자료를"],
  ];
  for (const [way, given, what] of gone) {
    await ways().come(way, given as string);
    await told(page, `그 ${what} 찾을 수 없어요`);
  }
});

test("who comes alone gets the mail, and where one was written for others, an answer tells what becomes of it", async () => {
  const people = () => page.locator(".m-to button").allInnerTexts();
  const question = page.locator(".ask.on");
  await come("mail", { to: ["crm-old", "more-old"] });
  await page.fill("#m-body", "두 곳에 드리는 말씀");
  const before = await ways().seen();

  await ways().come("mail", { to: ["crm-new"], proposal: "proposal-new" });
  await question.getByText("먼저 상점, 먼저 공방은 받는 곳에서 빠져요").waitFor();
  await question.getByRole("button", { name: "취소" }).click();
  expect(await seen()).toEqual(before);

  await ways().come("mail", { to: ["crm-new"], proposal: "proposal-new" });
  await question.getByRole("button", { name: "쓰던 메일 그대로 나중 상점에만 보내요" }).click();
  await told(page, "제안서를 메일에 담았어요");
  await seen();
  expect([await people(), await page.inputValue("#m-body")]).toEqual([["나중 상점"], "두 곳에 드리는 말씀"]);

  // The letter is for them already, and in the tab in use one alone is written to as well.
  for (const given of [{ to: ["crm-new"], proposal: "proposal-new" }, { to: ["crm-new"] }]) {
    await ways().come("mail", given);
    await seen();
    expect([await question.count(), await people()]).toEqual([0, ["나중 상점"]]);
  }
  expect(await page.inputValue("#m-body")).toBe("두 곳에 드리는 말씀");
});
