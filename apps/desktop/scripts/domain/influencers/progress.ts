/** How far we are with an influencer. Staff may write anything else; tables that come in are brought to these. */
export const INF_PROGRESS = [
  "미컨택",
  "촬영한적없음",
  "촬영한적있음",
  "컨택중",
  "회신대기",
  "진행중",
  "완료",
  "보류",
  "취소",
] as const;
type InfProgress = (typeof INF_PROGRESS)[number];

/** What other companies' tables say for each. */
export const INF_PROGRESS_ALIAS: Partial<Record<InfProgress, readonly string[]>> = {
  완료: ["출연완료", "출연", "출연함", "진행완료", "완료됨"],
  취소: ["미출연", "출연안함", "거절", "거절함", "무응답"],
  촬영한적있음: ["촬영완료", "촬영함", "기존", "기촬영"],
  촬영한적없음: ["신규", "촬영안함", "처음"],
  컨택중: ["컨택", "연락중", "접촉중", "제안중"],
  회신대기: ["대기", "답변대기", "회신중"],
  진행중: ["진행", "촬영중"],
  보류: ["홀드", "보류중"],
  미컨택: ["미컨택", "연락전", "해당없음"],
};

const STATE_OF = new Map<string, InfProgress>(
  INF_PROGRESS.flatMap((state) => [state, ...(INF_PROGRESS_ALIAS[state] ?? [])].map((word) => [word, state])),
);

/** The state that a written one means: "출연 완료" is "완료". Null for a word that nobody here knows. */
export const infProgressOf = (written: string | null | undefined): InfProgress | null =>
  STATE_OF.get((written ?? "").replace(/[\s()（）·・_-]/g, "")) ?? null;
