// @vitest-environment happy-dom
import { readdirSync, readFileSync, statSync } from "node:fs";
import { beforeEach, expect, test, vi } from "vitest";
import { createServer } from "../../../company-server/server";
import {
  CT_CAST_TPL_NAME,
  codecByName,
  ctCastWithAddress,
  type PageRecords,
  PROGRAM_KEYS,
} from "../../../contracts";
import type { PageRecord } from "../../../contracts/entity";
import { readAll, signIn } from "../../../tests/sit-down";
import { fieldsOf } from "../backend/merge";
import { nowISO, today } from "./base/dates";
import { $, $$ } from "./base/dom";
import { setPres } from "./core/frame/presence";
import { newStaff } from "./core/people";
import { beforeChange, change, changeAll, conclude, flushUnsent, readAnew } from "./core/records/save";
import { wireTyping } from "./core/records/typing";
import { type Collection, find } from "./core/store";
import { trashList, trashPush } from "./core/trash/list";
import type { Cut } from "./core/trash/shelf";
import { delCrm } from "./domain/deletes";
import { autoDiscount } from "./domain/proposals/pieces";
import { ppBlock } from "./domain/proposals/proposal";
import { setStatus } from "./domain/proposals/status";
import { ppSpawn } from "./domain/proposals/won";
import { sortDraft } from "./domain/scripts/draft";
import { trashRestore } from "./domain/trash/restore";
import { acceptLeave } from "./screens/attendance/leave-changes";
import { cast, keepFirstFee, settleContracts, uncast } from "./screens/campaigns/cast/save";
import { takeReceipt } from "./screens/campaigns/days";
import { campEdit } from "./screens/campaigns/settings/sheet";
import { ctFieldPop } from "./screens/contracts/document/choices";
import { confirmLicence } from "./screens/contracts/document/licence";
import { ctCastNew } from "./screens/contracts/performer";
import { confirmBusiness } from "./screens/crm/card/changes";
import { openLog } from "./screens/crm/card/log-dialog";
import { deleteInquiry, holdInquiry } from "./screens/crm/inquiries/changes";
import { fillBrand, moveFiled } from "./screens/crm/inquiries/order";
import { fillFee, readField, writeField } from "./screens/influencers/write";
import { recordSent } from "./screens/mail/letter/records";
import { linkRound } from "./screens/projects/sheet-rounds";
import { linkTasks } from "./screens/projects/sheet-tasks";
import { linkBrand } from "./screens/proposals/editor/brand";
import { toggleProgram } from "./screens/proposals/editor/pieces";
import { wireEditor } from "./screens/proposals/editor/wire";
import { concludeScript } from "./screens/scripts/saving";
import { rangeModal } from "./screens/tasks/range-dialog";
import { rowActions } from "./screens/tasks/row-actions";
import { pressProgress } from "./screens/tasks/row-drags";
import { assign, delOrg } from "./screens/team/chart/changes";
import { finishReview } from "./screens/uploads/publish";
import { renameProject } from "./tools/rename-project";

/**
 * Somebody decides on a record that a colleague has changed meanwhile: on a page from this morning ("off"), or while a
 * question stands, a file is on its way or the press has not been sent yet ("on"). Each marked edit and each way of
 * asking has its line.
 */
const [ME, COLLEAGUE] = ["100001", "100002"];
const DAY = "2026-03-02";
const BEGUN = nowISO();

interface Case {
  /** Where the edit is marked, or how it is asked for. */
  of: string;
  seed: { [Name in Collection]?: (Partial<PageRecords[Name]> & { id: string })[] };
  /** What the colleague does to the first record of this kind. */
  theirs: [name: Collection, fields: object];
  press(): unknown;
  /** In the question, the dialog or the list that has opened. */
  answer?(layer: HTMLElement): unknown;
  /** What the server has in the end. */
  stands: object;
  /** What the trash keeps of the colleague's words. */
  kept?: object;
}

const press = (words: string) => (layer: HTMLElement) =>
  $$("button, [role=option]", layer)
    .find(({ textContent }) => textContent?.includes(words))
    ?.click();
const write =
  (fields: Record<string, string>, words: string) =>
  (layer: HTMLElement): void => {
    for (const [selector, text] of Object.entries(fields)) {
      const field = $<HTMLInputElement>(selector, layer);
      if (field) field.value = text;
      field?.dispatchEvent(new Event("input", { bubbles: true }));
    }
    press(words)(layer);
  };
