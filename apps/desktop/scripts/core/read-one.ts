import { recordServer } from "./server";
import type { Collection } from "./store";
import { sync } from "./sync";

/**
 * Looks at one record as the server has it now, before a step that nobody may take twice. Fails when the server cannot
 * say.
 */
export async function readOneAnew(collection: Collection, id: string): Promise<void> {
  const now = await recordServer().fetchRecord(collection, id);
  // What is known already is not read a second time.
  await sync().read(collection, new Map([[id, Number(now?.version) || null]]));
}
