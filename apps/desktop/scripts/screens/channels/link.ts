import type { Channel } from "../../../../../contracts";
import { webAddress, written } from "../../base/contact";

const PROFILES: Partial<Record<Channel["plat"], string>> = {
  youtube: "https://www.youtube.com/@",
  instagram: "https://www.instagram.com/",
  tiktok: "https://www.tiktok.com/@",
  threads: "https://www.threads.com/@",
};

/**
 * The link of a channel out of what was typed or pasted: an address, the text around one that a platform shares, or the
 * channel's handle. Nothing when it is none of these.
 */
export function channelLink(plat: Channel["plat"] | undefined, typed: string): string | undefined {
  const text = written(typed);
  const handle = /^@([\w.-]+)$/.exec(text)?.[1];
  if (handle) {
    const profiles = plat && PROFILES[plat];
    return profiles && profiles + handle;
  }
  const link = /https?:\/\/\S+/i.exec(text)?.[0] ?? webAddress(text);
  // Some browsers take a blank for a part of the site's name.
  return !link || (!/\s/.test(link) && URL.canParse(link)) ? link : undefined;
}
