// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import type { Contract } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { DB, emptyRecords } from "../../core/store";
import { newBrand } from "../brands/brands";
import { fillContract, waitingContract } from "./waiting";

const contract = (fields: Partial<Contract> = {}) =>
  newRecord("contracts", { id: "c1", crm: "b1", company: "루담", product: "크림", ...fields });

beforeEach(() => {
  Object.assign(DB, emptyRecords());
  DB.crm = [newBrand({ id: "b1", brand: "루담" })];
});

test.each<[string, Partial<Contract>, boolean]>([
  ["says nothing of a deal", {}, true],
  ["has its proposal", { prop: "p1" }, false],
  ["has an amount that was written by hand", { amount: 1 }, false],
  ["has wording of its own", { body: "<p>합의</p>" }, false],
  ["is void", { status: "void" }, false],
  ["is another advertiser's", { crm: "b2" }, false],
])("a contract that %s waits: %s", (_, fields, waits) => {
  DB.contracts = [contract(fields)];
  expect(!!waitingContract("b1")).toBe(waits);
});

test("a contract that waited takes the deal and the company, and keeps what was written", () => {
  const deal = { prop: "p1", program: "포켓룩", amount: 5_000_000 };
  const party = { company: "㈜루담", bizNum: "123-45-67890", bizFrom: "ocr" };
  const draft = contract({ ...deal, ...party, product: "앰플", usp: "촉촉", proj: null });
  const waiting = contract({ proj: "j1", usp: "직접 쓴 말" });
  fillContract(waiting, draft);
  expect(waiting).toMatchObject({ ...deal, ...party, product: "크림", usp: "직접 쓴 말", proj: "j1" });

  // A colleague has agreed on something else meanwhile.
  const agreed = contract({ company: "㈜루담상사", program: "인터뷰", amount: 3_000_000 });
  fillContract(agreed, draft);
  expect(agreed).toMatchObject({ company: "㈜루담상사", program: "인터뷰", amount: 3_000_000, prop: null });
});
