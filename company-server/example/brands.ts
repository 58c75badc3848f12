import type { Company } from "../company";
import { type Seed, seed } from "../seed";
import { at, type Days, dice, numbered } from "./days";
import { SELLERS } from "./people";

const STEMS = [
  ["루담", "rudam"],
  ["세온결", "seongyeol"],
  ["모라빛", "morabit"],
  ["하늬솔", "hanisol"],
  ["노을담", "noeuldam"],
  ["별무리랩", "byeolmuri"],
  ["소슬채", "soseulchae"],
  ["온유담", "onyudam"],
  ["아라솔", "arasol"],
  ["윤슬담", "yunseuldam"],
  ["꽃자리안", "kkotjari"],
  ["이든솔", "ideunsol"],
  ["해솔담", "haesoldam"],
  ["포근결", "pogeungyeol"],
  ["라온채", "raonchae"],
  ["시온들", "siondeul"],
  ["다름결", "dareumgyeol"],
  ["미리내안", "mirinae"],
  ["초롱담", "chorongdam"],
  ["가온빛채", "gaonbit"],
] as const;

const TRADES = [
  ["뷰티", "스킨랩", "수분 장벽 크림", "여성"],
  ["푸드", "키친", "저당 그래놀라", "20대"],
  ["패션", "웨어", "데일리 크로스백", "여성"],
  ["리빙", "리빙", "숙면 베개", "30대"],
  ["헬스", "웰니스", "마그네슘 스틱", "30대"],
  ["뷰티", "코스메틱", "글로우 쿠션", "20대"],
  ["테크", "기어", "무선 충전 거치대", "남성"],
  ["반려", "펫", "관절 영양 간식", "전연령"],
  ["스포츠", "스포츠", "컴프레션 레깅스", "20대"],
  ["푸드", "커피", "콜드브루 원액", "30대"],
] as const;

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
    const [stem, latin] = at(STEMS, index);
    const [industry, kind, product, target] = at(TRADES, Math.floor(index / STEMS.length));
    const stage = at(STAGES, index + Math.floor(index / 10));
    const isClient = stage === "live";
    const entered = day(-roll(300) - 2);
    const domain = `${latin}${Math.floor(index / STEMS.length) + 1}.example`;
    const company = isClient
      ? {
          bizName: `주식회사 ${stem}`,
          bizAddr: `서울특별시 예시구 ${stem}로 ${10 + index}`,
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
      brand: `${stem} ${kind}`,
      kind: isClient ? "client" : "lead",
      stage,
      product,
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
  seed(company, "crm", brands, { at: ({ at: entered }) => `${entered}T03:00:00.000Z` });
}

/** What advertisers have sent through the public forms, handled and not. */
export function fillInquiries(company: Company, brands: readonly Brand[], { day, time }: Days): void {
  const usp = "끈적임 없이 하루 종일 촉촉 / 민감 피부 테스트 완료\n키워드: 속건조, 환절기, 무향";
  const inquiries = Array.from({ length: 16 }, (_, index): Seed<"inquiries"> => {
    const brand = at(brands, index * 11 + 3);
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
      usp,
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
          }
        : {}),
      ...(index % 2 === 0
        ? {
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
        target: "환절기 속건조가 고민인 20~30대",
        insight: "제형보다 사용 순간을 보여줄 때 저장이 늘어납니다",
        hook: "가방에서 제일 먼저 꺼내는 것",
        caution: "효능 단정 표현 주의",
        recommend: [{ name: "포켓룩 메인 콘텐츠", why: "일상 소지품 흐름에 자연스럽게 들어갑니다" }],
      },
    };
  });
  seed(company, "inquiries", inquiries, { at: ({ at: received }) => received ?? company.nowIso() });
}
