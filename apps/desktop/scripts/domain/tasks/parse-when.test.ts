// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DB, S } from "../../core/store";
import { type ParsedLine, parseWhen } from "./parse-when";
import { requestText } from "./typed";

const on = (day: string) => vi.useFakeTimers({ now: new Date(`${day}T10:00:00`) });

beforeEach(() => {
  S.me = "100001";
  DB.staff = [
    { id: "100001", name: "윤하린" },
    { id: "100002", name: "도윤" },
    { id: "100003", name: "서이안" },
    { id: "100004", name: "C++(주)" },
    { id: "100005", name: "이주영" },
  ] as typeof DB.staff;
  DB.crm = [
    { id: "c1", brand: "보람" },
    { id: "c2", brand: "보람상점" },
    { id: "c3", brand: "A$&B(" },
    { id: "c4", brand: "오늘식탁" },
  ] as typeof DB.crm;
});
afterEach(() => vi.useRealTimers());

const WEDNESDAY = "2026-08-26";
const none = { start: null, due: null, label: "" };

test.each<[day: string, line: string, found: Partial<ParsedLine>]>([
  [
    WEDNESDAY,
    "내일까지 콘티",
    { start: WEDNESDAY, due: "2026-08-27", text: "콘티", label: "08-26 ~ 08-27 로 배치했어요" },
  ],
  [
    WEDNESDAY,
    "내일 회의",
    {
      start: "2026-08-27",
      due: "2026-08-27",
      kind: "conf",
      text: "회의",
      label: "D-1 · 08-27 로 배치했어요",
    },
  ],
  [WEDNESDAY, "다음주 금요일 촬영", { start: "2026-09-04", due: "2026-09-04", kind: "shoot" }],
  [WEDNESDAY, "다음 주 금요일 촬영", { due: "2026-09-04" }],
  [WEDNESDAY, "금요일", { due: "2026-08-28", text: "금요일" }],
  ["2026-08-29", "금요일", { due: "2026-09-04" }],
  [WEDNESDAY, "3일간 편집", { start: WEDNESDAY, due: "2026-08-28", text: "편집" }],
  [WEDNESDAY, "2주 뒤 정산", { due: "2026-09-09", text: "정산" }],
  [
    WEDNESDAY,
    "3시 미팅",
    { time: "15:00", due: WEDNESDAY, kind: "meet", label: "D-DAY · 08-26 15:00 로 배치했어요" },
  ],
  [WEDNESDAY, "오전 12시", { time: "00:00" }],
  [WEDNESDAY, "11시 반 통화", { time: "11:30", kind: "conf", text: "통화" }],
  [WEDNESDAY, "3시간 회의", { time: null, text: "3시간 회의" }],
  [WEDNESDAY, "주말까지 정리", { start: WEDNESDAY, due: "2026-08-30" }],
  ["2026-08-30", "주말까지 정리", { due: "2026-09-04" }],
  [WEDNESDAY, "3월 5일", { due: "2027-03-05" }],
  [WEDNESDAY, "12/25 발행", { due: "2026-12-25", text: "발행" }],
  [WEDNESDAY, "다음 달 초", { due: "2026-09-05" }],
  [WEDNESDAY, "다음달", { due: "2026-09-30" }],
  [WEDNESDAY, "월말", { due: "2026-08-31" }],
  [WEDNESDAY, "조만간 정리", { start: WEDNESDAY, due: "2026-09-02" }],
  [
    WEDNESDAY,
    "내일 11시 보람상점 미팅",
    { due: "2026-08-27", time: "11:00", kind: "meet", crm: "c2", text: "보람상점 미팅" },
  ],
  [
    "2026-08-06",
    "내일 오후 3시 보람상점 촬영 준비",
    { due: "2026-08-07", time: "15:00", crm: "c2", text: "보람상점 촬영 준비" },
  ],
  [WEDNESDAY, "내일 A$&B( 제안", { crm: "c3", text: "A$&B( 제안" }],
  [WEDNESDAY, "신보람 매니저 연락", { crm: null }],
  // No calendar dates, and words that only look like dates or times.
  [WEDNESDAY, "비율 13/45 확인", { ...none, text: "비율 13/45 확인" }],
  [WEDNESDAY, "2/30 확인", none],
  [WEDNESDAY, "2026/08/27 자료", none],
  [WEDNESDAY, "일주일 일정 짜기", none],
  [WEDNESDAY, "자료 보낼 곳 찾기", { ...none, text: "자료 보낼 곳 찾기" }],
  [WEDNESDAY, "2시안 확인", { ...none, time: null, text: "2시안 확인" }],
  [WEDNESDAY, "오늘 중요한 보고", { start: WEDNESDAY, due: WEDNESDAY, text: "중요한 보고" }],
  [WEDNESDAY, "8월 28일 내용 정리", { due: "2026-08-28", text: "내용 정리" }],
  [WEDNESDAY, "광고주 초안 검토", { ...none, text: "광고주 초안 검토" }],
  [WEDNESDAY, "행사 안내일정 보내기", none],
  [WEDNESDAY, "콜라보 제안", { kind: null }],
  // Names are no date words.
  [WEDNESDAY, "이주영에게 콘티 부탁", { ...none, who: "100005", text: "콘티 부탁" }],
  [WEDNESDAY, "오늘식탁 내일 촬영", { due: "2026-08-27", crm: "c4", text: "오늘식탁 촬영" }],
  // The week or month that is named, and nothing of it left in the text.
  [WEDNESDAY, "다음 주말까지 정리", { due: "2026-09-06", text: "정리" }],
  [WEDNESDAY, "다다음주 금요일 촬영", { due: "2026-09-11", text: "촬영" }],
  [WEDNESDAY, "다음 주 초까지 회신", { due: "2026-08-31", text: "회신" }],
  [WEDNESDAY, "이번 주 초에 회신", { due: "2026-08-28", text: "회신" }],
  [WEDNESDAY, "이번 주 말까지 회신", { due: "2026-08-29", text: "회신" }],
  [WEDNESDAY, "익월 말일까지 정산", { due: "2026-09-30", text: "정산" }],
  [WEDNESDAY, "9월 말까지 정산", none],
  [WEDNESDAY, "금요일에 촬영", { start: "2026-08-28", text: "촬영" }],
  [WEDNESDAY, "3일 뒤에 발송", { start: "2026-08-29", text: "발송" }],
  [WEDNESDAY, "오늘 3시까지 발송", { due: WEDNESDAY, time: "15:00", text: "발송" }],
  [WEDNESDAY, "내일 2시로 미팅", { due: "2026-08-27", time: "14:00", text: "미팅" }],
  [WEDNESDAY, "미팅 3시 반쯤으로 변경", { time: "15:30", text: "미팅 변경" }],
  // A day that is named twice, or with its month or year in words.
  [WEDNESDAY, "9월 11일 금요일 오후 3시 촬영", { due: "2026-09-11", time: "15:00", text: "촬영" }],
  [WEDNESDAY, "9/11(금)까지 시안", { start: WEDNESDAY, due: "2026-09-11", text: "시안" }],
  [WEDNESDAY, "금요일(9/11) 촬영", { due: "2026-09-11", text: "촬영" }],
  [WEDNESDAY, "2028년 1월 5일 계약 종료", { due: "2028-01-05", text: "계약 종료" }],
  [WEDNESDAY, "다음 달 10일까지 세금 신고", { due: "2026-09-10", text: "세금 신고" }],
  [WEDNESDAY, "다음달 중순 촬영", { ...none, text: "다음달 중순 촬영" }],
  [WEDNESDAY, "다음주 화 2시 미팅", { due: "2026-09-01", time: "14:00", text: "미팅" }],
  [WEDNESDAY, "금요일부터 3일간 촬영", { due: "2026-08-28", text: "3일간 촬영" }],
  // Days that are over, numbers that count, and other words of an agency.
  [WEDNESDAY, "지난주 금요일 회의록 정리", { ...none, text: "지난주 금요일 회의록 정리" }],
  [WEDNESDAY, "주간회의 매주 월요일 10시", { ...none, time: null, text: "주간회의 매주 월요일 10시" }],
  [WEDNESDAY, "9월 2주차 콘텐츠 캘린더", { ...none, text: "9월 2주차 콘텐츠 캘린더" }],
  [WEDNESDAY, "3/4분기 실적", { ...none, text: "3/4분기 실적" }],
  [WEDNESDAY, "입금일 확인", { ...none, text: "입금일 확인" }],
  [WEDNESDAY, "이주일 뒤 점검", { ...none, text: "이주일 뒤 점검" }],
  [WEDNESDAY, "9:16 리사이즈", { ...none, time: null, text: "9:16 리사이즈" }],
  [WEDNESDAY, "오전 9:16 기차", { time: "09:16", text: "기차" }],
  [WEDNESDAY, "9월 11안에 회신", { start: WEDNESDAY, due: "2026-09-11", text: "회신" }],
  [WEDNESDAY, "9월 11부터 촬영", { start: "2026-09-11", text: "촬영" }],
  [WEDNESDAY, "9월 11일 내에 회신", { start: WEDNESDAY, due: "2026-09-11", text: "회신" }],
  // Ranges of days, and of hours: a task keeps no end of those, so the words stay.
  [WEDNESDAY, "9/10~9/12 제주 출장", { start: "2026-09-10", due: "2026-09-12", text: "제주 출장" }],
  [WEDNESDAY, "9/10∼9/12 제주 출장", { start: "2026-09-10", due: "2026-09-12", text: "제주 출장" }],
  [WEDNESDAY, "9/10-12 제주 출장", { start: "2026-09-10", due: "2026-09-12", text: "제주 출장" }],
  [WEDNESDAY, "9/10 – 3D 작업", { start: "2026-09-10", due: "2026-09-10", text: "3D 작업" }],
  [WEDNESDAY, "내일부터 금요일까지 편집", { start: "2026-08-27", due: "2026-08-28", text: "편집" }],
  [WEDNESDAY, "토요일부터 수요일까지 팝업", { start: "2026-08-29", due: "2026-09-02", text: "팝업" }],
  [WEDNESDAY, "28일부터 30일까지 촬영", { start: "2026-08-28", due: "2026-08-30", text: "촬영" }],
  [WEDNESDAY, "신청 기간은 28일부터 30일까지", { start: "2026-08-28", due: "2026-08-30" }],
  [WEDNESDAY, "3/1~9/30 캠페인 운영", { start: "2026-03-01", due: "2026-09-30", text: "캠페인 운영" }],
  ["2027-01-04", "12/1~1/15 캠페인 운영", { start: "2026-12-01", due: "2027-01-15" }],
  ["2026-12-27", "1/3~1/5 속초 촬영", { start: "2027-01-03", due: "2027-01-05", text: "속초 촬영" }],
  ["2027-01-04", "12/28~12/30 촬영본 편집", { ...none, text: "12/28~12/30 촬영본 편집" }],
  [WEDNESDAY, "2~4시 회의", { due: WEDNESDAY, time: "14:00", text: "2~4시 회의" }],
  [WEDNESDAY, "내일 9시부터 6시까지 촬영", { time: "09:00", text: "9시부터 6시까지 촬영" }],
  [WEDNESDAY, "7/1~7/31 성과 리포트", { ...none, text: "7/1~7/31 성과 리포트" }],
  [WEDNESDAY, "다음주 월~수 촬영", { start: "2026-08-31", due: "2026-09-02" }],
  [WEDNESDAY, "콘티 부탁해요~ 내일까지", { due: "2026-08-27", text: "콘티 부탁해요~" }],
  // Only the date goes, no sign of the rest.
  [WEDNESDAY, "내일 서울 ~ 부산 이동", { due: "2026-08-27", text: "서울 ~ 부산 이동" }],
  // A date of the month, with a time, a deadline or an event.
  [WEDNESDAY, "28일 3시 미팅", { start: "2026-08-28", time: "15:00", text: "미팅" }],
  [WEDNESDAY, "28일 3시에 루담 미팅", { start: "2026-08-28", time: "15:00", text: "루담 미팅" }],
  [WEDNESDAY, "28일 루담 스킨랩 촬영", { start: "2026-08-28", text: "루담 스킨랩 촬영" }],
  [WEDNESDAY, "5일까지 세금계산서", { start: WEDNESDAY, due: "2026-09-05", text: "세금계산서" }],
  [WEDNESDAY, "28일(금) 촬영", { start: "2026-08-28", text: "촬영" }],
  [WEDNESDAY, "31일 마감", { start: "2026-08-31", text: "마감" }],
  [WEDNESDAY, "숙소 2박 28일부터 예약", { start: "2026-08-28", text: "숙소 2박 예약" }],
  // Of several days the deadline, and no time that goes with another.
  [WEDNESDAY, "금요일 미팅 자료 목요일까지", { due: "2026-08-27", text: "금요일 미팅 자료" }],
  [WEDNESDAY, "오늘 3시 미팅 자료 내일까지", { due: "2026-08-27", time: null, text: "오늘 3시 미팅 자료" }],
  // Typed in haste.
  [WEDNESDAY, "촬영내일까지", { start: WEDNESDAY, due: "2026-08-27", text: "촬영" }],
  [WEDNESDAY, "촬영내일", { start: "2026-08-27", text: "촬영" }],
  [WEDNESDAY, "내일촬영 준비", { start: "2026-08-27", text: "촬영 준비" }],
  [WEDNESDAY, "보고서내일", { start: "2026-08-27", text: "보고서" }],
  [WEDNESDAY, "견적서 익일까지 전달", { due: "2026-08-27", text: "견적서 전달" }],
  [WEDNESDAY, "화 2시 미팅", { start: "2026-09-01", time: "14:00", text: "미팅" }],
  [WEDNESDAY, "수요일 8/26 촬영", { start: WEDNESDAY }],
  [WEDNESDAY, "8/27, 8/28 촬영", { ...none, text: "8/27, 8/28 촬영" }],
  // The night goes on after midnight, and what is due at midnight is due that day.
  [WEDNESDAY, "내일 밤 12시 라이브", { start: "2026-08-28", time: "00:00", text: "라이브" }],
  [WEDNESDAY, "오늘 밤 12시까지 업로드", { due: WEDNESDAY, time: "23:59", text: "업로드" }],
  [WEDNESDAY, "밤 1시 업로드", { start: "2026-08-27", time: "01:00" }],
  [WEDNESDAY, "낮 11시 미팅", { start: WEDNESDAY, time: "11:00" }],
  // A week that is over has no Friday left, but a deadline is still to come.
  ["2026-08-30", "이번 주 안에 정리", { start: "2026-08-30", due: "2026-08-30", text: "정리" }],
  ["2026-08-29", "이번 주 금요일까지 시안", { start: "2026-08-29", due: "2026-09-04", text: "시안" }],
  [WEDNESDAY, "이번 주 월요일까지 시안", { start: WEDNESDAY, due: "2026-08-31", text: "시안" }],
  [WEDNESDAY, "다음 주 주말까지 정리", { due: "2026-09-06", text: "정리" }],
  // "금주" is this week too.
  [WEDNESDAY, "금주 월요일까지 시안", { due: "2026-08-31", text: "시안" }],
  [WEDNESDAY, "금주 금요일 촬영", { start: "2026-08-28", text: "촬영" }],
  [WEDNESDAY, "금주 초까지 회신", { due: "2026-08-28", text: "회신" }],
  [WEDNESDAY, "금주 말까지 회신", { due: "2026-08-29", text: "회신" }],
  [WEDNESDAY, "금주말까지 회신", { due: "2026-08-30", text: "회신" }],
  [WEDNESDAY, "금주 내로 회신", { due: "2026-08-28", text: "회신" }],
  // What the company sends, and a slip for "모레".
  [WEDNESDAY, "익일 발송", { start: "2026-08-27", text: "발송" }],
  [WEDNESDAY, "당일 발송", { start: WEDNESDAY, text: "발송" }],
  [WEDNESDAY, "다음날 발송 준비", { start: "2026-08-27", text: "발송 준비" }],
  [WEDNESDAY, "모래 미팅", { start: "2026-08-28", text: "미팅" }],
  // Signs go with the words that they stood around.
  [WEDNESDAY, "콘티 수정 (내일까지)", { due: "2026-08-27", text: "콘티 수정" }],
  [WEDNESDAY, "콘티, 금요일까지.", { due: "2026-08-28", text: "콘티" }],
  [WEDNESDAY, "9/10 09:00~18:00 촬영", { due: "2026-09-10", time: "09:00", text: "09:00~18:00 촬영" }],
  // As long as the field allows, and still read at once.
  [WEDNESDAY, `${" -,:".repeat(48)}콘티 내일`, { due: "2026-08-27" }],
])("on %s: %s", (day, line, found) => {
  on(day);
  expect(parseWhen(line)).toMatchObject(found);
});

