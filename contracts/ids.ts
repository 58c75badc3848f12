/** A new record id: a UUID of version 7, so that ids sort by the time they were made. */
export function newId(): string {
  const time = Date.now().toString(16).padStart(12, "0");
  return `${time.slice(0, 8)}-${time.slice(8)}-7${crypto.randomUUID().slice(15)}`;
}

export const ID_RE = /^[A-Za-z0-9_-]{1,64}$/;
export const WORKSPACE_RE = /^[a-z0-9][a-z0-9_-]{1,39}$/;
export const DEFAULT_WORKSPACE = "kovarin";
/** The names of this computer in its own addresses. */
export const LOOPBACK = ["localhost", "127.0.0.1", "[::1]"];
/**
 * The page is served on the first of these that is free. Its storage belongs to the port, and a sign-in
 * returns to these ports alone.
 */
export const LOOPBACK_PORTS = [47613, 47614, 47615, 47616, 47617] as const;
export const BOARD_TOKEN_RE = /^[A-Za-z0-9_-]{6,40}$/;

/** What a `kvos://` link may open: an inquiry, a task, a project, an advertiser or a file. */
export const DEEPLINK_KINDS = ["inq", "task", "proj", "crm", "file"] as const;
/** "task=ID"; the groups are the kind and the id. */
export const DEEPLINK_RE = new RegExp(`^(${DEEPLINK_KINDS.join("|")})=([A-Za-z0-9_-]{1,64})$`);
