/*
 * Seeds channels, guides, public links, uploads and magazine issues for the example company, and
 * stores the feed of issues as a public file. fillContent drives it all from the orders and the
 * shared Days. It builds the issues once and hands the same list to the uploads, the seeded
 * records and the feed, so ids, prices and dates agree in all three. fillFiles, which it calls
 * first, reads inquiries from the company, so those must be seeded before fillContent runs.
 */
import type { Company } from "../company";
import { type Seed, seed } from "../seed";
import { uspOf } from "./brands";
import { at, type Days, numbered } from "./days";
import { fillFiles, store, storedContent } from "./file-box";
import type { Order } from "./orders";
import { EDITORS } from "./people";
import { pictureOf } from "./pictures";

/**
 * Ids come from the position, chan-1 to chan-5, so an entry put in the middle shifts the ids of
 * those after it. The const assertion keeps the platform names as literal types instead of plain
 * strings.
 */
const CHANNELS = (
  [
    ["벤타 메인", "youtube", "youtube", "벤타"],
    ["벤타 뷰티", "instagram", "beauty", "벤타"],
    ["벤타 틱톡", "tiktok", "tiktok", "벤타"],
    ["벤타 매거진", "web", "magazine", "매거진"],
    ["매거진 스레드", "threads", "threads", "매거진"],
  ] as const
).map(
  ([name, plat, path, group], index): Seed<"channels"> => ({
    id: `chan-${index + 1}`,
    name,
    plat,
    url: `https://vantu.example/${path}`,
    group,
    kind: "own",
  }),
);

/**
 * The entries differ on purpose in their optional fields: one has the guide flag, two name a
 * feature and two have a lock, one for each of two roles.
 */
const GUIDES: Seed<"guides">[] = [
  {
    id: "guide-1",
    title: "처음 오신 분께",
    desc: "계정, 휴가, 장비 신청까지 한 장으로",
    group: "회사",
    guide: true,
    url: "https://docs.kovarin.example/welcome",
  },
  {
    id: "guide-2",
    title: "광고주 응대 순서",
    desc: "첫 연락부터 계약까지",
    group: "영업",
    feature: "crm",
    url: "https://docs.kovarin.example/sales",
  },
  {
    id: "guide-3",
    title: "촬영 전 점검표",
    desc: "배터리, 소품, 동의서",
    group: "제작",
    feature: "sched",
    url: "https://docs.kovarin.example/shoot",
  },
  {
    id: "guide-4",
    title: "단가 협의 기준",
    desc: "할인 폭과 예외",
    group: "영업",
    lock: "lead",
    url: "https://docs.kovarin.example/prices",
  },
  {
    id: "guide-5",
    title: "평가와 보상",
    desc: "반기 평가 방법",
    group: "회사",
    lock: "pm",
    url: "https://docs.kovarin.example/review",
  },
];

/** Addresses that staff send out. The last one was taken down, which a check of the list finds. */
const LINKS = (
  [
    ["문의 폼", "/form/", "채널광고 문의", "광고주가 직접 고름"],
    ["문의 폼", "/form/ppl/", "PPL 문의", "PPL 골라진 상태로 열림"],
    ["문의 폼", "/form/norive/", "NORIVE 씨딩 의뢰", "씨딩 골라진 상태로 열림"],
    ["문의 폼", "/form-cast/", "출연자 프로필", "출연자가 직접 적는 곳"],
    ["광고주 자료", "/deck/kovarin/", "코바리 소개서", "처음 만나는 광고주에게"],
    ["광고주 자료", "/deck/vantu/", "벤타 소개서", "채널과 포맷"],
    ["광고주 자료", "/pricing", "광고 상품 안내", "대표 단가 포함 · 문의해 온 광고주용"],
    ["광고주 자료", "/pricing_channel", "제휴 채널 단가표", "채널별 단가 · 협의 중에만"],
    ["인플루언서", "/influencer_guide/", "인플루언서용 가이드", "신청 · 진행 · 정산까지 한 곳에"],
    ["주소가 따로 나가는 것", "/board/", "광고주 캠페인 대시보드", "캠페인 화면에서 광고주마다 만듭니다"],
    ["지난 자료", "/event/spring", "봄 행사 안내", "행사가 끝나 내린 페이지"],
  ] as const
).map(
  ([group, path, title, desc], index): Seed<"publicLinks"> => ({
    id: `link-${index + 1}`,
    group,
    path,
    title,
    desc,
    ord: (index + 1) * 10,
    noLink: path === "/board/",
  }),
);

/**
 * The position decides the rest of an issue: its number, its date and its three orders. The first
 * entry is the newest, dated 3 days back, the next ones 17 and 31 days back.
 */
const ISSUES = [
  ["요즘 가방 속", "출근길에 꼭 챙기는 것"],
  ["오래 남는 향기", "하루가 끝나도 그대로"],
  ["퇴근길 운동화", "편하고 단정하게"],
] as const;

