import type { Markup } from "../../base/html";
import { documentView } from "./document";
import { scListView } from "./list";
import { openScript } from "./state";

export function scriptView(): Markup {
  const script = openScript();
  return script ? documentView(script) : scListView();
}
