import type { TaskKind } from "./work";

/** What a company for content works on, as a piece of a pattern. */
export const WORK =
  "업무|작업|태스크|일감|건|자료|파일|문서|서류|양식|링크|시트|폴더|" +
  "보고서?|리포트|기획안|제안서|견적서|계약서|회의록|품의|결재|정산|세금계산서|명세서|일지|" +
  "콘티|시안|초안|원고|대본|스크립트|카피|포스터|배너|썸네일|자막|소재|리터칭|보정|합성|" +
  "촬영|편집|디자인|녹화|녹음|더빙|모션|그래픽|일러스트|누끼|색보정|" +
  "영상|숏폼|릴스|쇼츠|피드|스토리|게시물|콘텐츠|업로드|게시|발행|송출|배포|예약|" +
  "메일|발송|콜드메일|리스트업|섭외|컨택|팔로업|미팅|회의|제안|견적|단가|계약|협의|" +
  "광고주|브랜드|클라이언트|고객사|인플루언서|크리에이터|모델|출연자|" +
  "피드백|검수|검토|컨펌|승인|확인|점검|리뷰|수정|반영|보완|정리|취합|공유|전달|" +
  "청소|정리정돈|비품|구매|발주|일정|스케줄|캘린더|공지|안내|답변|응대";

/**
 * What makes a task a gathering. Neither what comes of one ("촬영본", "회의록") nor who and what goes with it ("방문자",
 * "전화번호"), nor words that only sound like one: "드라이브", "초콜릿", "콜라보", "아줌마", "자화상".
 */
const GATHERINGS: Readonly<Record<TaskKind, string>> = {
  shoot: "촬영(?![본분비료])|녹화(?![본분])|생방|(?<!드)라이브(?!러리)|리허설|스튜디오",
  meet: "미팅(?!록)|면담|상담(?![사소원])|인터뷰|면접(?!관)|출장(?![비소])|방문(?![객자율])|답사|외근|현장(?!감)",
  conf:
    "(?<![국사])회의(?![감록론소실적])|브리핑|킥오프|통화(?![량료])|(?<!안|휴대)전화(?!기|번호|위복)|" +
    "(?:(?<![가-힣])|(?<=컨|런스|화상))콜[이은을]?(?![가-힣])|(?<![가-힣])(?:줌|화상)(?:으로|에서|이)?(?![가-힣])|\\bzoom\\b|구글 ?밋",
};
export const GATHERING = Object.values(GATHERINGS).join("|");

/** What happens on a day. */
export const EVENT = `${GATHERING}|발행|업로드|발송|마감|납품|정산|입금|오픈|런칭|송출|배포|게시|방송|행사|공개|휴가|연차|반차|회식|워크숍`;

const KINDS = Object.entries(GATHERINGS).map(
  ([kind, words]) => [kind as TaskKind, new RegExp(words, "i")] as const,
);

/** Shoots are looked for first: a text may name a shoot and a meeting. */
export const kindIn = (text: string): TaskKind | null =>
  KINDS.find(([, words]) => words.test(text))?.[0] ?? null;
