/** One thing that a person can do on a screen, with a short scene played on a copy of the part it speaks of. */
export interface Slide {
  /** Title. */
  t: string;
  /** How it works and, where it surprises, why. */
  d: string;
  /** Selector of the part of the live screen to picture. */
  shot?: string;
  play?: readonly Step[];
}

export type Step =
  | { do: "type" | "say"; at?: string; text: string }
  | { do: "click"; at?: string }
  | { do: "wait"; ms?: number };

/** The selectors a slide speaks of, its picture first. */
export const targetsOf = ({ shot, play = [] }: Slide): string[] =>
  [shot, ...play.map((step) => ("at" in step ? step.at : undefined))].filter(
    (selector) => !!selector,
  ) as string[];
