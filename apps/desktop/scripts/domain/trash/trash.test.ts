// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { Seed } from "../../../../../company-server/seed";
import { createServer } from "../../../../../company-server/server";
import {
  type Contract,
  type ContractTemplate,
  ERROR_CODES,
  errorEnvelope,
  type PageRecords,
} from "../../../../../contracts";
import { readAll, settleLast, sitDown } from "../../../../../tests/sit-down";
import { device } from "../../base/device";
import { hooks } from "../../core/hooks";
import { newStaff } from "../../core/people";
import { change, flushUnsent, hasUnsaved } from "../../core/records/save";
import { type Collection, DB, find, S } from "../../core/store";
import {
  keepWriting,
  trashChanges,
  trashDrop,
  trashHasRoom,
  trashList,
  trashPush,
} from "../../core/trash/list";
import { delCrm, delProject, delTask } from "../deletes";
import { ceoId } from "../team/org";
import { restoreChanges, trashRestore } from "./restore";
import { throwAway } from "./throw-away";

const [PM, MEMBER, OTHER] = ["100001", "100002", "100003"];
let company: ReturnType<typeof createServer>;

beforeEach(async () => {
  localStorage.clear();
  company = createServer({ example: false });
  const { controls } = company;
  controls.seed("staff", [
    newStaff({ id: PM, name: "윤하린", perm: "pm", workEmail: "harin@x.kr" }),
    newStaff({ id: MEMBER, name: "서도윤", menus: ["contract"], workEmail: "doyun@x.kr" }),
    newStaff({ id: OTHER, name: "강서준", perm: "pm", workEmail: "seojun@x.kr" }),
  ]);
  controls.seed("crm", [{ id: "b1", brand: "별빛" }]);
  await sitDown(company, PM);
});

const newest = () => trashList()[0]?.id ?? "";
const throwOut = <C extends Collection>(name: C, id: string) =>
  throwAway({ kind: name, label: id, contents: { [name]: find(name, id) } });
const colleague = (method: string, path: string, body?: object) =>
  company.controls.requestAs(OTHER, method, `/records/${path}`, body);

test("the newest state comes back, with words that this computer alone has", async () => {
  const copy = () => ({ kind: "crm", label: "별빛", contents: { crm: find("crm", "b1") } });
  Object.assign(find("crm", "b1") ?? {}, { memo: "아직 안 보낸 글" });
  await delCrm({ id: "b1" }, copy());
  const entry = newest();
  await trashRestore(entry);
  await colleague("PATCH", "crm/b1", { contact: "박하늘", memo: "동료가 고친 글" });
  await colleague("DELETE", "crm/b1");
  await readAll();
  expect(await trashRestore(entry)).toMatchObject({ ok: true });
  expect(find("crm", "b1")).toMatchObject({ contact: "박하늘", memo: "동료가 고친 글" });

  Object.assign(find("crm", "b1") ?? {}, { memo: "다시 안 보낸 글" });
  await delCrm({ id: "b1" }, copy());
  await trashRestore(newest());
  await readAll();
  expect(find("crm", "b1")).toMatchObject({ contact: "박하늘", memo: "다시 안 보낸 글" });
});

test("what the server refuses to delete leaves no copy, and keeps what leads to it", async () => {
  company.controls.seed("projects", [{ id: "p1", title: "봄", assignee: PM, pm: PM }]);
  company.controls.seed("tasks", [
    { id: "t1", text: "촬영", proj: "p1", owner: MEMBER, created: "2026-03-02" },
    { id: "t2", text: "편집", proj: "p1", owner: MEMBER, created: "2026-03-02" },
  ]);
  await sitDown(company, MEMBER);
  const contents = { project: find("projects", "p1"), tasks: [find("tasks", "t2")] };
  const outcome = await throwAway({ kind: "project", label: "봄", contents }, (step) => {
    step.change("tasks", "t1", (task) => {
      task.proj = null;
    });
    step.remove("tasks", "t2");
    step.remove("projects", "p1");
  });
  expect(outcome).toBe("refused");
  expect(trashList().map(({ payload }) => payload)).toMatchObject([{ project: [], tasks: [{ id: "t2" }] }]);
  await readAll();
  expect(find("tasks", "t1")).toMatchObject({ proj: "p1" });
  await throwOut("projects", "p1");
  expect(trashList()).toHaveLength(1);
});

