import type { AnyRecord } from "./translation";

/**
 * What became of a change: the server has it, it will be sent again, it was refused and put back, or no such record is
 * left to change.
 */
export type Outcome = "taken" | "waiting" | "gone" | "refused";

/** What somebody has to hear about comes last. */
const BY_WEIGHT: readonly Outcome[] = ["taken", "waiting", "gone", "refused"];
export const worse = (a: Outcome, b: Outcome): Outcome =>
  BY_WEIGHT.indexOf(a) > BY_WEIGHT.indexOf(b) ? a : b;
export const worstOf = (outcomes: readonly Outcome[]): Outcome => outcomes.reduce(worse, "taken");

/** Somebody's work that leaves the screen without the person wanting it: it belongs into the trash. */
export interface Loss {
  why: "refused" | "deleted" | "replaced";
  name: string;
  record: AnyRecord;
  /** What was written in it and would be lost. */
  fields: readonly string[];
}
