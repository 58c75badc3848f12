import { z } from "zod";
import { codec, type Entity, usual } from "../entity";
import { type EnumOf, FileTypeSchema, UploadStateSchema } from "../enums";
import { kstDay } from "../mail-policy";
import {
  asStored,
  ifAny,
  isTrue,
  listIn,
  nameAsRead,
  numberIn,
  numberOr,
  orDefault,
  orNull,
  partsOf,
  recordIn,
  textIn,
  textOrNull,
  textsIn,
} from "../values";
import { DateOnly, IsoDateTime, managedOnly } from "../wire";

export const FileEntrySchema = z.strictObject({
  id: z.string(),
  type: FileTypeSchema,
  name: z.string(),
  parentId: z.string().nullable(),
  objectId: z.string().nullable(),
  glyph: z.string().nullable(),
  hue: z.number().int().nullable(),
  size: z.string().nullable(),
  kind: z.string().nullable(),
  docType: z.string().nullable(),
  crmId: z.string().nullable(),
  projectId: z.string().nullable(),
  taskId: z.string().nullable(),
  taskReqId: z.string().nullable().default(null),
  contractId: z.string().nullable(),
  scriptId: z.string().nullable(),
  proposalId: z.string().nullable(),
  tags: z.array(z.string()),
  path: z.string().nullable(),
  url: z.string().nullable(),
  driveId: z.string().nullable(),
  driveLink: z.string().nullable(),
  driveStub: z.boolean(),
  pmOnly: z.boolean(),
  onAt: IsoDateTime.nullable(),
  ...managedOnly("version", "createdAt", "updatedAt", "createdById", "deletedAt", "deletedById"),
});

export const filesEntity: Entity = { ...usual, name: "files", model: "FileEntry", schema: FileEntrySchema };

/** A file or folder of the file box (파일함). An advertiser's papers (서류) lie there too, and have a `doc`. */
export interface FileRecord {
  id: string;
  type: EnumOf<"fileType">;
  name: string;
  /** Folder that holds it; null at the top. */
  parent: string | null;
  glyph: string | null;
  hue: number | null;
  /** As shown: "12KB". */
  size: string | null;
  /** Creation date. The server sets it. */
  at: string | null;
  /** Creator. The server sets it. */
  by: string | null;
  kind: string | null;
  /** Kind of advertiser document. */
  doc: string | null;
  crm: string | null;
  proj: string | null;
  task: string | null;
  /** Task request it was attached to; most files have none. */
  taskreq?: string | null;
  contract: string | null;
  /** Script document or proposal. */
  script: string | null;
  tags: string[];
  path: string | null;
  url: string | null;
  driveId: string | null;
  driveLink: string | null;
  driveStub: boolean;
  pmOnly: boolean;
}

const dateIn = (time: unknown): string | null =>
  typeof time === "string" && time.length >= 10 ? time.slice(0, 10) : null;

/** For screens, the day in Korea. Cut off the server's time stamp, it is London's. */
const dayOf = (time: unknown): string | null =>
  typeof time === "string" && Number.isFinite(Date.parse(time)) ? kstDay(time) : null;

const midnightOf = (day: unknown): string | null =>
  typeof day === "string" && /^\d{4}-\d{2}-\d{2}$/.test(day) ? `${day}T00:00:00.000Z` : null;

/** Older records hold the size as a number. */
const sizeText = (size: unknown): string | null => (Number.isFinite(size) ? String(size) : textOrNull(size));

