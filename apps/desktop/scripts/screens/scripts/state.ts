import type { Script } from "../../../../../contracts";
import { find, S } from "../../core/store";

declare module "../../core/store" {
  interface UiState {
    /** What the list is searched for. */
    scQ?: string;
  }
}

/** The script that is written on. Without one, the screen is the list. */
export const openScript = (): Script | undefined => find("scripts", S.script);
