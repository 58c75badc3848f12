import { codecByName } from "../../../contracts/registry";
import { type Clock, wallClock } from "./clock";
import type { BackendConfig } from "./config";
import { BACKEND_ERROR, BackendError, backendErrorFromHttp, isNotFound, toBackendError } from "./errors";
import { type RecordServer, recordServer } from "./records";
import { unknownCollection } from "./translation";

/** A reply whose body takes longer has died on its way. */
const BODY_MS = 180_000;
/** What a weak line may take to send a megabyte: a proposal carries its pictures, and goes up whole. */
export const MEGABYTE_MS = 10_000;
const SEGMENT_RE = /^[A-Za-z0-9_-]{1,64}$/;

/** A value that becomes one segment of a path. */
export function segment(value: unknown, label: string): string {
  const text = String(value || "");
  if (SEGMENT_RE.test(text)) return text;
  throw new BackendError(BACKEND_ERROR.INVALID_ARGUMENT, { message: `${label} 형식이 올바르지 않습니다.` });
}

export const requestId = (): string =>
  globalThis.crypto?.randomUUID?.() ?? `${Date.now().toString(36)}-${Math.random().toString(36).slice(2)}`;

export interface RequestOptions {
  method?: string;
  /** A record, sent as JSON, or a form, sent as it is. */
  body?: object | null;
  /** Laid over the standard headers. */
  headers?: Record<string, string>;
  /** Label that each error carries. */
  operation?: string;
  idempotencyKey?: string;
  ifMatch?: string;
  /** Leaves the body of a successful reply to the caller. */
  raw?: boolean;
  /**
   * Until the reply begins; a large body has more. What takes minutes (AI, reading a contract, mail with attachments)
   * names its own.
   */
  timeoutMs?: number;
}

export interface Reply {
  payload: unknown;
  response: Response;
}

export interface Identity {
  readonly staffId: string;
  readonly email: string;
  readonly role: string;
}

interface ApiBackendOptions {
  config: Pick<BackendConfig["api"], "baseUrl" | "workspace"> & { requestTimeoutMs?: number };
  /** The token of the person this client belongs to, or null once they have left. */
  getToken: () => string | null;
  fetchImpl?: typeof fetch;
  clock?: Clock;
  /** Called when the server no longer knows the sign-in. */
  onExpired?: () => void;
  /** Hears what time it is on the server, and when this computer had asked. */
  onTime?: ((serverTime: number, asked: number) => void) | undefined;
}

const isJson = (response: Response): boolean =>
  !!response.headers.get("content-type")?.includes("application/json");

async function readBody(response: Response): Promise<unknown> {
  try {
    if (isJson(response)) return await response.json();
    const text = await response.text();
    return text ? { message: text.slice(0, 500) } : null;
  } catch {
    return null;
  }
}

/** A server that does not let pages read its clock tells the time by what it has just written. */
const timeIn = (response: Response, method: string, payload: unknown): number =>
  Date.parse(
    response.headers.get("date") ??
      (method === "PATCH" ? String((payload as { updatedAt?: unknown } | null)?.updatedAt) : ""),
  );

/** The page's client of the company server. It belongs to one person, from sign-in to sign-out. */
export class ApiBackend {
  readonly kind = "api";
  readonly reason = null;
  readonly capabilities = Object.freeze({
    collections: true,
    metadata: true,
    realtime: "sse",
    identity: true,
    functions: true,
    objectStorage: true,
  });
  connected = false;
  identity: Identity | null = null;
  readonly tenant: string;
  readonly baseUrl: string;
  readonly clock: Clock;
  readonly getToken: () => string | null;
  readonly fetchImpl: typeof fetch;

  readonly records: RecordServer = recordServer(this);

  private readonly timeoutMs: number;
  private readonly onExpired: (() => void) | undefined;
  private readonly onTime: ApiBackendOptions["onTime"];
  private staffId: string | null = null;
  /** What this page last wrote under each key, so that an unchanged deck of megabytes is not sent again. */
  private readonly written = new Map<string, string>();

