import { z } from "zod";
import { codec, type Entity, usual } from "../entity";
import {
  EmpSchema,
  ENUM_VALUES,
  type EnumOf,
  LeaveCancelStatusSchema,
  LeaveHalfSchema,
  LeaveKindSchema,
  LeaveStatusSchema,
  OrgRankSchema,
  PermSchema,
  PresenceStateSchema,
} from "../enums";
import { listIn, orDefault, orNull, recordsIn, textOrNull } from "../values";
import { DateOnly, IsoDateTime, managed, managedOnly } from "../wire";

/** What a person may publish. */
export const StaffPubSchema = z.strictObject({
  company: z.boolean().optional(),
  proposal: z.boolean().optional(),
  lineup: z.boolean().optional(),
});

export const StaffSchema = z.strictObject({
  id: z.string(),
  workspaceId: z.string(),
  name: z.string(),
  role: z.string(),
  dept: z.string(),
  color: z.string(),
  perm: PermSchema,
  workEmail: z.string(),
  googleEmail: z.string().nullable(),
  menus: z.array(z.string()),
  menusFull: z.boolean(),
  folders: z.array(z.string()),
  emp: EmpSchema,
  pub: StaffPubSchema.nullable(),
  photo: z.string().nullable(),
  joinDate: DateOnly.nullable(),
  leaveAdj: z.number(),
  ...managed,
});

export const staffEntity: Entity = {
  ...usual,
  name: "staff",
  model: "Staff",
  schema: StaffSchema,
  workspaceScoped: true,
};

export interface Staff {
  id: string;
  name: string;
  role: string;
  dept: string;
  color: string;
  perm: EnumOf<"perm">;
  workEmail: string;
  googleEmail: string | null;
  /** Routes open to the person; null opens every menu. */
  menus: string[] | null;
  /** The list of menus is complete: a route missing from it is closed. */
  menusFull: boolean;
  /** File folders open to the person; null opens every folder. */
  folders: string[] | null;
  emp: EnumOf<"emp">;
  pub: z.infer<typeof StaffPubSchema> | null;
  /** Empty for none. */
  photo: string;
  /** Empty when not known. */
  joinDate: string;
  /** Days added to the yearly leave, or taken from it. */
  leaveAdj: number;
}

/** Older records hold the days as text. */
function days(value: unknown): number {
  const count = Number(value);
  return Number.isFinite(count) ? count : 0;
}

export const staffCodec = codec<z.infer<typeof StaffSchema>, Staff>({
  name: "staff",
  toLegacy: (wire) => ({
    id: wire.id,
    name: wire.name,
    role: wire.role,
    dept: wire.dept,
    color: wire.color,
    perm: wire.perm,
    workEmail: wire.workEmail,
    googleEmail: orNull(wire.googleEmail),
    menus: wire.menusFull ? null : orDefault(wire.menus, []),
    menusFull: true,
    folders: listIn(wire.folders).length ? wire.folders : null,
    emp: wire.emp,
    pub: orNull(wire.pub),
    photo: orDefault(wire.photo, ""),
    joinDate: orDefault(wire.joinDate, ""),
    leaveAdj: orDefault(wire.leaveAdj, 0),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    name: orDefault(page.name, "무명"),
    role: orDefault(page.role, ""),
    dept: orDefault(page.dept, ""),
    color: page.color,
    perm: orDefault(page.perm, "member"),
    workEmail: orDefault(page.workEmail, ""),
    googleEmail: textOrNull(page.googleEmail),
    menus: orDefault(page.menus, []),
    // On the wire this says "every menu"; the page's own flag of that name means something else.
    menusFull: orNull(page.menus) === null,
    folders: orDefault(page.folders, []),
    emp: orDefault(page.emp, "full"),
    pub: orNull(page.pub),
    photo: textOrNull(page.photo),
    joinDate: textOrNull(page.joinDate),
    leaveAdj: days(page.leaveAdj),
  }),
});

