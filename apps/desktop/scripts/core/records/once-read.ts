import type { Markup } from "../../base/html";
import { waitNote } from "../../ui/lists/empty";
import { lookingAt } from "../store";
import { READ_LAST, wantedFirst } from "./reading";
import { isUnread } from "./sync";

/**
 * Draws what shows records, or says that they are on their way as long as some of those it looks at are. A part that can
 * wait by itself goes through here too: the rest of its screen is there before.
 */
export function onceRead(draw: () => Markup, meanwhile: Markup): Markup {
  const { result, names } = lookingAt(draw);
  const missing = names.filter((name) => name !== READ_LAST && isUnread(name));
  for (const name of missing) wantedFirst.add(name);
  return missing.length ? meanwhile : result;
}

/** The same for what lists proposals. They take minutes on a weak line, and nothing else waits for them. */
export const onceProposalsRead = (draw: () => Markup, meanwhile: Markup = waitNote()): Markup =>
  isUnread(READ_LAST) ? meanwhile : draw();
