import "./bulk.css";
import { $ } from "../../../base/dom";
import type { Markup } from "../../../base/html";
import { render } from "../../../core/render";
import { mailAtt } from "../../../domain/sending/draft";
import { wireBatches } from "../../../pieces/batches";
import { type Actions, wireActions } from "../../../ui/hand/actions";
import { wireFilters } from "../../../ui/lists/filter-bar";
import { wireListKeys } from "../../../ui/lists/list-keys";
import { extraActions } from "../extras";
import { keepNewest, letterActions } from "../letters";
import { recipientActions, takeTyped, wireRecipientField } from "../recipient-field";
import { mailThreadData } from "../thread";
import { fullComposer, singleBrand } from "./composer";
import { historyActions } from "./history";
import { lineupActions, lineupFilters } from "./lineup/builder";
import { materialActions } from "./materials";
import { polishActions } from "./polish";
import { sendToAll } from "./post/press";
import { previewMail } from "./preview";
import { productActions } from "./products";
import { proposalActions } from "./proposals";
import { isWhole, showWhole } from "./state";
import { textActions, wireMailText } from "./text";
import { simpleMailHTML, wizardActions } from "./wizard";

/** One mail to many, on one screen or in three steps: two faces of the same mail. */
export const bulkView = (): Markup => (isWhole() ? fullComposer() : simpleMailHTML());

const show = (whole: boolean) => (): void => {
  showWhole(whole);
  render();
};

const actions: Actions = {
  ...letterActions(() => {
    const who = singleBrand();
    return who ? mailThreadData(who) : [];
  }),
  ...extraActions(() => mailAtt().files),
  ...textActions,
  ...materialActions,
  ...productActions,
  ...lineupActions,
  ...proposalActions,
  ...historyActions,
  ...polishActions,
  ...wizardActions,
  simple: show(false),
  whole: show(true),
  preview: () => void previewMail(),
};

/** With a key held, a press adds somebody to the list. Browsers keep such an Enter to themselves. */
function addByKey(event: KeyboardEvent): void {
  const { key, ctrlKey, metaKey, shiftKey, target } = event;
  if (key !== "Enter" || !(ctrlKey || metaKey || shiftKey)) return;
  event.preventDefault();
  (target as Element).dispatchEvent(new MouseEvent("click", { bubbles: true, ctrlKey: true }));
}

export function wireBulk(view: HTMLElement, signal: AbortSignal): void {
  const goOn: Actions = {
    step: (...pressed) => takeTyped(view) && wizardActions.step?.(...pressed),
    "send-all": () => takeTyped(view) && void sendToAll(),
  };
  wireActions(view, { ...actions, ...recipientActions(view), ...goOn }, signal);
  wireRecipientField(view, signal);
  wireMailText(view, signal);
  keepNewest(view, signal);
  $("#m-list", view)?.addEventListener("keydown", addByKey, { signal });
  wireListKeys($("#m-to", view), "mail recipients", signal);
  wireListKeys($("#m-inf", view), "mail lineup", signal);
  const side = $(".m-side", view);
  if (side) wireFilters(side, lineupFilters, render, signal);
  wireBatches($("#m-queue-board", view), "mail", signal);
}
