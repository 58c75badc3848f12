import { z } from "zod";
import { codec, type Entity, usual } from "../entity";
import {
  ENUM_VALUES,
  type EnumOf,
  LeaveCancelStatusSchema,
  LeaveHalfSchema,
  LeaveKindSchema,
  LeaveStatusSchema,
  PresenceStateSchema,
} from "../enums";
import { asStored, listIn, orDefault, orNull, partsOf, recordsIn, textIn, textOrNull } from "../values";
import { DateOnly, IsoDateTime, managed, managedOnly } from "../wire";

export const ScheduleSchema = z.strictObject({
  id: z.string(),
  staffId: z.string(),
  weekday: z.number().int().min(0).max(6),
  startHHMM: z.string(),
  endHHMM: z.string(),
  weekOf: DateOnly.nullable(),
  ...managedOnly("createdAt"),
});

export const schedulesEntity: Entity = {
  ...usual,
  name: "schedules",
  model: "Schedule",
  schema: ScheduleSchema,
  softDelete: false,
  versioned: false,
};

/** One block of working hours on one weekday. */
export interface Schedule {
  id: string;
  staff: string;
  /** 0 Monday to 6 Sunday. */
  day: number;
  start: string;
  end: string;
  /** Monday of the one week it holds for; null repeats every week. */
  week: string | null;
}

export const schedulesCodec = codec<z.infer<typeof ScheduleSchema>, Schedule>({
  name: "schedules",
  toLegacy: (wire) => ({
    id: wire.id,
    staff: wire.staffId,
    day: wire.weekday,
    start: wire.startHHMM,
    end: wire.endHHMM,
    week: orNull(wire.weekOf),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    staffId: page.staff,
    weekday: orDefault(page.day, 0),
    startHHMM: page.start,
    endHHMM: page.end,
    weekOf: textOrNull(page.week),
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

const changeOf = partsOf<Presence["log"][number]>({
  at: textIn,
  state: (state) => ENUM_VALUES.presenceState.find((one) => one === state) ?? "off",
});

export const presenceCodec = codec<z.infer<typeof PresenceSchema>, Presence>({
  name: "presence",
  toLegacy: (wire) => ({
    id: wire.staffId,
    state: wire.state,
    at: wire.at,
    day: wire.day,
    inAt: orNull(wire.inAt),
    outAt: orNull(wire.outAt),
    log: asStored(wire.log, []),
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
  shown: (wire) => ({ log: recordsIn(wire.log, changeOf) }),
});
