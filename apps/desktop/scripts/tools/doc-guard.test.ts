// @vitest-environment happy-dom
import { afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";
import type { Contract, Proposal, Script, Staff } from "../../../../contracts";
import { scriptsCodec } from "../../../../contracts/kinds/documents";
import { html } from "../base/html";
import { go, router } from "../core/navigation";
import { VIEWS } from "../core/render";
import { COLLECTIONS, DB, S } from "../core/store";
import { trashList } from "../core/trash/list";
import { askLeaveDoc, emptyDocGuardOff, leaveDocFirst, markDocJustMade } from "./doc-guard";
import { makeDoc } from "./make-doc";

const newScript = (): Script => ({
  id: "s1",
  crm: "c1",
  brand: "보람상점",
  product: "",
  blocks: [],
  scenes: {},
  raw: "",
  script: "",
  usp: "",
  note: "",
  status: "draft",
  owner: "100001",
  at: "2026-08-07",
});
const script = (): Script => DB.scripts[0] as Script;
const question = (): string | undefined => document.querySelector(".ask.on .mdl-t")?.textContent ?? undefined;
const answer = (label: string): void =>
  [...document.querySelectorAll<HTMLElement>(".ask.on button")]
    .find(({ textContent }) => textContent?.trim().startsWith(label))
    ?.click();

beforeAll(() => {
  document.body.innerHTML = `<main id="view"></main><div id="toast"></div>`;
  for (const route of ["script", "tasks"] as const) VIEWS[route] = () => html`${route}`;
});
beforeEach(() => {
  localStorage.clear();
  DB.staff.push({ id: "100001", perm: "member" } as Staff);
  Object.assign(S, { me: "100001", script: "s1" });
  router.navigate("script");
  DB.scripts.push(newScript());
  markDocJustMade("script", script());
});
afterEach(() => {
  answer("계속 쓰기");
  for (const name of COLLECTIONS) DB[name].length = 0;
});

it("offers to delete a script in which nothing was written, and moves on", async () => {
  // What the server sends back has its keys in another order, and more of them.
  DB.scripts[0] = {
    ...scriptsCodec.toLegacy(scriptsCodec.fromLegacy(script())),
    updated: "2026-08-08",
  } as Script;
  const moved = go("tasks");
  expect(question()).toBe("빈 대본을 두고 나갈까요?");
  answer("지우고 나가기");
  expect(await moved).toBe("tasks");
  expect(DB.scripts).toEqual([]);
  expect(document.querySelector("#toast")?.textContent).toBe("대본을 지웠어요");
  expect(trashList()).toMatchObject([{ label: "보람상점 촬영 대본", payload: { script: { id: "s1" } } }]);
  expect(DB.acts).toMatchObject([{ crm: "c1", title: "대본 문서 삭제" }]);
});

it("keeps the person where they go on writing", async () => {
  const first = leaveDocFirst();
  answer("계속 쓰기");
  expect([await first, DB.scripts.length, S.route]).toEqual([false, 1, "script"]);
});

it.each<[string, () => void]>([
  ["a letter was written", () => Object.assign(script(), { note: "가" })],
  ["somebody else signed in", () => Object.assign(S, { me: "100002" })],
  ["it is gone", () => DB.scripts.splice(0)],
])("asks nothing once %s", async (_, happen) => {
  happen();
  expect(await askLeaveDoc("script", "s1")).toBe("keep");
  expect([question(), S.docJustMade]).toEqual([undefined, undefined]);
});

it("deletes nothing that a colleague began to write while the question stood", async () => {
  const leaving = askLeaveDoc("script", "s1");
  script().note = "동료가 적었어요";
  answer("지우고 나가기");
  expect([await leaving, DB.scripts.length]).toEqual(["keep", 1]);
});

it("never offers signed contracts or documents of others", async () => {
  const contract = { id: "k1", status: "signed", by: "100001" } as Contract;
  const proposal = { id: "o1", owner: "100002" } as Proposal;
  DB.contracts.push(contract);
  DB.proposals.push(proposal);
  markDocJustMade("contract", contract);
  expect(await askLeaveDoc("contract", "k1")).toBe("keep");
  markDocJustMade("proposal", proposal);
  expect(await askLeaveDoc("proposal", "o1")).toBe("keep");
});

it("stops asking this person on this device", async () => {
  const leaving = askLeaveDoc("script", "s1");
  answer("그냥 두고 다시");
  expect([await leaving, emptyDocGuardOff()]).toEqual(["keep", true]);
  markDocJustMade("script", script());
  expect(await askLeaveDoc("script", "s1")).toBe("keep");
  S.me = "100002";
  expect(emptyDocGuardOff()).toBe(false);
});

it("makes the next document only once the empty one is settled, and asks about that one in turn", async () => {
  const next = { ...newScript(), id: "s2" };
  const make = vi.fn(() => {
    DB.scripts.push(next);
    return next;
  });
  const kept = makeDoc("script", make);
  await vi.waitFor(() => expect(question()).toBe("빈 대본을 두고 나갈까요?"));
  answer("계속 쓰기");
  expect(await kept).toBeUndefined();
  expect([make.mock.calls.length, S.script]).toEqual([0, "s1"]);

  markDocJustMade("script", script());
  const made = makeDoc("script", make);
  await vi.waitFor(() => expect(question()).toBeTruthy());
  answer("그냥 두기");
  expect((await made)?.id).toBe("s2");
  expect([S.script, S.docJustMade]).toEqual(["s2", "s2"]);

  // One that says something from the start opens as any other.
  S.docJustMade = undefined;
  const begun = { ...next, id: "s3", scenes: { "b:0": { line: "안녕" } } };
  DB.scripts.push(begun);
  await makeDoc("script", () => begun);
  expect([S.script, S.docJustMade]).toEqual(["s3", undefined]);
});
