import type { Project } from "../../../../../contracts";
import { personShown } from "../../core/people";
import { S } from "../../core/store";

declare module "../../core/store" {
  interface UiState {
    schMode?: SchMode;
    /** Everybody's projects, one's own, or those of one person. */
    schWho?: "all" | "mine" | (string & {});
    /** Folded projects; `LOOSE_TASKS` stands for tasks without one. */
    schShut?: string[];
    schDone?: boolean;
    /** Comments that are not sent yet, by project: they outlast the sheet. */
    schSaying?: Record<string, string>;
  }
}

export type SchMode = "list" | "board" | "people";
export const LOOSE_TASKS = "__none";

export const modeShown = (): SchMode => S.schMode ?? "list";
export const whoShown = (): string => personShown(S.schWho, "mine");

/** The test of the person filter. */
export function isProjectShown({ assignee }: Pick<Project, "assignee">): boolean {
  const who = whoShown();
  return who === "all" || assignee === (who === "mine" ? S.me : who);
}
