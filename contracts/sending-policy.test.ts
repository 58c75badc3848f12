import { afterEach, describe, expect, it, vi } from "vitest";
import { dressAdMail, kstDay, mailMessageIdFor } from "./mail-policy";
import { formatPhone, isSendablePhone, mobilesIn, normalizePhone, phoneIn } from "./phone";
import { smsBytes, smsCost, smsFill, smsKind } from "./sms-policy";

const LINK = "https://mail.example/off?a=1&b=2";

describe("an advertising mail", () => {
  it.each([
    ["8월 소식", "(광고) 8월 소식"],
    [" (광고) 8월 소식", " (광고) 8월 소식"],
    ["8월 소식 (광고)", "(광고) 8월 소식 (광고)"],
  ])("%j is headed %j", (subject, headed) => {
    expect(dressAdMail({ subject, text: "x" }, LINK).subject).toBe(headed);
  });

  it("offers the way out in the header and in each body that it has", () => {
    const mail = dressAdMail({ subject: "x", text: "안녕하세요", html: "<BODY>$&</BODY></html>" }, LINK);
    expect(mail.headers["List-Unsubscribe"]).toBe(`<${LINK}>`);
    expect(mail.text).toMatch(/^안녕하세요\n\n─{30}\nKOVARIN\(코바리\) · /);
    expect(mail.text.endsWith(`\n수신거부: ${LINK}`)).toBe(true);
    expect(mail.html).toMatch(
      /^<BODY>\$&<div.*href="https:\/\/mail\.example\/off\?a=1&amp;b=2".*<\/div><\/BODY><\/html>$/,
    );
  });

  it("gets the footer at the end of markup without a body, and as its text when it is empty", () => {
    expect(dressAdMail({ subject: "x", html: "<p>a</p>" }, LINK)).toMatchObject({
      text: "",
      html: expect.stringMatching(/^<p>a<\/p><div.*<\/div>$/),
    });
    expect(dressAdMail({ subject: "x" }, LINK)).toMatchObject({
      text: expect.stringMatching(/^─{30}\n/),
      html: "",
    });
  });

  it("cannot be broken out of by its link", () => {
    expect(dressAdMail({ subject: "x", html: "a" }, 'https://a.example/"><script>').html).not.toContain(
      "<script>",
    );
  });
});

it("counts days and names mails for Korea's company", () => {
  expect(kstDay("2026-08-11T14:59:59Z")).toBe("2026-08-11");
  expect(kstDay(new Date("2026-08-11T15:00:00Z"))).toBe("2026-08-12");
  expect(mailMessageIdFor("i1")).toMatch(/^<kvos-i1@[^@>]+>$/);
});

it.each([
  ["", 0, "sms"],
  ["가".repeat(45), 90, "sms"],
  ["가".repeat(46), 92, "lms"],
  ["a가🎬\n", 6, "sms"],
])("%j has %i bytes and goes as %s", (text, bytes, kind) => {
  expect([smsBytes(text), smsKind(text)]).toEqual([bytes, kind]);
});

it("costs nothing to send to nobody", () => {
  expect(smsCost("가", false, 3)).toEqual({ kind: "sms", unit: 20, total: 60 });
  expect(smsCost("가", false, -3).total).toBe(0);
});

