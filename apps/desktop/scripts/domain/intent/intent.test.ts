import { beforeEach, expect, test, vi } from "vitest";
import { newRecord } from "../../../../../contracts/new-record";
import { DB } from "../../core/store";
import { parseWhen } from "../tasks/parse-when";
import { detectIntent } from "./detect";
import { extractTask, ownWords, pickCommandLine } from "./names";
import { fixTypo } from "./shorthand";

beforeEach(() => {
  vi.useFakeTimers({ now: new Date("2026-08-12T10:00:00"), toFake: ["Date"] });
  DB.crm = [newRecord("crm", { brand: "오늘식탁" })];
});

test.each([
  // Work that somebody asks for.
  ["내일까지 브랜드 콘티 좀 부탁드려요", "✓ 브랜드 콘티"],
  ["내일까지 자료 만들어 주세요", "✓ 자료 만들기"],
  ["8/14까지 썸네일 3종 만들어 줘", "✓ 썸네일 3종 만들기"],
  ["제안서 초안 내일까지 정리 부탁드려요", "✓ 제안서 초안 정리"],
  ["회의록 내일 오후 3시까지 공유 부탁드려요", "✓ 회의록 공유"],
  ["어제 얘기한 건 오늘까지 부탁드려요", "✓ 어제 얘기한 건"],
  ["하린님, 섭외 리스트 금요일까지 취합 부탁드려요", "✓ 섭외 리스트 취합"],
  ["인기 영상 리스트 뽑아 주세요 월요일 오전까지", "✓ 인기 영상 리스트 뽑기"],
  ["견적서 수정해서 오늘 중으로 보내주세요", "✓ 견적서 수정해서 보내기"],
  ["안녕하세요! 계약서 초안 검토해 주시면 감사하겠습니다", "✓ 계약서 초안 검토"],
  ["영상 3시간 안에 업로드해 주세요", "✓ 영상 업로드"],
  ["숏폼 자막 검수 ㅂㅌ", "✓ 숏폼 자막 검수"],
  // Named as a colleague would name them.
  ["입금 확인 부탁드립니다", "✓ 입금 확인"],
  ["회의 자료 준비해 주실 수 있을까요?", "✓ 회의 자료 준비"],
  ["제안서 pdf로 보내주실 수 있을까요?", "✓ 제안서 pdf로 보내기"],
  ["하린님 이거 콘티 좀 봐주실 수 있어요?", "✓ 콘티 봐주기"],
  ["@서도윤 루담 계약서 확인 부탁드려요", "✓ 루담 계약서 확인"],
  ["계약서 보내드리니 확인 부탁드립니다", "✓ 계약서 확인"],
  ["콘티 내일까지 부탁드려요 감사합니다", "✓ 콘티"],
  ["광고주가 자막 수정해 달라고 했어요", "✓ 광고주가 자막 수정"],
  ["대표님 보고 자료 정리 부탁드려요", "✓ 대표님 보고 자료 정리"],
  ["보내주신 제안서 잘 받았습니다. 견적서도 함께 보내주실 수 있을까요?", "✓ 견적서도 함께 보내기"],
  ["내일까지 시안 보내야 해요", "✓ 시안 보내기"],
  ["내일까지 콘티요", "✓ 콘티"],
  ["내일까지 시안이요", "✓ 시안"],
  ["배너 시안 만들어놔", "✓ 배너 시안 만들기"],
  ["배너 시안 만들어 놔 (급함)", "✓ 배너 시안 만들기"],
  ["촬영 소품 챙겨둬요", "✓ 촬영 소품 챙기기"],
  // Smileys, laughter and remarks in brackets are no part of what is asked for.
  ["시안 검토 부탁드려요 🙏", "✓ 시안 검토"],
  ["1️⃣ 시안 검토 부탁드려요 :pray: :)", "✓ 시안 검토"],
  ["시안 검토 부탁드려요 (급함)", "✓ 시안 검토"],
  ["잘 봤습니다 😊 로고만 키워주세요", "✓ 로고만 키워주기"],
  // A deadline says it without a request.
  ["오늘 중으로 자막 수정 필요합니다", "✓ 자막 수정"],
  ["내일까지 컨펌 필요해요", "✓ 컨펌"],
  ["촬영본은 금요일까지 필요해요", "✓ 촬영본"],
  ["8/20까지 릴스 3편 납품", "✓ 릴스 3편 납품"],
  ["이번 주 안에 계약서 정리", "✓ 계약서 정리"],
  ["자막 수정 오늘 중으로", "✓ 자막 수정"],
  ["시안 수정 오늘까지입니다", "✓ 시안 수정"],
  ["오늘까지 썸네일 교체하면 됩니다", "✓ 썸네일 교체"],
  ["내일 시안 발송", "✓ 시안 발송"],
  ["금요일까지 시안 보내세요", "✓ 시안 보내기"],
  ["8/20까지 릴스 3편 업로드하세요", "✓ 릴스 3편 업로드"],
  ["촬영 전까지 소품 챙기세요", "✓ 촬영 전까지 소품 챙기기"],
  ["콘티 오늘까지 마무리합시다", "✓ 콘티 마무리"],
  ["내일 콘티 고치시죠", "✓ 콘티 고치기"],
  ["시안 마감 내일입니다", "✓ 시안 마감"],
  ["시안 마감이 8/20(목) 3시예요 (급함)", "✓ 시안 마감"],
  ["원고는 금요일까지예요", "✓ 원고"],
  ["오늘 시안 보내세요", "✓ 시안 보내기"],
  ["내일까지 콘티 잘 부탁드려요", "✓ 콘티"],
  ["시안 검토 잘 부탁드립니다", "✓ 시안 검토"],
  ["내일 자막 검수 잘 부탁드려요", "✓ 자막 검수"],
  ["견적서 잘 부탁드립니다", "✓ 견적서"],
  ["세금계산서 잘 부탁드려요", "✓ 세금계산서"],
  ["영상 편집 잘 부탁드려요", "✓ 영상 편집"],
  // What a colleague asks for brings no advertiser.
  ["견적 요청 건 오늘까지 정리 부탁드려요", "✓ 견적 요청 건 정리"],
  ["단가 문의 답변 부탁드려요", "✓ 단가 문의 답변"],
  ["문의 주신 내용 정리해서 공유해 주세요", "✓ 문의 주신 내용 정리해서 공유"],
  ["브랜드 담당자 연락처 정리 부탁드려요", "✓ 브랜드 담당자 연락처 정리"],
  ["미팅 일정 잡아주세요", "✓ 미팅 일정 잡기"],
  ["1월 15일 촬영 일정 변경 가능할까요?", "✓ 촬영 일정 변경"],
  ["1차 편집본 금요일까지 받을 수 있을까요?", "✓ 1차 편집본"],
  ["금요일까지 언제든 편하실 때 원본 받을 수 있을까요?", "✓ 언제든 편하실 때 원본"],
  // Names keep words that look like an opening, a day or an ending.
  ["음료 리스트 오전 중으로 정리해 주세요", "✓ 음료 리스트 정리"],
  ["오늘식탁 시안을 퇴근 전까지 부탁드려요", "✓ 오늘식탁 시안"],
  ["자막 추가해 주세요 오늘까지", "✓ 자막 추가"],
  ["카메라 내일까지 부탁드려요", "✓ 카메라"],
  ["반려동물 대리점 리스트 정리 부탁드려요", "✓ 반려동물 대리점 리스트 정리"],
  ["콜드메일 오후 3시까지 발송 부탁드려요", "✓ 콜드메일 발송"],
  // Gatherings, also those that are settled.
  ["금요일 회의 잡았습니다", "📅 회의"],
  ["금요일 회의 잡았습니다 👍", "📅 회의"],
  ["내일 2시에 미팅 잡을까요?", "📅 미팅"],
  ["내일 오후 3시에 전체 회의 있습니다. 장소는 큰 회의실이에요", "📅 전체 회의"],
  ["세온결 미팅 목요일 오후 2시로 잡았습니다", "📅 세온결 미팅"],
  ["다음 주 화요일 오후에 통화 가능하실까요?", "📅 통화"],
  ["28일 3시 촬영입니다", "📅 촬영"],
  ["내일 회의 3시로 변경됐어요", "📅 회의"],
  ["미팅은 다음 주 목요일 오전으로 변경 부탁드립니다", "📅 미팅"],
  ["제안 잘 받았습니다. 다음 주 화요일 오후에 통화 가능하실까요?", "📅 통화"],
  // Advertisers.
  ["광고 문의드려요", "🏷 "],
  ["안녕하세요, 협업 제안드리고 싶어 연락드렸습니다.", "🏷 "],
  ["신제품 PPL 진행하고 싶습니다. 단가표 보내주실 수 있을까요?", "🏷 "],
  ["광고 문의 드립니다", "🏷 "],
  ["달보늬 펫에서 광고 문의 왔어요", "🏷 "],
  // Reactions, thanks, reports, guesses, promises and questions.
  ["ㅋㅋㅋ", ""],
  ["확인 완료.", ""],
  ["감사합니다", ""],
  ["프린터 토너 교체했습니다", ""],
  ["확인 부탁드린 건 처리 완료했습니다", ""],
  ["다음주에 촬영 있었던 것 같은데", ""],
  ["제가 내일까지 올릴게요", ""],
  ["내일까지 영상 올릴게", ""],
  ["조명 두 대 더 챙길게요", ""],
  ["그 자료 어디 있어요?", ""],
  ["금요일까지 주신다고 했는데 시안 언제 받을 수 있을까요?", ""],
  ["뭐 해야 해요 내일까지?", ""],
  ["내일 회의 취소됐어요", ""],
  [undefined, ""],
])("%s → %s", (message, suggestion) => {
  const found = detectIntent(message);
  expect(found ? `${found.icon} ${found.name}` : "").toBe(suggestion);
});

