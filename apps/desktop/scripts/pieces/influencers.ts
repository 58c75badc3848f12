import type { Influencer } from "../../../../contracts";
import { html, type Markup } from "../base/html";
import { INF_TIER_HUE, infTier } from "../domain/influencers/followers";
import { payeeIsBiz, payeeWords } from "../domain/influencers/payouts";

/** How large somebody's following is. The number itself stands in the column beside it. */
export function infBadge(followers: string | null | undefined): Markup {
  const { key, label } = infTier(followers);
  return html`<span class="tag tinted" style="--k:${INF_TIER_HUE[key]}">${key === "mega" && "🔥 "}${label}</span>`;
}

/** Whether somebody is paid as a person or as a business. */
export function payeeTag(payee: Partial<Influencer> | undefined): Markup {
  const { n, d } = payeeWords(payee);
  return html`<span class="tag ${payeeIsBiz(payee) && "rim"}" title="${d}">${n}</span>`;
}
