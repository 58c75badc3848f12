import { describe, expect, it } from "vitest";
import { canCreate, canDelete, canRead, canRestore, canUpdate, canWriteMetadata } from "./access";
import type { WireRecord } from "./entity";
import { menusHeld, POLICIES, POLICY_ENTITIES, type Principal } from "./policy";
import { ENTITIES } from "./registry";

const person = (staffId: string, perm: Principal["perm"] = "member", menus: string[] | null = null) => ({
  staffId,
  perm,
  menus,
});
const ann = person("ann");
const ben = person("ben");
const lead = person("lea", "lead");
const pm = person("pia", "pm", []);
const noMenus = person("max", "member", []);
const clerk = person("cho", "member", ["contract"]);

it("has a policy for every kind of record, and refuses what it does not know", () => {
  expect([...POLICY_ENTITIES].sort()).toEqual([...ENTITIES.map(({ name }) => name), "_meta"].sort());
  for (const name of ["nothing", "constructor", "__proto__"]) {
    expect([canRead(pm, name), canCreate(pm, name, {}), canDelete(pm, name, {})]).toEqual([
      false,
      false,
      false,
    ]);
    expect(canUpdate(pm, name, {}, {})).toEqual({ allowed: false, reason: "rule" });
  }
});

describe("who sees a record", () => {
  const secret = { private: true, ownerId: "ann", coOwnerIds: ["ben"], createdById: "lea" };
  it.each<[string, WireRecord, Principal, boolean]>([
    ["tasks", secret, ann, true],
    ["tasks", secret, ben, true],
    ["tasks", secret, lead, false],
    ["tasks", secret, pm, false],
    ["tasks", { ...secret, private: false }, noMenus, true],
    ["notes", { toId: "ben", createdById: "ann" }, ben, true],
    ["notes", { toId: "ben", createdById: "ann" }, ann, false],
    ["notes", { toId: "ben", createdById: "ann" }, pm, false],
    ["sketches", { createdById: "ann" }, ann, true],
    ["sketches", { createdById: "ann" }, pm, false],
    ["files", { pmOnly: true, createdById: "ann" }, ann, false],
    ["files", { pmOnly: true, createdById: "ann" }, pm, true],
    ["files", { pmOnly: false }, ann, true],
    ["org", {}, noMenus, true],
    ["crm", {}, noMenus, false],
    ["crm", {}, person("max", "member", ["mail"]), true],
    ["crm", {}, person("max", "lead", ["inf"]), false],
    ["contracts", {}, clerk, true],
    ["contracts", {}, pm, true],
    ["contracts", {}, ann, true],
    ["contracts", {}, person("max", "lead", ["crm"]), false],
  ])("%s %j by %j: %s", (entity, record, me, sees) => {
    expect(canRead(me, entity, record)).toBe(sees);
  });
});

it("opens contracts person by person, also to those who have every menu", () => {
  const sees = (menus: string[] | null) =>
    ["contracts", "ctTemplates", "crm"].map((name) =>
      canRead({ staffId: "lea", perm: "lead", menus: menusHeld(menus) }, name),
    );
  expect([sees(null), sees(["contract"])]).toEqual([
    [false, false, true],
    [true, true, false],
  ]);
});

describe("who creates a record", () => {
  it.each<[string, WireRecord, Principal, boolean]>([
    ["tasks", { private: true, ownerId: "ann", coOwnerIds: [] }, ann, true],
    ["tasks", { private: true, ownerId: "ann", coOwnerIds: [] }, pm, false],
    ["notes", { toId: "ben" }, ann, true],
    ["sketches", { createdById: "ann" }, ann, true],
    ["presence", { staffId: "ann" }, ann, true],
    ["presence", { staffId: "ben" }, ann, false],
    ["leaves", { staffId: "ann", status: "wait1" }, ann, true],
    ["leaves", { staffId: "ann", status: "wait2" }, ann, true],
    ["leaves", { staffId: "ann", status: "ok" }, ann, false],
    ["leaves", { staffId: "ann", status: "ok" }, pm, true],
    ["influencers", { bankMask: "", proposalOk: null }, ann, true],
    ["influencers", { bankMask: "***-1" }, pm, false],
    ["influencers", { proposalOk: true }, pm, false],
    ["influencers", { proposalOk: false }, ann, true],
    ["campaigns", { castFee: null }, ann, true],
    ["campaigns", { castFee: 140_000 }, ann, false],
    ["campaigns", { castFee: 140_000 }, pm, true],
    ["staff", { id: "new" }, lead, false],
    ["org", {}, lead, false],
    ["rates", {}, ann, false],
    ["inquiries", {}, pm, false],
    ["guides", { lock: "pm" }, lead, false],
  ])("%s %j by %j: %s", (entity, record, me, may) => {
    expect(canCreate(me, entity, record)).toBe(may);
  });
});

