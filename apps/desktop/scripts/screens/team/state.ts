import { isPM } from "../../core/access";
import { S } from "../../core/store";

declare module "../../core/store" {
  interface UiState {
    stTab?: "org" | "card";
    /** Folded departments. */
    orgShut?: string[];
    /** From 0.4 to 1. */
    orgZoom?: number;
    /** How far the person has moved a chart that is wider than the window. */
    orgLeft?: number;
  }
}

/** The org chart is for those who may change it. */
export const tabShown = (): "org" | "card" => {
  S.stTab ??= isPM() ? "org" : "card";
  return isPM() ? S.stTab : "card";
};

export const isFolded = (unitId: string): boolean => !!S.orgShut?.includes(unitId);
export const zoom = (): number => S.orgZoom ?? 1;
