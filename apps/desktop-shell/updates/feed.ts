import { getSmall } from "./download";
import type { Installation } from "./installation";
import { err } from "./update-error";
import { isVersion } from "./version";

interface MacManifest {
  version: string;
  zip: { url: string; sha512: string; size: number };
}

interface Entry {
  url: string;
  sha512?: string;
  size?: number;
}

const FEED = "/latest-mac.yml";

const unquoted = (value: string): string => value.trim().replace(/^["']/, "").replace(/["']$/, "");

/** Reads the one form in which releases are written: a version, and a list of files with digest and size. */
export function parseMacYml(text: string): MacManifest {
  let version = "";
  let inFiles = false;
  let entry: Entry | undefined;
  const entries: Entry[] = [];

  for (const line of text.split(/\r?\n/)) {
    const given = /^version:(.*)$/.exec(line)?.[1]?.trim();
    if (given) {
      version = unquoted(given);
      continue;
    }
    if (/^\S/.test(line)) {
      inFiles = /^files:\s*$/.test(line);
      entry = undefined;
      continue;
    }
    if (!inFiles) continue;
    const url = /^\s*-\s*url:(.*)$/.exec(line)?.[1];
    if (url !== undefined) {
      entry = { url: unquoted(url) };
      entries.push(entry);
      continue;
    }
    const [, key, value = ""] = /^\s+(sha512|size):(.*)$/.exec(line) ?? [];
    if (!entry || !key) continue;
    if (key === "sha512") entry.sha512 ??= unquoted(value);
    else if (/^\d+$/.test(unquoted(value))) entry.size ??= Number(unquoted(value));
  }

  if (!version) throw err("yml-no-version");
  if (!isVersion(version)) throw err("yml-bad-version", version);
  const zips = entries.flatMap(({ url, sha512, size }) =>
    /\.zip$/i.test(url) && sha512 && size ? [{ url, sha512, size }] : [],
  );
  const [zip] = zips;
  if (!zip || zips.length > 1) throw err("yml-zip-count", zips.length);
  return { version, zip };
}

export async function fetchManifest(
  place: Pick<Installation, "releaseBase" | "fetch">,
): Promise<MacManifest> {
  const body = await getSmall(place, place.releaseBase + FEED, "application/octet-stream");
  return parseMacYml(body.toString("utf8"));
}

export const fetchLatestVersion = async (place: Installation): Promise<string> =>
  (await fetchManifest(place)).version;
