import { afterAll, beforeAll, expect, test } from "vitest";
import type { CollectionName, WireRecord } from "../contracts";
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
type Kind = Dialog & CollectionName;
const CASES: [Kind, odd: WireRecord, done: [place: string, text?: string], now: WireRecord][] = [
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
  const stored = async (kind: Kind): Promise<WireRecord> =>
    (await requestAs(PM, "GET", `/records/${kind}/odd`)).body;
  const before = new Map<Kind, WireRecord>();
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

/** Dialogs with a day: the field, and where its day stands on the server. New records begin with none. */
const DAYS: [Dialog, field: string, of: CollectionName, is: string][] = [
  ["tasks", "start", "tasks", "start"],
  ["tasks", "due", "tasks", "due"],
  ["range", "due", "tasks", "due"],
  ["taskreqs", "due", "taskreqs", "due"],
  ["projects", "due", "projects", "due"],
  ["staff", "joinDate", "staff", "joinDate"],
  ["contracts", "signDate", "contracts", "signDate"],
  ["leaves", "from", "leaves", "from"],
  ["leaves", "to", "leaves", "to"],
  ["found", "day", "tasks", "due"],
];
/** Half a date, a year of two digits, and what the browser makes of one: 2731, and 2095 for "20.9.5". */
const WRONG = ["Backspace", "26.9.5", "27.3.15", "20.9.5"];

test("a day or an hour that cannot be read is said at its field, and nothing is saved before it can", async () => {
  const { seed } = office.control;
  const day = "2026-12-01";
  await seed("tasks", [{ id: "day", text: "촬영", owner: PM, created: day, start: day, due: "2028-12-01" }]);
  await seed("taskreqs", [{ id: "day", text: "촬영", to: PM, at: day, due: day }], PM);
  await seed("projects", [{ id: "day", title: "촬영", due: day }]);
  await seed("staff", [
    { id: "100009", name: "도윤", workEmail: "doyun@kovarin.example", color: "#888", joinDate: day },
  ]);
  await seed("contracts", [{ id: "day", signDate: day }]);
  const { page } = await office.open(PM);
  const dialogs = importInPage<typeof import("./in-page/dialogs")>(page, "tests/in-page/dialogs.ts");
  const said = page.locator(".pop-say.on");
  const send = async (name: string, keys: string) => {
    const field = page.locator(`#modal-in [name=${name}]`);
    await field.focus();
    if (keys === "Backspace") await page.keyboard.press(keys);
    else await page.keyboard.type(keys);
    await page.keyboard.press("Enter");
    return field;
  };
  const all = async (of: CollectionName, is: string): Promise<unknown[]> =>
    (await office.records(of)).map((record) => Reflect.get(record, is));

  for (const [kind, name, of, is] of DAYS) {
    const before = await all(of, is);
    await dialogs.open(kind, kind === "staff" ? "100009" : "day");
    for (const keys of WRONG) {
      const field = await send(name, keys);
      await said.waitFor();
      expect(await field.evaluate((one) => one === document.activeElement), `${kind} ${keys}`).toBe(true);
      expect(await all(of, is), `${kind} ${name} ${keys}`).toEqual(before);
      await page.keyboard.press("Escape");
      await said.waitFor({ state: "detached" });
    }
    await send(name, "20270315");
    await expect.poll(() => all(of, is), { message: `${kind} ${name}` }).toContain("2027-03-15");
  }

  await dialogs.open("schedules", "");
  await send("end", "저녁에");
  await said.waitFor();
  expect(await office.records("schedules")).toEqual([]);
  await page.fill("#modal-in [name=end]", "오후 6시 30분");
  await send("start", "0900");
  await expect.poll(() => office.records("schedules")).toMatchObject([{ start: "09:00", end: "18:30" }]);
});
