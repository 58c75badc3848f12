import { $ } from "../../base/dom";
import { featureHidden } from "../../core/access";
import { closeSide } from "../../core/navigation";
import { slkLoad } from "./load";
import { SLK } from "./state";

export function slkOpen(on: boolean): void {
  if (on && featureHidden("slackDock")) return;
  SLK.on = on;
  $("#slk")?.classList.toggle("on", on);
  document.body.classList.toggle("slk-on", on);
  // The menu may change its place for the chat, and would come back as a drawer left open.
  closeSide();
  if (on) void slkLoad();
}
