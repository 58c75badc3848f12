import type { Brand, Campaign, Influencer, Presence } from "../../../../contracts";
import { newRecord } from "../../../../contracts/new-record";
import { addDays, clock, nowISO, today } from "../base/dates";
import type { Records } from "../core/store";
import { newTask } from "./tasks/task";

/**
 * Linked example records for working on the screens without a server. People, companies and addresses are
 * made up; dates are relative to today.
 */
const day = (offset: number): string => addDays(today(), offset);
const at = (offset: number, time = "09:00"): string => new Date(`${day(offset)}T${time}:00`).toISOString();
const [HARIN, DOYUN, IAN] = ["100001", "100002", "100003"] as const;

const person = (id: string, name: string, role: string, dept: string, color: string) =>
  newRecord("staff", {
    id,
    name,
    role,
    dept,
    color,
    perm: id === HARIN ? "pm" : "member",
    workEmail: `${id}@example.com`,
    joinDate: "2024-03-04",
  });

const staff = [
  person(HARIN, "윤하린", "대표", "경영", "#8e4ec6"),
  person(DOYUN, "도윤", "매니저", "영업", "#0c7d70"),
  person(IAN, "서이안", "매니저", "제작", "#b8470a"),
];

const present = (id: string, state: Presence["state"]) =>
  newRecord("presence", {
    id,
    state,
    at: nowISO(),
    day: today(),
    inAt: nowISO(),
    log: [{ at: nowISO(), state }],
  });

const BRANDS: readonly [brand: string, stage: Brand["stage"], budget: number, contact: string][] = [
  ["보람상점", "live", 52_000_000, "정보람"],
  ["다솜하우스", "nego", 31_000_000, "이다솜"],
  ["늘봄식탁", "new", 0, "최늘봄"],
  ["하루공방", "contacted", 0, "오하루"],
  ["온결치과", "new", 12_000_000, "한온결"],
  ["소담제과", "lost", 0, "임소담"],
];

const crm = BRANDS.map(([brand, stage, budget, contact], i) =>
  newRecord("crm", {
    id: `dev-c${i}`,
    brand,
    kind: i < 2 ? "client" : "lead",
    stage,
    contact,
    email: `hello${i}@example.com`,
    phone: `010-0000-000${i}`,
    budget,
    owner: i % 2 ? DOYUN : HARIN,
    hue: (i * 57) % 360,
    at: day(-30 + 4 * i),
  }),
);

const rate = (id: string, group: string, item: string, spec: string, price: number, ord: number) =>
  newRecord("rates", { id, group, item, spec, price, ord });

const performer = (
  index: number,
  name: string,
  instagram: string,
  followers: string,
  price: string,
  own: Partial<Influencer> = {},
) =>
  newRecord("influencers", {
    id: `dev-i${index}`,
    manager: index % 2 ? DOYUN : HARIN,
    gender: index % 3 ? "여" : "남",
    name,
    instagram,
    followers,
    price,
    contacted: index % 2 === 0,
    mailing: true,
    added: day(-40 + index),
    ...own,
  });

const payout = (own: Partial<Influencer>): Partial<Influencer> => ({
  rrnMask: "900101-1******",
  bankMask: "***-***-1234",
  bankName: "가온은행",
  payeeType: "person",
  proposalOk: true,
  ...own,
});

const influencers = [
  performer(1, "홍하루", "hong.daily", "12.4만", "150만", {
    ...payout({ payoutAt: at(-3, "11:20"), payoutDoneAt: at(-1), payoutDoneFor: at(-3, "11:20") }),
    contractUrl: "https://example.com/contract/1",
  }),
  performer(2, "김새봄", "saebom", "3.1만", "", {
    ...payout({ payeeType: "business", bizNum: "000-00-00000", bizName: "새봄스튜디오", rrnMask: "" }),
    payoutAt: new Date(clock() - 7_200_000).toISOString(),
  }),
  performer(3, "박노을", "noeul.film", "132만", "900만", payout({ payoutAt: at(-26), proposalOk: false })),
  performer(4, "이든솔", "deunsol", "4,200", ""),
  performer(5, "최바다", "bada.trip", "58만", "420만"),
  performer(6, "정아람", "aram.cook", "9,800", "40만"),
  performer(7, "한솔비", "solbi.home", "21.7만", "180만"),
  performer(8, "오가람", "garam.run", "7.5만", ""),
  performer(9, "서다온", "daon.beauty", "84만", "650만"),
  performer(10, "문초롱", "chorong", "1.6만", "60만"),
];

const proposal = newRecord("proposals", {
  id: "dev-pr1",
  crm: "dev-c0",
  status: "won",
  brand: "보람상점",
  lead: "보람상점의 여름 신제품을 자연스럽게 보여주는 제안입니다.",
  bullets: ["출연자가 직접 쓰는 장면", "본편과 짧은 영상 함께"],
  spawned: true,
  owner: DOYUN,
  at: day(-20),
});

const script = newRecord("scripts", {
  id: "dev-s1",
  crm: "dev-c0",
  proj: "dev-p1",
  brand: "보람상점",
  product: "여름 파우치",
  blocks: [
    {
      id: "dev-b1",
      preset: "pocketlook",
      title: "포켓룩",
      rows: [
        { k: "제품", v: "여름 파우치" },
        { k: "콘텐츠 구조", v: "· INTRO\n· PPL장면\n· 벤타" },
      ],
    },
  ],
  scenes: {
    "dev-b1:0": { line: "오늘 가방 안에 뭐 들었어요?" },
    "dev-b1:1": { line: "요즘 매일 들고 다니는 파우치예요." },
    "dev-b1:2": { line: "다음 주에도 만나요!" },
    __head: {
      format: "포켓룩",
      cast: "홍하루",
      intro: "길에서 만난 사람의 가방을 열어 봅니다.",
      ppl: "가방에서 파우치를 꺼내는 장면",
    },
  },
  usp: "가볍고 물에 젖지 않는다",
  status: "draft",
  owner: IAN,
  at: day(-9),
});

