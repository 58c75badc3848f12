// @vitest-environment happy-dom
import { beforeAll, describe, expect, test, vi } from "vitest";
import { createServer } from "../../../../company-server/server";
import { DB, S } from "../core/store";
import { nlSearchCRM } from "./brands/search";
import { detectIntent } from "./intent/detect";
import { extractTask, schedName } from "./intent/names";
import { fixTypo } from "./intent/shorthand";
import { scParseRaw } from "./scripts/draft";
import { parseWhen } from "./tasks/parse-when";
import { withoutWhen } from "./tasks/when-words";

/** Words that sound like a day, a request or an ending, and ordinary ones. */
const NOUNS = `
  가계부 가구 가방 가을 가전 간식 감사패 강아지 개요 거래처 건강식품 견본 결산 경품 계단 고객센터 고구마 골프 공간 공구 공모전 과일 교복
  구독 국물 굿즈 귀걸이 그릇 금고 금메달 금속 금요특강 급식 급여 기저귀 기차 김치 나들이 날씨 남극해 낭독회 내부 내비게이션 내역 내용물
  노트북 녹차 놀이터 농구 누룽지 다이어리 다큐 단무지 달력 당근 당일치기 대리점 대리운전 대중가요 도시락 도어락 독서대 돌잔치 동영상 두부
  드라이기 드라이브 등산화 디저트 딸기 떡볶이 라면 라벨 라이브러리 라이터 로션 로열티 리조트 리콜 립밤 마감재 마니아 마라톤 마스크팩 마을
  만년필 말차 망고 매트리스 머그컵 메뉴판 명일엽 명함 모래놀이 모래시계 모바일 모자 목도리 목베개 무선충전기 무화과 문구류 물티슈 바로미터
  박람회 반려견 반려식물 반바지 발주서 방문객 방향제 배경음악 배터리 백팩 베개 벽지 보리차 부동산 북마크 분기보고서 비누 빨대 사료 사무실 산책로
  상담원 상품권 샐러드 샴푸 서랍장 선물세트 선풍기 설명서 세제 소방서 소파 수건 수박씨 수요조사 수저 숙취해소제 시계 시금치 시급표 시나리오 시식회
  신발 아이스크림 안내문 안전화 안경 알약 애견카페 액자 야구장 야식 약과 양말 어린이집 에어컨 연고 연필 영수증 예금주 오일 온라인몰 와인 요가매트
  요금제 우산 우유 운동화 월간지 월급 월세 위스키 유모차 유산균 음료수 의자 이달고 이유식 이주민 이불 인형 일력 일요신문 일회용품 입주자 잉크
  자전거 자화상 장갑 장난감 저금통 전기차 전단지 전화기 젤리 조명 주말농장 주말부부 주방세제 주스 주유소 주차장 주초석 지갑 지난해 지도 참치 책상
  청바지 체중계 초콜릿 촬영본 치약 친환경 칫솔 카드지갑 카메라 카페 캔들 캠핑장 커튼 커피콩 콜드브루 콜라겐 콜센터 쿠션 크림 타월 탁상달력 탄산수
  태블릿 텀블러 토너 토마토 통장 투데이픽 티셔츠 파스타 파우치 판교 패딩 팝콘 포장지 풍선 프로토콜 프린터 핀셋 필통 하객룩 한과 핸드크림 향수
  헤어밴드 현장감 호박씨 홈트 화분 화장대 황금향 회의실 회의록 후기집 휴가지 휴지`;
/** Names as customers and performers have them. */
const BRANDS = `
  아모레퍼시픽 올리브영 오늘의집 오늘와인 내일투어 내일신문 머니투데이 바로고 배달의민족 마켓컬리 당근마켓 무신사 이마트24 요기요 하나투어 롯데월드
  현대백화점 신세계 카카오 네이버 쿠팡 토스 직방 다방 야놀자 여기어때 번개장터 크몽 클래스101 런드리고 오아시스 초록마을 정관장 풀무원 오뚜기 농심
  삼양 빙그레 매일유업 서울우유 남양 동원 하림 교촌 맘스터치 이디야 메가커피 빽다방 투썸 설빙 이니스프리 에뛰드 미샤 닥터지 라운드랩 토리든 롬앤 클리오
  젝시믹스 안다르 휠라 코오롱 블랙야크 한샘 이케아 일룸 시몬스 에이스침대 금호타이어 월드비전 모나미 모닝글로리 월화수 명일방주 일동제약 일양약품 주연테크 S24 3M`;
const PEOPLE = `
  이주현 이주영 이주민 금일우 오늘비 내일리 모래인 주말순 박영희 김민지 이하나 정일우 한가람 나은수 조만식 최시급 강바로 윤월요 안내일 문자영 서지금 유보내 진달래 봄날결 하루온
  김수정 이공유 박정리 최준비 남궁민 제갈량 선우은숙 황보라 독고영재`;

const listOf = (text: string): string[] => text.trim().split(/\s+/);
/** The names of the example company, which every reader knows as names. */
const own: string[] = [];

beforeAll(() => {
  vi.useFakeTimers({ now: new Date("2026-08-26T10:00:00"), toFake: ["Date"] });
  const { collections } = createServer().company;
  const records = (name: string) =>
    collections
      .of(name as "crm")
      .living()
      .map(({ record }) => record as unknown as Record<string, string>);
  S.me = "none";
  DB.crm = records("crm") as unknown as typeof DB.crm;
  DB.influencers = records("influencers") as unknown as typeof DB.influencers;
  own.push(...DB.crm.map(({ brand }) => brand), ...DB.influencers.map(({ name }) => name));
  own.push(...records("staff").map(({ name }) => name ?? ""));
});

/** What each reader of sentences makes of a word in a plain line. */
const READERS: Record<string, (word: string) => string> = {
  "a typed line": (word) => {
    const { text, due, time } = parseWhen(`${word} 소개`);
    return [text, due, time]
      .filter(Boolean)
      .join(" ")
      .replace(/ 소개$/, "");
  },
  "a line without its days": (word) => withoutWhen(word),
  "a task's name": (word) => extractTask(word),
  "the name of what is asked for": (word) => extractTask(`${word} 내일까지 부탁드려요`),
  "a gathering's name": (word) => schedName(word),
  shorthand: (word) => fixTypo(word),
  "a suggestion": (word) => detectIntent(`${word} 브랜드입니다`)?.label ?? word,
  "a draft": (word) =>
    scParseRaw(`씬 1\n${word} 써 보셨어요?`).parts[0]?.line.replace(" 써 보셨어요?", "") ?? "",
  "a search": (word) => {
    const brand = { ...(DB.crm[0] as (typeof DB.crm)[number]), brand: word };
    return nlSearchCRM(word, [brand]).list[0]?.brand ?? "";
  },
};

describe.each(Object.keys(READERS))("%s", (reader) => {
  test("gives ordinary nouns and names back as they are", () => {
    const words = [...listOf(NOUNS), ...listOf(BRANDS), ...listOf(PEOPLE), ...own];
    expect(words.length).toBeGreaterThan(600);
    const changed = words.flatMap((word) => {
      const read = READERS[reader]?.(word);
      return read === word ? [] : [`${word} → ${read}`];
    });
    expect(changed).toEqual([]);
  });
});