describe("who changes what", () => {
  const own = { private: true, ownerId: "ann", coOwnerIds: [] };
  const request = { toId: "ben", createdById: "ann", status: "wait" };
  const signed = { status: "signed" };
  const waits1 = { staffId: "ann", status: "wait1", __approverId: "ben", __ceoId: "lea" };
  const waits2 = { ...waits1, status: "wait2" };
  const approved = {
    ...waits1,
    status: "ok",
    kind: "연차",
    fromOn: "2026-08-20",
    toOn: "2026-08-20",
    half: null,
    cancelStatus: null,
  };
  const called = { ...approved, cancelStatus: "wait1" };

  it.each<[string, WireRecord, WireRecord, Principal, string]>([
    ["tasks", own, { text: "x" }, ann, "ok"],
    ["tasks", own, { text: "x" }, pm, "row"],
    ["tasks", { ...own, coOwnerIds: ["ben"] }, { text: "x" }, ann, "row"],
    ["taskreqs", request, { status: "ok" }, ben, "ok"],
    ["taskreqs", request, { status: "ok" }, ann, "transition"],
    ["taskreqs", request, { status: "wait", text: "x" }, ann, "ok"],
    ["taskreqs", { ...request, status: "no" }, { status: "ok" }, ben, "transition"],
    ["taskreqs", request, { toId: "lea" }, ann, "ok"],
    ["taskreqs", request, { toId: "lea" }, lead, "fields"],
    ["guides", { lock: "lead" }, { title: "x" }, ann, "row"],
    ["guides", { lock: "lead" }, { title: "x" }, lead, "ok"],
    ["guides", { lock: "pm" }, { title: "x" }, lead, "row"],
    ["notes", { toId: "ben" }, { read: true }, ben, "ok"],
    ["notes", { toId: "ben" }, { title: "x" }, ben, "fields"],
    ["notes", { toId: "ben" }, { read: true }, ann, "row"],
    ["acts", { createdById: "ann" }, { text: "x" }, ben, "rule"],
    ["staff", { id: "ann" }, { color: "#fff" }, ann, "ok"],
    ["staff", { id: "ann" }, { color: "#fff", name: "x" }, ann, "fields"],
    ["staff", { id: "ann" }, { color: "#fff" }, lead, "fields"],
    ["staff", { id: "ann" }, { perm: "pm" }, pm, "ok"],
    ["presence", { staffId: "ann" }, { staffId: "ann", state: "in" }, ann, "ok"],
    ["presence", { staffId: "ann" }, { staffId: "ben" }, ann, "fields"],
    ["presence", { staffId: "ann" }, { state: "off" }, pm, "rule"],
    ["leaves", waits1, { staffId: "lea" }, ben, "fields"],
    ["leaves", waits1, { staffId: "lea" }, pm, "ok"],
    ["leaves", approved, { toOn: "2026-08-31" }, ann, "fields"],
    ["leaves", approved, { kind: "공가" }, ann, "fields"],
    ["leaves", approved, { half: "am" }, ben, "fields"],
    ["leaves", approved, { toOn: approved.toOn, cancelStatus: "wait1" }, ann, "ok"],
    ["leaves", approved, { toOn: "2026-08-31" }, pm, "ok"],
    ["leaves", approved, { note: "병원" }, ann, "ok"],
    ["leaves", approved, { note: "병원" }, ben, "fields"],
    ["leaves", approved, { cancelStatus: "wait2" }, ben, "transition"],
    ["leaves", waits1, { cancelStatus: "wait2" }, ann, "transition"],
    ["leaves", called, { cancelStatus: "wait2" }, ann, "transition"],
    ["leaves", called, { cancelStatus: "wait2" }, ben, "ok"],
    ["leaves", called, { cancelStatus: null }, lead, "transition"],
    ["leaves", waits1, { status: "wait2" }, ben, "ok"],
    ["leaves", waits1, { status: "wait2" }, ann, "transition"],
    ["leaves", waits1, { status: "ok" }, pm, "transition"],
    ["leaves", waits1, { status: "no" }, ben, "ok"],
    ["leaves", waits1, { status: "no" }, lead, "transition"],
    ["leaves", waits2, { status: "no" }, ben, "transition"],
    ["leaves", waits2, { status: "ok" }, ben, "transition"],
    ["leaves", waits2, { status: "ok" }, lead, "ok"],
    ["leaves", { ...waits2, __ceoId: null }, { status: "ok" }, lead, "transition"],
    ["leaves", { ...waits2, __ceoId: null }, { status: "ok" }, pm, "ok"],
    ["contracts", signed, { status: "void" }, pm, "ok"],
    ["contracts", signed, { status: "void" }, clerk, "transition"],
    ["contracts", signed, { status: "void", amount: 1 }, pm, "fields"],
    ["contracts", { status: "draft" }, { status: "signed", amount: 1 }, clerk, "ok"],
    ["contracts", { status: "draft" }, { status: "void" }, pm, "transition"],
    ["contracts", { status: "void" }, { status: "draft" }, pm, "transition"],
    ["contracts", { status: "draft" }, { amount: 1 }, noMenus, "row"],
    ["campaigns", { castFee: 140_000 }, { castId: "i2" }, lead, "ok"],
    // Repeating the stored amount is refused as well: whoever tries amounts would learn it from the one that
    // passes.
    ["campaigns", { castFee: 140_000 }, { castFee: 140_000 }, lead, "fields"],
    ["campaigns", { castFee: 140_000 }, { castFee: 150_000 }, pm, "ok"],
    ["influencers", {}, { name: "x", proposalOk: null }, ann, "transition"],
    ["influencers", { price: "100만" }, { price: "" }, lead, "fields"],
    ["influencers", { note: "늦은 답장" }, { note: "" }, ann, "fields"],
    ["influencers", { progress: "협의" }, { progress: "완료" }, ann, "fields"],
    ["influencers", { price: "100만" }, { price: "", note: "" }, pm, "ok"],
    ["influencers", { proposalOk: true }, { proposalOk: false }, ann, "ok"],
    ["influencers", { proposalOk: null }, { proposalOk: false }, ann, "ok"],
    ["influencers", { proposalOk: false }, { proposalOk: true }, pm, "transition"],
    ["influencers", {}, { bankMask: "x" }, pm, "fields"],
    ["files", { pmOnly: false, createdById: "ann" }, { pmOnly: true }, ann, "fields"],
    ["files", { pmOnly: false }, { pmOnly: false, name: "x" }, lead, "ok"],
    ["files", { pmOnly: false }, { pmOnly: true }, pm, "ok"],
    ["rates", {}, { price: 1 }, ann, "rule"],
  ])("%s %j to %j by %j: %s", (entity, stored, patch, me, reason) => {
    expect(canUpdate(me, entity, stored, patch)).toEqual({ allowed: reason === "ok", reason });
  });
});