describe("advertising by SMS", () => {
  afterEach(() => {
    vi.doUnmock("./settings");
    vi.resetModules();
  });

  const withNumber = async (number: string) => {
    vi.resetModules();
    vi.doMock("./settings", () => ({
      SMS_UNSUB_NUMBER: number,
      MAIL_SENDER: "",
      MAIL_CC: "",
      MAIL_DOMAIN: "",
    }));
    return import("./sms-policy");
  };

  it("is marked once, names the opt-out number once, and is priced with both", async () => {
    const { dressAdSms, smsBytes: bytes, smsCost: cost, SMS_AD_READY } = await withNumber("0801234567");
    const body = `${"가".repeat(31)}a`;
    const dressed = dressAdSms(body, true);
    expect(SMS_AD_READY).toBe(true);
    expect(dressed).toBe(`(광고) ${body}\n무료거부 0801234567`);
    expect(bytes(dressed)).toBe(90);
    expect(dressAdSms(dressed, true)).toBe(dressed);
    expect(dressAdSms(body, false)).toBe(body);
    expect([cost(body, true, 2).total, cost(`${body}a`, true, 2).total]).toEqual([40, 90]);
  });

  it.each(["", "080-123-4567", "080123456"])("is not ready with the opt-out number %j", async (number) => {
    const { dressAdSms, SMS_AD_READY } = await withNumber(number);
    expect(SMS_AD_READY).toBe(false);
    const dressed = dressAdSms("가", true);
    expect(dressed).toBe(`(광고) 가\n무료거부 ${number}`);
    expect(dressAdSms(dressed, true)).toBe(dressed);
  });
});

it("fills names as they are, whatever signs they hold", () => {
  const text = "{{brand}} {{name}}님, {{brand}}";
  expect(smsFill(text, { name: "A$&B", contact: "{{brand}}" })).toBe("A$&B {{brand}}님, A$&B");
  expect(smsFill(text, { name: "코바" })).toBe("코바 코바님, 코바");
  expect(smsFill("{{name}}!", {})).toBe("!");
  expect(smsFill(text)).toBe(text);
});

it.each([
  ["+82 10-1234-5678", "01012345678", "010-1234-5678", true],
  ["010.1234.5678", "01012345678", "010-1234-5678", true],
  ["011-234-5678", "0112345678", "011-234-5678", true],
  ["02-1012-3456", "0210123456", "021-012-3456", false],
  ["+82 2 555 6666", "025556666", "025556666", false],
  ["0507-1234-5678", "050712345678", "050712345678", false],
  ["012-3456-7890", "01234567890", "012-3456-7890", false],
  ["010-1234", "0101234", "0101234", false],
  ["없음", "", "", false],
  [null, "", "", false],
])("phone %s", (value, digits, shown, sendable) => {
  expect([normalizePhone(value), formatPhone(value), isSendablePhone(value)]).toEqual([
    digits,
    shown,
    sendable,
  ]);
});

it.each([
  ["+82(0)10-1234-5678", "01012345678"],
  ["+82 010 1234 5678", "01012345678"],
  ["0082-10-1234-5678", "01012345678"],
  ["8210 1234 5678", "01012345678"],
  ["(010) 1234 - 5678", "01012345678"],
  ["휴대폰: 010-1234-5678 (김대리)", "01012345678"],
  ["02-555-6666 / 010-1234-5678", "01012345678"],
  ["010-1234-5678, 010-2222-3333", "01012345678"],
  // Spreadsheets drop the zero.
  ["1012345678", "01012345678"],
  ["112345678", "0112345678"],
  ["031-101-2345", "0311012345"],
  ["+82 2 555 6666", "025556666"],
  ["+1 617 555 1234", "16175551234"],
  ["+44 20 7946 0958", "442079460958"],
  ["110-123-456789", "110123456789"],
  ["010-12345-6789", "010123456789"],
  ["825-1234", "8251234"],
])("who has written %s means %s", (written, digits) => {
  expect(phoneIn(written)).toBe(digits);
});

it.each([
  ["010-1111-2222 010.3333.4444", ["01011112222", "01033334444"]],
  ["02-345-6789/010-1111-2222, +82 10-1111-2222", ["01011112222"]],
  ["010–1111–2222, 010\u00a03333\u00a04444", ["01011112222", "01033334444"]],
  ["02-345-6789\u00a0010-1111-2222", ["01011112222"]],
  ["010/1111/2222", ["01011112222"]],
  ["110-123-456789 010-1234", []],
])("text messages reach the numbers in %s", (text, phones) => {
  expect(mobilesIn(text)).toEqual(phones);
});
