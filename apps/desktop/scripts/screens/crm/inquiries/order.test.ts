// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { newRecord } from "../../../../../../contracts/new-record";
import { newBrand } from "../../../domain/brands/brands";
import { fillBrand } from "./order";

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
