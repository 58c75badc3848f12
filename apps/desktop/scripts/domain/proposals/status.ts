import type { Brand, Proposal } from "../../../../../contracts";
import { today } from "../../base/dates";
import { may } from "../../core/access";
import { changeAll, type Outcome } from "../../core/save";
import { find } from "../../core/store";
import { newAct } from "../acts";
import { PROP_STATUS } from "../words";
import { ppTitle } from "./proposal";

type Status = Proposal["status"];
type Stage = Brand["stage"];

/** Where the advertiser stands once their proposal does; nothing when that stays as it is. */
export function stageAfter(status: Status, stage: Stage): Stage | undefined {
  if (status === "won" && stage !== "live") return "live";
  if (status === "sent" && stage === "new") return "contacted";
  return status === "lost" && stage !== "lost" ? "lost" : undefined;
}

/** Moves a proposal, and with it its advertiser, whose log tells of it. */
export function setStatus(proposal: Proposal, status: Status): Promise<Outcome> {
  const { id, crm } = proposal;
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
        brand.stage = stageAfter(status, brand.stage) ?? brand.stage;
      });
  });
}
