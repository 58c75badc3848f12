import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import type { Outside } from "../apps/desktop/scripts/facade";
import { type CollectionName, ERROR_CODES, errorEnvelope, type PageRecords } from "../contracts";
import { READY } from "../tools/page";
import { told } from "./hand";
import { startWorkplace, type Workplace } from "./page";

const PM = "100001";
const LEAD = "100002";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace([
    { id: PM, name: "김도윤", perm: "pm", workEmail: "pm@kovarin.example" },
    { id: LEAD, name: "이서연", perm: "lead", workEmail: "lead@kovarin.example" },
  ]);
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

async function sitDown(person = PM) {
  const desk = await office.open(person);
  const app = () => desk.page.evaluateHandle(() => globalThis as unknown as Outside);
  return {
    ...desk,
    /** Runs inside the page, with what the application shows to the outside. */
    async run<Result, Given>(work: (app: Outside, given: Given) => Result, given: Given) {
      return (await app()).evaluate(work as never, given as never) as Promise<Awaited<Result>>;
    },
    /** Changes one record as a screen does, and says whether the server took it. */
    async edit<Name extends CollectionName>(name: Name, id: string, fields: Partial<PageRecords[Name]>) {
      return (await app()).evaluate(
        ({ OS }, [name, id, fields]) => {
          const list = OS.DB[name as "crm"];
          Object.assign(list.find((record) => record.id === id) ?? {}, fields);
          return OS.save(name as "crm");
        },
        [name, id, fields] as const,
      );
    },
  };
}

const task = (id: string, text: string) => ({ id, text, owner: PM, by: PM, created: "2026-08-03" });

const requests = async (method: string, path: string) =>
  (await office.control.requests()).filter((one) => one.method === method && one.path.includes(path));

const refusal = (code: (typeof ERROR_CODES)[keyof typeof ERROR_CODES]) => errorEnvelope(code, "");

test("a list that could not be read deletes nothing when something is added to it", async () => {
  const brands = Array.from({ length: 300 }, (_, at) => ({ id: `b${at}`, brand: `브랜드 ${at}` }));
  await office.control.seed("crm", brands);
  const before = (await office.records("crm")).length;
  await office.control.disturb({ path: "/records/crm", method: "GET", status: 500 });
  const desk = await sitDown();
  await desk.page.getByText("바로 불러오지 못한 자료가 있어요.").waitFor();
  for (const id of ["new1", "new2"])
    expect(
      await desk.run(async ({ OS }, id) => {
        OS.DB.crm.push({ id, brand: id, kind: "lead", stage: "new", tier: "key" } as never);
        return OS.save("crm");
      }, id),
    ).toBe(true);
  expect(await office.records("crm")).toHaveLength(before + 2);
  expect(await requests("DELETE", "/records/")).toEqual([]);
  // It would cover buttons, and the list has come by itself.
  await desk.page.waitForFunction(() => !document.querySelector(".fail.on"));
});

test("the day begins before every list has arrived, and each is read once, with live changes too", async () => {
  await office.control.seed("crm", [{ id: "early", brand: "새벽" }]);
  const { page } = await office.open(PM, { storage: { kvos_realtime: "on" } });
  for (const name of ["crm", "proposals"])
    await office.control.disturb({ path: `/records/${name}`, method: "GET", delay: 4_000 });
  await office.control.clearRequests();
  await page.reload();
  await page.fill("#qw-t", "커피 내리기");
  await page.keyboard.press("Enter");
  await page.click('[data-route="crm"]');
  await page.locator("#view", { hasText: "불러오는 중…" }).waitFor();
  await page.keyboard.press("Control+k");
  await page.keyboard.type("새벽");
  await page.locator("#cmd-list", { hasText: "불러오는 중…" }).waitFor();
  await page.locator(".cmd-i", { hasText: "새벽" }).waitFor();
  await page.keyboard.press("Escape");
  await page.waitForSelector("#view [data-id]");
  await page.waitForSelector(READY);
  const lists = (await requests("GET", "?limit=")).map(({ path }) => path.replace(/.*records./, ""));
  // The prices are, once more, before the sales plan goes out with them.
  const again = lists.filter((path, at) => lists.indexOf(path) < at && !path.startsWith("rates"));
  expect(again).toEqual([]);
  expect((await office.records("tasks")).map(({ text }) => text)).toContain("커피 내리기");
});

