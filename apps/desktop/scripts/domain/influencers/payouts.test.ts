import { expect, test } from "vitest";
import { feeNum } from "../../base/numbers";
import {
  contractLink,
  feeMan,
  fmtBizNum,
  payeeBizIdText,
  payeeWords,
  payoutDone,
  payoutHas,
  payoutHasFor,
  payoutWhen,
} from "./payouts";

const at = (day: string, time = "09:07") => new Date(`${day}T${time}:00`).toISOString();

test("data has come in as soon as any of it is there", () => {
  const payees = [{ bankMask: "***-123" }, { rrnMask: "900101-1******" }, { payoutAt: "" }, undefined];
  expect(payees.map(payoutHas)).toEqual([true, true, false, false]);
});

test("it counts for a round that was there by then: the next fee is asked for anew", () => {
  const payee = { bankMask: "***-123", payoutAt: "2026-08-04T16:00:00.000Z" };
  const days = ["2026-08-04", "2026-08-05", "2026-08-06", null];
  expect(days.map((day) => payoutHasFor({ at: day, upload: "" }, payee))).toEqual([true, true, false, true]);
  // Older submissions do not say when they came.
  expect(payoutHasFor({ at: "2026-08-06", upload: "" }, { bankMask: "***-123" })).toBe(true);
});

test("of two rounds at once, the fee of the one that came online after the payment is asked for", () => {
  const paid = {
    payoutAt: at("2026-08-01"),
    payoutDoneFor: at("2026-08-01"),
    payoutDoneAt: at("2026-08-20"),
  };
  const uploads = ["2026-08-15", "2026-08-20", "2026-08-25", ""];
  const has = (payee: object) => uploads.map((upload) => payoutHasFor({ at: "2026-07-01", upload }, payee));
  expect(has(paid)).toEqual([true, true, false, true]);
  expect(has({ ...paid, payoutDoneAt: null })).toEqual([true, true, true, true]);
});

test("whoever does not say is paid as a person", () => {
  const kinds = (["business", "person", ""] as const).map((payeeType) => payeeWords({ payeeType }).n);
  expect([...kinds, payeeWords(undefined).n]).toEqual(["사업자", "개인", "개인", "개인"]);
});

test.each([
  ["1234567890", "123-45-67890"],
  ["123-45-67890", "123-45-67890"],
  ["123 45 6789", "123 45 6789"],
  ["", ""],
  [undefined, ""],
])("the registration number %j reads %j", (number, shown) => {
  expect(fmtBizNum(number)).toBe(shown);
  expect(payeeBizIdText({ bizNum: number })).toBe(`해당 없음 (사업자 · ${shown})`);
});

test.each([
  [0, ""],
  [10_000, "1만"],
  [140_000, "14만"],
  [12_000_000, "1,200만"],
  [143_000, "143,000"],
])("a fee of %d won is written %j, and read back", (won, text) => {
  expect([feeMan(won), feeNum(text)]).toEqual([text, won]);
});

test.each([
  [at("2026-08-26", "00:01"), "8월 26일", "오늘", true],
  [at("2026-08-27"), "8월 27일", "오늘", true],
  [at("2026-08-25", "23:59"), "8월 25일", "어제", true],
  [at("2026-08-20"), "8월 20일", "6일 전", true],
  [at("2026-08-19"), "8월 19일", "", false],
  [at("2025-12-31"), "2025년 12월 31일", "", false],
])("handed in %s, on 26 August: %s %s", (instant, day, rel, fresh) =>
  expect(payoutWhen(instant, "2026-08-26")).toMatchObject({ day, rel, fresh }),
);

test("the whole time is local, and a missing one is not made up", () => {
  expect(payoutWhen(at("2026-08-05"))?.full).toBe("2026-08-05 09:07");
  expect(["", null, undefined, "모름"].map((instant) => payoutWhen(instant))).toEqual(
    Array(4).fill(undefined),
  );
});

test.each([
  [" https://docs.google.com/document/d/1/edit ", "https://docs.google.com/document/d/1/edit"],
  ["https://drive.google.com/file/d/1", "https://drive.google.com/file/d/1"],
  ["http://docs.google.com/document/d/1", ""],
  ["https://sheets.google.com/1", ""],
  ["https://drive.google.com.example/x", ""],
  ["https://docs.google.com/a b", ""],
  ["javascript:alert(1)", ""],
  [undefined, ""],
])("of %j the link is %j", (contractUrl, link) => expect(contractLink({ contractUrl })).toBe(link));

const [first, second, later] = [at("2026-08-01"), at("2026-08-09"), at("2026-08-10")];
test.each([
  ["nobody has marked", { payoutAt: first }, false],
  ["was marked", { payoutAt: first, payoutDoneAt: second, payoutDoneFor: first }, true],
  [
    "says the same moment in other words",
    {
      payoutAt: "2026-08-01T00:00:00Z",
      payoutDoneAt: second,
      payoutDoneFor: "2026-08-01T00:00:00.000Z",
    },
    true,
  ],
  ["came after the mark", { payoutAt: second, payoutDoneAt: later, payoutDoneFor: first }, false],
  ["came before times were kept", { payoutAt: "", payoutDoneAt: second, payoutDoneFor: null }, true],
  ["has got its time after the mark", { payoutAt: first, payoutDoneAt: second, payoutDoneFor: null }, false],
])("a submission that %s", (_, payee, done) => expect(payoutDone(payee)).toBe(done));
