import type { Contract } from "../../../../../contracts";

/** What staff choose from while they finish a contract. They may type anything else. */
export const CT_LEN = ["30초 내외", "45초 내외", "60초 내외", "90초 내외"] as const;
export const CT_FMT = ["숏폼 세로형 (9:16)", "가로형 (16:9)", "세로 · 가로 모두"] as const;
export const CT_CHAN = [
  "유튜브",
  "인스타그램",
  "틱톡",
  "유튜브 · 인스타그램",
  "유튜브 · 인스타그램 · 틱톡",
] as const;
export const CT_NUM = {
  revisions: [1, 2, 3, 5],
  keepMonths: [3, 6, 12, 24],
  termMonths: [3, 6, 12, 24],
} as const;

export interface Pick {
  n: string;
  /** Written after each choice; on the paper it stands beside the value already. */
  unit: string;
  choices: readonly (string | number)[];
}

/** The fields of the paper that open a list. */
export const CT_PICK = {
  len: { n: "콘텐츠 길이", unit: "", choices: CT_LEN },
  fmt: { n: "콘텐츠 형식", unit: "", choices: CT_FMT },
  channels: { n: "업로드 플랫폼", unit: "", choices: CT_CHAN },
  revisions: { n: "수정 횟수", unit: "회", choices: CT_NUM.revisions },
  keepMonths: { n: "콘텐츠 유지기간", unit: "개월", choices: CT_NUM.keepMonths },
  termMonths: { n: "계약 유효기간", unit: "개월", choices: CT_NUM.termMonths },
} as const satisfies Partial<Record<keyof Contract, Pick>>;
