import type { Contract } from "../../../../../../contracts";
import { today } from "../../../base/dates";

/** Belongs to every change of a contract. */
export function renewContract(contract: Contract): void {
  contract.updated = today();
}
