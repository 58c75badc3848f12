import { staffOf } from "./people";
import { onPersonChange } from "./person";
import { sGet } from "./save";
import { server } from "./server";
import { COLLECTIONS, S } from "./store";

/** So many collections are read at a time, in the order in which they build on each other. */
const READERS = 4;
/** What has not arrived by then comes later by itself; nobody waits for a server that hangs. */
const PATIENCE_MS = 20_000;

/** What the person might see when the collections were read. The server leaves out the rest. */
let readWith: string | undefined;
onPersonChange(() => {
  readWith = undefined;
});

function rights(): string {
  const { perm, menus } = staffOf(server.client?.identity?.staffId ?? S.me);
  return JSON.stringify([perm, menus]);
}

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
  const complete = (await Promise.race([all, late])).every(Boolean);
  readWith = rights();
  return complete;
}

/**
 * For whenever the staff were read. Of what a new right opens, the server tells only what changes from then on; and what
 * a lost one has closed would stay on the page.
 */
export function readByNewRights(): void {
  const now = rights();
  if (readWith === undefined || readWith === now) return;
  readWith = now;
  void readCollections();
}
