import { newRecord } from "../../../../../contracts/new-record";
import { nowISO } from "../../base/dates";
import { $, write as writeText } from "../../base/dom";
import { hooks } from "../../core/hooks";
import { changeAll } from "../../core/records/save";
import { render } from "../../core/render";
import { S } from "../../core/store";
import { SK_H, SK_W, skFreeSpot } from "../../domain/sketches/sketches";
import { wireWholeKeys } from "../../ui/fields/whole-keys";
import { writing } from "../../ui/layers/focus";
import { skCard } from "./cards";
import { layerOpen } from "./layers";
import { LOOSE_NOTES, run, switchedOff } from "./state";
import type { Surface } from "./surface";
import { runText } from "./view";

const DIALOG_MS = 60;
const TILTS = [-1.8, -1.2, -0.6, 0, 0.6, 1.2, 1.8];

const field = (): HTMLTextAreaElement | null => $<HTMLTextAreaElement>("#sk-new");

/** A note is one line: breaks come in with what is pasted. */
export const lineOf = (text: string): string => text.replace(/\s+/g, " ").trim();

/**
 * The field waits for the first letter when nothing else has the focus, and when the person has just come: the button that
 * led here has done its work.
 */
export function standReady(): void {
  const now = document.activeElement;
  const isFree = !now || now === document.body || now.id === "sk-board" || (!S.skHere && !writing());
  S.skHere = true;
  if (isFree && !layerOpen()) field()?.focus({ preventScroll: true });
}

/** Opens the next note, beside the last one or where the person points. */
export function begin(surface: Surface, at?: { x: number; y: number }): void {
  const editor = field();
  if (!editor) return;
  if (S.skSpot) finish(surface, "end");
  const spot = at ?? skFreeSpot(surface.boxes(), surface.width, S.skNear);
  S.skSpot = spot;
  editor.classList.add("writes");
  surface.board.classList.add("writing");
  editor.style.left = `${spot.x}px`;
  editor.style.top = `${spot.y}px`;
  surface.reveal({ ...spot, w: SK_W, h: SK_H });
  editor.focus({ preventScroll: true });
}

type Way = "next" | "end" | "drop";

/** Keeps what was written, or drops it, and goes on with the next note or ends the run. */
function finish(surface: Surface, way: Way): void {
  const editor = field();
  const spot = S.skSpot;
  if (!editor || !spot) return;
  const text = way === "drop" ? "" : lineOf(editor.value);
  const size = { w: editor.offsetWidth || SK_W, h: editor.offsetHeight || SK_H };
  S.skSpot = undefined;
  editor.value = "";
  editor.classList.remove("writes");
  surface.board.classList.remove("writing");
  if (text) keep(surface, text, { ...spot, ...size });
  if (way === "next" && text) begin(surface);
  else endRun();
}

function keep(surface: Surface, t: string, box: { x: number; y: number; w: number; h: number }): void {
  S.skNear = box;
  const r = TILTS[Math.floor(Math.random() * TILTS.length)] ?? 0;
  const note = newRecord("sketches", { t, by: S.me, at: nowISO(), x: box.x, y: box.y, r });
  run().push(note.id);
  // Switched off, notes without a task would hide the one that is being written.
  switchedOff().delete(LOOSE_NOTES);
  void changeAll((step) => step.add("sketches", note), { draw: false });
  surface.canvas.insertAdjacentHTML("beforeend", skCard(note).text);
  const card = surface.canvas.lastElementChild;
  if (card instanceof HTMLElement) surface.take(card);
  surface.drawMap();
  writeText($("#sk-run"), runText());
  hooks.skPinPaint?.();
}

/** Several notes written in one go usually belong together. */
function endRun(): void {
  const written = run();
  S.skRun = [];
  if (S.route !== "sketch") return;
  render();
  if (written.length < 2) return;
  setTimeout(() => {
    if (S.route === "sketch" && !layerOpen()) hooks.skGroup?.(written);
  }, DIALOG_MS);
}

export function wireWriter(surface: Surface, signal: AbortSignal): void {
  const editor = field();
  const listen = { signal };
  // However a letter comes in, by key, by an input method or out of the clipboard, a note opens for it.
  const onText = (): void => {
    if (!S.skSpot) begin(surface);
  };
  editor?.addEventListener("beforeinput", onText, listen);
  editor?.addEventListener("compositionstart", onText, listen);
  wireWholeKeys(
    editor,
    (key) => {
      if (!S.skSpot) {
        if (key === "Escape") return false;
        begin(surface);
      } else finish(surface, key === "Tab" ? "next" : key === "Enter" ? "end" : "drop");
      return true;
    },
    signal,
  );
  editor?.addEventListener(
    "blur",
    () => {
      // The window has lost the focus, not the field: people look something up and write on.
      if (document.activeElement !== editor) finish(surface, "end");
    },
    listen,
  );
}

/** The screen goes while somebody writes: the words stay. */
export function keepOnLeaving(editor: HTMLTextAreaElement | null): void {
  const spot = S.skSpot;
  const t = lineOf(editor?.value ?? "");
  if (!spot || !t) return;
  S.skSpot = undefined;
  const note = newRecord("sketches", { t, by: S.me, at: nowISO(), ...spot });
  void changeAll((step) => step.add("sketches", note), { draw: false });
}
