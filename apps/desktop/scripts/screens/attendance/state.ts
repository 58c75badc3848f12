import { onNewDay } from "../../core/coming-back";
import { S } from "../../core/store";
import { thisWeek } from "../../domain/week";

declare module "../../core/store" {
  interface UiState {
    /** Monday of the week that somebody went to. Without one it is the present week, also when that turns. */
    rosterWeek?: string;
  }
}

onNewDay(() => {
  delete S.rosterWeek;
});

export const weekShown = (): string => S.rosterWeek ?? thisWeek();