const pressElsewhere = (): unknown =>
  document.body.dispatchEvent(new Event("pointerdown", { bubbles: true }));
const button = (): HTMLButtonElement => document.body.appendChild(document.createElement("button"));

const brand = { id: "b1", brand: "별빛", stage: "new" } as const;
const task = { id: "t1", text: "촬영", created: DAY, owner: ME } as const;
const round = { id: "c1", round: "1차", status: "ready" } as const;
const person = { id: "i1", name: "새봄", price: "" };

const pieces = PROGRAM_KEYS.slice(0, 3).map((key) => ppBlock(key));

const OLD_WORDING = "<p>주민등록번호 : {{bizNum}}</p>";

function restore(payload: Record<string, unknown>, cuts: Cut[] = []) {
  trashPush("", "", payload, { cuts });
  return trashRestore(trashList()[0]?.id ?? "");
}

const RULES: Record<string, Case> = {
  "a call with a newcomer": {
    of: "screens/crm/card/log-dialog.ts",
    seed: { crm: [brand] },
    theirs: ["crm", { stage: "nego" }],
    press: () => openLog("b1", "call"),
    answer: write({ textarea: "통화함" }, "기록"),
    stands: { stage: "nego" },
  },
  "a mail to a newcomer": {
    of: "screens/mail/letter/records.ts",
    seed: { crm: [brand] },
    theirs: ["crm", { stage: "live" }],
    press: () =>
      recordSent(
        [
          {
            recipient: { id: "b1", brand: "별빛" },
            letter: { subject: "", text: "", to: "", introduces: [] },
          },
        ] as never,
        { cc: "", files: [] },
      ),
    stands: { stage: "live" },
  },
  "a proposal that is sent": {
    of: "domain/proposals/status.ts",
    seed: { crm: [brand], proposals: [{ id: "o1", brand: "별빛", crm: "b1" }] },
    theirs: ["crm", { stage: "nego" }],
    press: () => setStatus(find("proposals", "o1") as never, "sent"),
    stands: { stage: "nego" },
  },
  "a product that has arrived": {
    of: "screens/campaigns/days.ts",
    seed: { campaigns: [round] },
    theirs: ["campaigns", { status: "edit" }],
    press: () =>
      takeReceipt("c1", Object.assign(document.createElement("input"), { type: "checkbox", checked: true })),
    stands: { status: "edit", gotProduct: true },
  },
  "a performer for their usual fee": {
    of: "screens/campaigns/cast/save.ts",
    seed: { campaigns: [round], influencers: [{ ...person, price: "500000" }] },
    theirs: ["campaigns", { cast: "i2", castFee: 900_000 }],
    press: () => cast("c1", find("influencers", "i1") as never, 500_000),
    stands: { cast: "i1", castFee: 500_000 },
    kept: { cast: "i2" },
  },
  "a round without its performer": {
    of: "screens/campaigns/cast/save.ts",
    seed: { campaigns: [{ ...round, cast: "i1" }], influencers: [person] },
    theirs: ["campaigns", { castFee: 900_000 }],
    press: () => uncast("c1"),
    stands: { cast: null, castFee: undefined },
  },
  "a performer's new fee, and a contract that is signed": {
    of: "screens/campaigns/cast/save.ts",
    seed: {
      ctTemplates: [{ id: "t1", name: CT_CAST_TPL_NAME }],
      influencers: [person],
      campaigns: [{ ...round, cast: "i1", castFee: 1_300_000 }],
      contracts: [{ id: "k1", tpl: "t1", company: "새봄", amount: 1_200_000 }],
    },
    theirs: ["contracts", { status: "signed" }],
    press: () => settleContracts("c1", { cast: "i1", fee: 1_200_000 }),
    stands: { status: "signed", amount: 1_200_000 },
  },
  "the first fee": {
    of: "screens/campaigns/cast/save.ts",
    seed: { influencers: [person] },
    theirs: ["influencers", { price: "900000" }],
    press: () => keepFirstFee("i1", 300_000),
    stands: { price: "900000" },
  },
  "the fee for so many followers": {
    of: "core/records/typing.ts",
    seed: { influencers: [person] },
    theirs: ["influencers", { price: "900000" }],
    press() {
      const row = document.body.appendChild(document.createElement("div"));
      row.innerHTML = `<input data-field="followers">`;
      const typing = { read: readField, write: writeField, follows: fillFee };
      wireTyping(row, { collection: "influencers", id: "i1", ...typing });
      const field = $<HTMLInputElement>("input", row);
      field?.focus();
      if (field) field.value = "20만";
      field?.dispatchEvent(new Event("input", { bubbles: true }));
      field?.dispatchEvent(new Event("focusout", { bubbles: true }));
    },
    stands: { price: "900000", followers: "20만" },
  },
  "the machine's draft of a script": {
    of: "screens/scripts/saving.ts",
    seed: { scripts: [{ id: "s1", brand: "별빛", raw: "씬 1. 초안\n초안 대사" }] },
    theirs: ["scripts", { scenes: { "_:0": { line: "작가가 쓴 대사" } } }],
    press: () => concludeScript("s1", (script) => sortDraft(script)),
    stands: { scenes: { "_:0": { line: "작가가 쓴 대사" } } },
  },
  "the rights of a post": {
    of: "screens/team/chart/changes.ts",
    seed: {
      staff: [{ id: "100003", name: "한결", color: "#888", perm: "member" }],
      org: [{ id: "u1", n: "영업", perm: "lead", jobs: [{ id: "j1", n: "기획", who: [], pm: null }] }],
    },
    theirs: ["staff", { perm: "pm" }],
    press: () => assign("u1", "j1", "100003"),
    stands: { perm: "pm" },
  },
  "what stood below a department": {
    of: "screens/team/chart/changes.ts",
    seed: {
      org: [
        { id: "u2", n: "디자인", perm: "member", parent: "u1" },
        { id: "u1", n: "영업", perm: "member" },
        { id: "u3", n: "제작", perm: "member" },
      ],
    },
    theirs: ["org", { parent: "u3" }],
    press: () => delOrg("u1"),
    answer: press("삭제"),
    stands: { parent: "u3" },
  },
  "a task that is finished": {
    of: "screens/tasks/row-actions.ts screens/home/wire.ts",
    seed: { tasks: [task] },
    theirs: ["tasks", { done: DAY, prog: 100 }],
    press: () => rowActions.tg?.("t1", button(), new MouseEvent("click")),
    stands: { done: DAY },
  },
  "a task that is shared": {
    of: "screens/tasks/row-actions.ts",
    seed: { tasks: [task] },
    theirs: ["tasks", { start: DAY, due: DAY }],
    press: () => rowActions.sh?.("t1", button(), new MouseEvent("click")),
    stands: { shared: true, due: DAY },
  },
  "progress up to the end": {
    of: "screens/tasks/row-drags.ts",
    seed: { tasks: [task] },
    theirs: ["tasks", { done: DAY, prog: 100 }],
    press() {
      const meter = document.body.appendChild(document.createElement("div"));
      meter.dataset.id = "t1";
      meter.getBoundingClientRect = () => new DOMRect(0, 0, 100, 10);
      pressProgress(meter, new MouseEvent("click", { clientX: 100 }));
    },
    stands: { done: DAY },
  },
  "the discount for all pieces": {
    of: "screens/proposals/editor/pieces.ts screens/proposals/editor/wire.ts",
    seed: { proposals: [{ id: "o1", brand: "별빛", blocks: pieces.slice(0, 1) }] },
    theirs: ["proposals", { blocks: pieces.slice(0, 2) }],
    press: () => toggleProgram("o1", PROGRAM_KEYS[2] ?? ""),
    stands: { pkgDis: autoDiscount({ blocks: pieces }) },
  },
  "an option that a colleague adds as a piece": {
    of: "screens/proposals/editor/wire.ts",
    seed: { proposals: [{ id: "o1", brand: "별빛", blocks: [] }] },
    theirs: ["proposals", { blocks: [ppBlock("complan")] }],
    press() {
      const view = document.createElement("div");
      view.innerHTML = '<button data-a="commerce" data-id="basic"></button>';
      wireEditor("o1", view, new AbortController().signal);
      view.querySelector("button")?.click();
    },
    stands: { commerce: [] },
  },
  "projects of an offer that was won": {
    of: "domain/proposals/won.ts",
    seed: {
      proposals: [{ id: "o1", brand: "별빛", status: "won", blocks: pieces.slice(0, 1) }],
      projects: [{ id: "p1", fromProp: "o1" }],
    },
    theirs: ["proposals", { spawned: true }],
    press: async () => expect(await ppSpawn("o1")).toMatchObject({ outcome: "gone", projects: 0 }),
    stands: { spawned: true },
  },
  "leave that waits": {
    of: "screens/attendance/leave-changes.ts",
    seed: {
      leaves: [{ id: "l1", staff: COLLEAGUE, from: DAY, to: DAY, at: DAY, kind: "연차", status: "wait2" }],
    },
    theirs: ["leaves", { status: "no", reject: "촬영" }],
    press: () => acceptLeave("l1"),
    stands: { status: "no" },
  },
  "an inquiry that is put off": {
    of: "screens/crm/inquiries/changes.ts",
    seed: { inquiries: [{ id: "q1", brand: "별빛", at: `${DAY}T00:00:00Z` }] },
    theirs: ["inquiries", { status: "done" }],
    press: () => holdInquiry("q1"),
    answer: press("보류"),
    stands: { status: "done" },
  },
  "a business number that was compared": {
    of: "screens/crm/card/changes.ts",
    seed: { crm: [{ ...brand, bizNum: "111" }] },
    theirs: ["crm", { bizNum: "222" }],
    press: () => confirmBusiness({ id: "b1", fold() {} }),
    answer: press("대조했습니다"),
    stands: { bizNum: "222", bizOk: false },
  },
  "four fields of a contract that were compared": {
    of: "screens/contracts/document/licence.ts",
    seed: { contracts: [{ id: "k1", company: "별빛", bizNum: "111" }] },
    theirs: ["contracts", { bizNum: "222" }],
    press: () => confirmLicence("k1"),
    answer: press("대조했습니다"),
    stands: { bizNum: "222", status: "draft" },
  },
  "gaps that an inquiry fills": {
    of: "screens/crm/inquiries/register.ts domain/migrations.ts",
    seed: { crm: [brand] },
    theirs: ["crm", { phone: "010-1111-1111" }],
    press: () => conclude("crm", "b1", (one) => fillBrand(one, { phone: "010-2222-2222" } as never)),
    stands: { phone: "010-1111-1111" },
  },
  "a licence that was filed with the wrong advertiser": {
    of: "screens/crm/inquiries/order.ts",
    seed: {
      crm: [brand, { id: "b2" }, { id: "b3" }],
      files: [{ id: "f1", name: "등록증", path: "x", crm: "b1", at: DAY, by: ME }],
    },
    theirs: ["files", { crm: "b3" }],
    press: () => changeAll((step) => moveFiled(step, { files: [{ path: "x" }] } as never, "b1", "b2")),
    stands: { crm: "b3" },
  },
  "what was under review": {
    of: "screens/uploads/publish.ts",
    seed: {
      uploads: ["x1", "x2"].map((id) => ({ id, title: "쇼츠", chan: "a", at: DAY, state: "review" })),
    },
    theirs: ["uploads", { state: "published", title: "새 제목" }],
    press: () => finishReview(button()),
    answer: press("발행 완료"),
    stands: { state: "published", title: "새 제목" },
  },
  "the address in a template from before it had one": {
    of: "screens/contracts/performer.ts",
    seed: {
      ctTemplates: [{ id: "k1", name: CT_CAST_TPL_NAME, body: OLD_WORDING }],
      campaigns: [{ ...round, cast: "i1" }],
      influencers: [{ ...person, payoutAt: `${DAY}T00:00:00Z` }],
    },
    theirs: ["ctTemplates", { body: `<p>동료의 조항</p>${OLD_WORDING}` }],
    press: () => ctCastNew("c1"),
    stands: { body: ctCastWithAddress(`<p>동료의 조항</p>${OLD_WORDING}`) },
  },
  "links to an advertiser that goes": {
    of: "domain/deletes.ts",
    seed: { projects: [{ id: "p1", title: "봄", crm: "b1" }], crm: [brand, { id: "b2", brand: "달빛" }] },
    theirs: ["projects", { crm: "b2" }],
    press: () => delCrm({ id: "b1" }),
    stands: { crm: "b2" },
  },
  "links that come back with an advertiser": {
    of: "domain/trash/links.ts",
    seed: { projects: [{ id: "p1", title: "봄" }], crm: [brand, { id: "b2", brand: "달빛" }] },
    theirs: ["projects", { crm: "b2" }],
    press: () =>
      restore({ crm: brand }, [{ name: "projects", id: "p1", was: { crm: "b1" }, left: { crm: null } }]),
    stands: { crm: "b2" },
  },
  "an import that is taken back": {
    of: "domain/trash/take-back.ts",
    seed: { crm: [{ ...brand, stage: "contacted", memo: "파일" }] },
    theirs: ["crm", { stage: "live" }],
    press() {
      const wrote = [{ id: "b1", stage: "contacted", memo: "파일" }];
      trashPush(
        "crm",
        "",
        { crm: [{ id: "b1", stage: "new", memo: "원래" }] },
        { fields: ["stage", "memo"], wrote },
      );
      return trashRestore(trashList()[0]?.id ?? "");
    },
    stands: { stage: "live", memo: "원래" },
  },
  "the address of somebody who comes back": {
    of: "domain/trash/fit.ts",
    seed: { staff: ["100003", "100004"].map((id) => ({ ...newStaff({ id }), workEmail: "one@x.kr" })) },
    theirs: ["staff", { workEmail: "own@x.kr" }],
    press: () => restore({ staff: { id: "100003" } }),
    stands: { workEmail: "own@x.kr" },
  },
  "the end of a day that began at another computer, on a slow line": {
    of: "core/frame/presence.ts",
    seed: { presence: [{ id: ME, state: "off", at: `${DAY}T00:00:00Z`, day: DAY }] },
    theirs: ["presence", { state: "in", at: BEGUN, day: today(), inAt: BEGUN }],
    press() {
      company.controls.disturb({ path: "/records/presence", delay: 2500 });
      return setPres("off");
    },
    stands: { state: "off", inAt: BEGUN },
  },
};

