/*
 * Holds the wording and figures of the introduction as one constant, DECK, built once when the
 * module loads. Small helpers turn short tuples into the keyed objects that its sections hold, and
 * STEPS and subBrand repeat what several sections have in common. The rows of the channel price
 * list are calculated from their position, with names put together from PAGES and ENDINGS. Nothing
 * here depends on the date or on chance, so each load gives the same content, and importers share
 * the one object.
 */
import { MAIL_SENDER } from "../../contracts/settings";
import { at } from "./days";

/**
 * Turns pairs into objects with a title t and a text d, in the order given: the pair "채널", "직접 운영"
 * becomes t "채널" and d "직접 운영". Sections that need a further key, such as the colour c in the
 * funnel, write their objects out instead.
 */
const facts = (...entries: [t: string, d: string][]) => entries.map(([t, d]) => ({ t, d }));
/**
 * Does for measured values what facts does for texts, but under the keys l for the label and v for
 * the value. The values are finished strings with their unit, such as "84만", so nothing can be
 * calculated from them.
 */
const figures = (...entries: [l: string, v: string][]) => entries.map(([l, v]) => ({ l, v }));

/**
 * Seven steps, of which only the texts of the first and the last depend on the caller. The channel
 * advertising, outfit and influencer sections all use it, so a change to one of the five middle
 * steps shows in all three. Each step stays a pair of name and text, unlike the funnel's steps,
 * which are objects. Each call builds new arrays, so the sections share none.
 */
const STEPS = (first: string, last: string) => [
  ["상담", first],
  ["제안", "제품에 맞는 구성과 일정을 보내드립니다"],
  ["계약", "금액과 활용 범위를 확정합니다"],
  ["기획", "씬별 대본을 함께 확인합니다"],
  ["촬영", "제품을 받은 뒤 하루에 마칩니다"],
  ["편집", "편집본을 먼저 보여드리고 두 번까지 고칩니다"],
  ["게시", last],
];

/**
 * The caller chooses the names, picture key, description and average views. The saving rate of
 * 4.1% and the three rings are the same for each sub-brand. The figure 4.1% also stands as a text
 * of its own in the metrics of the vantu section, so a change here does not reach it.
 */
const subBrand = (name: string, en: string, img: string, desc: string, views: string) => ({
  name,
  en,
  img,
  desc,
  perf: figures(["평균 조회", views], ["저장률", "4.1%"]),
  rings: [
    { t: "발견", e: "Find", d: "일상에서 제품을 만납니다" },
    { t: "공감", e: "Feel", d: "쓰는 이유를 직접 들려줍니다" },
    { t: "선택", e: "Choose", d: "저장하고 다시 찾아옵니다" },
  ],
});

/**
 * The price list takes its row names from here, going round by position: row 0 and row 8 both
 * start from "오늘의 소지품". Eight names with three endings give 24 combinations, enough for the 22
 * rows; a 25th row would repeat the name of the first. Followers and prices fall with the
 * position, from 436,500 and ₩620,000 in row 0 to 142,500 and ₩200,000 in row 21. They would reach
 * zero or less from row 31 on, so the list can't grow freely.
 */
const PAGES = [
  "오늘의 소지품",
  "퇴근길 한 컷",
  "동네 맛 지도",
  "주말 옷장",
  "작은 방 꾸미기",
  "반려 일기",
  "운동화 끈",
  "향기 노트",
];
/**
 * The ending changes after each full round of PAGES, because its index is the row divided by the
 * number of names, rounded down. Row 21 gives ending 2 and name 5, so "반려 일기 매거진". Name and ending
 * are simply joined, which is why the endings bring their own leading space. The round follows the
 * length of PAGES, so another name there moves the endings to later rows.
 */
const ENDINGS = ["", " 플러스", " 매거진"];

