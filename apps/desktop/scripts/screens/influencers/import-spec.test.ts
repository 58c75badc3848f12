import { beforeEach, expect, test } from "vitest";
import { newStaff } from "../../core/people";
import { DB, S } from "../../core/store";
import { newInfluencer } from "../../domain/influencers/influencer";
import { triedOn } from "../../tools/import/differences";
import { peopleImport } from "./import-spec";

const { keyOf, apply, make, warn, shows } = peopleImport;

beforeEach(() => {
  DB.staff = [newStaff({ id: "pm", name: "윤하린", perm: "pm" }), newStaff({ id: "member", name: "서도윤" })];
  DB.influencers = [newInfluencer({ id: "hong", instagram: "hong.daily" })];
  S.me = "pm";
});

test("a line is about whoever has its account, or else its name", () => {
  const lines = [
    { instagram: " @Hong.Daily", name: "홍" },
    { instagram: "https://m.instagram.com/hong.daily/?igsh=1", name: "" },
    { instagram: "-", name: " Hong\u200b " },
    { instagram: "비공개", name: "Hong" },
    { instagram: "X", name: "Hong" },
    { instagram: "https://instagram.com/x", name: "Hong" },
    { instagram: "@홍", name: "Hong" },
    { instagram: "https://youtube.com/@hong", name: "Hong" },
    {},
  ];
  expect(lines.map(keyOf)).toEqual([
    "hong.daily",
    "hong.daily",
    "hong",
    "hong",
    "hong",
    "x",
    "홍",
    "youtube.com/@hong",
    "",
  ]);
});

test("a line changes what it says, and nothing that it leaves open or that nobody understands", () => {
  const known = { name: "홍", instagram: "@hong", phone: "01011112222", manager: "pm" };
  const before = { ...known, progress: "보류", price: "500000" };
  const person = newInfluencer({ ...before, mailing: true });
  apply(person, {
    name: " ",
    instagram: "비공개",
    phone: "없음",
    manager: "아무개",
    progress: "미정",
    followers: "28만",
    price: "",
  });
  expect(person).toMatchObject({ ...before, mailing: true, followers: "28만" });
  apply(person, { phone: "+82 10-2345-6789", manager: "서도윤", progress: "출연 완료", __ownerId: "pm" });
  expect(person).toMatchObject({ phone: "01023456789", manager: "member", progress: "완료" });
  // A second colleague of that name keeps whom they look after.
  DB.staff.push(newStaff({ id: "namesake", name: "서도윤" }));
  person.manager = "namesake";
  apply(person, { manager: "서도윤" });
  expect(person.manager).toBe("namesake");
});

test.each([
  [{ followers: "12.3만" }, { price: "2000000", progress: "미컨택", manager: "" }],
  [
    { followers: "45만", manager: "아무개", __ownerId: "pm" },
    { price: "", manager: "pm" },
  ],
  [
    { followers: "12.3만", price: " 50만 ", progress: "미정" },
    { price: "50만", progress: "미컨택" },
  ],
  [{ followers: "12.3만", price: "150" }, { price: "" }],
  [{ followers: "12.3만", price: "5,000원" }, { price: "5,000원" }],
])("%j becomes %j", (cells, person) => expect(make(cells)).toMatchObject(person));

test.each([
  ["500,000", "500000", false],
  ["50만", "50만 ~ 80만", true],
  ["미정", "협의", true],
])("a table makes %s of a fee of %s only where the preview shows it", (cell, price, changes) => {
  const [before, after] = triedOn(newInfluencer({ price }), (one) => apply(one, { price: cell }));
  expect([after.price !== price, shows?.price?.(after) !== shows?.price?.(before)]).toEqual([
    changes,
    changes,
  ]);
});

test("who may not see a fee does not write over it, and is told", () => {
  const lines = [{ instagram: "@hong.daily", price: "1만", followers: "3만" }];
  expect(warn?.(lines)).toBe("");
  S.me = "member";
  expect(warn?.(lines)).toContain("PM만 고칠 수 있어");
  const person = newInfluencer({ progress: undefined });
  apply(person, lines[0] ?? {});
  expect(person).toMatchObject({ price: "", followers: "3만" });
});

test("of several numbers in a cell, none is made of two, and nobody loses one unseen", () => {
  const landlines = { phone: "02-555-1234, 02-555-1235" };
  const mobiles = { phone: "010-1111-2222 / 010-3333-4444" };
  expect([landlines, mobiles].map((cells) => make(cells).phone)).toEqual(["", "01011112222"]);
  expect(warn?.([landlines, mobiles])).toBe(
    "연락처 「02-555-1234, 02-555-1235」는 번호로 읽지 못해 넣지 않아요 · 연락처 「010-1111-2222 / 010-3333-4444」에서는 첫 번호만 넣어요",
  );
});

test("names those who would stand there twice, as nobody there has their account", () => {
  DB.influencers = [newInfluencer({ name: "홍", instagram: "@hong" }), newInfluencer({ name: "새봄" })];
  const lines = [
    { name: "홍", instagram: "@hong" },
    { name: "새봄", instagram: "@saebom" },
    { name: "이루", instagram: "@iru" },
  ];
  expect(warn?.(lines)).toBe("이름 「새봄」은 이미 있지만 계정이 달라 새로 만들어요");
});

test("names four of the words that it does not understand", () => {
  const lines = ["미정", "완료", "가", "나", "미정", "다", "라", ""].map((progress) => ({ progress }));
  expect(warn?.([{ price: "50만" }, { price: "협의" }, { price: "10%" }, { price: "150" }])).toBe(
    "단가 「10%」 · 「150」은 금액으로 읽지 못해 넣지 않아요",
  );
  expect(warn?.([{ price: "4E+06", phone: "1.01E+09" }, { phone: "1012345678" }])).toBe(
    "단가 「4E+06」은 금액으로 읽지 못해 넣지 않아요 · 연락처 「1.01E+09」는 번호로 읽지 못해 넣지 않아요",
  );
  expect(warn?.(lines)).toBe(
    "진행 상태 「미정」 · 「가」 · 「나」 · 「다」 외 1개는 못 알아들어서 <b>미컨택</b>으로 들어가요",
  );
});
