import { expect, test } from "vitest";
import { newBrand } from "../../../domain/brands/brands";
import { brandImport } from "./import-spec";

test.each([
  ["1012345678", "010-1234-5678", ""],
  ["비서실 통해서만", "비서실 통해서만", ""],
  ["8.21012E+11", "02-123-4567", "연락처 「8.21012E+11」은 번호로 읽지 못해 넣지 않아요"],
  ["########", "02-123-4567", "연락처 「########」는 번호로 읽지 못해 넣지 않아요"],
])("the telephone number %s of a table becomes %s", (phone, kept, says) => {
  const brand = newBrand({ brand: "루담", phone: "02-123-4567" });
  brandImport.apply(brand, { brand: "루담", phone });
  expect(brand.phone).toBe(kept);
  expect(brandImport.warn?.([{ phone }])).toBe(says);
});
