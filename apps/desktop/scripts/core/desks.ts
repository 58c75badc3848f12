import type { DocKind } from "./hooks";

/** Where each kind of document is stored, and on which screen it is written. `S` names the open one like the screen. */
export const DESKS = {
  script: { collection: "scripts", route: "script" },
  proposal: { collection: "proposals", route: "prop" },
  contract: { collection: "contracts", route: "contract" },
} as const satisfies Record<DocKind, object>;