export const filesCodec = codec<z.infer<typeof FileEntrySchema>, FileRecord>({
  name: "files",
  toLegacy: (wire) => ({
    id: wire.id,
    type: wire.type,
    name: wire.name,
    parent: orNull(wire.parentId),
    glyph: orNull(wire.glyph),
    hue: orNull(wire.hue),
    size: orNull(wire.size),
    at: dateIn(wire.createdAt),
    by: orNull(wire.createdById),
    kind: orNull(wire.kind),
    doc: orNull(wire.docType),
    crm: orNull(wire.crmId),
    proj: orNull(wire.projectId),
    task: orNull(wire.taskId),
    ...(wire.taskReqId ? { taskreq: wire.taskReqId } : {}),
    contract: orNull(wire.contractId),
    script: wire.scriptId || wire.proposalId || null,
    tags: orDefault(wire.tags, []),
    path: orNull(wire.path),
    url: orNull(wire.url),
    driveId: orNull(wire.driveId),
    driveLink: orNull(wire.driveLink),
    driveStub: orDefault(wire.driveStub, false),
    pmOnly: orDefault(wire.pmOnly, false),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    type: page.type === "folder" ? "folder" : "file",
    name: orDefault(page.name, ""),
    parentId: textOrNull(page.parent),
    objectId: null,
    glyph: textOrNull(page.glyph),
    hue: numberOr(page.hue, null),
    size: sizeText(page.size),
    createdAt: midnightOf(page.at),
    createdById: textOrNull(page.by),
    kind: textOrNull(page.kind),
    docType: textOrNull(page.doc),
    crmId: textOrNull(page.crm),
    projectId: textOrNull(page.proj),
    taskId: textOrNull(page.task),
    ...("taskreq" in page ? { taskReqId: textOrNull(page.taskreq) } : {}),
    contractId: textOrNull(page.contract),
    scriptId: textOrNull(page.script),
    // `script` may name a script or a proposal. The server knows both lists and sorts it out.
    proposalId: null,
    tags: listIn(page.tags),
    path: textOrNull(page.path),
    url: textOrNull(page.url),
    driveId: textOrNull(page.driveId),
    driveLink: textOrNull(page.driveLink),
    driveStub: isTrue(page.driveStub),
    pmOnly: isTrue(page.pmOnly),
    onAt: null,
  }),
  shown: (wire) => ({ name: nameAsRead(wire.name), at: dayOf(wire.createdAt) }),
});

export const UploadSchema = z.strictObject({
  id: z.string(),
  title: z.string(),
  kind: z.string().nullable(),
  channelId: z.string().nullable(),
  target: z.string().nullable(),
  projectId: z.string().nullable(),
  body: z.string().nullable(),
  whenOn: DateOnly.nullable(),
  state: UploadStateSchema,
  meta: z.unknown().nullable(),
  onAt: IsoDateTime.nullable(),
  ...managedOnly("version", "createdAt", "updatedAt", "createdById", "deletedAt"),
});

export const uploadsEntity: Entity = { ...usual, name: "uploads", model: "Upload", schema: UploadSchema };

/** Shown beside the title: how a magazine post is made up, at what hour a video goes out. */
export interface UploadMeta {
  /** "18:30", on the day of `when`. */
  time: string;
  cat: string;
  ratio: string;
  pages: number;
  /** Only when the issue was published. */
  issueId: string;
  /** One label a page. */
  layout: string[];
  /** One line an item. */
  items: string[];
}

/** A request to publish something (발행), in the queue of the upload centre. No file is uploaded by it. */
export interface Upload {
  id: string;
  title: string;
  /** "magazine" for a magazine post, null for a video request. */
  kind: string | null;
  chan: string | null;
  /** Where a magazine post goes: "web" or "instagram". */
  target: string | null;
  proj: string | null;
  body: string | null;
  when: string | null;
  state: EnumOf<"uploadState">;
  meta: Partial<UploadMeta> | null;
  at: string | null;
  /** Creator. The server sets it. */
  by: string | null;
}

const someText = ifAny(textIn);
const metaOf = partsOf<Partial<UploadMeta>>({
  time: someText,
  cat: someText,
  ratio: someText,
  pages: ifAny(numberIn),
  issueId: someText,
  layout: ifAny(textsIn),
  items: ifAny(textsIn),
});

export const uploadsCodec = codec<z.infer<typeof UploadSchema>, Upload>({
  name: "uploads",
  toLegacy: (wire) => ({
    id: wire.id,
    title: wire.title,
    kind: orNull(wire.kind),
    chan: orNull(wire.channelId),
    target: orNull(wire.target),
    proj: orNull(wire.projectId),
    body: orNull(wire.body),
    when: orNull(wire.whenOn),
    state: wire.state,
    meta: asStored(wire.meta, null),
    at: dateIn(wire.createdAt),
    by: orNull(wire.createdById),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    title: orDefault(page.title, ""),
    kind: textOrNull(page.kind),
    channelId: textOrNull(page.chan),
    target: textOrNull(page.target),
    projectId: textOrNull(page.proj),
    body: textOrNull(page.body),
    whenOn: textOrNull(page.when),
    state: orDefault(page.state, "review"),
    meta: orNull(page.meta),
    onAt: null,
    createdAt: midnightOf(page.at),
    createdById: null,
  }),
  shown: (wire) => ({ meta: recordIn(wire.meta, metaOf), at: dayOf(wire.createdAt) }),
});
