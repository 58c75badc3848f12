import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { ROUTE_LIST } from "../apps/desktop/scripts/core/routes";
import type { Outside } from "../apps/desktop/scripts/facade";
import { type Kind, RECORD_KINDS } from "../company-server/records/kinds";
import { codecByName, type PageRecord, type WireRecord } from "../contracts";
import { startWorkplace, type Workplace } from "./page";

const PM = "100001";
const FAILED = "이 화면을 보여드리지 못했어요";

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace();
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

/** What no screen would write into a field, and no value at all. */
const ODD = [undefined, null, "가", "9999-99-99", -1, 1e15, true, [null, 5, "가", [], {}], { 가: null }];

/** The value with its inner parts missing or replaced, one after the other. */
function* bent(value: unknown): Generator<unknown> {
  if (typeof value !== "object" || value === null) return;
  // The entries of a list are alike.
  for (const [key, inner] of Object.entries(value).slice(0, Array.isArray(value) ? 1 : 12)) {
    for (const odd of [undefined, null, 5, [null], {}, ...bent(inner)]) {
      const copy = Object.assign(Array.isArray(value) ? [...value] : { ...value }, { [key]: odd });
      yield JSON.parse(JSON.stringify(copy));
    }
  }
}

/** All that a PM may see of a kind, in the server's form. */
async function shown(name: string): Promise<WireRecord[]> {
  const all: WireRecord[] = [];
  for (let cursor = ""; ; ) {
    const path = `/records/${name}?limit=1000${cursor && `&cursor=${encodeURIComponent(cursor)}`}`;
    const { body } = await office.control.requestAs(PM, "GET", path);
    all.push(...body.items);
    if (!body.nextCursor) return all;
    cursor = body.nextCursor;
  }
}

/** A record with an odd value, and where that stands. */
interface Odd {
  name: string;
  id: string;
  field: string;
  /** The server has taken it from somebody. Else another version has left it there. */
  taken: boolean;
}

/** Puts each odd value into a record of its own: by a request as it comes, or past the server where that refuses. */
async function enterOdd({ name, key, patchSchema }: Kind): Promise<Odd[]> {
  const { requestAs, seed, leave } = office.control;
  const items = await shown(name);
  const lengthOf = (value: unknown) => JSON.stringify(value ?? null).length;
  const tries = Object.keys(patchSchema.shape).flatMap((field) => {
    const richest = items.map((item) => item[field]).sort((a, b) => lengthOf(b) - lengthOf(a))[0];
    return [...ODD, ...bent(richest)].map((value) => ({ field, value }));
  });
  // Presence is everybody's own, one record each: no more of them can be made.
  if (!items.length || key !== "id") return [];
  const made = tries.map((_, at) => ({
    ...(codecByName.get(name)?.toLegacy(items[at % items.length] as WireRecord) as PageRecord),
    id: `odd-${at}`,
  }));
  await seed(name as "tasks", made as never);
  const whole = new Map((await shown(name)).map((record) => [record.id, record]));
  const answers = await Promise.all(
    tries.map(({ field, value }, at) =>
      requestAs(PM, "PATCH", `/records/${name}/odd-${at}`, { [field]: value }),
    ),
  );
  expect(answers.filter(({ status }) => status >= 500)).toEqual([]);
  const odd = tries.map(({ field, value }, at) => {
    const taken = value !== undefined && answers[at]?.status === 200;
    return { name, id: `odd-${at}`, field, value, taken };
  });
  const left = odd.filter(({ taken }) => !taken);
  await leave(
    name as "tasks",
    left.map(({ id, field, value }) => ({ ...whole.get(id), id, [field]: value })),
  );
  return odd;
}

