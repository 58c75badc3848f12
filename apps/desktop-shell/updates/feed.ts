import { getSmall } from "./download";
import type { Installation } from "./installation";
import { err } from "./update-error";
import { isVersion } from "./version";

export interface ReleaseFile {
  url: string;
  sha512: string;
  size: number;
}

interface MacManifest {
  version: string;
  zip: ReleaseFile;
}

interface Entry {
  url: string;
  sha512?: string;
  size?: number;
}

/** Where each platform's releases are announced, and the file among them that an application updates itself from. */
export const FEEDS = {
  darwin: { name: "latest-mac.yml", ending: ".zip" },
  win32: { name: "latest.yml", ending: ".exe" },
  linux: { name: "latest-linux.yml", ending: ".tar.gz" },
} as const;
export type Feed = (typeof FEEDS)[keyof typeof FEEDS];

const unquoted = (value: string): string => value.trim().replace(/^["']/, "").replace(/["']$/, "");

/** Reads the one form in which releases are written: a version, and a list of files with digest and size. */
function parseFeed(text: string, ending: string): { version: string; file: ReleaseFile } {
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
  const files = entries.flatMap(({ url, sha512, size }) =>
    url.toLowerCase().endsWith(ending) && sha512 && size ? [{ url, sha512, size }] : [],
  );
  const [file] = files;
  if (!file || files.length > 1) throw err("yml-zip-count", files.length);
  return { version, file };
}

export function parseMacYml(text: string): MacManifest {
  const { version, file } = parseFeed(text, FEEDS.darwin.ending);
  return { version, zip: file };
}

type Source = Pick<Installation, "releaseBase" | "fetch">;

async function readFeed(place: Source, { name }: Feed): Promise<string> {
  const body = await getSmall(place, `${place.releaseBase}/${name}`, "application/octet-stream");
  return body.toString("utf8");
}

export const fetchRelease = async (place: Source, feed: Feed) =>
  parseFeed(await readFeed(place, feed), feed.ending);

export const fetchManifest = async (place: Source): Promise<MacManifest> =>
  parseMacYml(await readFeed(place, FEEDS.darwin));

export const fetchLatestVersion = async (place: Installation): Promise<string> =>
  (await fetchManifest(place)).version;
