import { expect, test } from "vitest";
import { tasksCodec } from "./tasks";

test.each([
  { page: { owner: "", owners: [] }, sent: [null], read: [""] },
  { page: { owner: "a", owners: ["a", "b", "a"] }, sent: ["a", "b"], read: ["a", "a", "b"] },
  { page: { owners: ["", "b", 7] }, sent: ["b"], read: ["b", "b"] },
  { page: { owner: "x", owners: ["a", "b"] }, sent: ["x", "a", "b"], read: ["x", "x", "a", "b"] },
  { page: { owner: "a" }, sent: ["a"], read: ["a", "a"] },
])("a task of $page is sent with its main owner first: $sent", ({ page, sent, read }) => {
  const wire = tasksCodec.fromLegacy({ id: "t1", ...page });
  expect([wire.ownerId, ...(wire.coOwnerIds as string[])]).toEqual(sent);
  const { owner, owners } = tasksCodec.toLegacy(wire) as unknown as { owner: string; owners: string[] };
  expect([owner, ...owners]).toEqual(read);
});

test("people without a main owner are read as they stand", () => {
  const wire = { id: "t1", ownerId: null, coOwnerIds: ["a", "b"] };
  expect(tasksCodec.toLegacy(wire)).toMatchObject({ owner: "", owners: ["a", "b"] });
});
