// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import type { Brand } from "../../../../../contracts";
import { leave } from "../person";
import { DB, find } from "../store";
import { trashList } from "../trash/list";
import { add, changeAll, flushUnsent, save } from "./save";

const brand = { id: "b1", brand: "여름", memo: "", phone: "", contact: "" } as Brand;

beforeEach(() => {
  localStorage.clear();
  DB.crm = [{ ...brand }];
});

test("what a colleague wrote behind an open dialog is kept where the dialog replaces it", async () => {
  Object.assign(DB.crm[0] ?? {}, { memo: "동료 메모", phone: "010", contact: "김" });
  await changeAll((step) =>
    step.change("crm", "b1", (one) => void Object.assign(one, { memo: "내 메모", contact: "김" }), brand),
  );
  expect(find("crm", "b1")).toMatchObject({ memo: "내 메모", phone: "010", contact: "김" });
  expect(trashList()).toMatchObject([
    { kind: "replaced", fields: ["memo"], payload: { crm: { memo: "동료 메모" } } },
  ]);
  expect(document.body.textContent).toContain("동료도 같은 칸을 고쳤어요.");
});

test("a late save of somebody who has just left goes nowhere", async () => {
  await add("crm", { ...brand, id: "b2", memo: "우리끼리" });
  expect(JSON.stringify(localStorage)).toContain("우리끼리");
  localStorage.clear();
  leave();
  void add("crm", { ...brand, id: "b3", memo: "비밀" });
  void save("crm");
  await flushUnsent();
  expect(JSON.stringify(localStorage)).not.toContain("비밀");
});
