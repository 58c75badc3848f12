import type { Brand, Proposal } from "../../../../../contracts";
import { today } from "../../base/dates";
import { may } from "../../core/access";
import { changeAll, type Outcome } from "../../core/save";
import { find } from "../../core/store";
import { newAct } from "../acts";
import { PROP_STATUS } from "../words";
import { ppOf, ppTitle } from "./proposal";

type Status = Proposal["status"];
type Stage = Brand["stage"];

/**
 * Where the advertiser stands once their proposal does; nothing when that stays as it is. One that fell through puts
 * nobody on hold who has another offer, or whose contract runs: it was an earlier draft, or one offer more.
 */
export function stageAfter(status: Status, stage: Stage, others: readonly Status[] = []): Stage | undefined {
  if (status === "won" && stage !== "live") return "live";
  if (status === "sent" && stage === "new") return "contacted";
  const stands = (other: Status) =>
    other === "sent" || other === "review" || (other === "won" && stage === "live");
  return status === "lost" && stage !== "lost" && !others.some(stands) ? "lost" : undefined;
}

/** Moves a proposal, and with it its advertiser, whose log tells of it. */
export function setStatus(proposal: Proposal, status: Status): Promise<Outcome> {
  const { id, crm } = proposal;
  const others = (): Status[] => ppOf(crm ?? "").flatMap((one) => (one.id === id ? [] : one.status));
  return changeAll((step) => {
    step.change("proposals", id, (one) => {
      one.status = status;
      one.updated = today();
    });
    if (crm)
      step.add(
        "acts",
        newAct("memo", { crm, title: `제안서 ${PROP_STATUS[status][0]}`, desc: ppTitle(proposal) }),
      );
    if (crm && find("crm", crm) && may("update", "crm"))
      step.conclude("crm", crm, (brand) => {
        brand.stage = stageAfter(status, brand.stage, others()) ?? brand.stage;
      });
  });
}
