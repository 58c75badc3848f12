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

export type Brand = Seed<"crm"> & { brand: string; product: string; email: string; contact: string };

/** No subscriber has a number of this range. */
export const phoneOf = (index: number): string =>
  `010-0${String(100 + (index % 900))}-${String(1001 + index * 37).slice(-4)}`;
export const personName = (index: number): string =>
  at(SURNAMES, index * 3) + at(GIVEN, index * 5 + Math.floor(index / 12));

/** Two hundred advertisers, in every stage. */
export function brandsOf({ day }: Days): Brand[] {
  const roll = dice(7);
  return Array.from({ length: 200 }, (_, index) => {
    const round = Math.floor(index / NAMES.length);
    const [[start, latinStart], [end, latinEnd]] = [at(NAMES, index), at(ENDINGS, index + round)];
    const [name, latin] = [start + end, latinStart + latinEnd];
    const [industry, addition, target, products] = at(TRADES, index * 7 + Math.floor(index / 10) * 3);
    const stage = at(STAGES, index + Math.floor(index / 10));
    const isClient = stage === "live";
    const entered = day(-roll(300) - 2);
    const domain = `${latin}.example`;
    const company = isClient
      ? {
          bizName: `주식회사 ${name}`,
          bizAddr: `서울특별시 예시구 ${name}로 ${10 + index}`,
          bizNum: `000-${String(10 + (index % 89))}-${String(10_000 + index * 7)}`,
          bizCeo: personName(index + 40),
          bizFrom: "hand",
          bizOk: true,
          bizOkAt: entered,
          bizOkBy: at(SELLERS, index),
        }
      : {};
    return {
      id: numbered("crm", index),
      brand: index % 3 === 1 ? name : `${name} ${addition}`,
      kind: isClient ? "client" : "lead",
      stage,
      product: at(products, round),
      stageAuto: index % 4 === 0,
      contact: personName(index),
      email: `hello@${domain}`,
      phone: phoneOf(index),
      instagram: `${latin}.official`,
      site: `https://${domain}`,
      memo: at(MEMOS, roll(MEMOS.length)),
      tier: at(["key", "watch", "core", "watch", "key"] as const, roll(5)),
      budget: roll(9) * 2_500_000,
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
  seed(company, "crm", brands, { at: (brand) => brand.at });
}

/** Companies that have written for the first time and are not among the advertisers yet. */
export const NEWCOMERS = (
  [
    ["오롯담 키친", "orotdam", "서도아", "현미 크래커"],
    ["달보늬 펫", "dalboni", "문가윤", "동결건조 간식"],
    ["몽글원 리빙", "monglewon", "배수현", "사계절 이불"],
    ["사부결 기어", "sabugyeol", "노지호", "접이식 키보드"],
  ] as const
).map(([brand, latin, contact, product], index) => ({
  id: "",
  brand,
  contact,
  product,
  email: `hello@${latin}.example`,
  phone: phoneOf(400 + index),
  site: `https://${latin}.example`,
}));

/** What advertisers have sent through the public forms, handled and not. */
export function fillInquiries(company: Company, brands: readonly Brand[], { day, time }: Days): void {
  const inquiries = Array.from({ length: 16 }, (_, index): Seed<"inquiries"> => {
    const brand = NEWCOMERS[index] ?? at(brands, index * 12 + 3);
    const status = index < 6 ? "new" : index === 9 ? "drop" : "done";
    const isSeeding = index % 5 === 2;
    return {
      id: numbered("inq", index),
      status,
      brand: brand.brand,
      contact: brand.contact,
      email: brand.email,
      phone: brand.phone ?? "",
      signEmail: brand.email,
      taxEmail: brand.email,
      product: brand.product,
      usp: uspOf(brand.product),
      at: time(-index * 2, `1${index % 8}:${10 + index}`),
      source: "form",
      via: index % 4 === 1 ? "sales-plan" : null,
      channels: isSeeding ? [] : ["벤타 뷰티"],
      dealType: isSeeding ? "씨딩" : "단건",
      price: 32_000 + index * 1500,
      wantDate: index % 3 ? day(24 + index) : "",
      dateTbd: index % 3 ? "" : "협의",
      mode: isSeeding ? "seeding" : "ppl",
      reuse: index % 2 ? "예" : "아니오",
      note: index % 3 ? "" : "출시 행사 전에 올라가면 좋겠습니다.",
      needsReview: index === 0,
      crmId: status === "done" ? brand.id : null,
      needShip: isSeeding,
      link: `${brand.site}/products/1`,
      ...(index % 2 === 0
        ? {
            files: [
              {
                name: "사업자등록증.html",
                path: `inquiries/${numbered("inq", index)}/license`,
                kind: "사업자등록증",
              },
            ],
            bizState: "ok",
            bizInfo: {
              name: `주식회사 ${brand.brand.split(" ")[0]}`,
              representative: brand.contact,
              bizNum: `000-81-${20_000 + index}`,
              address: "서울특별시 예시구 문의로 1",
            },
          }
        : { bizState: "nofile" }),
      marketing: {
        target: "사기 전에 후기부터 찾아보는 20~30대",
        insight: "설명보다 쓰는 순간을 보여줄 때 저장이 늘어납니다",
        hook: "하루에 제일 먼저 찾는 것",
        caution: "효능 단정 표현 주의",
        recommend: [{ name: "포켓룩 메인 콘텐츠", why: "일상 장면에 자연스럽게 들어갑니다" }],
      },
    };
  });
  seed(company, "inquiries", inquiries, { at: (inquiry) => inquiry.at });
}
