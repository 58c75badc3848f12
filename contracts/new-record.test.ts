import { expect, test } from "vitest";
import { newRecord } from "./new-record";
import { CODECS, type CollectionName, codecByName } from "./registry";

test.each(CODECS.map(({ name }) => name as CollectionName))(
  "a new record of %s is the one that the server sends back",
  (name) => {
    const made = newRecord(name, { id: "own" });
    const codec = codecByName.get(name);
    expect(made.id).toBe("own");
    expect(codec?.forScreens(codec.fromLegacy(made))).toEqual(made);
  },
);

test("what is given stands as it was given", () => {
  const brand = newRecord("crm", { brand: "다솜하우스", tags: { need: ["리뷰"] } as never });
  expect(brand).toMatchObject({ brand: "다솜하우스", stage: "new", tags: { need: ["리뷰"] } });
  expect(newRecord("crm").id).not.toBe(brand.id);
});
