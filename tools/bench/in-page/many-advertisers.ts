/*
 * Replaces the advertisers and the log in the store, opens their screen in the asked view and
 * offers it for typing and for timing. `show` comes first, as `write` and `redraws` work on what
 * it has drawn.
 */
import { $, $$ } from "../../../apps/desktop/scripts/base/dom";
import { render } from "../../../apps/desktop/scripts/core/render";
import { DB, S } from "../../../apps/desktop/scripts/core/store";
import type { ListView } from "../../../apps/desktop/scripts/ui/filter-bar";
import { newRecord } from "../../../contracts/new-record";
import "../../../apps/desktop/scripts/screens/crm";
import { timeRedraws } from "./redraws";

const DAY_MS = 86_400_000;

/** Shows so many advertisers, each with ten entries in the log. */
export function show(count: number, shown: ListView): void {
  DB.crm = Array.from({ length: count }, (_, at) =>
    newRecord("crm", {
      id: `b${at}`,
      brand: `보람상점 ${at}호점`,
      contact: "정보람",
      email: `hello${at}@boram.example`,
      budget: (at % 7) * 5_000_000,
      owner: DB.staff[at % DB.staff.length]?.id ?? null,
      tags: { industry: ["리빙"], target: ["30대"] },
    }),
  );
  const now = Date.now();
  // Neighbouring entries belong to different advertisers. Among 2,000, `b0` owns entries 0, 2000,
  // 4000 and so on, which lie 0, 20 and 40 days back.
  DB.acts = Array.from({ length: count * 10 }, (_, at) =>
    newRecord("acts", {
      id: `a${at}`,
      type: "call",
      title: "유선 통화",
      crm: `b${at % count}`,
      at: new Date(now - (at % 90) * DAY_MS).toISOString(),
    }),
  );
  S.crmView = shown;
  S.route = "crm";
  render();
}

/**
 * Only sets the focus; the letters come from the caller. Without a fourth contact cell nothing
 * happens.
 */
export function write(where: "search" | "cell"): void {
  const cells = $$("#crm-cells [data-field=contact]");
  (where === "search" ? $("#crm-q") : cells[3])?.focus();
}

/** What the screen costs beside its own markup. */
export const redraws = () => timeRedraws(() => $("#view")?.innerHTML ?? "");
