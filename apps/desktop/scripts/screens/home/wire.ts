import { addDays, today } from "../../base/dates";
import { $ } from "../../base/dom";
import { onNewDay } from "../../core/coming-back";
import { openPresPop } from "../../core/frame/presence-pop";
import { hooks } from "../../core/hooks";
import { go, openOver } from "../../core/navigation";
import { conclude, saveText } from "../../core/records/save";
import { render } from "../../core/render";
import type { Route } from "../../core/routes";
import { find, S } from "../../core/store";
import { completeOpen } from "../../domain/tasks/task";
import { addMonths, thisWeek } from "../../domain/week";
import { wireSeg } from "../../ui/fields/segment";
import { withButton } from "../../ui/fields/with-button";
import { type Actions, wireActions } from "../../ui/hand/actions";
import { toast } from "../../ui/layers/toast";
import { wireLongLists } from "../../ui/lists/long-list";
import { arrangeActions } from "./arrange";
import { dayModal } from "./day-view";
import { wireArranging } from "./drag";
import { addOwnTask, askColleague, wireHomeEntry } from "./quick-entry";
import { drawWidget } from "./view";
import { monthShown } from "./widgets/calendar";
import { rosterWeekShown } from "./widgets/roster";

/** These lines move up when one of them is done. */
const todaysActions: Actions = {
  async tick(id) {
    const saving = conclude("tasks", id, completeOpen);
    // After the last one of the day, one goes on with the line for a new one.
    if (document.activeElement === document.body) $("#qw-t")?.focus();
    toast(saveText(await saving, ""));
  },
  accept: (id, button) => void withButton(button as HTMLButtonElement, async () => hooks.taskReqAccept?.(id)),
};

/** Chosen again, the colleague is let go. */
function chooseRecipient(id: string): void {
  S.qwTo = S.qwTo === id ? "" : id;
  drawWidget("quickw");
  if (S.qwTo) $("#qw-r")?.focus();
}

const quickActions: Actions = {
  open: (id) => void openOver("tasks", () => hooks.taskModal?.(id)),
  add: () => void addOwnTask(),
  ask: () => void askColleague(),
  whom: chooseRecipient,
};

function openRequest(id: string): void {
  const task = find("taskreqs", id)?.taskId;
  if (!task) hooks.taskReqSheet?.(id);
  else if (find("tasks", task)) hooks.taskModal?.(task);
  else {
    void go("tasks");
    toast("그 업무는 지워졌어요");
  }
}

/** What lies under the hand while widgets are dragged about does nothing. */
const restsWhileEditing = (actions: Actions): Actions =>
  Object.fromEntries(
    Object.entries(actions).map(([name, run]): [string, Actions[string]] => [
      name,
      (...press) => {
        if (!S.dashEdit) run(...press);
      },
    ]),
  );
const lineActions = restsWhileEditing({
  task: (id) => hooks.taskModal?.(id),
  project: (id) => hooks.projSheet?.(id),
  request: openRequest,
  requests: () => hooks.taskReqAll?.(),
  week(_, button) {
    const monday = addDays(rosterWeekShown(), Number(button.dataset.by));
    S.dashRosterWk = monday === thisWeek() ? undefined : monday;
    drawWidget("rosterw");
  },
});

onNewDay(() => {
  delete S.calCur;
  delete S.dashRosterWk;
});

function showMonth(day: string): void {
  S.calCur = day;
  render();
}
const calendarActions: Actions = {
  // From its first day: the 31st of January lies in no February.
  month: (_, button) => showMonth(`${addMonths(monthShown(), Number(button.dataset.by))}-01`),
  "month-now": () => showMonth(today()),
  day: (_, button) => dayModal(button.dataset.day ?? today()),
};

export function wireHome(view: HTMLElement, signal: AbortSignal): void {
  $("#dash-me", view)?.addEventListener("click", openPresPop, { signal });
  wireActions(
    view,
    {
      ...arrangeActions,
      ...todaysActions,
      ...quickActions,
      ...lineActions,
      ...calendarActions,
      go: (_, button) => void go(button.dataset.to as Route),
    },
    signal,
  );
  wireHomeEntry(view, signal);
  wireLongLists(view);
  wireSeg("cal-scope", signal, (scope) => {
    S.calScope = scope === "me" ? "me" : "team";
    render();
  });
  wireArranging($(".dash", view), signal);
}
