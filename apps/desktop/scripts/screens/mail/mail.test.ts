// @vitest-environment happy-dom
import { hasDraft } from "../../core/drafts";
import "./bulk/people";
import { beforeEach, expect, test } from "vitest";
import type { Brand, Mail } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import type { MailboxItem } from "../../../backend/commands-sending";
import { server } from "../../core/server";
import { DB, S } from "../../core/store";
import { daysSince } from "../../domain/acts";
import { newBrand } from "../../domain/brands/brands";
import { contactLog } from "../../domain/brands/contacts";
import { addShown } from "../../domain/brands/memory";
import { newInfluencer } from "../../domain/influencers/influencer";
import { newProposal, ppBlock } from "../../domain/proposals/proposal";
import { lineupBlock, lineupNamesFor } from "../../domain/sending/lineup";
import { showMailTab } from "../../domain/sending/mail-tabs";
import { readMailbox } from "../../domain/sending/mailbox";
import { hasOptedOut, mailBatches } from "../../domain/sending/never-left";
import { addressOwners } from "../../domain/sending/owners";
import { makePost } from "./bulk/post/post";
import { mailChatSingle, mailConvData } from "./conversations";
import { chatDraft } from "./draft";
import { gapsIn } from "./letter/gaps";
import { recordSent } from "./letter/records";
import { addDirectRecipients, addPasted } from "./recipients";
import { earlierIn, mailThreadData } from "./thread";

const noon = (day: string): string => new Date(`${day}T12:00:00`).toISOString();
const brand = (id: string, fields: Partial<Brand> = {}): Brand =>
  newBrand({ id, brand: id, email: `${id}@brand.example`, ...fields });
const mail = (to: string, subject: string, at: string, fields: Partial<Mail> = {}): Mail =>
  newRecord("mails", { to: `${to}@brand.example`, brand: to, subject, at: noon(at), ...fields });
const item = (from: string, subject: string, at: string, out = false): MailboxItem => ({
  from: `${from.toUpperCase()}@brand.example`,
  subject,
  at: noon(at),
  out,
  snippet: subject,
});

beforeEach(() => {
  server.client = undefined;
  DB.crm = [];
  DB.mails = [];
  DB.acts = [];
  DB.templates = [];
  DB.proposals = [];
  Object.assign(S, { mailTab: "chat", mailTo: [], mailDirect: [], mailInbox: [], mailQ: "" });
  S.mailProposalId = undefined;
  Object.assign(S, { mailAudience: undefined, mailBulkTo: [], mailBulkDirect: [] });
});

const titles = (who: Brand): string[] => mailThreadData(who).map(({ out, t }) => `${out ? "→" : "←"} ${t}`);

test("what the mailbox returns of our own mails stands once, also a marked one that left days later", () => {
  const who = brand("루안");
  DB.mails = [mail("루안", "제안", "2026-08-03"), mail("루안", "안내", "2026-08-04")];
  S.mailInbox = [
    item("루안", "제안", "2026-08-03", true),
    item("루안", "제안", "2026-08-20", true),
    item("루안", "(광고) 안내", "2026-08-06", true),
    item("루안", "Re: (광고) 안내", "2026-08-07"),
    item("이든안", "제안", "2026-08-03"),
  ];
  expect(titles(who)).toEqual(["→ 제안", "→ 안내", "← Re: (광고) 안내", "→ 제안"]);
});

test("a letter that was sent without a subject stands among the others", async () => {
  DB.crm = [brand("루안")];
  const { subject: _, ...letter } = item("루안", "", "2026-08-05", true);
  server.client = { readMail: async () => ({ items: [letter] }) } as unknown as typeof server.client;
  S.mailInbox = await readMailbox({ days: 60, limit: 100 });
  expect(listed("chat")).toBe("루안→");
});