const ANSWERS: Record<string, Case> = {
  "a name in a question": {
    of: "askText",
    seed: { projects: [{ id: "p1", title: "봄", note: "" }] },
    theirs: ["projects", { title: "봄 캠페인", note: "동료" }],
    press: () => renameProject("p1", {}),
    answer: write({ input: "여름" }, "확인"),
    stands: { title: "여름", note: "동료" },
    kept: { title: "봄 캠페인" },
  },
  "a question with yes and no": {
    of: "askOk",
    seed: {
      campaigns: [{ ...round, proj: "p1" }],
      projects: ["p1", "p2", "p3"].map((id) => ({ id, title: id })),
    },
    theirs: ["campaigns", { proj: "p3" }],
    press: () => linkRound("p2", "c1"),
    answer: press("옮기기"),
    stands: { proj: "p2" },
    kept: { proj: "p3" },
  },
  "one record of many": {
    of: "pickRecord",
    seed: { proposals: [{ id: "o1", brand: "" }], crm: [brand, { id: "b2", brand: "달빛" }] },
    theirs: ["proposals", { crm: "b2", brand: "달빛" }],
    press: () => linkBrand("o1"),
    answer: press("별빛"),
    stands: { crm: "b1", brand: "별빛" },
    kept: { crm: "b2" },
  },
  "several records": {
    of: "searchPickMany",
    seed: { tasks: [task], projects: ["p1", "p2"].map((id) => ({ id, title: id })) },
    theirs: ["tasks", { proj: "p2", memo: "동료" }],
    press: () => linkTasks("p1"),
    answer(layer) {
      press("촬영")(layer);
      press("연결 1")(layer);
    },
    stands: { proj: "p1", memo: "동료" },
    kept: { proj: "p2" },
  },
  "one field of a dialog": {
    of: "openModal",
    seed: { tasks: [{ ...task, start: "2026-03-02", due: "2026-03-03" }] },
    theirs: ["tasks", { due: "2026-03-09" }],
    press: () => rangeModal("t1"),
    answer: write({ "[name=start]": "2026-03-01" }, "저장"),
    stands: { start: "2026-03-01", due: "2026-03-09" },
  },
  "a sheet that shows its record as it opened": {
    of: "recordSheet",
    seed: { campaigns: [{ ...round, prop: "o1" }], proposals: [{ id: "o1", brand: "별빛" }] },
    theirs: ["campaigns", { note: "동료", product: "파우치" }],
    press: () => campEdit("c1"),
    answer: write({ "[name=note]": "나" }, "저장"),
    stands: { note: "나", product: "파우치" },
    kept: { note: "동료" },
  },
  "a list beside its place": {
    of: "togglePop",
    seed: { contracts: [{ id: "k1", company: "별빛", revisions: 2 }] },
    theirs: ["contracts", { company: "달빛", revisions: 3 }],
    press() {
      const place = button();
      Object.assign(place.dataset, { ck: "revisions", field: "revisions" });
      ctFieldPop("k1", place);
    },
    answer: press("5회"),
    stands: { company: "달빛", revisions: 5 },
    kept: { revisions: 3 },
  },
  "a file on its way, while something else is pressed": {
    of: "beforeChange",
    seed: { files: [{ id: "f1", type: "file", name: "콘티", at: DAY }] },
    theirs: ["files", { name: "동료 콘티", tags: ["동료"] }],
    async press() {
      await beforeChange(new Promise((done) => setTimeout(done, 100)));
      await change("files", "f1", (file) => void Object.assign(file, { name: "새 콘티" }));
    },
    answer: pressElsewhere,
    stands: { name: "새 콘티", tags: ["동료"] },
    kept: { name: "동료 콘티" },
  },
  "a delete": {
    of: "remove",
    seed: { inquiries: [{ id: "q1", brand: "별빛", at: `${DAY}T00:00:00Z` }] },
    theirs: ["inquiries", { brand: "달빛" }],
    press: () => deleteInquiry("q1"),
    answer: press("지우기"),
    stands: { brand: "달빛", deletedAt: undefined },
  },
};

