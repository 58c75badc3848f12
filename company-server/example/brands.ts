/*
 * Makes up the advertisers of the example company and puts them into the store. Names, trades and
 * stages are computed from the index, while budgets, owners, memos and the like are drawn from a
 * roll. Other parts of the example look up a product's praise and its sister products in the same
 * table of trades, so a product has to be spelled alike everywhere.
 */
import type { Company } from "../company";
import { type Seed, seed } from "../seed";
import { at, type Days, dice, numbered } from "./days";
import { SELLERS } from "./people";

/** A name is one of these with one of the endings: two hundred different ones. */
const NAMES = [
  ["루", "ru"],
  ["세온", "seon"],
  ["모라", "mora"],
  ["하늬", "hanui"],
  ["노을", "noeul"],
  ["별무리", "byeolmuri"],
  ["소슬", "soseul"],
  ["온유", "onyu"],
  ["아라", "ara"],
  ["윤슬", "yunseul"],
  ["꽃자리", "kkotjari"],
  ["이든", "ideun"],
  ["해솔", "haesol"],
  ["포근", "pogeun"],
  ["라온", "raon"],
  ["시온", "sion"],
  ["다름", "dareum"],
  ["미리내", "mirinae"],
  ["초롱", "chorong"],
  ["가온", "gaon"],
] as const;
/**
 * The ending moves on by one with each round through the names: index 0 gives 루담 and index 20
 * gives 루결. Without that shift index 20 would be 루담 again, as 20 is a multiple of the ten endings.
 */
const ENDINGS = [
  ["담", "dam"],
  ["결", "gyeol"],
  ["빛", "bit"],
  ["채", "chae"],
  ["들", "deul"],
  ["안", "an"],
  ["랑", "rang"],
  ["재", "jae"],
  ["원", "won"],
  ["린", "rin"],
] as const;

/** Industry, what such companies add to their name, whom they sell to, what, and why it is good. */
const TRADES = [
  ["뷰티", "스킨랩", "여성", ["수분 장벽 크림", "진정 앰플"], "하루 종일 촉촉 · 무향"],
  ["푸드", "키친", "20대", ["저당 그래놀라", "현미 크래커"], "당은 낮게 · 바삭함은 그대로"],
  ["패션", "웨어", "여성", ["데일리 크로스백", "나일론 백팩"], "가벼운 무게 · 생활 방수"],
  ["리빙", "리빙", "30대", ["숙면 베개", "사계절 이불"], "통째로 물세탁 · 먼지 적은 원단"],
  ["헬스", "웰니스", "30대", ["마그네슘 스틱", "유산균 스틱"], "물 없이 한 포 · 상큼한 맛"],
  ["뷰티", "코스메틱", "20대", ["글로우 쿠션", "물빛 틴트"], "얇은 발림 · 오래가는 광"],
  ["테크", "기어", "남성", ["무선 충전 거치대", "접이식 키보드"], "깔끔한 책상 · 어느 기종이나"],
  ["반려", "펫", "전연령", ["관절 영양 간식", "동결건조 간식"], "작은 알갱이 · 기호성 확인"],
  ["스포츠", "스포츠", "20대", ["컴프레션 레깅스", "러닝 벨트"], "땀이 차지 않는 원단 · 말림 없음"],
  ["푸드", "커피", "30대", ["콜드브루 원액", "드립백 세트"], "부드러운 산미 · 우유와도 어울림"],
] as const;

/** What the same company may sell, this product first. */
export const productsLike = (product: string): string[] => {
  // A product that no trade lists comes back alone.
  const products = TRADES.find(([, , , own]) => own.some((one) => one === product))?.[3] ?? [];
  return [product, ...products.filter((one) => one !== product)];
};

/** What a product is praised for. */
export const uspOf = (product = ""): string =>
  TRADES.find(([, , , products]) => products.some((one) => one === product))?.[4] ?? "";

const SURNAMES = ["김", "이", "박", "최", "정", "강", "조", "윤", "장", "임"];
const GIVEN = [
  "서아",
  "도윤",
  "하율",
  "지안",
  "시우",
  "채원",
  "이준",
  "다인",
  "유진",
  "현서",
  "민재",
  "소민",
];
/**
 * Repeated entries are weights. Two of the ten are "live", which makes 40 clients among the 200
 * brands.
 */
const STAGES = [
  "new",
  "contacted",
  "contacted",
  "nego",
  "live",
  "new",
  "contacted",
  "lost",
  "new",
  "live",
] as const;
const SOURCES = ["coldmail", "form-ppl", "naver-local", "gmail", "manual", "sales-plan", "form-seeding"];
const MEMOS = [
  "",
  "신제품 출시 시즌에 맞춰 제안",
  "단가보다 일정이 먼저라고 함",
  "",
  "담당자 바뀜 — 소개부터 다시",
  "작년에 1편 진행, 반응 좋았음",
];

