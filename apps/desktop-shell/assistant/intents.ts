const INTENTS: readonly [intent: string, words: RegExp][] = [
  ["briefing", /브리핑|현황|상황|오늘|급한|지연|밀린|뭐부터/],
  ["task", /업무|할\s*일|작업|마감|진행|체크리스트/],
  ["project", /프로젝트|캠페인|촬영|편집|일정/],
  ["crm", /광고주|고객|영업|리드|crm|제안|미팅/i],
  ["writing", /작성|초안|문구|메일|캡션|제목|이름/],
  ["selection", /골라|선택|추천|후보|인플루언서/],
  ["planning", /계획|전략|순서|정리|분석/],
];

/** What kind of question it is: all that is ever remembered of one. */
export const classifyIntent = (text: string): string =>
  INTENTS.find(([, words]) => words.test(text))?.[0] ?? "general";
