import type { PyxiHealth } from "../../../../../contracts/bridge";

/** The assistant as this page knows it. */
export const PX = {
  /** The panel is open. */
  on: false,
  /** Something was sent from the panel and has no answer yet. */
  busy: false,
  /** Whether it can answer; null as long as nobody has looked. */
  alive: null as boolean | null,
  health: undefined as PyxiHealth | undefined,
};
