import type { CalendarOperation, CalendarReply } from "./calendar";

/**
 * Everything that page and desktop shell say to each other, each under the page global that offers it. Both
 * sides are typed by these two maps: a wrong name or argument does not compile.
 */
export interface BridgeRequests {
  "kvosSession.get"(): HeldSession | null;
  "kvosSession.set"(session: SignedIn | null): true;
  "kvosSession.setLocked"(locked: boolean): true;
  /** Fails with a reason when no browser could be opened: the sign-in then ends at once. */
  "kvosOidc.open"(address: string): void;
  /** A whole document in, the PDF as base64 out. */
  "kvosPDF.make"(html: string): string;
  "kvosDesktop.info"(): { platform: string; version: string };
  "kvosDesktop.networkProbe"(): NetworkProbe;
  "kvosDesktop.reportSaveFailure"(report: SaveFailureReport): SaveDiagnosis;
  "kvosDesktop.calendar"(operation: CalendarOperation, event?: object): CalendarReply;
  "kvosUpdate.version"(): string;
  /** Year, month and day joined by full stops; null when unknown. */
  "kvosUpdate.buildDate"(): string | null;
  "kvosUpdate.platform"(): string;
  "kvosUpdate.check"(): UpdateStatus;
  "kvosUpdate.apply"(): UpdateStatus;
  "kvosUpdate.install"(): UpdateStatus;
  "kvosPyxi.health"(): PyxiHealth;
  "kvosPyxi.ask"(text: string, context?: string, system?: string): PyxiAnswer;
  "kvosPyxi.cancel"(): { ok: true; cancelled: number };
  "kvosPyxi.growthStatus"(): PyxiGrowth;
  "kvosPyxi.upstreamBundle"(): PyxiUpstreamBundle;
  "kvosPyxi.markUpstreamSynced"(): { ok: true; at: string };
  "kvosPyxi.applyMotherGenome"(bundle: PyxiGenome): PyxiGenomeResult;
  "kvosPyxi.prepare"(): PyxiPrepared;
}

export interface BridgeEvents {
  /** The part of a `kvos://` link behind its slashes, such as "task=t12". */
  "kvosLink.onOpen": string;
  "kvosOidc.onCallback": SignInCallback;
  "kvosUpdate.onStatus": UpdateStatus;
  "kvosPyxi.onStatus": PyxiRunnerStatus;
}

export type RequestName = keyof BridgeRequests;
export type EventName = keyof BridgeEvents;

type Group<G extends string> = {
  [N in RequestName as N extends `${G}.${infer Operation}` ? Operation : never]: (
    ...values: Parameters<BridgeRequests[N]>
  ) => Promise<ReturnType<BridgeRequests[N]>>;
} & {
  /** Each subscription returns the function that ends it. */
  [N in EventName as N extends `${G}.${infer Event}` ? Event : never]: (
    listener: (value: BridgeEvents[N]) => void,
  ) => () => void;
};

/** What the shell gives the page. All of it is missing in a browser that the shell does not know. */
export interface BridgeGlobals {
  kvosSession: Group<"kvosSession">;
  kvosOidc: Group<"kvosOidc">;
  kvosLink: Group<"kvosLink">;
  kvosPDF: Group<"kvosPDF">;
  kvosDesktop: Omit<Group<"kvosDesktop">, "reportSaveFailure"> & {
    /** Takes the failure as it came; only names, code and a short message leave the page. */
    reportSaveFailure(failure: unknown): Promise<SaveDiagnosis>;
  };
  kvosUpdate: Group<"kvosUpdate">;
  kvosPyxi: Group<"kvosPyxi">;
}

declare global {
  var kvosSession: BridgeGlobals["kvosSession"] | undefined;
  var kvosOidc: BridgeGlobals["kvosOidc"] | undefined;
  var kvosLink: BridgeGlobals["kvosLink"] | undefined;
  var kvosPDF: BridgeGlobals["kvosPDF"] | undefined;
  var kvosDesktop: BridgeGlobals["kvosDesktop"] | undefined;
  var kvosUpdate: BridgeGlobals["kvosUpdate"] | undefined;
  var kvosPyxi: BridgeGlobals["kvosPyxi"] | undefined;
  /** True in every page of the application's own window. */
  var KVOS_DESKTOP: true | undefined;
}

