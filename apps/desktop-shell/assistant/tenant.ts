/*
 * Answers questions through a model runner and keeps what one company teaches it in a local store.
 * A question is checked, given a slot, wrapped in system messages and raced against cancellation
 * or the time limit; however that ends, its slot is freed and its use counted. Learned rules,
 * usage counts and issued rules share one store, and methods that change it directly save it
 * before they return. Only marked rules and bare counts go into the outgoing bundle, while
 * incoming rules must carry a higher revision and pass verification before they replace the old
 * ones.
 */
import type {
  PyxiAnswer,
  PyxiGenome,
  PyxiGenomeResult,
  PyxiGrowth,
  PyxiHealth,
  PyxiUpstreamBundle,
} from "../../../contracts/bridge";
import { messageOf } from "../errors";
import { Memory, TENANT_ID } from "./memory";
import type { Message, ModelHealth, ModelRunner } from "./model-runner";
import { ownServer } from "./own-server";
import { GENE_KINDS, isGeneralizedPattern, numberOf, plainGene, SCOPES, verifyMotherGenome } from "./rules";

/**
 * A third question is refused at once, not queued.
 */
const MAX_ACTIVE_REQUESTS = 2;
/**
 * A longer question is refused, whereas a longer system text is silently cut to this length.
 */
const LONGEST_TEXT = 8000;
const LONGEST_CONTEXT = 12_000;
/**
 * In milliseconds, so two minutes from the moment the slot is taken.
 */
const PATIENCE = 120_000;

const BOUNDARY = [
  "[테넌트 경계]",
  "너는 KOVARIN 전용 픽셈 자식 런타임이다. 이 테넌트가 제공한 업무 맥락만 사용한다.",
  "회사 데이터 원문을 학습 패턴이라고 주장하거나 외부로 전송하지 않는다.",
];

interface Question {
  text?: string;
  system?: string;
  context?: string;
}

export interface TenantOptions {
  storageDir: string;
  runner?: ModelRunner;
  maxStoreBytes?: number;
  /** Of whoever signs the rules. */
  rulesKey?: string;
}

const requestId = (): string => `px_${Date.now().toString(36)}_${Math.random().toString(36).slice(2, 8)}`;

/**
 * Never resolves, and rejects with the very reason given to abort. Raced against the model, it
 * ends the wait even when the runner does not react to the signal. The signal must not be aborted
 * yet, since the event does not fire again for late listeners.
 */
const aborted = (signal: AbortSignal): Promise<never> =>
  new Promise((_, fail) => {
    signal.addEventListener("abort", () => fail(signal.reason), { once: true });
  });

/** The assistant of this one company: its rules go with every question, and what it learns stays here. */
export class PyxiTenantRuntime {
  readonly runner: ModelRunner;
  private readonly memory: Memory;
  private readonly controllers = new Map<string, AbortController>();

  constructor(private readonly options: TenantOptions) {
    if (!options.storageDir) throw new Error("픽셈 테넌트 저장 위치가 필요합니다.");
    this.runner = options.runner ?? ownServer();
    this.memory = new Memory(options.storageDir, options.maxStoreBytes);
  }

  /**
   * A runner that fails its check yields ready: false with a message instead of a rejection, so
   * growth is still reported; ok stays true either way.
   */
  async health(): Promise<PyxiHealth> {
    const found = await this.runner.health().catch(
      (error): ModelHealth => ({
        ready: false,
        error: messageOf(error) || "로컬 모델을 찾지 못했습니다.",
      }),
    );
    const growth = this.growthStatus();
    return { ok: true, tenant: TENANT_ID, runtime: "embedded-client", ...found, growth };
  }

  async ask({ text, system, context }: Question = {}): Promise<PyxiAnswer> {
    const question = String(text ?? "").trim();
    if (!question) throw new Error("질문이 비어 있습니다.");
    if (question.length > LONGEST_TEXT) throw new Error("질문이 너무 깁니다.");
    // Nothing is awaited between this check and the set below, so two calls cannot both take the
    // last slot. Questions refused up to here are not counted as use.
    if (this.controllers.size >= MAX_ACTIVE_REQUESTS)
      throw new Error("픽셈이 다른 요청을 처리하고 있습니다.");

    const id = requestId();
    const request = new AbortController();
    const { signal } = request;
    this.controllers.set(id, request);
    const began = Date.now();
    // This error becomes the abort reason, and through the race it is what the caller of ask sees.
    const patience = setTimeout(() => request.abort(new Error("응답 시간이 초과되었습니다.")), PATIENCE);
    let ok = false;
    try {
      const messages = this.messages(question, String(system ?? ""), String(context ?? ""));
      const chat = this.runner.chat({ messages, temperature: 0.4, numCtx: 8192, signal });
      const answer = (await Promise.race([aborted(signal), chat])).trim();
      if (!answer) throw new Error("픽셈의 답변이 비어 있습니다.");
      ok = true;
      return { ok, text: answer, requestId: id };
    } finally {
      // Runs after an answer, a failure and an abort alike. Without it the timer would run on and
      // the slot would stay taken. After cancel the entry is already gone, and the delete does
      // nothing.
      clearTimeout(patience);
      this.controllers.delete(id);
      this.count(question, ok, Date.now() - began);
    }
  }

  /** A full disk costs a count, not the answer. */
  private count(text: string, ok: boolean, latencyMs: number): void {
    try {
      this.memory.recordUse({ text, ok, latencyMs });
    } catch (error) {
      console.warn("[픽셈]", messageOf(error));
    }
  }

