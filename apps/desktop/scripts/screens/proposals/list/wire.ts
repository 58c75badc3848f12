import { hooks } from "../../../core/hooks";
import { go } from "../../../core/navigation";
import { render } from "../../../core/render";
import { S } from "../../../core/store";
import { leaveDocFirst } from "../../../tools/doc-guard";
import { openDoc } from "../../../tools/open-record";
import { type Actions, wireActions } from "../../../ui/hand/actions";
import { wireFilters } from "../../../ui/lists/filter-bar";
import { wireLongLists } from "../../../ui/lists/long-list";
import { wirePicks } from "../../../ui/lists/row-picks";
import { type DocTab, docSel } from "../state";
import { listedPapers, shownKind } from "./kinds";
import { newProposalModal } from "./new-dialog";
import { docBulkDelete } from "./remove";

const DESKS = { prop: "proposal", script: "script", ct: "contract" } as const;

async function newContract(): Promise<void> {
  if (!(await leaveDocFirst())) return;
  // With no contract open, that screen asks for the advertiser first.
  const take = (): void => {
    S.contract = undefined;
    hooks.ctClear?.();
  };
  void go("contract", { take });
}

const actions: Actions = {
  rates: () => hooks.ratesModal?.(),
  "new-proposal": newProposalModal,
  "new-script": () => hooks.scAddModal?.(),
  "new-contract": () => void newContract(),
  kind(_, { dataset }) {
    S.docTab = dataset.k as DocTab;
    S.docSt = undefined;
    docSel().clear();
    render();
  },
  state(_, { dataset }) {
    S.docSt = dataset.k;
    render();
  },
  open: (id) => openDoc(DESKS[shownKind()], id),
  "choose-none"() {
    docSel().clear();
    render();
  },
  "delete-chosen"() {
    const kind = shownKind();
    void docBulkDelete(
      kind,
      listedPapers(kind).filter(({ id }) => docSel().has(id)),
    );
  },
};

export function wireList(view: HTMLElement, signal: AbortSignal): void {
  wireActions(view, actions, signal);
  wireLongLists(view);
  wirePicks(
    view,
    (ids, isOn) => {
      for (const id of ids) {
        if (isOn) docSel().add(id);
        else docSel().delete(id);
      }
      render();
    },
    signal,
  );
  const mine = (value: string): void => {
    S.propMine = !!value;
  };
  wireFilters(view, { "doc-mine": mine }, render, signal);
}
