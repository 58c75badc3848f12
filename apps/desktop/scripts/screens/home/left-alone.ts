import type { Brand } from "../../../../../contracts";
import { clock, DAY_MS } from "../../base/dates";
import { FirstFew } from "../../base/first-few";
import { DB } from "../../core/store";
import { daysFrom } from "../../domain/acts";
import { contactLog } from "../../domain/brands/contacts";

const SHOWN = 20;
const QUIET_DAYS = 10;
/** An advertiser nobody ever spoke with stands beside those left alone for so long. */
const NEVER_DAYS = 99;

export interface LeftAlone {
  brand: Brand;
  /** Whole days since anything happened; missing when nothing ever did. */
  days: number | undefined;
}

/** Advertisers that need a word, the longest left alone first. */
export function leftAlone(): LeftAlone[] {
  const contactsOf = contactLog();
  const now = clock();
  const before = (days: number): string => new Date(now - days * DAY_MS).toISOString();
  const [quiet, never] = [before(QUIET_DAYS), before(NEVER_DAYS)];
  const longest = new FirstFew<{ brand: Brand; at: string | undefined }>(
    SHOWN,
    (a, b) => (a.at ?? never) < (b.at ?? never),
  );
  for (const brand of DB.crm) {
    const at = contactsOf(brand.id).last?.at;
    if (!at || at <= quiet) longest.offer({ brand, at });
  }
  return longest.items.map(({ brand, at }) => ({ brand, days: daysFrom(at) }));
}
