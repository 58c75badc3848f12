import { S } from "../../core/store";
import type { Box } from "../../domain/sketches/sketches";

/** Zoom, and how far the board is moved, in pixels of the screen. */
interface View {
  z: number;
  px: number;
  py: number;
}

declare module "../../core/store" {
  interface UiState {
    skView?: View;
    /** The board was fitted into the window once; from then on it stays where the person leaves it. */
    skViewed?: boolean;
    /** Tasks whose notes are switched off, and `LOOSE_NOTES` for those without one. */
    skHide?: Set<string>;
    /** Tasks whose notes lie open. */
    skOpen?: Set<string>;
    /** The person is on the board, and not just coming to it. */
    skHere?: boolean;
    /** A task that was unfolded, or a project that got its first one: its name now stands above its notes. */
    skNamed?: string | undefined;
    /** The notes that are chosen. */
    skChosen?: Set<string>;
    skFull?: boolean;
    /** Where the new note is being written; nothing while nobody writes. */
    skSpot?: { x: number; y: number } | undefined;
    /** The notes written one after the other, which become a task together. */
    skRun?: string[];
    /** The note written last: the next one goes beside it. */
    skNear?: Box | undefined;
    /** The note whose words are being changed. */
    skEdited?: string | undefined;
  }
}

declare module "../../core/hooks" {
  interface Hooks {
    /** Makes one task of notes, after asking for its name. */
    skGroup: (noteIds: readonly string[]) => void;
  }
}

/** The key of the notes that belong to no task. */
export const LOOSE_NOTES = "__none";

export const viewNow = (): View => (S.skView ??= { z: 1, px: 0, py: 0 });
export const switchedOff = (): Set<string> => (S.skHide ??= new Set());
export const unfolded = (): Set<string> => (S.skOpen ??= new Set());
export const chosen = (): Set<string> => (S.skChosen ??= new Set());
export const run = (): string[] => (S.skRun ??= []);

/** What belongs to one visit of the board ends with it. */
export function endVisit(): void {
  delete S.skHere;
  delete S.skNamed;
  delete S.skChosen;
  delete S.skFull;
  delete S.skSpot;
  delete S.skRun;
  delete S.skNear;
  delete S.skEdited;
}