test.each([
  ["is refused then, and leaves no copy either", 0, () => flushUnsent()],
  [
    "has not arrived when the next window looks, which leaves the copy to whoever may still send it",
    1,
    async () => {
      await sitDown(company, MEMBER);
      await settleLast();
    },
  ],
])("a delete has to wait and %s", async (_, copies, goOn) => {
  const { controls } = company;
  controls.seed("projects", [{ id: "p1", title: "봄", assignee: PM, pm: PM }]);
  controls.seed("tasks", [{ id: "t1", text: "촬영", proj: "p1", owner: MEMBER, created: "2026-03-02" }]);
  await sitDown(company, MEMBER);
  const body = errorEnvelope(ERROR_CODES.READ_ONLY, "");
  controls.disturb({ method: "DELETE", path: "/records/projects", status: 503, body });
  const contents = { project: find("projects", "p1") };
  const outcome = await throwAway({ kind: "project", label: "봄", contents }, (step) => {
    step.change("tasks", "t1", (task) => {
      task.proj = null;
    });
    step.remove("projects", "p1");
  });
  expect([outcome, trashList().length]).toEqual(["waiting", 1]);
  await goOn();
  await expect.poll(() => trashList().length).toBe(copies);
  await flushUnsent();
  await readAll();
  expect([find("projects", "p1")?.title, find("tasks", "t1")?.proj]).toEqual(["봄", "p1"]);
});

test("a part that comes back leads nowhere else", async () => {
  company.controls.seed("projects", [{ id: "p1", title: "봄", assignee: PM }]);
  company.controls.seed("tasks", [{ id: "t1", text: "촬영", proj: "p1", owner: PM, created: "2026-03-02" }]);
  company.controls.seed("files", [{ id: "f1", type: "file", name: "콘티", proj: "p1", task: "t1" }]);
  await readAll();
  await delProject({ id: "p1" });
  expect(await trashRestore(newest(), "tasks")).toMatchObject({ links: 1 });
  expect(find("files", "f1")).toMatchObject({ task: "t1", proj: null });
  await trashRestore(newest());
  expect(find("files", "f1")).toMatchObject({ task: "t1", proj: "p1" });
});

const unit = (id: string, who: string[], ranks: PageRecords["org"]["ranks"] = {}): Seed<"org"> => ({
  ...{ id, n: id, parent: null, perm: "member", ranks },
  jobs: [{ id, n: id, who, pm: who[0] ?? null }],
});

test("whoever comes back leaves their address and the last word to those who have them by now", async () => {
  company.controls.seed("org", [unit("lead", [MEMBER, OTHER], { [MEMBER]: "ceo" }), unit("shop", [PM])]);
  await readAll();
  await throwOut("org", "lead");
  const lead = newest();
  await throwOut("staff", OTHER);
  const person = newest();
  expect([await restoreChanges(lead), await restoreChanges(person)]).toEqual([
    ["그 사이 나간 1명은 맡았던 일에서 빠집니다."],
    [],
  ]);

  await change("org", "shop", (one) => void Object.assign(one, { ranks: { [PM]: "ceo" } }));
  await change("staff", MEMBER, (one) => void Object.assign(one, { workEmail: "seojun@x.kr" }));
  expect(await restoreChanges(person)).toEqual([
    "강서준 님의 주소는 이제 서도윤 님이 써서, 주소 없이 돌아옵니다.",
  ]);
  expect(await restoreChanges(lead)).toContain(
    "대표는 이제 윤하린 님이라, 서도윤 님은 대표 직함 없이 돌아옵니다.",
  );
  for (const entry of [lead, person]) await trashRestore(entry);
  await readAll();
  expect([find("org", "lead")?.jobs[0]?.who, find("org", "lead")?.ranks, ceoId()]).toEqual([
    [MEMBER],
    {},
    PM,
  ]);
  expect(find("staff", OTHER)?.workEmail).toBe("");
});

