import { $ } from "../../base/dom";
import { render } from "../../core/render";
import { S } from "../../core/store";
import { isEscape } from "../../ui/layers/escape";
import { writing } from "../../ui/layers/focus";
import { choose, groupNotes } from "./choose";
import { layerOpen } from "./layers";
import { deleteChosenNotes } from "./remove";
import { chosen, switchedOff } from "./state";
import type { Surface } from "./surface";
import { begin } from "./write";

/** One step out with each press: full screen, then what is chosen, then what was switched off. */
function stepOut(surface: Surface): void {
  if (S.skFull) {
    S.skFull = false;
    chosen().clear();
    render();
  } else if (chosen().size) choose(surface, new Set(), groupNotes());
  else if (switchedOff().size) {
    switchedOff().clear();
    render();
  }
}

/** Panels beside the screen have keys of their own. */
const PANELS = "#skp, #px, #slk, [role=dialog]";

/**
 * Keys count wherever the focus is on this screen, since people just begin to type. A button keeps those that press it or
 * lead on from it.
 */
export function wireKeys(surface: Surface, signal: AbortSignal): void {
  const { board } = surface;
  const listen = { signal, capture: true };
  const setHand = (on: boolean): void => void board.classList.toggle("hand", on);

  const onKey = (event: KeyboardEvent): void => {
    const field = $("#sk-new");
    const now = document.activeElement;
    const isReady = now === field && !S.skSpot;
    if ((writing() && !isReady) || layerOpen() || now?.closest(PANELS)) return;
    if (isEscape(event)) {
      stepOut(surface);
      return;
    }
    if (event.metaKey || event.ctrlKey || event.altKey) {
      // A step back through the screens, which a field in use would take for its own.
      if (isReady && ["[", "ArrowLeft"].includes(event.key)) field?.blur();
      return;
    }
    const onButton = !!now?.closest("button, a, summary");
    const { key } = event;
    if (key === "Delete" || key === "Backspace") {
      event.preventDefault();
      void deleteChosenNotes();
    } else if (key === " ") {
      if (onButton) return;
      event.preventDefault();
      setHand(true);
    } else if (isReady) return;
    else if (key === "Enter" || key === "Tab") {
      if (onButton || event.shiftKey) return;
      event.preventDefault();
      begin(surface);
    }
    // The letter itself, or the syllable that begins with it, goes where the focus is by then.
    else if (key.length === 1 || key === "Process" || key === "Dead" || event.keyCode === 229)
      field?.focus({ preventScroll: true });
  };
  document.addEventListener("keydown", onKey, listen);
  document.addEventListener("keyup", ({ key }) => key === " " && setHand(false), listen);
  window.addEventListener("blur", () => setHand(false), { signal });
}