test.each(
  `보내주신 제안서 잘 받았습니다
  보내주신 제안서 잘 받았습니다. 내부 검토 후 연락드리겠습니다.
  자료 내일까지 보내드리겠습니다
  시안 오늘 중으로 공유드릴게요
  넵 확인해볼게요
  넵 참석하겠습니다
  요청하신 자료 첨부하여 보내드립니다
  말씀하신 내용 반영해서 다시 보내드립니다
  견적서 확인했습니다. 다음 주에 회신드리겠습니다.
  입금 완료했습니다. 확인 부탁드립니다
  오늘 촬영 고생하셨습니다
  오늘 미팅 잘 끝났습니다
  오늘 업로드한 릴스 반응이 좋아요
  오늘 올린 릴스 반응 좋네요
  오늘 미팅 회의록이에요
  오늘까지 작업한 시안입니다
  시안 올렸습니다 🙏
  금요일까지 시안 보냈어요 (최종본)
  오늘 시안 어떠세요
  대표님은 금요일까지 촬영이세요
  시안은 그대로 두세요
  컨펌 전까지 영상 올리지 마세요
  컨펌 전까지 영상 올리지 마세요 (수정 중)
  컨펌 전까지 영상 올리지 말아 주세요
  시안 올려놓으시면 확인할게요
  이벤트는 8월 31일까지 진행됩니다
  이벤트는 8월 31일까지예요
  내일까지 시안 필요 없어요
  내일까지 시안 필요해요?
  오늘까지 릴스 조회수 3만이에요
  오늘까지 촬영이라 답이 늦어요
  오늘 중으로 견적 보내드립니다
  어제까지 업로드 8편
  지금까지 리뷰 12건
  오늘 촬영 화이팅
  오늘부터 디자인팀에서 일하게 된 서이안입니다 잘 부탁드려요
  내일 촬영 잘 부탁드립니다
  콘티 언제까지 드리면 될까요?
  분기 목표 초안 공유합니다
  네 그대로 진행해 주세요
  좋은 제안 주셔서 감사합니다
  광고 메일 수신거부 요청합니다
  정산일 문의드립니다
  부재중 자동회신입니다. 8월 31일까지 휴가입니다.
  회의 중이라 이따 연락드릴게요
  좋은 하루 되세요`
    .split("\n")
    .map((message) => [message.trim()]),
)("nothing is offered for: %s", (message) => expect(detectIntent(message)).toBeUndefined());