  /**
   * The order is the caller's system text, the boundary with any learned hints, the company data,
   * then the question as the only user message. Empty parts drop out, so with neither system nor
   * context just the boundary and the question are sent.
   */
  private messages(question: string, system: string, context: string): Message[] {
    const hints = this.memory.hints();
    const boundary = [...BOUNDARY, ...(hints ? ["[로컬 적응 패턴]", hints] : [])].join("\n");
    const data = context && `[현재 요청용 회사 데이터]\n${context.slice(0, LONGEST_CONTEXT)}`;
    const rules = [system.slice(0, LONGEST_TEXT), boundary, data].filter(Boolean);
    return [
      ...rules.map((content): Message => ({ role: "system", content })),
      { role: "user", content: question },
    ];
  }

  cancel(): { ok: true; cancelled: number } {
    // Read before the map is cleared, or it would be zero. Clearing frees the slots at once,
    // without waiting for the aborted questions to reach their own cleanup.
    const cancelled = this.controllers.size;
    for (const request of this.controllers.values()) request.abort(new Error("요청이 취소되었습니다."));
    this.controllers.clear();
    return { ok: true, cancelled };
  }

  growthStatus(): PyxiGrowth {
    return this.memory.growth();
  }

  /** Keeps a rule that holds for everybody. */
  rememberPattern({
    kind = "pattern",
    scope = "general",
    text = "",
    confidence = 0.5,
    shareWithMother = false,
  }): { ok: true } | { ok: false; error: string } {
    // Spacing and case do not make a new rule: "Ship  FAST " is kept as "Ship FAST" under the key
    // "pattern:general:ship fast", and a later "ship fast" only raises its uses from 1 to 2. The
    // first spelling stays.
    const rule = text.replace(/\s+/g, " ").trim();
    if (!GENE_KINDS.includes(kind) || !SCOPES.includes(scope) || !isGeneralizedPattern(rule))
      return { ok: false, error: "일반화되지 않았거나 민감정보가 포함된 패턴입니다." };
    const { localPatterns } = this.memory.store;
    const key = `${kind}:${scope}:${rule.toLowerCase()}`;
    const updatedAt = new Date().toISOString();
    // Held between 0 and 1, so 1.7 becomes 1. Repeating a rule can raise its confidence but not
    // lower it, and once marked for sharing it stays marked.
    const sure = Math.min(1, Math.max(0, numberOf(confidence)));
    const known = localPatterns.find((one) => one.key === key);
    if (known)
      Object.assign(known, {
        uses: (known.uses || 1) + 1,
        confidence: Math.max(numberOf(known.confidence), sure),
        shareWithMother: known.shareWithMother || shareWithMother,
        updatedAt,
      });
    else
      localPatterns.push({
        key,
        kind,
        scope,
        text: rule,
        confidence: sure,
        uses: 1,
        shareWithMother,
        createdAt: updatedAt,
        updatedAt,
      });
    this.memory.save();
    return { ok: true };
  }

  /** What may be told outside: rules marked for it, and how often which kind of question came. */
  buildUpstreamBundle(): PyxiUpstreamBundle {
    // Each rule is tested again as it leaves, not only when it was learned. Fields are picked by
    // name, so keys, timestamps and anything else in the store stay behind.
    const { usage, localPatterns, mother } = this.memory.store;
    return {
      version: 1,
      tenant: TENANT_ID,
      generatedAt: new Date().toISOString(),
      motherRevision: numberOf(mother.revision),
      patterns: localPatterns
        .filter(({ shareWithMother, text }) => shareWithMother === true && isGeneralizedPattern(text))
        .map(({ kind, scope, text, confidence, uses }) => ({ kind, scope, text, confidence, uses })),
      usage: Object.fromEntries(
        Object.entries(usage).map(([intent, { uses, success, failure }]) => [
          intent,
          { uses, success, failure },
        ]),
      ),
    };
  }

  markUpstreamSynced(): { ok: true; at: string } {
    const at = new Date().toISOString();
    this.memory.store.mother.lastPushAt = at;
    this.memory.save();
    return { ok: true, at };
  }

  /** Takes newer rules, if whoever issues them has signed them. */
  applyMotherGenome(bundle: PyxiGenome | null | undefined): PyxiGenomeResult {
    const { store } = this.memory;
    // A missing bundle, or one that says nothing changed, still notes the time of the pull.
    const current = numberOf(store.mother.revision);
    const lastPullAt = new Date().toISOString();
    if (!bundle || bundle.changed === false) {
      store.mother.lastPullAt = lastPullAt;
      this.memory.save();
      return { ok: true, changed: false, revision: current };
    }
    const revision = Number(bundle.revision);
    // Checked before the signature, so an older bundle cannot bring back earlier rules however
    // well it is signed.
    if (revision <= current) return { ok: false, error: "이전 또는 같은 게놈 버전은 적용하지 않습니다." };
    const verified = verifyMotherGenome(bundle, this.options.rulesKey);
    if (!verified.ok) return verified;
    const genes = (bundle.genes ?? []).map(plainGene);
    // Issued genes are replaced as a whole, not merged, and the spread keeps the remaining fields,
    // such as the time of the last push. Locally learned patterns are untouched.
    store.mother = { ...store.mother, revision, genes, digest: verified.digest, lastPullAt };
    this.memory.save();
    return { ok: true, changed: true, revision, genes: genes.length };
  }
}
