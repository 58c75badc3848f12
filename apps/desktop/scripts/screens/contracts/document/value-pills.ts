import type { Contract } from "../../../../../../contracts";
import { ctIsCast } from "../../../domain/contracts/contract";
import { CT_VAR_NAME, CT_VARS, ctVals, ctValue } from "../../../domain/contracts/holes";
import { ctWordOf } from "../../../domain/contracts/performer";
import type { Pills } from "../templates/surface";

/** What the company says of itself. No screen writes it. */
export const OURS: readonly string[] = Object.keys(CT_VARS[1].keys);
/** Masked here, and filled in from the performer's own record when the paper leaves. */
const MASKED: readonly string[] = ["bizNum", "guide"];

/** Each hole with what this contract fills it with. Its own values can be changed there. */
export function valuePills(contract: Contract): Pills {
  const values = ctVals(contract);
  const wordOf = ctWordOf(contract);
  const fixed = ctIsCast(contract) ? [...OURS, ...MASKED] : OURS;
  return (key) => {
    const text = ctValue(values, key);
    return {
      text: text || wordOf(key),
      ...(!text && { look: "lacks" }),
      asks: CT_VAR_NAME.has(key) && !fixed.includes(key),
    };
  };
}
