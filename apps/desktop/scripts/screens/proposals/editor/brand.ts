import { stands } from "../../../core/records/save";
import { find } from "../../../core/store";
import { logAct } from "../../../domain/acts";
import { ppTitle } from "../../../domain/proposals/proposal";
import { pickRecord } from "../../../pieces/pickers";
import { changeProposal } from "./changes";
import { NOT_LINKED } from "./side";

export const unlinkBrand = (id: string): void =>
  void changeProposal(id, (proposal) => {
    proposal.crm = null;
  });

/** Lets the person choose whom the proposal is for. The advertiser's name takes the place of a typed one. */
export async function linkBrand(id: string): Promise<void> {
  const before = find("proposals", id)?.crm ?? "";
  const chosen = await pickRecord("crm", before, { none: NOT_LINKED });
  if (chosen === null || chosen === before) return;
  const brand = find("crm", chosen);
  if (!brand) return unlinkBrand(id);
  const outcome = await changeProposal(id, (proposal) => {
    proposal.crm = brand.id;
    proposal.brand = brand.brand;
  });
  if (stands(outcome)) void logAct("memo", { crm: brand.id, title: "제안서 연결", desc: ppTitle(brand) });
}
