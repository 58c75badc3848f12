import type { AnyRecord } from "./translation";

/** A record that the server does not have as it is here: it waits for its turn, is on its way, or hangs. */
export interface Job {
  readonly id: string;
  /** Deleted here by name: the record as it was. */
  removed?: AnyRecord;
  /**
   * The version that the person saw when deleting it, if a colleague has written a newer one: the server then
   * refuses the delete.
   */
  seen?: number | null | undefined;
  /** The text that was last lined up. */
  text: string;
  /** Part of an import or the like: the small changes of the person go first. */
  bulk: boolean;
  due: number;
  tries: number;
  why: string;
  /** The text that is on its way; empty for a delete. */
  flying?: string;
  /** Texts that were sent and never answered. Each may have arrived, may still arrive, or is lost. */
  hanging: string[];
  /** The person took the delete back when it had left already. */
  revive: boolean;
  /** Refused as malformed: waits until the person has changed the record. */
  malformed?: string;
}

/** Nothing of it has left, so it may simply be dropped. */
export const isIdle = ({ flying, hanging, revive }: Job): boolean =>
  flying === undefined && !hanging.length && !revive;

/** What a read shows of it may be older or newer than what this page does to it. */
export const isUnderWay = (job: Job | undefined): boolean => !!job && (!!job.removed || !isIdle(job));