test("a deadline is read also where it is the end of a sentence", () => {
  const { due, time } = parseWhen(ownWords("시안 마감 내일 오후 3시입니다. 감사합니다!"));
  expect([due, time]).toEqual(["2026-08-13", "15:00"]);
  expect(parseWhen(ownWords("시안 마감 내일입니다 🙏")).due).toBe("2026-08-13");
  expect(parseWhen(ownWords("촬영이 내일입니다. 오늘 콘티 확인 부탁드려요")).due).toBe("2026-08-12");
  expect(parseWhen(ownWords("확인했어요 🙏 20일까지 콘티 부탁드려요")).due).toBe("2026-08-20");
  expect(parseWhen(ownWords("촬영이 20일로 변경됐어요")).due).toBe("2026-08-20");
});

test("our own letter under an answer asks for nothing", () => {
  const answer = "보내주신 제안서 잘 받았습니다.";
  const ours = "안녕하세요. 금요일까지 시안 검토 부탁드립니다.";
  for (const between of [
    " 2026년 8월 25일 (화) 오후 3:12, 코바린 <hello@kovarin.example>님이 작성: ",
    "\n-----Original Message-----\n",
    "\n> ",
    " On Tue, Aug 25, 2026 at 3:12 PM Kovarin wrote: ",
  ])
    expect(detectIntent(answer + between + ours), between).toBeUndefined();
  expect(detectIntent(ours)).toBeDefined();
  expect(detectIntent(`부재중입니다. ${ours}`, "hello@rudam.example")).toBeUndefined();
});

