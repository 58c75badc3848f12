// @vitest-environment happy-dom
import { beforeEach, describe, expect, test, vi } from "vitest";
import { newPage } from "../../../../../tests/new-page";
import { putIf } from "../../base/table";
import { DB, emptyRecords, type RecordOf, S } from "../../core/store";
import { trashList } from "../../core/trash/list";
import { importModal } from ".";
import type { ImportSpec } from "./spec";

const person = (fields: Partial<RecordOf<"influencers">>): RecordOf<"influencers"> => ({
  id: fields.instagram ?? "",
  manager: "",
  gender: "",
  name: "",
  instagram: "",
  followers: "",
  price: "",
  phone: "",
  address: "",
  contacted: false,
  contactedAt: "",
  mailing: false,
  added: null,
  ...fields,
});

const spec: ImportSpec<"influencers"> = {
  key: "influencers",
  n: "인플루언서",
  keyLabel: "인스타 계정(없으면 이름)",
  bulkOwner: "manager",
  fields: {
    name: ["이름"],
    instagram: ["인스타"],
    followers: ["팔로워"],
    phone: ["연락처"],
    manager: ["담당자"],
    added: ["등록일"],
  },
  keyOf: ({ instagram, name }) => (instagram?.replace(/^@/, "") || name?.trim() || "").toLowerCase(),
  apply(record, cells) {
    putIf(record, "followers", cells.followers);
    putIf(record, "added", cells.added);
    putIf(record, "manager", cells.__ownerId);
  },
  make: ({ name, instagram, followers, phone = "", added, __ownerId }) =>
    person({ name, instagram, followers, phone, added: added || null, manager: __ownerId ?? "" }),
};

const $ = <E extends HTMLElement>(selector: string) => document.querySelector<E>(selector) as E;
const plan = () => $("#im-plan").textContent?.replace(/\s+/g, " ").trim();
const differing = () => $("#im-changes").textContent;
const ok = () => $<HTMLButtonElement>("#im-ok");
function paste(text: string): void {
  $<HTMLTextAreaElement>("#im-text").value = text;
  $("#im-text").dispatchEvent(new Event("input", { bubbles: true }));
}
async function takeIn(): Promise<string | null> {
  ok().click();
  await expect.poll(() => $("#im-no").textContent).toBe("닫기");
  await expect.poll(() => $("#toast").textContent).not.toBe("");
  return $("#toast").textContent;
}

beforeEach(() => {
  localStorage.clear();
  newPage();
  document.body.innerHTML = `<div id="modal"><div id="modal-in"></div></div><div id="toast"></div>`;
  Object.assign(DB, emptyRecords());
  DB.staff = [{ id: "7", name: "이서연", perm: "pm" } as RecordOf<"staff">];
  S.me = "7";
  DB.influencers = [
    person({ instagram: "hong.daily", name: "홍", followers: "1만" }),
    person({ instagram: "other" }),
  ];
  importModal(spec);
});

const TABLE = "이름,인스타,팔로워(명)\n홍하루,@Hong.Daily,12만\n김새봄,saebom,3만\n김새봄,saebom,4만";

test("reads cells by their headings, leaves empty ones alone, and names the columns that it does not read", () => {
  importModal({ ...spec, nameOf: ({ name }) => (name ?? "").toLowerCase() });
  paste("이름\t인스타\t팔로워(만)\t등급\t\n홍\t-\t12\tA\t\n새봄\t없음\t3\tB\t");
  // One of those present has no other name than 홍.
  expect(plan()).toBe("새로 1개 · 고칠 1개 새로: 새봄고칠: hong.daily안 읽는 칸: 등급");
  paste("\t이름\t\t\n1\t새봄\t-\t\n2\t홍\t\t\tA");
  expect(plan()).toContain("안 읽는 칸: 1번째 칸 · 5번째 칸");
});