let company: ReturnType<typeof createServer>;
const onServer = (name: Collection, id: string) => {
  const stored = company.company.collections.of(name as "crm").get(id)?.record;
  return stored && codecByName.get(name)?.toLegacy(stored);
};

beforeEach(async () => {
  localStorage.clear();
  document.body.innerHTML = `<main id="view"></main><div id="modal"><div id="modal-in"></div></div><div id="toast"></div><div id="ctf-pop" class="pop"></div>`;
  company = createServer({ example: false });
  const staff = (id: string) => ({ id, name: id, perm: "pm" as const, color: "#888", menusFull: true });
  company.controls.seed("staff", [ME, COLLEAGUE].map(staff));
  await signIn(company, ME);
});

const layer = () => $$(".ask.on, #modal.on, .pop.on").at(-1);

async function decide({ seed, theirs: [name, fields], press, answer }: Case, isLive: boolean) {
  for (const [kind, records] of Object.entries(seed))
    company.controls.seed(kind as "crm", records as never, ME);
  await readAll();
  const [record] = seed[name] as PageRecord[];
  const change = () => company.controls.seed(name as "crm", [{ ...record, ...fields } as never], ME);
  if (!isLive) change();
  pressElsewhere();
  const done = press();
  if (answer && answer !== pressElsewhere) await vi.waitFor(() => expect(layer()).toBeTruthy());
  if (isLive) {
    change();
    await readAnew(name);
  }
  await answer?.(layer() ?? document.body);
  await flushUnsent();
  // Asked once more about what it says now, they leave it at that.
  await vi.waitFor(async () => {
    $$(".ask.on [data-no]").at(-1)?.click();
    expect(await Promise.race([done, new Promise((later) => setTimeout(later, 20, "open"))])).not.toBe(
      "open",
    );
  });
  await done;
  await flushUnsent();
  return onServer(name, record?.id ?? "");
}

const all = { ...RULES, ...ANSWERS };
const lines = Object.entries(all).flatMap(([what, one]) =>
  (["off", "on"] as const).map((live) => [what, live, one] as const),
);
test.each(lines)("%s is decided on what is true now, with live changes %s", async (_, live, one) => {
  const record = await decide(one, live === "on");
  const fields = Object.keys(one.stands);
  expect(fieldsOf({ ...record }, fields)).toEqual(one.stands);
  const replaced = trashList().filter(({ kind }) => kind === "replaced");
  expect(replaced.flatMap(({ payload }) => Object.values(payload))).toMatchObject(one.kept ? [one.kept] : []);
});

test("every file with an edit that follows from its record has its line here", () => {
  const root = "apps/desktop/scripts/";
  const marked = readdirSync(root, { recursive: true, encoding: "utf8" }).filter(
    (file) =>
      /(?<!\.test)\.ts$/.test(file) &&
      statSync(root + file).isFile() &&
      !file.startsWith("core/") &&
      /\b(?:conclude|claim)[()]/.test(readFileSync(root + file, "utf8")),
  );
  const named = Object.values(all).flatMap((one) => one.of.split(" "));
  expect(marked.filter((file) => !named.includes(file))).toEqual([]);
});
