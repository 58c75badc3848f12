// @vitest-environment happy-dom
import { beforeEach, describe, expect, test, vi } from "vitest";
import { createServer } from "../../../../company-server/server";
import { ERROR_CODES, errorEnvelope } from "../../../../contracts";
import { readAll, settleLast, sitDown } from "../../../../tests/sit-down";
import type { ApiBackend } from "../../backend/api-adapter";
import { publicCommands } from "../../backend/commands-public";
import { device } from "../base/device";
import { change, changeAll, flushUnsent, type Outcome } from "../core/records/save";
import { server } from "../core/server";
import { COLLECTIONS, DB } from "../core/store";
import { trashList } from "../core/trash/list";
import { askDelete, delCrm, delProject, delSketches, delTask } from "./deletes";
import { trashRestore } from "./trash/restore";

const [PM, MEMBER] = ["100001", "100002"];
let company: ReturnType<typeof createServer>;

/** What the server has, as "collection/id". */
const onServer = (): string[] =>
  COLLECTIONS.filter((name) => name !== "staff").flatMap((name) =>
    company.company.collections
      .of(name)
      .living()
      .map(({ record }) => `${name}/${record.id}`),
  );

const signIn = (person = PM) => sitDown(company, person);

beforeEach(async () => {
  localStorage.clear();
  company = createServer({ example: false });
  const { controls } = company;
  const person = (id: string, perm: "pm" | "member") => ({
    id,
    perm,
    name: id,
    color: "#888",
    menusFull: true,
  });
  controls.seed("staff", [person(PM, "pm"), person(MEMBER, "member")]);
  controls.seed("crm", [{ id: "b1", brand: "별빛" }]);
  controls.seed("projects", [{ id: "p1", title: "봄 캠페인", crm: "b1", assignee: MEMBER }]);
  const task = { proj: "p1", created: "2026-03-02", owner: PM };
  controls.seed("tasks", [
    { id: "t1", text: "촬영", subs: [{ t: "소품", done: false }], ...task },
    { id: "t2", text: "편집", ...task },
  ]);
  controls.seed("sketches", [{ id: "s1", t: "소품", used: "t1", at: "2026-03-02T00:00:00Z" }], PM);
  controls.seed("scripts", [{ id: "sc1", proj: "p1", brand: "별빛" }]);
  controls.seed("campaigns", [
    { id: "c1", proj: "p1" },
    { id: "c2", proj: "p1" },
  ] as never);
  controls.seed("contracts", [
    { id: "signed", proj: "p1", status: "signed" },
    { id: "draft", proj: "p1", status: "draft" },
  ]);
  controls.seed("files", [{ id: "f1", type: "file", name: "콘티", proj: "p1", task: "t1" }]);
  controls.seed("acts", [{ id: "a1", type: "memo", crm: "b1", at: "2026-03-02T00:00:00Z" }], PM);
  await signIn();
});

describe("what a question never named", () => {
  /** Agrees each time, after a colleague has done something behind the first question. */
  const agreeing = (behind: () => unknown) => {
    const named: string[][] = [];
    const sure = async (contents: object) => {
      named.push(
        Object.values(contents)
          .flat()
          .map(({ id }) => id),
      );
      if (named.length === 1) await behind();
      return true;
    };
    return { named, sure };
  };

  test("is asked about before it goes with a project", async () => {
    const { named, sure } = agreeing(() =>
      company.controls.seed("tasks", [
        { id: "t3", text: "자막", proj: "p1", created: "2026-03-02", owner: PM },
      ]),
    );
    expect(await delProject({ id: "p1" }, sure)).toMatchObject({ n: 3, fail: [] });
    expect(named.map((all) => all.includes("t3"))).toEqual([false, true]);
    expect(onServer().filter((one) => one.startsWith("tasks/"))).toEqual([]);
  });

  test("is asked about before a task takes its project along", async () => {
    const task = { created: "2026-03-02", owner: PM, proj: "p2" };
    company.controls.seed("projects", [{ id: "p2", title: "여름 캠페인" }]);
    company.controls.seed(
      "tasks",
      ["t8", "t9"].map((id) => ({ ...task, id, text: id })),
    );
    await readAll();
    const { named, sure } = agreeing(() => delTask({ id: "t9" }));
    expect(await delTask({ id: "t8" }, sure)).toMatchObject({ fail: [] });
    expect(named).toEqual([["t8"], ["p2", "t8"]]);
    expect(onServer()).not.toContain("projects/p2");
  });
});

