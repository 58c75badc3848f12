import type { UpdateStatus } from "../../../contracts/bridge";
import type { Question } from "../window/window-host";

/** Where a platform's way of updating speaks to the person, whichever window is open. */
export interface UpdateDesk {
  /** Tells the page, and gives the status back. */
  tell(status: UpdateStatus): UpdateStatus;
  /** True for the first button. Gives nothing when there is no window to ask in. */
  ask(question: Question): Promise<boolean> | undefined;
}

export interface PlatformUpdates {
  /** Looks for new versions from now on. */
  start(): void;
  check(): Promise<UpdateStatus>;
  apply(): Promise<UpdateStatus>;
  install(): UpdateStatus;
}

/** Between two automatic looks. */
export const EVERY = 6 * 60 * 60 * 1000;
