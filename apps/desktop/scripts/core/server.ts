import type { ApiBackend } from "../../backend/api-adapter";
import type { Commands } from "../../backend/commands";
import type { Feed } from "../../backend/feed";
import type { RecordServer } from "../../backend/records";
import { localRecords } from "./records/local-records";

/** What the core asks of the company server. Screens reach records through `save.ts` alone. */
interface ServerClient
  extends Partial<Commands>,
    Partial<Feed>,
    Partial<Pick<ApiBackend, "tenant" | "updateTenant" | "myStaffId" | "findStaffByEmail" | "linkMember">> {
  /** False for the stand-in of a server out of reach: it reads nothing, refuses writes and has no commands. */
  readonly connected: boolean;
  /** The person it belongs to; none while the server is out of reach. */
  readonly identity?: { readonly staffId: string } | null;
  readonly records?: RecordServer;
  getMeta(key: string): Promise<unknown>;
  setMeta(key: string, value: unknown): Promise<void>;
}

/**
 * The client of the person signed in. A new connection brings another one, and without a sign-in there is none: read
 * it at each use and never keep it.
 */
export const server: {
  client?: ServerClient | undefined;
  /** A page without a sign-in runs on its own. */
  local: RecordServer;
} = { local: localRecords() };

/** Where records are kept: by the company or, without a sign-in, by this device. Fails when that is out of reach. */
export function recordServer(): RecordServer {
  const { client, local } = server;
  const records = client ? client.records : local;
  if (!records) throw new Error("There is no server to ask.");
  return records;
}

/** An answer in which nothing is `null`: some servers say that where others leave a field out. */
export const withoutNulls = <Reply>(reply: Reply): Reply =>
  JSON.parse(JSON.stringify(reply ?? null), (_, value) => value ?? undefined);
