// @vitest-environment happy-dom
import { expect, test } from "vitest";
import type { MailboxItem } from "../../../../backend/commands-sending";
import { DB } from "../../../core/store";
import { newBrand } from "../../../domain/brands/brands";
import { brandFromMail, strangers } from "./mailbox";

const mail = (fields: Partial<MailboxItem>): MailboxItem => ({
  from: "hello@orotdam.example",
  at: "2026-08-05",
  subject: "광고 문의",
  snippet: "",
  domain: "orotdam.example",
  ...fields,
});

test("offers who has written and is not known, not whom the company has written to", () => {
  const mails = [
    mail({}),
    mail({ from: "Hello@Boram.example" }),
    mail({ from: "sent@new.example", out: true }),
    mail({ subject: "다시 문의" }),
  ];
  DB.crm = [newBrand({ email: "hello@boram.example" }), newBrand()];
  expect(strangers(mails).map(({ subject }) => subject)).toEqual(["광고 문의", "다시 문의"]);
});

test("an advertiser from a mail is named by what the mail tells, and a free address is no home page", () => {
  const attachments = ["가.pdf", "나.pdf"].map((filename) => ({ filename }));
  expect(brandFromMail(mail({ attachments, snippet: "단가 부탁드려요" }))).toMatchObject({
    brand: "orotdam.example",
    contact: "—",
    site: "orotdam.example",
    memo: "📧 2026-08-05 수신 · 광고 문의\n단가 부탁드려요\n📎 첨부: 가.pdf, 나.pdf",
    source: "gmail",
    at: null,
    collectedAt: "2026-08-05",
  });
  expect(brandFromMail(mail({ name: "서도아", domain: "gmail.com" }))).toMatchObject({
    brand: "서도아",
    site: "",
  });
});
