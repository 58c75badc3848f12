import { expect, test } from "vitest";
import type { Brand, Inquiry } from "../../../../contracts";
import { newRecord } from "../../../../contracts/new-record";
import {
  advertiserOf,
  formText,
  lentBy,
  namesAnotherBrand,
  otherContact,
  readingLeft,
  takeLicence,
} from "./inquiries";

const inquiry = (fields: Partial<Inquiry>): Inquiry =>
  newRecord("inquiries", { at: "2026-08-20T00:00:00.000Z", ...fields });
const brand = (id: string, fields: Partial<Brand>): Brand => newRecord("crm", { id, ...fields });

const KNOWN = [
  brand("rudam", { brand: "루담", email: "Ads@agency.example" }),
  brand("seon", { brand: "세온결" }),
  brand("nameless", {}),
  brand("none", { brand: "없음" }),
  brand("bori-1", { brand: "하늘보리", email: "first@bori.example" }),
  brand("bori-2", { brand: "하늘보리", email: "second@bori.example" }),
];

test.each([
  ["an agency's other brand", { brand: "세온결", email: "ads@agency.example" }, "seon"],
  ["a new brand of the same agency", { brand: "다온", email: "ads@AGENCY.example" }, "rudam"],
  ["a registered form of the name", { brand: "㈜루담" }, "rudam"],
  [
    "one that was registered before and goes by another name now",
    { brand: "옛 이름", crmId: "seon" },
    "seon",
  ],
  [
    "not the one that somebody has taken it back from",
    { brand: "루담", crmId: "seon", status: "drop" },
    "rudam",
  ],
  ["of two with one name the one who writes", { brand: "하늘보리", email: "second@bori.example" }, "bori-2"],
  ["nobody", { brand: "", email: "" }, undefined],
  ["nobody for a word that stands for no name", { brand: "없음" }, undefined],
] as const)("%s is found", (_, fields, id) => {
  expect(advertiserOf(inquiry(fields), KNOWN)?.id).toBe(id);
});

test.each([
  ["an agency's other brand", { brand: "다온" }, true],
  ["the same name as a company writes it", { brand: "루담 주식회사" }, false],
  ["one without a name", { brand: "" }, false],
  ["one that is registered for them", { brand: "다온", crmId: "rudam", status: "done" }, false],
  ["one that was taken back from them", { brand: "다온", crmId: "rudam", status: "drop" }, true],
] as const)("%s is asked about: %s", (_, fields, isAsked) =>
  expect(namesAnotherBrand(inquiry(fields), brand("rudam", { brand: "루담" }))).toBe(isAsked),
);

const SEOA = { contact: "김서아", email: "seoa@rudam.example", phone: "01005001234" };
test.each([
  [SEOA, ""],
  [{ ...SEOA, contact: "김서아 팀장", phone: "010-0500-9999" }, ""],
  [{ ...SEOA, email: "Seoa@Rudam.example" }, ""],
  [{ ...SEOA, contact: "", email: "" }, ""],
  [{ ...SEOA, email: "seoa@agency.example" }, "김서아 · seoa@agency.example · 010-0500-1234"],
  [{ ...SEOA, contact: "이하나" }, "이하나 · seoa@rudam.example · 010-0500-1234"],
])("beside the contact person on the card, %j is told as %j", (writer, told) =>
  expect(otherContact(writer, SEOA)).toBe(told),
);

test.each([
  [{}, ""],
  [{ phone: "" }, "비어 있던 전화번호에는 문의한 이하나님 것을 넣었어요"],
  [{ phone: "-", email: "" }, "비어 있던 이메일·전화번호에는 문의한 이하나님 것을 넣었어요"],
  [{ phone: "", contact: "이하나 팀장" }, ""],
])("where the card lacks %j, somebody else's ways to be reached are named", (gaps, told) =>
  expect(lentBy(inquiry({ ...SEOA, contact: "이하나" }), brand("rudam", { ...SEOA, ...gaps }))).toBe(told),
);

const SENT = Date.parse("2026-08-20T00:00:00.000Z");
const licence = [{ name: "등록증.jpg", path: "a", kind: "사업자등록증" }];

test.each([
  ["while a machine may still read", {}, 60_000],
  ["a word of the machine's own", { bizState: "pending" }, 60_000],
  ["without a licence", { files: [] }, 0],
  ["read", { bizInfo: { bizNum: "1" } }, 0],
  ["failed", { bizInfoError: "흐림" }, 0],
  ["told to be unreadable", { bizState: "empty" }, 0],
  ["from elsewhere", { source: "bridge" }, 0],
  ["at an unknown time", { at: "" }, 0],
])("a licence holds the registration up: %s", (_, fields, left) => {
  const one = inquiry({ source: "form", files: licence, ...fields });
  expect(readingLeft(one, SENT + 120_000)).toBe(left);
  expect(readingLeft(one, SENT + 180_001)).toBe(0);
});

test("what a machine adds to a confirmed card has to be compared again", () => {
  const bizInfo = { name: "주식회사 루담", bizNum: "000-81-00001" };
  const card = { bizOk: true, bizFrom: "hand", bizName: "루담 주식회사" } as const;
  const lacking = brand("a", { ...card });
  takeLicence(lacking, { bizInfo });
  expect(lacking).toMatchObject({
    bizName: "루담 주식회사",
    bizNum: "000-81-00001",
    bizOk: false,
    bizFrom: "ocr",
  });
  const whole = brand("b", { ...card, bizNum: "1" });
  takeLicence(whole, { bizInfo });
  expect(whole).toMatchObject({ bizNum: "1", bizOk: true, bizFrom: "hand" });
});

test("the log tells what the form said, and no more than fits", () => {
  const form = {
    channels: ["벤타 뷰티", "벤타 오피셜"],
    product: "크림",
    price: 32_000,
    reuse: "예",
    usp: "촉촉함",
    note: "출시 전에",
  };
  expect(formText(inquiry(form))).toBe(
    "채널: 벤타 뷰티 / 벤타 오피셜 · 제품: 크림 · 가격: 32,000원 · 2차 활용: 범위 미기재 (금액 추가) · \n촉촉함",
  );
  expect(formText(inquiry({ price: 0, reuse: "아니오", link: "a.example" }))).toBe("링크: a.example");
  expect(formText(inquiry({ source: "bridge", channels: ["@하늘"], note: "함께해요" }))).toBe(
    "채널: @하늘\n\n함께해요",
  );
  expect(formText(inquiry({ via: "sales-plan", note: "고른 구성: 뷰티" }))).toBe("고른 구성: 뷰티");
  expect(formText(inquiry({ usp: `${"가".repeat(1499)}🙂` }))).toBe("가".repeat(1499));
});
