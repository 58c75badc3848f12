import { openSync, sync } from "../apps/desktop/scripts/core/records/sync";
import { applyPrefs, COLLECTIONS, DB, S } from "../apps/desktop/scripts/core/store";

/** The tests of a file share the page's modules: this makes their store as new as that of a page just loaded. */
export function newPage(): void {
  sync().end();
  openSync();
  for (const name of COLLECTIONS) DB[name].length = 0;
  delete DB.meta;
  for (const key of Object.keys(S)) Reflect.deleteProperty(S, key);
  Object.assign(S, { me: "", route: "dash" });
  applyPrefs();
}
