import { wait } from "../../base/wait";
import { busy } from "../../ui/layers/busy";
import type { Collection } from "../store";
import { wantedFirst } from "./reading";
import { beforeChange } from "./save";
import { isUnread, untilRead } from "./sync";

/** The cover over the page stays no longer than that. */
const PATIENCE_MS = 60_000;

/**
 * For what searches all records before it writes or deletes: waits for them, and whoever closes the window meanwhile is
 * asked first. False when they do not come.
 */
export async function untilComplete(names: readonly Collection[]): Promise<boolean> {
  const missing = names.filter(isUnread);
  if (!missing.length) return true;
  for (const name of missing) wantedFirst.add(name);
  busy.on("", "자료를 불러오고 있어요");
  const came = untilRead(missing).then(() => true);
  const isComplete = await beforeChange(Promise.race([came, wait(PATIENCE_MS).then(() => false)]));
  busy.off();
  return isComplete;
}
