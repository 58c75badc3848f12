/*
 * Keeps usage counts and rules in one JSON file per folder. The file is read once, when a Memory
 * is made; after that the store in memory is what counts, and save prunes it and writes it out
 * whole. recordUse changes the counts and saves at once, while hints and growth only read.
 */
import { mkdirSync, readFileSync, renameSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { PyxiGrowth, PyxiPattern } from "../../../contracts/bridge";
import { classifyIntent } from "./intents";
import { type Gene, numberOf } from "./rules";

export const TENANT_ID = "kovarin";
const STORE_VERSION = 1;
export const MAX_STORE_BYTES = 524_288;
export const MAX_LOCAL_PATTERNS = 160;

interface LocalPattern extends PyxiPattern {
  key: string;
  shareWithMother: boolean;
  createdAt: string;
  updatedAt: string;
}

interface Usage {
  uses: number;
  success: number;
  failure: number;
  avgLatencyMs: number;
  lastUsedAt: string | null;
}

interface Mother {
  revision: number;
  genes: Gene[];
  digest: string | null;
  lastPullAt: string | null;
  lastPushAt: string | null;
}

interface Store {
  version: number;
  tenant: string;
  usage: Record<string, Usage>;
  localPatterns: LocalPattern[];
  mother: Mother;
  updatedAt: string | null;
}

/**
 * Built anew on each call, so no two stores share a list or an object that one of them changes.
 */
const empty = (): Store => ({
  version: STORE_VERSION,
  tenant: TENANT_ID,
  usage: {},
  localPatterns: [],
  mother: { revision: 0, genes: [], digest: null, lastPullAt: null, lastPushAt: null },
  updatedAt: null,
});

const listIn = <T>(value: T[] | undefined): T[] => (Array.isArray(value) ? value : []);

/**
 * A file that is missing, unreadable as JSON or of another tenant gives an empty store instead of
 * an error. Fields that the file lacks come from the empty store: one without mother starts at
 * revision 0 with no genes.
 */
function load(file: string): Store {
  try {
    const found: Partial<Store> = JSON.parse(readFileSync(file, "utf8"));
    if (found.tenant !== TENANT_ID) return empty();
    const { mother } = empty();
    return {
      ...empty(),
      ...found,
      usage: { ...found.usage },
      localPatterns: listIn(found.localPatterns),
      mother: { ...mother, ...found.mother, genes: listIn(found.mother?.genes) },
    };
  } catch {
    return empty();
  }
}

const serialized = (store: Store): string => JSON.stringify(store, null, 2);
const sizeOf = (store: Store): number => Buffer.byteLength(serialized(store));

/**
 * Uses dominate the sum: 3 uses at confidence 0.8 weigh 3.8, less than 4 uses at 0.1.
 */
const worth = ({ uses, confidence }: LocalPattern): number => numberOf(uses) + numberOf(confidence);
const mostUsed = (a: { uses: number }, b: { uses: number }): number => numberOf(b.uses) - numberOf(a.uses);

/** Counts by kind of question, and rules: what the assistant keeps on disk. Never a question or an answer. */
export class Memory {
  readonly store: Store;
  private readonly file: string;

  constructor(
    private readonly folder: string,
    private readonly maxBytes = MAX_STORE_BYTES,
  ) {
    this.file = join(folder, "tenant-intelligence.json");
    this.store = load(this.file);
  }

  save(): void {
    this.prune();
    this.store.updatedAt = new Date().toISOString();
    mkdirSync(this.folder, { recursive: true });
    // Written beside the real file and then renamed over it, so a write that breaks off leaves the
    // earlier file whole.
    const beside = `${this.file}.tmp`;
    writeFileSync(beside, serialized(this.store), { mode: 0o600 });
    renameSync(beside, this.file);
  }

  /**
   * Sorts the most valuable patterns to the front, the later updatedAt first among equals, which
   * works on text because ISO times sort as they run. The list is cut to its maximum, then loses
   * its last entry until the serialized store fits. Only patterns give way: usage and mother keep
   * their size.
   */
  private prune(): void {
    const { store } = this;
    store.localPatterns = store.localPatterns
      .sort(
        (a, b) => worth(b) - worth(a) || (a.updatedAt < b.updatedAt ? 1 : a.updatedAt > b.updatedAt ? -1 : 0),
      )
      .slice(0, MAX_LOCAL_PATTERNS);
    while (store.localPatterns.length && sizeOf(store) > this.maxBytes) store.localPatterns.pop();
  }

  /**
   * The text serves only to find its kind and is not stored. The average is rebuilt from its own
   * total: 3 uses at 100 ms and a new one of 200 ms give (300 + 200) / 4 = 125. A kind seen for
   * the first time starts from zero, and a negative latency counts as 0.
   */
  recordUse({ text, ok, latencyMs = 0 }: { text: string; ok: boolean; latencyMs?: number }): void {
    const intent = classifyIntent(text);
    const before = this.store.usage[intent];
    const uses = numberOf(before?.uses);
    const spent = numberOf(before?.avgLatencyMs) * uses + Math.max(0, numberOf(latencyMs));
    this.store.usage[intent] = {
      uses: uses + 1,
      success: numberOf(before?.success) + (ok ? 1 : 0),
      failure: numberOf(before?.failure) + (ok ? 0 : 1),
      avgLatencyMs: Math.round(spent / (uses + 1)),
      lastUsedAt: new Date().toISOString(),
    };
    this.save();
  }

  /** What the model is told about working here. */
  hints(): string {
    const { usage, localPatterns, mother } = this.store;
    // filter returns a new list, so sorting it leaves the order in the store alone.
    const rules = mother.genes.filter(({ confidence }) => confidence >= 0.7).sort(mostUsed);
    const habits = Object.entries(usage)
      .map(([intent, { uses }]) => ({ intent, uses }))
      .filter(({ uses }) => uses >= 2)
      .sort(mostUsed);
    const own = localPatterns.filter(({ confidence }) => confidence >= 0.65).sort(mostUsed);
    // The order decides what the limit of 12 drops. With 6 rules, 3 habits and 6 own patterns
    // there are 15 lines, and the last 3 own patterns fall away.
    return [
      ...rules.slice(0, 6).map(({ text }) => `- [마더 검증] ${text}`),
      ...habits
        .slice(0, 3)
        .map(
          ({ intent, uses }) =>
            `- ${intent} 유형을 자주 사용함(${uses}회): 그 유형은 짧고 실행 가능한 답을 우선`,
        ),
      ...own.slice(0, 6).map(({ text }) => `- ${text}`),
    ]
      .slice(0, 12)
      .join("\n");
  }

  /**
   * Before the first save there is no file, so the size is what the store would take if written
   * now.
   */
  growth(): PyxiGrowth {
    const { usage, localPatterns, mother } = this.store;
    return {
      storageBytes: statSync(this.file, { throwIfNoEntry: false })?.size ?? sizeOf(this.store),
      storageLimitBytes: this.maxBytes,
      localPatterns: localPatterns.length,
      usageTypes: Object.keys(usage).length,
      motherRevision: numberOf(mother.revision),
      motherGenes: mother.genes.length,
      rawConversationStored: false,
    };
  }
}
