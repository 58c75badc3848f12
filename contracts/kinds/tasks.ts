import { z } from "zod";
import { codec, type Entity, usual } from "../entity";
import { type EnumOf, PrioSchema, TaskKindSchema, TaskReqStatusSchema } from "../enums";
import {
  asStored,
  ifAny,
  isTrue,
  listIn,
  numberOr,
  orDefault,
  orNull,
  partsOf,
  recordIn,
  recordsIn,
  textIn,
  textOrNull,
} from "../values";
import { DateOnly, IsoDateTime, managed } from "../wire";

export const TaskSchema = z.strictObject({
  id: z.string(),
  workspaceId: z.string(),
  text: z.string(),
  ownerId: z.string().nullable(),
  coOwnerIds: z.array(z.string()),
  createdOn: DateOnly,
  doneOn: DateOnly.nullable(),
  prog: z.number().int().min(0).max(100),
  earlyDays: z.number().int().nullable(),
  shared: z.boolean(),
  private: z.boolean(),
  startOn: DateOnly.nullable(),
  dueOn: DateOnly.nullable(),
  dueSetAt: IsoDateTime.nullable(),
  pushes: z.number().int(),
  pushDays: z.number().int(),
  timeHHMM: z.string().nullable(),
  kind: TaskKindSchema.nullable(),
  prio: PrioSchema,
  memo: z.string(),
  subs: z.array(z.unknown()),
  minutes: z.unknown().nullable(),
  boardX: z.number().nullable(),
  boardY: z.number().nullable(),
  projectId: z.string().nullable(),
  crmId: z.string().nullable(),
  fromReqId: z.string().nullable(),
  gcalId: z.string().nullable(),
  source: z.string().nullable(),
  mailTemplate: z.string().nullable(),
  ...managed,
});

export const tasksEntity: Entity = {
  ...usual,
  name: "tasks",
  model: "Task",
  schema: TaskSchema,
  workspaceScoped: true,
  crossField: ({ private: own, coOwnerIds }) =>
    own === true && Array.isArray(coOwnerIds) && coOwnerIds.length > 0
      ? "private task 는 공동 담당을 가질 수 없습니다"
      : undefined,
};

export interface CheckItem {
  t: string;
  done: boolean;
}

export interface Minutes {
  body: string;
  by: string;
  at: string;
  logged?: boolean;
}

export interface Task {
  id: string;
  text: string;
  /** Main owner; empty for nobody. */
  owner: string;
  /** Everybody who works on it, main owner first. */
  owners: string[];
  /** Creator. The server sets it. */
  by: string | null;
  created: string;
  done: string | null;
  prog: number;
  earlyDays: number | null;
  shared: boolean;
  private: boolean;
  start: string | null;
  due: string | null;
  dueSetAt: string | null;
  pushes: number;
  pushDays: number;
  time: string | null;
  kind: EnumOf<"taskKind"> | null;
  prio: EnumOf<"prio">;
  memo: string;
  subs: CheckItem[];
  minutes: Minutes | null;
  rx: number | null;
  ry: number | null;
  proj: string | null;
  crm: string | null;
  fromReq: string | null;
  gcalId: string | null;
  source: string | null;
  mailTemplate: string | null;
  /** Lives in the window only. */
  pushLog?: { at: string; from: string; to: string }[];
}

const checkItem = partsOf<CheckItem>({ t: textIn, done: isTrue });
const minutesOf = partsOf<Minutes>({ body: textIn, by: textIn, at: textIn, logged: ifAny(isTrue) });

/** Main owner and the others, from what the page holds. */
function splitOwners(page: Pick<Task, "owner" | "owners">): { ownerId: string | null; coOwnerIds: string[] } {
  const given: readonly unknown[] = listIn(page.owners).length ? page.owners : [page.owner];
  const people = given.filter((id): id is string => textOrNull(id) !== null);
  const ownerId = textOrNull(page.owner) ?? people[0] ?? null;
  return { ownerId, coOwnerIds: people.filter((id) => id !== ownerId) };
}