test("two people write into one advertiser, and both find their words again", async () => {
  await office.control.seed("crm", [
    { id: "shared", brand: "여름", memo: "" },
    { id: "other", brand: "겨울" },
  ]);
  const [mine, theirs] = [await sitDown(PM), await sitDown(LEAD)];
  expect(await theirs.edit("crm", "shared", { phone: "010-1111-2222" })).toBe(true);
  expect(await mine.edit("crm", "shared", { contact: "박하늘" })).toBe(true);
  expect(await mine.edit("crm", "other", { memo: "통화함" })).toBe(true);
  const shared = (await office.records("crm")).find(({ id }) => id === "shared");
  expect(shared).toMatchObject({ phone: "010-1111-2222", contact: "박하늘" });
});

test("two people write into one field: the colleague's words wait in the trash, and so do one's own", async () => {
  await office.control.seed("crm", [{ id: "both", brand: "가을", memo: "" }]);
  const [mine, theirs] = [await sitDown(PM), await sitDown(LEAD)];
  expect(await theirs.edit("crm", "both", { memo: "동료 메모" })).toBe(true);
  expect(await mine.edit("crm", "both", { memo: "내 메모" })).toBe(true);
  await mine.page.getByText("동료도 같은 칸을 고쳤어요.").waitFor();
  const memo = async () => (await office.records("crm")).find(({ id }) => id === "both")?.memo;
  expect(await memo()).toBe("내 메모");
  for (const words of ["동료 메모", "내 메모"]) {
    await mine.run(({ __trashList, __trashRestore }, _) => __trashRestore(__trashList()[0]?.id ?? ""), null);
    expect(await memo()).toBe(words);
  }
});

test("two people comment on one project and add a colleague each to one task, both on pages from this morning", async () => {
  await office.control.seed("projects", [{ id: "pc", title: "가을 캠페인", assignee: PM, pm: PM }], PM);
  await office.control.seed("tasks", [{ ...task("tc", "콘티"), owners: [PM] }], PM);
  const [mine, theirs] = [await sitDown(PM), await sitDown(LEAD)];
  const work = ({ OS }: Outside, [by, colleague]: readonly string[]) => {
    const project = OS.DB.projects.find(({ id }) => id === "pc");
    project?.comments.push({ by, at: OS.nowISO(), text: `${by} 확인` } as never);
    const one = OS.DB.tasks.find(({ id }) => id === "tc");
    one?.owners.push(colleague ?? "");
    return Promise.all([OS.save("projects"), OS.save("tasks")]);
  };
  expect(await theirs.run(work, [LEAD, LEAD])).toEqual([true, true]);
  expect(await mine.run(work, [PM, "100003"])).toEqual([true, true]);
  const there = async () => [
    (await office.records("projects")).find(({ id }) => id === "pc")?.comments.map(({ text }) => text),
    (await office.records("tasks")).find(({ id }) => id === "tc")?.owners,
  ];
  expect(await there()).toEqual([
    [`${LEAD} 확인`, `${PM} 확인`],
    [PM, LEAD, "100003"],
  ]);
  expect(await mine.run(({ __trashList }, _) => __trashList().length, null)).toBe(0);
  expect(await mine.page.locator(".fail.on").count()).toBe(0);
});

