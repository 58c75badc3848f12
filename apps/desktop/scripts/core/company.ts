import { isPM, setCompanyModules } from "./access";
import { hooks } from "./hooks";
import { startRealtimeSync } from "./realtime";
import { sGet } from "./save";
import { server } from "./server";
import { COLLECTIONS, DB } from "./store";

/** So many collections are read at a time, in the order in which they build on each other. */
const READERS = 4;
/** What has not arrived by then comes later by itself; nobody waits for a server that hangs. */
const PATIENCE_MS = 20_000;

/** Reads all collections anew; what is unsent here stays. False when something has not arrived. */
export async function readCollections(): Promise<boolean> {
  const names = COLLECTIONS.values();
  const reader = async (): Promise<boolean> => {
    let complete = true;
    for (const name of names) complete = (await sGet(name)) !== null && complete;
    return complete;
  };
  const all = Promise.all(Array.from({ length: READERS }, reader));
  const late = new Promise<boolean[]>((done) => setTimeout(() => done([false]), PATIENCE_MS));
  return (await Promise.race([all, late])).every(Boolean);
}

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

async function loadMaterials(): Promise<void> {
  try {
    await hooks.loadDeck?.();
    hooks.publishMaterials?.();
  } catch (error) {
    console.warn("[회사소개서]", error);
  }
}

/** Everything a page needs of the company, at start and after each sign-in. Never fails. */
export async function loadCompany(): Promise<void> {
  if (server.client?.connected) {
    const complete = await readCollections();
    if (complete && isPM(server.client.identity?.staffId)) await hooks.runMigrations?.();
  }
  try {
    await hooks.loadBranding?.();
  } catch (error) {
    console.warn("[브랜딩]", error);
  }
  await readTenant();
  void loadMaterials();
  startRealtimeSync();
}
