import { z } from "zod";
import { codec, type Entity, usual, type WireRecord } from "../entity";
import { ActivityTypeSchema, type EnumOf } from "../enums";
import { cutText, isTrue, numberOr, orDefault, orNull, textOrNull } from "../values";
import { IsoDateTime, managedOnly } from "../wire";

export const ActivitySchema = z.strictObject({
  id: z.string(),
  at: IsoDateTime,
  type: ActivityTypeSchema,
  crmId: z.string().nullable(),
  projectId: z.string().nullable(),
  title: z.string(),
  desc: z.string(),
  ...managedOnly("createdById", "deletedAt"),
});

export const actsEntity: Entity = {
  ...usual,
  name: "acts",
  model: "Activity",
  schema: ActivitySchema,
  versioned: false,
  sortKey: "at",
};

/** One entry in the business log of an advertiser or a project. */
export interface Activity {
  id: string;
  at: string;
  type: EnumOf<"activityType">;
  /** Who wrote it. The server sets it. */
  by: string | null;
  crm: string | null;
  proj: string | null;
  title: string;
  desc: string;
}

export const actsCodec = codec<z.infer<typeof ActivitySchema>, Activity>({
  name: "acts",
  toLegacy: (wire) => ({
    id: wire.id,
    at: wire.at,
    type: wire.type,
    by: orNull(wire.createdById),
    crm: orNull(wire.crmId),
    proj: orNull(wire.projectId),
    title: wire.title,
    desc: wire.desc,
  }),
  fromLegacy: (page) => ({
    id: page.id,
    at: page.at,
    type: page.type,
    createdById: textOrNull(page.by),
    crmId: textOrNull(page.crm),
    projectId: textOrNull(page.proj),
    title: orDefault(page.title, ""),
    desc: orDefault(page.desc, ""),
  }),
});

/** Without limits, so that every stored notice stays readable; `normalizeNoteCreate` sets them. */
export const NotificationSchema = z.strictObject({
  id: z.string(),
  toId: z.string(),
  at: IsoDateTime,
  title: z.string(),
  desc: z.string(),
  go: z.string(),
  read: z.boolean(),
  ...managedOnly("createdById", "deletedAt"),
});

/**
 * Notices (알림) to a person, as the bell shows them. Nobody writes notes here, whatever the collection is
 * called.
 */
export const notesEntity: Entity = {
  ...usual,
  name: "notes",
  model: "Notification",
  schema: NotificationSchema,
  versioned: false,
  sortKey: "at",
};

export const NOTE_TITLE_MAX = 300;
export const NOTE_DESC_MAX = 1000;
export const NOTE_GO_RE = /^[a-z][a-z0-9-]{0,31}$/;

const NOTE_GO_DEFAULT = "dash";

/**
 * Brings a notice that is about to be created into shape, in place. It shortens and replaces instead of
 * refusing: one refused notice would hold up the whole collection, and with it the marks of what was read.
 */
export function normalizeNoteCreate(wire: WireRecord, nowIso: string): WireRecord {
  wire.read = false;
  wire.at = nowIso;
  if (typeof wire.title === "string") wire.title = cutText(wire.title, NOTE_TITLE_MAX);
  if (typeof wire.desc === "string") wire.desc = cutText(wire.desc, NOTE_DESC_MAX);
  if (typeof wire.go !== "string" || !NOTE_GO_RE.test(wire.go)) wire.go = NOTE_GO_DEFAULT;
  return wire;
}

/** A notice to one person, shown under the bell. */
export interface Notice {
  id: string;
  to: string;
  at: string;
  title: string;
  desc: string;
  /** Route to open on a click. */
  go: string;
  read: boolean;
}

export const notesCodec = codec<z.infer<typeof NotificationSchema>, Notice & { by?: string }>({
  name: "notes",
  toLegacy: (wire) => ({
    id: wire.id,
    to: wire.toId,
    at: wire.at,
    title: wire.title,
    desc: wire.desc,
    go: wire.go,
    read: wire.read,
  }),
  fromLegacy: (page) => ({
    id: page.id,
    toId: page.to,
    at: page.at,
    title: orDefault(page.title, ""),
    desc: orDefault(page.desc, ""),
    go: orDefault(page.go, NOTE_GO_DEFAULT),
    read: isTrue(page.read),
    createdById: textOrNull(page.by),
  }),
});

export const SketchSchema = z.strictObject({
  id: z.string(),
  text: z.string(),
  at: IsoDateTime,
  usedTaskId: z.string().nullable(),
  x: z.number(),
  y: z.number(),
  r: z.number(),
  hide: z.boolean(),
  ...managedOnly("version", "createdAt", "updatedAt", "createdById", "deletedAt"),
  /** The owner: every sketch has one. */
  createdById: z.string(),
});

export const sketchesEntity: Entity = { ...usual, name: "sketches", model: "Sketch", schema: SketchSchema };

/** A note card on a person's own board. */
export interface Sketch {
  id: string;
  t: string;
  at: string;
  /** Owner, the only reader. The server sets it. */
  by: string;
  /** The task whose checklist it became an item of. */
  used: string | null;
  x: number;
  y: number;
  /** Tilt in degrees. */
  r: number;
  hide: boolean;
}

export const sketchesCodec = codec<z.infer<typeof SketchSchema>, Sketch>({
  name: "sketches",
  toLegacy: (wire) => ({
    id: wire.id,
    t: wire.text,
    at: wire.at,
    by: wire.createdById,
    used: orNull(wire.usedTaskId),
    x: wire.x,
    y: wire.y,
    r: orDefault(wire.r, 0),
    hide: orDefault(wire.hide, false),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    text: orDefault(page.t, ""),
    at: page.at,
    createdById: page.by,
    usedTaskId: textOrNull(page.used),
    x: numberOr(page.x, 0),
    y: numberOr(page.y, 0),
    r: numberOr(page.r, 0),
    hide: isTrue(page.hide),
  }),
});