export interface SessionUser {
  staffId: string;
  email: string;
  perm: string;
}

export interface SignedIn {
  token: string;
  user?: SessionUser | null;
}

export interface HeldSession {
  token: string;
  user: SessionUser | null;
  locked: boolean;
}

/** Each text is empty when the browser's address lacked it. */
export interface SignInCallback {
  code: string;
  state: string;
  error: string;
}

export interface SaveFailureReport {
  collection: string;
  operation: string;
  error: { code: string; message: string };
}

export type SaveFailureKind =
  | "authorization"
  | "authentication"
  | "quota"
  | "sdk"
  | "server-config"
  | "validation"
  | "network"
  | "unknown";

export type ProbedEndpoint =
  { id: string; reachable: true; status: number } | { id: string; reachable: false; code: string };

export interface RequestFailure {
  at: string;
  error: string;
  method: string;
  url: string;
}

export interface NetworkProbe {
  checkedAt: string;
  online: boolean | null;
  apiReachable: boolean | null;
  endpoints: ProbedEndpoint[];
  lastNetworkFailure: RequestFailure | null;
}

/** Three lines for staff. An empty message leaves the words to the page. */
export interface SaveDiagnosis {
  id: string;
  kind: SaveFailureKind;
  message: string;
  why: string;
  action: string;
  network: NetworkProbe;
}

export interface UpdateStatus {
  state:
    | "checking"
    | "available"
    | "latest"
    | "downloading"
    | "downloaded"
    | "error"
    | "installing"
    | "opened";
  version?: string;
  percent?: number;
  message?: string;
}

export interface PyxiSetupInfo {
  profile: string;
  model: string;
  downloadBytes: number;
  installedBytes: number;
  sharedModel: true;
  requiresAdmin: false;
}

export interface PyxiRunnerStatus extends Partial<PyxiSetupInfo> {
  tenant: string;
  profile: string;
  phase: "preparing" | "downloading" | "verifying" | "extracting" | "ready" | "error";
  label?: string;
  receivedBytes?: number;
  totalBytes?: number;
  percent?: number;
  error?: string;
}

export interface PyxiGrowth {
  storageBytes: number;
  storageLimitBytes: number;
  localPatterns: number;
  usageTypes: number;
  motherRevision: number;
  motherGenes: number;
  rawConversationStored: false;
}

export interface PyxiHealth extends Partial<Omit<PyxiSetupInfo, "model">> {
  ok: true;
  ready: boolean;
  /** Null when nothing here runs one. */
  model?: string | null;
  tenant: string;
  runtime: string;
  error: string | null;
  provider?: string;
  setupRequired?: boolean;
  growth: PyxiGrowth;
}

export interface PyxiAnswer {
  ok: true;
  text: string;
  requestId: string;
}

export interface PyxiPrepared extends Partial<PyxiSetupInfo> {
  ok: boolean;
  ready?: boolean;
  error?: string;
}

export interface PyxiPattern {
  kind: string;
  scope: string;
  text: string;
  confidence: number;
  uses: number;
}

export interface PyxiUpstreamBundle {
  version: 1;
  tenant: string;
  generatedAt: string;
  motherRevision: number;
  patterns: PyxiPattern[];
  usage: Record<string, { uses: number; success: number; failure: number }>;
}

export interface PyxiGenome {
  ok: boolean;
  changed: boolean;
  revision: number;
  issuedAt: string;
  genes: (PyxiPattern & { id: string; acceptedAt: string })[];
  digest: string;
  signature: string;
}

export type PyxiGenomeResult =
  | { ok: true; changed: false; revision: number }
  | { ok: true; changed: true; revision: number; genes: number }
  | { ok: false; error: string };