export const tasksCodec = codec<z.infer<typeof TaskSchema>, Task>({
  name: "tasks",
  toLegacy: (wire) => {
    const others = listIn(wire.coOwnerIds);
    return {
      id: wire.id,
      text: wire.text,
      owner: wire.ownerId ?? "",
      owners: wire.ownerId ? [...new Set([wire.ownerId, ...others])] : [...others],
      by: orNull(wire.createdById),
      created: wire.createdOn,
      done: orNull(wire.doneOn),
      prog: wire.prog,
      earlyDays: orNull(wire.earlyDays),
      shared: wire.shared,
      private: wire.private,
      start: orNull(wire.startOn),
      due: orNull(wire.dueOn),
      dueSetAt: orNull(wire.dueSetAt),
      pushes: wire.pushes,
      pushDays: wire.pushDays,
      time: orNull(wire.timeHHMM),
      kind: orNull(wire.kind),
      prio: wire.prio,
      memo: wire.memo,
      subs: asStored(wire.subs, []),
      minutes: asStored(wire.minutes, null),
      rx: orNull(wire.boardX),
      ry: orNull(wire.boardY),
      proj: orNull(wire.projectId),
      crm: orNull(wire.crmId),
      fromReq: orNull(wire.fromReqId),
      gcalId: orNull(wire.gcalId),
      source: orNull(wire.source),
      mailTemplate: orNull(wire.mailTemplate),
    };
  },
  fromLegacy: (page) => ({
    id: page.id,
    text: orDefault(page.text, ""),
    ...splitOwners(page),
    createdById: textOrNull(page.by),
    createdOn: page.created,
    doneOn: textOrNull(page.done),
    prog: orDefault(page.prog, 0),
    earlyDays: orNull(page.earlyDays),
    shared: page.shared !== false,
    private: isTrue(page.private),
    startOn: textOrNull(page.start),
    dueOn: textOrNull(page.due),
    dueSetAt: textOrNull(page.dueSetAt),
    pushes: orDefault(page.pushes, 0),
    pushDays: orDefault(page.pushDays, 0),
    timeHHMM: textOrNull(page.time),
    kind: textOrNull(page.kind),
    prio: orDefault(page.prio, "normal"),
    memo: orDefault(page.memo, ""),
    subs: orDefault(page.subs, []),
    minutes: orNull(page.minutes),
    boardX: numberOr(page.rx, null),
    boardY: numberOr(page.ry, null),
    projectId: textOrNull(page.proj),
    crmId: textOrNull(page.crm),
    fromReqId: textOrNull(page.fromReq),
    gcalId: textOrNull(page.gcalId),
    source: textOrNull(page.source),
    mailTemplate: textOrNull(page.mailTemplate),
  }),
  shown: (wire) => ({
    subs: recordsIn(wire.subs, checkItem),
    minutes: recordIn(wire.minutes, minutesOf),
  }),
});

export const TaskRequestSchema = z.strictObject({
  id: z.string(),
  workspaceId: z.string(),
  toId: z.string(),
  text: z.string(),
  dueOn: DateOnly.nullable(),
  prio: PrioSchema,
  projectId: z.string().nullable(),
  memo: z.string(),
  status: TaskReqStatusSchema,
  requestedAt: IsoDateTime,
  editedAt: IsoDateTime.nullable(),
  reject: z.string().nullable(),
  okAt: IsoDateTime.nullable(),
  taskId: z.string().nullable(),
  ...managed,
});

export const taskreqsEntity: Entity = {
  ...usual,
  name: "taskreqs",
  model: "TaskRequest",
  schema: TaskRequestSchema,
  workspaceScoped: true,
};

export interface TaskRequest {
  id: string;
  to: string;
  /** Who asks. The server sets it. */
  by: string | null;
  text: string;
  due: string | null;
  prio: EnumOf<"prio">;
  proj: string | null;
  memo: string;
  status: EnumOf<"taskReqStatus">;
  at: string;
  editedAt: string | null;
  reject: string | null;
  okAt: string | null;
  taskId: string | null;
}

export const taskreqsCodec = codec<z.infer<typeof TaskRequestSchema>, TaskRequest>({
  name: "taskreqs",
  toLegacy: (wire) => ({
    id: wire.id,
    to: wire.toId,
    by: orNull(wire.createdById),
    text: wire.text,
    due: orNull(wire.dueOn),
    prio: wire.prio,
    proj: orNull(wire.projectId),
    memo: wire.memo,
    status: wire.status,
    at: wire.requestedAt,
    editedAt: orNull(wire.editedAt),
    reject: orNull(wire.reject),
    okAt: orNull(wire.okAt),
    taskId: orNull(wire.taskId),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    toId: page.to,
    createdById: textOrNull(page.by),
    text: orDefault(page.text, ""),
    dueOn: textOrNull(page.due),
    prio: orDefault(page.prio, "normal"),
    projectId: textOrNull(page.proj),
    memo: orDefault(page.memo, ""),
    status: orDefault(page.status, "wait"),
    requestedAt: page.at,
    editedAt: textOrNull(page.editedAt),
    reject: textOrNull(page.reject),
    okAt: textOrNull(page.okAt),
    taskId: textOrNull(page.taskId),
  }),
});
