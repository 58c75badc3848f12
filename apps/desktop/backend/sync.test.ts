import { beforeEach, describe, expect, test } from "vitest";
import { type Fate, type Fields, Office, type Page } from "../../../tests/office";

const KINDS = ["crm", "projects", "tasks", "files", "staff", "schedules"];
let office: Office;
let mine: Page;
let theirs: Page;

beforeEach(async () => {
  office = new Office({ "100001": "pm", "100002": "member" });
  office.server.controls.seed("crm", [
    { id: "b1", brand: "별빛", contact: "김", memo: "" },
    { id: "b2", brand: "달빛" },
  ]);
  mine = office.open(KINDS);
  theirs = office.open(KINDS, { person: "100002" });
  await during(Promise.all([mine.load(), theirs.load()]));
  for (const page of [mine, theirs]) page.writes();
});

/** Lets time pass until something is done. */
async function during<T>(work: Promise<T>, most = 60_000): Promise<T> {
  let done = false;
  const end = work.finally(() => {
    done = true;
  });
  end.catch(() => {});
  for (let waited = 0; !done && waited < most; waited += 10) await office.clock.pass(10);
  if (!done) throw new Error(`not done after ${most} ms`);
  return end;
}

/** Changes a record as a screen does. */
function edit(page: Page, name: string, id: string, fields: Partial<Fields>) {
  Object.assign(page.find(name, id) ?? {}, fields);
  return page.sync.save(name, [id]);
}

function add(page: Page, name: string, record: Fields) {
  page.records[name]?.push(record);
  return page.sync.save(name, [record.id]);
}

function remove(page: Page, name: string, id: string) {
  page.sync.remove(name, [id]);
  return page.sync.save(name, [id]);
}

/** The next requests of this method meet these fates. */
function meet(page: Page, method: string, ...fates: Fate[]) {
  page.options.fate = (request) => (request.method === method ? fates.shift() : undefined);
}

const refused = (status: number, code: string): Fate => ({ status, code });
const FORBIDDEN = refused(403, "backend/forbidden");
const BUSY = refused(503, "backend/unavailable");

