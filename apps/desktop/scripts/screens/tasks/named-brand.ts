import { $ } from "../../base/dom";
import { parseWhen } from "../../domain/tasks/parse-when";
import { setLink } from "../../pieces/pickers";

/** Links a new task to the advertiser that its name speaks of, as long as its person has not chosen one themselves. */
export function wireNamedBrand(form: HTMLElement): void {
  const [name, link] = [$<HTMLInputElement>("[name=text]", form), $<HTMLInputElement>("[name=crm]", form)];
  if (!name || !link || link.value) return;
  let found = "";
  const follow = (): void => {
    if (link.value !== found) return;
    found = parseWhen(name.value).crm ?? "";
    if (link.value !== found) setLink(link, found);
  };
  name.addEventListener("input", follow);
  follow();
}