/**
 * These four are required here, so that code using a brand need not check for them. `email` may
 * still be empty text.
 */
export type Brand = Seed<"crm"> & { brand: string; product: string; email: string; contact: string };

/** No subscriber has a number of this range. */
export const phoneOf = (index: number): string =>
  `010-0${String(100 + (index % 900))}-${String(1001 + index * 37).slice(-4)}`;
/**
 * The steps 3 and 5 share no factor with the 10 surnames and 12 given names, so all of them get
 * used. The extra shift keeps pairs from repeating after 60: index 0 is 김서아, index 60 is 김채원.
 */
const personName = (index: number): string =>
  at(SURNAMES, index * 3) + at(GIVEN, index * 5 + Math.floor(index / 12));

/** One company that says all of it: what has to be cut shows there. */
const LONGEST = "mirinaedeul";

/** Two hundred advertisers, in every stage. */
export function brandsOf({ day }: Days): Brand[] {
  // One roll serves all brands in turn. A draw that is added, removed or moved changes what the
  // later fields and brands get.
  const roll = dice(7);
  return Array.from({ length: 200 }, (_, index) => {
    const round = Math.floor(index / NAMES.length);
    const [[start, latinStart], [end, latinEnd]] = [at(NAMES, index), at(ENDINGS, index + round)];
    const [name, latin] = [start + end, latinStart + latinEnd];
    // Steps of 7 through ten trades give ten neighbours ten different ones. The shift per ten
    // changes the order: index 0 gets the first trade, index 10 the fourth (70 + 3 = 73).
    const [industry, addition, target, products] = at(TRADES, index * 7 + Math.floor(index / 10) * 3);
    const stage = at(STAGES, index + Math.floor(index / 10));
    const isClient = stage === "live";
    // At least two days back, so that no brand is entered on the opening day.
    const entered = day(-roll(300) - 2);
    const domain = `${latin}.example`;
    // Only a client has the details that a contract needs. Index 4, for one, is live, gets the
    // number 000-14-10028 and counts as checked by hand, as 4 % 4 is 0.
    const company = isClient
      ? {
          bizName: `주식회사 ${name}`,
          bizAddr: `서울특별시 예시구 ${name}로 ${10 + index}`,
          bizNum: `000-${String(10 + (index % 89))}-${String(10_000 + index * 7)}`,
          bizCeo: personName(index + 40),
          // Every fourth was read by a machine, and nobody has compared it with the licence yet.
          ...(index % 4 === 3
            ? { bizFrom: "ocr" }
            : { bizFrom: "hand", bizOk: true, bizOkAt: entered, bizOkBy: at(SELLERS, index) }),
        }
      : {};
    // The longest name is tested first because its index, 157, leaves 1 when divided by 3 and
    // would otherwise get the bare name. The product changes with the round: the trade's first for
    // indexes 0 to 19, its second for 20 to 39. An empty address takes both conditions, as at
    // index 119. Budgets run from 0 to 20 million for leads and from 10 to 30 million for clients.
    return {
      id: numbered("crm", index),
      brand:
        latin === LONGEST
          ? `${name} ${addition} 라이프스타일 컴퍼니`
          : index % 3 === 1
            ? name
            : `${name} ${addition}`,
      kind: isClient ? "client" : "lead",
      stage,
      product: at(products, round),
      stageAuto: index % 4 === 0,
      contact: personName(index),
      // Some were found without one.
      email: stage === "new" && index % 9 === 2 ? "" : `hello@${domain}`,
      phone: phoneOf(index),
      instagram: `@${latin}.official`,
      site: `https://${domain}`,
      memo: at(MEMOS, roll(MEMOS.length)),
      tier: at(["key", "watch", "core", "watch", "key"] as const, roll(5)),
      budget: (roll(9) + (isClient ? 4 : 0)) * 2_500_000,
      owner: at(SELLERS, roll(SELLERS.length)),
      by: at(SELLERS, index),
      hue: roll(360),
      at: entered,
      source: at(SOURCES, roll(SOURCES.length)),
      collectedAt: entered,
      tags: {
        industry: [industry],
        target: [target],
        channel: [at(["인스타", "유튜브", "자사몰"], index)],
        scale: ["소상공인"],
      },
      ...company,
    };
  });
}

export function fillBrands(company: Company, brands: readonly Brand[]): void {
  // Passes on the day the brand was entered, the same that `collectedAt` holds.
  seed(company, "crm", brands, { at: (brand) => brand.at });
}
