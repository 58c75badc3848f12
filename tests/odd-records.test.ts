import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { ROUTE_LIST } from "../apps/desktop/scripts/core/routes";
import type { Outside } from "../apps/desktop/scripts/facade";
import { KINDS, type Kind } from "../company-server/records/kinds";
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

/** What no screen would write into a field. */
const ODD = [null, "가", "9999-99-99", -1, 1e15, true, [null, 5, "가", [], {}], { 가: null }];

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

/** Puts each odd value into a record of its own, by a request as it comes. Gives how many the server has taken. */
async function enterOdd({ name, key, patchSchema }: Kind): Promise<number> {
  const { requestAs, seed } = office.control;
  const { items } = (await requestAs(PM, "GET", `/records/${name}?limit=1000`)).body as {
    items: WireRecord[];
  };
  const lengthOf = (value: unknown) => JSON.stringify(value ?? null).length;
  const tries = Object.keys(patchSchema.shape).flatMap((field) => {
    const richest = items.map((item) => item[field]).sort((a, b) => lengthOf(b) - lengthOf(a))[0];
    return [...ODD, ...bent(richest)].map((value) => ({ [field]: value }));
  });
  // Presence is everybody's own, one record each: no more of them can be made.
  if (!items.length || key !== "id") return 0;
  const made = tries.map((_, at) => ({
    ...(codecByName.get(name)?.toLegacy(items[at % items.length] as WireRecord) as PageRecord),
    id: `odd-${at}`,
  }));
  await seed(name as "tasks", made as never);
  const answers = await Promise.all(
    tries.map((patch, at) => requestAs(PM, "PATCH", `/records/${name}/odd-${at}`, patch)),
  );
  expect(answers.filter(({ status }) => status >= 500)).toEqual([]);
  const refused = answers.flatMap(({ status }, at) => (status === 200 ? [] : [`odd-${at}`]));
  await Promise.all(refused.map((id) => requestAs(PM, "DELETE", `/records/${name}/${id}`)));
  return tries.length - refused.length;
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

test("every screen draws whatever the server takes from anybody", async () => {
  let taken = 0;
  for (const kind of KINDS.values()) taken += await enterOdd(kind);
  const { page } = await office.open(PM);
  await page.waitForFunction(() => (globalThis as unknown as Outside).OS.DB.proposals.length > 0);
  const { faults, count } = await page.evaluate(drawOdd, {
    names: [...KINDS.keys()],
    routes: ROUTE_LIST.map(({ key }) => key),
    failed: FAILED,
  });
  expect(faults).toEqual([]);
  expect(taken).toBeGreaterThan(500);
  // The rest are notices to others, and private.
  expect(count).toBeGreaterThan(taken * 0.9);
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