test("what a colleague changes behind a question is neither replaced nor deleted unsaid", async () => {
  const project = { id: "pq", title: "봄 캠페인", assignee: PM, pm: PM, due: "2099-08-03" };
  await office.control.seed("projects", [project], PM);
  const { page } = await office.open(PM, { storage: { kvos_realtime: "on" }, at: "sched" });
  const question = page.locator(".ask.on");
  await page.click("#sch-mode-board");
  await page.locator(`.kcard[data-k="pq"]`).click();
  await page.getByRole("button", { name: "이름 바꾸기" }).click();
  await question.locator("input").fill("여름 캠페인");
  await office.control.seed("projects", [{ ...project, title: "봄맞이 캠페인", note: "동료 메모" }], PM);
  await page.locator("#modal-in").getByText("봄맞이 캠페인").waitFor();
  await question.locator("[data-ok]").click();
  await page.getByText("동료도 같은 칸을 고쳤어요.").waitFor();
  const stored = async () => (await office.records("projects")).find(({ id }) => id === "pq");
  await expect.poll(stored).toMatchObject({ title: "여름 캠페인", note: "동료 메모" });

  await page.locator("#modal-in").getByRole("button", { name: "삭제" }).click();
  await question.waitFor();
  await office.control.seed("tasks", [{ ...task("tq", "섭외"), proj: "pq" }], PM);
  await question.locator("[data-ok]").click();
  await question.getByText("업무 1개도 함께 삭제됩니다.").waitFor();
  await question.getByText("한 번 더 확인해 주세요").waitFor();
  await question.locator("[data-ok]").click();
  await expect.poll(stored).toBeUndefined();
});

test("an edit survives a delete by mistake while the server is out of reach, and a reload after it", async () => {
  await office.control.seed("tasks", [task("tb", "섭외"), task("tb2", "정산")], PM);
  const { page, context, edit, run } = await sitDown();
  await context.setOffline(true);
  void edit("tasks", "tb", { memo: "내일 다시 전화" });
  await page.waitForSelector("#sync-state.error");
  await run(({ OS }, _) => void OS.delTask(OS.DB.tasks.find(({ id }) => id === "tb")), null);
  const thrownAway = () => run(({ __trashList }, _) => __trashList()[0]?.id, null);
  await expect.poll(thrownAway).toBeTruthy();
  await run(({ __trashRestore }, id) => void __trashRestore(id ?? ""), await thrownAway());
  await context.setOffline(false);
  await expect.poll(() => page.locator("#sync-state.error").count()).toBe(0);
  await page.reload();
  await page.waitForSelector(READY);
  const memo = () => run(({ OS }, _) => OS.DB.tasks.find(({ id }) => id === "tb")?.memo, null);
  expect(await memo()).toBe("내일 다시 전화");
});

test("one refused advertiser says why and holds up no other", async () => {
  await office.control.seed("crm", [
    { id: "closed", brand: "가", memo: "원래" },
    { id: "open", brand: "나" },
  ]);
  const desk = await sitDown();
  const body = refusal(ERROR_CODES.FORBIDDEN);
  await office.control.disturb({ path: "/records/crm/closed", method: "PATCH", status: 403, body });
  await desk.run(({ OS }, _) => {
    for (const brand of OS.DB.crm) if (["closed", "open"].includes(brand.id)) brand.memo = "바꿈";
    return OS.save("crm");
  }, null);
  await desk.page.getByText("이 항목은 저장할 수 없는 계정이에요.").waitFor();
  await desk.page.getByText("쓰시던 내용은 휴지통에 넣어 두었습니다.").waitFor();
  const memos = Object.fromEntries((await office.records("crm")).map(({ id, memo }) => [id, memo]));
  expect(memos).toMatchObject({ closed: "원래", open: "바꿈" });
  expect(await desk.run(({ OS }, _) => OS.DB.crm.find(({ id }) => id === "closed")?.memo, null)).toBe("원래");
});

