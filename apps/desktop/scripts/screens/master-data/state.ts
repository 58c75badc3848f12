export const TABS = ["rates", "stats", "channels", "templates"] as const;
export type Tab = (typeof TABS)[number];

declare module "../../core/store" {
  interface UiState {
    masterTab?: Tab;
    /** What is searched for in the open tab. */
    masterQ?: string;
  }
}
