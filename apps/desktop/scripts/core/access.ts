import {
  codecByName,
  type EnumOf,
  evalRule,
  type FileRecord,
  menusHeld,
  type OrgUnit,
  POLICIES,
  type Principal,
  canCreate as policyCreates,
  canDelete as policyDeletes,
  canRead as policyReads,
  canUpdate as policyUpdates,
  type Staff,
  type WireRecord,
  withApprovers,
} from "../../../../contracts";
import { staffOf } from "./people";
import type { Route } from "./routes";
import { type Collection, DB, find, type RecordOf, S } from "./store";

/**
 * What one person sees and may start. The server enforces its own rules on every request; these only keep
 * screens and buttons away that it would refuse. Each check reads the present records, so a changed right
 * holds from the next draw on.
 */
export type Perm = EnumOf<"perm">;

export const PERMS: Record<Perm, string> = {
  pm: "PM · 전체 권한",
  lead: "리드 · 배정/고객관리",
  member: "멤버 · 본인 업무",
};

/** Advertiser material that a person may publish, kind by kind. */
export const PUB_LABEL = {
  company: "회사 소개서 · 단가표",
  proposal: "제안서 · 견적서",
  lineup: "인플루언서 라인업",
} as const;
export type PubKind = keyof typeof PUB_LABEL;

/** Stands in place of an amount that the person may not see. */
export const MASK = "••••";

/**
 * Screens as menus and the choice of menus call them. `script` is reached from other documents and has no entry.
 */
export const MENU_LABEL: Record<Exclude<Route, "script">, string> = {
  dash: "홈",
  sketch: "스케치",
  tasks: "업무",
  sched: "프로젝트",
  capacity: "팀원 현황",
  channels: "채널",
  prop: "서류",
  campaign: "캠페인",
  contract: "계약서",
  mag: "매거진 제작",
  upload: "업로드 센터",
  crm: "고객관리",
  mail: "메일",
  sms: "메시지",
  inf: "인플루언서",
  files: "파일함",
  guide: "가이드 센터",
  staff: "팀 / 권한",
  master: "마스터 데이터",
  roster: "근무 · 연차",
};

/** The least level a screen asks for. A screen without a line here opens for PMs alone. */
export const PAGE_PERM: Partial<Record<Route, "all" | Perm>> = {
  dash: "all",
  sketch: "all",
  tasks: "all",
  sched: "all",
  mail: "all",
  sms: "all",
  crm: "all",
  inf: "all",
  mag: "all",
  upload: "all",
  channels: "all",
  guide: "all",
  roster: "all",
  staff: "all",
  prop: "all",
  files: "all",
  campaign: "all",
  script: "all",
  capacity: "lead",
  master: "pm",
  contract: "pm",
};

/** The start screen, the task list and one's own profile: nobody can switch them off. */
export const ALWAYS_ON: readonly Route[] = ["dash", "tasks", "staff"];
/** Made after menu lists were first saved: open even where an older list lacks them. */
export const NEW_ROUTES: readonly Route[] = ["campaign", "script", "sms"];
export const OPEN_ROUTES = (Object.keys(PAGE_PERM) as Route[]).filter((route) => PAGE_PERM[route] === "all");
/** What a PM switches for a person, and what a person folds away. */
export const PICKABLE_MENUS = (Object.keys(MENU_LABEL) as (keyof typeof MENU_LABEL)[]).filter(
  (route) => !ALWAYS_ON.includes(route),
);

interface Module {
  name: string;
  routes: readonly Route[];
}

/** Groups of menus that the company switches on or off. */
export const MODULES: Readonly<Record<string, Module>> = {
  core: {
    name: "기본",
    // Channels feed the company introduction and its rates, so they stay where sales is off.
    routes: [
      "dash",
      "tasks",
      "sketch",
      "sched",
      "roster",
      "staff",
      "files",
      "guide",
      "capacity",
      "master",
      "mail",
      "sms",
      "channels",
    ],
  },
  sales: { name: "영업 · CRM", routes: ["crm", "prop", "script", "campaign", "contract"] },
  content: { name: "콘텐츠 제작", routes: ["mag", "upload"] },
  creator: { name: "인플루언서", routes: ["inf"] },
};

let companyModules: readonly string[] = [];

/** Takes the company's list over. Without a usable list every module is in force. */
export function setCompanyModules(list: unknown): void {
  companyModules = Array.isArray(list) ? list.filter((id) => typeof id === "string") : [];
}

export const activeModules = (): string[] =>
  companyModules.length ? [...new Set(["core", ...companyModules])] : Object.keys(MODULES);

export const moduleAllows = (route: string): boolean =>
  activeModules().some((id) => MODULES[id]?.routes.includes(route as Route));

/** Finished features that stay out of sight: logic and data are kept, only the ways in are left out. */
const HIDDEN_FEATURES = {
  sketch: true,
  taskRequest: false,
  taskCsvBulk: true,
  taskTidy: true,
  magazineBM: true,
  slackDock: false,
  progressRing: true,
};
export type Feature = keyof typeof HIDDEN_FEATURES;

export const featureHidden = (feature: Feature): boolean =>
  HIDDEN_FEATURES[feature] && !Reflect.get(globalThis, "__KVOS_SHOW_HIDDEN__");

/** A screen that opens by its address, though no menu leads there. */
export const routeHidden = (route: Route): boolean => route === "sketch" && featureHidden("sketch");

export const permRank = (perm: string | null | undefined): 0 | 1 | 2 =>
  perm === "pm" ? 2 : perm === "lead" ? 1 : 0;

