import { fieldsIn } from "../../../../../contracts/values";
import { device } from "../../base/device";

/**
 * What the server has no place for: whether an advertiser has answered us, which influencers they know from our mails,
 * and which rounds their board leaves out. This device keeps it by the advertiser's id, whatever becomes of the records
 * in the store.
 */
const KEY = "kovi8-brand-memory";

interface Memory {
  replied?: boolean;
  shown?: string[];
  hidden?: string[];
}

const stored = (): [string, Memory][] => Object.entries(fieldsIn<Memory>(device.read(KEY)));

// Lists ask for every row, so the device is read once and not at each question.
let memories: Map<string, Memory> | undefined;
const memoryOf = (crmId: string): Memory => {
  memories ??= new Map(stored());
  return memories.get(crmId) ?? {};
};

function keep(crmId: string, memory: Memory): void {
  // Another window may have written since.
  memories = new Map([...(memories ?? []), ...stored()]);
  memories.set(crmId, { ...memories.get(crmId), ...memory });
  device.write(KEY, Object.fromEntries(memories));
}

/** As somebody has marked it; nothing when nobody has. */
export const repliedOf = (crmId: string): boolean | undefined => {
  const { replied } = memoryOf(crmId);
  return typeof replied === "boolean" ? replied : undefined;
};
export const setReplied = (crmId: string, replied: boolean): void => keep(crmId, { replied });

const listIn = (list: unknown): readonly string[] => (Array.isArray(list) ? list : []);

/** Names of the influencers that our mails have introduced to an advertiser. */
export const shownInfluencers = (crmId: string): readonly string[] => listIn(memoryOf(crmId).shown);
export const addShown = (crmId: string, names: readonly string[]): void =>
  keep(crmId, { shown: [...new Set([...shownInfluencers(crmId), ...names])] });

/** The rounds that were left out when an advertiser's board was sent last. */
export const hiddenRounds = (crmId: string): readonly string[] => listIn(memoryOf(crmId).hidden);
export const setHiddenRounds = (crmId: string, hidden: string[]): void => keep(crmId, { hidden });
