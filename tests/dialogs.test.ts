import { afterAll, beforeAll, expect, test } from "vitest";
import type { WireRecord } from "../contracts";
import { importInPage } from "../tools/page";
import type { Dialog } from "./in-page/dialogs";
import { startWorkplace, type Workplace } from "./page";

const PM = "100001";

let office: Workplace;
beforeAll(async () => {
  const harin = { id: PM, name: "박하린", perm: "pm", workEmail: "harin@kovarin.example" } as const;
  office = await startWorkplace([harin], { sources: true });
});
afterAll(() => office?.close());

/** What a dialog cannot show as it is stored, and what its person does there: a field, or a chip, and what comes of it. */
const CASES: [Dialog, odd: WireRecord, done: [place: string, text?: string], now: WireRecord][] = [
  ["tasks", { timeHHMM: "9:30", prio: "later" }, ["[name=memo]", "메모"], { memo: "메모" }],
  ["taskreqs", { toId: "199999", createdById: PM }, ["[name=memo]", "메모"], { memo: "메모" }],
  ["projects", { channelKey: "retired", status: "later" }, ["[name=note]", "메모"], { note: "메모" }],
  ["channels", { plat: "later", url: "youtube.com/@venta" }, ["[name=name]", "벤타"], { name: "벤타" }],
  ["guides", { lock: "later", url: "http://old.example" }, ["[name=desc]", "설명"], { desc: "설명" }],
  ["publicLinks", { path: "old", ord: -1 }, ["[name=desc]", "설명"], { desc: "설명" }],
  [
    "crm",
    { tags: { industry: ["우주"], mood: ["밝음"] }, stage: "later", instagram: "https://instagram.com/a?b" },
    ["[name=memo]", "메모"],
    { memo: "메모" },
  ],
  ["templates", { followUpDays: 90, att: ["later"] }, ["[name=when]", "처음"], { whenLabel: "처음" }],
  ["files", { kind: "later", path: "x" }, ["[data-chips=kind] [data-v=deal]"], { kind: "deal" }],
  [
    "staff",
    { menus: ["dash", "later"], menusFull: false, joinDate: "어제", leaveAdj: 0.3, emp: "later" },
    ["[data-chips=perm] [data-v=lead]"],
    // What somebody may publish follows the role.
    { perm: "lead", pub: { company: true, proposal: true, lineup: true } },
  ],
];

const MADE = ["version", "updatedAt", "updatedById", "editedAt"];
const said = (record: WireRecord): WireRecord =>
  Object.fromEntries(Object.entries(record).filter(([key]) => !MADE.includes(key)));

test("a dialog writes what its person has changed, and nothing else", async () => {
  const { requestAs, seed, leave } = office.control;
  const stored = async (kind: Dialog): Promise<WireRecord> =>
    (await requestAs(PM, "GET", `/records/${kind}/odd`)).body;
  const before = new Map<Dialog, WireRecord>();
  for (const [kind, odd] of CASES) {
    const needed = {
      text: "촬영",
      title: "소개",
      name: "소개",
      subject: "제안",
      path: "/deck",
      url: "https://a.example",
    };
    const day = {
      created: "2026-08-11",
      at: "2026-08-11",
      group: "소개",
      color: "#888",
      to: PM,
      owner: PM,
      start: "2026-08-11",
      due: "2026-08-12",
    };
    await seed(kind as "tasks", [{ id: "odd", ...needed, ...day } as never], PM);
    await leave(kind, [{ ...(await stored(kind)), ...odd }]);
    before.set(kind, await stored(kind));
  }
  const { page } = await office.open(PM);
  const dialogs = importInPage<typeof import("./in-page/dialogs")>(page, "tests/in-page/dialogs.ts");
  for (const [kind, , [place, text], now] of CASES) {
    await dialogs.open(kind, "odd");
    const field = page.locator(`#modal-in ${place}`);
    await (text ? field.fill(text) : field.click());
    await page.click("#modal-in .mdl-f .pri");
    await expect.poll(() => stored(kind), { message: kind }).toMatchObject(now);
    expect(said(await stored(kind)), kind).toEqual({ ...said(before.get(kind) ?? {}), ...now });
  }
});
