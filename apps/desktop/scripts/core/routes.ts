import type { DEEPLINK_KINDS } from "../../../../contracts/ids";

/**
 * One entry a screen, in the order in which a screen to fall back on is looked for. The keys name the screen
 * everywhere: address, menus, rights and drawing go by them. Menus take their words from `MENU_LABEL`, not from `label`.
 */
export const ROUTE_LIST = [
  { key: "dash", path: "/", label: "홈", section: "내 일" },
  { key: "sketch", path: "/sketch", label: "스케치", section: "내 일" },
  { key: "tasks", path: "/tasks", label: "업무", section: "내 일" },
  { key: "sched", path: "/projects", label: "프로젝트", section: "내 일" },
  { key: "mail", path: "/mail", label: "메일", section: "업무 도구" },
  { key: "sms", path: "/sms", label: "메시지", section: "업무 도구" },
  { key: "crm", path: "/crm", label: "고객관리", section: "업무 도구" },
  { key: "prop", path: "/proposals", label: "제안서", section: "업무 도구" },
  { key: "files", path: "/files", label: "파일함", section: "업무 도구" },
  { key: "channels", path: "/channels", label: "채널", section: "업무 도구" },
  { key: "script", path: "/scripts", label: "대본", section: "우리 회사" },
  { key: "campaign", path: "/campaigns", label: "캠페인", section: "우리 회사" },
  { key: "contract", path: "/contracts", label: "계약서", section: "우리 회사" },
  { key: "inf", path: "/influencers", label: "인플루언서", section: "우리 회사" },
  { key: "mag", path: "/magazine", label: "매거진 제작", section: "우리 회사" },
  { key: "upload", path: "/uploads", label: "업로드 센터", section: "우리 회사" },
  { key: "roster", path: "/attendance", label: "근무 · 연차", section: "관리" },
  { key: "guide", path: "/guides", label: "가이드 센터", section: "관리" },
  { key: "capacity", path: "/capacity", label: "팀원 현황", section: "관리" },
  { key: "staff", path: "/team", label: "팀 / 권한", section: "관리" },
  { key: "master", path: "/master-data", label: "마스터 데이터", section: "관리" },
] as const;

export type Route = (typeof ROUTE_LIST)[number]["key"];
type RouteEntry = (typeof ROUTE_LIST)[number];

export const ROUTES = Object.fromEntries(ROUTE_LIST.map((entry) => [entry.key, entry])) as Readonly<
  Record<Route, RouteEntry>
>;

export const isRoute = (key: unknown): key is Route => typeof key === "string" && Object.hasOwn(ROUTES, key);

/** Other words people and older links use for a screen. */
export const ALIASES: Readonly<Record<string, Route>> = {
  inbox: "tasks",
  project: "sched",
  projects: "sched",
  proposal: "prop",
  proposals: "prop",
  influencer: "inf",
  influencers: "inf",
  attendance: "roster",
  team: "staff",
};

/** Records that an address can name, and the screen that shows them. */
export const RESOURCE_ROUTES = {
  task: "tasks",
  proj: "sched",
  crm: "crm",
  file: "files",
  inq: "crm",
} as const satisfies Record<(typeof DEEPLINK_KINDS)[number], Route>;

export type ResourceKind = keyof typeof RESOURCE_ROUTES;
