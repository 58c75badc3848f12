import { beforeEach, describe, expect, it } from "vitest";
import { createServer } from "../../../../company-server/server";
import { codecByName, type OrgUnit, type Staff } from "../../../../contracts";
import { NEEDED } from "../../../../tests/needed-fields";
import {
  canAssign,
  canDelete,
  canFolder,
  canMoney,
  canSee,
  featureHidden,
  isLead,
  isPM,
  MENU_LABEL,
  MODULES,
  may,
  PICKABLE_MENUS,
  permOf,
  pubOn,
  setCompanyModules,
} from "./access";
import { staffOf } from "./people";
import { ROUTE_LIST } from "./routes";
import { COLLECTIONS, DB, S } from "./store";

const person = (id: string, fields: Partial<Staff> = {}): Staff => ({ ...staffOf(""), id, ...fields });
const unit = (fields: Partial<OrgUnit>): OrgUnit => ({
  id: "u",
  parent: null,
  n: "",
  perm: "member",
  jobs: [{ id: "j", n: "", who: ["member"], pm: null }],
  ranks: {},
  ...fields,
});

beforeEach(() => {
  DB.staff = [person("pm", { perm: "pm" }), person("lead", { perm: "lead" }), person("member")];
  DB.org = [];
  DB.files = [];
  S.me = "member";
  setCompanyModules(undefined);
});

it.each([
  ["a menu that one has", "member", ["crm"], "inquiries", true],
  ["one of several menus is enough", "member", ["mail"], "crm", true],
  ["a menu that one lacks", "member", ["tasks"], "influencers", false],
  ["a PM needs no menu", "pm", ["tasks"], "influencers", true],
  ["what PMs alone keep", "lead", null, "rates", false],
  ["what everybody keeps for themselves", "member", [], "sketches", true],
] as const)("who may write: %s", (_, who, menus, collection, allowed) => {
  Object.assign(staffOf(who), { menus });
  S.me = who;
  expect(may("update", collection)).toBe(allowed);
});

it("offers the deletes that the server takes, to whoever made a record, colleagues, leads and PMs", async () => {
  const { controls } = createServer({ example: false });
  const maker = "100001";
  const people = { [maker]: "member", colleague: "member", lead: "lead", pm: "pm" } as const;
  const menus = ["crm", "mail", "prop", "contract", "files", "upload", "inf", "sched"];
  DB.staff = Object.entries(people).map(([id, perm]) =>
    person(id, { name: id, color: "#888", perm, menus, workEmail: `${id}@kovarin.example` }),
  );
  controls.seed("staff", DB.staff);
  const own = { updated: "2026-08-11", by: maker, owner: maker, manager: maker, pm: maker };
  const [offered, taken]: [string[], string[]] = [[], []];
  for (const name of COLLECTIONS.filter((one) => one !== "staff" && one !== "presence"))
    for (const who of Object.keys(people)) {
      const id = `${name}-${who}`;
      controls.seed(name, [{ id, ...own, ...NEEDED[name] } as never], maker);
      const { status, body } = await controls.requestAs(who, "GET", `/records/${name}/${id}`);
      S.me = who;
      if (status === 200 && may("delete", name, codecByName.get(name)?.forScreens(body) as never))
        offered.push(id);
      const answer = await controls.requestAs(who, "DELETE", `/records/${name}/${id}`);
      if (answer.status === 200) taken.push(id);
    }
  expect(offered).toEqual(taken);
  const made = ["channels", "uploads", "publicLinks"].map((name) => `${name}-${maker}`);
  expect(taken).toEqual(expect.arrayContaining(made));
});

