import type { Outcome as Delivered } from "../../backend/deliver";

export type Outcome = Delivered | "gone";

/** What somebody has to hear about comes last. */
const BY_WEIGHT: readonly Outcome[] = ["taken", "waiting", "gone", "refused"];
export const worse = (a: Outcome, b: Outcome): Outcome =>
  BY_WEIGHT.indexOf(a) > BY_WEIGHT.indexOf(b) ? a : b;
