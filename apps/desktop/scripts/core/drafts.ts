import { questionHoldsWork } from "../ui/layers/ask";
import { sheetHoldsWork } from "../ui/layers/sheet";

/** Text that stands on a screen until its person says where it belongs: no record waits to be sent with it. */
const holders = new Set<() => boolean>([sheetHoldsWork, questionHoldsWork]);

export const holdsDrafts = (holds: () => boolean): void => void holders.add(holds);
export const hasDraft = (): boolean => [...holders].some((holds) => holds());

window.addEventListener("beforeunload", (event) => {
  if (hasDraft()) event.preventDefault();
});
