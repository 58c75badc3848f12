// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";

/** The page as it starts: nothing in it but what the device has kept. */
const restarted = () => {
  vi.resetModules();
  return import("./memory");
};
beforeEach(() => localStorage.clear());

test("who has answered, and whom they know from our mails, outlives a restart", async () => {
  const before = await restarted();
  expect([before.repliedOf("b1"), before.shownInfluencers("b1")]).toEqual([undefined, []]);
  before.setReplied("b1", true);
  before.addShown("b1", ["한소리", "정다온"]);
  before.addShown("b1", ["정다온", "윤슬"]);
  before.setReplied("__proto__", false);

  const after = await restarted();
  expect(after.repliedOf("b1")).toBe(true);
  expect(after.shownInfluencers("b1")).toEqual(["한소리", "정다온", "윤슬"]);
  expect([after.repliedOf("__proto__"), after.repliedOf("b2")]).toEqual([false, undefined]);
});

test("two windows do not forget each other's marks", async () => {
  const first = await restarted();
  expect(first.repliedOf("b1")).toBeUndefined();
  const second = await restarted();
  second.setReplied("b2", true);
  first.setReplied("b1", true);
  const after = await restarted();
  expect([after.repliedOf("b1"), after.repliedOf("b2")]).toEqual([true, true]);
});

test("a spoiled memory is an empty one", async () => {
  localStorage.setItem("kovi8-brand-memory", JSON.stringify({ b1: null, b2: { replied: "yes", shown: 3 } }));
  const { repliedOf, shownInfluencers } = await restarted();
  for (const id of ["b1", "b2"]) expect([repliedOf(id), shownInfluencers(id)]).toEqual([undefined, []]);
});