test("a busy server is asked three times, then the dot and one card say so", async () => {
  await office.control.seed("tasks", [task("t1", "견적 보내기")]);
  const { page, edit } = await sitDown();
  const body = refusal(ERROR_CODES.UNAVAILABLE);
  await office.control.disturb({ path: "/records/tasks/t1", method: "PATCH", status: 503, body, times: 99 });
  expect(await edit("tasks", "t1", { text: "견적 다시 보내기" })).toBe(false);
  expect(await requests("PATCH", "/records/tasks/t1")).toHaveLength(3);
  expect(await page.locator(".fail.on").count()).toBe(1);

  await page.locator("#sync-state.error").click();
  await page.getByText("업무", { exact: true }).last().waitFor();
  await page.getByText("서버는 열려 있는데 이 자료를 받지 않았어요.").waitFor();
  await office.control.calm();
  await page.getByRole("button", { name: "지금 다시 보내기" }).click();
  await told(page, "전부 서버에 올렸어요");
  expect((await office.records("tasks")).find(({ id }) => id === "t1")?.text).toBe("견적 다시 보내기");
  expect(await page.locator("#sync-state.error").count()).toBe(0);
});

test("what was written without a network goes out when it is back", async () => {
  await office.control.seed("tasks", [task("t4", "섭외")]);
  const { page, context, edit } = await sitDown();
  await context.setOffline(true);
  expect(await edit("tasks", "t4", { text: "섭외 전화" })).toBe(false);
  await page.click("#sync-state.error");
  await page.getByText("서버에 연결되면 자동으로 올라갑니다.").waitFor();
  await context.setOffline(false);
  await told(page, "전부 서버에 올렸어요");
  expect(await page.locator("#modal.on:not(.closing)").count()).toBe(0);
  expect((await office.records("tasks")).find(({ id }) => id === "t4")?.text).toBe("섭외 전화");
});

test("a value that the server cannot take is not said to be on its way", async () => {
  await office.control.seed("tasks", [task("t5", "정산")]);
  const { page, run, edit } = await sitDown();
  const body = refusal(ERROR_CODES.INVALID_ARGUMENT);
  await office.control.disturb({ path: "/records/tasks/t5", method: "PATCH", status: 400, body });
  expect(await edit("tasks", "t5", { text: "정산서" })).toBe(false);
  expect(await run(({ OS }, _) => OS.saveMsg(false, ""), null)).toBe("저장하지 못했어요");
  await page.click("#sync-state.error");
  await page.getByText("고치면 올라가요").waitFor();
  expect(await page.getByText(/보내는 중/).count()).toBe(0);
});

test("whoever is locked out in the middle of a sentence finds it again", async () => {
  await office.control.seed("tasks", [task("t2", "콘티"), task("t3", "촬영")]);
  const { page, run, edit, token } = await sitDown();
  await page.evaluate(() => {
    location.hash = "task=t2";
  });
  const words = page.getByLabel("업무 이름");
  await words.fill("콘티 3장");
  await office.control.expireSession(token);
  void edit("tasks", "t3", { memo: "우산 챙기기" });
  await page.getByText("로그인이 풀려 화면을 잠갔어요 · Google 계정으로 다시 확인해 주세요").waitFor();
  await page.getByText("김도윤님, Google 계정으로 다시 확인하면 이어서 작업할 수 있어요").waitFor();
  // Nothing of the work can be seen, and Escape at the lock closes nothing behind it.
  expect(await page.locator("#modal").evaluate((veil) => getComputedStyle(veil).opacity)).toBe("0");
  await page.keyboard.press("Escape");
  const version = { "If-Match": '"v1"' };
  await office.control.requestAs(LEAD, "PATCH", "/records/tasks/t3", { text: "촬영 연기" }, version);

  // A server that takes its time with lists keeps nobody from their own desk, not even for the page's 20 seconds.
  await office.control.disturb({ path: "/records/crm", method: "GET", delay: 60_000 });
  await page.getByRole("button", { name: "Google 계정으로 다시 확인" }).click();
  await page.waitForSelector("#app.on", { timeout: 19_000 });
  expect(await words.inputValue()).toBe("콘티 3장");
  expect(await words.evaluate((field) => field === document.activeElement)).toBe(true);
  await page.getByRole("button", { name: "저장", exact: true }).click();
  const saved = async (id: string) => (await office.records("tasks")).find((one) => one.id === id);
  await expect.poll(() => saved("t2")).toMatchObject({ text: "콘티 3장" });
  await expect.poll(() => saved("t3")).toMatchObject({ text: "촬영 연기", memo: "우산 챙기기" });
  const shown = () => run(({ OS }, _) => OS.DB.tasks.find(({ id }) => id === "t3")?.text, null);
  await expect.poll(shown).toBe("촬영 연기");
});

