// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import type { ProgramKey, Proposal } from "../../../contracts";
import { newRecord } from "../../../contracts/new-record";
import { cardPrice } from "../sales-plan/prices";
import { nf } from "./base/numbers";
import { DB, emptyRecords, S } from "./core/store";
import { newBrand } from "./domain/brands/brands";
import { newContract } from "./domain/contracts/advertiser";
import { unsaidIn } from "./domain/contracts/sold";
import { wordsOf as linesOf, newsOf } from "./domain/leaving/news";
import { salesPlanPricing } from "./domain/materials/pricing";
import { addPiece, chooseOption } from "./domain/proposals/pieces";
import { PP_COMMERCE } from "./domain/proposals/pricing";
import { newBlock, newProposal, ppBlock } from "./domain/proposals/proposal";
import { ratesFromPrograms } from "./domain/proposals/rates";
import { newScript, scriptText } from "./domain/scripts/script";
import { mailProposalObj } from "./domain/sending/offer";
import { mailFill } from "./pieces/documents/mail/fill";
import { proposalHTML } from "./pieces/documents/proposal-page";
import { proposalPaper } from "./pieces/documents/proposal-paper";
import { scriptPrintHTML } from "./pieces/documents/script";
import { boardRow, makeBoard } from "./screens/campaigns/share/rows";
import { SHEETS } from "./tools/export";

/** What one customer reads of an offer is the same on all papers: its pieces, and what they come to. */

const client = newBrand({ id: "client", brand: "보람상점", contact: "정보람님", kind: "client" });
beforeEach(() => {
  Object.assign(DB, emptyRecords(), { crm: [client] });
  for (const key of ["mailProposalId", "mailProds", "mailFor"] as const) delete S[key];
  Object.assign(S, { me: "100001", mailTo: ["client"], mailLinkUrls: {} });
});

const wordsOf = (page: string): string =>
  page
    .replace(/<(style|title)>[\s\S]*?<\/\1>/g, "")
    .replace(/<[^>]*>|&nbsp;/g, " ")
    .replace(/\s+/g, " ");

const offer = (keys: readonly ProgramKey[], more: Partial<Proposal> = {}): Proposal =>
  newProposal({ id: "p", crm: "client", blocks: keys.map(ppBlock), ...more });
const samples = (price: number): Proposal =>
  newProposal({ id: "p", crm: "client", blocks: [newBlock({ title: "체험 키트", price })] });

function optionAsPiece(): Proposal {
  const proposal = offer(["pklook"], { commerce: ["full", "basic"] });
  addPiece(proposal, ppBlock("complan"));
  chooseOption(proposal, "basic", true);
  chooseOption(proposal, "full", false);
  return proposal;
}

const [LOOK, STREET, PLAN] = ["포켓룩 메인 콘텐츠", "길거리 인터뷰 콘텐츠", "통합 마케팅 플랜"];
const SIX = ["pklook", "beforeafter", "street", "magazine", "morent", "pr"] as const;
const NAMES_OF_SIX = `${LOOK} · 화장 전후 콘텐츠 · ${STREET} · V·MAGAZINE 캐러셀 · 모렌토 코리아 협업 · PR · 퍼스널 브랜딩`;

test.each<[string, () => Proposal, names: string, supply: number, total: number, isOpen?: true]>([
  ["one piece", () => offer(["pklook"]), LOOK, 5_000_000, 5_500_000],
  ["six pieces", () => offer(SIX), NAMES_OF_SIX, 21_250_000, 23_375_000],
  ["two of a kind", () => offer(["pklook", "pklook"]), `${LOOK} · ${LOOK}`, 9_000_000, 9_900_000],
  [
    "options, one to be agreed",
    () => offer(["pklook"], { commerce: ["basic", "full"] }),
    `${LOOK} · ${PLAN} · 풀패키지 확장`,
    7_000_000,
    7_700_000,
    true,
  ],
  [
    "a discount typed by hand",
    () => offer(["pklook", "street"], { pkgDis: 1_500_000 }),
    `${LOOK} · ${STREET}`,
    8_500_000,
    9_350_000,
  ],
  [
    "a piece to be agreed",
    () => offer(["pklook", "cardnews"]),
    `${LOOK} · 외부 카드뉴스`,
    4_500_000,
    4_950_000,
    true,
  ],
  ["samples for 35,000 won", () => samples(35_000), "체험 키트", 35_000, 38_500],
  ["samples for 4,000 won", () => samples(4000), "체험 키트", 4000, 4400],
  ["an option that is also a piece", optionAsPiece, `${LOOK} · ${PLAN}`, 6_300_000, 6_930_000],
])("%s: every paper says the same", (_, made, names, supply, total, isOpen) => {
  const proposal = made();
  DB.proposals = [proposal];
  S.mailProposalId = "p";
  const mails = [false, true].map((html) => mailFill("{{programs}}", client, { html, sent: true }));
  const tools = { shots: () => "", piece: () => "", link: () => "" } as never;
  const papers = [proposalPaper(proposal, { tools }).text, proposalHTML(mailProposalObj(), true)];
  for (const page of [...papers, ...mails].map(wordsOf)) {
    for (const { title, price } of proposal.blocks) {
      expect(page).toContain(title);
      if (price < 1_000_000 && price) expect(page).toContain(`${nf(price)}원`);
    }
    expect(page).toMatch(new RegExp(`총 제안 금액 :? ?${nf(total)} ?원`));
    expect(page.includes("협의 항목 별도")).toBe(!!isOpen);
    expect(page).not.toMatch(/(?<![\d,])[04] ?만/);
  }
  for (const page of papers.map(wordsOf)) {
    expect(page).toContain(`공급가액 ${nf(supply)}원`);
    expect(page).toContain("보람상점 정보람 님 귀중");
  }
  expect(newContract({ crm: "client" })).toMatchObject({ program: names, amount: supply });
  const { h, r } = SHEETS.proposals?.build() ?? { h: [], r: [] };
  const cell = (heading: string) => r[0]?.[h.indexOf(heading)];
  const options = String(cell("커머스 옵션") ?? "").split(" ");
  const listed = [cell("콘텐츠"), ...options.flatMap((key) => PP_COMMERCE[key]?.n ?? [])].join(" / ");
  expect([listed.replaceAll(" / ", " · "), cell("공급가액"), cell("합계(VAT 포함)")]).toEqual([
    names,
    supply,
    total,
  ]);
});

