import { beforeEach, describe, expect, test } from "vitest";
import {
  type Brand,
  type Campaign,
  type Contract,
  CT_CAST_TPL_NAME,
  CT_SEED,
  type Inquiry,
} from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { newStaff } from "../../core/people";
import { DB, emptyRecords, S } from "../../core/store";
import { newBrand } from "../brands/brands";
import { newInfluencer } from "../influencers/influencer";
import { newBlock, newProposal, ppBlock } from "../proposals/proposal";
import { newContract } from "./advertiser";
import { ctCanDel, ctName, ctNewest } from "./contract";
import { ctPut } from "./fields";
import { ctFilmingMoved } from "./filming";
import { ctFill, ctKeys, ctSays, ctVals } from "./holes";
import { castContractOf, ctWordOf, newCastContract, performerFee } from "./performer";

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
    0: ["", "없음", "협의", "0", "2027년 12월 31일까지", "2027.12.31까지", "1.5년"],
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
  const records = (brand: Partial<Brand> = {}, inquiry: Partial<Inquiry> = {}) => ({
    ...emptyRecords(),
    crm: [newBrand({ id: "b1", brand: "루담", ...brand })],
    inquiries: [newRecord("inquiries", { crmId: "b1", at: "", ...inquiry })],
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
    const [own] = DB.contracts.map((one) => [one, { ...one, body: "촬영일 : 협의" }]);
    expect(own?.map(ctFilmingMoved)).toEqual([moved, ""]);
    // They are paid by another number by now.
    DB.influencers = [{ ...person, rrnMask: "910202-2******" }];
    expect(own?.map(ctFilmingMoved)).toEqual([moved, ""]);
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
