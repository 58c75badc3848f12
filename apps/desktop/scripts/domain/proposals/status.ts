import type { Proposal } from "../../../../../contracts";
import { today } from "../../base/dates";
import { may } from "../../core/access";
import { changeAll, type Outcome } from "../../core/records/save";
import { find } from "../../core/store";
import { newAct, proposalMoved } from "../acts";
import { afterProposal } from "../brands/brands";
import { ppOf, ppTitle } from "./proposal";

type Status = Proposal["status"];

/** Moves a proposal, and with it its advertiser, whose log tells of it. */
export function setStatus(proposal: Proposal, status: Status): Promise<Outcome> {
  const { id, crm } = proposal;
  const others = (): Status[] => ppOf(crm ?? "").flatMap((one) => (one.id === id ? [] : one.status));
  return changeAll((step) => {
    step.change("proposals", id, (one) => {
      one.status = status;
      one.updated = today();
    });
    if (crm) step.add("acts", newAct("memo", { crm, title: proposalMoved(status), desc: ppTitle(proposal) }));
    if (crm && find("crm", crm) && may("update", "crm"))
      step.conclude("crm", crm, (brand) => afterProposal(brand, status, others()));
  });
}