test("a thread holds the last twenty mails, wherever they stand in the store, and answers from the log", () => {
  const who = brand("루안");
  const days = Array.from({ length: 25 }, (_, at) => `2026-07-${String(at + 1).padStart(2, "0")}`);
  DB.mails = days.map((day) => mail("루안", day, day)).reverse();
  DB.acts = [
    newRecord("acts", { crm: "루안", type: "call", at: noon("2026-07-28"), title: "전화 회신" }),
    newRecord("acts", { crm: "루안", type: "call", at: noon("2026-07-29"), title: "전화" }),
  ];
  expect(titles(who)).toEqual([...days.slice(-20).map((day) => `→ ${day}`), "← 전화 회신"]);
  expect(earlierIn(who)).toBe(5);
  S.mailEarlier = who.id;
  expect([titles(who).length, titles(who)[0], earlierIn(who)]).toEqual([26, "→ 2026-07-01", 0]);
  S.mailEarlier = undefined;
});

const listed = (tab: "chat" | "bulk"): string =>
  mailConvData(tab)
    .convs.map(({ id, last }) => id + (last ? (last.out ? "→" : "←") : ""))
    .join(" ");

test("conversations begin with the newest exchange, mail to many with strangers", () => {
  DB.crm = [
    brand("하늘", { stage: "live", kind: "client" }),
    brand("나무"),
    brand("가람"),
    brand("보류", { stage: "lost" }),
    brand("주소없음", { email: "" }),
    brand("루안"),
    brand("이든안"),
  ];
  DB.mails = [
    mail("루안", "제안", "2026-08-03"),
    mail("이든안", "제안", "2026-08-05"),
    mail("하늘", "제안", "2026-08-01"),
  ];
  S.mailInbox = [item("루안", "Re: 제안", "2026-08-04")];
  expect(listed("chat")).toBe("이든안→ 루안← 하늘→ 가람 나무");
  expect(listed("bulk")).toBe("가람 나무 이든안→ 루안←");
  expect(mailConvData("bulk").counts).toEqual({ lead: 4, never: 2, all: 5 });
  S.mailAudience = "never";
  S.mailTo = ["보류"];
  expect(listed("bulk")).toBe("가람 나무 보류");
  S.mailQ = "BRAND.example";
  S.mailAudience = "all";
  expect(mailConvData("bulk").convs).toHaveLength(6);
});

test("somebody on hold who writes again stands among the conversations until they are put on hold again", () => {
  DB.crm = [brand("다시", { stage: "lost" }), brand("예전", { stage: "lost" }), brand("나무")];
  const put = (crm: string, day: string) =>
    DB.acts.push(newRecord("acts", { crm, type: "memo", at: noon(day), title: "제안서 무산" }));
  put("다시", "2026-08-01");
  put("예전", "2026-08-20");
  S.mailInbox = [
    item("다시", "올해 다시 진행하고 싶어요", "2026-08-10"),
    item("예전", "아쉽네요", "2026-08-10"),
  ];
  expect(listed("chat")).toBe("다시← 나무");
  expect(listed("bulk")).toBe("나무");
  // An answer that left elsewhere is no entry.
  S.mailInbox = [...S.mailInbox, item("다시", "Re: 올해", "2026-08-11", true)];
  expect(listed("chat")).toBe("다시→ 나무");
  DB.acts.push(newRecord("acts", { crm: "다시", type: "mail", at: noon("2026-08-11"), title: "메일 발송" }));
  expect(listed("chat")).toBe("다시→ 나무");
  put("다시", "2026-08-12");
  expect(listed("chat")).toBe("나무");
});

test("an address that somebody has typed becomes its advertiser, at once or once there is one", () => {
  DB.crm = [brand("루안", { email: "luan@brand.example" })];
  addDirectRecipients("김루안 <luan@brand.example>; NEW@shop.example로, broken@shop");
  expect(mailChatSingle()).toMatchObject({ brand: "new@shop.example", direct: true });
  const open = () => chatDraft(mailChatSingle() ?? brand("nobody"));
  open().body = "반갑습니다";
  DB.crm.push(brand("달보늬 펫", { email: "New@shop.example" }));
  expect([mailChatSingle()?.id, open().body]).toEqual(["달보늬 펫", "반갑습니다"]);
  expect(listed("chat")).toBe("달보늬 펫 루안");
});

