import { join } from "node:path";

/**
 * Where everything lies that is read at run time: the checkout, or the folder of an installed application, which is
 * laid out like one. Only this file may ask where it stands itself: the others are joined into one when packaged.
 */
export const ROOT = join(import.meta.dirname, "..", "..");
