import { $ } from "../../base/dom";
import { render } from "../../core/render";
import { S } from "../../core/store";
import { wireActions } from "../../ui/hand/actions";
import { wireOrg } from "./chart/wire";
import { stModal } from "./person-dialog";
import { tabShown } from "./state";
import { teamVisModal } from "./visibility";

export function wireStaff(view: HTMLElement, signal: AbortSignal): void {
  $("#st-add", view)?.addEventListener("click", () => stModal(), { signal });
  $("#st-vis", view)?.addEventListener("click", teamVisModal, { signal });
  const actions = {
    person: (id: string) => stModal(id),
    tab(_: string, button: HTMLElement) {
      S.stTab = button.dataset.tab === "card" ? "card" : "org";
      render();
    },
  };
  wireActions(view, actions, signal);
  if (tabShown() === "org") wireOrg(view, signal);
}
