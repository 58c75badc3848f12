import { beforeEach, describe, expect, test } from "vitest";
import {
  type Brand,
  type Campaign,
  type Contract,
  CT_CAST_TPL_NAME,
  CT_SEED,
  type Inquiry,
  type Proposal,
} from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { addDays } from "../../base/dates";
import { newStaff } from "../../core/people";
import { DB, emptyRecords, S } from "../../core/store";
import { newBrand } from "../brands/brands";
import { roundWantDate } from "../campaigns/round";
import { newInfluencer } from "../influencers/influencer";
import type { Sources } from "../papers";
import { newBlock, newProposal, ppBlock } from "../proposals/proposal";
import { newContract } from "./advertiser";
import { ctCanDel, ctName, ctNewest } from "./contract";
import { ctFilming } from "./deals";
import { ctPut } from "./fields";
import { ctFill, ctKeys, ctSays, ctVals } from "./holes";
import { castContractOf, ctFilmingMoved, ctWordOf, newCastContract, performerFee } from "./performer";

beforeEach(() => {
  S.me = "100001";
  DB.staff = [
    newStaff({ id: "100001", perm: "pm" }),
    ...["100002", "100003"].map((id) => newStaff({ id, menus: ["contract"] })),
  ];
});

const contract = (fields: Partial<Contract>) => newRecord("contracts", fields);

test("a term is counted in months, however it was written", () => {
  const written = {
    0: ["", "없음", "협의", "0", "2027년 12월 31일까지"],
    3: ["3", "3개월", "3달", "업로드 후 3개월"],
    6: ["6개월간", "반년", "반 년", " 6 "],
    12: [
      "1년",
      "1 년",
      "12",
      "12개월 (자동 연장 6개월)",
      "서명일로부터 1년",
      "1년(6개월 연장 가능)",
      "12개월 또는 100만 뷰",
    ],
    18: ["1년 6개월", "1년6개월", "1년 반", "1년반", "18개월"],
    24: ["2년", "24개월", "2년간"],
  };
  for (const [months, texts] of Object.entries(written))
    for (const text of texts) {
      const own = contract({});
      ctPut(own, "termMonths", text);
      expect(own.termMonths, text).toBe(Number(months));
    }
  const own = contract({});
  ctPut(own, "revisions", "2~3회");
  expect(own.revisions).toBe(2);
});

describe("the holes of a contract", () => {
  test.each<[string, Partial<Contract>, string]>([
    ["{{company}} {{ company }}", { company: "㈜루담" }, "㈜루담 ㈜루담"],
    ["{{amount}}원", { amount: 2_500_000 }, "2,500,000원"],
    ["{{amount}}", { amount: 0 }, '<span class="ct-hole" data-hole="amount">계약 금액</span>'],
    ["{{revisions}}회", { revisions: 0 }, "0회"],
    [
      "{{foo}}{{constructor}}",
      {},
      '<span class="ct-hole" data-hole="foo">foo</span><span class="ct-hole" data-hole="constructor">constructor</span>',
    ],
    ["{{usp}}", { usp: "<b>$& 촉촉" }, "&lt;b&gt;$&amp; 촉촉"],
    ["{{guide}}", { guide: "효능 금지\n30대" }, "효능 금지<br>30대"],
    ["{{signDate}}", {}, "2026-08-12"],
    ["{{signDate}}", { signDate: "2026-08-01" }, "2026-08-01"],
    ["{{signDate}}", { status: "signed", pdfAt: "2026-08-03T16:00:00Z" }, "2026-08-04"],
    ["{{signDate}}", { status: "void", pdfAt: "2026-08-03T16:00:00Z" }, "2026-08-04"],
    ["{company} {{상호}}", { company: "루담" }, "{company} {{상호}}"],
  ])("%s of %j", (body, fields, filled) =>
    expect(ctFill(body, ctVals(contract(fields), "2026-08-12"))).toBe(filled),
  );

  test("are all known", () => {
    const values = ctVals(contract({}));
    expect(ctKeys(CT_SEED).filter((key) => !Object.hasOwn(values, key))).toEqual([]);
    expect(ctKeys("{{usp}}{{ ceo }}{{usp}}")).toEqual(["usp", "ceo"]);
  });
});

