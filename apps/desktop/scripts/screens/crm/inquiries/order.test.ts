// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { newRecord } from "../../../../../../contracts/new-record";
import type { Step } from "../../../core/records/save";
import { DB, emptyRecords } from "../../../core/store";
import { newBrand } from "../../../domain/brands/brands";
import { fillBrand, registerFor } from "./order";

test.each([
  ["", "정보람", "정보람"],
  ["—", "정보람", "정보람"],
  ["이다솜", "정보람", "이다솜"],
  ["이다솜", "", "이다솜"],
])("the contact person %j, with %j in the form, is %j", (known, written, contact) => {
  const brand = newBrand({ contact: known });
  fillBrand(brand, newRecord("inquiries", { contact: written }));
  expect(brand.contact).toBe(contact);
});

test.each<[string, string[], (string | null)[], string]>([
  ["who has never ordered", [], [], "1차"],
  ["who ordered by telephone twice", ["1차", "2차"], ["offer"], "3차"],
  ["whose old rounds are gone", [], [null, "offer"], "2차"],
])("an order of somebody %s has one number, whatever it begins with", (_, rounds, projects, number) => {
  const brand = newBrand({ id: "b1", brand: "루담" });
  Object.assign(DB, emptyRecords(), {
    crm: [brand],
    campaigns: rounds.map((round) => newRecord("campaigns", { crm: "b1", round })),
    projects: projects.map((fromProp) => newRecord("projects", { crm: "b1", fromProp })),
  });
  const made: Record<string, object> = {};
  const step = {
    add: (name: string, record: object) => void Object.assign(made, { [name]: record }),
    change() {},
  } as unknown as Step;
  const inquiry = newRecord("inquiries", { id: "q1", brand: "루담", product: "앰플" });
  registerFor(step, inquiry, brand, { wanted: ["campaign"], isNew: false, was: "b1" });
  expect(made).toMatchObject({ projects: { title: `루담 ${number} 앰플` }, campaigns: { round: number } });
});