describe("a change", () => {
  test("goes out alone, with its field and version, and nothing else does", async () => {
    expect(await during(edit(mine, "crm", "b1", { memo: "안녕" }))).toBe("taken");
    expect(mine.requests.map(({ method, path, body }) => [method, path, body])).toEqual([
      ["PATCH", "/records/crm/b1", '{"memo":"안녕"}'],
    ]);
    expect(await during(mine.sync.save("crm", ["b1", "b2"]))).toBe("taken");
    expect(mine.writes()).toHaveLength(1);
  });

  test("between null, false, 0 and empty text is a change", async () => {
    await during(edit(mine, "crm", "b1", { budget: 5, bizOk: true }));
    await during(edit(mine, "crm", "b1", { budget: 0, bizOk: false }));
    expect(office.record("crm", "b1")).toMatchObject({ budget: 0, bizOk: false });
  });

  test("joins a colleague's in another field, and both survive the next save of the collection", async () => {
    await during(edit(theirs, "crm", "b1", { contact: "박" }));
    expect(await during(edit(mine, "crm", "b1", { memo: "전화함" }))).toBe("taken");
    await during(edit(mine, "crm", "b2", { memo: "다른 곳" }));
    expect(office.record("crm", "b1")).toMatchObject({ contact: "박", memo: "전화함" });
    expect(mine.find("crm", "b1")).toMatchObject({ contact: "박", memo: "전화함" });
    expect(mine.lost).toEqual([]);
  });

  test("in a colleague's own field stands, and the colleague's text is kept", async () => {
    await during(edit(theirs, "crm", "b1", { memo: "동료가 쓴 글" }));
    expect(await during(edit(mine, "crm", "b1", { memo: "내가 쓴 글" }))).toBe("taken");
    expect(office.record("crm", "b1")?.memo).toBe("내가 쓴 글");
    expect(mine.lost).toMatchObject([
      { why: "replaced", record: { memo: "동료가 쓴 글" }, fields: ["memo"] },
    ]);
  });

  test("that both have taken back since leaves what was there before", async () => {
    await during(edit(theirs, "crm", "b1", { memo: "동료가 쓴 글" }));
    Object.assign(mine.find("crm", "b1") ?? {}, { memo: "내가 쓴 글" });
    await during(mine.sync.read("crm"));
    await during(edit(theirs, "crm", "b1", { memo: "" }));
    Object.assign(mine.find("crm", "b1") ?? {}, { memo: "" });
    await during(mine.sync.read("crm"));
    expect(await during(edit(mine, "crm", "b1", { contact: "박" }))).toBe("taken");
    expect(office.record("crm", "b1")).toMatchObject({ memo: "", contact: "박" });
    expect(mine.find("crm", "b1")?.memo).toBe("");
  });

  test("typed while the one before is on its way follows it", async () => {
    meet(mine, "PATCH", { delay: 500 });
    const first = edit(mine, "crm", "b1", { memo: "하나" });
    await office.clock.pass(300);
    const second = edit(mine, "crm", "b1", { memo: "둘" });
    expect(await during(Promise.all([first, second]))).toEqual(["taken", "taken"]);
    expect(office.record("crm", "b1")?.memo).toBe("둘");
  });

  test("only in what lives in the window sends nothing and stays", async () => {
    expect(await during(edit(mine, "crm", "b1", { updated: "2026-08-05" }))).toBe("taken");
    await during(edit(mine, "crm", "b1", { memo: "글" }));
    expect(mine.writes()).toEqual(["PATCH crm/b1 200"]);
    expect(mine.find("crm", "b1")?.updated).toBe("2026-08-05");
  });

  test("before thousands of imported rows is not kept waiting by them", async () => {
    const rows = Array.from({ length: 1000 }, (_, row) => ({ id: `row${row}`, brand: `행 ${row}` }));
    mine.records.crm?.push(...rows);
    void mine.sync.save(
      "crm",
      rows.map(({ id }) => id),
    );
    await office.clock.pass(2_000);
    const asked = office.clock.now();
    expect(await during(edit(mine, "crm", "b1", { memo: "급함" }))).toBe("taken");
    expect(office.clock.now() - asked).toBeLessThan(1_000);
    expect(mine.sync.isBusy()).toBe(true);
  });
});

