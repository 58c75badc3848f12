import type { Proposal } from "../../../../../contracts";
import { S } from "../../core/store";
import { nameOn } from "../../domain/proposals/proposal";
import { standalone } from "./print";
import { proposalPaper } from "./proposal-paper";

/** The page that an advertiser opens behind the link of a mail. */
export const proposalHTML = (proposal: Proposal | undefined, prices = !!S.prodPrice): string =>
  proposal ? standalone(`제안서 ${nameOn(proposal)}`.trim(), proposalPaper(proposal, { prices })) : "";
