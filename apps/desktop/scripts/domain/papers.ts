import type { Inquiry } from "../../../../contracts";
import type { Records } from "../core/store";

/**
 * What scripts, contracts and rounds are filled from when they are made. An inquiry that is named here is the very one
 * they are made for; else it is the advertiser's newest. Without records the store is looked through, without a day it
 * is today.
 */
export interface Sources {
  inquiry?: Inquiry;
  records?: Pick<
    Records,
    "crm" | "inquiries" | "proposals" | "scripts" | "contracts" | "campaigns" | "projects"
  >;
  now?: string;
}

interface Paper {
  at?: string | null;
  updated?: string;
}

/** When it was changed last, as far as this window knows; a reload leaves the day on which it was made. */
export const changedOn = ({ updated, at }: Paper): string => updated || at || "";

/** Of several from one day, the one that was added last. */
export const newestOf = <Of extends Paper>(
  papers: readonly Of[],
  day: (paper: Of) => string = ({ at }) => at ?? "",
): Of | undefined =>
  papers.reduce<Of | undefined>(
    (newest, paper) => (newest && day(newest) > day(paper) ? newest : paper),
    undefined,
  );

/** The first text that says something. */
export const firstText = (...texts: (string | null | undefined | false)[]): string =>
  texts.find((text): text is string => !!text && !!text.trim()) ?? "";
