import type { Markup } from "../../base/html";
import { scriptPaperView } from "./document";
import { scListView } from "./list";
import { openScript } from "./state";

export function scriptView(): Markup {
  const script = openScript();
  return script ? scriptPaperView(script) : scListView();
}
