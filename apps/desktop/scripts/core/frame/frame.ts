import { $ } from "../../base/dom";
import { escapeTaken, onEscape } from "../../ui/layers/escape";
import { writing } from "../../ui/layers/focus";
import { modalOpen } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { featureHidden } from "../access";
import { hooks } from "../hooks";
import { closeSide, followDeepLinks, go, goBack, router } from "../navigation";
import { installTyping } from "../records/typing";
import { isOpen, VIEWS } from "../render";
import { isRoute } from "../routes";
import { installScrolling } from "../scrolling";
import { hasTrail } from "./trail";

const onClick = (selector: string, run: (event: MouseEvent) => void): void =>
  $(selector)?.addEventListener("click", run);

/** The frame has a button for everything; it offers those with something behind them. */
function offerWhatIsThere(): void {
  const offer = (selector: string, isThere: boolean) => $(selector)?.toggleAttribute("hidden", !isThere);
  offer("#export-btn", !!hooks.exportModal);
  offer("#slk-tab", !!hooks.slkWireDrag && !featureHidden("slackDock"));
  offer("#skp-btn", !!VIEWS.sketch && !featureHidden("sketch"));
  $("#me-chip")?.toggleAttribute("disabled", !isOpen("staff"));
}

const isCovered = (): boolean => modalOpen() || escapeTaken();

/** ⌘[ and ⌘← step back, unless they mean something to a field, or something lies over the screen. */
function stepBackByKey(event: KeyboardEvent): void {
  if (!(event.metaKey || event.ctrlKey) || !["[", "ArrowLeft"].includes(event.key)) return;
  if (!router.started || !hasTrail() || writing() || isCovered()) return;
  event.preventDefault();
  goBack();
}

/** Binds what stands around every screen: menu, logo, profile, back button and their keys. Once a page. */
export function installFrame(): void {
  installScrolling();
  installTyping();
  followDeepLinks();
  offerWhatIsThere();

  onClick("#nav", ({ target }) => {
    const route = target instanceof Element && target.closest("[data-route]")?.getAttribute("data-route");
    if (isRoute(route)) go(route);
  });
  onClick("#fring-slot", ({ target }) => {
    if (target instanceof Element && target.closest("button")) go("tasks");
  });
  onClick("#brand-home", () => go(isOpen("dash") ? "dash" : "tasks"));
  onClick("#me-chip", (event) => {
    event.stopPropagation();
    go("staff");
  });

  onClick("#nav-open", () => $("#side")?.classList.add("on"));
  onClick("#scrim", closeSide);
  onEscape(closeSide);

  onClick("#export-btn", (event) => {
    event.stopPropagation();
    hooks.exportModal?.();
  });

  onClick("#nav-back", () => {
    if (!goBack()) toast("돌아갈 곳이 없어요");
  });
  document.addEventListener("keydown", stepBackByKey);
  // The browser's own way back, by Alt or the side of a mouse, would change the screen unseen. Some browsers do not tell.
  window.navigation?.addEventListener("navigate", (event) => {
    if (event.navigationType === "traverse" && isCovered()) event.preventDefault();
  });
}
