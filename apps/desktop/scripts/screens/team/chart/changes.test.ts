// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { createServer } from "../../../../../../company-server/server";
import type { EnumOf } from "../../../../../../contracts";
import { sitDown } from "../../../../../../tests/sit-down";
import { newStaff } from "../../../core/people";
import { find } from "../../../core/store";
import { ceoId, orgLeadOf } from "../../../domain/team/org";
import { makeLead } from "./changes";

const [PM, CEO, BEFORE, NEXT, MEMBER] = ["100001", "100002", "100003", "100004", "100005"];
let company: ReturnType<typeof createServer>;

beforeEach(async () => {
  company = createServer({ example: false });
  company.controls.seed(
    "staff",
    [PM, CEO, BEFORE, NEXT, MEMBER].map((id) =>
      newStaff({ id, name: id, perm: id === PM ? "pm" : "member", workEmail: `${id}@x.kr` }),
    ),
  );
});

const unit = (
  id: string,
  parent: string | null,
  who: string[],
  ranks: Record<string, EnumOf<"orgRank">>,
) => ({
  ...{ id, parent, n: id, perm: "member" as const, ranks },
  jobs: [{ id: `${id}-job`, n: "", who, pm: null }],
});
/** Whether the server lets them take the first step of a member's leave. */
async function decides(person: string, id: string): Promise<boolean> {
  const day = "2026-09-01";
  company.controls.seed("leaves", [
    { id, staff: MEMBER, kind: "연차", from: day, to: day, at: `${day}T00:00:00Z`, status: "wait1" },
  ]);
  const step = await company.controls.requestAs(person, "PATCH", `/records/leaves/${id}`, {
    status: "wait2",
  });
  return step.status === 200;
}

test.each([
  ["a member", "division", BEFORE, "lead"],
  ["a member under a head of higher rank", "division", BEFORE, "head"],
  ["whoever leads a team below", "team", BEFORE, "head"],
  ["whoever leads a team below the head of the company", "team", CEO, "div"],
] as const)("the leave of %s goes from a former head to the new one", async (_, home, before, rank) => {
  const people = (id: string, ...who: string[]) => (id === home ? [...who, MEMBER] : who);
  company.controls.seed("org", [
    unit("top", null, [CEO], { [CEO]: "ceo" }),
    unit("division", "top", people("division", before), { [before]: rank }),
    unit("team", "division", people("team"), {}),
  ]);
  await sitDown(company, PM);
  expect(await decides(before, "first")).toBe(true);
  await makeLead("division", NEXT);
  expect(find("org", "division")?.ranks).toEqual({ [before]: rank, [NEXT]: rank });
  expect(orgLeadOf(find("org", "division") as never)).toBe(NEXT);
  expect([await decides(before, "second"), await decides(NEXT, "third")]).toEqual([false, true]);
});

test("a new head stands below the head of the company, and before everybody else", async () => {
  company.controls.seed("org", [
    unit("top", null, [BEFORE, CEO, MEMBER], { [CEO]: "ceo", [BEFORE]: "head" }),
  ]);
  await sitDown(company, PM);
  await makeLead("top", NEXT);
  expect(find("org", "top")?.ranks).toEqual({ [CEO]: "ceo", [BEFORE]: "head", [NEXT]: "head" });
  expect([ceoId(), orgLeadOf(find("org", "top") as never)]).toEqual([CEO, CEO]);
  expect([await decides(BEFORE, "first"), await decides(NEXT, "second")]).toEqual([false, true]);
});
