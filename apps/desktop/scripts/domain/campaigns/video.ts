import { PLATS } from "../words";

/** Where a finished video can be watched: name, and the colour of its dot. */
export const VID_META = {
  youtube: PLATS.youtube,
  instagram: PLATS.instagram,
  tiktok: PLATS.tiktok,
  web: { n: "영상", c: "var(--ink-3)" },
} as const;

export interface Video {
  kind: keyof typeof VID_META;
  url: string;
  /** Only these play within the application and on the advertiser's board. */
  id?: string;
  embed?: string;
}

const SITES = [
  ["youtube", /^(?:(?:www|m|music)\.)?youtube\.com$|^youtu\.be$/],
  ["instagram", /^(?:www\.)?instagram\.com$/],
  ["tiktok", /^(?:[a-z]+\.)?tiktok\.com$/],
] as const;

function youtubeId({ hostname, pathname, searchParams }: URL): string | undefined {
  const id =
    hostname === "youtu.be"
      ? pathname.slice(1)
      : pathname === "/watch"
        ? searchParams.get("v")
        : /^\/(?:shorts|embed)\/([^/]+)/.exec(pathname)?.[1];
  return id && /^[\w-]{6,20}$/.test(id) ? id : undefined;
}

/** What an address shows. Nothing for one that is not encrypted, or is no address at all. */
export function videoInfo(address: string | null | undefined): Video | undefined {
  const url = (address ?? "").trim();
  if (!url.startsWith("https://") || !URL.canParse(url)) return undefined;
  const at = new URL(url);
  const site = SITES.find(([, host]) => host.test(at.hostname))?.[0];
  const id = site === "youtube" && youtubeId(at);
  if (id) return { kind: "youtube", url, id, embed: `https://www.youtube.com/embed/${id}` };
  if (site === "instagram" && /^\/(?:reel|p|tv)\//.test(at.pathname)) return { kind: "instagram", url };
  return { kind: site === "tiktok" ? "tiktok" : "web", url };
}