describe("reading", () => {
  test("a first list that breaks off goes on where it ended, and whoever asks meanwhile gets that one", async () => {
    office.server.controls.seed(
      "proposals",
      Array.from({ length: 35 }, (_, at) => ({ id: `p${at}`, brand: "별빛" })),
    );
    const page = office.open(["proposals"]);
    const fates: (Fate | undefined)[] = [undefined, undefined, undefined, { lose: "reply" }, BUSY];
    page.options.fate = () => fates.shift();
    const both = Promise.allSettled([page.sync.read("proposals"), page.sync.read("proposals")]);
    expect((await during(both)).map(({ status }) => status)).toEqual(["rejected", "rejected"]);
    expect(page.sync.isLoaded("proposals")).toBe(false);
    await office.clock.pass(60_000);
    expect(page.records.proposals).toHaveLength(35);
    // The place in the server's history, then four pages, of which the third was asked for three times.
    expect(page.requests).toHaveLength(7);
  });

  test("a list full of pictures comes whole once, then what has changed, and whole again where a look fails", async () => {
    const { controls } = office.server;
    const add = (...ids: string[]) =>
      controls.seed(
        "proposals",
        ids.map((id) => ({ id, brand: "별빛" })),
      );
    const change = (method: string, path: string, body?: object) =>
      controls.requestAs("100001", method, `/records/proposals/${path}`, body);
    const page = office.open(["proposals"]);
    const asked = async (meanwhile?: () => Promise<unknown>) => {
      page.requests.length = 0;
      void page.sync.read("proposals");
      await office.clock.pass(3_200);
      await meanwhile?.();
      await office.clock.pass(30_000);
      return page.requests.map(({ path }) => path.replace("/records/proposals", "")).sort();
    };
    const shown = () => page.records.proposals?.map(({ id, brand }) => `${id} ${brand}`).sort();
    add("p1", "p2", "p3");
    expect(await asked()).toEqual(["/events", "?limit=10"]);

    await change("PATCH", "p1", { brand: "새벽" });
    await change("DELETE", "p2");
    await change("DELETE", "p3");
    await change("POST", "p3/restore");
    add("p4");
    const late = () => change("PATCH", "p1", { brand: "저녁" });
    expect(await asked(late)).toEqual(["/events", "/p1", "/p2", "/p3", "/p4"]);
    expect(shown()).toEqual(["p1 새벽", "p3 별빛", "p4 별빛"]);
    expect(await asked()).toEqual(["/events", "/p1"]);
    expect(shown()).toEqual(["p1 저녁", "p3 별빛", "p4 별빛"]);

    await change("PATCH", "p4", { brand: "한낮" });
    page.options.fate = ({ path }) => (path.endsWith("/p4") ? BUSY : undefined);
    expect(await asked()).toEqual(["/events", "/events", "/p4", "?limit=10"]);
    expect(shown()).toEqual(["p1 저녁", "p3 별빛", "p4 한낮"]);
  });

  test("goes on to the end of a list that the server gives in parts", async () => {
    const many = Array.from({ length: 2500 }, (_, at) => ({ id: `many${at}`, brand: `브랜드 ${at}` }));
    office.server.controls.seed("crm", many);
    await during(mine.sync.read("crm"));
    expect(new Set(mine.records.crm?.map(({ id }) => id)).size).toBe(2502);
  });

  test("that failed deletes nothing at the next save", async () => {
    const late = office.open(["crm"], { fate: ({ method }) => (method === "GET" ? BUSY : undefined) });
    await expect(during(late.load())).rejects.toThrow();
    expect(await during(add(late, "crm", { id: "b3", brand: "새벽" }))).toBe("taken");
    expect(await during(add(late, "crm", { id: "b4", brand: "아침" }))).toBe("taken");
    expect(late.writes()).toEqual(["POST crm 200", "POST crm 200"]);
    late.options.fate = undefined;
    await office.clock.pass(21_000);
    expect(late.records.crm).toHaveLength(4);
  });

  test("leaves what is being typed, deleted and added here alone", async () => {
    await during(edit(theirs, "crm", "b1", { contact: "박" }));
    Object.assign(mine.find("crm", "b1") ?? {}, { memo: "쓰는 중" });
    mine.records.crm?.push({ id: "b3", brand: "새벽" });
    mine.sync.remove("crm", ["b2"]);
    await during(mine.sync.read("crm"));
    expect(mine.records.crm?.map(({ id, memo, contact }) => [id, memo, contact])).toEqual([
      ["b1", "쓰는 중", "박"],
      ["b3", undefined, undefined],
    ]);
  });

  test("that began before a delete does not bring the record back", async () => {
    mine.options.fate = ({ method }) => (method === "GET" ? { back: 5_000 } : undefined);
    const slow = mine.sync.read("crm");
    await office.clock.pass(100);
    expect(await during(remove(mine, "crm", "b2"), 2_000)).toBe("taken");
    await during(slow);
    expect(mine.records.crm?.map(({ id }) => id)).toEqual(["b1"]);
  });

  test("shows nothing that came and went while it was on its way", async () => {
    await during(add(theirs, "crm", { id: "b3", brand: "새벽" }));
    meet(mine, "GET", { back: 3_000 });
    const list = mine.sync.read("crm");
    await office.clock.pass(100);
    await during(remove(theirs, "crm", "b3"));
    await during(mine.sync.read("crm", new Map([["b3", null]])));
    await during(list);
    expect(mine.find("crm", "b3")).toBeUndefined();
  });

  test("that was overtaken by a newer one shows nothing that has gone since", async () => {
    await during(add(theirs, "crm", { id: "b3", brand: "새벽" }));
    meet(mine, "GET", { back: 5_000 }, {});
    const slow = mine.sync.read("crm");
    await office.clock.pass(100);
    await during(remove(theirs, "crm", "b3"));
    mine.sync.outdate();
    await during(mine.sync.read("crm"));
    await during(slow);
    expect(mine.records.crm?.map(({ id }) => id)).toEqual(["b1", "b2"]);
    expect(mine.sync.isOutdated("crm")).toBe(false);
  });

  test("of a record after a conflict shows nothing older than a list that came before its answer", async () => {
    await during(edit(theirs, "crm", "b1", { memo: "글" }));
    meet(mine, "GET", { back: 5_000 });
    const saved = edit(mine, "crm", "b1", { memo: "글" });
    await office.clock.pass(1_000);
    await during(edit(theirs, "crm", "b1", { contact: "박" }));
    await during(mine.sync.read("crm"));
    expect(await during(saved)).toBe("taken");
    expect(mine.find("crm", "b1")?.contact).toBe("박");
  });

  test("looks again at a few records, with one's own words in them, or says that it could not", async () => {
    await during(edit(mine, "crm", "b1", { contact: "박" }));
    await during(remove(mine, "crm", "b2"));
    await during(add(mine, "crm", { id: "b3", brand: "새벽" }));
    Object.assign(theirs.find("crm", "b1") ?? {}, { memo: "쓰는 중" });
    theirs.records.crm?.push({ id: "fresh", brand: "나만 아는 곳" });
    await during(theirs.sync.readThese("crm", ["b1", "b2", "b3", "fresh"]));
    expect(theirs.records.crm?.map(({ id, memo, contact }) => [id, memo, contact])).toEqual([
      ["b1", "쓰는 중", "박"],
      ["fresh", undefined, undefined],
      ["b3", "", ""],
    ]);
    expect(theirs.requests.every(({ path }) => /crm\/b\d$/.test(path))).toBe(true);
    // A page that has just begun reads no whole list for it.
    const fresh = office.open(["crm"]);
    await during(fresh.sync.readThese("crm", ["b1"]));
    expect([fresh.records.crm?.length, fresh.requests.length]).toEqual([1, 1]);
    await during(fresh.load());
    expect(fresh.records.crm).toHaveLength(2);
    theirs.options.fate = () => BUSY;
    await expect(during(theirs.sync.readThese("crm", ["b1"]))).rejects.toThrow();
  });

  test("leaves out what the server keeps back from this person, whatever they save", async () => {
    office.server.controls.seed("influencers", [{ id: "i1", name: "새봄", note: "단가 협의 중" }]);
    const page = office.open(["influencers"], { person: "100002" });
    await during(page.load());
    expect(await during(edit(page, "influencers", "i1", { name: "김새봄" }))).toBe("taken");
    expect(page.find("influencers", "i1")?.note).toBeUndefined();
    expect(office.record("influencers", "i1")).toMatchObject({ name: "김새봄", note: "단가 협의 중" });
  });

  test.each([
    ["deleted", 0],
    ["deleted and a screen had dropped", 1],
  ])("takes out what a colleague %s, and keeps what a dialog still writes", async (_, dropped) => {
    theirs.records.crm?.splice(1, dropped);
    await during(remove(mine, "crm", "b2"));
    await during(theirs.sync.read("crm"));
    expect(theirs.records.crm).toHaveLength(1);
    theirs.sync.edit("crm", "b2", (record) => void Object.assign(record, { memo: "늦은 글" }));
    expect(theirs.lost).toMatchObject([{ why: "deleted", record: { brand: "달빛" }, fields: ["memo"] }]);
    expect(theirs.cards[0]?.userMessage).toBe("수정하려는 항목을 다른 분이 삭제했어요.");
    mine.sync.edit("crm", "b2", (record) => void Object.assign(record, { memo: "글" }));
    expect(mine.lost).toEqual([]);
  });

  test("takes what a server shows that was set back to yesterday", async () => {
    for (const memo of ["하나", "둘"]) await during(edit(mine, "crm", "b1", { memo }));
    const stored = office.server.company.collections.of("crm");
    stored.put("b1", { ...stored.get("b1")?.record, version: 1, memo: "어제" });
    await during(mine.sync.read("crm"));
    expect(mine.find("crm", "b1")?.memo).toBe("어제");
  });
});