test("lists are read as they were copied", () => {
  const list =
    '다솜하우스\thello@dasom.example\n"보람 상점" <Hi@boram.example>;\r\n없음\n<solo@x.example>\nHELLO@dasom.example';
  showMailTab("bulk");
  DB.crm = [brand("보람상점", { email: "hi@boram.example", stage: "lost" })];
  S.mailDrafts = {};
  const wouldLose = [hasDraft()];
  expect([addPasted("없음"), addPasted(list), addPasted(list)]).toEqual([false, true, true]);
  expect([...wouldLose, hasDraft()]).toEqual([false, true]);
  expect(S.mailTo).toEqual(["보람상점"]);
  expect(S.mailDirect?.map(({ label }) => label)).toEqual(["다솜하우스", "solo@x.example"]);
});

test("each tab keeps its own people", () => {
  S.mailTo = ["루안"];
  showMailTab("bulk");
  S.mailTo = ["가람", "나무"];
  showMailTab("chat");
  expect(S.mailTo).toEqual(["루안"]);
  showMailTab("bulk");
  expect(S.mailTo).toEqual(["가람", "나무"]);
});

test("what a mail would lack, or tell strangers, is named before it leaves", async () => {
  const [met, client] = [brand("루안"), brand("하늘", { kind: "client" })];
  DB.crm = [met, client];
  DB.influencers = [newInfluencer({ id: "i", name: "이루", mailing: true })];
  DB.rates = [newRecord("rates", { id: "pocket", item: "포켓룩" })];
  S.mailProds = ["pocket"];
  addShown(met.id, ["이루"]);
  const told = async (body: string, more = {}) =>
    (await gapsIn({ subject: "", body, prices: false, hasPapers: true, ...more }, DB.crm)).filter(Boolean);
  expect(await told("{{lineup}} {{programs}} {{links}}")).toEqual([
    "루안에는 새로 소개할 인플루언서가 없어 라인업 자리가 빈 채로 나가요",
  ]);
  expect(await told("{{links}}", { prices: true })).toEqual([
    "답변 이력이 없는 루안도 링크에서 단가를 보게 돼요",
  ]);
  expect(await told("{{programs}}", { hasPapers: false })).toEqual([
    "고른 제안 프로그램이 없어 “상세 견적은 회신 주시면” 안내만 들어가요",
  ]);
  expect(await told("안녕하세요", { prices: true })).toEqual([]);
  expect(await told("{{brand}} {{담당자}} {{직함}}님, {{담당자}}", { subject: "{{month}}" })).toEqual([
    "“{{담당자}}”, “{{직함}}” 자리는 채워지지 않고 그대로 나가요",
  ]);
  DB.proposals = [newProposal({ id: "own", crm: met.id, brand: "루안", blocks: [ppBlock("street")] })];
  S.mailProposalId = "own";
  const unpriced = "답변 이력이 없는 루안에는 제안서 금액이 빠진 채로 나가요";
  expect(await told("안녕하세요")).toEqual([unpriced]);
  expect(await told("안녕하세요", { hasPapers: false })).toEqual([]);
  // Their answer stands in the conversation, and nobody has noted it on the card.
  S.mailInbox = [item("루안", "Re: 제안", "2026-08-04")];
  const unmarked = "고객관리에 “회신 옴” 표시가 없는 루안에는 제안서 금액이 빠진 채로 나가요";
  expect(await told("{{links}}", { prices: true })).toEqual([unmarked]);
  met.stage = "nego";
  expect(await told("안녕하세요")).toEqual([]);
});

test("the proposal that a mail carried counts as sent, whatever is picked for the next one meanwhile", () => {
  const [own, other] = [brand("루안"), brand("나무")];
  DB.crm = [own, other];
  DB.proposals = [own, other].map(({ id }) => newProposal({ id: `for ${id}`, crm: id, brand: id }));
  Object.assign(S, { mailTab: "bulk", mailTo: [other.id, own.id], mailProposalId: "for 루안" });
  const writing = { subject: "제안", body: "안녕하세요", prices: false, hasPapers: true };
  const [toOther, toOwn] = makePost(writing, undefined)?.ready ?? [];
  if (!toOther || !toOwn) throw new Error("no mails");
  const states = () => DB.proposals.map(({ status }) => status);
  S.mailProposalId = "for 나무";
  recordSent([toOther], toOther.sending);
  expect(states()).toEqual(["draft", "draft"]);
  recordSent([toOwn], toOwn.sending);
  expect(states()).toEqual(["sent", "draft"]);
});

