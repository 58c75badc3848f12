import { z } from "zod";
import { codec, type Entity, usual } from "../entity";
import { EmpSchema, ENUM_VALUES, type EnumOf, OrgRankSchema, PermSchema } from "../enums";
import { isTrue, listIn, orDefault, orNull, recordsIn, textOrNull } from "../values";
import { DateOnly, managed, managedOnly } from "../wire";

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
    menus: isTrue(wire.menusFull) ? null : orDefault(wire.menus, []),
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
    jobs: recordsIn<z.infer<typeof OrgJobWireSchema>>(wire.jobs).map((job) => ({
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
    jobs: recordsIn<OrgJob>(page.jobs).map((job) => ({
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
