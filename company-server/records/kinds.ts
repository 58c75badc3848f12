import { z } from "zod";
import {
  DEFAULT_WORKSPACE,
  deriveCreateSchema,
  derivePatchSchema,
  ENTITIES,
  type Entity,
  type SERVER_MANAGED_KEYS,
  type WireRecord,
} from "../../contracts";
import { addedFieldsOf } from "../../contracts/added-fields";

/** A kind of record with what the server works out from its description once. */
export interface Kind extends Entity {
  createSchema: z.ZodObject;
  patchSchema: z.ZodObject;
  /** Every field, in the order of the wire record. */
  fields: readonly string[];
  /** The field that holds a record's key. */
  key: "id" | "staffId";
  /** Fields that name records of other kinds, which have to exist. */
  references: Readonly<Record<string, string>>;
}

const REFERENCES: Record<string, Record<string, string>> = {
  tasks: { projectId: "projects" },
  taskreqs: { projectId: "projects", taskId: "tasks" },
  proposals: { crmId: "crm", projectId: "projects" },
  scripts: { crmId: "crm", projectId: "projects", fromPropId: "proposals" },
  campaigns: {
    crmId: "crm",
    projectId: "projects",
    castId: "influencers",
    proposalId: "proposals",
    scriptId: "scripts",
  },
  contracts: { crmId: "crm", projectId: "projects", templateId: "ctTemplates", proposalId: "proposals" },
  files: {
    parentId: "files",
    crmId: "crm",
    projectId: "projects",
    taskId: "tasks",
    scriptId: "scripts",
    proposalId: "proposals",
  },
  mails: { crmId: "crm" },
  notes: { toId: "staff" },
};

type Kinds = ReadonlyMap<string, Kind>;

const kindsWith = (schemaOf: (entity: Entity) => z.ZodObject): Kinds =>
  new Map(
    ENTITIES.map((entity) => {
      const schema = schemaOf(entity);
      const kind: Kind = {
        ...entity,
        schema,
        createSchema: deriveCreateSchema(schema),
        patchSchema: derivePatchSchema(schema),
        fields: Object.keys(schema.shape),
        key: "id" in schema.shape ? "id" : "staffId",
        references: REFERENCES[entity.name] ?? {},
      };
      return [entity.name, kind];
    }),
  );

export const RECORD_KINDS = kindsWith(({ schema }) => schema);

/** The same without the fields that the page came to need later. */
export const STRICT_KINDS = kindsWith(({ name, schema }) => {
  const fields = Object.entries(schema.shape).filter(([key]) => !addedFieldsOf(name).includes(key));
  return z.strictObject(Object.fromEntries(fields));
});

export const keyOf = (kind: Kind, record: WireRecord): string => String(record[kind.key]);

export const versionOf = (record: WireRecord): number =>
  typeof record.version === "number" ? record.version : 0;

/** Deleted softly: kept, and shown to nobody. */
export const isDeleted = (record: WireRecord): boolean => Boolean(record.deletedAt);

/** A new record: the given fields, what the server fills in where they say nothing, and null for the rest. */
export function storedRecord(
  kind: Kind,
  given: WireRecord,
  { now, staffId }: { now: string; staffId: string | null },
): WireRecord {
  const managed: Record<(typeof SERVER_MANAGED_KEYS)[number], unknown> & WireRecord = {
    version: 1,
    createdAt: now,
    updatedAt: now,
    createdById: staffId,
    updatedById: staffId,
    deletedAt: null,
    deletedById: null,
    workspaceId: DEFAULT_WORKSPACE,
    shipCarrier: null,
    shipTrackingNo: null,
    shipSentOn: null,
  };
  const record: WireRecord = {};
  for (const field of kind.fields) record[field] = given[field] ?? managed[field] ?? null;
  return record;
}
