import { dotted } from "../base/korean";
import { questionHoldsWork } from "../ui/layers/ask";
import { sheetHoldsWork } from "../ui/layers/sheet";

interface Holder {
  /** As the menu calls it. What lies over the page needs no name. */
  place?: string;
  holds: () => boolean;
}

/** Text that stands on a screen until its person says where it belongs: no record waits to be sent with it. */
const holders: Holder[] = [{ holds: sheetHoldsWork }, { holds: questionHoldsWork }];

export const holdsDrafts = (place: string, holds: () => boolean): void => void holders.push({ place, holds });
export const hasDraft = (): boolean => holders.some(({ holds }) => holds());

/** Where it stands: its person may have gone on to another screen since. */
export const draftPlaces = (): string =>
  dotted(...new Set(holders.map(({ place, holds }) => place && holds() && place)));