test("takes nothing from cells that a spreadsheet has cut off, and names them", async () => {
  paste("이름\t인스타\t팔로워\n홍\thong.daily\t########\n새봄\tsaebom\t#N/A\n#루담\trudam\t1.32E+06");
  const lost = [1, 2, 3].map((at) => `${at}번째 줄 팔로워`).join(", ");
  expect(plan()).toContain(`엑셀에서 잘려 와 넣지 않는 칸: ${lost}`);
  await takeIn();
  const all = DB.influencers.map(({ name, followers }) => `${name} ${followers}`);
  expect(all).toEqual(["홍 1만", " ", "새봄 ", "#루담 "]);
});

test("reads numbers in the unit above them, and leaves those of telephones alone", async () => {
  paste("이름\t팔로워(만)\t연락처(M)\n새봄\t3\t1588-1234");
  await takeIn();
  expect(DB.influencers.at(-1)).toMatchObject({ followers: "3만", phone: "1588-1234" });
});

test("takes the sums at the foot of a table for nobody", () => {
  paste("이름\t팔로워\n새봄\t3만\n합계\t3만");
  expect(plan()).toBe("새로 1개 · 고칠 0개 · 건너뜀 1줄 새로: 새봄건너뜀: 2번째 줄 합계");
});

test("counts beforehand what will happen, then does just that", async () => {
  paste(TABLE);
  expect(plan()).toBe("새로 1개 · 고칠 1개 · 건너뜀 1줄 새로: saebom고칠: hong.daily건너뜀: 2번째 줄 김새봄");
  expect(differing()).toMatch(/돌아갑니다값이 달라지는 1개홍팔로워 1만팔로워 12만$/);
  expect(await takeIn()).toBe("인플루언서 — 새로 1개 · 1개 고쳤어요");
  const all = DB.influencers.map(({ instagram, followers }) => `${instagram} ${followers}`);
  expect(all).toEqual(["hong.daily 12만", "other ", "saebom 4만"]);
  // To take it back, just what was changed is kept of living records.
  const { label, fields, payload } = trashList()[0] ?? {};
  expect([label, fields]).toEqual(["인플루언서 대량 올리기 직전", ["followers"]]);
  expect(payload?.influencers).toMatchObject([{ id: "hong.daily", followers: "1만" }]);
});

test("takes nothing in when the person leaves before it begins", async () => {
  paste(TABLE);
  ok().click();
  $("#im-no").click();
  await expect.poll(() => ok().textContent).toBe("올리기");
  expect(DB.influencers.map(({ followers }) => followers)).toEqual(["1만", ""]);
});

test("gives nobody the data of a namesake", () => {
  DB.influencers.push(person({ id: "a", name: "김민지" }), person({ id: "b", name: "김민지" }));
  paste("이름,팔로워\n김민지,1만\n김민지,2만\n새봄,3만");
  expect(plan()).toBe("새로 1개 · 고칠 0개 · 건너뜀 2줄 새로: 새봄건너뜀: 1번째 줄 김민지, 2번째 줄 김민지");
});

test("counts what it changed, not what it found", async () => {
  DB.influencers.push(person({ instagram: "theirs" }), person({ instagram: "shared" }));
  DB.influencers.push(person({ id: "own", instagram: "shared" }));
  importModal({ ...spec, mayChange: ({ id }) => !["theirs", "shared"].includes(id) });
  paste("이름,인스타,팔로워\n홍,hong.daily,1만\n,theirs,5만\n,shared,6만");
  expect(plan()).toContain("새로 0개 · 고칠 2개 · 건너뜀 1줄");
  expect(await takeIn()).toBe("인플루언서 — 새로 0개 · 1개 고쳤어요");
  expect(DB.influencers.map(({ followers }) => followers)).toEqual(["1만", "", "", "", "6만"]);
});

test("takes nothing in when colleagues have brought in what it called new, and shows what that changes", async () => {
  paste(TABLE);
  DB.influencers = [person({ id: "new", instagram: "saebom", followers: "1" })];
  ok().click();
  await expect.poll(plan).toContain("그 사이 1개가 먼저 등록되어 아직 아무것도 올리지 않았어요");
  expect(plan()).toContain("새로: hong.daily고칠: saebom");
  expect(DB.influencers.map(({ followers }) => followers)).toEqual(["1"]);
  await expect.poll(() => ok().disabled).toBe(false);
  await takeIn();
  expect(DB.influencers.map(({ id, followers }) => [id, followers])).toEqual([
    ["new", "4만"],
    ["@Hong.Daily", "12만"],
  ]);
});

