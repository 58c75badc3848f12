import { wait } from "../../base/wait";
import { server } from "../server";
import type { Collection } from "../store";
import { beforeChange } from "./save";
import { sync } from "./sync";

/** Records by their ids, or a whole collection, where colleagues may have added what belongs to it. */
export type Concerned = Partial<Record<Collection, readonly string[] | "all">>;

/**
 * Reads records again before something is concluded from them: a page may be hours old. What is unsent here stays.
 * Fails when the server cannot say. A page on its own has nothing newer to read.
 */
export async function readAgain(concerned: Concerned): Promise<void> {
  if (!server.client) return;
  await Promise.all(
    Object.entries(concerned).map(([collection, ids]) =>
      ids === "all" ? sync().read(collection) : sync().readThese(collection, [...new Set(ids)]),
    ),
  );
}

/** What can do without the server's answer waits no longer for it. */
export const PATIENCE_MS = 5_000;

/** The same for what is about to be decided on. Without an answer, it counts as it stands here. */
export const lookAgain = (concerned: Concerned): Promise<void> =>
  beforeChange(Promise.race([readAgain(concerned).catch(() => {}), wait(PATIENCE_MS)]));
