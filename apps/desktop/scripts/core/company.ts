import { $ } from "../base/dom";
import { wait } from "../base/wait";
import { saveFailureNotice } from "../ui/layers/failure-card";
import { isPM, setCompanyModules } from "./access";
import { hooks } from "./hooks";
import { READ_LAST, readCollections } from "./records/reading";
import { flushRealtimeRender, startRealtimeSync } from "./records/realtime";
import { unsent } from "./records/save";
import { isUnread, untilRead } from "./records/sync";
import { setSyncState } from "./records/sync-state";
import { server } from "./server";
import { appShown } from "./sign-in/lock";
import { COLLECTIONS, type Collection, DB } from "./store";

/** Nobody waits longer for a server that hangs. What has not arrived by then comes later by itself. */
const PATIENCE_MS = 20_000;

/** Menu modules and the two settings that screens read beside the records. */
async function readTenant(): Promise<void> {
  try {
    const tenant = (await server.client?.getMeta("tenant")) as Record<string, unknown> | null | undefined;
    if (!tenant) return;
    setCompanyModules(tenant.modules);
    if (typeof tenant.teamOpen === "boolean") DB.meta = { ...DB.meta, teamOpen: tenant.teamOpen };
    if (Array.isArray(tenant.ctPrograms)) DB.meta = { ...DB.meta, ctPrograms: tenant.ctPrograms };
  } catch {
    // Every module stays in force, as in a company that never chose any.
  }
}

/** The introduction is large, and only proposals may wait for it. */
async function loadMaterials(): Promise<void> {
  await untilRead(COLLECTIONS.filter((name) => name !== READ_LAST));
  try {
    await hooks.loadDeck?.();
    hooks.publishMaterials?.();
  } catch (error) {
    console.warn("[회사소개서]", error);
  }
}

const unreadable = new Set<Collection>();

/** Says once that a list could not be read, to whoever is at work. */
export function tellUnreadable(): void {
  if (!appShown() || ![...unreadable].some(isUnread)) return;
  unreadable.clear();
  const takeBack = saveFailureNotice({
    message: "바로 불러오지 못한 자료가 있어요.",
    why: "서버가 제때 답하지 않았어요. 자료는 서버에 그대로 있습니다.",
    action: "비어 보이는 목록에 다시 적지 마세요. 잠시 뒤 저절로 채워져요.",
  });
  void untilRead(COLLECTIONS).then(takeBack);
}

/** The lists come in while people work. Only what changes records of every kind needs them all. */
async function readRecords(): Promise<void> {
  const dot = $("#sync-state");
  dot?.setAttribute("data-reading", "");
  if (!unsent().length) setSyncState("live", "자료를 불러오고 있어요");
  const complete = await readCollections((name) => {
    unreadable.add(name);
    tellUnreadable();
  });
  if (complete && isPM(server.client?.identity?.staffId)) await hooks.runMigrations?.();
  if (complete) void hooks.settleLeft?.();
  flushRealtimeRender();
  dot?.removeAttribute("data-reading");
  if (!unsent().length) startRealtimeSync();
}

async function loadBranding(): Promise<void> {
  try {
    await hooks.loadBranding?.();
  } catch (error) {
    console.warn("[브랜딩]", error);
  }
}

/**
 * Everything a page needs of the company, at start and after each sign-in. Never fails, and settles as soon as somebody
 * can be let in: screens wait for their own records.
 */
export async function loadCompany(): Promise<void> {
  startRealtimeSync();
  const settings = Promise.all([loadBranding(), readTenant()]);
  if (server.client?.connected) {
    void readRecords();
    await Promise.race([untilRead(["staff", "org"]), wait(PATIENCE_MS)]);
  }
  void loadMaterials();
  await settings;
}