test("an offer's first total is shown before its paper leaves", () => {
  const [was = [], now = []] = [offer(["seed_once"]), offer(["seed_once", "pklook"])].map((proposal) => [
    { id: "p", name: "제안서", text: linesOf(proposalPaper(proposal).text) },
  ]);
  expect(newsOf(was, now).shown[0]?.lines).toContainEqual({
    was: "총 제안 금액 협의",
    now: "총 제안 금액 4,950,000원 · VAT 포함 · 협의 항목 별도",
  });
});

test.each([
  ["one film", [LOOK], "single", "500만원"],
  ["two", [LOOK, STREET], "bundle", "900만원"],
  ["a film with an option", [LOOK, PLAN], "commerce", "700만원"],
  ["a film with an option that the company calls otherwise", [LOOK, "벤타샵 판매"], "commerce", "700만원"],
  ["a film with one to be agreed", [LOOK, "외부 카드뉴스"], "single", "500만원"],
] as const)("picked for a mail, %s costs what the sales plan says", (_, names, plan, price) => {
  DB.rates = [
    ...ratesFromPrograms(),
    newRecord("rates", { item: "벤타샵 판매", price: 2_000_000, kind: "addon" }),
  ];
  S.mailProds = names.flatMap((name) => DB.rates.find(({ item }) => item === name)?.id ?? []);
  const choice = { industry: "beauty", plan, custom: { base: "single", commerce: "none" } } as const;
  expect(cardPrice(salesPlanPricing(), choice)).toBe(price);
  const supply = /공급가액 ([\d,]+)0,000원/.exec(wordsOf(proposalHTML(mailProposalObj(), true)))?.[1];
  expect(`${supply?.replace(",", "")}만원`).toBe(price);
});

test("picked beside films, a small thing of the company's own makes none of them cheaper", () => {
  DB.rates = [...ratesFromPrograms(), newRecord("rates", { item: "키링", price: 35_000, kind: "program" })];
  const pick = (...names: string[]) => {
    S.mailProds = DB.rates.filter(({ item }) => names.includes(item ?? "")).map(({ id }) => id);
    return /공급가액 [\d,]+원/.exec(wordsOf(proposalHTML(mailProposalObj(), true)))?.[0];
  };
  expect([pick(LOOK, "키링"), pick(LOOK, STREET, "키링")]).toEqual([
    "공급가액 5,035,000원",
    "공급가액 9,035,000원",
  ]);
});

test("whoever drafts a contract reads what its wording has no place for, as long as it is named there", () => {
  DB.proposals = [offer(["pklook", "cardnews", "complan"], { commerce: ["full"] })];
  const contract = newContract({ crm: "client" });
  expect(unsaidIn(contract)).toEqual({
    unpriced: ["외부 카드뉴스", "풀패키지 확장"],
    commissions: [`${PLAN} 20%`],
  });
  expect(unsaidIn({ ...contract, program: LOOK })).toEqual({ unpriced: [], commissions: [] });
});

test("an advertiser reads the scenes of a script on every way, and nothing that was put beside them for us", () => {
  const draft =
    "기획 의도\n\n**씬 1. INTRO**\n안녕하세요!\n\n**씬 2**\n[자막: 바쁜 일정에도 루담]\n또 만나요\n\n촬영 일정\n외주 편집비 30만원";
  const script = newScript(
    { crm: "client" },
    { inquiry: newRecord("inquiries", { id: "q", script: draft }) },
  );
  // Typed before what stands there, without a new line.
  Object.assign(script, { brand: "옛이름", note: `천천히 말하기${script.note}` });
  DB.scripts = [script];
  const round = newRecord("campaigns", {
    ...{ crm: "client", script: script.id, shareScript: true },
    note: "업로드일 미정 — 광고주와 협의 필요",
  });
  const [shared] = makeBoard(client, [round]).rounds;
  const behindBoard = shared?.papers[0]?.page ?? "";
  const [printed, read, copied] = [scriptPrintHTML(script), behindBoard, scriptText(script)].map(wordsOf);
  for (const words of [printed, read, copied]) {
    expect(words).toMatch(/INTRO (?!INTRO).*안녕하세요!.*\[자막: 바쁜 일정에도 루담\].*또 만나요/);
    expect(words).not.toMatch(/기획 의도|촬영 일정|30만원|──|\*\*|옛이름/);
  }
  for (const words of [printed, read]) expect(words).toMatch(/보람상점.*천천히 말하기/);
  expect(boardRow(round, client).note).toBe("");
});
