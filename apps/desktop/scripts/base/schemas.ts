import { config } from "zod";

/** Only the page's own files may run in it, so the schemas must not try to write functions of their own. */
config({ jitless: true });
