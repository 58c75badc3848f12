import type { Markup } from "../../base/html";
import { wait } from "../../base/wait";
import { busy } from "../../ui/layers/busy";
import { waitNote } from "../../ui/lists/empty";
import { type Collection, lookingAt } from "../store";
import { READ_LAST, wantedFirst } from "./reading";
import { isUnread, untilRead } from "./sync";

/**
 * Draws what shows records, or says that they are on their way as long as some of those it looks at are. A part that can
 * wait by itself goes through here too: the rest of its screen is there before.
 */
export function onceRead(draw: () => Markup, meanwhile: Markup = waitNote()): Markup {
  const { result, names } = lookingAt(draw);
  const missing = names.filter((name) => name !== READ_LAST && isUnread(name));
  for (const name of missing) wantedFirst.add(name);
  return missing.length ? meanwhile : result;
}

/** The same for what lists proposals. They take minutes on a weak line, and nothing else waits for them. */
export const onceProposalsRead = (draw: () => Markup, meanwhile: Markup = waitNote()): Markup =>
  isUnread(READ_LAST) ? meanwhile : draw();

/** The cover over the page stays no longer than that. */
const PATIENCE_MS = 60_000;

/** For what searches all records before it writes or deletes: waits for them. False when they do not come. */
export async function untilComplete(names: readonly Collection[]): Promise<boolean> {
  const missing = names.filter(isUnread);
  if (!missing.length) return true;
  for (const name of missing) wantedFirst.add(name);
  busy.on("", "자료를 불러오고 있어요");
  const came = untilRead(missing).then(() => true);
  const isComplete = await Promise.race([came, wait(PATIENCE_MS).then(() => false)]);
  busy.off();
  return isComplete;
}
