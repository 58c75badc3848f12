import { addDays, today } from "../../base/dates";
import { $ } from "../../base/dom";
import { workerFor } from "../../core/people";
import { render } from "../../core/render";
import { find, S } from "../../core/store";
import type { TaskSort } from "../../domain/tasks/lists";
import { addMonths } from "../../domain/week";
import { openProject } from "../../tools/open-record";
import { wireSeg } from "../../ui/fields/segment";
import { withButton } from "../../ui/fields/with-button";
import { type Actions, wireActions } from "../../ui/hand/actions";
import { wireLongLists } from "../../ui/lists/long-list";
import { wireBoard } from "./board-drag";
import { assignTaskModal, taskModal } from "./editor";
import { reqFilesModal } from "./files-dialog";
import { importTasks } from "./import";
import { linePreset, typedLine, useUpLine, wireQuickEntry } from "./quick-entry";
import { taskReqAccept, taskReqCancel, taskReqReject } from "./request-changes";
import { taskReqModal } from "./request-dialog";
import { taskReqSheet } from "./request-sheet";
import { rowActions } from "./row-actions";
import { wireRowDrags } from "./row-drags";
import { boardShown } from "./state";

const requestActions: Actions = {
  "req-open": taskReqSheet,
  "req-ok": (id, button) => withButton(button as HTMLButtonElement, () => taskReqAccept(id)),
  "req-no": taskReqReject,
  "req-edit": (id) => taskReqModal({}, id),
  "req-cancel": taskReqCancel,
  "req-files": reqFilesModal,
};

const projectActions: Actions = {
  goproj: (id) => openProject(id),
  addto(id) {
    const project = find("projects", id);
    taskModal(null, { proj: id, owner: workerFor(project?.assignee), due: project?.due || today() });
  },
};

const boardActions: Actions = {
  "board-step"(_, button) {
    const by = Number(button.dataset.by);
    const { month, monday, monthShown } = boardShown();
    if (month) S.wsMonth = addMonths(monthShown, by);
    else S.wsMon = addDays(monday, 7 * by);
    render();
  },
  "board-now"() {
    delete S.wsMon;
    delete S.wsMonth;
    render();
  },
};

const choose = (id: string, signal: AbortSignal, take: (key: string) => void): void =>
  wireSeg(id, signal, (key) => {
    take(key);
    render();
  });

export function wireTasks(view: HTMLElement, signal: AbortSignal): void {
  const onClick = (selector: string, run: () => void): void =>
    $(selector, view)?.addEventListener("click", run, { signal });

  wireQuickEntry(view, signal);
  onClick("#qa-more", () => taskModal(null, linePreset(), useUpLine));
  onClick("#assign-t", assignTaskModal);
  onClick("#task-import", importTasks);
  onClick("#req-t", () => taskReqModal({ text: typedLine() }, "", useUpLine));
  const onRows = { ...rowActions, ...requestActions };
  wireActions(view, { ...onRows, ...projectActions, ...boardActions }, signal);
  wireLongLists(view);
  wireRowDrags(view, signal);
  wireBoard(view, signal);

  choose("task-sort", signal, (key) => {
    S.taskSort = key as TaskSort;
  });
  choose("ws-who", signal, (key) => {
    S.wsWho = key === "team" ? "team" : "mine";
  });
  choose("ws-mode", signal, (key) => {
    S.wsMode = key === "month" ? "month" : "week";
  });
}
