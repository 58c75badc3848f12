export const TABS = ["rates", "stats", "channels", "templates"] as const;
export type Tab = (typeof TABS)[number];

/** What this screen keeps in `S` across its redraws. */
declare module "../../core/store" {
  interface UiState {
    masterTab?: Tab;
    /** What is searched for in the open tab. */
    masterQ?: string;
  }
}