  constructor({ config, getToken, fetchImpl, clock = wallClock, onExpired, onTime }: ApiBackendOptions) {
    const client = fetchImpl ?? globalThis.fetch?.bind(globalThis);
    if (!config?.baseUrl || typeof getToken !== "function" || typeof client !== "function")
      throw new BackendError(BACKEND_ERROR.CONFIG_INVALID, {
        message: "API backend 구성(baseUrl, fetch, 세션 토큰)이 완전하지 않습니다.",
      });
    this.tenant = segment(config.workspace, "workspace");
    this.baseUrl = String(config.baseUrl).replace(/\/+$/, "");
    this.timeoutMs = Math.max(1_000, Number(config.requestTimeoutMs) || 15_000);
    this.getToken = getToken;
    this.fetchImpl = client;
    this.clock = clock;
    this.onExpired = onExpired;
    this.onTime = onTime;
  }

  wsPath(path: string): string {
    return `/v1/workspaces/${encodeURIComponent(this.tenant)}${path}`;
  }

  /** Locks the screen when the sign-in is over, unless the person has signed in anew meanwhile. */
  surfaceAuthRequired(error: BackendError, token: string | null = this.getToken()): BackendError {
    if (error.code === BACKEND_ERROR.AUTH_REQUIRED && token === this.getToken()) {
      try {
        this.onExpired?.();
      } catch {
        // The caller has to learn of the failed request, whatever becomes of the lock.
      }
    }
    return error;
  }

  /** The token to send. Without one nothing leaves the page, and the screen locks. */
  tokenFor(operation: string): string {
    const token = this.getToken();
    if (token) return token;
    throw this.surfaceAuthRequired(
      new BackendError(BACKEND_ERROR.AUTH_REQUIRED, { operation, provider: "api" }),
    );
  }

  async request(path: string, options: RequestOptions = {}): Promise<Reply> {
    const { method = "GET", body, operation = method, timeoutMs = this.timeoutMs } = options;
    const token = this.tokenFor(operation);
    const form = body instanceof FormData;
    const text = body && !form ? JSON.stringify(body) : "";
    const patience = timeoutMs + Math.floor(text.length / 1_000_000) * MEGABYTE_MS;
    const headers: Record<string, string> = {
      Accept: "application/json",
      Authorization: `Bearer ${token}`,
      "X-Request-Id": requestId(),
      ...(body && !form && { "Content-Type": "application/json" }),
      ...(options.idempotencyKey && { "Idempotency-Key": options.idempotencyKey }),
      ...(options.ifMatch && { "If-Match": options.ifMatch }),
      ...options.headers,
    };
    const abort = new AbortController();
    let late = false;
    const disarm = this.clock.after(patience, () => {
      late = true;
      abort.abort();
    });
    const asked = Date.now();
    let response: Response;
    try {
      response = await this.fetchImpl(`${this.baseUrl}${path}`, {
        method,
        headers,
        body: form ? body : text || undefined,
        credentials: "omit",
        cache: "no-store",
        signal: abort.signal,
      });
    } catch (error) {
      throw toBackendError(error, {
        message: late ? `서버가 ${patience}ms 안에 응답하지 않았습니다.` : undefined,
        operation,
        provider: "api",
        fallbackCode: BACKEND_ERROR.UNAVAILABLE,
      });
    } finally {
      disarm();
    }
    if (response.ok && options.raw) return { payload: null, response };
    // A slow body is fine, one that has died would hold up everything behind it.
    const giveUp = this.clock.after(BODY_MS, () => abort.abort());
    const payload = await readBody(response);
    giveUp();
    // The sign-in page of a guest network says 200 as well, and nothing was done then.
    if (response.ok && (!payload || isJson(response))) {
      this.onTime?.(timeIn(response, method, payload), asked);
      return { payload, response };
    }
    const error = backendErrorFromHttp(response.status, payload, operation, { sent: method !== "GET" });
    throw this.surfaceAuthRequired(error, token);
  }

