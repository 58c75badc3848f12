import { html } from "hono/html";
import { PP_PRESETS, PROGRAM_KEYS, priceIn, type Rate } from "../../contracts";
import { REPLY_WITHIN } from "../../contracts/settings";
import type { Fields } from "./forms";
import type { Part } from "./pages";

interface SitePage {
  title: string;
  /** `rates` is the company's price list. */
  body(fields: Fields, rates: readonly Rate[]): Part;
  hasForm?: true;
}

const plain = (title: string, lead: string, lines: readonly string[] = []): SitePage => ({
  title,
  body: () => html`<h1>${title}</h1><p class="lead">${lead}</p>${lines.map((line) => html`<p>${line}</p>`)}`,
});

const prices = (title: string, lead: string): SitePage => ({
  title,
  body: (_, rates) =>
    html`<h1>${title}</h1><p class="lead">${lead}</p>
      ${PROGRAM_KEYS.map((key) => {
        const { n, d } = PP_PRESETS[key];
        const price = priceIn(rates, key);
        return html`<article><b>${n}</b> <span class="level">${price ? `${price.toLocaleString("ko")}원` : "협의"}</span><p>${d}</p></article>`;
      })}`,
});

/**
 * A form whose entries arrive in the inbox. The name of a file's field says what the file is. Files come last: of a form
 * that is too large, what stands in front of them is still there.
 */
const form = (title: string, lead: string, draw: (fields: Fields) => unknown): SitePage => ({
  title,
  hasForm: true,
  body: (fields) =>
    html`<h1>${title}</h1><p class="lead">${lead}</p>
      <form method="post" enctype="multipart/form-data">
        ${draw(fields)}
        <div class="foot"><button class="btn main">보내기</button></div>
      </form>`,
});

const who = ({ field }: Fields) => [
  field("브랜드명", "brand"),
  field("담당자 이름", "contact"),
  field("연락처", "phone", { type: "tel", placeholder: "010-0000-0000" }),
  field("이메일", "email", { type: "email" }),
];
const papers = ({ field }: Fields) => [
  field("사업자등록증", "사업자등록증", { type: "file", required: false }),
  field("제품 사진", "제품 사진", { type: "file", required: false }),
];
const optional = { required: false } as const;

const advertising = form(
  "광고 문의",
  `브랜드와 제품을 알려 주시면 ${REPLY_WITHIN} 안에 연락드립니다.`,
  (fields) => [
    fields.hidden("mode", "ppl"),
    who(fields),
    fields.field("채널", "channels", { ...optional, placeholder: "벤타 뷰티" }),
    fields.field("제품", "product", optional),
    fields.field("소구 포인트 · 키워드", "usp", { ...optional, type: "area" }),
    fields.field("희망 업로드 날짜", "wantDate", { ...optional, type: "date" }),
    fields.field("참고사항", "note", { ...optional, type: "area" }),
    papers(fields),
  ],
);

/**
 * The company's public site as far as the example needs it: the addresses that staff send to advertisers, by path
 * without the last slash.
 */
export const PAGES: Readonly<Record<string, SitePage>> = {
  "": plain("코바리", "브랜드의 이야기를 콘텐츠로 만드는 회사입니다.", ["예시 회사의 홈페이지입니다."]),
  "/deck/kovarin": plain("코바리 소개서", "콘텐츠 기획부터 촬영, 편집, 게시까지 한 팀이 맡습니다.", [
    "벤타 오피셜 · 벤타 뷰티 · V·MAGAZINE 채널을 직접 운영합니다.",
    "예시 회사의 소개서입니다.",
  ]),
  "/deck/vantu": plain("벤타 소개서", "길거리 인터뷰와 포켓룩으로 제품을 만나는 채널입니다.", [
    "예시 회사의 소개서입니다.",
  ]),
  "/pricing": prices("광고 상품 안내", "부가가치세를 뺀 금액입니다."),
  "/pricing_channel": prices("제휴 채널 단가표", "협의 중인 광고주께만 드리는 표입니다."),
  "/form": advertising,
  "/form/ppl": advertising,
  "/form/norive": form("씨딩 의뢰", "제품을 보내 주시면 어울리는 분들의 후기를 받아 드립니다.", (fields) => [
    fields.hidden("mode", "seeding"),
    fields.hidden("needShip", "on"),
    who(fields),
    fields.field("제품", "product"),
    fields.field("인원", "maxCreators", { ...optional, inputmode: "numeric" }),
    fields.field("예산 (원)", "seedBudget", { ...optional, placeholder: "500만원" }),
    fields.field("마감일", "endDate", { ...optional, type: "date" }),
    papers(fields),
  ]),
  "/form-cast": form(
    "출연자 프로필",
    "함께하고 싶은 분은 채널과 분야를 알려 주세요.",
    ({ field, hidden }) => [
      hidden("source", "bridge"),
      field("활동명", "brand"),
      field("이메일", "email", { type: "email" }),
      field("연락처", "phone", { ...optional, type: "tel" }),
      field("채널 주소", "channels"),
      field("분야와 하고 싶은 말", "note", { ...optional, type: "area" }),
    ],
  ),
  "/form-contract": plain("출연자 정산", "정산 정보는 담당자가 보내 드린 주소에서 적어 주세요.", [
    "주소는 출연자마다 다르고 14일 동안 열려 있습니다.",
  ]),
  "/influencer_guide": plain("인플루언서 가이드", "신청부터 촬영, 정산까지의 순서입니다.", [
    "1. 프로필을 보냅니다. 2. 제품과 일정을 정합니다. 3. 촬영합니다. 4. 정산 정보를 적습니다.",
  ]),
  "/media": plain("매체 목록", "코바리가 운영하고 대행하는 카드뉴스 매체입니다.", [
    "예시 회사의 목록입니다.",
  ]),
  "/openchat": plain("오픈채팅방 만들기", "이름, 커버, 공지와 봇을 순서대로 정합니다."),
};

/** Where the site's forms stand. They are sent to the same address. */
export const FORM_PATHS: readonly string[] = Object.entries(PAGES).flatMap(([path, { hasForm }]) =>
  hasForm ? [path, `${path}/`] : [],
);

/** The page of the company's site at this path. */
export const sitePage = (path: string): SitePage | undefined => {
  let key = path;
  while (key.endsWith("/")) key = key.slice(0, -1);
  return Object.hasOwn(PAGES, key) ? PAGES[key] : undefined;
};