describe("a project", () => {
  test("goes with everything but the signed contract, and comes back whole, twice", async () => {
    const before = onServer();
    for (const round of [1, 2]) {
      expect(await delProject(DB.projects[0])).toEqual({ n: 2, sk: 1, fail: [] });
      expect(onServer()).toEqual(["crm/b1", "files/f1", "acts/a1", "contracts/signed"]);
      expect(DB.files).toMatchObject([{ id: "f1", task: null, proj: null }]);
      const [entry] = trashList();
      const restored = await trashRestore(entry?.id ?? "");
      expect(restored.done.map(({ coll, n }) => `${coll} ${n}`)).toEqual([
        "projects 1",
        "tasks 2",
        "sketches 1",
        "scripts 1",
        "contracts 1",
        "campaigns 2",
      ]);
      expect(onServer().sort()).toEqual(before.sort());
      await readAll();
      const outcome: Outcome = await change("tasks", "t1", (task) => {
        task.memo = `${round}번째`;
      });
      expect(outcome).toBe("taken");
    }
    expect((await trashRestore(trashList()[0]?.id ?? "")).skipped).toBe(8);
  });

  test("leaves a script that another film uses", async () => {
    const { controls } = company;
    controls.seed("scripts", [{ id: "lent", crm: "b1", proj: "p1", owner: PM }]);
    controls.seed("campaigns", [{ id: "other", crm: "b1", script: "lent" }]);
    await readAll();
    await delProject(DB.projects[0]);
    expect(DB.scripts).toMatchObject([{ id: "lent", proj: null }]);
    await trashRestore(trashList()[0]?.id ?? "");
    expect(DB.scripts.find(({ id }) => id === "lent")).toMatchObject({ proj: "p1" });
  });

  test("stays whole when one of its collections cannot be read, or a part is not the person's to delete", async () => {
    company.controls.disturb({ path: "/records/scripts", status: 503 });
    expect((await delProject(DB.projects[0]))?.why).toContain("읽지 못해");
    await signIn(MEMBER);
    expect((await delProject(DB.projects[0]))?.why).toContain("지울 수 없는");
    expect(onServer()).toContain("projects/p1");
    expect(DB.tasks).toHaveLength(2);
  });
});

test("the last task takes its project along, unless something else hangs on that", async () => {
  const { controls } = company;
  expect(await delTask(DB.tasks.find(({ id }) => id === "t1"))).toEqual({ un: 1, f: 1, fail: [] });
  expect(onServer()).not.toContain("sketches/s1");
  expect(DB.files).toMatchObject([{ id: "f1", task: null, proj: "p1" }]);
  await delTask({ id: "t2" });
  expect(onServer()).toContain("projects/p1");

  const task = { proj: "p2", created: "2026-03-02", owner: PM };
  controls.seed("projects", [{ id: "p2", title: "여름", assignee: PM }]);
  controls.seed("tasks", [{ id: "t3", text: "추가", ...task }]);
  await readAll();
  // A colleague adds one before this page hears of it.
  controls.seed("tasks", [{ id: "t4", text: "또", ...task }]);
  await delTask({ id: "t3" });
  expect(onServer()).toContain("projects/p2");
  await delTask({ id: "t4" });
  expect(onServer()).not.toContain("projects/p2");
  expect(trashList().map(({ label }) => label)).toEqual(["또", "추가", "편집", "촬영"]);
});

test("the last task leaves a project behind that is not the person's to delete", async () => {
  company.controls.seed("projects", [{ id: "p2", title: "여름 캠페인", assignee: PM, pm: PM }]);
  company.controls.seed("tasks", [
    { id: "own", text: "섭외", proj: "p2", created: "2026-03-02", owner: MEMBER, by: MEMBER },
  ]);
  await signIn(MEMBER);
  expect(await delTask({ id: "own" })).toMatchObject({ fail: [] });
  expect(onServer()).toContain("projects/p2");
  expect(onServer()).not.toContain("tasks/own");
});

test.each([
  ["once the server has heard of it", () => flushUnsent()],
  [
    "though its window closed before the server answered",
    async () => {
      await signIn();
      await company.controls.requestAs(PM, "DELETE", "/records/tasks/t1");
      await settleLast();
    },
  ],
])("a deleted task's appointment leaves the calendar too, %s", async (_, goOn) => {
  const removed = vi.fn(async () => Response.json({ ok: true }));
  vi.stubGlobal("fetch", removed);
  await change("tasks", "t1", (task) => {
    task.gcalId = "event-1";
  });
  const body = errorEnvelope(ERROR_CODES.READ_ONLY, "");
  company.controls.disturb({ path: "/records/tasks/t1", method: "DELETE", status: 503, body });
  await delTask({ id: "t1" });
  expect(removed).not.toHaveBeenCalled();
  await goOn();
  vi.unstubAllGlobals();
  expect(removed.mock.calls).toMatchObject([
    [expect.stringContaining("/remove"), { body: expect.stringContaining("event-1") }],
  ]);
});

