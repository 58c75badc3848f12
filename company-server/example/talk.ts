import { normalizePhone } from "../../contracts";
import type { Company } from "../company";
import { type Brand, NEWCOMERS } from "./brands";
import { at, type Days } from "./days";
import { EDITORS, MAKERS, PEOPLE, SCOUTS, SELLERS } from "./people";

const CHANNELS = [
  { id: "C-general", name: "전체", topic: "회사 소식과 공지", private: false, members: PEOPLE },
  {
    id: "C-sales",
    name: "광고영업",
    topic: "문의와 제안",
    private: false,
    members: ["100001", "100002", ...SELLERS, ...SCOUTS],
  },
  {
    id: "C-video",
    name: "제작",
    topic: "촬영 · 편집 일정",
    private: false,
    members: ["100001", "100003", ...MAKERS, ...SELLERS],
  },
  { id: "C-magazine", name: "매거진", topic: "", private: false, members: ["100003", ...EDITORS] },
  {
    id: "C-leads",
    name: "리드 모임",
    topic: "팀장만",
    private: true,
    members: ["100001", "100002", "100003", "100004", "100008", "100011"],
  },
];

/** Channel, who, days ago, time, text. Some hold a task, a date or a new advertiser. */
const MESSAGES = [
  ["C-general", "100019", -2, "09:30", "이번 달 경비는 금요일까지 올려 주세요"],
  ["C-general", "100001", -1, "10:05", "내일 오후 3시에 전체 회의 있습니다. 장소는 큰 회의실이에요"],
  ["C-general", "100018", -1, "10:08", "넵 참석하겠습니다"],
  ["C-general", "100020", 0, "09:12", "프린터 토너 교체했습니다"],
  [
    "C-sales",
    "100005",
    -1,
    "11:20",
    "오롯담 키친에서 광고 문의 왔어요. 담당자 메일은 hello@orotdam.example 입니다",
  ],
  ["C-sales", "100004", -1, "11:24", "제안서 초안 내일까지 정리 부탁드려요"],
  ["C-sales", "100006", 0, "09:40", "세온결 미팅 목요일 오후 2시로 잡았습니다"],
  ["C-sales", "100008", 0, "09:55", "출연자 후보 세 분 일정 확인해 주세요"],
  ["C-video", "100011", -1, "16:10", "공동 촬영 내일 오후 1시 스튜디오 A입니다"],
  ["C-video", "100014", -1, "16:12", "조명 두 대 더 챙길게요"],
  ["C-video", "100012", 0, "10:02", "1차 편집본 오늘 안에 검토 부탁드립니다"],
  ["C-magazine", "100016", -1, "14:00", "다음 호 표지 시안 수요일까지 올려 주세요"],
  ["C-leads", "100002", -1, "18:00", "분기 목표 초안 공유합니다"],
] as const;

/** The chat workspace, the company's mailbox and the settings of the workspace. */
export function fillTalk(company: Company, brands: readonly Brand[], { time }: Days): void {
  const { channels, connected, messages, inbox, metadata, smsOptOuts } = company.spaces;
  for (const channel of CHANNELS) channels.put(channel.id, channel);
  // The youngest colleague has not connected yet: the way there can be tried.
  for (const id of PEOPLE.slice(0, -1)) connected.put(id, []);
  for (const [index, [channel, staffId, day, clock, text]] of MESSAGES.entries()) {
    const moment = time(day, clock);
    const ts = (Date.parse(moment) / 1000 + index / 1_000_000).toFixed(6);
    const reactions = index % 4 === 1 ? [{ n: "+1", c: 3 }] : [];
    messages.put(`${channel} ${ts}`, {
      ts,
      channel,
      thread: ts,
      staffId,
      text,
      at: moment,
      reactions,
      files: [],
    });
  }

  const REPLIES = [
    ["Re: 콘텐츠 제안", "제안 잘 받았습니다. 다음 주 화요일 오후에 통화 가능하실까요?"],
    ["광고 진행 문의드립니다", "신제품 출시에 맞춰 숏폼 광고를 진행하고 싶습니다. 단가표 부탁드립니다."],
    ["Re: 견적 문의", "내부 검토 중입니다. 금요일까지 회신드리겠습니다."],
    ["촬영 일정 확인 부탁드립니다", "제품은 오늘 발송했습니다. 촬영 날짜가 정해지면 알려 주세요."],
  ] as const;
  const known = brands.filter(({ stage }) => stage !== "new" && stage !== "lost").slice(0, 24);
  const senders = [...known.slice(0, 1), ...NEWCOMERS.slice(0, 2), ...known.slice(1)];
  for (const [index, brand] of senders.entries()) {
    const [subject, snippet] = at(REPLIES, index);
    inbox.put(`received-${index + 1}`, {
      from: brand.email,
      at: time(-index, `1${index % 7}:2${index % 10}`),
      subject,
      snippet,
      name: brand.contact,
      contact: brand.contact,
      brand: brand.brand,
      attachments: index % 5 ? [] : [{ filename: "브랜드 소개.pdf" }],
    });
  }
  for (const { phone } of brands.filter(({ stage }) => stage === "lost").slice(0, 3))
    smsOptOuts.put(normalizePhone(phone), time(-20, "13:00"));
  metadata.put("tenant", { value: { teamOpen: true }, version: 1 });
}
