import { DEFAULT_WORKSPACE, LOOPBACK, WORKSPACE_RE } from "../../../contracts/ids";
import { COMPANY_API } from "../../../contracts/settings";
import { fieldsIn } from "../../../contracts/values";

export interface BackendConfig {
  schemaVersion: 2;
  dataProvider: "api";
  tenant: string;
  auth: {
    provider: "google-oidc";
    persistence: "memory";
    sessionMarkerKey: string;
    requireVerifiedEmail: true;
  };
  api: {
    baseUrl: string;
    apiVersion: "v1";
    workspace: string;
    pollIntervalMs: number;
    requestTimeoutMs: number;
  };
}

/** The page globals that an installation may set before the page's scripts run. */
interface ConfigScope {
  KVOS_BACKEND_CONFIG?: unknown;
  KVOS_TENANT?: unknown;
}

const refuse = (message: string): never => {
  throw Object.assign(new Error(message), { code: "backend/config-invalid" });
};

function tenantId(value: unknown): string {
  const id = String(value ?? "")
    .trim()
    .toLowerCase();
  return WORKSPACE_RE.test(id) ? id : refuse(`유효하지 않은 tenant id: ${id || "(empty)"}`);
}

function serverAddress(value: unknown): string {
  const text = String(value ?? "")
    .trim()
    .replace(/\/+$/, "");
  if (!text) return "";
  const url = URL.parse(text) ?? refuse("API 서버 주소가 올바른 URL이 아닙니다.");
  const local = LOOPBACK.includes(url.hostname);
  if (url.protocol !== "https:" && !(local && url.protocol === "http:"))
    refuse("API 서버 주소는 HTTPS여야 합니다(로컬 개발만 HTTP 허용).");
  if (url.username || url.password || url.search || url.hash)
    refuse("API 서버 주소에는 계정 정보, query, fragment를 넣을 수 없습니다.");
  return url.href.replace(/\/$/, "");
}

const within = (value: unknown, least: number, most: number): number =>
  Math.min(most, Math.max(least, Number(value) || 15_000));

const frozen = <T extends object>(value: T): T => {
  for (const part of Object.values(value)) if (part && typeof part === "object") frozen(part);
  return Object.freeze(value);
};

export function resolveBackendConfig(scope: ConfigScope = globalThis as ConfigScope): BackendConfig {
  const input = fieldsIn(scope.KVOS_BACKEND_CONFIG);
  const api = fieldsIn(input.api);
  const provider = String(input.dataProvider ?? "api")
    .trim()
    .toLowerCase();
  if (provider !== "api")
    refuse(`지원하지 않는 dataProvider: ${provider} — v1.0.36 부터 'api' 뿐입니다(Firebase 제거).`);
  const tenant = tenantId(input.tenant || scope.KVOS_TENANT || DEFAULT_WORKSPACE);
  return frozen({
    schemaVersion: 2,
    dataProvider: "api",
    tenant,
    auth: {
      provider: "google-oidc",
      persistence: "memory",
      sessionMarkerKey: String(fieldsIn(input.auth).sessionMarkerKey || "kvos.auth.session.v1"),
      requireVerifiedEmail: true,
    },
    api: {
      baseUrl: serverAddress(api.baseUrl || COMPANY_API),
      apiVersion: "v1",
      workspace: tenantId(api.workspace || tenant),
      pollIntervalMs: within(api.pollIntervalMs, 5_000, 300_000),
      requestTimeoutMs: within(api.requestTimeoutMs, 1_000, 120_000),
    },
  } satisfies BackendConfig);
}

/** Resolved once, when the page loads: an installation does not move to another server while it runs. */
export const BACKEND_CONFIG: BackendConfig = resolveBackendConfig();