test("leaves out a cell that the server would refuse, and says so", async () => {
  paste("이름,인스타,팔로워,등록일\n홍,hong.daily,2만,어제\n새,sae,1만,8월\n봄,bom,1만,2026-08-07");
  expect(await takeIn()).toContain("형식이 안 맞는 2칸은 뺐어요");
  expect(DB.influencers.map(({ followers, added }) => [followers, added])).toEqual([
    ["2만", null],
    ["", null],
    ["1만", null],
    ["1만", "2026-08-07"],
  ]);
});

test.each([
  // 이름 and 가나 in EUC-KR.
  ["plain CSV of a Korean spreadsheet", [0xc0, 0xcc, 0xb8, 0xa7, 0x0a, 0xb0, 0xa1, 0xb3, 0xaa], "가나"],
  ['its "Unicode text"', [0xff, 0xfe, ...Buffer.from('이름\t\r\n"""가"", 나"\t', "utf16le")], '"가", 나'],
  [
    "UTF-8 with a letter cut in half",
    [...new TextEncoder().encode("이름\n가나다")].slice(0, -1),
    "가나\uFFFD",
  ],
])("reads a file in its encoding: %s", async (_, bytes, name) => {
  const choose = vi.spyOn(HTMLInputElement.prototype, "click").mockImplementation(function (
    this: HTMLInputElement,
  ) {
    Object.defineProperty(this, "files", { value: [new File([Uint8Array.from(bytes)], "명단.csv")] });
    this.dispatchEvent(new Event("change"));
  });
  $("#im-file").click();
  await expect.poll(() => plan()).toBe(`새로 1개 · 고칠 0개 새로: ${name}`);
  choose.mockRestore();
});

test("an owner for a range of lines goes to those without one, and whoever changes hands is shown", async () => {
  paste("이름,인스타,담당자\n가,,\n,,\n나,,김\n다,,\n홍,hong.daily,\n라,,");
  expect(differing()).toBe("");
  $<HTMLSelectElement>("#im-own").value = "7";
  $<HTMLInputElement>("#im-to").value = "4";
  $("#im-to").dispatchEvent(new Event("input", { bubbles: true }));
  expect(differing()).toMatch(/값이 달라지는 1개홍담당자 없음담당자 7$/);
  await takeIn();
  expect(DB.influencers.slice(2).map(({ name, manager }) => name + manager)).toEqual([
    "가7",
    "나",
    "다7",
    "라",
  ]);
});

describe("says what is wrong with a table", () => {
  test.each([
    [" ", ""],
    [",,\n", "읽을 줄이 없어요"],
    ["이름,인스타", "머리글만 있고 자료 줄이 없어요"],
    ["인스타\nhong", "머리글에서 이름 칸을 못 찾았어요 — 첫 줄이 머리글인지 확인해 주세요"],
    ["이름,팔로워\n,3", "넣을 줄이 없어요 — 열쇠 칸이 전부 비어 있는지 확인해 주세요"],
  ])("%j", (text, says) => {
    paste(TABLE);
    paste(text);
    expect([plan(), ok().disabled]).toEqual([says, true]);
  });
});

test("cells are shown as text, and only the bold mark of a warning counts", () => {
  importModal({ ...spec, warn: (lines) => `<b>${lines.length}개</b> <i>${lines[0]?.name}</i>` });
  paste("이름,인스타\n<img src=x>,<u>x</u>");
  expect($("#im-plan").querySelectorAll("img, u, i")).toHaveLength(0);
  expect($("#im-plan .t-warn b").textContent).toBe("1개");
  expect(document.body.textContent).toContain("이미 있는 인스타 계정(없으면 이름)은 내용만 고치고");
});
