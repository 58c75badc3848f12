import { beforeEach, expect, test } from "vitest";
import { Office, type Page } from "../../../tests/office";
import type { FeedTrouble } from "./feed";

let office: Office;
let page: Page;
let seen: string[];

beforeEach(() => {
  office = new Office();
  office.server.controls.seed("crm", [{ id: "b1", brand: "별빛" }]);
  page = office.open(["crm", "projects"]);
  seen = [];
});

const follow = (name: string) =>
  page.feed.subscribeCollection(
    name,
    ({ initial }) => seen.push(`${name}${initial ? " first" : ""}`),
    (_error, { retryIn, gaveUp }: FeedTrouble) => seen.push(gaveUp ? "gave up" : `retry ${retryIn}`),
  );

const colleague = (memo: string) =>
  office.server.controls.requestAs("100001", "PATCH", "/records/crm/b1", { memo });
const reads = () =>
  page.requests
    .splice(0)
    .filter(({ method, path }) => method === "GET" && path.startsWith("/records/"))
    .map(({ path }) => path);

test("a burst of changes leads to one look at their record, and one's own to none", async () => {
  // What the server still tells of the weeks before is no reason to read twice.
  for (let time = 0; time < 30; time++) {
    office.server.controls.seed("crm", [{ id: `old${time}`, brand: "지난달" }]);
    await office.server.controls.requestAs("100001", "DELETE", `/records/crm/old${time}`);
  }
  follow("crm");
  follow("projects");
  await office.clock.pass(1_000);
  expect(seen.sort()).toEqual(["crm first", "projects first"]);
  expect(reads().sort()).toEqual(["/records/crm?limit=1000", "/records/projects?limit=1000"]);
  for (const memo of ["하나", "둘", "셋"]) await colleague(memo);
  await office.clock.pass(1_000);
  expect(reads()).toEqual(["/records/crm/b1"]);
  expect(page.find("crm", "b1")?.memo).toBe("셋");
  expect(seen.slice(2)).toEqual(["crm"]);
  Object.assign(page.find("crm", "b1") ?? {}, { memo: "넷" });
  void page.sync.save("crm", ["b1"]);
  await office.clock.pass(1_000);
  expect(reads()).toEqual([]);
  await office.server.controls.requestAs("100001", "DELETE", "/records/crm/b1");
  await office.clock.pass(1_000);
  expect(page.records.crm).toEqual([]);
});

test("a change that comes during the first read is not missed", async () => {
  page.options.fate = ({ path }) => (path.startsWith("/records") ? { back: 500 } : undefined);
  follow("crm");
  await office.clock.pass(100);
  await colleague("가입하는 사이");
  await office.clock.pass(2_000);
  expect(page.find("crm", "b1")?.memo).toBe("가입하는 사이");
});

test("nor is one that comes before a slow stream opens, where the server keeps no longer history", async () => {
  await office.clock.pass(31 * 86_400_000);
  office.server.controls.seed("projects", [{ id: "p", title: "새 달" }]);
  page = office.open(["crm", "projects"]);
  page.options.fate = ({ path }) => (path === "/events" ? { delay: 5_000 } : undefined);
  follow("crm");
  await office.clock.pass(4_000);
  await colleague("열리는 사이");
  await office.clock.pass(3_000);
  expect(page.find("crm", "b1")?.memo).toBe("열리는 사이");
});

test("a broken stream is taken up again where it ended; while there is none the page polls", async () => {
  follow("crm");
  await office.clock.pass(1_000);
  page.cutStream();
  await colleague("끊긴 사이");
  await office.clock.pass(2_000);
  expect(page.find("crm", "b1")?.memo).toBe("끊긴 사이");

  page.options.fate = ({ path }) => (path === "/events" ? { lose: "request" } : undefined);
  page.cutStream();
  await office.clock.pass(3_000);
  expect(seen).toContain("retry 15000");
  await colleague("조용한 사이");
  await office.clock.pass(16_000);
  expect(page.find("crm", "b1")?.memo).toBe("조용한 사이");
  page.options.fate = undefined;
  await office.clock.pass(300_000);
  reads();
  await office.clock.pass(60_000);
  expect(reads()).toEqual([]);
});

const stream = (body: BodyInit, type = "text/event-stream") =>
  new Response(body, { headers: { "Content-Type": type } });

