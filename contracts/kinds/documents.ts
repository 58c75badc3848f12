import { z } from "zod";
import { codec, type Entity, usual } from "../entity";
import { type EnumOf, ProposalStatusSchema } from "../enums";
import {
  asStored,
  ifAny,
  isTrue,
  listIn,
  numberIn,
  orDefault,
  orNull,
  partsOf,
  recordIn,
  recordsIn,
  textIn,
  textOrNull,
  textsIn,
} from "../values";
import { DateOnly, Money, managedOnly } from "../wire";

export const ProposalSchema = z.strictObject({
  id: z.string(),
  crmId: z.string().nullable(),
  status: ProposalStatusSchema,
  brand: z.string(),
  lead: z.string(),
  bullets: z.array(z.unknown()),
  blocks: z.array(z.unknown()),
  pkgOn: z.boolean(),
  pkgDis: Money,
  commerce: z.array(z.string()),
  foot: z.string(),
  spawned: z.boolean(),
  ownerId: z.string().nullable(),
  onDate: DateOnly.nullable(),
  projectId: z.string().nullable().default(null),
  ...managedOnly("version", "createdAt", "updatedAt", "deletedAt"),
});

export const proposalsEntity: Entity = {
  ...usual,
  name: "proposals",
  model: "Proposal",
  schema: ProposalSchema,
};

/** A line of a block's table: label and text. */
export interface BlockRow {
  k: string;
  v: string;
}

/** One content piece that a script follows. */
export interface ScriptBlock {
  id: string;
  /** Key in the product master; null for a piece made by hand. */
  preset: string | null;
  title: string;
  rows: BlockRow[];
}

/** One content piece as it is offered, with its price. */
export interface ProposalBlock extends ScriptBlock {
  /** The advertiser may drop it. */
  optional: boolean;
  /** Won; 0 is agreed later. */
  price: number;
  priceNote: string;
  /** Image slots, the representative cut first. */
  shots: (string | null)[];
  links: string[];
  note: string;
}

/** An offer to an advertiser (제안서): pieces of content, each made from a programme of the product master. */
export interface Proposal {
  id: string;
  crm: string | null;
  status: EnumOf<"proposalStatus">;
  brand: string;
  lead: string;
  bullets: string[];
  blocks: ProposalBlock[];
  pkgOn: boolean;
  pkgDis: number;
  /** Keys of commerce options, in the order chosen. */
  commerce: string[];
  foot: string;
  /** Its projects and tasks have been made. */
  spawned?: boolean;
  owner: string | null;
  at: string | null;
  proj?: string | null;
  /** Lives in the window only. */
  updated?: string;
}

const rowOf = partsOf<BlockRow>({ k: textIn, v: textIn });
const blockParts = {
  id: textIn,
  preset: textOrNull,
  title: textIn,
  rows: (rows: unknown) => recordsIn(rows, rowOf),
};
const scriptBlock = partsOf<ScriptBlock>(blockParts);
const proposalBlock = partsOf<ProposalBlock>({
  ...blockParts,
  optional: isTrue,
  price: numberIn,
  priceNote: textIn,
  shots: (shots) => listIn(shots).map(textOrNull),
  links: textsIn,
  note: textIn,
});

/**
 * Pieces go by their id. Where some have the same or none, as after a copy by hand, what is written in one would land in
 * another, and taking one off would take both.
 */
const withOwnIds = (blocks: readonly ProposalBlock[]): ProposalBlock[] =>
  blocks.map((block, at) =>
    block.id && blocks.findIndex(({ id }) => id === block.id) === at
      ? block
      : { ...block, id: `${block.id}-${at}` },
  );

/** Few proposals belong to a project: a link that is missing on one side stays missing on the other. */
export const proposalsCodec = codec<z.infer<typeof ProposalSchema>, Proposal>({
  name: "proposals",
  toLegacy: (wire) => ({
    id: wire.id,
    crm: orNull(wire.crmId),
    status: wire.status,
    brand: wire.brand,
    lead: wire.lead,
    bullets: asStored(wire.bullets, []),
    blocks: asStored(wire.blocks, []),
    pkgOn: wire.pkgOn,
    pkgDis: wire.pkgDis,
    commerce: orDefault(wire.commerce, []),
    foot: wire.foot,
    spawned: wire.spawned,
    owner: orNull(wire.ownerId),
    at: orNull(wire.onDate),
    ...(wire.projectId ? { proj: wire.projectId } : {}),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    crmId: textOrNull(page.crm),
    status: orDefault(page.status, "draft"),
    brand: orDefault(page.brand, ""),
    lead: orDefault(page.lead, ""),
    bullets: orDefault(page.bullets, []),
    blocks: orDefault(page.blocks, []),
    pkgOn: isTrue(page.pkgOn),
    pkgDis: orDefault(page.pkgDis, 0),
    commerce: orDefault(page.commerce, []),
    foot: orDefault(page.foot, ""),
    spawned: isTrue(page.spawned),
    ownerId: textOrNull(page.owner),
    onDate: textOrNull(page.at),
    ...("proj" in page ? { projectId: textOrNull(page.proj) } : {}),
  }),
  shown: (wire) => ({
    bullets: textsIn(wire.bullets),
    blocks: withOwnIds(recordsIn(wire.blocks, proposalBlock)),
  }),
});

