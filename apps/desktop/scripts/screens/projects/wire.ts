import { $ } from "../../base/dom";
import { hooks } from "../../core/hooks";
import { render } from "../../core/render";
import { S } from "../../core/store";
import { wireSeg } from "../../ui/fields/segment";
import { type Actions, wireActions } from "../../ui/hand/actions";
import { wireLongLists } from "../../ui/lists/long-list";
import { projModal } from "./dialog";
import { wireMoves } from "./move";
import { projSheet } from "./sheet";
import { addTask } from "./sheet-tasks";
import type { SchMode } from "./state";

const actions: Actions = {
  new: () => projModal(),
  open: projSheet,
  task: (id) => hooks.taskModal?.(id),
  "add-task": addTask,
  fold(id) {
    const shut = S.schShut ?? [];
    S.schShut = shut.includes(id) ? shut.filter((one) => one !== id) : [...shut, id];
    render();
  },
  who(id) {
    S.schWho = id;
    render();
  },
};

export function wireProjects(view: HTMLElement, signal: AbortSignal): void {
  wireActions(view, actions, signal);
  wireLongLists(view);
  wireMoves(view, signal);
  wireSeg("sch-mode", signal, (key) => {
    S.schMode = key as SchMode;
    render();
  });
  $("#sch-done", view)?.addEventListener(
    "change",
    () => {
      S.schDone = !S.schDone;
      render();
    },
    { signal },
  );
  // Of twenty people the chosen one may stand past the edge.
  $(".vwrap.enter .strip > .on", view)?.scrollIntoView({ block: "nearest", inline: "nearest" });
}