/** What the example company's introduction says. Texts and figures are made up. */
export const DECK = {
  brand: {
    name: "KOVARIN",
    nameKo: "코바리",
    kicker: "브랜드의 이야기를 콘텐츠로",
    tagline: "보고 싶은 광고를 만듭니다",
    category: "콘텐츠 마케팅",
    year: "2026",
    email: MAIL_SENDER,
  },
  stats: {
    lead: "길에서, 가방 속에서, 매거진에서 제품을 만나게 합니다.",
    items: [
      { lab: "누적 콘텐츠", num: "1,240", unit: "편" },
      { lab: "누적 조회", num: "5.2", unit: "억" },
      { lab: "함께한 브랜드", num: "318", unit: "곳" },
      { lab: "인플루언서", num: "450", unit: "명" },
      { lab: "운영 채널", num: "7", unit: "개" },
      { lab: "재계약", num: "62", unit: "%" },
    ],
  },
  assets: {
    lead: "기획부터 게시까지 한 팀이 맡습니다.",
    cols: [
      {
        title: "직접 운영하는 <b>채널</b>",
        clead: "빌리지 않고 우리가 키운 채널입니다",
        body: "벤타 뷰티, 벤타 오피셜, V·MAGAZINE에 바로 올립니다.",
        tags: ["숏폼", "인터뷰", "매거진"],
      },
      {
        title: "검증된 <b>출연자</b>",
        clead: "함께 찍어 본 사람들입니다",
        body: "결이 맞는 분을 골라 드립니다.",
        tags: [],
      },
      {
        title: "한 팀의 <b>제작</b>",
        clead: "말이 옮겨 다니지 않습니다",
        body: "기획한 사람이 편집까지 봅니다.",
        tags: [],
      },
    ],
  },
  solution: {
    title: "콘텐츠 하나로 이어지는 마케팅",
    subtitle: "필요한 것만 골라 시작하세요",
    core: facts(["채널", "직접 운영"], ["출연자", "450명"]),
    main: facts(
      ["채널 광고", "포켓룩과 길거리 인터뷰"],
      ["씨딩", "제품을 보내고 후기를 받습니다"],
      ["매거진", "화보로 넓힙니다"],
    ),
    addOnline: ["공동구매", "광고 소재 활용", "카드뉴스", "채널 제휴"],
    addOffline: ["팝업", "행사", "시음회"],
  },
  org: {
    title: "다섯 팀이 한 편을 만듭니다",
    divisions: [
      { en: "<b>AD</b>", ko: "광고영업", teams: ["광고주 상담", "신규 제안"] },
      { en: "<b>CREATOR</b>", ko: "크리에이터", teams: ["섭외", "정산"] },
      { en: "<b>VIDEO</b>", ko: "제작", teams: ["기획", "촬영", "편집"] },
      { en: "<b>MAGAZINE</b>", ko: "매거진", teams: ["편집", "디자인"] },
      { en: "<b>OFFICE</b>", ko: "경영지원", teams: ["계약", "정산"] },
    ],
  },
  partners: {
    title: "함께한 브랜드",
    place: ["루담", "세온결", "모라빛", "하늬채", "노을들", "별무리안", "소슬랑", "온유재"],
    collab: [
      "아라원",
      "윤슬린",
      "꽃자리결",
      "이든빛",
      "해솔채",
      "포근들",
      "라온안",
      "시온랑",
      "다름재",
      "가온원",
    ],
  },
  vantu: {
    title: "벤타",
    subtitle: "지나가던 사람이 멈춰 보는 채널",
    metrics: figures(["구독자", "84만"], ["월 조회", "3,200만"], ["평균 시청", "21초"], ["저장률", "4.1%"]),
    lineup: ["포켓룩", "길거리 인터뷰", "화장 전후", "매거진", "씨딩"],
  },
  subBrands: [
    subBrand("벤타 뷰티", "VANTU BEAUTY", "p11", "가방 속에서 나온 화장품 이야기", "48만"),
    subBrand("벤타 오피셜", "VANTU OFFICIAL", "p13", "길에서 듣는 솔직한 첫 반응", "62만"),
    subBrand("V·MAGAZINE", "V·MAGAZINE", "p14", "영상에 나온 아이템을 화보로", "12만"),
  ],
  beforeAfter: { title: "화장 전후", img: "p12", desc: "바르기 전과 후를 나란히 보여드립니다" },
  guideline: { title: "씬마다 적힌 대본", img: "p15", desc: "촬영 전에 모든 장면을 함께 확인합니다" },
  pplProcess: {
    title: "채널 광고",
    subtitle: "상담부터 게시까지 한 달",
    steps: STEPS("제품과 목표를 듣습니다", "세 채널에 함께 올립니다"),
  },
  cpv: {
    title: "본 만큼만 내는 광고",
    tagNew: "NEW",
    subtitle: "조회가 나온 뒤에 비용이 생깁니다",
    badges: [
      { c: "조회당", g: "30원부터" },
      { c: "최소", g: "10만 회" },
      { c: "보장", g: "2주" },
    ],
    rows: [
      { t: "소재 제작", d: "두 가지 편집으로 시험합니다", out: "더 나은 소재" },
      { t: "집행", d: "반응이 좋은 쪽을 넓힙니다", out: "낮은 단가" },
    ],
    flow: ["소재", "시험", "선택", "확장", "보고"],
    notes: ["플랫폼이 집계한 조회 수로 정산합니다", "업종에 따라 달라질 수 있습니다"],
  },
  morent: {
    title: "모렌토",
    img: "p19",
    subtitle: "같은 예산, 다른 옷차림",
    metrics: figures(["평균 조회", "71만"], ["댓글", "1,900"], ["투표", "3.4만"], ["", "매주 금요일"]),
    formats: ["옷차림 대결", "하루 코디", "가격 맞히기", "옷장 공개"],
  },
  combo: {
    title: "온라인에서 본 것을 매장에서",
    img: "p20",
    points: ["팝업 촬영", "현장 인터뷰", "방문 쿠폰", "후기 모음", "매장 화면", "재방문 안내"],
  },
  event: { title: "행사 현장을 콘텐츠로", img: "p21", desc: "하루 행사가 한 달의 콘텐츠가 됩니다" },
  morentProcess: {
    title: "옷차림 대결",
    subtitle: "신청부터 게시까지",
    steps: STEPS("옷과 주제를 고릅니다", "투표와 함께 올립니다"),
  },
  influencerQuality: { title: "결이 맞는 사람", img: "p25", subtitle: "숫자보다 먼저 어울림을 봅니다" },
  influencer: {
    title: "지역과 크기로 고르는 450명",
    subtitle: "매달 새로 만나고 있습니다",
    regions: ["국내", "해외"].map((name, region) => ({
      name,
      tiers: [
        { tn: "메가", note: "50만 이상", cnt: region ? "3명" : "9명" },
        { tn: "매크로", note: "10만 이상", cnt: region ? "18명" : "121명" },
        { tn: "마이크로", note: "", cnt: region ? "41명" : "258명" },
      ],
    })),
  },
  seeding: { title: "씨딩", img: "p27", desc: "제품을 써 본 사람의 말로 알립니다" },
  infProcess: {
    title: "인플루언서 캠페인",
    subtitle: "고르는 일부터 정산까지",
    steps: STEPS("어울리는 분을 찾습니다", "결과를 정리해 드립니다"),
  },
  channelRates: {
    title: "바이럴 채널 단가표",
    subtitle: "부가가치세를 뺀 금액입니다",
    columns: ["페이지명", "팔로워수", "성비(남/여)", "포스팅 단가", "썸네일 필수 수정"],
    rows: Array.from({ length: 22 }, (_, index) => ({
      name: at(PAGES, index) + at(ENDINGS, Math.floor(index / PAGES.length)),
      followers: `${(31 - index) * 14_000 + 2_500}`.replace(/\B(?=(\d{3})+$)/g, ","),
      ratio: `${30 + ((index * 7) % 40)}/${70 - ((index * 7) % 40)}`,
      price: `₩${((31 - index) * 20_000).toLocaleString("en")}`,
      thumb: index % 3 ? "X" : "O",
    })),
    note: "묶음으로 진행하시면 따로 안내드립니다.",
  },
  magazine: { title: "V·MAGAZINE", img: "p31", desc: "영상에서 스쳐 간 제품을 다시 자세히" },
  funnel: {
    title: "보는 사람이 사는 사람이 되기까지",
    subtitle: "한 편이 맡는 다섯 단계",
    steps: [
      { t: "발견", d: "피드에서 멈춥니다", c: "#0071e3" },
      { t: "관심", d: "끝까지 봅니다", c: "#12a594" },
      { t: "비교", d: "댓글을 읽습니다", c: "#30a46c" },
      { t: "구매", d: "링크를 누릅니다", c: "#f07f26" },
      { t: "추천", d: "친구에게 보냅니다", c: "#d6409f" },
    ],
    quote: "광고인 줄 알면서도 끝까지 봤어요",
  },
  sectors: {
    lead: "처음 알리는 브랜드부터 ",
    leadHl: "다시 찾게 하려는 브랜드까지",
    items: facts(
      ["뷰티", "바르는 순간을 보여줍니다"],
      ["푸드", "첫 입의 표정을 담습니다"],
      ["패션", "입은 사람이 말합니다"],
      ["리빙", "생활 속에 놓습니다"],
      ["헬스", "매일의 습관으로"],
      ["테크", "책상 위에서 씁니다"],
    ),
  },
  closing: { kickerKo: "다음 이야기는", big: "당신의 브랜드", email: MAIL_SENDER },
};
