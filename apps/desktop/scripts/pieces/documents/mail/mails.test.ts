// @vitest-environment happy-dom
import { beforeEach, describe, expect, test, vi } from "vitest";
import { PP_PRESETS, PROGRAM_KEYS } from "../../../../../../contracts";
import { newRecord } from "../../../../../../contracts/new-record";
import { DESIGN_NAMES, mailDesign } from "../../../../mail-designs/build";
import { server } from "../../../core/server";
import { DB, find, S } from "../../../core/store";
import { newBrand } from "../../../domain/brands/brands";
import { addShown, setReplied } from "../../../domain/brands/memory";
import { BRAND } from "../../../domain/company";
import { soldIn } from "../../../domain/contracts/sold";
import { newInfluencer } from "../../../domain/influencers/influencer";
import { costText } from "../../../domain/proposals/pricing";
import { newProposal, ppBlock } from "../../../domain/proposals/proposal";
import { lineupBlock, lineupNamesFor } from "../../../domain/sending/lineup";
import { pickedPieces, ppBlockFromRate, rateToPreset } from "../../../domain/sending/offer";
import { proposalHTML } from "../proposal-page";
import { hasHTMLTemplate, loadMailHTML } from "./designs";
import { mailFill, mailSubject } from "./fill";
import { MAIL_ASSETS } from "./papers";

const client = newBrand({ id: "client", brand: "보람상점", contact: "정보람", kind: "client" });
const lead = newBrand({ id: "lead", brand: "달보늬 펫", contact: "—", stage: "new" });

const rate = (id: string, item: string, price: number, more: object = {}) =>
  newRecord("rates", { id, group: "채널 광고", item, spec: "", price, note: "", ...more });

beforeEach(() => {
  for (const key of ["mailProposalId", "mailProds", "mailInf", "mailFor", "mailTo", "mailAtt"] as const)
    delete S[key];
  Object.assign(S, { me: "100001", prodPrice: false, mailLinkUrls: {} });
  Object.assign(BRAND, { site: "https://kovarin.example" });
  DB.crm = [client, lead];
  DB.influencers = [];
  DB.rates = [
    rate("morent", "모렌토 코리아 협업", 4_800_000),
    rate("own", "팝업 현장 촬영", 1_000_000, { group: "행사", spec: "하루", note: "최대 200만 원 선" }),
  ];
  DB.proposals = [
    newProposal({
      id: "made",
      crm: "client",
      blocks: [ppBlock("pklook"), ppBlock("magazine")],
      pkgDis: 850_000,
      commerce: ["basic"],
    }),
  ];
});

const both = (text: string, recipient: Parameters<typeof mailFill>[1]) =>
  [false, true].map((html) => mailFill(text, recipient, { html, sent: true }));
const paperFor = (recipient: typeof client, kind: keyof typeof MAIL_ASSETS = "proposal") => {
  S.mailFor = recipient;
  const page = MAIL_ASSETS[kind].build();
  delete S.mailFor;
  return page;
};

