import type { PageRecords } from "../../../../contracts/registry";
import { fieldsIn } from "../../../../contracts/values";
import { finder } from "../../backend/finder";
import { device } from "../base/device";
import type { Route } from "./routes";

/** In this order the collections are read at start: what others point at comes early. */
export const COLLECTIONS = [
  "sketches",
  "org",
  "staff",
  "tasks",
  "taskreqs",
  "projects",
  "crm",
  "files",
  "uploads",
  "mails",
  "templates",
  "acts",
  "notes",
  "presence",
  "channels",
  "rates",
  "proposals",
  "schedules",
  "leaves",
  "guides",
  "influencers",
  "magazineIssues",
  "inquiries",
  "campaigns",
  "contracts",
  "ctTemplates",
  "scripts",
  "publicLinks",
] as const satisfies readonly (keyof PageRecords)[];

export type Collection = (typeof COLLECTIONS)[number];
export type RecordOf<C extends Collection> = PageRecords[C];
export type Records = { [C in Collection]: RecordOf<C>[] };

/** Company settings that screens read beside the records. No collection: never saved through `save`. */
export interface CompanyMeta {
  teamOpen?: boolean;
  ctPrograms?: unknown[];
}

export const emptyRecords = (): Records =>
  Object.fromEntries(COLLECTIONS.map((name) => [name, []])) as unknown as Records;

/**
 * Notes which collections were looked at, each by a bit of its own (32 at most): lists are looked at
 * thousands of times in a draw.
 */
let looked = 0;

/** Does some work, and tells which collections it has looked at. */
export function lookingAt<Result>(work: () => Result): { result: Result; names: Collection[] } {
  const before = looked;
  looked = 0;
  try {
    const result = work();
    return { result, names: COLLECTIONS.filter((_, at) => looked & (1 << at)) };
  } finally {
    looked = before;
  }
}

const finders = {} as Record<Collection, (id: string) => { id: string } | undefined>;

/**
 * The one working copy of the company's data. Colleagues' changes replace its records at any time: keep ids,
 * not objects, across anything that waits.
 */
export const DB = {} as Records & { meta?: CompanyMeta };
for (const [at, name] of COLLECTIONS.entries()) {
  let list: { id: string }[] = [];
  const get = () => {
    looked |= 1 << at;
    return list;
  };
  const set = (other: typeof list) => {
    list = other;
  };
  Object.defineProperty(DB, name, { enumerable: true, get, set });
  finders[name] = finder(get).find;
}

export const find = <C extends Collection>(
  collection: C,
  id: string | null | undefined,
): RecordOf<C> | undefined => (id ? (finders[collection](id) as RecordOf<C> | undefined) : undefined);

export const ACCENTS = [
  { color: "#0071e3", name: "블루", ink: "#fff" },
  { color: "#30a46c", name: "그린", ink: "#08130d" },
  { color: "#f07f26", name: "오렌지", ink: "#1a0d02" },
  { color: "#8e4ec6", name: "퍼플", ink: "#fff" },
  { color: "#d6409f", name: "핑크", ink: "#14020d" },
  { color: "#12a594", name: "틸", ink: "#04120f" },
] as const;

export type LogCollection = "notes" | "acts" | "mails" | "uploads" | "presence";
const KEEP_LOGS: Record<LogCollection, string> = {
  notes: "1w",
  acts: "1m",
  mails: "1m",
  uploads: "1m",
  presence: "1w",
};

/** State of the window. A screen keeps across a redraw only what stands here, under a name of its own. */
export interface UiState {
  me: string;
  route: Route;
  theme: "light" | "dark";
  accent: string;
  seen: number;
  /** Folded menu entries of each person on this device. A taste, never a right. */
  navHide: Record<string, string[]>;
  ret: Record<LogCollection, string>;
  lockMin?: number;
  notifyKinds?: string[];
  /** An older choice. Nothing reads it, and it is kept as it was. */
  railPin?: boolean;

  backTo?: { kind: string; id: string };
  // What is open. The back trail keeps and restores these.
  crm?: string;
  camp?: string;
  script?: string;
  prop?: string;
  contract?: string;
  proj?: string;
  task?: string;
  /** Folder of the file box. */
  dir?: string;
  issue?: string;
  crmFilt?: string;
}

export const S: UiState = {
  me: "",
  route: "dash",
  theme: "light",
  accent: ACCENTS[0].color,
  seen: 0,
  navHide: {},
  ret: { ...KEEP_LOGS },
};

export const PREFS_KEY = "kovi8-prefs";
const KEPT = [
  "theme",
  "accent",
  "me",
  "seen",
  "ret",
  "railPin",
  "navHide",
  "lockMin",
  "notifyKinds",
] as const satisfies readonly (keyof UiState)[];

export function savePrefs(other: Partial<UiState> = {}): void {
  device.write(PREFS_KEY, { ...Object.fromEntries(KEPT.map((key) => [key, S[key]])), ...other });
}

export const loadPrefs = (): Partial<Record<(typeof KEPT)[number], unknown>> =>
  fieldsIn(device.read(PREFS_KEY));

/** Takes this device's preferences over. The stored `me` is only a hint: the server says who signed in. */
export function applyPrefs(): void {
  const kept = loadPrefs();
  S.theme = kept.theme === "dark" ? "dark" : "light";
  S.accent = ACCENTS.some(({ color }) => color === kept.accent) ? String(kept.accent) : ACCENTS[0].color;
  S.seen = typeof kept.seen === "number" ? kept.seen : 0;
  S.ret = { ...KEEP_LOGS, ...fieldsIn<string>(kept.ret) };
  S.navHide = fieldsIn(kept.navHide);
  S.lockMin = typeof kept.lockMin === "number" ? kept.lockMin : undefined;
  S.notifyKinds = Array.isArray(kept.notifyKinds) ? kept.notifyKinds : undefined;
  S.railPin = kept.railPin === true;
}
