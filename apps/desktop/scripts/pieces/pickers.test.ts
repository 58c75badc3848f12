// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { newRecord } from "../../../../contracts/new-record";
import { entriesOf } from "./pickers";

test("the films of two orders do not read alike, and the last one comes first", () => {
  const film = { title: "단비 · 포켓룩 메인 콘텐츠", brand: "단비" };
  const orders = ["2027-01-16", "2027-03-02"].map((due) => newRecord("projects", { id: due, ...film, due }));
  const read = entriesOf("projects", orders).map(({ label, note }) => `${label} ${note}`);
  expect(read.map((text) => /\d{4}-\d\d-\d\d/.exec(text)?.[0])).toEqual(["2027-03-02", "2027-01-16"]);
});
