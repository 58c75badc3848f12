import { readFileSync } from "node:fs";
import { join } from "node:path";
import { ROOT } from "./places";

const read = (name: string) => readFileSync(join(ROOT, "apps/desktop-shell/page", `${name}.js`), "utf8");

/** The bridge with the script that connects it, closed off from the page's own names. The first one counts. */
export const pageScript = (kind: "window" | "tab"): string =>
  `globalThis.KVOS_DESKTOP || (() => {\n${read("bridge")}\n${read(kind)}\n})();`;