describe("what one recipient is told", () => {
  test("an advertiser's own proposal, with its total once they have answered", () => {
    S.mailProposalId = "made";
    const [text, designed] = both("{{programs}}", client);
    expect(text).toContain("■ 총 제안 금액 : 10,615,000원 (VAT 포함)");
    expect(designed).toContain("10,615,000원");
  });

  test("a stranger reads no amount, not even in a remark on the price", () => {
    const free = newProposal({
      id: "free",
      blocks: [ppBlock("pklook"), ppBlock("creator")],
      commerce: ["basic"],
    });
    DB.proposals = [free];
    DB.influencers = [newInfluencer({ id: "i", name: "이루", price: "400만원", mailing: true })];
    const amount = /\d\s*만|\d\s*원/;
    for (const offer of [{ mailProposalId: "free" }, { mailProds: ["morent", "own"] }]) {
      Object.assign(S, { mailProposalId: undefined }, offer);
      const told = [...both("{{programs}} {{lineup}}", lead), paperFor(lead)];
      for (const page of told)
        expect(page.replace(/<style>[\s\S]*<\/style>|style="[^"]*"/g, "")).not.toMatch(amount);
      expect(both("{{programs}} {{lineup}}", client)[0]).toMatch(amount);
    }
  });

  test("others than the advertiser it was made for get what is picked instead", () => {
    Object.assign(S, { mailProposalId: "made", mailProds: ["morent"], mailTo: ["client", "lead"] });
    expect(both("{{programs}}", lead).join()).not.toMatch(/포켓룩|보람상점/);
    expect(both("{{programs}}", lead)[0]).toContain("모렌토 코리아 협업");
    expect(paperFor(lead)).not.toMatch(/포켓룩|보람상점/);
    expect(paperFor(client)).toContain("포켓룩");
  });

  test("a price set by a PM stands in the mail, and on its paper with VAT", () => {
    Object.assign(S, { mailProds: ["morent"], prodPrice: true });
    expect(both("{{programs}}", client).every((mail) => mail.includes("480만원"))).toBe(true);
    expect(paperFor(client)).toMatch(/5,280,000<small>원 · VAT 포함/);
  });

  const words = (page: string) =>
    page
      .replace(/<(style|title)>[\s\S]*?<\/\1>/g, "")
      .replace(/<[^>]*>/g, " ")
      .replace(/\s+/g, " ");

  test.each(PROGRAM_KEYS)("%s costs what the master says, or is agreed later, in all that leaves", (key) => {
    const { n, price, priceNote = "" } = PP_PRESETS[key];
    const commerce = price ? [] : ["full"];
    DB.rates = [
      rate("listed", n, price, { note: priceNote }),
      rate("own", "행사", price, { note: priceNote }),
    ];
    DB.proposals = [newProposal({ id: "one", crm: "client", blocks: [ppBlock(key)], commerce })];
    S.prodPrice = true;
    const offers = [{ mailProposalId: "one" }, { mailProds: ["listed"] }, { mailProds: ["own"] }];
    const pages = offers.flatMap((offer) => {
      Object.assign(S, { mailProposalId: undefined }, offer);
      return [...both("{{programs}}", client), paperFor(client)];
    });
    for (const page of pages.map(words)) {
      if (price) expect(page).toMatch(new RegExp(`(?<![\\d,])${price / 10_000} ?만 ?원`));
      else {
        expect(page).toMatch(/(?<!\S)협의(?!\S)/);
        expect(page).not.toMatch(/(?<![\d,])0 ?만|(?<![\d,])0 ?원|협의 (?:\(?VAT|\S* ?협의(?!\S))|커미션 ?$/);
      }
    }
  });

  test("an offer of which every piece is free costs nothing in all that leaves", () => {
    const blocks = [ppBlock("pklook"), ppBlock("street")].map((piece) => ({
      ...piece,
      price: 0,
      priceNote: "무료",
    }));
    DB.proposals = [newProposal({ id: "one", crm: "client", blocks })];
    Object.assign(S, { mailProposalId: "one", prodPrice: true });
    for (const page of [...both("{{programs}}", client), paperFor(client)].map(words)) {
      expect(page).toMatch(/총 제안 금액 :? ?무료/);
      expect(page).not.toContain("협의");
    }
  });

  test.each<[string, object]>([
    ["picked programmes", { mailProds: ["morent"] }],
    ["a proposal made for nobody yet", { mailProposalId: "free" }],
  ])("each gets a paper with their own name: %s", (_, offer) => {
    DB.proposals = [newProposal({ id: "free" })];
    Object.assign(S, offer);
    const [first, second] = [client, lead].map((one) => paperFor(one));
    expect(first).toMatch(/<title>제안서 보람상점<[\s\S]*× 보람상점 브랜드[\s\S]*>보람상점 정보람 님 귀중</);
    expect(second).toMatch(/<title>제안서 달보늬 펫<[\s\S]*× 달보늬 펫 브랜드[\s\S]*>달보늬 펫 귀중</);
    expect(second).not.toContain("보람");
  });

  test("a deleted proposal leaves nothing, whatever else is picked", () => {
    Object.assign(S, { mailProposalId: "gone", mailProds: ["morent"] });
    expect(paperFor(client)).toBe("");
  });
});

test("what leaves has no hints for staff, and the preview has them", () => {
  const all = "{{programs}}{{lineup}}{{links}}";
  expect(both(all, lead)).toEqual([
    "- 상세 견적은 회신 주시면 바로 보내드리겠습니다.",
    expect.stringMatching(/^<p [^>]*>※ 상세 견적은 회신 주시면 브랜드에 맞춰 바로 보내드리겠습니다\.<\/p>$/),
  ]);
  expect([paperFor(lead), paperFor(lead, "lineup")]).toEqual(["", ""]);
  expect(MAIL_ASSETS.proposal.build()).toContain("<b>제안 프로그램</b>을 먼저 선택하거나,<br>아래");
  expect(MAIL_ASSETS.lineup.build()).toContain("선택된 인플루언서가 없습니다.");
  expect(mailFill(all, lead)).toContain("상품을 선택하세요");
  expect(mailFill(all, lead, { html: true })).toMatch(
    /선택하면 이 자리에[\s\S]*✉ 메일 대상[\s\S]*준비된 자료 링크가/,
  );
});

describe("the lineup", () => {
  const people = Array.from({ length: 12 }, (_, at) =>
    newInfluencer({
      id: `i${at}`,
      name: `출연자${at}`,
      followers: `${at + 1}만`,
      price: "50만",
      mailing: true,
    }),
  );
  beforeEach(() => {
    DB.influencers = structuredClone(people);
  });

  test("names ten, largest first, and counts the others", () => {
    const lines = lineupBlock(lead).split("\n");
    expect(lines).toHaveLength(11);
    expect(lines[0]).toBe("· 출연자11 [매크로 · 12만]");
    expect(lines.at(-1)).toContain(" 2명 더 있습니다");
    expect(lines.at(-1)).not.toContain("첨부된");
    S.mailLinkUrls = { lineup: "https://kovarin.example/l" };
    expect(both("{{lineup}}", lead).join()).toMatch(/(?:더 있습니다 — 첨부된 라인업 표를[\s\S]*){2}/);
    expect(lineupNamesFor(lead)).toHaveLength(12);
    Object.assign(find("influencers", "i3") ?? {}, { proposalOk: false });
    expect(mailFill("{{lineup}}", lead, { html: true })).toContain(" 1명 더 있습니다");
    expect(paperFor(lead, "lineup").match(/class="name"/g)).toHaveLength(11);
  });

  test("leads to the profile of somebody whose account stands beside a name or another one", () => {
    DB.influencers = ["@iru, @iru.daily", "이루 @iru"].map((instagram, at) =>
      newInfluencer({ id: `${at}`, name: "이루", instagram, mailing: true }),
    );
    const links = mailFill("{{lineup}}", lead, { html: true }).match(/href="[^"]*"/g);
    expect(links).toEqual(Array(2).fill('href="https://www.instagram.com/iru/"'));
  });

  test("introduces nobody twice to a stranger, and everybody to those who have answered", () => {
    const known = newBrand({ id: "knows three" });
    DB.crm.push(known);
    addShown(known.id, ["출연자0", "출연자1", "출연자2"]);
    expect(lineupNamesFor(known)).toHaveLength(9);
    setReplied(known.id, true);
    expect(lineupNamesFor(known)).toHaveLength(12);
  });

  test("is the mail's own pick before the marks, and says what somebody costs to us and to those who answered", () => {
    S.mailInf = ["i1", "i0"];
    expect(lineupNamesFor()).toEqual(["출연자0", "출연자1"]);
    expect(
      [lineupBlock(), lineupBlock(client), lineupBlock(lead)].map((text) => text.includes("50만")),
    ).toEqual([true, true, false]);
  });
});

test.each([
  ["포켓룩 메인", "pklook"],
  ["V·MAGAZINE 캐러셀 옵션", "magazine"],
  ["모렌토 코리아", "morent"],
  ["팝업 현장 촬영", undefined],
  ["PR · 퍼스널 브랜딩 (타투)", "pr"],
  ["타투", undefined],
  [" 콘텐츠 협업 ", undefined],
])("the programme behind %j is %s", (item, preset) => expect(rateToPreset({ item })).toBe(preset));

test.each([
  ["모렌토 코리아 협업", 0, "480만원"],
  ["모렌토 코리아 협업", 5_000_000, "500만원"],
  ["V-Magazine", 0, "350만원"],
  ["길거리 인터뷰 2편 패키지", 0, "협의"],
  ["팝업 행사", 0, "협의"],
])("%j costs the same wherever it is offered: at %i in the list, %s", (item, price, cost) => {
  const line = rate("r", item, price);
  DB.rates = [rate("morent", "모렌토 코리아", 4_800_000), line];
  S.mailProds = ["r"];
  expect(costText(ppBlockFromRate(line).price, "만원")).toBe(cost);
  expect(both("{{programs}}", client)).toEqual([
    expect.stringContaining(` — ${cost}`),
    expect.stringContaining(`>${cost}</td>`),
  ]);
});

test("several films for one price go by the list's name, in an offer and the contract made from it", () => {
  const item = "길거리 인터뷰 2편 패키지";
  DB.rates = [rate("two", item, 9_000_000)];
  S.mailProds = ["two"];
  expect(paperFor(client)).toContain(item);
  expect(soldIn({ ...pickedPieces(), commerce: [] }).map(({ name }) => name)).toEqual([item]);
});

describe("placeholders", () => {
  test.each([
    ["{{brand}} {{brand}}", "A&B $& $1", "A&B $& $1 A&B $& $1", "A&amp;B $&amp; $1 A&amp;B $&amp; $1"],
    ["{{brand }} {{other}}", "루안", "{{brand }} {{other}}", "{{brand }} {{other}}"],
    ["{{brand}}", "{{month}}", "2026년 1월", "2026년 1월"],
    [
      "{{sales_plan_url}}",
      "루안",
      "https://kovarin.example/sales-plan",
      "https://kovarin.example/sales-plan",
    ],
  ])("%s for %s", (template, brand, plain, designed) => {
    vi.setSystemTime("2026-01-15T12:00:00");
    expect(both(template, { brand })).toEqual([plain, designed]);
    vi.useRealTimers();
  });

  test("without a text or a recipient nothing is said", () => {
    expect([mailFill(undefined), mailFill("{{brand}}님")]).toEqual(["", "님"]);
  });

  test("links that act are nowhere, and those to our documents are there", () => {
    const block = { ...ppBlock("pklook"), links: ["javascript:alert(1)", "https://v.example/1"] };
    DB.proposals = [newProposal({ id: "made", blocks: [block] })];
    Object.assign(S, {
      mailProposalId: "made",
      mailLinkUrls: { proposal: "https://kovarin.example/p?a=1&b=2" },
    });
    server.client = { connected: true } as never;
    const pages = [proposalHTML(DB.proposals[0]), mailFill("{{programs}}{{links}}", client, { html: true })];
    server.client = undefined;
    const page = new DOMParser().parseFromString(pages.join(""), "text/html");
    const hrefs = [...page.querySelectorAll("a")].map((link) => link.getAttribute("href"));
    expect(hrefs).toEqual([
      "https://v.example/1",
      "https://v.example/1",
      "https://kovarin.example/deck/kovarin/",
      "https://kovarin.example/sales-plan",
      "https://kovarin.example/p?a=1&b=2",
    ]);
  });
});

test("a subject has one line, whatever a name brings", () => {
  expect(mailSubject("{{brand}} 담당자님께", { brand: "달보늬\r\n 펫\n" })).toBe("달보늬 펫 담당자님께");
  expect(mailSubject("{{brand}}", { brand: "긴".repeat(900) })).toHaveLength(500);
});

describe("designs", () => {
  test("are read once, also when they could not be read", async () => {
    const ask = vi.fn(
      async (address: string) => new Response("page", { status: address.includes("warm") ? 404 : 200 }),
    );
    vi.stubGlobal("fetch", ask);
    const ids = ["t-cold", "t-cold", "t-warm", "t-warm", "t-mine", "constructor", undefined];
    const pages = [];
    for (const id of ids) pages.push(!!(await loadMailHTML(id)));
    vi.unstubAllGlobals();
    expect(pages).toEqual([true, true, false, false, false, false, false]);
    expect(ask).toHaveBeenCalledTimes(2);
    expect(ids.map(hasHTMLTemplate)).toEqual([true, true, true, true, false, false, false]);
  });

  test("tell who signs, and leave no placeholder", async () => {
    Object.assign(BRAND, { ceoMobile: "+82 10-7777-0000" });
    for (const name of DESIGN_NAMES) {
      const filled = mailFill(await mailDesign(name), lead, { html: true, sent: true });
      expect(filled).not.toMatch(/\{\{|<(?:style|script|img)\b/);
      expect(filled).toContain("+82 10-7777-0000");
    }
  });
});
