import { join } from "node:path";

/** Where a company server runs, and keeps what it has, unless it is told otherwise. */
export const USUAL_PORT = 47620;
export const USUAL_FOLDER = join(import.meta.dirname, "..", ".data");
