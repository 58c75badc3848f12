import type { Markup } from "../../base/html";
import { contractView } from "./document/view";
import { startView } from "./start/view";
import { openContract, openTemplateNow } from "./state";
import { templateView } from "./templates/view";

export function contractsView(): Markup {
  const template = openTemplateNow();
  if (template) return templateView(template);
  const contract = openContract();
  return contract ? contractView(contract) : startView();
}
