import { untilPause } from "../ui/hand/letters";
import { toast } from "../ui/layers/toast";
import { fileSight } from "./access";
import { hooks } from "./hooks";
import { missingText } from "./records/missing";
import { sGet } from "./records/save";
import { render } from "./render";
import type { ResourceAddress } from "./router";
import type { ResourceKind, Route } from "./routes";
import { OPEN_LINK_GATEWAY } from "./settings";
import { find, S } from "./store";

/** What a link to one record leads to: the screen, and what opens there once it is on show. */
export interface LinkedRecord {
  route: Route;
  open(): void;
}

/**
 * The outside link for a record. The page's own address means nothing on a colleague's computer, so it leads
 * through the company's gateway, which hands it to their application.
 */
export const osLink = (kind: ResourceKind, id: string): string =>
  `${OPEN_LINK_GATEWAY}/open?to=${encodeURIComponent(`${kind}=${id}`)}`;

const SHEETS = {
  task: { collection: "tasks", open: (id: string) => hooks.taskModal?.(id) },
  proj: { collection: "projects", open: (id: string) => hooks.projSheet?.(id) },
  crm: { collection: "crm", open: (id: string) => hooks.crmSheet?.(id) },
  file: { collection: "files", open: (id: string) => hooks.fileSheet?.(id) },
} as const satisfies Record<Exclude<ResourceKind, "inq">, object>;

/** A file that is kept from the person is as good as missing: a link must not tell that it exists. */
function mayOpenFile(id: string): boolean {
  const file = find("files", id);
  return !!file && fileSight()(file);
}

/** Inquiries come in from outside, so the list is asked for anew before one is called missing. */
async function openInquiry(id: string): Promise<void> {
  S.crmFilt = "inq";
  await Promise.resolve(hooks.loadInquiries?.()).catch(() => {});
  await untilPause();
  if (S.route !== "crm") return;
  render();
  if (find("inquiries", id) && hooks.inqSheet) hooks.inqSheet(id);
  else toast("그 문의를 찾을 수 없어요 — 이미 처리했을 수 있어요");
}

/** The record an address names, or nothing when this page does not have it or the person may not. */
export function linkedRecord({ resource, id, route }: ResourceAddress): LinkedRecord | undefined {
  if (resource === "inq") return { route, open: () => void openInquiry(id) };
  const { collection, open } = SHEETS[resource];
  const isThere = resource === "file" ? mayOpenFile(id) : !!find(collection, id);
  return isThere ? { route, open: () => open(id) } : undefined;
}

/** The same after a look at the server: links are passed on for what was made a moment ago. */
export async function linkedRecordAnew(address: ResourceAddress): Promise<LinkedRecord | undefined> {
  if (address.resource === "inq") return linkedRecord(address);
  const { collection } = SHEETS[address.resource];
  await sGet(collection);
  await untilPause();
  const linked = linkedRecord(address);
  if (!linked) toast(missingText(collection));
  return linked;
}
