declare module "../../core/store" {
  interface UiState {
    /** The clean-up has been offered in this window. */
    campSwept?: boolean;
    /** The step that somebody is about to fix by hand, as "round step". */
    campFix?: string | undefined;
  }
}

export const fixName = (roundId: string, step: string): string => `${roundId} ${step}`;