test("a contract brings its template along, or its person reads that it will not", async () => {
  const { controls } = company;
  controls.seed("ctTemplates", [{ id: "own", name: "우리 틀", body: "<p>우리 글</p>" }], PM);
  controls.seed("contracts", [{ id: "k1", company: "별빛", tpl: "own" }], MEMBER);
  await sitDown(company, MEMBER);
  await throwOut("contracts", "k1");
  await colleague("DELETE", "ctTemplates/own");
  expect(await restoreChanges(newest())).toEqual([
    "「우리 틀」 틀이 지워져서, 계약서가 기본 틀의 글로 나옵니다.",
  ]);
  await sitDown(company, PM);
  expect(await restoreChanges(newest())).toEqual([]);
  expect(await trashRestore(newest())).toMatchObject({ done: [{ coll: "contracts", n: 1 }] });
  expect(find("ctTemplates", "own")?.body).toBe("<p>우리 글</p>");
});

test("on a shared computer, a PM sees of a colleague's trash what they could see before", async () => {
  const mine = { owner: MEMBER, owners: [MEMBER], created: "2026-03-02" };
  company.controls.seed("projects", [{ id: "p1", title: "봄", assignee: MEMBER }], MEMBER);
  company.controls.seed(
    "tasks",
    [
      { id: "t1", text: "병원", private: true, ...mine },
      { id: "t2", text: "선물", private: true, proj: "p1", ...mine },
      { id: "t3", text: "촬영", proj: "p1", ...mine },
    ],
    MEMBER,
  );
  await sitDown(company, MEMBER);
  await delTask({ id: "t1" });
  await delProject({ id: "p1" });
  expect(trashList().map(({ label }) => label)).toEqual(["봄", "병원"]);
  await sitDown(company, PM);
  expect(trashList()).toMatchObject([{ label: "봄", payload: { tasks: [{ id: "t3" }] } }]);
  expect(JSON.stringify(trashList())).not.toContain("선물");
  S.me = MEMBER;
  expect(JSON.stringify(trashList())).toContain("선물");
});

test("a PM who brings a colleague's delete back sends none of the words that the server never had", async () => {
  await sitDown(company, OTHER);
  keepWriting({ why: "refused", name: "crm", record: { id: "b1", memo: "거절된 글" }, fields: ["memo"] });
  Object.assign(find("crm", "b1") ?? {}, { memo: "아직 안 보낸 글" });
  await throwOut("crm", "b1");
  await sitDown(company, PM);
  expect(trashList().map(({ kind }) => kind)).toEqual(["crm"]);
  await trashRestore(newest());
  expect(find("crm", "b1")).toMatchObject({ brand: "별빛", memo: "" });
  // They wait for their writer.
  await sitDown(company, OTHER);
  await trashRestore(newest());
  expect(find("crm", "b1")).toMatchObject({ memo: "아직 안 보낸 글" });
});

