import type { Contract } from "../../../../../contracts";
import { today } from "../../base/dates";
import { change, type Outcome } from "../../core/save";
import { find } from "../../core/store";
import { ordersOf } from "../orders";
import { ctIsCast, ctNewest, ctOf, newContract, renewContract } from "./contract";

/** Registering a form makes a contract before there is any offer: it waits for its deal. */

const isWaiting = (one: Contract): boolean =>
  one.status === "draft" && !one.prop && !one.amount && !one.program && !one.body && !ctIsCast(one);

/** The contract of an advertiser's present order that still says nothing of a deal. */
export function waitingContract(crm: string): Contract | undefined {
  const orderOf = ordersOf(crm);
  const order = orderOf({ at: today() });
  return ctNewest(ctOf(crm).filter((one) => isWaiting(one) && orderOf(one) === order));
}

const WORDS = ["address", "bizNum", "ceo", "product", "usp", "channels", "guide", "shootDate"] as const;

/** Fills what is still empty from a new draft. What somebody has written stays. */
export function fillContract(contract: Contract, draft: Contract): void {
  const { prop, program, amount, company, bizFrom } = draft;
  if (isWaiting(contract)) Object.assign(contract, { prop, program, amount });
  for (const key of WORDS) contract[key] ||= draft[key];
  // Until their company was known, it went by the brand.
  if (!contract.company || contract.company === find("crm", contract.crm)?.brand) contract.company = company;
  contract.bizFrom ||= bizFrom;
  renewContract(contract);
}

/** Gives a contract that has waited what a new one would say now. */
export function fillWaiting(id: string, crm: string): Promise<Outcome> {
  const draft = newContract({ crm });
  return change("contracts", id, (one) => fillContract(one, draft));
}
