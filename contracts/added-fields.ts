import type { CollectionName } from "./registry";

/**
 * Fields that the page came to need when the company's server was there already. One that has not got them refuses every
 * record that carries them. All of them may be null.
 */
const ADDED_FIELDS: Readonly<Partial<Record<CollectionName, readonly string[]>>> = {
  proposals: ["projectId"],
  campaigns: ["videoUrl", "castFee"],
  contracts: ["body", "signOn", "confirmedById", "confirmedAt"],
  files: ["taskReqId"],
};

export const addedFieldsOf = (name: string): readonly string[] => ADDED_FIELDS[name as CollectionName] ?? [];