test("reads two days at once, however many blanks stand between them", () => {
  const before = performance.now();
  expect(parseWhen(`내일${" ".repeat(4000)}x 금요일 콘티`, WEDNESDAY).due).toBe("2026-08-27");
  // It took ten seconds.
  expect(performance.now() - before).toBeLessThan(500);
});

// What only sounds like a day or a time.
test.each(
  `아모레퍼시픽 제안서, 아모레까지 견적 전달, 예금주 확인, 이주현 모델 섭외, 계약서 보내달라고 하기, 머니투데이 보도자료,
  당일배송 배너, 당일 배송 문구, 익일 배송 배너, 즉시할인 쿠폰, 즉시 할인 쿠폰, 바로잡기 기사, 바로고 제안서, 오늘의집 입점, 오늘의 메뉴 릴스,
  내일투어 견적, 내일신문 기사, 카페오늘 제안서, 행사 안내일 확인, 명일방주 콜라보, 금일봉 준비, 월요병 릴스, 주말농장 협찬,
  이주 여성 다큐, 고양이 모래 리뷰, 고양이 모래 촬영, 모래 리뷰, 광고 낼 곳 찾기, 촬영 당일 준비물, 행사 다음 날 정산, 촬영 후 바로 편집, 매주 월요일 업로드, 어제 3시 미팅 회의록,
  9월 첫째 주 화요일 업로드, 이번 주 화요일 회의록, 금주 월요일 회의록, 다음 주 화목 촬영, 토요일 일요일 팝업, 화요일이나 수요일 미팅, 30일 챌린지 촬영, 14일 무료 체험 게시, 체험 기간을 30일로 변경, 제작 기간 7일~10일 소요, 제주 촬영 2박 3일로 확정, 7일 루틴, 2일 촬영, 3일에 한 번 업로드, 촬영 3일 전까지 소품, 8/20 촬영본 편집,
  1월 5일자 기사, 1/2 크기로 줄이기, 24시 카페, 3시리즈 시승, 01:23 자막 오타, 0:15 컷 교체, 1:30 자막 수정, 시급 1만2천원 공고`
    .split(/,\s+/)
    .map((line) => [line]),
)("stays as it is: %s", (line) => {
  on(WEDNESDAY);
  expect(parseWhen(line)).toMatchObject({ ...none, time: null, text: line });
});