test("a record that a screen dropped from its list comes back and is not deleted", async () => {
  const unsent = edit(mine, "crm", "b1", { memo: "글" });
  mine.records.crm?.splice(0, 1);
  expect(await during(unsent)).toBe("taken");
  expect(mine.find("crm", "b1")?.memo).toBe("글");
  expect(mine.writes()).toEqual(["PATCH crm/b1 200"]);
});

describe("the answer", () => {
  test("403 puts the record back, keeps the text, and lets the others pass", async () => {
    meet(mine, "PATCH", FORBIDDEN);
    const both = [edit(mine, "crm", "b1", { memo: "안 됨" }), edit(mine, "crm", "b2", { memo: "됨" })];
    expect(await during(Promise.all(both))).toEqual(["refused", "taken"]);
    expect(mine.find("crm", "b1")?.memo).toBe("");
    expect(mine.lost).toMatchObject([{ why: "refused", record: { memo: "안 됨" }, fields: ["memo"] }]);
    expect(mine.cards.map(({ userMessage }) => userMessage)).toEqual([
      "이 항목은 저장할 수 없는 계정이에요.",
    ]);
    await office.clock.pass(60_000);
    expect(mine.writes()).toEqual(["PATCH crm/b1 403", "PATCH crm/b2 200"]);
  });

  test("403 on a new parent: it leaves, and its child is sent without the link", async () => {
    mine.options.fate = ({ method, path }) =>
      method === "POST" && path === "/records/projects" ? FORBIDDEN : undefined;
    const task = { id: "t1", text: "촬영", proj: "p1", created: "2026-03-02" };
    const outcomes = [add(mine, "tasks", task), add(mine, "projects", { id: "p1", title: "봄" })];
    expect(await during(Promise.all(outcomes))).toEqual(["taken", "refused"]);
    expect(mine.records.projects).toEqual([]);
    expect(office.record("tasks", "t1")?.proj).toBeNull();
  });

  test("400 leaves the text standing until it is changed", async () => {
    const bad = edit(mine, "crm", "b1", { budget: -5 });
    expect(await during(bad)).toBe("refused");
    await office.clock.pass(60_000);
    expect(mine.writes()).toEqual(["PATCH crm/b1 400"]);
    await during(edit(theirs, "crm", "b1", { memo: "동료" }));
    await during(mine.sync.read("crm"));
    expect(mine.find("crm", "b1")).toMatchObject({ budget: -5, memo: "동료" });
    expect(mine.sync.isBusy()).toBe(true);
    expect(await during(edit(mine, "crm", "b1", { budget: 5 }))).toBe("taken");
    expect(mine.sync.isBusy()).toBe(false);
  });

  test("400 does not hide that another record of the list is still being sent", async () => {
    await during(edit(mine, "crm", "b1", { budget: -5 }));
    expect(mine.sync.unsent()).toMatchObject([{ why: "backend/invalid-argument" }]);
    mine.options.fate = () => BUSY;
    expect(await during(edit(mine, "crm", "b2", { memo: "글" }))).toBe("waiting");
    expect(mine.sync.unsent()).toMatchObject([{ why: "backend/unavailable" }]);
  });

  test("400 keeps nobody from deleting the record, nor from taking the mistake back", async () => {
    for (const id of ["b1", "b2"]) await during(edit(mine, "crm", id, { budget: -5 }));
    expect(await during(remove(mine, "crm", "b1"))).toBe("taken");
    expect(await during(edit(mine, "crm", "b2", { budget: 0 }))).toBe("taken");
    expect(office.records("crm").map(({ id }) => id)).toEqual(["b2"]);
    expect(mine.sync.isBusy()).toBe(false);
  });

  test("404 on a change: a colleague deleted it; the text is kept and nothing brings it back", async () => {
    await during(remove(theirs, "schedules", "none"));
    await during(remove(mine, "crm", "b1"));
    expect(await during(edit(theirs, "crm", "b1", { memo: "늦은 글" }))).toBe("refused");
    expect(theirs.cards[0]?.userMessage).toBe("수정하려는 항목을 다른 분이 삭제했어요.");
    expect(theirs.lost).toMatchObject([{ why: "deleted", record: { memo: "늦은 글" } }]);
    expect(theirs.records.crm?.map(({ id }) => id)).toEqual(["b2"]);
    await office.clock.pass(60_000);
    expect(office.records("crm")).toHaveLength(1);
  });

  test("409 on a delete: the colleague's work comes back and stays", async () => {
    await during(edit(theirs, "crm", "b1", { memo: "방금 고침" }));
    expect(await during(remove(mine, "crm", "b1"))).toBe("refused");
    expect(mine.cards[0]?.userMessage).toBe("삭제하려는 항목을 다른 분이 방금 고쳤어요.");
    await office.clock.pass(60_000);
    expect(mine.find("crm", "b1")?.memo).toBe("방금 고침");
    expect(await during(remove(mine, "crm", "b1"))).toBe("taken");
  });

  test("500 lets the others go on and is tried again", async () => {
    meet(mine, "PATCH", refused(500, "backend/internal"));
    const both = [edit(mine, "crm", "b1", { memo: "하나" }), edit(mine, "crm", "b2", { memo: "둘" })];
    expect(await during(Promise.all(both))).toEqual(["taken", "taken"]);
    expect(mine.writes()).toEqual(["PATCH crm/b1 500", "PATCH crm/b2 200", "PATCH crm/b1 200"]);
    expect(mine.cards).toEqual([]);
  });

  test.each([
    ["503", BUSY],
    ["a proxy's page", { status: 502, html: true }],
    ["no answer", { lose: "request" }],
  ] as const)("%s: three attempts, one card, then again every 20 seconds", async (_name, fate) => {
    mine.options.fate = ({ method }) => (method === "PATCH" ? fate : undefined);
    const start = office.clock.now();
    expect(await during(edit(mine, "crm", "b1", { memo: "글" }))).toBe("waiting");
    await office.clock.pass(25_000);
    const attempts = mine.requests.filter(({ method }) => method === "PATCH");
    expect(attempts.map(({ at }) => Math.round((at - start) / 1000))).toEqual([0, 1, 5, 25]);
    expect(mine.cards).toHaveLength(1);
    expect(mine.sync.unsent()).toMatchObject([{ collection: "crm", tries: 2, why: "backend/unavailable" }]);
    mine.options.fate = undefined;
    await during(mine.sync.flush(), 1_000);
    expect(mine.sync.unsent()).toEqual([]);
    expect(office.record("crm", "b1")?.memo).toBe("글");
  });

  test("a firewall's page: that record waits alone with what stands in it, the others go on", async () => {
    mine.options.fate = ({ body }) => (body?.includes("<script>") ? { status: 403, html: true } : undefined);
    const stopped = [
      edit(mine, "crm", "b1", { memo: "<script>" }),
      add(mine, "crm", { id: "b3", brand: "<script>" }),
    ];
    expect(await during(edit(mine, "crm", "b2", { memo: "글" }), 1_000)).toBe("taken");
    expect(await during(Promise.all(stopped))).toEqual(["waiting", "waiting"]);
    expect(new Set(mine.cards.map(({ userMessage }) => userMessage))).toEqual(
      new Set(["저장 중 알 수 없는 문제가 생겼어요."]),
    );
    expect([mine.find("crm", "b1")?.memo, mine.find("crm", "b3")?.brand]).toEqual(["<script>", "<script>"]);
    // Written in other words it may pass: nothing of the first ones is sent again.
    expect(await during(edit(mine, "crm", "b3", { brand: "새벽" }))).toBe("taken");
    mine.options.fate = undefined;
    await office.clock.pass(21_000);
    expect(office.records("crm").map(({ memo }) => memo)).toEqual(["<script>", "글", ""]);
    expect(mine.lost).toEqual([]);
  });

  test("401 waits for the sign-in without a card, and the same person goes on", async () => {
    mine.expire();
    expect(await during(edit(mine, "crm", "b1", { memo: "글" }))).toBe("waiting");
    expect(mine.cards).toEqual([]);
    await during(edit(theirs, "crm", "b1", { contact: "박" }));
    mine.signIn();
    await during(mine.sync.flush());
    expect(office.record("crm", "b1")).toMatchObject({ memo: "글", contact: "박" });
  });
});