test("an advertiser whom the company knows is no new one", () => {
  DB.crm = [
    newRecord("crm", { brand: "주식회사 루담", email: "hello@rudam.example" }),
    newRecord("crm", { brand: "초롱랑", email: " " }),
  ];
  const inquiry = "가을 캠페인 광고 문의드립니다";
  expect(detectIntent(inquiry, "김서아 new@other.example")?.kind).toBe("crm");
  expect(detectIntent(inquiry, "김서아 Hello@rudam.example")).toBeUndefined();
  expect(detectIntent(`안녕하세요 루담입니다. ${inquiry}`, "김서아 new@other.example")).toBeUndefined();
  expect(detectIntent("루담에서 광고 문의 왔어요")).toBeUndefined();
  // From outside it is a first question, from a colleague or a client it is work.
  const price = "견적서 보내주실 수 있을까요?";
  expect(detectIntent(price, "김서아 new@other.example")?.kind).toBe("crm");
  expect([detectIntent(price), detectIntent(price, "hello@rudam.example")]).toMatchObject([
    { name: "견적서 보내기" },
    { name: "견적서 보내기" },
  ]);
});

test("only messages of a fair length are read", () => {
  const ask = "내일까지 시안 부탁드려요";
  expect(detectIntent(ask.padStart(400, "가"))).toBeDefined();
  expect(detectIntent(ask.padStart(401, "가"))).toBeUndefined();

  // A pasted list holds up nobody who has the channel open.
  const before = performance.now();
  detectIntent(`일정 공유합니다.\n${"릴스:8/20까지,".repeat(500)}`);
  expect(performance.now() - before).toBeLessThan(1000);
});

test("of several sentences the one that asks is taken, also where nobody typed a full stop", () => {
  expect(pickCommandLine("어제 미팅 좋았어요! 제안서 오늘까지 보내 주세요. 감사합니다.")).toBe(
    "제안서 오늘까지 보내 주세요.",
  );
  expect(extractTask("배너 수정해 주세요 그리고 어제는 고마웠어요")).toBe("배너 수정");
});

test("shorthand and slips are put right, and words that only look like them are left", () => {
  const typed = ["ㄱㅅㅅ", "자료 ㅂㅌ", "확인 해주셈  ㅎ넵", "뷰티 마니아", "될 거같아요"];
  expect(typed.map(fixTypo)).toEqual([
    "감사",
    "자료 부탁",
    "확인 해주세요 넵",
    "뷰티 마니아",
    "될 것 같아요",
  ]);
});