  async connect(): Promise<this> {
    const { payload } = await this.request("/v1/health", { operation: "connect" });
    const health = payload as { ok?: unknown; principal?: Record<string, unknown> } | null;
    const about = { provider: "api", operation: "connect" };
    if (health?.ok === true && !health.principal)
      throw this.surfaceAuthRequired(
        new BackendError(BACKEND_ERROR.AUTH_REQUIRED, { ...about, message: "서버 로그인이 만료되었습니다." }),
      );
    const { staffId, email, role } = health?.principal ?? {};
    if (health?.ok !== true || !staffId)
      throw new BackendError(BACKEND_ERROR.FORBIDDEN, {
        ...about,
        message: "서버가 등록된 사용자 신원을 확인하지 못했습니다.",
      });
    this.connected = true;
    this.identity = Object.freeze({
      staffId: String(staffId),
      email: String(email ?? "").toLowerCase(),
      role: String(role || "member"),
    });
    this.staffId = this.identity.staffId;
    return this;
  }

  /** A collection as the server has it now, in page form. It touches neither the store nor what is unsent. */
  async getCollection(name: string): Promise<{ id: string }[]> {
    const codec = codecByName.get(segment(name, "collection"));
    if (!codec) throw unknownCollection(name);
    return (await this.records.listRecords(name)).map((record) => codec.forScreens(record));
  }

  /** A setting of the company; null when it was never written. Fails when the server cannot say. */
  async getMeta(key: string): Promise<unknown> {
    const path = this.wsPath(`/metadata/${segment(key, "meta")}`);
    const operation = `meta.read:${key}`;
    try {
      const { payload, response } = await this.request(path, { operation });
      // A reply that was cut off on its way does not say that nothing is written. One that is meant to be empty does.
      if (!payload && response.status !== 204)
        throw new BackendError(BACKEND_ERROR.UNAVAILABLE, { operation, provider: "api" });
      const value = (payload as { value?: unknown } | null)?.value ?? null;
      if (this.written.get(key) !== JSON.stringify(value)) this.written.delete(key);
      return value;
    } catch (error) {
      if (!isNotFound(error)) throw error;
      this.written.delete(key);
      return null;
    }
  }

  /** Writes a setting whole; the last writer wins. */
  async setMeta(key: string, value: unknown): Promise<void> {
    const path = this.wsPath(`/metadata/${segment(key, "meta")}`);
    const text = JSON.stringify(value);
    if (text && this.written.get(key) === text) return;
    await this.request(path, { method: "PUT", body: { value }, operation: `meta.write:${key}` });
    if (text) this.written.set(key, text);
  }

  /** Changes some fields of the company record. A failed read writes nothing, so no field is ever lost. */
  async updateTenant(patch: Record<string, unknown>): Promise<void> {
    const tenant = (await this.getMeta("tenant")) as Record<string, unknown> | null;
    await this.setMeta("tenant", { ...tenant, ...patch });
  }

  async myStaffId(): Promise<string | null> {
    if (this.staffId) return this.staffId;
    try {
      const { payload } = await this.request("/v1/identity/me", { operation: "identity.me" });
      const id = (payload as { staffId?: unknown } | null)?.staffId;
      this.staffId = id ? String(id) : null;
    } catch {
      // Callers read null as "not signed in".
    }
    return this.staffId;
  }

  async findStaffByEmail(email: unknown): Promise<Record<string, unknown> | null> {
    const plain = (value: unknown) =>
      String(value ?? "")
        .trim()
        .toLowerCase();
    const wanted = plain(email);
    if (!wanted) return null;
    try {
      const staff = (await this.getCollection("staff")) as unknown as Record<string, unknown>[];
      return (
        staff.find(({ workEmail, googleEmail }) => [workEmail, googleEmail].map(plain).includes(wanted)) ??
        null
      );
    } catch (error) {
      console.warn("[로그인] 직원 명부 확인 실패", toBackendError(error).message);
      return null;
    }
  }

  /** The server fixed the person when it made the sign-in; this only confirms it. */
  async linkMember(staffId: unknown): Promise<void> {
    if (!staffId || (await this.myStaffId()) === String(staffId)) return;
    throw new BackendError(BACKEND_ERROR.FORBIDDEN, {
      provider: "api",
      operation: "identity.link",
      message: "로그인 세션과 직원 명부가 일치하지 않습니다 · PM에게 이메일 등록을 확인해 주세요",
    });
  }

  // Rights travel with the staff records; these answer callers from before that.
  findMemberUid = async (): Promise<null> => null;
  syncMemberPerm = async (): Promise<void> => {};
  syncStaffPerm = async (): Promise<true> => true;
}
