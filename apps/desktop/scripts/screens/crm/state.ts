import type { Markup } from "../../base/html";
import { find, S } from "../../core/store";
import type { ListView } from "../../ui/lists/filter-bar";

export type BrandSort = "recent" | "budget" | "stage" | "tier" | "acts" | "brand" | "owner";

declare module "../../core/store" {
  interface UiState {
    crmView?: ListView;
    crmSort?: BrandSort;
    crmDir?: "asc" | "desc";
    /** The sentence that is searched by. */
    crmQ?: string;
    /** One person's advertisers, or "all". */
    crmOwner?: string;
    /** Chosen in the list or the table: it outlasts every search, until it is let go. */
    crmSel?: string[];
  }
}

/** The tab of inquiries takes the place of the list. Until somebody has filled it, there is no such tab. */
interface Tab {
  view(): Markup;
  wire(view: HTMLElement, signal: AbortSignal): void;
}
export const tabs: { inquiries?: Tab } = {};

export type BrandSegment = "all" | "live" | "lead" | "hold" | "inq";

export function segment(): BrandSegment {
  const chosen = S.crmFilt as BrandSegment;
  if (chosen === "inq") return tabs.inquiries ? "inq" : "all";
  return ["live", "lead", "hold"].includes(chosen) ? chosen : "all";
}

/** The chosen advertisers, without those a colleague has deleted since. */
export function crmSelSet(): Set<string> {
  S.crmSel = (S.crmSel ?? []).filter((id) => find("crm", id));
  return new Set(S.crmSel);
}
