/*
 * Fills the inbox with sixteen form inquiries and two written out by hand, then adds to those from
 * the forms what readingsOf finds in them. Nearly all that varies between the sixteen follows from
 * their position, so they are the same each time apart from their dates. NEWCOMERS is shared with
 * the mails, so the same companies turn up in both places.
 */
import type { Company } from "../company";
import { readingsOf } from "../public/inquiry-readings";
import { type Seed, seed } from "../seed";
import { type Brand, phoneOf, uspOf } from "./brands";
import { at, type Days, numbered } from "./days";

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

const CHANNELS = ["벤타 뷰티", "벤타 오피셜", "V·MAGAZINE"];

/** What advertisers have sent through the forms, the newest first. */
const formsOf = (brands: readonly Brand[], { day, time }: Days): Seed<"inquiries">[] =>
  Array.from({ length: 16 }, (_, index) => {
    // The first four are the newcomers. From position 4 on brands are picked twelve apart, 51, 63,
    // 75 and so on, going round when the list is shorter.
    const brand = NEWCOMERS[index] ?? at(brands, index * 12 + 3);
    // Positions 0 to 5 are new, 9 is dropped and the others are done. Newcomers are thus always
    // new and never reach crmId, which needs a brand that is already an advertiser.
    const status = index < 6 ? "new" : index === 9 ? "drop" : "done";
    // True for positions 2, 7 and 12. These have no channels but a budget, an end date and a
    // number of creators.
    const isSeeding = index % 5 === 2;
    const id = numbered("inq", index);
    return {
      id,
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
      channels: isSeeding ? [] : [at(CHANNELS, index)],
      dealType: isSeeding ? "씨딩" : "단건",
      price: 32_000 + index * 1500,
      wantDate: index % 3 ? day(24 + index) : "",
      dateTbd: index % 3 ? "" : "협의",
      mode: isSeeding ? "seeding" : "ppl",
      reuse: index % 2 ? "예" : "아니오",
      reuseScope: index % 2 ? ["자사몰", "인스타그램 광고"] : [],
      caution: index % 4 ? "" : "타사 로고가 보이지 않게 해 주세요",
      note: index % 3 ? "" : "출시 행사 전에 올라가면 좋겠습니다.",
      needsReview: index === 0,
      crmId: status === "done" ? brand.id : null,
      needShip: isSeeding,
      ...(isSeeding ? { maxCreators: 10, seedBudget: 3_000_000, endDate: day(30 + index) } : {}),
      link: `${brand.site}/products/1`,
      files:
        index % 2
          ? []
          : [{ name: "사업자등록증.html", path: `inquiries/${id}/license`, kind: "사업자등록증" }],
    };
  });

/**
 * Neither came through the usual form: one is from the sales plan page and one from a bridge. Only
 * the first has the source "form", so only it gets readings.
 */
const othersOf = ({ time }: Days): Seed<"inquiries">[] => [
  {
    id: "inq-plan",
    status: "new",
    at: time(-1, "21:40"),
    source: "form",
    via: "sales-plan",
    brand: "결마루",
    contact: "유채린",
    email: "hello@gyeolmaru.example",
    phone: phoneOf(410),
    note: "고른 구성: 뷰티·스킨케어 · 판매 전환 · 커머스 연동\n회사명: 주식회사 결마루\n가을 신제품 전에 시작하고 싶습니다.\n(벤타 판매 플랜 페이지에서 접수)",
  },
  {
    id: "inq-creator",
    status: "new",
    at: time(0, "08:30"),
    source: "bridge",
    brand: "하늘보리",
    email: "hello@haneulbori.example",
    phone: phoneOf(411),
    channels: ["@haneulbori.example"],
    note: "분야: 뷰티\n\n퇴근 후 화장품을 써 보는 영상을 만들고 있어요. 벤타와 함께 해 보고 싶습니다.",
  },
];

/** The inbox: what has come in by the public forms, handled and not, with what the server found out about it. */
export function fillInquiries(company: Company, brands: readonly Brand[], days: Days): void {
  seed(company, "inquiries", [...formsOf(brands, days), ...othersOf(days)], { at: (inquiry) => inquiry.at });
  const inquiries = company.collections.of("inquiries");
  // Runs after seeding because it works on the stored records. The readings are spread last and
  // win over fields of the same name.
  for (const { record } of inquiries.all())
    if (record.source === "form") inquiries.put(String(record.id), { ...record, ...readingsOf(record) });
  // One licence was photographed in the dark.
  const dim = inquiries.get("inq-005")?.record;
  // Must follow the loop, which would otherwise write its readings over these values. The id
  // belongs to position 4, which has a licence file because its index is even.
  if (dim) inquiries.put("inq-005", { ...dim, bizInfo: null, bizInfoFrom: null, bizState: "empty" });
}
