import { expect, it } from "vitest";
import type { OrgUnit } from "./kinds/people";
import { approverOf, ceoId } from "./org";

type Ranks = OrgUnit["ranks"];

/** A department whose people stand on one job each, in the order of the list. */
const unit = (id: string, parent: string | null, people: string[], ranks: Ranks = {}): OrgUnit => ({
  id,
  parent,
  n: id,
  perm: "member",
  jobs: people.map((who) => ({ id: `${id}-${who}`, n: "", who: [who], pm: null })),
  ranks,
});

const company = [
  unit("top", null, ["boss"], { boss: "ceo" }),
  unit("division", "top", ["chief", "clerk", "kim"], { chief: "div" }),
  unit("team", "division", ["lee", "kim", "park"], { lee: "lead" }),
  unit("crew", "division", ["solo"], { solo: "lead" }),
  unit("equals", "top", ["one", "two"]),
];

it.each([
  ["park", "lee"],
  // Holds posts under a division head and under a team lead: the less senior of the two decides.
  ["kim", "lee"],
  ["chief", "boss"],
  ["one", "boss"],
  // Nobody above in the own team: the least senior person of the department above, whatever the rank.
  ["solo", "clerk"],
  ["boss", null],
  ["stranger", null],
  ["", null],
])("%s asks %s for leave", (staffId, approver) => {
  expect(approverOf(company, staffId)).toBe(approver);
});

it("finds no approver beyond a missing department or in a circle", () => {
  expect(approverOf([unit("a", "gone", ["x"])], "x")).toBeNull();
  expect(approverOf([unit("a", "b", ["x"]), unit("b", "a", [])], "x")).toBeNull();
});

it("reads an unknown rank as that of a member", () => {
  const ranks = { x: "king", y: "lead" } as unknown as Ranks;
  expect(approverOf([unit("a", null, ["x", "y"], ranks)], "x")).toBe("y");
});

it("knows the head of the company only while that person holds a job there", () => {
  expect(ceoId(company)).toBe("boss");
  expect(ceoId([unit("top", null, ["next"], { former: "ceo", next: "ceo" })])).toBe("next");
  expect(ceoId([unit("top", null, ["next"], { former: "ceo" })])).toBeNull();
});
