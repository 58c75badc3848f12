import { z } from "zod";

const ISO_SHAPE = /^\d{4}-\d{2}-\d{2}(?:T\d{2}:\d{2}(?::\d{2}(?:\.\d+)?)?(?:Z|[+-]\d{2}:?\d{2})?)?$/;

/** As servers write it nearly always. Ten times as quick to test, and a start tests hundreds of thousands. */
const USUAL_SHAPE =
  /^\d{4}-(?:0[1-9]|1[0-2])-(?:0[1-9]|[12]\d|3[01])T(?:[01]\d|2[0-3]):[0-5]\d:[0-5]\d\.\d{3}Z$/;
const DAY_SHAPE = /^\d{4}-\d{2}-\d{2}$/;

/** A date or a date-time. The shape is tested first: `Date.parse` alone takes "foo 1". */
export const isDateTime = (value: unknown): boolean =>
  typeof value === "string" &&
  (USUAL_SHAPE.test(value) || (ISO_SHAPE.test(value) && !Number.isNaN(Date.parse(value))));
export const IsoDateTime = z.string().refine(isDateTime, "ISO datetime required");

/** Shape only; the calendar is not checked. */
export const looksLikeDay = (value: unknown): boolean => typeof value === "string" && DAY_SHAPE.test(value);
export const DateOnly = z.string().refine(looksLikeDay, "YYYY-MM-DD required");

/** Whole won. */
export const Money = z.number().int().min(0);

/** What only the server writes. A body that carries one of these keys is refused. */
export const SERVER_MANAGED_KEYS = [
  "version",
  "createdAt",
  "updatedAt",
  "createdById",
  "updatedById",
  "deletedAt",
  "deletedById",
  "workspaceId",
  "shipCarrier",
  "shipTrackingNo",
  "shipSentOn",
] as const;

/** The server-managed fields that most kinds share, for spreading at the end of a schema. */
export const managed = {
  version: z.number().int(),
  createdAt: IsoDateTime,
  updatedAt: IsoDateTime,
  createdById: z.string().nullable(),
  updatedById: z.string().nullable(),
  deletedAt: IsoDateTime.nullable(),
  deletedById: z.string().nullable(),
};

/** Some of them, for a kind that lacks the others. */
export const managedOnly = <Key extends keyof typeof managed>(...keys: Key[]) =>
  Object.fromEntries(keys.map((key) => [key, managed[key]])) as Pick<typeof managed, Key>;

/** What a create may carry: the kind's own fields, still strict. Absent fields take their defaults. */
export function deriveCreateSchema(schema: z.ZodObject): z.ZodObject {
  const shape = Object.entries(schema.shape).filter(([key]) => !SERVER_MANAGED_KEYS.includes(key as never));
  return z.strictObject(Object.fromEntries(shape));
}

/**
 * What a patch may carry. Defaults are dropped first: a default that filled itself in would blank what the
 * writer never touched.
 */
export function derivePatchSchema(schema: z.ZodObject): z.ZodObject {
  const shape = Object.entries(deriveCreateSchema(schema).shape)
    .filter(([key]) => key !== "id")
    .map(([key, field]) => [key, (field instanceof z.ZodDefault ? field.unwrap() : field) as z.ZodType]);
  return z.strictObject(Object.fromEntries(shape)).partial();
}