describe("an answer that got lost", () => {
  test("of a create: the same request again, then what was typed since", async () => {
    meet(mine, "POST", { lose: "reply" });
    const first = add(mine, "crm", { id: "b3", brand: "새벽" });
    await office.clock.pass(500);
    const second = edit(mine, "crm", "b3", { memo: "더" });
    expect(await during(Promise.all([first, second]))).toEqual(["taken", "taken"]);
    expect(office.record("crm", "b3")).toMatchObject({ brand: "새벽", memo: "더" });
    expect(mine.writes()).toEqual(["POST crm –", "POST crm 200", "PATCH crm/b3 200"]);
  });

  test("of a change that was taken back since: the server follows", async () => {
    meet(mine, "PATCH", { lose: "reply" });
    void edit(mine, "crm", "b1", { memo: "잘못" });
    await office.clock.pass(500);
    expect(await during(edit(mine, "crm", "b1", { memo: "" }))).toBe("taken");
    expect(office.record("crm", "b1")?.memo).toBe("");
  });

  test.each([
    ["arrives late", { delay: 16_000 }],
    ["the browser then sends again by itself", { again: true }],
  ] as const)("of a change that %s, under newer typing: nobody else is blamed for it", async (_how, fate) => {
    meet(mine, "PATCH", fate);
    void edit(mine, "crm", "b1", { memo: "하나" });
    await office.clock.pass(230);
    expect(await during(edit(mine, "crm", "b1", { memo: "둘" }))).toBe("taken");
    await office.clock.pass(60_000);
    expect(office.record("crm", "b1")?.memo).toBe("둘");
    expect(mine.lost).toEqual([]);
  });

  test("of a change without a version: what a colleague wrote over it is looked at, and kept", async () => {
    office.server.controls.seed("schedules", [{ id: "h1", staff: "100001", start: "09:00", end: "18:00" }]);
    await during(Promise.all([mine.sync.read("schedules"), theirs.sync.read("schedules")]));
    meet(mine, "PATCH", { lose: "reply" });
    const first = edit(mine, "schedules", "h1", { end: "19:00" });
    await office.clock.pass(500);
    await during(theirs.sync.read("schedules"), 500);
    await during(edit(theirs, "schedules", "h1", { end: "20:00" }), 500);
    expect(await during(first)).toBe("taken");
    expect(mine.lost).toMatchObject([{ why: "replaced", record: { end: "20:00" } }]);
  });

  test("of a change, before a delete: it is no colleague's", async () => {
    meet(mine, "PATCH", { lose: "reply" });
    void edit(mine, "crm", "b1", { memo: "글" });
    await office.clock.pass(500);
    expect(await during(remove(mine, "crm", "b1"))).toBe("taken");
    expect(mine.cards).toEqual([]);
  });

  test("of a delete: a colleague's restore stands", async () => {
    meet(mine, "DELETE", { lose: "reply" });
    const gone = remove(mine, "crm", "b1");
    await office.clock.pass(500);
    await office.server.controls.requestAs("100001", "POST", "/records/crm/b1/restore");
    expect(await during(gone)).toBe("refused");
    expect(office.records("crm")).toHaveLength(2);
    expect(mine.find("crm", "b1")).toBeDefined();
  });
});

