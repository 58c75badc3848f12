import type { Contract } from "../../../../../contracts";
import { find, S } from "../../core/store";

/** What this screen keeps in `S` across its redraws. */
declare module "../../core/store" {
  interface UiState {
    /** The start: which advertisers are searched for, and the template of the next contract. */
    ctPickQ?: string;
    ctPickTpl?: string;
    /** The contracts whose PDF is being made. */
    ctMaking?: ReadonlySet<string>;
  }
}

/** The contract that is written on. Without one, the screen asks for an advertiser. */
export const openContract = (): Contract | undefined => find("contracts", S.contract);
