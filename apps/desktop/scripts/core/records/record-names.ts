import type { Collection } from "../store";

/** One record of a collection, as messages and buttons call it: "그 광고주를 찾을 수 없어요". */
export const RECORD_NAME = {
  projects: "프로젝트",
  tasks: "업무",
  taskreqs: "요청",
  sketches: "스케치",
  scripts: "대본",
  contracts: "계약서",
  ctTemplates: "계약서 틀",
  proposals: "제안서",
  channels: "채널",
  campaigns: "진행표",
  crm: "광고주",
  inquiries: "문의",
  uploads: "발행",
  files: "자료",
  influencers: "인플루언서",
  rates: "단가",
  staff: "직원",
  org: "부서",
  leaves: "연차",
  schedules: "근무 일정",
  publicLinks: "주소",
  guides: "문서",
} as const satisfies Partial<Record<Collection, string>>;
