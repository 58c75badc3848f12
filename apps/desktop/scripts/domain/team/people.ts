import type { Staff } from "../../../../../contracts";
import { DB } from "../../core/store";

/** A colleague who signs in with the same address: the two would enter as each other. */
export const otherWith = (address: string | null | undefined, staffId: string): Staff | undefined => {
  const wanted = address?.trim().toLowerCase();
  return wanted
    ? DB.staff.find(
        ({ id, workEmail, googleEmail }) =>
          id !== staffId && [workEmail, googleEmail].some((own) => own?.trim().toLowerCase() === wanted),
      )
    : undefined;
};