describe("who deletes a record", () => {
  const leave = { staffId: "ann", createdById: "ann", __ceoId: "lea" };
  it.each<[string, WireRecord, Principal, boolean]>([
    ["tasks", { ownerId: "ann", coOwnerIds: ["ben"] }, ben, true],
    ["tasks", { ownerId: "ann" }, ben, false],
    ["tasks", { ownerId: "ann" }, pm, true],
    ["tasks", { private: true, ownerId: "ann" }, ann, true],
    ["tasks", { private: true, ownerId: "ann" }, pm, false],
    ["leaves", { ...leave, cancelStatus: "wait2" }, lead, true],
    ["leaves", { ...leave, cancelStatus: "wait1" }, lead, false],
    ["leaves", { ...leave, cancelStatus: "wait2" }, ben, false],
    ["leaves", leave, ann, true],
    ["presence", { staffId: "ann" }, ann, false],
    ["presence", { staffId: "ann" }, pm, false],
    ["contracts", { status: "signed" }, pm, false],
    ["contracts", { status: "void" }, pm, true],
    ["guides", { lock: "" }, ann, false],
    ["crm", { ownerId: "ann", createdById: "ben" }, ben, true],
    ["crm", { ownerId: "ann", createdById: "ben" }, lead, false],
    ["staff", { id: "ann" }, ann, false],
    ["inquiries", {}, lead, false],
  ])("%s %j by %j: %s", (entity, record, me, may) => {
    expect(canDelete(me, entity, record)).toBe(may);
    expect(canRestore(me, entity, record)).toBe(may);
  });
});

it("keeps back what a person may not read in a record they see", () => {
  const hidden = (entity: string, record: WireRecord, me: Principal) =>
    POLICIES[entity]?.maskFields?.(record, me);
  expect(hidden("leaves", { staffId: "ann" }, ann)).toEqual([]);
  expect(hidden("leaves", { staffId: "ann" }, lead)).toEqual(["note"]);
  expect(hidden("influencers", {}, pm)).toEqual(["rrnEnc", "bankEnc"]);
  expect(hidden("influencers", {}, ann)).toContain("phone");
  expect([pm, lead].map((me) => hidden("campaigns", {}, me))).toEqual([[], ["castFee"]]);
});

it("leaves the company deck to PMs and other metadata to leads", () => {
  const may = (me: Principal) => ["tenant", "deck"].map((key) => canWriteMetadata(me, key));
  expect([may(pm), may(lead), may(ann)]).toEqual([
    [true, true],
    [true, false],
    [false, false],
  ]);
});