test("a deleted project comes back with everything that hung on it, as often as wanted", async () => {
  const proj = "p1";
  await office.control.seed("projects", [{ id: proj, title: "봄 캠페인", assignee: PM, pm: PM }], PM);
  await office.control.seed(
    "tasks",
    [
      { ...task("pt1", "기획"), proj },
      { ...task("pt2", "편집"), proj },
    ],
    PM,
  );
  await office.control.seed(
    "sketches",
    [{ id: "ps1", t: "기획", used: "pt1", by: PM, at: "2026-08-03T09:00:00.000Z" }],
    PM,
  );
  await office.control.seed("scripts", [{ id: "pc1", brand: "봄", proj, owner: PM }], PM);
  await office.control.seed(
    "campaigns",
    ["r1", "r2"].map((id) => ({ id, proj, round: id })),
    PM,
  );
  await office.control.seed(
    "contracts",
    [
      { id: "signed", proj, status: "signed" },
      { id: "draft", proj, status: "draft" },
    ],
    PM,
  );
  const walked = ["projects", "tasks", "sketches", "scripts", "campaigns", "contracts"] as const;
  const belong = ["p1", "pt1", "pt2", "ps1", "pc1", "r1", "r2", "signed", "draft"];
  const there = async () => {
    const ids = (await Promise.all(walked.map((name) => office.records(name)))).flat().map(({ id }) => id);
    return belong.filter((id) => ids.includes(id));
  };

  const desk = await sitDown();
  for (const round of [1, 2]) {
    const deleted = await desk.run(
      ({ OS }, id) => OS.delProject(OS.DB.projects.find((one) => one.id === id)),
      proj,
    );
    expect(deleted, `round ${round}`).toMatchObject({ n: 2, sk: 1, fail: [] });
    expect(await there()).toEqual(["signed"]);
    const restored = await desk.run(
      ({ __trashList, __trashRestore }, _) => __trashRestore(__trashList()[0]?.id ?? ""),
      null,
    );
    expect(restored).toMatchObject({ ok: true });
    await desk.page.reload();
    await desk.page.waitForSelector(READY);
    expect(await there()).toEqual(belong);
    for (const [name, id] of [
      ["tasks", "pt1"],
      ["scripts", "pc1"],
    ] as const)
      expect(await desk.edit(name, id, { note: `다시 ${round}` } as never), name).toBe(true);
  }
});

test("a ticked task does not wait for files that take their time", async () => {
  await office.control.seed("tasks", [task("t6", "컷 고르기")]);
  await office.control.disturb({ path: "/objects", method: "POST", times: 12, delay: 20_000 });
  const desk = await sitDown();
  await desk.run(({ OS }) => {
    for (let at = 0; at < 12; at++)
      void OS.DRIVE.upload(new File(["x"], `원본 ${at}.mov`), { scope: "file" });
  }, null);
  await expect.poll(async () => (await requests("POST", "/objects")).length).toBe(3);
  const ticked = Date.now();
  expect(await desk.edit("tasks", "t6", { done: "2026-08-07", prog: 100 })).toBe(true);
  // Behind the uploads it would take twenty seconds.
  expect(Date.now() - ticked).toBeLessThan(10_000);
  expect((await office.records("tasks")).find(({ id }) => id === "t6")).toMatchObject({ prog: 100 });
  expect((await requests("POST", "/objects")).length).toBe(3);
});
