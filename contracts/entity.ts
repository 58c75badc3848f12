import type { z } from "zod";

/** A record as the server stores and sends it, with the server's field names. */
export type WireRecord = Record<string, unknown>;

/** A record as the page keeps it and every screen reads it. */
export interface PageRecord {
  id: string;
}

/** One kind of record. */
export interface Entity {
  name: string;
  model: string;
  schema: z.ZodObject;
  /** A delete marks the record and can be undone. */
  softDelete: boolean;
  /** Writers name the version they last saw; a stale one is refused. */
  versioned: boolean;
  workspaceScoped: boolean;
  sortKey: "createdAt" | "updatedAt" | "at";
  /** A rule over several fields: the Korean message when the whole record breaks it. */
  crossField?: (record: WireRecord) => string | undefined;
}

/** How most kinds are kept. A kind names what is different with it. */
export const usual = {
  softDelete: true,
  versioned: true,
  workspaceScoped: false,
  sortKey: "createdAt",
} as const;

/** Translates one kind both ways, to the letter. Pure: never looks anything up, never changes its argument. */
export interface Codec {
  name: string;
  toLegacy(wire: WireRecord): PageRecord;
  fromLegacy(page: PageRecord): WireRecord;
  /** What screens read in another way than it stands on the wire, such as fields whose form the schema leaves open. */
  shown?(wire: WireRecord): Partial<PageRecord>;
}

/** Types a codec by its own wire and page records. The registry holds them all in the loose form. */
export function codec<Wire, Page extends PageRecord>(own: {
  name: string;
  toLegacy(wire: Wire): Page;
  fromLegacy(page: Page): { [key: string]: unknown };
  shown?(wire: Wire): Partial<Page>;
}): Codec {
  return own as unknown as Codec;
}
