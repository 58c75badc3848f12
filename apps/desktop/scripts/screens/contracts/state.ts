import type { Contract, ContractTemplate } from "../../../../../contracts";
import { find, S } from "../../core/store";

declare module "../../core/store" {
  interface UiState {
    /** The start: which advertisers are searched for, and the template of the next contract. */
    ctPickQ?: string;
    ctPickTpl?: string;
    /** The template that is written on, and the contract over which it was opened. */
    ctTpl?: string;
    ctTplOver?: string;
    /** The contracts whose PDF is being made. */
    ctMaking?: ReadonlySet<string>;
  }
}

declare module "../../core/hooks" {
  interface Hooks {
    /** Puts away an open template and what was searched for: somebody asks for a contract. */
    ctClear: () => void;
  }
}

/** The contract that is written on. Without one, the screen asks for an advertiser. */
export const openContract = (): Contract | undefined => find("contracts", S.contract);

/** The template that is written on. Whoever opens another contract meanwhile sees that. */
export const openTemplateNow = (): ContractTemplate | undefined =>
  S.ctTplOver === S.contract ? find("ctTemplates", S.ctTpl) : undefined;
