import { $, onResize } from "../../base/dom";
import { holdsDrafts } from "../../core/drafts";
import { hooks } from "../../core/hooks";
import { openOver } from "../../core/navigation";
import { render } from "../../core/render";
import { S } from "../../core/store";
import { renameProject } from "../../tools/rename-project";
import { type Actions, wireActions } from "../../ui/hand/actions";
import { bundlingOf } from "./bundle";
import { choose, groupNotes } from "./choose";
import { wireDrags } from "./drags";
import { editWords, keepWordsOnLeaving, tick, wireWords } from "./edit";
import { wireKeys } from "./keys";
import { chosenNotes } from "./notes";
import { wirePan } from "./pan";
import { deleteChosenNotes, deleteNote } from "./remove";
import { chosen, endVisit, switchedOff, unfolded, viewNow } from "./state";
import { Surface, spotAround } from "./surface";
import { skTidy } from "./tidy";
import { begin, keepOnLeaving, standReady, wireWriter } from "./write";

const STEP = 1.25;

const flip = (all: Set<string>, key: string): void => {
  if (!all.delete(key)) all.add(key);
  render();
};

const onBoard: Actions = {
  "sk-tidy": skTidy,
  "sk-all"() {
    switchedOff().clear();
    render();
  },
  "sk-key": (key) => flip(switchedOff(), key),
  "sk-fold"(id) {
    S.skNamed = unfolded().has(id) ? undefined : id;
    flip(unfolded(), id);
  },
  "sk-project": (id) => void renameProject(id, { ok: "저장" }),
  "sk-check": tick,
  "sk-del": (id) => void deleteNote(id),
  "sk-task": (_, button) => void openOver("tasks", () => hooks.taskModal?.(button.dataset.task)),
  "sk-pin": () => hooks.skPin?.(),
  "sk-bundle": () => bundlingOf(chosenNotes()).run(),
  "sk-delete": () => void deleteChosenNotes(),
  "sk-full"() {
    S.skFull = !S.skFull;
    render();
  },
};

const withSurface = (surface: Surface): Actions => ({
  "sk-in": () => surface.zoomAt(viewNow().z * STEP),
  "sk-out": () => surface.zoomAt(viewNow().z / STEP),
  "sk-fit": () => surface.fit(),
  "sk-clear": () => choose(surface, new Set(), groupNotes()),
  "sk-edit"(id, _, event) {
    if (!event.shiftKey && !event.metaKey) return editWords(id);
    const next = new Set(chosen());
    if (!next.delete(id)) next.add(id);
    choose(surface, next, groupNotes());
  },
});

export function wireSketch(view: HTMLElement, signal: AbortSignal): void {
  const board = $("#sk-board", view);
  if (!board) return;
  document.body.classList.toggle("sk-wide", !!S.skFull);
  const surface = new Surface(board);
  // The browser lays the page out before it moves the focus: here nothing has changed since the board was measured.
  standReady();
  surface.drawMap();
  if (!S.skViewed) {
    S.skViewed = true;
    surface.fit();
  }
  if (S.skNamed) surface.revealName(S.skNamed);
  S.skNamed = undefined;
  wireActions(view, { ...onBoard, ...withSurface(surface) }, signal);
  wirePan(surface, signal);
  wireDrags(surface, signal);
  wireKeys(surface, signal);
  wireWriter(surface, signal);
  wireWords(signal);

  const listen = { signal };
  board.addEventListener("focus", standReady, listen);
  board.addEventListener(
    "dblclick",
    ({ target, clientX, clientY }) => {
      if ((target as Element).closest("[data-item], button, textarea")) return;
      begin(surface, spotAround(surface.pointAt(clientX, clientY)));
    },
    listen,
  );
  $("#sk-map", view)?.addEventListener("pointerdown", (press) => surface.centreOn(press), listen);
  // Whoever presses a button with the mouse goes on typing on the board.
  view.addEventListener(
    "mousedown",
    (event) => {
      const target = event.target as Element;
      const isReady = document.activeElement?.id === "sk-new" && target.closest("button");
      if (isReady || target.closest(".sk-bar, .sk-zoom, .sk-map")) event.preventDefault();
    },
    listen,
  );

  const fit = (): void => {
    surface.measure();
    surface.apply();
  };
  onResize(board, fit, signal);
  window.addEventListener("beforeprint", () => surface.spread(), listen);
  window.addEventListener("afterprint", () => surface.apply(), listen);
  const [writer, words] = [$<HTMLTextAreaElement>("#sk-new", view), $<HTMLTextAreaElement>(".sk-edit", view)];
  signal.addEventListener("abort", () => {
    if (S.route === "sketch") return;
    document.body.classList.remove("sk-wide");
    keepOnLeaving(writer);
    keepWordsOnLeaving(words);
    endVisit();
  });
}

holdsDrafts("스케치", () => !!$<HTMLTextAreaElement>("#sk-new")?.value.trim());
