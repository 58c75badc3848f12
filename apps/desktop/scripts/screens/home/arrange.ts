import { $ } from "../../base/dom";
import { render } from "../../core/render";
import { S } from "../../core/store";
import type { Actions } from "../../ui/hand/actions";
import { toast } from "../../ui/layers/toast";
import { DASH_DEFAULT, dashLayout, type Placed, saveDash, WIDGETS, type WidgetKey } from "./layout";

function keep(layout: readonly Placed[]): void {
  saveDash(layout);
  render();
}

/** What was pressed is gone with the draw; by keyboard one goes on from here. */
const goOnAt = (...selectors: string[]): void => {
  if (document.activeElement !== document.body) return;
  for (const selector of selectors) {
    const next = $(selector);
    if (!next) continue;
    next.focus({ preventScroll: true });
    return;
  }
};

const widgetOf = (button: HTMLElement): WidgetKey =>
  button.closest<HTMLElement>("[data-k]")?.dataset.k as WidgetKey;

function leave(news: string): void {
  S.dashEdit = false;
  S.dashSnap = undefined;
  render();
  goOnAt("#dash-edit");
  toast(news);
}

/** Each step is kept at once; until the end, all of them together can be taken back. */
export const arrangeActions: Actions = {
  edit() {
    S.dashSnap = dashLayout().map((entry) => ({ ...entry }));
    S.dashEdit = true;
    render();
    goOnAt("#dash-done");
  },
  done: () => leave("배치를 저장했어요"),
  undo() {
    if (S.dashSnap) saveDash(S.dashSnap);
    leave("변경을 되돌렸어요");
  },
  reset() {
    keep(DASH_DEFAULT);
    toast("기본 배치로 되돌렸어요");
  },
  size(_, button) {
    const key = widgetOf(button);
    const next = (s: number): number => (s + 1) % WIDGETS[key].sizes.length;
    keep(dashLayout().map(({ k, s }) => ({ k, s: k === key ? next(s) : s })));
  },
  drop(_, button) {
    const key = widgetOf(button);
    const beside = button.closest(".wgt")?.nextElementSibling as HTMLElement | null;
    keep(dashLayout().filter(({ k }) => k !== key));
    goOnAt(`#wgt-drop-${beside?.dataset.k}`, "#dash-done");
  },
  place(_, button) {
    const next = (button.nextElementSibling ?? button.previousElementSibling)?.id;
    keep([...dashLayout(), { k: widgetOf(button), s: 0 }]);
    goOnAt(`#${next}`, "#dash-done");
  },
};
