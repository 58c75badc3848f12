import type { Brand, Campaign, Influencer } from "../../../../../../contracts";
import { server } from "../../../core/server";
import { find } from "../../../core/store";
import { warn } from "../../../domain/campaigns/boards";
import { campScriptOf, campShareScriptText, notedByPeople } from "../../../domain/campaigns/sharing";
import { feeKnown } from "../../../domain/influencers/influencer";
import { changedOn } from "../../../domain/papers";
import { publicKey } from "../../../domain/sending/public-key";
import { proposalHTML } from "../../../pieces/documents/proposal-page";
import { scriptDocHTML } from "../../../pieces/documents/script";

/** What a board says of the performer. The server keeps what the sender cannot see, as long as it is the same one. */
function performerOf(person: Influencer | undefined) {
  if (!person) return {};
  const { name, instagram, address } = person;
  return {
    cast: name || "",
    castSns: instagram.trim(),
    ...(feeKnown(person) && { castAddr: address.trim() }),
  };
}

/** What an advertiser gets of a round, and nothing else of it. */
export const rowOf = (round: Campaign, brand: Brand) => ({
  campaignId: round.id,
  round: round.round,
  channel: round.channel,
  brand: round.brand || brand.brand,
  product: round.product,
  status: round.status,
  note: round.note,
  planSent: round.planSent,
  upload: round.upload,
  shootFrom: round.shootFrom || "",
  shootTo: round.shootTo || "",
  cutSentFix: round.cutSentFix || "",
  cutOkFix: round.cutOkFix || "",
  gotProduct: !!round.gotProduct,
  gotAt: round.gotAt || "",
  ...performerOf(find("influencers", round.cast)),
});

export interface Built {
  rows: object[];
  /** Documents that could not be put online. */
  failed: string[];
  /** Rounds whose script is shared and says nothing yet. */
  empty: string[];
}

/** A document of a round stands at an address of its own, where the newest one takes the last one's place. */
async function host(kind: "proposal" | "script", round: Campaign, page: string): Promise<string | undefined> {
  try {
    return await server.client?.hostMailAsset?.(publicKey(kind, "board", round.id), page);
  } catch (error) {
    warn(" 서류를 못 올렸어요 —", error);
    return undefined;
  }
}

/** The rounds as the board shows them, with their documents put online one after the other. */
export async function buildRows(rounds: readonly Campaign[], brand: Brand): Promise<Built> {
  const built: Built = { rows: [], failed: [], empty: [] };
  for (const round of rounds) {
    const links: { propUrl?: string; scriptUrl?: string } = {};
    const proposal = round.shareProp ? find("proposals", round.prop) : undefined;
    if (proposal) {
      const address = await host("proposal", round, proposalHTML(proposal, false));
      if (address) links.propUrl = address;
      else built.failed.push(`${round.round} 제안서`.trim());
    }
    const script = round.shareScript ? campScriptOf(round) : undefined;
    const text = script ? campShareScriptText(round) : "";
    if (script && text) {
      const { brand: of, product } = script;
      const page = scriptDocHTML({
        brand: of,
        product,
        script: text,
        note: notedByPeople(script),
        when: changedOn(script),
      });
      const address = await host("script", round, page);
      if (address) links.scriptUrl = address;
      else built.failed.push(`${round.round} 대본`.trim());
    } else if (round.shareScript) built.empty.push(round.round || "대본");
    built.rows.push({ ...rowOf(round, brand), ...links });
  }
  return built;
}
