import { $ } from "../../base/dom";
import { nothing } from "../../base/html";
import { featureHidden } from "../../core/access";
import { closeSide } from "../../core/navigation";
import { onPersonChange } from "../../core/person";
import { showDraft, slkPaint } from "./frame";
import { slkLoad } from "./load";
import { SLK } from "./state";

function show(on: boolean): void {
  SLK.on = on;
  $("#slk")?.classList.toggle("on", on);
  document.body.classList.toggle("slk-on", on);
  // The menu may change its place for the chat, and would come back as a drawer left open.
  closeSide();
}

export function slkOpen(on: boolean): void {
  if (on && featureHidden("slackDock")) return;
  show(on);
  if (on) void slkLoad();
}

onPersonChange(() => {
  show(false);
  slkPaint(nothing);
  showDraft();
  for (const id of ["#slk-ch", "#slk-topic"]) $(id)?.replaceChildren();
});
