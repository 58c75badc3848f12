import { $, write } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { unsent } from "../../core/records/save";
import { deckIsBehind, deckText } from "../../domain/materials/deck-changes";

/** Cells have no button: this line tells what becomes of them, also where the screen is drawn meanwhile. */
let pending = 0;
const isTaken = (): boolean => !deckIsBehind() && unsent().every(({ collection }) => collection !== "rates");

/** Long enough to be read. */
const LEAST_MS = 900;

const text = (): string => (pending ? "저장 중…" : deckText(isTaken(), "변경사항 자동 저장"));
const look = (): string => (pending || isTaken() ? "note" : "note t-bad");

export const savingLine = (): Markup =>
  html`<span class="${look()}" id="md-saving" role="status" aria-busy="${String(pending > 0)}">${text()}</span>`;

function show(): void {
  const line = $("#md-saving");
  if (line) Object.assign(line, { className: look(), ariaBusy: String(pending > 0) });
  write(line, text());
}

export function savingBegins(): void {
  pending++;
  show();
}

export const savingEnds = (): void =>
  void setTimeout(() => {
    // A cell whose text was taken back again is sent too, but was never counted as begun.
    pending = Math.max(0, pending - 1);
    show();
  }, LEAST_MS);
