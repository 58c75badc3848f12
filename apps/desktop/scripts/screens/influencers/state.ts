import type { TierKey } from "../../domain/influencers/followers";

export type InfluencerSortKey = "name" | "followers" | "progress" | "contacted" | "mailing" | "payoutAt";
export interface InfluencerSort {
  key: InfluencerSortKey;
  /** 1 is ascending. */
  dir: 1 | -1;
}

declare module "../../core/store" {
  interface UiState {
    infTierF?: "all" | TierKey;
    /** One person's influencers, "all", or "__none__" for those whom nobody looks after. */
    infMgr?: string;
    infMailOnly?: boolean;
    /** Who has handed in payout data, with a column for it. */
    infPayoutOnly?: boolean;
    infSort?: InfluencerSort | undefined;
    infQ?: string;
    /** How many of those found are listed. */
    infMore?: number;
    infEdit?: boolean;
  }
}

export const NOBODY = "__none__";
export const STEP = 200;