describe("order", () => {
  test("a new project, its task and a file on both arrive parents first, whatever was saved first", async () => {
    const file = (id: string, more: object) => ({ id, type: "file", name: id, at: "2026-03-02", ...more });
    const saved = [
      add(mine, "files", file("f1", { parent: "d2", task: "t1" })),
      add(mine, "files", file("d2", { type: "folder", parent: "d1" })),
      add(mine, "files", file("d1", { type: "folder" })),
      add(mine, "tasks", { id: "t1", text: "촬영", proj: "p1", created: "2026-03-02" }),
      add(mine, "projects", { id: "p1", title: "봄" }),
    ];
    // One that a screen drops from its list meanwhile waits like the others.
    await office.clock.pass(210);
    mine.records.files?.shift();
    expect(await during(Promise.all(saved))).toEqual(Array(5).fill("taken"));
    expect(mine.requests.every(({ status }) => status === 200)).toBe(true);
    for (const id of ["f1", "d1", "d2"]) mine.sync.remove("files", [id]);
    mine.writes();
    await during(mine.sync.save("files", ["f1", "d1", "d2"]));
    expect(mine.writes()).toEqual(["f1", "d2", "d1"].map((id) => `DELETE files/${id} 200`));
  });
});

test("an edit survives its record's delete when both are taken back without a server", async () => {
  mine.options.fate = () => BUSY;
  void edit(mine, "crm", "b1", { memo: "글" });
  await office.clock.pass(30_000);
  void remove(mine, "crm", "b1");
  await office.clock.pass(100);
  void mine.sync.restore("crm", "b1").catch(() => {});
  await office.clock.pass(30_000);
  expect(mine.sync.unsent()).toHaveLength(1);
  mine.options.fate = undefined;
  await during(mine.sync.flush());
  expect(office.record("crm", "b1")?.memo).toBe("글");
});

