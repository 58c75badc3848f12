// @vitest-environment happy-dom
import { beforeEach, describe, expect, test, vi } from "vitest";
import type { Staff } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { newPage } from "../../../../../tests/new-page";
import { newStaff } from "../../core/people";
import { type Collection, DB, type RecordOf, S } from "../../core/store";
import { newBrand } from "../brands/brands";
import { newProposal } from "../proposals/proposal";
import { newScript } from "../scripts/script";
import { crmDocList, docNameOf, newProject, projEmpty } from "./projects";

const sitDown = (person: Partial<Staff>) => {
  S.me = "100001";
  DB.staff = [newStaff({ id: S.me, ...person })];
};
const give = <C extends Collection>(name: C, ...records: Partial<RecordOf<C>>[]) =>
  void (DB[name] as RecordOf<C>[]).push(...records.map((fields) => newRecord(name, fields) as RecordOf<C>));

beforeEach(() => {
  newPage();
  sitDown({ perm: "pm" });
  DB.crm = [newBrand({ id: "b1", brand: "루담" })];
});

test("a new project is the present person's, and due soon", () => {
  expect(newProject({ title: "여름", crm: "b1" }, "2026-08-30")).toMatchObject({
    title: "여름",
    brand: "루담",
    assignee: "100001",
    pm: "100001",
    due: "2026-09-02",
    status: "plan",
    channel: null,
    comments: [],
  });
  expect(newProject({ due: "", assignee: "100002" })).toMatchObject({
    brand: "",
    due: "",
    assignee: "100002",
  });
});

describe("a project is empty", () => {
  test.each<[Collection, boolean]>([
    ["tasks", false],
    ["scripts", false],
    ["contracts", false],
    ["campaigns", false],
    ["files", false],
    ["proposals", true],
  ])("with one of its %s: %s", (name, empty) => {
    give(name, { proj: "p1", at: "", created: "" } as object);
    expect([projEmpty("p1"), projEmpty("p2")]).toEqual([empty, true]);
  });

  test("never to people who are not shown everything", () => {
    sitDown({ menus: ["sched", "campaign", "files"] });
    expect(projEmpty("p1")).toBe(false);
  });
});

describe("the papers of an advertiser", () => {
  const names = () => crmDocList("b1").map(({ kind, name }) => `${kind} ${name}`);
  const at = "2026-08-12";

  beforeEach(() => {
    DB.scripts = ["크림", "앰플", "앰플"].map((product, day) =>
      newScript({ crm: "b1", product }, { now: `2026-08-0${day + 1}` }),
    );
    DB.proposals = [newProposal({ crm: "b1", at }), newProposal({ crm: "b2" })];
    give(
      "contracts",
      { crm: "b1", program: "포켓룩", amount: 7_650_000, proj: "p1" },
      { crm: "b1", program: "포켓룩", amount: 1, status: "signed" },
    );
    give("campaigns", { crm: "b1" }, { crm: "b1", round: "2차", product: "앰플", channel: "유튜브" });
  });

  test("are told apart, and leave out what takes no change", () =>
    expect(names()).toEqual([
      "script 앰플 · 포켓룩 메인 콘텐츠 · 벤타 뷰티 · 2026-08-03",
      "script 앰플 · 포켓룩 메인 콘텐츠 · 벤타 뷰티 · 2026-08-02",
      "script 크림 · 포켓룩 메인 콘텐츠 · 벤타 뷰티",
      "prop 포켓룩 메인 콘텐츠 · 2026-08-12",
      "ct 포켓룩 · 765만",
      "camp 2차 · 앰플 · 유튜브",
      "camp 진행표",
    ]));

  test("hide contracts from whoever may not open them", () => {
    sitDown({ perm: "lead" });
    expect(names().filter((name) => name.startsWith("ct"))).toEqual([]);
  });
});

test("a paper is named with its day, once, and after most of a year with that year", () => {
  vi.useFakeTimers({ now: new Date("2026-09-01T12:00:00"), toFake: ["Date"] });
  const at = "2026-08-12";
  const script = newRecord("scripts", { brand: "루담", product: "크림", at });
  const title = { ...script, scenes: { __head: { title: "여름 화보" } } };
  expect([
    docNameOf("scripts", script),
    docNameOf("scripts", title),
    docNameOf("contracts", newRecord("contracts", { at: "2026-08-12T03:00:00.000Z" })),
    docNameOf("campaigns", newRecord("campaigns", { round: "1차", at })),
    docNameOf("proposals", newRecord("proposals", { brand: "루담", at: "2024-08-12" })),
    docNameOf("proposals", newRecord("proposals", { brand: "루담" })),
    docNameOf("proposals", undefined),
  ]).toEqual([
    "루담 · 크림 · 08-12",
    "여름 화보 · 08-12",
    "상호 미정 · 08-12",
    "1차 · 제품 미정 · 08-12",
    "루담 · 2024-08-12",
    "루담",
    "(지워진 문서)",
  ]);
  vi.useRealTimers();
});