test("sketches leave the checklist of their task, and others with the same words stay in it", async () => {
  const [note] = DB.sketches;
  await changeAll((step) => {
    if (note) step.add("sketches", { ...note, id: "s2", at: "2026-03-03T00:00:00Z" });
    step.change("tasks", "t1", ({ subs }) => void subs.push({ t: "소품", done: true }));
  });
  expect(await delSketches(["s1"])).toEqual({ n: 1, fail: [] });
  expect(DB.tasks.find(({ id }) => id === "t1")?.subs).toEqual([{ t: "소품", done: true }]);
  expect(await delSketches(["none"])).toEqual({ n: 0, fail: [] });
  await delSketches(["s2"]);
  expect(trashList().map(({ label }) => label)).toEqual(["스케치 2개"]);
});

test("a delete that is taken back while nobody knows whether it arrived will be put right by itself", async () => {
  const body = errorEnvelope(ERROR_CODES.INTERNAL, "");
  company.controls.disturb({ path: "/records/sketches/s1", method: "DELETE", status: 500, body });
  void delSketches(["s1"]);
  await expect.poll(() => company.controls.requests().at(-1)?.status).toBe(500);
  company.controls.freeze(true);
  const restored = await trashRestore(trashList()[0]?.id ?? "");
  expect(restored.why).toBe("서버가 아직 못 받았어요 — 계속 다시 보내는 중이에요");
  expect(DB.sketches).toHaveLength(1);
});

test("a step over several records is done only when the server has taken every part", async () => {
  const step = (memo: string) =>
    changeAll(({ change }) => {
      change("crm", "b1", (brand) => void Object.assign(brand, { memo }));
      change("tasks", "t1", (task) => void Object.assign(task, { memo }));
    });
  const refuse = (status: number, code: (typeof ERROR_CODES)[keyof typeof ERROR_CODES]) =>
    company.controls.disturb({ path: "/tasks/t1", method: "PATCH", status, body: errorEnvelope(code, "") });
  refuse(403, ERROR_CODES.FORBIDDEN);
  expect(await step("하나")).toBe("refused");
  refuse(503, ERROR_CODES.READ_ONLY);
  expect(await step("둘")).toBe("waiting");
  expect(await step("셋")).toBe("taken");
});

test("an advertiser goes alone: what named it stays without it, and activities of colleagues as they are", async () => {
  const { controls } = company;
  controls.seed("crm", [{ id: "b1", brand: "별빛", owner: MEMBER }]);
  controls.seed("proposals", [{ id: "o1", brand: "별빛", crm: "b1", owner: MEMBER }]);
  controls.seed("files", [{ id: "f1", type: "file", name: "콘티", crm: "b1" }]);
  controls.seed("acts", [{ id: "a2", type: "memo", crm: "b1", at: "2026-03-03T00:00:00Z" }], MEMBER);
  await signIn(MEMBER);
  expect(await delCrm(DB.crm[0])).toMatchObject({ proj: 1, prop: 1, file: 1, act: 1, stay: 1, fail: [] });
  await readAll();
  expect(DB.crm).toEqual([]);
  const links = [...DB.projects, ...DB.proposals, ...DB.files, ...DB.acts].map(({ id, crm }) => [id, crm]);
  expect(Object.fromEntries(links)).toEqual({ p1: null, o1: null, f1: null, a1: "b1", a2: null });
});

test("an advertiser's page is closed before its last round or the advertiser goes, or all of it stays", async () => {
  const { controls } = company;
  controls.seed("campaigns", [{ id: "r1", crm: "b1", proj: "p1", round: "1차" }]);
  await signIn();
  const boards = publicCommands(server.client as ApiBackend);
  Object.assign(server.client ?? {}, boards);
  const isOpen = async () => !!(await boards.crmBoard("b1")).board;
  await boards.publishCrmBoard("b1", { brand: "별빛", contact: "", rows: [{ campaignId: "r1" }] });
  for (const remove of [() => delProject(DB.projects[0]), () => delCrm(DB.crm[0])]) {
    controls.disturb({ path: "/crm/b1/board", method: "DELETE", status: 503, times: 9 });
    expect((await remove())?.why).toContain("광고주 화면을 닫지 못해");
    controls.calm();
  }
  expect([DB.projects.length, DB.crm.length, await isOpen()]).toEqual([1, 1, true]);
  await delProject(DB.projects[0]);
  expect([DB.campaigns.length, await isOpen()]).toEqual([0, false]);
});

test("a delete question promises a way back only where this device can keep a copy", async () => {
  const ask = () => {
    document.body.replaceChildren();
    void askDelete("업무", { task: DB.tasks[0] });
    return document.body.textContent;
  };
  expect(ask()).toContain("지운 자료는 되살릴 수 있어요.");
  const full = vi.spyOn(device, "setText").mockReturnValue(false);
  const warned = ask();
  full.mockRestore();
  expect(warned).toContain("지우면 되살릴 수 없습니다");
  expect(warned).not.toContain("되살릴 수 있어요");
});