test("old copies make room for new ones, and a delete learns before whether there is any", () => {
  const { setText } = device;
  const held = () => (device.text("kvos_trash_v1") ?? "").length;
  const small = vi
    .spyOn(device, "setText")
    .mockImplementation(
      (key, text) => text.length + (key.endsWith("probe") ? held() : 0) <= 2_000 && setText(key, text),
    );
  const brand = (id: string, letters: number) => ({ crm: { id, memo: "글".repeat(letters) } });
  for (const id of ["old", "older", "new"]) expect(trashPush("crm", id, brand(id, 800))).toBe(true);
  expect(trashList().map(({ label }) => label)).toEqual(["new", "older"]);
  expect([trashHasRoom(brand("next", 1_600)), trashHasRoom(brand("huge", 2_100))]).toEqual([true, false]);
  expect(trashPush("crm", "huge", brand("huge", 2_100))).toBe(false);
  expect(trashList()).toHaveLength(2);

  // Its template finds none, and the copy alone does.
  DB.ctTemplates.push({ id: "own", body: "글".repeat(2_000) } as ContractTemplate);
  DB.contracts.push({ id: "k1", tpl: "own" } as Contract);
  void throwOut("contracts", "k1");
  expect(trashList()[0]).toMatchObject({ label: "k1", payload: { contracts: { id: "k1" } } });
  small.mockRestore();
});

test("holds 20 deletes for 30 days; unsent writing pushes none of them out", () => {
  vi.useFakeTimers({ now: Date.parse("2026-03-01") });
  trashPush("crm", "오래된 것", { crm: { id: "old" } });
  vi.setSystemTime(Date.parse("2026-03-31T00:00:01Z"));
  for (let n = 0; n < 21; n++) trashPush("crm", `${n}`, { crm: { id: `${n}` } });
  for (let n = 0; n < 30; n++)
    keepWriting({ why: "refused", name: "crm", record: { id: `w${n}` }, fields: ["memo"] });
  vi.useRealTimers();
  expect(trashList()).toHaveLength(50);
  expect(trashList().filter(({ fields }) => !fields)).toHaveLength(20);
  expect(trashList().some(({ label }) => label === "0" || label === "오래된 것")).toBe(false);
  S.me = MEMBER;
  expect(trashList()).toEqual([]);
});

test("lets refused writing take the place of old copies, and counts as unsaved what finds none", () => {
  const { setText } = device;
  let room = 1_700;
  const small = vi
    .spyOn(device, "setText")
    .mockImplementation((key, text) => text.length <= room && setText(key, text));
  const refuse = (id: string) =>
    keepWriting({ why: "refused", name: "crm", record: { id, memo: "글".repeat(500) }, fields: ["memo"] });
  const kinds = () => trashList().map(({ kind }) => kind);
  for (const id of ["old", "new"]) trashPush("crm", id, { crm: { id, memo: "글".repeat(500) } });
  refuse("b1");
  expect([kinds(), trashList()[1]?.label, hasUnsaved()]).toEqual([["refused", "crm"], "new", false]);
  for (const id of ["b2", "b3"]) refuse(id);
  expect([kinds(), hasUnsaved()]).toEqual([["refused", "refused", "refused"], true]);
  room = 9_000;
  trashDrop("none");
  expect([kinds().length, hasUnsaved()]).toEqual([3, false]);
  small.mockRestore();
});

test("gives back just what a step over many records has changed", async () => {
  company.controls.seed("crm", [{ id: "b2", brand: "달빛", memo: "원래" }]);
  await readAll();
  trashPush(
    "crm",
    "정리",
    {
      crm: [
        { id: "b2", memo: "원래" },
        { id: "none", memo: "" },
      ],
    },
    { fields: ["memo"] },
  );
  await change("crm", "b2", (brand) => void Object.assign(brand, { memo: "바꿈", brand: "새 이름" }));
  expect(await trashRestore(trashList()[0]?.id ?? "")).toMatchObject({ done: [{ coll: "crm", n: 1 }] });
  expect(DB.crm.map(({ id, brand, memo }) => [id, brand, memo])).toContainEqual(["b2", "새 이름", "원래"]);
  expect(trashList()[0]).toMatchObject({ kind: "swapped", payload: { crm: { memo: "바꿈" } } });
});