test.each<[string, (silence: Promise<never>) => Response | Promise<never>]>([
  ["opens no stream", (silence) => silence],
  ["holds back what it tells", (silence) => stream(new ReadableStream({ pull: () => silence }))],
  ["answers with a page of its own", () => stream("<h1>Wi-Fi</h1>\n\n", "text/html")],
])("the page polls where a gateway %s", async (_, answer) => {
  const { fetchImpl } = page.api;
  let asked = 0;
  const gateway: typeof fetch = async (url, init) => {
    if (!String(url).endsWith("/events")) return fetchImpl(url, init);
    asked++;
    return answer(new Promise((__, fail) => init?.signal?.addEventListener("abort", fail)));
  };
  Object.assign(page.api, { fetchImpl: gateway });
  follow("crm");
  await office.clock.pass(200_000);
  await colleague("공항에서");
  await office.clock.pass(16_000);
  expect(page.find("crm", "b1")?.memo).toBe("공항에서");
  expect(asked).toBeLessThan(5);
});

test("a server that was started anew is followed again with the first answer", async () => {
  follow("crm");
  await office.clock.pass(1_000);
  page.options.fate = () => ({ lose: "request" });
  page.cutStream();
  await office.clock.pass(3_000);
  page.options.fate = undefined;
  await office.clock.pass(16_000);
  reads();
  await colleague("다시 켠 뒤");
  await office.clock.pass(1_000);
  expect(reads()).toEqual(["/records/crm/b1"]);
});

test("a colleague's import does not make every page ask for a long list again and again", async () => {
  const rows = (count: number, of: string) =>
    Array.from({ length: count }, (_, at) => ({ id: `${of}-${at}`, brand: "새 곳" }));
  office.server.controls.seed("crm", rows(900, "old"));
  follow("crm");
  await office.clock.pass(1_000);
  reads();
  page.options.fate = ({ path }) => (path.includes("limit") ? { back: 3_000 } : undefined);
  for (const minute of ["a", "b", "c", "d"]) {
    office.server.controls.seed("crm", rows(40, minute));
    await office.clock.pass(500);
  }
  expect(reads()).toEqual(["/records/crm?limit=1000"]);
  await office.clock.pass(20_000);
  expect(page.records.crm).toHaveLength(1061);
});

test("a list that cannot be read is tried again once at a time, however much has changed meanwhile", async () => {
  follow("crm");
  await office.clock.pass(1_000);
  page.options.fate = ({ path }) => (path.includes("limit") ? { delay: 1_000, lose: "request" } : undefined);
  for (let time = 0; time < 6; time++) {
    const rows = Array.from({ length: 30 }, (_, at) => ({ id: `${time}-${at}`, brand: "새 곳" }));
    office.server.controls.seed("crm", rows);
    await office.clock.pass(500);
  }
  await office.clock.pass(5_000);
  reads();
  await office.clock.pass(16_000);
  expect(reads()).toHaveLength(1);
});

test("after a new sign-in the stream is there at once, not only at its next turn", async () => {
  follow("crm");
  await office.clock.pass(1_000);
  page.options.fate = ({ path }) => (path === "/events" ? { status: 401 } : undefined);
  page.cutStream();
  await office.clock.pass(3_000);
  page.options.fate = undefined;
  expect(seen).toEqual(["crm first", "retry 15000"]);
  page.feed.listenAgain();
  await office.clock.pass(500);
  // Nothing has changed, but whoever was told of the trouble hears that it is over.
  expect(seen[2]).toBe("crm");
  await colleague("방금 쓴 말");
  await office.clock.pass(1_000);
  expect(page.find("crm", "b1")?.memo).toBe("방금 쓴 말");
});

test("a first read is tried six times, and a cancelled subscription hears nothing more", async () => {
  page.options.fate = ({ path }) => (path.startsWith("/records") ? { status: 500 } : undefined);
  const stop = follow("crm");
  await office.clock.pass(140_000);
  expect(seen).toEqual([5, 10, 20, 40, 60].map((seconds) => `retry ${seconds}000`).concat("gave up"));
  stop();
  page.sync.end();
  page.requests.length = 0;
  await office.clock.pass(400_000);
  expect(page.requests).toEqual([]);
});
