import { isPM, setCompanyModules } from "./access";
import { hooks } from "./hooks";
import { readCollections } from "./reading";
import { startRealtimeSync } from "./realtime";
import { server } from "./server";
import { DB } from "./store";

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