test("keeps words about a performer without their telephone number and address", async () => {
  const person = { phone: "01012345678", address: "예시구 모델로 8" };
  company.controls.seed("influencers", [{ id: "i1", name: "소담", note: "오전 촬영", ...person }]);
  await readAll();
  const record = find("influencers", "i1") as PageRecords["influencers"];
  keepWriting({ why: "replaced", name: "influencers", record: { ...record }, fields: ["note"] });
  await change("influencers", "i1", (one) => void Object.assign(one, { note: "오후 촬영" }));
  await trashRestore(newest());
  expect(find("influencers", "i1")).toMatchObject({ note: "오전 촬영", ...person });
  expect(trashList().map(({ payload }) => payload)).toEqual([
    { influencers: { id: "i1", name: "소담", note: "오후 촬영" } },
    { influencers: { id: "i1", name: "소담", note: "오전 촬영" } },
  ]);
});

test("takes an import back, and leaves what colleagues have made of it since", async () => {
  const ids = ["b2", "b3", "b4", "b5"];
  company.controls.seed(
    "crm",
    ids.map((id) => ({ id, brand: id, stage: "nego" as const, contact: "김" })),
  );
  await readAll();
  const pairs = ids.map((id) => {
    const before = find("crm", id) as PageRecords["crm"];
    return [before, { ...before, stage: "new" as const, contact: "" }] as const;
  });
  expect(trashChanges("crm", "올리기 직전", pairs)).toBe(true);
  await change("crm", ids, (brand) => void Object.assign(brand, { stage: "new", contact: "" }));
  // This page has not heard of it yet.
  await colleague("PATCH", "crm/b2", { stage: "live" });
  await colleague("PATCH", "crm/b3", { stage: "contacted", contact: "박" });
  await colleague("PATCH", "crm/b4", { memo: "통화함" });
  expect(await trashRestore(newest())).toMatchObject({
    ok: true,
    done: [{ coll: "crm", n: 3 }],
    rewritten: 3,
  });
  await readAll();
  expect(ids.map((id) => find("crm", id)).map((one) => [one?.stage, one?.contact, one?.memo])).toEqual([
    ["live", "김", ""],
    ["contacted", "박", ""],
    ["nego", "김", "통화함"],
    ["nego", "김", ""],
  ]);

  // Whoever wants the import after all takes nothing from them either.
  await colleague("PATCH", "crm/b5", { stage: "live" });
  expect(await trashRestore(newest())).toMatchObject({ done: [{ coll: "crm", n: 1 }], rewritten: 1 });
  await readAll();
  expect(ids.map((id) => find("crm", id)?.stage)).toEqual(["live", "contacted", "new", "live"]);
});

test("gives refused writing back into the living record, one entry for all of it", async () => {
  const write = (fields: object) =>
    keepWriting({
      why: "refused",
      name: "crm",
      // A colleague has renamed it since.
      record: { id: "b1", brand: "옛 이름", ...fields } as never,
      fields: Object.keys(fields),
    });
  write({ memo: "첫 줄" });
  write({ contact: "김" });
  expect(trashList()).toHaveLength(1);
  await trashRestore(trashList()[0]?.id ?? "");
  expect(DB.crm[0]).toMatchObject({ brand: "별빛", memo: "첫 줄", contact: "김" });
  expect(trashDrop(trashList()[0]?.id ?? "")).toBe(true);
  expect(await trashRestore("none")).toMatchObject({ ok: false, why: "그 항목을 못 찾았어요" });
});

test("a price that comes back reaches whoever reads the sales plan", async () => {
  company.controls.seed("rates", [{ id: "look", item: "포켓룩 메인 콘텐츠", price: 6_500_000 }]);
  await readAll();
  hooks.publishMaterials = vi.fn();
  await throwOut("rates", "look");
  await trashRestore(newest());
  expect(hooks.publishMaterials).toHaveBeenCalledWith({ prices: true });
  delete hooks.publishMaterials;
});
