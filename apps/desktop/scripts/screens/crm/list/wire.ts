import { $ } from "../../../base/dom";
import { hooks } from "../../../core/hooks";
import { render } from "../../../core/render";
import { S } from "../../../core/store";
import { repliedOf, setReplied } from "../../../domain/brands/memory";
import { wireSeg } from "../../../ui/fields/segment";
import { type Actions, wireActions } from "../../../ui/hand/actions";
import { type ListView, wireFilters } from "../../../ui/lists/filter-bar";
import { wireLongLists } from "../../../ui/lists/long-list";
import { type BrandSort, segment, tabs } from "../state";
import { crmModal } from "./brand-dialog";
import { pickMailTargets } from "./mail-targets";
import { importFromMailbox } from "./mailbox";
import { fillEmails } from "./missing-emails";
import { deleteChosenBrands } from "./remove";
import { wireSelection } from "./selection";
import { tableActions, wireCrmTable } from "./table";
import { uploadSheet } from "./upload";

const actions: Actions = {
  ...tableActions,
  add: () => crmModal(),
  open: (id) => hooks.crmSheet?.(id),
  reply(id) {
    setReplied(id, repliedOf(id) !== true);
    render();
  },
  segment(_, { dataset }) {
    S.crmFilt = dataset.k;
    render();
    // What came in since is shown as soon as the server has told.
    if (segment() === "inq") void hooks.loadInquiries?.().then(() => S.route === "crm" && render());
  },
  direction() {
    S.crmDir = S.crmDir === "asc" ? "desc" : "asc";
    render();
  },
  "delete-chosen": () => void deleteChosenBrands(),
  "choose-none"() {
    S.crmSel = [];
    render();
  },
};

export function wireBrands(view: HTMLElement, signal: AbortSignal): void {
  const onClick = (id: string, run: (button: HTMLButtonElement) => void): void => {
    const button = $<HTMLButtonElement>(`#${id}`, view);
    button?.addEventListener("click", () => run(button), { signal });
  };
  onClick("crm-up", () => void uploadSheet());
  onClick("crm-emails", fillEmails);
  onClick("crm-import", (button) => void importFromMailbox(button));
  onClick("crm-mail", () => void pickMailTargets());

  wireSelection(view, signal);
  wireActions(view, actions, signal);
  wireSeg("crm-view", signal, (key) => {
    S.crmView = key as ListView;
    render();
  });
  wireFilters(
    view,
    {
      "crm-q"(words) {
        S.crmQ = words;
      },
      "crm-sort"(key) {
        S.crmSort = key as BrandSort;
      },
      "crm-owner"(id) {
        S.crmOwner = id;
      },
    },
    render,
    signal,
  );
  if (segment() === "inq") {
    tabs.inquiries?.wire(view, signal);
    return;
  }
  wireLongLists(view);
  wireCrmTable(view, signal);
}
