import { beforeEach, expect, test } from "vitest";
import type { Brand, Proposal } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { newStaff } from "../../core/people";
import { DB, S } from "../../core/store";
import {
  afterProposal,
  docKindOf,
  docsOf,
  gradeOf,
  inquiryOf,
  isContracted,
  isOnHold,
  isOpenLead,
  newBrand,
} from "./brands";

beforeEach(() => {
  S.me = "111111";
  DB.staff = [newStaff({ id: "111111" }), newStaff({ id: "999999", perm: "pm" })];
  DB.files = [];
});

test("a new advertiser is a lead of the person who enters it", () => {
  expect(newBrand({ brand: "다솜하우스" })).toMatchObject({
    brand: "다솜하우스",
    kind: "lead",
    stage: "new",
    tier: "key",
    budget: 0,
    owner: "111111",
  });
  expect(newBrand({ owner: "222222" }).owner).toBe("222222");
});

test.each([
  ["new", "lead", "open"],
  ["nego", "lead", "open"],
  ["live", "lead", "contracted"],
  ["nego", "client", "contracted"],
  ["lost", "lead", "hold"],
  ["lost", "client", "contracted hold"],
] as const)("at %s a %s is %s", (stage, kind, expected) => {
  const brand = newBrand({ stage, kind });
  const classes = { open: isOpenLead(brand), contracted: isContracted(brand), hold: isOnHold(brand) };
  expect(
    Object.entries(classes)
      .flatMap(([name, holds]) => (holds ? name : []))
      .join(" "),
  ).toBe(expected);
});

test.each<[Proposal["status"], Proposal["status"][], Brand["stage"], Brand["stage"]]>([
  ["won", [], "nego", "live"],
  ["won", [], "live", "live"],
  ["sent", [], "new", "contacted"],
  ["sent", [], "nego", "nego"],
  ["lost", [], "live", "lost"],
  ["review", [], "new", "new"],
  ["lost", ["won"], "live", "live"],
  ["lost", ["won"], "nego", "lost"],
  ["lost", ["sent"], "nego", "nego"],
  ["lost", ["draft"], "nego", "lost"],
])("a proposal that is %s, beside %j, takes an advertiser from %s to %s", (status, others, stage, after) => {
  const brand = newBrand({ stage, stageAuto: true });
  afterProposal(brand, status, others);
  expect(brand).toMatchObject({ stage: after, stageAuto: true });
});

test("a letter from a table counts as the middle grade", () => {
  expect((["core", "watch", "S"] as const).map((tier) => gradeOf({ tier }))).toEqual([
    "core",
    "watch",
    "key",
  ]);
});

test("the newest inquiry of an advertiser counts, wherever it stands in the list", () => {
  const asked = (id: string, crmId: string, at: string) => newRecord("inquiries", { id, crmId, at });
  const list = [
    asked("old", "b1", "2026-03-02T01:00:00.000Z"),
    asked("new", "b1", "2026-08-01T01:00:00.000Z"),
    asked("other", "b2", "2026-08-03T01:00:00.000Z"),
    asked("older", "b1", "2026-05-01T01:00:00.000Z"),
  ];
  expect(inquiryOf("b1", list)?.id).toBe("new");
  expect(inquiryOf("b3", list)).toBeUndefined();
});

test("papers are the advertiser's files with a kind, and some only for PMs", () => {
  const file = (id: string, doc: string | null, more = {}) =>
    newRecord("files", { id, doc, crm: "b1", ...more });
  DB.files = [
    file("contract", "contract"),
    file("photo", null),
    file("brief", "brief", { pmOnly: true }),
    file("theirs", "bank", { crm: "b2" }),
    file("odd", "constructor"),
  ];
  const ids = () => docsOf("b1").map(({ id }) => id);
  expect(ids()).toEqual(["contract", "odd"]);
  S.me = "999999";
  expect(ids()).toEqual(["contract", "brief", "odd"]);
  expect(docsOf("b1").map((one) => docKindOf(one).n)).toEqual(["계약서", "회사 브리프", "기타 서류"]);
});