export const OrgJobWireSchema = z.strictObject({
  id: z.string(),
  name: z.string(),
  members: z.array(z.string()),
  pmId: z.string().nullable(),
});

export const OrgUnitSchema = z.strictObject({
  id: z.string(),
  parentId: z.string().nullable(),
  name: z.string(),
  perm: PermSchema,
  jobs: z.array(OrgJobWireSchema),
  ranks: z.record(z.string(), OrgRankSchema),
  ...managedOnly("version", "createdAt", "updatedAt", "deletedAt"),
});

export const orgEntity: Entity = { ...usual, name: "org", model: "OrgUnit", schema: OrgUnitSchema };

export interface OrgJob {
  id: string;
  n: string;
  /** Staff ids. */
  who: string[];
  pm: string | null;
}

export interface OrgUnit {
  id: string;
  parent: string | null;
  n: string;
  /** Given to everybody placed in the unit. */
  perm: EnumOf<"perm">;
  jobs: OrgJob[];
  /** By staff id. */
  ranks: Record<string, EnumOf<"orgRank">>;
}

const ORG_RANK_VALUES: ReadonlySet<unknown> = new Set(ENUM_VALUES.orgRank);

export const orgCodec = codec<z.infer<typeof OrgUnitSchema>, OrgUnit>({
  name: "org",
  toLegacy: (wire) => ({
    id: wire.id,
    parent: orNull(wire.parentId),
    n: wire.name,
    perm: wire.perm,
    jobs: listIn(wire.jobs).map((job) => ({
      id: job.id,
      n: job.name,
      who: orDefault(job.members, []),
      pm: orNull(job.pmId),
    })),
    ranks: orDefault(wire.ranks, {}),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    parentId: textOrNull(page.parent),
    name: orDefault(page.n, ""),
    perm: orDefault(page.perm, "member"),
    jobs: listIn(page.jobs).map((job) => ({
      id: job.id,
      name: orDefault(job.n, ""),
      members: listIn(job.who),
      pmId: textOrNull(job.pm),
    })),
    ranks: Object.fromEntries(
      Object.entries(orDefault(page.ranks, {})).filter(
        ([id, rank]) => id !== "" && ORG_RANK_VALUES.has(rank),
      ),
    ),
  }),
});

export const LeaveSchema = z.strictObject({
  id: z.string(),
  staffId: z.string(),
  kind: LeaveKindSchema,
  fromOn: DateOnly,
  toOn: DateOnly,
  half: LeaveHalfSchema.nullable(),
  status: LeaveStatusSchema,
  note: z.string(),
  appliedAt: IsoDateTime,
  ok1ById: z.string().nullable(),
  ok1At: IsoDateTime.nullable(),
  okById: z.string().nullable(),
  okAt: IsoDateTime.nullable(),
  reject: z.string().nullable(),
  cancelStatus: LeaveCancelStatusSchema.nullable(),
  cancelById: z.string().nullable(),
  cancelAt: IsoDateTime.nullable(),
  cancelWhy: z.string().nullable(),
  cancelOk1ById: z.string().nullable(),
  cancelOk1At: IsoDateTime.nullable(),
  ...managed,
});

type LeaveWire = z.infer<typeof LeaveSchema>;

export const leavesEntity: Entity = {
  ...usual,
  name: "leaves",
  model: "Leave",
  schema: LeaveSchema,
  crossField: ({ fromOn, toOn }) =>
    typeof fromOn === "string" && typeof toOn === "string" && fromOn > toOn
      ? "휴가 시작일이 종료일보다 늦습니다"
      : undefined,
};

/** An open request to withdraw an approved leave. */
export interface LeaveChange {
  kind: "del";
  by: string | null;
  at: string | null;
  why: string;
  status: EnumOf<"leaveCancelStatus">;
  /** Both only once the first approver has agreed. */
  ok1By?: string;
  ok1At?: string | null;
}

