import { expect, test } from "vitest";
import { finder } from "./finder";

test("finds by id whatever others do to the list", () => {
  let list = ["a", "b", "c", "d"].map((id) => ({ id }));
  const { find } = finder(() => list);
  const check = () => {
    for (const id of ["a", "b", "c", "d", "e", "f"]) expect(find(id)).toBe(list.find((one) => one.id === id));
  };
  const changes = [
    () => list.push({ id: "e" }),
    () => list.splice(1, 1),
    () => list.splice(0, 1, { id: "b" }),
    () => list.splice(1, 2, { id: "f" }, { id: "a" }),
    () => list.reverse(),
    () => {
      list = [{ id: "c" }, { id: "a" }];
    },
    () => {
      list.length = 0;
    },
  ];
  check();
  for (const change of changes) {
    change();
    check();
  }
});
