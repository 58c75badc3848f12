import { z } from "zod";
import { codec, type Entity, usual } from "../entity";
import { type EnumOf, ProjectStatusSchema } from "../enums";
import { asStored, orDefault, orNull, partsOf, recordsIn, textIn, textOrNull } from "../values";
import { DateOnly, managed } from "../wire";

export const ProjectSchema = z.strictObject({
  id: z.string(),
  workspaceId: z.string(),
  title: z.string(),
  brand: z.string(),
  crmId: z.string().nullable(),
  bm: z.string().nullable(),
  channelKey: z.string().nullable(),
  assigneeId: z.string().nullable(),
  pmId: z.string().nullable(),
  status: ProjectStatusSchema,
  startOn: DateOnly.nullable(),
  dueOn: DateOnly.nullable(),
  note: z.string(),
  comments: z.array(z.unknown()),
  fromPropId: z.string().nullable(),
  gcalId: z.string().nullable(),
  ...managed,
});

export const projectsEntity: Entity = {
  ...usual,
  name: "projects",
  model: "Project",
  schema: ProjectSchema,
  workspaceScoped: true,
};

export interface ProjectComment {
  by: string;
  text: string;
  at: string;
}

/** What tasks and papers hang on (프로젝트). Its screen is called `sched`. */
export interface Project {
  id: string;
  title: string;
  /** Advertiser name as shown; `crm` is the record. */
  brand: string;
  crm: string | null;
  bm: string | null;
  /** Key in the fixed list of business channels, not a `channels` record. */
  channel: string | null;
  assignee: string | null;
  pm: string | null;
  status: EnumOf<"projectStatus">;
  start: string | null;
  due: string | null;
  note: string;
  comments: ProjectComment[];
  fromProp: string | null;
  gcalId: string | null;
}

const commentOf = partsOf<ProjectComment>({ by: textIn, text: textIn, at: textIn });

export const projectsCodec = codec<z.infer<typeof ProjectSchema>, Project>({
  name: "projects",
  toLegacy: (wire) => ({
    id: wire.id,
    title: wire.title,
    brand: wire.brand,
    crm: orNull(wire.crmId),
    bm: orNull(wire.bm),
    channel: orNull(wire.channelKey),
    assignee: orNull(wire.assigneeId),
    pm: orNull(wire.pmId),
    status: wire.status,
    start: orNull(wire.startOn),
    due: orNull(wire.dueOn),
    note: wire.note,
    comments: asStored(wire.comments, []),
    fromProp: orNull(wire.fromPropId),
    gcalId: orNull(wire.gcalId),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    title: orDefault(page.title, "제목 없음"),
    brand: orDefault(page.brand, ""),
    crmId: textOrNull(page.crm),
    bm: textOrNull(page.bm),
    channelKey: textOrNull(page.channel),
    assigneeId: textOrNull(page.assignee),
    pmId: textOrNull(page.pm),
    status: orDefault(page.status, "plan"),
    startOn: textOrNull(page.start),
    dueOn: textOrNull(page.due),
    note: orDefault(page.note, ""),
    comments: orDefault(page.comments, []),
    fromPropId: textOrNull(page.fromProp),
    gcalId: textOrNull(page.gcalId),
    createdById: null,
  }),
  shown: (wire) => ({ comments: recordsIn(wire.comments, commentOf) }),
});