export interface Leave {
  id: string;
  staff: string;
  kind: EnumOf<"leaveKind">;
  from: string;
  to: string;
  half: EnumOf<"leaveHalf"> | null;
  status: EnumOf<"leaveStatus">;
  note: string;
  /** Applicant, who may apply for somebody else. The server sets it. */
  by: string | null;
  at: string;
  ok1By: string | null;
  ok1At: string | null;
  okBy: string | null;
  okAt: string | null;
  reject: string | null;
  change: LeaveChange | null;
}

function openCancel(wire: LeaveWire): LeaveChange | null {
  if (!wire.cancelStatus) return null;
  return {
    kind: "del",
    by: orNull(wire.cancelById),
    at: orNull(wire.cancelAt),
    why: orDefault(wire.cancelWhy, ""),
    status: wire.cancelStatus,
    ...(wire.cancelOk1ById ? { ok1By: wire.cancelOk1ById, ok1At: orNull(wire.cancelOk1At) } : {}),
  };
}

export const leavesCodec = codec<LeaveWire, Leave>({
  name: "leaves",
  toLegacy: (wire) => ({
    id: wire.id,
    staff: wire.staffId,
    kind: wire.kind,
    from: wire.fromOn,
    to: wire.toOn,
    half: orNull(wire.half),
    status: wire.status,
    note: wire.note,
    by: orNull(wire.createdById),
    at: wire.appliedAt,
    ok1By: orNull(wire.ok1ById),
    ok1At: orNull(wire.ok1At),
    okBy: orNull(wire.okById),
    okAt: orNull(wire.okAt),
    reject: orNull(wire.reject),
    change: openCancel(wire),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    staffId: page.staff,
    kind: page.kind,
    fromOn: page.from,
    toOn: page.to,
    half: orNull(page.half),
    status: orDefault(page.status, "ok"),
    note: orDefault(page.note, ""),
    createdById: textOrNull(page.by),
    appliedAt: page.at,
    ok1ById: textOrNull(page.ok1By),
    ok1At: textOrNull(page.ok1At),
    okById: textOrNull(page.okBy),
    okAt: textOrNull(page.okAt),
    reject: textOrNull(page.reject),
    cancelStatus: orNull(page.change?.status),
    cancelById: textOrNull(page.change?.by),
    cancelAt: textOrNull(page.change?.at),
    cancelWhy: page.change ? orDefault(page.change.why, "") : null,
    cancelOk1ById: textOrNull(page.change?.ok1By),
    cancelOk1At: textOrNull(page.change?.ok1At),
  }),
});

/** One record a person, kept under the staff id. */
export const PresenceSchema = z.strictObject({
  staffId: z.string(),
  state: PresenceStateSchema,
  at: IsoDateTime,
  day: DateOnly,
  inAt: IsoDateTime.nullable(),
  outAt: IsoDateTime.nullable(),
  log: z.array(z.unknown()),
});

export const presenceEntity: Entity = {
  ...usual,
  name: "presence",
  model: "Presence",
  schema: PresenceSchema,
  softDelete: false,
  versioned: false,
  sortKey: "at",
};

export interface Presence {
  /** Staff id. */
  id: string;
  state: EnumOf<"presenceState">;
  at: string;
  /** The day that `inAt`, `outAt` and `log` are about. */
  day: string;
  inAt: string | null;
  outAt: string | null;
  /** Newest last, twelve at most. */
  log: { at: string; state: EnumOf<"presenceState"> }[];
}

export const presenceCodec = codec<z.infer<typeof PresenceSchema>, Presence>({
  name: "presence",
  toLegacy: (wire) => ({
    id: wire.staffId,
    state: wire.state,
    at: wire.at,
    day: wire.day,
    inAt: orNull(wire.inAt),
    outAt: orNull(wire.outAt),
    log: recordsIn<Presence["log"][number]>(wire.log),
  }),
  fromLegacy: (page) => ({
    staffId: page.id,
    state: orDefault(page.state, "off"),
    at: page.at,
    day: page.day,
    inAt: textOrNull(page.inAt),
    outAt: textOrNull(page.outAt),
    log: listIn(page.log),
  }),
});
