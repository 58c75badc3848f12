import type { Brand, Campaign, Influencer } from "../../../../../../contracts";
import { mayPublish } from "../../../core/access";
import type { Concerned } from "../../../core/records/read-again";
import { server } from "../../../core/server";
import { find } from "../../../core/store";
import { warn } from "../../../domain/campaigns/boards";
import { campOf } from "../../../domain/campaigns/round";
import { campScriptOf, campShareScriptText, roundNote } from "../../../domain/campaigns/sharing";
import { feeKnown } from "../../../domain/influencers/influencer";
import { type Piece, wordsOf } from "../../../domain/leaving/news";
import { changedOn } from "../../../domain/papers";
import { offerOf } from "../../../domain/proposals/proposal";
import { notedByPeople, scBrand } from "../../../domain/scripts/script";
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
export const boardRow = (round: Campaign, brand: Brand) => ({
  campaignId: round.id,
  round: round.round,
  channel: round.channel,
  brand: round.brand || brand.brand,
  product: round.product,
  status: round.status,
  note: roundNote(round),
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

/** A document that an advertiser opens from the board. */
interface Paper {
  kind: "proposal" | "script";
  name: string;
  page: string;
}

/** A board as it would show the rounds at this moment, with the documents that belong to it. */
export interface SharedBoard {
  brand: Brand;
  rounds: { round: Campaign; papers: Paper[] }[];
  /** Rounds whose script is shared and says nothing yet. */
  empty: string[];
}

function scriptPage(round: Campaign): string {
  const script = campScriptOf(round);
  const text = campShareScriptText(round);
  if (!script || !text) return "";
  const [brand, note] = [scBrand(script), notedByPeople(script)];
  return scriptDocHTML({ brand, product: script.product, script: text, note, when: changedOn(script) });
}

export function makeBoard(brand: Brand, rounds: readonly Campaign[]): SharedBoard {
  const board: SharedBoard = { brand, rounds: [], empty: [] };
  for (const round of rounds) {
    const { round: name, shareProp, shareScript } = round;
    // A proposal that a colleague has published stays on the board.
    const proposal = shareProp && mayPublish("proposal") ? proposalHTML(offerOf(round), false) : "";
    const script = shareScript ? scriptPage(round) : "";
    const papers: Paper[] = [
      { kind: "proposal", name: `${name} 제안서`.trim(), page: proposal },
      { kind: "script", name: `${name} 대본`.trim(), page: script },
    ];
    board.rounds.push({ round, papers: papers.filter(({ page }) => !!page) });
    if (shareScript && !script) board.empty.push(name || "대본");
  }
  return board;
}

/** What an advertiser reads there. Days and names of a round simply hold. */
export const boardPieces = ({ rounds }: SharedBoard): Piece[] =>
  rounds.flatMap(({ round: { id, round: name }, papers }) => [
    { id, name },
    ...papers.map((paper) => ({ id: `${id} ${paper.kind}`, name: paper.name, text: wordsOf(paper.page) })),
  ]);

/** The records that a board is made of. */
export const boardConcerns = (crmId: string): Concerned => {
  const rounds = campOf(crmId);
  const ids = (of: (round: Campaign) => string | false | null | undefined): string[] =>
    rounds.flatMap((round) => of(round) || []);
  return {
    crm: [crmId],
    // Colleagues may have added some.
    campaigns: "all",
    proposals: ids(({ shareProp, prop }) => shareProp && prop),
    scripts: ids((round) => round.shareScript && (campScriptOf(round)?.id ?? round.script)),
    influencers: ids(({ cast }) => cast),
  };
};

export interface Built {
  rows: object[];
  /** Documents that could not be put online. */
  failed: string[];
}

/** A document of a round stands at an address of its own, where the newest one takes the last one's place. */
async function host({ kind, page }: Paper, round: Campaign): Promise<string | undefined> {
  try {
    return await server.client?.hostMailAsset?.(publicKey(kind, "board", round.id), page);
  } catch (error) {
    warn(" 서류를 못 올렸어요 —", error);
    return undefined;
  }
}

const LINKS = { proposal: "propUrl", script: "scriptUrl" } as const;

/** The rows of a board, with its documents put online one after the other. */
export async function putOnline({ brand, rounds }: SharedBoard): Promise<Built> {
  const built: Built = { rows: [], failed: [] };
  for (const { round, papers } of rounds) {
    const links: Record<string, string> = {};
    for (const paper of papers) {
      const address = await host(paper, round);
      if (address) links[LINKS[paper.kind]] = address;
      else built.failed.push(paper.name);
    }
    built.rows.push({ ...boardRow(round, brand), ...links });
  }
  return built;
}