describe("a new contract", () => {
  const bizInfo = { name: "㈜루담", bizNum: "123-45-67890", address: "서울", representative: "한여름" };
  const round = (fields: Partial<Campaign>) =>
    newRecord("campaigns", { crm: "b1", planSent: "2026-08-10", ...fields });
  const records = (
    brand: Partial<Brand> = {},
    inquiry: Partial<Inquiry> = {},
    campaigns: Campaign[] = [],
  ) => ({
    ...emptyRecords(),
    crm: [newBrand({ id: "b1", brand: "루담", ...brand })],
    inquiries: [newRecord("inquiries", { crmId: "b1", at: "", ...inquiry })],
    campaigns,
  });

  test("says what the newest proposal and the inquiry say", () => {
    const own = newBlock({ title: "수제 영상" });
    const proposals = [
      newProposal({ crm: "b1", at: "2026-08-01", updated: "" }),
      newProposal({
        id: "p2",
        crm: "b1",
        at: "2026-08-05",
        updated: "",
        blocks: [ppBlock("pklook"), ppBlock("magazine")],
      }),
      newProposal({ crm: "b1", at: "2026-08-03", updated: "", blocks: [own] }),
    ];
    const asked = {
      product: "크림",
      channels: ["벤타 뷰티", "V·MAGAZINE"],
      caution: "효능 금지",
      model: "30대",
    };
    expect(
      newContract({ crm: "b1", proj: "j1" }, { records: { ...records({}, asked), proposals } }),
    ).toMatchObject({
      proj: "j1",
      prop: "p2",
      program: "포켓룩 메인 콘텐츠 · V·MAGAZINE 캐러셀",
      amount: 7_650_000,
      product: "크림",
      channels: "벤타 뷰티 / V·MAGAZINE",
      guide: "효능 금지\n30대",
      len: "30초 내외",
      status: "draft",
      tpl: null,
    });
    const tooCheap = newProposal({ crm: "b1", blocks: [own], pkgDis: 1 });
    expect(newContract({ crm: "b1" }, { records: { ...records(), proposals: [tooCheap] } })).toMatchObject({
      program: "수제 영상",
      amount: 0,
    });
  });

  test.each<[string, Partial<Contract>, Contract[], string | null]>([
    ["is about the proposal that was won, not about a newer one", {}, [], "won"],
    [
      "is about it once more when the first was void",
      {},
      [contract({ crm: "b1", prop: "won", status: "void" })],
      "won",
    ],
    [
      "is about it also where others were signed before it was offered",
      {},
      [{ signDate: "2026-07-01", proj: "j1" }, { at: "2026-07-01" }].map((signed) =>
        contract({ crm: "b1", amount: 3_000_000, status: "signed", ...signed }),
      ),
      "won",
    ],
    ["is about the next deal once that has its contract", {}, [contract({ crm: "b1", prop: "won" })], "next"],
    [
      "leaves earlier orders their prices",
      { proj: "j3" },
      [contract({ crm: "b1", prop: "won" }), contract({ crm: "b1", prop: "next" })],
      null,
    ],
  ])("%s", (_, order, contracts, prop) => {
    const proposals = (["won", "next", "lost"] as const).map((id, at) =>
      newProposal({
        id,
        crm: "b1",
        at: `2026-08-0${at + 1}`,
        updated: "",
        status: id === "next" ? "sent" : id,
      }),
    );
    expect(
      newContract({ crm: "b1", ...order }, { records: { ...records(), proposals, contracts } }).prop,
    ).toBe(prop);
  });

  test.each<[string, Partial<Brand>, Partial<Inquiry>, Partial<Contract>]>([
    ["nobody's data", {}, {}, { company: "루담", bizNum: "", bizFrom: "" }],
    [
      "a licence that a machine has read",
      {},
      { bizInfo },
      { company: "㈜루담", ceo: "한여름", bizFrom: "ocr" },
    ],
    [
      "a card not yet confirmed",
      { bizName: "루담상사" },
      { bizInfo },
      { company: "루담상사", bizFrom: "ocr" },
    ],
    [
      "a confirmed card",
      { bizName: "㈜루담", bizNum: "1", bizAddr: "부산", bizCeo: "김", bizOk: true },
      { bizInfo },
      { address: "부산", bizFrom: "" },
    ],
    [
      "a confirmed card that a licence completes",
      { bizName: "㈜루담", bizOk: true },
      { bizInfo },
      { address: "서울", bizFrom: "ocr" },
    ],
  ])("with %s", (_, brand, inquiry, party) =>
    expect(newContract({ crm: "b1" }, { records: records(brand, inquiry) })).toMatchObject(party),
  );

  test.each<[string, Campaign[], string]>([
    [
      "of the round that is uploaded next",
      [round({ upload: "2026-09-20", shootFrom: "2026-09-02" }), round({ upload: "2026-09-05" })],
      "2026-08-12",
    ],
    [
      "fixed by hand",
      [round({ upload: "2026-09-20", shootFrom: "2026-09-01", shootTo: "2026-09-10" })],
      "2026-09-01",
    ],
    [
      "of the first round once all are over",
      [
        round({ upload: "" }),
        round({ upload: "2026-09-05", status: "live", shootFrom: "2026-08-20" }),
        round({ upload: "2026-09-01", status: "hold" }),
      ],
      "2026-08-20",
    ],
    ["open while nothing is planned", [round({ upload: "" })], ""],
  ])("names the day of filming %s", (_, campaigns, day) =>
    expect(newContract({ crm: "b1" }, { records: records({}, {}, campaigns) }).shootDate).toBe(day),
  );

  test("for another order does not name the first one's filming", () => {
    const earlier = round({ upload: "2026-09-05", status: "live", proj: "j1" });
    expect(newContract({ crm: "b1", proj: "j2" }, { records: records({}, {}, [earlier]) }).shootDate).toBe(
      "",
    );
  });

  describe("for an advertiser who comes again", () => {
    const ask = (id: string, day: string, product: string): Inquiry =>
      newRecord("inquiries", { id, crmId: "b1", at: `${day}T01:00:00.000Z`, product, scriptId: `s-${id}` });
    const [cream, ampoule] = [ask("q1", "2026-01-05", "크림"), ask("q2", "2026-08-10", "앰플")];
    const offer = (id: string, at: string, status: Proposal["status"]) =>
      newProposal({ id, crm: "b1", at, updated: "", status });
    const was = {
      ...records(),
      proposals: [offer("p1", "2026-01-08", "won")],
      contracts: [contract({ crm: "b1", proj: "j1", at: "2026-01-05" })],
      campaigns: [round({ proj: "j1", at: "2026-01-05", upload: "2026-02-20", status: "live" })],
    };
    const again = { ...was, inquiries: [cream, ampoule] };
    const next = offer("p2", "2026-08-09", "review");
    const filled = [contract({ crm: "b1", proj: "j1", at: "2026-01-05", amount: 1 })];
    const done = { ...was, inquiries: [cream], contracts: filled };

    test.each<[string, Partial<Contract>, Sources, Partial<Contract>]>([
      [
        "has nothing of the first order",
        { proj: "j2" },
        { inquiry: ampoule, records: again },
        { prop: null },
      ],
      [
        "says what was offered before they ordered",
        { proj: "j2" },
        { inquiry: ampoule, records: { ...again, proposals: [...was.proposals, next] } },
        { prop: "p2" },
      ],
      [
        "says so from their card as well",
        {},
        { records: { ...again, proposals: [...was.proposals, next] } },
        { prop: "p2", product: "앰플" },
      ],
      ["waits for its own offer there, too", {}, { records: again }, { prop: null }],
      [
        "waits for it, too, where the papers of the first order were begun on the card",
        {},
        { records: { ...again, inquiries: [{ ...cream, scriptId: null }, ampoule] } },
        { prop: null },
      ],
      [
        "leaves an earlier version of the first offer alone, which nobody has answered",
        {},
        { records: { ...again, proposals: [offer("old", "2026-01-07", "sent"), ...was.proposals] } },
        { prop: null },
      ],
      [
        "takes its own deal where the first contract was written without an offer",
        {},
        { records: { ...again, contracts: filled, proposals: [offer("p2", "2026-08-12", "won")] } },
        { prop: "p2" },
      ],
      [
        "says what is offered now where nobody has sent a form",
        {},
        { records: { ...done, proposals: [...was.proposals, next] } },
        { prop: "p2" },
      ],
    ])("%s", (_, order, sources, fields) =>
      expect(newContract({ crm: "b1", ...order }, sources)).toMatchObject({ shootDate: "", ...fields }),
    );

    // By telephone in January, by a form in February, by telephone again in March: each film is made while the next is ordered.
    const films = [
      { at: "2026-01-05", filming: "2026-03-12", upload: "2026-06-20" },
      { at: "2026-02-05", filming: "2026-03-22", upload: "2026-05-20" },
      { at: "2026-03-05", filming: "2026-04-12", upload: "2026-07-20" },
    ].map((film, order) => ({ ...film, order, planSent: addDays(film.filming, -2) }));

    // A regular customer often orders again what they were offered before.
    test.each(
      ["offer", "project", "nothing"].flatMap((named) => [0, 1, 3].map((offers) => ({ named, offers }))),
    )(
      "has its own film's day, or none: rounds name their $named, and there are $offers offers",
      ({ named, offers }) => {
        Object.assign(DB, records(), {
          inquiries: [{ ...cream, at: "2026-02-05T01:00:00.000Z", wantDate: "2026-04-30" }],
          scripts: [newRecord("scripts", { id: "s-q1", crm: "b1", proj: "j1", inq: "q1" })],
          projects: films.map(({ order }) =>
            newRecord("projects", { id: `j${order}`, fromProp: `o${order}` }),
          ),
        });
        for (const { order, at, filming, ...days } of films) {
          const draft = () => newContract({ crm: "b1" }, { now: at });
          // The registration has brought one that nobody fills in.
          if (order === 1) DB.contracts = [...DB.contracts, contract({ crm: "b1", proj: "j1", at })];
          if (order < offers) DB.proposals = [...DB.proposals, offer(`o${order}`, at, "won")];
          expect(draft().shootDate).toBe("");
          const links = { offer: { prop: `o${order}` }, project: { proj: `j${order}` } }[named];
          DB.campaigns = [...DB.campaigns, round({ at, ...days, ...links })];
          expect(draft().shootDate).toBe(filming);
          DB.contracts = [...DB.contracts, { ...draft(), amount: 1, at: `${at}T03:00:00.000Z` }];
        }
        const own = DB.contracts.filter(({ amount }) => amount > 0);
        expect(own.map(ctFilming)).toEqual(films.map(({ filming }) => `${filming} ~`));
        expect(DB.campaigns.map(roundWantDate)).toEqual(["", "2026-04-30", "2026-04-30"]);
      },
    );

    test.each([
      ["the offer that it names", { prop: "o0" }, 0],
      ["that of its project", { proj: "won" }, 0],
      ["the contract in its project", { proj: "registered" }, 0],
      ["the offer in its project", { proj: "hung" }, 0],
      ["the last deal where it names none", {}, 1],
    ])("a round that is cut late is filmed for %s", (_, named, deal) => {
      const contracts = ["2026-01-05", "2026-02-05"].map((at, order) =>
        contract({ crm: "b1", at, prop: `o${order}`, proj: order ? null : "registered" }),
      );
      const proposals = [
        { ...offer("o0", "2026-01-05", "won"), proj: "hung" },
        offer("o1", "2026-02-05", "won"),
        offer("nobody has taken it", "2026-03-01", "sent"),
      ];
      const projects = [newRecord("projects", { id: "won", fromProp: "o0" })];
      const campaigns = [round({ at: "2026-03-05", upload: "2026-06-20", ...named })];
      Object.assign(DB, emptyRecords(), { contracts, proposals, projects, campaigns });
      expect(contracts.findIndex(ctFilming)).toBe(deal);
    });

    test.each([
      ["2026-03-05", "on the day of the first one"],
      ["2026-03-12", "with a round that was cut a week before"],
    ])("has its own film on %s, %s", (now) => {
      const at = "2026-03-05";
      const contracts = [contract({ crm: "b1", at: `${at}T03:00:00.000Z`, amount: 1 })];
      const filming = (...plans: string[]) => {
        const campaigns = plans.map((planSent) => round({ at, planSent, upload: "2026-06-20" }));
        return newContract({ crm: "b1" }, { records: { ...records(), contracts, campaigns }, now }).shootDate;
      };
      expect([filming("2026-03-20"), filming("2026-03-20", "2026-04-10")]).toEqual(["", "2026-04-12"]);
    });

    test("is the first one's while that says nothing", () =>
      expect(newContract({ crm: "b1" }, { records: { ...was, inquiries: [cream] } })).toMatchObject({
        prop: "p1",
        shootDate: "2026-08-12",
      }));
  });

  test("for nobody known is empty", () =>
    expect(newContract({}, { records: records({}, { crmId: null, product: "크림" }) })).toMatchObject({
      crm: null,
      company: "",
      product: "",
      amount: 0,
    }));
});

