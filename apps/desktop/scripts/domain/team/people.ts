import type { Staff } from "../../../../../contracts";
import { DB } from "../../core/store";

/** Somebody else who signs in with this address: two people with one would enter as each other. */
export const otherWith = (address: string | null | undefined, staffId: string): Staff | undefined => {
  const wanted = address?.trim().toLowerCase();
  return wanted
    ? DB.staff.find(
        ({ id, workEmail, googleEmail }) =>
          id !== staffId && [workEmail, googleEmail].some((own) => own?.trim().toLowerCase() === wanted),
      )
    : undefined;
};