const contract = newRecord("contracts", {
  id: "dev-ct1",
  crm: "dev-c0",
  proj: "dev-p1",
  status: "draft",
  prop: "dev-pr1",
  company: "보람상점 주식회사",
  address: "서울시 예시구 보기로 1",
  bizNum: "000-00-00001",
  ceo: "정보람",
  bizFrom: "hand",
  program: "포켓룩 메인 콘텐츠",
  amount: 4_000_000,
  product: "여름 파우치",
  usp: "가볍고 물에 젖지 않는다",
  channels: "벤타 뷰티",
  shootDate: day(-2),
  signDate: day(-8),
  len: "30초 내외",
  fmt: "숏폼 세로형",
  revisions: 2,
  keepMonths: 6,
  termMonths: 6,
  by: HARIN,
  at: day(-8),
});

const round = (own: Partial<Campaign>) =>
  newRecord("campaigns", {
    crm: "dev-c0",
    proj: "dev-p1",
    channel: "벤타 뷰티",
    brand: "보람상점",
    product: "여름 파우치",
    at: day(-3),
    by: HARIN,
    ...own,
  });

const mail = newRecord("mails", {
  id: "dev-m1",
  to: "hello0@example.com",
  brand: "보람상점",
  subject: "보람상점 여름 캠페인 제안드립니다",
  body: "안녕하세요. 지난번 말씀 나눈 여름 캠페인 제안서를 보내드립니다.",
  at: at(-7, "10:12"),
  sender: "윤하린",
  template: "t-cold",
  att: ["회사소개서"],
  by: HARIN,
});

const template = (id: string, name: string, when: string, prices: boolean, body: string) =>
  newRecord("templates", {
    id,
    name,
    when,
    subject: `{{brand}} ${name}`,
    body: `${body}\n\n{{programs}}\n\n{{signature}}`,
    prices,
    followUpDays: 3,
  });

const call = newRecord("acts", {
  id: "dev-a1",
  at: at(-2, "14:00"),
  type: "call",
  by: DOYUN,
  crm: "dev-c0",
  title: "전화 통화",
  desc: "촬영 일정 협의",
});

export const exampleRecords = (): Partial<Records> => ({
  staff,
  presence: [present(HARIN, "in"), present(DOYUN, "field")],
  crm,
  projects: [
    newRecord("projects", {
      id: "dev-p1",
      pm: HARIN,
      title: "보람상점 8월 캠페인",
      brand: "보람상점",
      crm: "dev-c0",
      assignee: DOYUN,
      start: day(-10),
      due: day(12),
    }),
    newRecord("projects", {
      id: "dev-p2",
      pm: HARIN,
      title: "다솜하우스 브랜드 영상",
      brand: "다솜하우스",
      crm: "dev-c1",
      assignee: IAN,
      start: day(-3),
      due: day(21),
    }),
  ],
  tasks: [
    newTask({
      id: "dev-t1",
      by: HARIN,
      dueSetAt: at(-4),
      text: "릴스 3편 1차 편집본 넘기기",
      owner: DOYUN,
      created: day(-4),
      start: day(-1),
      due: day(1),
      prog: 60,
      prio: "high",
      proj: "dev-p1",
    }),
    newTask({
      id: "dev-t2",
      by: HARIN,
      dueSetAt: at(-4),
      text: "다솜하우스 제안서 금액 다시 맞추기",
      owner: HARIN,
      created: day(-2),
      start: day(0),
      due: day(3),
      prog: 20,
      proj: "dev-p2",
    }),
    newTask({
      id: "dev-t3",
      by: HARIN,
      dueSetAt: at(-4),
      text: "매거진 9호 표지 후보 세 장 고르기",
      owner: IAN,
      created: day(-6),
      start: day(-3),
      due: day(-1),
      prog: 80,
    }),
  ],
  mails: [mail],
  acts: [call],
  rates: [
    rate("dev-r1", "광고 기본", "자율 선정형", "인플루언서 3인", 4_000_000, 0),
    rate("dev-r2", "광고 기본", "단독 콘텐츠 1편", "벤타 오피셜", 3_000_000, 1),
    rate("dev-r3", "영상", "릴스 제작", "30초 1편", 1_500_000, 2),
  ],
  channels: (
    [
      ["벤타 오피셜", "youtube"],
      ["벤타 뷰티", "youtube"],
      ["모렌토 코리아", "tiktok"],
      ["V·MAGAZINE", "instagram"],
    ] as const
  ).map(([name, plat], i) => newRecord("channels", { id: `dev-ch${i}`, name, plat, kind: "own" })),
  influencers,
  proposals: [proposal],
  scripts: [script],
  contracts: [contract],
  campaigns: [
    round({ id: "dev-k2", round: "2차" }),
    round({
      id: "dev-k1",
      round: "1차",
      cast: "dev-i1",
      planSent: day(-14),
      upload: day(6),
      status: "shoot",
      gotProduct: true,
      gotAt: day(-10),
      shareProp: true,
      prop: "dev-pr1",
      script: "dev-s1",
      at: day(-16),
    }),
  ],
  templates: [
    template("t-cold", "첫 제안", "답변 이력이 없는 곳", false, "안녕하세요, {{brand}} 담당자님."),
    template("t-warm", "후속 제안", "대화가 오간 곳", true, "말씀 나눈 내용으로 제안드립니다."),
  ],
});
