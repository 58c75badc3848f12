import { afterAll, beforeAll, expect, test } from "vitest";
import type { CollectionName, WireRecord } from "../contracts";
import { importInPage } from "../tools/page";
import type { Dialog } from "./in-page/dialogs";
import { dayIn, startWorkplace, type Workplace } from "./page";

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

test("days off change by what is typed, and only where that is a number", async () => {
  await office.control.seed("staff", [
    { id: "100008", name: "지안", workEmail: "jian@kovarin.example", color: "#888", leaveAdj: 3 },
  ]);
  const { page } = await office.open(PM);
  const dialogs = importInPage<typeof import("./in-page/dialogs")>(page, "tests/in-page/dialogs.ts");
  await dialogs.open("staff", "100008");
  const days = page.locator("#modal-in [name=leaveAdj]");
  await days.hover();
  await days.focus();
  await page.mouse.wheel(0, 200);
  await expect.poll(() => page.evaluate(() => document.querySelector("#modal-in")?.scrollTop)).toBe(200);
  await page.keyboard.press("End");
  await page.keyboard.type("0");
  expect(await days.inputValue()).toBe("30");
  await days.press("Control+a");
  await page.keyboard.type("2-1");
  await page.keyboard.press("Enter");
  await page.getByText("숫자로 읽지 못했어요").waitFor();
  const person = (await office.records("staff")).find(({ id }) => id === "100008");
  expect(person?.leaveAdj).toBe(3);
});

test("in a low window, the card about what was not saved leaves the buttons of dialogs and questions alone", async () => {
  await office.control.seed("tasks", [{ id: "low", text: "촬영", owner: PM, created: "2026-12-01" }]);
  const { page } = await office.open(PM);
  const dialogs = importInPage<typeof import("./in-page/dialogs")>(page, "tests/in-page/dialogs.ts");
  await office.control.disturb({ path: "/records/tasks/low", method: "PATCH", status: 400, times: 99 });
  await dialogs.open("tasks", "low");
  await page.fill("#modal-in [name=memo]", "메모");
  await page.click("#modal-in .mdl-f .pri");
  await page.waitForSelector(".fail.on");
  await page.setViewportSize({ width: 853, height: 400 });
  for (const kind of ["tasks", "range", "asked"] as const) {
    await dialogs.open(kind, "low");
    await page.getByRole("button", { name: "취소", exact: true }).last().click({ timeout: 20_000 });
  }
  await office.control.calm();
});

/**
 * Where a day or an hour is written before it is saved: the field, where it stands on the server, and what is left there
 * once the field is emptied. Without that it is needed, and nothing is saved.
 */
const WHEN: [Dialog, field: string, of: CollectionName, is: string, emptied?: string | null][] = [
  ["tasks", "[name=start]", "tasks", "start", null],
  ["range", "[name=start]", "tasks", "start", null],
  ["tasks", "[name=due]", "tasks", "due", "2040-03-11"],
  ["range", "[name=due]", "tasks", "due", "2040-03-11"],
  ["tasks", "[name=time]", "tasks", "time", null],
  ["taskreqs", "[name=due]", "taskreqs", "due", null],
  ["projects", "[name=due]", "projects", "due", null],
  ["staff", "[name=joinDate]", "staff", "joinDate", ""],
  ["contracts", "[name=signDate]", "contracts", "signDate", dayIn()],
  ["leaves", "[name=from]", "leaves", "from"],
  ["leaves", "[name=to]", "leaves", "to", dayIn(7)],
  ["schedules", "[name=start]", "schedules", "start"],
  ["schedules", "[name=end]", "schedules", "end"],
  ["found", "[name=day]", "tasks", "due", dayIn()],
  ["asked", ".ask.on .field", "taskreqs", "due", null],
  ["uploads", "#u-time", "uploads", "meta.time", null],
  ["uploads", "#u-when", "uploads", "when", null],
];
/** Half a date, a year of two digits, and what the browser makes of one: 2731, and 2095 for "20.9.5". */
const NO_DAY = ["Backspace", "26.9.5", "27.3.15", "20.9.5"];
const NO_HOUR = ["저녁에", "2510"];

test("a day or an hour that cannot be read is said at its field, and nothing is saved before it can", async () => {
  const { seed } = office.control;
  const day = "2026-12-01";
  const task = { id: "day", text: "촬영", owner: PM, created: day, start: day, due: "2041-12-01" };
  await seed("tasks", [{ ...task, time: "09:00" }]);
  await seed("taskreqs", [{ id: "day", text: "촬영", to: PM, at: day, due: day }], PM);
  await seed("projects", [{ id: "day", title: "촬영", due: day }]);
  await seed("staff", [
    { id: "100009", name: "도윤", workEmail: "doyun@kovarin.example", color: "#888", joinDate: day },
  ]);
  await seed("contracts", [{ id: "day", signDate: day }]);
  const { page } = await office.open(PM);
  const dialogs = importInPage<typeof import("./in-page/dialogs")>(page, "tests/in-page/dialogs.ts");
  const said = page.locator(".pop-say.on");

  for (const [at, [kind, place, of, is, emptied]] of WHEN.entries()) {
    const name = `${kind} ${place}`;
    const all = async (): Promise<unknown[]> =>
      (await office.records(of)).map((record) =>
        is.split(".").reduce<unknown>((value, key) => Reflect.get(Object(value), key) ?? null, record),
      );
    const open = () => dialogs.open(kind, kind === "staff" ? "100009" : "day");
    const field = page.locator(place);
    const send = async (...keys: string[]) => {
      // From the year.
      await field.blur();
      await field.focus();
      for (const key of keys) await (/^[A-Z]/.test(key) ? page.keyboard.press(key) : page.keyboard.type(key));
      await (kind === "uploads" ? page.click("#pub-btn") : page.keyboard.press("Enter"));
    };
    const before = await all();
    await open();
    const isDay = (await field.getAttribute("type")) === "date";
    for (const keys of isDay ? NO_DAY : NO_HOUR) {
      await send(keys);
      await said.click({ trial: true });
      expect(await field.evaluate((one) => one === document.activeElement), `${name} ${keys}`).toBe(true);
      expect(await all(), `${name} ${keys}`).toEqual(before);
      await page.keyboard.press("Escape");
      await said.waitFor({ state: "detached" });
    }
    await send(...(isDay ? ["Backspace", "ArrowRight", "Backspace", "ArrowRight"] : []), "Backspace");
    if (emptied === undefined) expect(await all(), name).toEqual(before);
    else {
      await expect.poll(all, { message: `${name} emptied` }).toContain(emptied);
      await open();
    }
    await send(isDay ? `204003${10 + at}` : "1830");
    await expect.poll(all, { message: name }).toContain(isDay ? `2040-03-${10 + at}` : "18:30");
  }
});