test.each(
  Object.entries({
    "": "초콜릿, 콜드메일 발송, 콜라겐, 구글 드라이브 정리, 라이브러리, 올리브영, 아줌마, 알려줌, 회의록 정리, 촬영본 백업, 전화번호, 방문자 통계, 자화상",
    conf: "줌으로 회의, 광고주랑 콜, 화상회의, 루담 통화, 전체회의",
    meet: "줌 미팅, 매장 방문, 제주 출장",
    shoot: "라이브 방송, 제품촬영, 촬영 미팅",
  }).flatMap(([kind, lines]) => lines.split(", ").map((line) => [line, kind || null])),
)("%s is a gathering of the kind %s", (line, kind) => expect(parseWhen(line ?? "").kind).toBe(kind));

test.each<[string, Partial<ParsedLine>]>([
  ["도윤님이랑 콘티", { who: "100002", whoMode: "with", text: "콘티", textNoWho: null }],
  ["이안님에게 콘티 부탁", { who: "100003", whoMode: "ask", text: "콘티 부탁", whoRaw: "이안님에게" }],
  ["서이안 님에게 콘티 부탁", { who: "100003", whoMode: "ask", text: "콘티 부탁" }],
  ["도윤 님 콘티", { whoMode: "unsure", text: "도윤 님 콘티", textNoWho: "콘티" }],
  ["도윤이에게 콘티", { who: "100002", whoMode: "ask", text: "콘티", named: "도윤이에게 콘티" }],
  ["도윤이한테 내일까지 콘티", { whoMode: "ask", text: "콘티", named: "도윤이한테 콘티" }],
  ["도윤이와 콘티", { whoMode: "with", text: "콘티" }],
  ["도윤 콘티", { who: "100002", whoMode: "unsure", text: "도윤 콘티", textNoWho: "콘티" }],
  ["윤하린 콘티", { who: null, whoMode: null, text: "윤하린 콘티" }],
  ["도윤네 콘티", { who: null }],
  ["C++(주) 콘티", { who: "100004", whoMode: "unsure" }],
])("teammates: %s", (line, found) => {
  on(WEDNESDAY);
  expect(parseWhen(line)).toMatchObject(found);
});

test("a request keeps the time in its words, once", () => {
  on(WEDNESDAY);
  const asked = ["도윤에게 내일 2시 촬영", "도윤에게 내일 2~4시 촬영", "도윤에게 촬영"];
  expect(asked.map((line) => requestText(parseWhen(line)))).toEqual(["14시 촬영", "2~4시 촬영", "촬영"]);
});

test("in a message, days count from the one on which it was written", () => {
  on(WEDNESDAY);
  expect(parseWhen("내일까지 콘티", "2026-08-31")).toMatchObject({ start: "2026-08-31", due: "2026-09-01" });
  expect(parseWhen("내일 회의", "2026-08-20")).toMatchObject({
    due: "2026-08-21",
    label: "D+5 · 08-21 로 배치했어요",
  });
});