/** Issues with their pictures inside: no other place serves them under every address of the server. */
const issuesOf = (orders: readonly Order[], { time }: Days): Seed<"magazineIssues">[] =>
  ISSUES.map(([sub1, sub2], index) => {
    // Issue 0 takes orders 0 to 2, issue 1 takes 3 to 5 and issue 2 takes 6 to 8. The deck below
    // points at items 0, 1 and 2, so an issue needs three orders to fill its pages.
    const shown = orders.slice(index * 3, index * 3 + 3);
    // Same order as shown, so that images[at] below is the picture of the item at that position. A
    // client without a hue gets the picture for hue 0.
    const images = shown.map(
      ({ client }) => `data:image/png;base64,${pictureOf(client.hue ?? 0).toString("base64")}`,
    );
    // Inside the items callback, at is the position in the issue and hides the imported function
    // of that name. It sets the price: 29,000, 33,000 and 37,000 won.
    return {
      id: numbered("issue", index),
      state: "published",
      publishedAt: time(-index * 14 - 3, "11:00"),
      title: sub1,
      sub1,
      sub2,
      series: "celeb",
      category: "브랜드 행사",
      ratio: "4:5",
      orient: "vertical",
      targets: ["web"],
      slideSize: { w: 1080, h: 1350 },
      slides: images,
      outro: { line1: "벤타 매거진을 팔로우하면", line2: "최신 트렌드 뉴스레터를 받아보실 수 있습니다" },
      items: shown.map(({ client, product }, at) => ({
        img: images[at] ?? null,
        logo: null,
        brand: client.brand,
        name: product,
        price: `${(29 + at * 4).toLocaleString("ko")},000원`,
        desc: uspOf(product),
      })),
      deck: [
        { k: "cover" },
        { k: "item", cols: 1, itemIdx: [0], cap: "제일 자주 손이 가는 아이템이야" },
        { k: "item", cols: 2, itemIdx: [1, 2] },
        { k: "outro" },
      ],
    };
  });

/** Videos that wait for their day or are out, and the magazine's posts. */
function uploadsOf(orders: readonly Order[], issues: readonly Seed<"magazineIssues">[], { day }: Days) {
  // Takes at most eight orders, positions 6 to 13. An upload is entered three days before its date
  // but yesterday at the latest: a date 10 days ahead gives -1, one 5 days back gives -8. So no
  // entry is made in the future.
  const videos = orders.slice(6, 14).map(
    (order, index): Seed<"uploads"> => ({
      id: numbered("upload", index),
      title: `${order.client.brand} ${order.product}`,
      chan: order.format.place,
      proj: order.project,
      body: `함께한 하루, ${order.client.brand} #광고 #벤타`,
      when: day(order.upload),
      state: order.status === "live" ? "published" : "review",
      at: day(Math.min(-1, order.upload - 3)),
    }),
  );
  // Two posts for each issue, with the issue id and target in their own id, which keeps them apart
  // from the numbered videos. Only the web post refers back to its issue. The Instagram post of
  // the newest issue stays in review, as index 0 is falsy, while older ones are published.
  const posts = issues.flatMap(({ id, title = "", items = [] }, index) =>
    (["web", "instagram"] as const).map(
      (target): Seed<"uploads"> => ({
        id: `upload-${id}-${target}`,
        title,
        kind: "magazine",
        target,
        state: target === "web" ? "live" : index ? "published" : "review",
        at: day(-index * 14 - 3),
        meta: {
          cat: "브랜드 행사",
          ratio: "4:5",
          pages: 4,
          ...(target === "web" ? { issueId: id } : {}),
          layout: ["커버", "1단", "2단", "아웃트로"],
          items: items.map(({ brand, name, price }) => `${brand} ${name} ${price}`),
        },
      }),
    ),
  );
  return [...videos, ...posts];
}

/** The list of issues as the magazine's site reads it. */
function publishFeed(company: Company, issues: readonly Seed<"magazineIssues">[], updatedAt: string): void {
  // Takes the fields state, by and targets out by naming them; whatever else an issue has goes
  // into the public feed, including a field added later.
  const shown = issues.map(({ state: _, by: __, targets: ___, ...issue }) => issue);
  const text = JSON.stringify({ version: 1, updatedAt, issues: shown });
  const type = "application/json; charset=utf-8";
  // The feed has to be marked public here, since store passes on no visibility of its own.
  store(company, "magazine/feed.json", storedContent(type, new TextEncoder().encode(text)), {
    visibility: "public",
  });
}

/** The file box, the channels, the guides, and what is published. */
export function fillContent(company: Company, orders: readonly Order[], days: Days): void {
  fillFiles(company, orders, days);
  // The crm field ties each of these channels to the client of one of the first three orders. The
  // chan-client prefix keeps their ids clear of the company's own channels.
  const clients = orders.slice(0, 3).map(
    ({ client }, index): Seed<"channels"> => ({
      id: `chan-client-${index + 1}`,
      name: `${client.brand} 공식`,
      plat: "instagram",
      group: "광고주",
      url: `https://client-${index + 1}.example`,
      kind: "client",
      crm: client.id,
    }),
  );
  const issues = issuesOf(orders, days);
  seed(company, "channels", [...CHANNELS, ...clients], { by: "100003" });
  seed(company, "guides", GUIDES);
  seed(company, "publicLinks", LINKS, { by: "100002" });
  seed(company, "uploads", uploadsOf(orders, issues, days), {
    by: at(EDITORS, 0),
    // Passes each upload's own date along, so that it comes from the example's calendar.
    at: (upload) => upload.at,
  });
  seed(company, "magazineIssues", issues, { by: at(EDITORS, 0), at: (issue) => issue.publishedAt });
  publishFeed(company, issues, company.nowIso());
}