test("a delete that was taken back and made again stops at words that nobody here has seen", async () => {
  await during(edit(theirs, "crm", "b1", { memo: "동료의 글" }));
  await during(remove(theirs, "crm", "b1"));
  mine.options.fate = ({ method }) => (method === "GET" ? undefined : { back: 1_000 });
  void remove(mine, "crm", "b1");
  await office.clock.pass(500);
  void mine.sync.restore("crm", "b1").catch(() => {});
  await office.clock.pass(1_200);
  expect(await during(remove(mine, "crm", "b1"))).toBe("refused");
  expect(mine.find("crm", "b1")?.memo).toBe("동료의 글");
  expect(office.record("crm", "b1")?.memo).toBe("동료의 글");
});

test("a new document that waits for its button does not leave with the project it named", async () => {
  mine.records.tasks?.push({ id: "t1", text: "", proj: "p1", created: "2026-03-02" });
  mine.records.projects?.push({ id: "p1" });
  mine.sync.remove("projects", ["p1"]);
  await office.clock.pass(1_000);
  expect(mine.find("tasks", "t1")?.proj).toBeNull();
  expect(mine.writes()).toEqual([]);
});

test("restoring brings the record back as it was deleted", async () => {
  await during(edit(mine, "crm", "b1", { memo: "소중한 글" }));
  await during(remove(mine, "crm", "b1"));
  expect(await during(mine.sync.restore("crm", "b1"))).toBe("restored");
  expect(mine.find("crm", "b1")?.memo).toBe("소중한 글");
  expect(await during(edit(mine, "crm", "b1", { memo: "새 글" }))).toBe("taken");
  expect(await during(mine.sync.restore("crm", "없음").catch(() => "missing"))).toBe("missing");
});

test("what is answered after its person has left does not reach the lists of the next one", async () => {
  mine.options.fate = () => ({ back: 1_000 });
  const { crm = [] } = mine.records;
  void mine.sync.readThese("crm", ["b1"]);
  void edit(mine, "crm", "b2", { memo: "안녕" });
  await office.clock.pass(900);
  mine.sync.end();
  crm.length = 0;
  await office.clock.pass(5_000);
  expect(crm).toEqual([]);
});
