import type { Proposal } from "../../../../../contracts";
import { find, S } from "../../core/store";

export type DocTab = "prop" | "script" | "ct";

declare module "../../core/store" {
  interface UiState {
    /** The list of papers: which kind is shown, which of them, and whether only one's own. */
    docTab?: DocTab;
    docSt?: string;
    propMine?: boolean;
    docSel?: Set<string>;
  }
}

/** The proposal that is written on. Without one, the screen is the list. */
export const openProposal = (): Proposal | undefined => find("proposals", S.prop);

/** The papers chosen in the list. Change it in place. */
export function docSel(): Set<string> {
  S.docSel ??= new Set();
  return S.docSel;
}
