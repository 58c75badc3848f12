// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { createServer } from "../../../company-server/server";
import { newRecord } from "../../../contracts/new-record";
import { readAll, signIn, sitDown } from "../../../tests/sit-down";
import { newStaff } from "./core/people";
import { add, change } from "./core/records/save";
import { find } from "./core/store";
import { trashList } from "./core/trash/list";
import { delTask } from "./domain/deletes";
import { trashRestore } from "./domain/trash/restore";

/** The company's own server, which has neither the fields nor the routes that came later. */
const PM = "100001";
let company: ReturnType<typeof createServer>;

beforeEach(() => {
  localStorage.clear();
  company = createServer({ example: false, strict: true });
  company.controls.seed("staff", [newStaff({ id: PM, name: "윤하린", perm: "pm", workEmail: "harin@x.kr" })]);
});

const stored = (name: string, id: string) => company.company.collections.of(name).get(id)?.record;

test("a contract with a signing date and a round with a film link save all else", async () => {
  company.controls.seed("contracts", [{ id: "c1", company: "별빛" }]);
  company.controls.seed("campaigns", [{ id: "r1", brand: "별빛" }]);
  await sitDown(company, PM);
  const signed = { signDate: "2026-08-11", product: "크림" };
  expect(await change("contracts", "c1", (one) => void Object.assign(one, signed))).toBe("taken");
  const shown = { video: "https://youtu.be/abc", note: "공개함" };
  expect(await change("campaigns", "r1", (one) => void Object.assign(one, shown))).toBe("taken");
  expect([stored("contracts", "c1")?.product, stored("campaigns", "r1")?.note]).toEqual(["크림", "공개함"]);
  // What it has no place for lasts as long as the window.
  await readAll();
  expect(find("contracts", "c1")).toMatchObject(signed);
  expect(find("campaigns", "r1")).toMatchObject(shown);
});

test("the first record of a kind is taken too, before anything of that kind has come", async () => {
  await signIn(company, PM);
  const contract = newRecord("contracts", { id: "c1", company: "별빛", signDate: "2026-08-11" });
  expect(await add("contracts", contract)).toBe("taken");
  expect(stored("contracts", "c1")).toMatchObject({ company: "별빛" });
});

test("whoever brings a deleted task back reads that this server cannot, and keeps the copy", async () => {
  company.controls.seed("tasks", [{ id: "t1", text: "촬영", owner: PM, created: "2026-03-02" }]);
  await sitDown(company, PM);
  await delTask({ id: "t1" });
  const entries = trashList();
  expect(await trashRestore(entries[0]?.id ?? "")).toMatchObject({
    ok: false,
    why: "이 서버에서는 삭제한 항목을 되살릴 수 없어요.",
  });
  expect(trashList()).toEqual(entries);
  expect(find("tasks", "t1")).toBeUndefined();
});
