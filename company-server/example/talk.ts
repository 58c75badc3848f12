/*
 * Fills the chat side of the example company: channels, connections, messages with their replies,
 * SMS opt-outs and two settings entries. `fillTalk` writes straight into the company's spaces from
 * constant tables whose days count from today, 0 being today and -1 yesterday, and `time` turns
 * day and clock into a moment. Messages have to go in before replies, because a reply finds its
 * parent by the parent's text.
 */
import { normalizePhone } from "../../contracts";
import type { Company } from "../company";
import type { Brand } from "./brands";
import type { Days } from "./days";
import { BRANDING } from "./identity";
import { EDITORS, MAKERS, PEOPLE, SCOUTS, SELLERS } from "./people";

/**
 * MESSAGES refers to these ids in its first column. Each object is stored whole, so an extra key
 * such as `uninvited` on the partners channel reaches the space too.
 */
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
  {
    id: "C-partners",
    name: "협력사 공유",
    topic: "촬영장과 함께 쓰는 채널",
    private: false,
    members: ["100001", "100003", ...MAKERS],
    uninvited: true,
  },
];

/** This connection was made before the application wanted to write. */
const READS_ONLY = "100019";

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
  ["C-partners", "100014", -3, "13:30", "스튜디오 A 주차는 지하 2층입니다"],
] as const;

/** Who answered to which message, and when. */
const REPLIES = [
  ["제안서 초안 내일까지 정리 부탁드려요", "100005", -1, "11:31", "네, 오후에 올려 둘게요"],
  ["제안서 초안 내일까지 정리 부탁드려요", "100006", -1, "11:40", "단가표는 제가 맞추겠습니다"],
  ["조명 두 대 더 챙길게요", "100011", -1, "16:20", "고맙습니다"],
] as const;

/** The chat workspace and the settings of the workspace. */
export function fillTalk(company: Company, brands: readonly Brand[], { time }: Days): void {
  const { channels, connected, messages, metadata, smsOptOuts } = company.spaces;
  for (const channel of CHANNELS) channels.put(channel.id, channel);
  // The youngest colleague has not connected yet: the way there can be tried.
  for (const id of PEOPLE.slice(0, -1)) connected.put(id, id === READS_ONLY ? ["chat:write"] : []);
  // Keyed by the exact text, so the first column of REPLIES has to repeat a message letter for
  // letter. Of two messages with one text, the later would take the replies.
  const threads = new Map<string, { channel: string; ts: string }>();
  // Reads `messages.size` before its own `put`: with three messages stored, the stamp ends in
  // .000003 for a full second, and the fourth message gets no reaction. Without `thread`, a
  // message starts a thread of its own under its own stamp.
  const say = (channel: string, staffId: string, at: string, text: string, thread?: string) => {
    // The time stamp is the id: of two in one moment, the later one is larger.
    const ts = (Date.parse(at) / 1000 + messages.size / 1_000_000).toFixed(6);
    const reactions = messages.size % 4 === 1 ? [{ n: "+1", c: 3 }] : [];
    messages.put(`${channel} ${ts}`, {
      ts,
      channel,
      thread: thread ?? ts,
      staffId,
      text,
      at,
      reactions,
      files: [],
    });
    threads.set(text, { channel, ts });
  };
  for (const [channel, staffId, day, clock, text] of MESSAGES) say(channel, staffId, time(day, clock), text);
  for (const [to, staffId, day, clock, text] of REPLIES) {
    const parent = threads.get(to);
    // The channel comes from the parent, so a reply cannot land elsewhere. A reply whose parent
    // text is not found is left out without an error.
    if (parent) say(parent.channel, staffId, time(day, clock), text, parent.ts);
  }
  // At most three lost advertisers, fewer if there are fewer. The normalized number is the key,
  // and the value is the moment of opting out, 20 days back.
  for (const { phone } of brands.filter(({ stage }) => stage === "lost").slice(0, 3))
    smsOptOuts.put(normalizePhone(phone), time(-20, "13:00"));
  metadata.put("tenant", { value: { teamOpen: true }, version: 1 });
  metadata.put("branding", { value: BRANDING, version: 1 });
}
