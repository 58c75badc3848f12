import { afterAll, afterEach, beforeAll, expect, it } from "vitest";
import type { DocKind } from "../apps/desktop/scripts/core/hooks";
import type { Outside } from "../apps/desktop/scripts/facade";
import type { Contract, Influencer, Proposal, Script } from "../contracts";
import { told } from "./hand";
import { startWorkplace, type Workplace } from "./page";
import { DOYUN, doyun, HARIN, harin } from "./small-company";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([harin, { ...doyun, name: "도윤" }]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

const empty = { crm: null, brand: "", blocks: [], owner: HARIN, at: "2026-08-07" };
const script: Script = {
  ...empty,
  id: "new-script",
  product: "",
  scenes: {},
  raw: "",
  script: "",
  usp: "",
  note: "",
  status: "draft",
};
const proposal: Proposal = {
  ...empty,
  id: "new-proposal",
  status: "draft",
  lead: "",
  bullets: [],
  pkgOn: false,
  pkgDis: 0,
  commerce: [],
  foot: "",
};
const contract = {
  id: "new-contract",
  crm: null,
  status: "draft",
  company: "",
  amount: 0,
  shootDate: "",
  revisions: 2,
  keepMonths: 6,
  termMonths: 3,
  by: HARIN,
  at: "2026-08-07",
} as Contract;

it("asks about an empty document also after the server has sent it back", async () => {
  const { page } = await office.open(HARIN);
  const app = await page.evaluateHandle(() => globalThis as unknown as Outside);
  /** Makes a document as its screen does, and leaves once the server has it. */
  const makeAndLeave = (kind: DocKind, doc: Script | Proposal | Contract, note = "") =>
    app.evaluate(
      async ({ OS }, [kind, doc, note]) => {
        const [list, route] = (
          {
            script: ["scripts", "script"],
            proposal: ["proposals", "prop"],
            contract: ["contracts", "contract"],
          } as const
        )[kind];
        (OS.DB[list] as unknown[]).push(doc);
        OS.markDocJustMade(kind, doc as never);
        Object.assign(OS.S, { route, [route]: doc.id });
        await OS.save(list);
        if (note) Object.assign(OS.DB.scripts[0] ?? {}, { note });
        void OS.go("tasks");
      },
      [kind, doc, note] as const,
    );

  const question = page.locator(".ask.on .mdl-t");
  const arrived = () => page.waitForFunction(() => (globalThis as unknown as Outside).OS.S.route === "tasks");
  for (const [kind, doc, title] of [
    ["proposal", proposal, "빈 제안서를 두고 나갈까요?"],
    ["contract", contract, "빈 계약서를 두고 나갈까요?"],
    ["script", script, "빈 대본을 두고 나갈까요?"],
  ] as const) {
    await makeAndLeave(kind, doc);
    await question.waitFor();
    expect(await question.textContent()).toBe(title);
    await page.locator(".ask.on .btn.danger:focus").waitFor();
    await page.keyboard.press("Enter");
    await arrived();
  }
  expect(await office.records("scripts")).toEqual([]);

  await makeAndLeave("script", { ...script, id: "written" }, "ㄱ");
  await arrived();
  expect(await question.count()).toBe(0);
});

it("carries a notice to a colleague's bell, and back that it was read", async () => {
  const harin = await office.open(HARIN);
  const doyun = await office.open(DOYUN, { storage: { kvos_realtime: "on" } });
  const badge = doyun.page.locator("#bell-nib");
  await badge.waitFor({ state: "hidden" });
  await harin.page.evaluate((to) => {
    const { OS } = globalThis as unknown as Outside;
    OS.pushNote(to, { title: "윤하린님이 업무를 요청했어요", desc: "콘티 확인", go: "tasks" });
  }, DOYUN);
  await badge.waitFor();
  await doyun.page.click("#bell-btn");
  await badge.waitFor({ state: "hidden" });
  const read = async () => {
    const { body } = await office.control.requestAs(DOYUN, "GET", "/records/notes");
    return (body as { items: { read: boolean }[] }).items.map(({ read }) => read);
  };
  await expect.poll(read).toEqual([true]);
  await doyun.page.click("#bell-pop .it");
  await doyun.page.waitForFunction(() => location.hash === "#/tasks");
});

it("keeps what was set in one window while the other, opened earlier, stores something else", async () => {
  const { page, context } = await office.open(HARIN);
  const later = await context.newPage();
  await later.goto(page.url());
  await later.click("#theme-btn");
  await page.waitForSelector("[data-theme=dark]");
  await page.click("#bell-btn");
  await later.reload();
  await later.waitForSelector("[data-theme=dark] #app.on");
});

it("starts the focus timer with the minutes typed, at the Enter key", async () => {
  const { page } = await office.open(HARIN);
  await page.click("#more-btn");
  await page.press("#focus-btn", "Enter");
  await page.fill("[data-own]", "40");
  await page.keyboard.press("Enter");
  await expect.poll(() => page.isVisible("#modal")).toBe(false);
  expect(await page.textContent("#focus-pill")).toContain("40:00");
});

it("takes a table in only over what the server has now", async () => {
  for (const path of ["/records/influencers", "/records/publicLinks"])
    await office.control.disturb({ path, method: "GET", status: 503, times: 1000 });
  const { page } = await office.open(HARIN);
  await office.control.seed("influencers", [{ id: "saebom", name: "김새봄", followers: "3만" }]);
  const app = await page.evaluateHandle(() => globalThis as unknown as Outside);
  await app.evaluate(({ OS }) => OS.exportSheet("influencers"));
  await told(page, "아직 불러오는 자료가 있어요");

  await app.evaluate(({ OS }) =>
    OS.importModal({
      key: "influencers",
      n: "인플루언서",
      fields: { name: ["이름"], followers: ["팔로워"] },
      keyOf: ({ name }) => name ?? "",
      apply: (person, { followers = "" }) => Object.assign(person, { followers }),
      make: ({ name = "", followers = "" }) => ({ id: "second", name, followers }) as Influencer,
    }),
  );
  await page.fill("#im-text", "이름,팔로워\n김새봄,4만");
  await page.click("#im-ok");
  await told(page, "아직 서버에서 읽지 못했어요");
  await office.control.calm();
  await page.click("#im-ok");
  // What seemed to be new is there.
  await page.getByText("새로 0개 · 고칠 1개").waitFor();
  await page.click("#im-ok");
  await told(page, "새로 0개 · 1개 고쳤어요");
  expect(await office.records("influencers")).toMatchObject([{ id: "saebom", followers: "4만" }]);
  await app.evaluate(({ OS }) => OS.exportSheet("influencers"));
  await told(page, "인플루언서 1행을 내보냈어요");
});
