import type { TaskRequest } from "../../../../../contracts";
import { today } from "../../base/dates";
import { onNewDay } from "../../core/coming-back";
import { S } from "../../core/store";
import type { TaskSort } from "../../domain/tasks/lists";
import { thisWeek } from "../../domain/week";

declare module "../../core/store" {
  interface UiState {
    taskSort?: TaskSort;
    /** What stands in the quick entry: it outlasts a visit to another screen. */
    taskLine?: string;
    /** The board below the lists. */
    wsMode?: "week" | "month";
    wsWho?: "mine" | "team";
    /** Monday of the week shown, and the month shown ("2026-08"). */
    wsMon?: string;
    wsMonth?: string;
    /** Filters of the list of all requests: everybody, those I am part of, or one person. */
    reqWho?: "all" | "me" | (string & {});
    reqStatus?: TaskRequest["status"] | "all";
  }
}

// Who comes back on Monday is not interested in last week.
onNewDay(() => {
  delete S.wsMon;
  delete S.wsMonth;
});

export const boardShown = () => ({
  month: S.wsMode === "month",
  team: S.wsWho === "team",
  monday: S.wsMon ?? thisWeek(),
  monthShown: S.wsMonth ?? today().slice(0, 7),
});