describe("the contract of a performer", () => {
  const round = newRecord("campaigns", {
    crm: "b1",
    round: "1차",
    brand: "루담",
    product: "크림",
    channel: "유튜브",
    planSent: "2026-08-10",
  });
  const person = newInfluencer({
    name: "한소리",
    phone: "010-1234-5678",
    address: " 서울 ",
    price: "14만",
    rrnMask: "900101-2******",
    bankName: "국민",
    bankMask: "***-12",
  });

  test.each([
    [
      "a person",
      {},
      {
        bizNum: "900101-2******",
        amount: 140_000,
        guide: "국민 ***-12",
        usp: "서울",
        address: "",
        channels: "유튜브",
        program: "루담 크림",
        shootDate: "2026-08-12",
      },
    ],
    [
      "a business",
      { payeeType: "business", bizNum: "1234567890" },
      { bizNum: "해당 없음 (사업자 · 123-45-67890)" },
    ],
  ] as const)("who is paid as %s", (_, payee, fields) =>
    expect(newCastContract(round, { ...person, ...payee }, "t1")).toMatchObject({
      crm: "b1",
      tpl: "t1",
      company: "한소리",
      ...fields,
    }),
  );

  test("is for one round: the next has its own", () => {
    DB.ctTemplates = [newRecord("ctTemplates", { id: "t1", name: CT_CAST_TPL_NAME })];
    const rounds = [
      { crm: "b1", at: "2026-08-01" },
      { crm: "b1", at: "2026-08-01" },
      { crm: "b1", at: "2026-09-01" },
      { crm: "b2", at: "2026-08-01" },
    ].map((fields) => newRecord("campaigns", fields));
    const have = () => rounds.map((one) => !!castContractOf(one, person));
    DB.contracts = [newCastContract(rounds[0] as Campaign, person, "t1", "2026-08-12")];
    expect(have()).toEqual([true, false, false, false]);
    for (const one of DB.contracts) one.status = "void";
    expect(have()).toEqual([false, false, false, false]);
    // One that was written elsewhere does not say for which.
    DB.contracts = [contract({ crm: "b1", tpl: "t1", company: "한소리", at: "2026-08-12" })];
    expect(have()).toEqual([true, true, false, false]);
    // With whom it is, the number tells where the name does not.
    DB.influencers = [person, newInfluencer({ ...person, id: "namesake", rrnMask: "800101-2******" })];
    for (const one of DB.contracts) one.bizNum = "800101-2******";
    expect(have()).toEqual([false, false, false, false]);
  });

  test("says what was agreed for its round, whatever they usually get by now", () => {
    DB.ctTemplates = [newRecord("ctTemplates", { id: "t1", name: CT_CAST_TPL_NAME })];
    const [first, second] = ["1차", "2차"].map((name) =>
      newRecord("campaigns", { crm: "b1", round: name, cast: person.id, at: "2026-08-01" }),
    ) as [Campaign, Campaign];
    DB.campaigns = [first, second];
    const fees = () => [first, second].map((one) => performerFee(one, person));
    expect(fees()).toEqual([140_000, 140_000]);
    DB.contracts = [newCastContract({ ...first, castFee: 200_000 }, person, "t1", "2026-08-12")];
    expect(fees()).toEqual([200_000, 140_000]);
    first.castFee = 180_000;
    expect(fees()).toEqual([180_000, 140_000]);
    // Whoever comes back into the round finds there the fee of somebody else.
    expect(performerFee({ ...first, cast: "i9", castFee: 900_000 }, person)).toBe(200_000);
    // One that was written elsewhere may be for either of them.
    DB.contracts = [contract({ crm: "b1", tpl: "t1", company: "한소리", at: "2026-08-12", amount: 200_000 })];
    expect(fees()).toEqual([180_000, 140_000]);
    DB.campaigns = [second];
    expect(fees()).toEqual([180_000, 200_000]);
  });

  test.each<[string, Partial<Campaign>, string]>([
    ["is on that day", { shootFrom: "2026-08-12" }, ""],
    ["goes on over that day", { shootFrom: "2026-08-11", shootTo: "2026-08-13" }, ""],
    ["was put off", { shootFrom: "2026-08-20", shootTo: "2026-08-20" }, "2026-08-20 ~ 2026-08-20"],
    ["was put off with its plan", { planSent: "2026-08-17" }, "2026-08-19 ~"],
    ["is over earlier", { shootFrom: "2026-08-10", shootTo: "2026-08-11" }, "2026-08-10 ~ 2026-08-11"],
  ])("names a day on which the filming %s", (_, days, moved) => {
    DB.ctTemplates = [newRecord("ctTemplates", { id: "t1", name: CT_CAST_TPL_NAME })];
    DB.influencers = [person];
    DB.contracts = [newCastContract(round, person, "t1", "2026-08-12")];
    DB.campaigns = [{ ...round, cast: person.id, ...days }, newRecord("campaigns", { cast: person.id })];
    expect(DB.contracts.map(ctFilmingMoved)).toEqual([moved]);
  });

  test("is known by the name of its template", () => {
    DB.ctTemplates = [
      newRecord("ctTemplates", { id: "t1", name: CT_CAST_TPL_NAME }),
      newRecord("ctTemplates", { id: "t2", name: "PPL" }),
    ];
    const names = ["t1", "t2", "gone", null].map((tpl) => ctName({ tpl }, "이루"));
    expect(names).toEqual(["이루 출연 계약서", ...Array(3).fill("이루 PPL 광고 계약서")]);
    const places = (tpl: string) => ["address", "usp", "usCompany", "constructor"].map(ctWordOf({ tpl }));
    expect(places("t1")).toEqual(["촬영 장소", "제품 수령 주소", "우리 상호", "constructor"]);
    expect(places("t2")).toEqual(["광고주 주소", "계약 소구 포인트", "우리 상호", "constructor"]);
  });
});

test("a contract says an amount unless its own wording has no place for it", () =>
  expect(
    [null, "출연료 {{ amount }}원", "출연료 20만원"].map((body) => ctSays(contract({ body }), "amount")),
  ).toEqual([true, true, false]));

test("the newest contract is the one made last, whether or not the server has dated it yet", () => {
  const made = (...days: string[]) => days.map((at) => contract({ id: at, at }));
  expect(ctNewest(made("2026-08-12T09:00:00Z", "2026-08-12", "2026-08-11"))?.id).toBe("2026-08-12");
  expect(ctNewest(made("2026-08-12T09:00:00Z", "2026-08-12T08:00:00Z"))?.id).toBe("2026-08-12T09:00:00Z");
});

test.each([
  ["100001", "draft", true],
  ["100002", "draft", true],
  ["100003", "draft", false],
  ["100001", "signed", false],
  ["100002", "void", true],
] as const)("%s deletes a contract of 100002 that is %s: %s", (me, status, may) => {
  S.me = me;
  expect(ctCanDel(contract({ status, by: "100002" }))).toBe(may);
});