test("the letters of whoever was or becomes the contact person stay with the advertiser, until another one has the address", () => {
  const who = brand("한강상사", { email: "new@hangang.example" });
  DB.crm = [who, brand("나무")];
  const asked = { email: "asked@brand.example", crmId: "한강상사", at: noon("2026-08-01") };
  const anew = newRecord("inquiries", { ...asked, crmId: null, at: noon("2026-08-02") });
  DB.inquiries = [newRecord("inquiries", asked), anew];
  S.mailInbox = [item("asked", "문의", "2026-08-02")];
  const owner = () => addressOwners().ownerOf(asked.email);
  expect([titles(who), owner()]).toEqual([["← 문의"], "한강상사"]);
  DB.inquiries = [newRecord("inquiries", { ...asked, status: "drop" })];
  expect([titles(who), owner()]).toEqual([[], undefined]);
  // The same person got an answer at their address, as it was typed.
  DB.mails = [
    mail("old", "제안", "2026-08-03", { brand: "한강상사" }),
    mail("old", "안내", "2026-08-04", { brand: "old@brand.example" }),
  ];
  S.mailInbox = [item("old", "Re: 제안", "2026-08-05"), item("stranger", "광고", "2026-08-06")];
  const all = ["→ 제안", "→ 안내", "← Re: 제안"];
  expect(titles(who)).toEqual(all);
  expect(titles({ ...who, email: "old@brand.example" })).toEqual(all);
  expect(listed("chat")).toBe("한강상사← 나무");
  S.mailQ = "old@brand";
  expect(listed("chat")).toBe("한강상사←");
  S.mailQ = "";
  DB.mails = [...DB.mails, mail("old", "답", "2026-08-06", { brand: "old@brand.example" })];
  expect(listed("chat")).toBe("한강상사→ 나무");
  DB.crm.push(brand("이직한곳", { email: "OLD@brand.example" }));
  expect(titles(who)).toEqual(["→ 제안"]);
  expect(listed("chat")).toBe("이직한곳→ 한강상사→ 나무");
});

test("what never left is no contact, and the same words that left later are one", async () => {
  const who = brand("루안");
  DB.crm = [who, brand("나무")];
  S.mailInf = ["i", "n"];
  DB.influencers = [newInfluencer({ id: "i", name: "이루" }), newInfluencer({ id: "n", name: "나래" })];
  DB.mails = [mail("루안", "제안", "2026-08-03", { body: lineupBlock(who) })];
  DB.acts = [
    newRecord("acts", {
      crm: "루안",
      type: "mail",
      at: noon("2026-08-03"),
      title: "메일 발송",
      desc: "제안",
    }),
  ];
  const seen = () => [listed("chat"), daysSince("루안") === undefined, contactLog()("루안").count];
  expect(seen()).toEqual(["루안→ 나무", false, 1]);
  const leftOut = [
    { to: "루안@BRAND.example", subject: "(광고) 제안", at: noon("2026-08-03"), why: "stopped" },
  ];
  const mailBatchStatus = async () => ({ batches: [{ leftOut }], optOuts: ["나무@brand.example"] });
  server.client = { connected: true, mailBatchStatus } as never;
  await mailBatches();
  expect(seen()).toEqual(["나무 루안", true, 0]);
  expect(mailThreadData(who)).toMatchObject([{ t: "제안", unsent: true }]);
  expect(DB.crm.map(hasOptedOut)).toEqual([false, true]);
  // Whom it would have introduced, nobody has met yet.
  addShown("루안", ["이루", "나래"]);
  expect(lineupNamesFor(who)).toEqual(["이루", "나래"]);
  DB.mails.push(mail("루안", "소개", "2026-08-01", { body: lineupBlock({ brand: "나무" }, { max: 1 }) }));
  expect(lineupNamesFor(who)).toEqual(["나래"]);
  DB.mails.pop();

  DB.mails.push(mail("루안", "제안", "2026-08-05"));
  S.mailInbox = [item("루안", "(광고) 제안", "2026-08-05", true)];
  expect(mailThreadData(who).map(({ unsent }) => unsent)).toEqual([true, false]);
  expect(listed("chat")).toBe("루안→ 나무");
});
