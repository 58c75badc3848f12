import { beforeEach } from "vitest";

/** Whether the browser tests work with a server that offers no more than the company's own is sure to have. */
export const STRICT = !!process.env.STRICT;

/** Cases about what that one lacks: the fields of `contracts/added-fields.ts`, and a way back for what was deleted. */
const LACKING: readonly string[] = [
  "a newcomer whose casting is refused is not entered twice",
  "a performer's contract has the fee of this moment, and is drafted once, also on old pages",
  "what a machine has read holds up the PDF until somebody has compared it",
  "a deleted project comes back with everything that hung on it, as often as wanted",
];

/** To be called in the set-up of browser tests. */
export const leaveOutLacking = (): void =>
  beforeEach(({ task, skip }) => skip(STRICT && LACKING.includes(task.name)));