const holdsJob = (unit: OrgUnit, staffId: string): boolean =>
  (unit.jobs ?? []).some((job) => job.who?.includes(staffId));

/** The roster's level, raised to `lead` by a leading post in the org chart. Only the roster makes a PM. */
export function permOf(who: string = S.me): Perm {
  const person = staffOf(who);
  let rank: number = permRank(person.perm);
  for (const unit of DB.org) {
    if (!person.id || !holdsJob(unit, person.id)) continue;
    const post = unit.ranks?.[person.id];
    if (post && post !== "member") rank = Math.max(rank, 1);
    if (unit.perm !== "pm") rank = Math.max(rank, permRank(unit.perm));
  }
  return rank === 2 ? "pm" : rank === 1 ? "lead" : "member";
}

// These read the roster alone, as the server does: whoever the org chart raised would meet refusals.
const rosterRank = (who: string = S.me): number => permRank(staffOf(who).perm);
export const isPM = (who?: string): boolean => rosterRank(who) === 2;
export const canMoney = (who?: string): boolean => rosterRank(who) >= 1;
export const canAssign = (): boolean => rosterRank() >= 1;

export const isLead = (who?: string): boolean => permRank(permOf(who)) >= 1;

/** Reasons for leave, and the days that are left. */
export const canLeaveWhy = (who?: string): boolean => isPM(who);

/** Whether a screen may be opened and stands in the menus. */
export function canSee(route: string, who: string = S.me): boolean {
  if (!moduleAllows(route)) return false;
  const key = route as Route;
  if (ALWAYS_ON.includes(key)) return true;
  const { menus, menusFull } = staffOf(who);
  // Contracts are opened person by person, so that a lead can be given them.
  if (key === "contract") return isPM(who) || !!menus?.includes(key);
  const need = PAGE_PERM[key] ?? "pm";
  if (permRank(permOf(who)) < permRank(need)) return false;
  // What stands in no menu cannot be ticked for anybody: a complete list says nothing about it.
  if (isPM(who) || !menus || !(key in MENU_LABEL)) return true;
  return menus.includes(key) || (!menusFull && NEW_ROUTES.includes(key));
}

type Ask = (me: Principal, collection: Collection, record: WireRecord) => boolean;

/** The server's own rules. */
const ASK = {
  read: policyReads,
  create: (me, collection, record) => policyCreates(me, collection, { ...record, createdById: me.staffId }),
  update: (me, collection, record) => policyUpdates(me, collection, record, {}).allowed,
  delete: policyDeletes,
} satisfies Record<string, Ask>;

/** Everybody fulfils these rules for records of their own. */
const OWN_RECORDS: readonly unknown[] = ["ownerOnly", "recipientOnly", "pmOrOwner"];

/**
 * Whether the server would take it from the person at work. Without a record: whether it takes it for records of this
 * kind at all, single ones of which may still be closed.
 */
export function may<C extends Collection>(
  action: keyof typeof ASK,
  collection: C,
  record?: RecordOf<C>,
): boolean {
  const [policy, codec] = [POLICIES[collection], codecByName.get(collection)];
  if (!policy || !codec) return false;
  const { perm, menus } = staffOf(S.me);
  const me = { staffId: S.me, perm, menus: menusHeld(menus) };
  if (!record) return OWN_RECORDS.includes(policy[action]) || evalRule(policy[action], me, policy);
  const wire = codec.fromLegacy(record);
  // Some kinds name their maker on the page alone.
  if ("by" in record) wire.createdById = record.by || null;
  return ASK[action](me, collection, collection === "leaves" ? withApprovers(wire, DB.org) : wire);
}

const OWNER_FIELDS = ["owner", "by", "ownerId", "createdById"];

/**
 * For scripts outside the page, which name the owner fields themselves. The page asks `may`, which knows all
 * that the server goes by.
 */
export function canDelete(record: object | null | undefined, ...ownerFields: string[]): boolean {
  if (!record) return false;
  if (isPM()) return true;
  const fields = ownerFields.length ? ownerFields : OWNER_FIELDS;
  return S.me !== "" && fields.some((field) => Reflect.get(record, field) === S.me);
}

/** A folder is open when it, or one that holds it, is on the person's list or was made by them. */
export function canFolder(folderId: string | null | undefined, who: string = S.me): boolean {
  const { folders } = staffOf(who);
  if (isPM(who) || !folders || !folderId) return true;
  const passed = new Set<string>();
  for (let id: string | null | undefined = folderId; id && !passed.has(id); ) {
    const folder: FileRecord | undefined = find("files", id);
    if (folders.includes(id) || (folder && folder.by === staffOf(who).id)) return true;
    passed.add(id);
    id = folder?.parent;
  }
  return false;
}

/**
 * The server's own rule for publishing. Where nobody has decided on a person, leads may publish and members
 * may not.
 */
export function pubOn(person: Pick<Staff, "perm" | "pub"> | null | undefined, kind: PubKind): boolean {
  if (!person || person.perm === "pm") return true;
  return person.pub ? person.pub[kind] === true : person.perm === "lead";
}

export const mayPublish = (kind: PubKind): boolean => pubOn(find("staff", S.me), kind);

/**
 * Tells which files and folders the present person finds in the file box. For going through many of them: each
 * folder's right is looked up once.
 */
export function fileSight(): (file: FileRecord) => boolean {
  const all = isPM();
  const open = new Map<string | null, boolean>();
  return ({ id, type, parent, pmOnly }) => {
    if (pmOnly && !all) return false;
    const folder = type === "folder" ? id : parent;
    const known = open.get(folder) ?? canFolder(folder);
    open.set(folder, known);
    return known;
  };
}
