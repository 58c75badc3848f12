/*
 * Fills the store with generated influencers, opens their table with editing and a search switched
 * on, and lets a caller focus a field or time the redraws. Both need `show` first.
 */
import { $, $$ } from "../../../apps/desktop/scripts/base/dom";
import { render } from "../../../apps/desktop/scripts/core/render";
import { DB, S } from "../../../apps/desktop/scripts/core/store";
import { newInfluencer } from "../../../apps/desktop/scripts/domain/influencers/influencer";
import { timeRedraws } from "./redraws";
import "../../../apps/desktop/scripts/screens/influencers";

/**
 * Follower counts in several spellings, with a range and an empty one among them. They repeat
 * after eight, so influencers 7, 15 and 23 have none.
 */
const SIZES = ["3.2만", "12만", "5만~", "28만", "8,400", "54만", "132만", ""];

/** Shows so many influencers in the table that is written in, found by a search that fits them all. */
export function show(count: number): void {
  DB.influencers = Array.from({ length: count }, (_, at) =>
    newInfluencer({
      id: `i${at}`,
      name: `유리온 ${at}`,
      instagram: `@yurion.${at}.example`,
      followers: SIZES[at % SIZES.length] ?? "",
      price: "1500000",
      phone: "01012345678",
      address: "서울특별시 예시구 모델로 5",
      note: "오전 촬영 선호",
      manager: DB.staff[at % DB.staff.length]?.id ?? "",
      mailing: at % 4 === 0,
    }),
  );
  Object.assign(S, { route: "inf", infEdit: true, infQ: "유리온" });
  render();
}

/**
 * Puts the cursor into the search or the fourth name cell and types nothing itself.
 */
export function write(where: "search" | "cell"): void {
  const cells = $$("#inf-table [data-field=name]");
  (where === "search" ? $("#inf-q") : cells[3])?.focus();
}

export const redraws = () => timeRedraws(() => $("#view")?.innerHTML ?? "");