/** Runs in the page: draws every screen with some odd records of each kind at a time, and opens documents. Gives what failed. */
function drawOdd({ names, routes, failed }: { names: string[]; routes: string[]; failed: string }) {
  const { OS } = globalThis as unknown as Outside;
  const DB = OS.DB as unknown as Record<string, { id: string }[]>;
  const S = OS.S as unknown as Record<string, unknown>;
  const faults: string[] = [];
  const isOdd = ({ id }: { id: string }) => id.startsWith("odd-");
  const odd = names.map((name) => DB[name]?.filter(isOdd) ?? []);
  const usual = names.map((name) => DB[name]?.filter((one) => !isOdd(one)) ?? []);
  const draw = (route: string, what: string) => {
    S.route = route;
    OS.render();
    const isDrawn = !document.querySelector("#view")?.textContent?.includes(failed);
    if (!isDrawn)
      faults.push(`${route} with ${what}: ${document.querySelector(".errs-l:last-child")?.textContent}`);
  };
  const most = Math.max(...odd.map(({ length }) => length));
  for (let at = 0; at < most; at += 40) {
    for (const [place, name] of names.entries())
      DB[name] = [...(odd[place]?.slice(at, at + 40) ?? []), ...(usual[place] ?? [])];
    for (const route of routes) draw(route, `odd records from ${at}`);
  }
  const documents = { proposals: "prop", scripts: "script", contracts: "contract" };
  for (const [name, desk] of Object.entries(documents)) {
    DB[name] = odd[names.indexOf(name)] ?? [];
    for (const { id } of DB[name]) {
      S[desk] = id;
      draw(desk, id);
    }
  }
  return { faults, count: odd.flat().length };
}

/** Runs in the page: writes a word into each of these records, beside the odd field. Gives how many have a place for one. */
async function writeBeside(odd: Odd[]) {
  const { OS } = globalThis as unknown as Outside;
  const DB = OS.DB as unknown as Record<string, Record<string, unknown>[]>;
  const PLACES = ["memo", "note", "desc", "text", "title", "name", "brand", "item", "body"];
  const written = new Set<string>();
  let count = 0;
  for (const { name, id, field } of odd) {
    const record = DB[name]?.find((one) => one.id === id);
    const place = PLACES.find((key) => key !== field && typeof record?.[key] === "string");
    if (!record || !place) continue;
    record[place] += " 더";
    written.add(name);
    count++;
  }
  for (const name of written) await OS.save(name as "tasks");
  return count;
}

test("every screen draws what others have left in a record, and saving another field leaves it there", async () => {
  const odd: Odd[] = [];
  for (const kind of RECORD_KINDS.values()) odd.push(...(await enterOdd(kind)));
  expect(odd.filter(({ taken }) => taken).length).toBeGreaterThan(500);
  const { page } = await office.open(PM);
  await page.waitForFunction(() => (globalThis as unknown as Outside).OS.DB.proposals.length > 0);

  // One of each field is enough. Nobody writes notices anew.
  const left = odd.filter(({ taken, name }) => !taken && name !== "notes");
  const some = [...new Map(left.map((one) => [`${one.name}.${one.field}`, one])).values()];
  const stored = async () => {
    const lists = new Map<string, WireRecord[]>();
    for (const name of RECORD_KINDS.keys()) lists.set(name, await shown(name));
    return some.map(({ name, id }) => lists.get(name)?.find((one) => one.id === id));
  };
  const before = await stored();
  const written = await page.evaluate(writeBeside, some);
  const after = await stored();
  expect(after.filter((one, at) => one?.version !== before[at]?.version).length).toBeGreaterThan(
    written * 0.8,
  );
  const lost = some.filter(({ field }, at) => {
    const [was, is] = [before[at]?.[field], after[at]?.[field]];
    return JSON.stringify(was) !== JSON.stringify(is);
  });
  expect(lost).toEqual([]);

  const { faults, count } = await page.evaluate(drawOdd, {
    names: [...RECORD_KINDS.keys()],
    routes: ROUTE_LIST.map(({ key }) => key),
    failed: FAILED,
  });
  expect(faults).toEqual([]);
  // The rest are notices to others, and private.
  expect(count).toBeGreaterThan(odd.length * 0.9);
}, 300_000);

test("a screen that fails says so in its own place, and leaves everything around it", async () => {
  const { page } = await office.open(PM, { at: "tasks" });
  await page.evaluate(() => {
    const { OS } = globalThis as unknown as Outside;
    Object.assign(OS.DB, { proposals: [null] });
  });
  await page.click('#nav [data-route="prop"]');
  await expect.poll(() => page.textContent("#view")).toContain(FAILED);
  expect(await page.textContent(".errs")).toContain("null");
  await page.click('#nav [data-route="tasks"]');
  await expect.poll(() => page.textContent("#view")).not.toContain(FAILED);
  expect(await page.isVisible("#login")).toBe(false);
});