describe("which screens open", () => {
  it.each([
    ["a member, an open screen", "member", {}, "crm", true],
    ["a member, a lead's screen", "member", {}, "capacity", false],
    ["a lead, a lead's screen", "lead", {}, "capacity", true],
    ["a lead, a PM's screen", "lead", {}, "master", false],
    ["contracts never open by level", "lead", {}, "contract", false],
    ["contracts open person by person", "member", { menus: ["contract"] }, "contract", true],
    ["an older list lacks newer screens", "member", { menus: ["crm"] }, "campaign", true],
    ["a complete list means what it says", "member", { menus: ["crm"], menusFull: true }, "campaign", false],
    ["no list can name what has no menu", "member", { menus: [], menusFull: true }, "script", true],
    ["nobody loses the task list", "member", { menus: [], menusFull: true }, "tasks", true],
    ["a PM's own list never locks the PM out", "pm", { menus: [], menusFull: true }, "master", true],
    ["somebody who is not on the roster", "gone", {}, "crm", true],
    ["no screen at all", "pm", {}, "nowhere", false],
  ])("%s", (_, who, fields, route, opens) => {
    Object.assign(staffOf(who), fields);
    expect(canSee(route, who)).toBe(opens);
  });

  it("follows the company's modules, a PM included, and never loses the core", () => {
    setCompanyModules(["core"]);
    expect(canSee("crm", "pm")).toBe(false);
    setCompanyModules(["sales"]);
    expect([canSee("crm", "pm"), canSee("channels", "pm"), canSee("mag", "pm")]).toEqual([true, true, false]);
    setCompanyModules([]);
    expect(canSee("mag", "pm")).toBe(true);
  });

  it("has each screen in exactly one module", () => {
    const listed = Object.values(MODULES).flatMap(({ routes }) => routes);
    expect([...listed].sort()).toEqual(ROUTE_LIST.map(({ key }) => key).sort());
  });

  it("lets people pick every menu but those that stay", () => {
    for (const menu of ["dash", "tasks", "staff"]) expect(PICKABLE_MENUS).not.toContain(menu);
    expect(PICKABLE_MENUS).toContain("crm");
    expect(MENU_LABEL.prop).toBe("서류");
  });
});

describe("posts in the org chart", () => {
  it.each([
    ["a leading rank", { ranks: { member: "lead" as const } }, "lead"],
    ["the unit's own level", { perm: "lead" as const }, "lead"],
    ["a unit of PMs makes no PM", { perm: "pm" as const }, "member"],
    ["a rank without a job", { ranks: { member: "head" as const }, jobs: [] }, "member"],
  ])("%s", (_, fields, perm) => {
    DB.org = [unit(fields)];
    expect(permOf("member")).toBe(perm);
  });

  it("opens screens to a raised member, not figures that the server would keep back", () => {
    DB.org = [unit({ ranks: { member: "lead" } })];
    expect([isLead(), canSee("capacity")]).toEqual([true, true]);
    expect([isPM(), canMoney(), canAssign()]).toEqual([false, false, false]);
  });
});

it("lets people delete what is theirs", () => {
  expect(canDelete(undefined)).toBe(false);
  expect(canDelete({ createdById: "member" })).toBe(true);
  expect(canDelete({ owner: "lead", assignee: "member" })).toBe(false);
  expect(canDelete({ owner: "lead", assignee: "member" }, "assignee", "pm")).toBe(true);
  S.me = "";
  expect(canDelete({ owner: "" })).toBe(false);
  S.me = "pm";
  expect(canDelete({ owner: "lead" })).toBe(true);
});

it("opens a folder when it is one's own, or one that holds it is open, also where folders hold each other", () => {
  const folder = (id: string, parent: string | null, by = "lead") =>
    ({ id, parent, by, type: "folder" }) as never;
  DB.files = [
    folder("top", null),
    folder("in", "top"),
    folder("deep", "in"),
    folder("a", "b"),
    folder("b", "a"),
    folder("own", null, "member"),
    folder("in-own", "own"),
  ];
  Object.assign(staffOf("member"), { folders: ["top"] });
  expect(["deep", "in-own", "a", "gone", ""].map((id) => canFolder(id))).toEqual([
    true,
    true,
    false,
    false,
    true,
  ]);
  Object.assign(staffOf("member"), { folders: [] });
  expect(canFolder("top")).toBe(false);
  expect(canFolder("deep", "pm")).toBe(true);
});

it("publishes by the server's rule", () => {
  const may = (fields: Partial<Staff>) => pubOn(person("x", fields), "company");
  expect([may({ perm: "pm", pub: {} }), may({ perm: "lead" }), may({})]).toEqual([true, true, false]);
  expect([may({ perm: "lead", pub: {} }), may({ pub: { company: true } })]).toEqual([false, true]);
});

it("shows hidden features again at the switch of support", () => {
  expect([featureHidden("sketch"), featureHidden("slackDock")]).toEqual([true, false]);
  Reflect.set(globalThis, "__KVOS_SHOW_HIDDEN__", true);
  expect(featureHidden("sketch")).toBe(false);
  Reflect.deleteProperty(globalThis, "__KVOS_SHOW_HIDDEN__");
});
