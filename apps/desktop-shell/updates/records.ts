import {
  appendFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { dirname, join } from "node:path";
import { z } from "zod";
import { EXE_REL, type Installation } from "./installation";
import { validateApp } from "./verify";
import { isNewer, isVersion } from "./version";

/** A build that waits to be installed. */
const PENDING = z.object({
  // It names the folder that is deleted with the record.
  version: z.string().refine(isVersion),
  appPath: z.string().min(1),
  at: z.string().default(""),
});
export type PendingUpdate = z.infer<typeof PENDING>;

/** What the last swap came to. Only a version that did not start is named as failed. */
const RESULT = z.object({
  ok: z.boolean(),
  reason: z.string().default(""),
  failedVersion: z
    .string()
    .refine((text) => !text || isVersion(text))
    .default(""),
  from: z.string().default(""),
  to: z.string().default(""),
  at: z.string().default(""),
});
type SwapResult = z.infer<typeof RESULT>;

const pendingFile = ({ updates }: Installation): string => join(updates, "pending.json");
const blockedFile = ({ updates }: Installation): string => join(updates, "blocked-version");
export const resultFile = ({ updates }: Installation): string => join(updates, "last-swap.json");
export const sentinelFile = ({ updates }: Installation, version: string): string =>
  join(updates, `booted-${version}`);

/** The only way in which staged builds are deleted. */
export const rmDeep = (path: string): void => rmSync(path, { recursive: true, force: true });

const quietly = (work: () => void): void => {
  try {
    work();
  } catch {
    // What stays behind is looked at again next time.
  }
};

const readRecord = <T>(file: string, form: z.ZodType<T>): T | undefined => {
  try {
    return form.parse(JSON.parse(readFileSync(file, "utf8")));
  } catch {
    return undefined;
  }
};

export const appendLog = ({ log }: Installation, message: string): void =>
  quietly(() => {
    mkdirSync(dirname(log), { recursive: true });
    appendFileSync(log, `[${new Date().toISOString()}] ${message}\n`);
  });

export function readBlocked(place: Installation): string | undefined {
  try {
    return readFileSync(blockedFile(place), "utf8").trim() || undefined;
  } catch {
    return undefined;
  }
}

export const writePending = (place: Installation, pending: PendingUpdate): void =>
  writeFileSync(pendingFile(place), JSON.stringify(pending));

export const clearPending = (place: Installation): void =>
  quietly(() => rmSync(pendingFile(place), { force: true }));

export function discardPending(place: Installation, { version }: Pick<PendingUpdate, "version">): void {
  clearPending(place);
  quietly(() => rmDeep(join(place.updates, version)));
}

/** The staged build, as long as it may still be installed. It is examined again each time. */
export function readPending(place: Installation): PendingUpdate | undefined {
  const pending = readRecord(pendingFile(place), PENDING);
  if (!pending) return undefined;
  const { version, appPath } = pending;
  if (version === readBlocked(place) || !isNewer(version, place.version)) {
    discardPending(place, pending);
    return undefined;
  }
  if (!existsSync(join(appPath, EXE_REL))) {
    clearPending(place);
    return undefined;
  }
  try {
    validateApp(place, appPath, version);
    return pending;
  } catch {
    discardPending(place, pending);
    return undefined;
  }
}

/** A version that did not start is not offered again. A newer one lifts the block. */
export function shouldOffer(place: Installation, version: string): boolean {
  if (!isNewer(version, place.version)) return false;
  const blocked = readBlocked(place);
  if (!blocked) return true;
  if (isNewer(version, blocked)) quietly(() => rmSync(blockedFile(place), { force: true }));
  return version !== blocked;
}

/** Gives the result of the last swap once, and draws the consequences. */
export function consumeLastSwap(place: Installation): SwapResult | undefined {
  const result = readRecord(resultFile(place), RESULT);
  if (!result) return undefined;
  rmSync(resultFile(place), { force: true });
  if (result.ok) quietly(() => rmSync(blockedFile(place), { force: true }));
  else if (result.failedVersion) {
    quietly(() => writeFileSync(blockedFile(place), result.failedVersion));
    discardPending(place, { version: result.failedVersion });
  }
  return result;
}

/** Tells a waiting swap that this version has shown itself. */
export const markBooted = (place: Installation): void =>
  quietly(() => {
    mkdirSync(place.updates, { recursive: true });
    const own = sentinelFile(place, place.version);
    writeFileSync(own, String(Date.now()));
    for (const name of readdirSync(place.updates)) {
      const file = join(place.updates, name);
      if (name.startsWith("booted-") && file !== own) quietly(() => rmSync(file, { force: true }));
    }
  });

export const sweepStaleVersions = (place: Installation, keep: string): void =>
  quietly(() => {
    for (const name of readdirSync(place.updates))
      if (isVersion(name) && name !== keep) quietly(() => rmDeep(join(place.updates, name)));
  });
