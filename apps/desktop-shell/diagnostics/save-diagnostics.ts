import type { NetworkProbe, ProbedEndpoint, RequestFailure, SaveDiagnosis } from "../../../contracts/bridge";
import type { Handlers } from "../bridge";
import {
  cleanCode,
  cleanText,
  diagnosisTexts,
  type GivenFailure,
  normalizeSaveFailure,
  safeRequestUrl,
} from "./save-failure";
import { appendSaveLog } from "./save-log";

const PATIENCE = 3500;
const REUSE = 10_000;

interface ProbeTarget {
  id: string;
  address: string;
}

/** The company server says there whether it is up, over the same scheme that the page uses. */
const defaultEndpoints = (apiUrl: string): readonly ProbeTarget[] => [
  { id: "api", address: new URL("/healthz", apiUrl).href },
];

interface DiagnosticsOptions {
  fetch: typeof fetch;
  apiUrl: string;
  version: string;
  /** Empty for no log. */
  logs: string;
  endpoints?: readonly ProbeTarget[];
  now?: () => number;
}

const errorCode = (error: unknown): string => {
  const { code, cause } = error as { code?: unknown; cause?: { code?: unknown } };
  return cleanCode(cause?.code ?? (typeof code === "string" ? code : "")) || "network-error";
};

/** Finds out why a save failed: the account, the input, the server, or the way to it. */
export class SaveDiagnostics {
  readonly #options: DiagnosticsOptions;
  readonly #endpoints: readonly ProbeTarget[];
  readonly #now: () => number;
  #kept: { startedAt: number; result: NetworkProbe } | undefined;
  #running: Promise<NetworkProbe> | undefined;
  #lastFailure: RequestFailure | null = null;

  constructor(options: DiagnosticsOptions) {
    this.#options = options;
    this.#endpoints = options.endpoints ?? defaultEndpoints(options.apiUrl);
    this.#now = options.now ?? Date.now;
  }

  readonly handlers: Omit<Handlers<"kvosDesktop">, "kvosDesktop.info" | "kvosDesktop.calendar"> = {
    "kvosDesktop.networkProbe": () => this.probe(),
    "kvosDesktop.reportSaveFailure": (report) => this.reportSaveFailure(report ?? {}),
  };

  async probe(timeoutMs = PATIENCE): Promise<NetworkProbe> {
    if (this.#kept && this.#now() - this.#kept.startedAt < REUSE) return this.#kept.result;
    this.#running ??= this.#probeAll(timeoutMs).finally(() => {
      this.#running = undefined;
    });
    return this.#running;
  }

  /** A failed request of the page to the company server. What was known of the network is out of date then. */
  recordRequestFailure({ error, method, url }: Omit<RequestFailure, "at">): void {
    this.#kept = undefined;
    this.#lastFailure = {
      at: new Date(this.#now()).toISOString(),
      error: cleanCode(error),
      method: cleanText(method, 12).replace(/[^A-Za-z]/g, ""),
      url: safeRequestUrl(url),
    };
  }

  async reportSaveFailure(report: GivenFailure): Promise<SaveDiagnosis> {
    const failure = normalizeSaveFailure(report);
    const network = await this.probe();
    const lineIsDown = failure.kind === "unknown" && network.apiReachable === false;
    const kind = lineIsDown ? "network" : failure.kind;
    const { collection, operation, code } = failure;
    const id = `${this.#now().toString(36)}-${Math.random().toString(36).slice(2, 8).padEnd(6, "0")}`;
    appendSaveLog(this.#options.logs, {
      at: new Date(this.#now()).toISOString(),
      id,
      platform: process.platform,
      version: this.#options.version,
      failure: { collection, operation, code, kind },
      network,
    });
    const host = new URL(this.#options.apiUrl).hostname;
    return { id, kind, ...diagnosisTexts(failure, kind, network, host), network };
  }

  async #probeAll(timeoutMs: number): Promise<NetworkProbe> {
    const startedAt = this.#now();
    const endpoints = await Promise.all(this.#endpoints.map((target) => this.#reach(target, timeoutMs)));
    const result: NetworkProbe = {
      checkedAt: new Date(startedAt).toISOString(),
      // This process has no such flag of its own.
      online: null,
      apiReachable: endpoints.find(({ id }) => id === "api")?.reachable ?? null,
      endpoints,
      lastNetworkFailure: this.#lastFailure,
    };
    this.#kept = { startedAt, result };
    return result;
  }

  /** Any reply will do, also a refusal: it came from the other end. */
  async #reach({ id, address }: ProbeTarget, timeoutMs: number): Promise<ProbedEndpoint> {
    try {
      const { status } = await this.#options.fetch(address, {
        method: "HEAD",
        redirect: "manual",
        signal: AbortSignal.timeout(timeoutMs),
      });
      return { id, reachable: true, status };
    } catch (error) {
      return { id, reachable: false, code: errorCode(error) };
    }
  }
}