export const ScriptSchema = z.strictObject({
  id: z.string(),
  crmId: z.string().nullable(),
  projectId: z.string().nullable().default(null),
  inquiryId: z.string().nullable(),
  brand: z.string(),
  product: z.string(),
  blocks: z.array(z.unknown()),
  scenes: z.unknown().nullable(),
  raw: z.string(),
  script: z.string(),
  usp: z.string(),
  note: z.string(),
  status: z.string(),
  ownerId: z.string().nullable(),
  onDate: DateOnly.nullable(),
  fromPropId: z.string().nullable(),
  ...managedOnly("version", "createdAt", "updatedAt", "deletedAt"),
});

export const scriptsEntity: Entity = { ...usual, name: "scripts", model: "Script", schema: ScriptSchema };

export interface Scene {
  /** Situation and directions. */
  act?: string;
  line?: string;
  /** Cuts to shoot. */
  memo?: string;
}

export interface ScriptHead {
  format?: string;
  cast?: string;
  intro?: string;
  ppl?: string;
  /** Written by hand; empty for the assembled title. */
  title?: string;
  /** Typed by hand, for a brand that is called otherwise than its advertiser. */
  brand?: string;
  /** "1" once a person has confirmed the guessed format. */
  fmtOk?: string;
}

/** Block id, colon and the scene's index from 0. */
export type SceneKey = `${string}:${number}`;

/** The head has a key of its own, which no scene can take. */
export type Scenes = { [key: SceneKey]: Scene } & { __head?: ScriptHead };

/** What is said and shown in a video (대본), scene by scene. */
export interface Script {
  id: string;
  crm: string | null;
  proj?: string | null;
  inq?: string | null;
  brand: string;
  product: string;
  blocks: ScriptBlock[];
  scenes: Scenes;
  /** The machine's draft. Advertisers never see it. */
  raw: string;
  /** The scenes joined to one text. */
  script: string;
  usp: string;
  note: string;
  status: string;
  owner: string | null;
  at: string | null;
  /** The proposal it was copied out of, when older data was taken over. */
  fromProp?: string | null;
  /** Lives in the window only. */
  updated?: string;
}

const someText = ifAny(textIn);
const sceneOf = partsOf<Scene>({ act: someText, line: someText, memo: someText });
const headOf = partsOf<ScriptHead>({
  format: someText,
  cast: someText,
  intro: someText,
  ppl: someText,
  title: someText,
  brand: someText,
  fmtOk: someText,
});
const scenesOf = (scenes: object): Scenes =>
  Object.fromEntries(
    Object.entries(scenes).flatMap(([key, scene]) => {
      // Scenes of the first scripts are lists. Nothing here reads them, and they stay.
      const read = Array.isArray(scene)
        ? scene
        : recordIn<object>(scene, key === "__head" ? headOf : sceneOf);
      return read ? [[key, read]] : [];
    }),
  );

export const scriptsCodec = codec<z.infer<typeof ScriptSchema>, Script>({
  name: "scripts",
  toLegacy: (wire) => ({
    id: wire.id,
    crm: orNull(wire.crmId),
    proj: orNull(wire.projectId),
    inq: orNull(wire.inquiryId),
    brand: wire.brand,
    product: wire.product,
    blocks: asStored(wire.blocks, []),
    scenes: asStored(wire.scenes, {}),
    raw: wire.raw,
    script: wire.script,
    usp: wire.usp,
    note: wire.note,
    status: wire.status,
    owner: orNull(wire.ownerId),
    at: orNull(wire.onDate),
    fromProp: orNull(wire.fromPropId),
  }),
  fromLegacy: (page) => ({
    id: page.id,
    crmId: textOrNull(page.crm),
    projectId: textOrNull(page.proj),
    inquiryId: textOrNull(page.inq),
    brand: orDefault(page.brand, ""),
    product: orDefault(page.product, ""),
    blocks: orDefault(page.blocks, []),
    scenes: orDefault(page.scenes, {}),
    raw: orDefault(page.raw, ""),
    script: orDefault(page.script, ""),
    usp: orDefault(page.usp, ""),
    note: orDefault(page.note, ""),
    status: orDefault(page.status, "draft"),
    ownerId: textOrNull(page.owner),
    onDate: textOrNull(page.at),
    fromPropId: textOrNull(page.fromProp),
  }),
  shown: (wire) => ({
    blocks: recordsIn(wire.blocks, scriptBlock),
    scenes: recordIn(wire.scenes, scenesOf) ?? {},
  }),
});
