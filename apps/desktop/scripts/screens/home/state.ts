import type { Placed } from "./layout";

declare module "../../core/store" {
  interface UiState {
    /** The layout once it was read, and whose it is. */
    dashCache?: readonly Placed[];
    dashOf?: string;
    dashEdit?: boolean;
    /** The layout from before it was edited. */
    dashSnap?: readonly Placed[] | undefined;
    /** A day of the month that somebody went to in the calendar. */
    calCur?: string;
    /** Whose days the calendar shows. */
    calScope?: "team" | "me";
    /** Whom the next quick request is for. */
    qwTo?: string;
    /** What stands in the two quick fields, by their ids: it outlasts a visit to another screen. */
    qwTyped?: Partial<Record<QuickField, string>>;
    /** Monday of the week that somebody went to in the roster. Without one it is the present week. */
    dashRosterWk?: string;
  }
}

/** A task of one's own, or a request for a colleague. */
export type QuickField = "qw-t" | "qw-r";
