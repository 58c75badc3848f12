import type { Markup } from "../base/html";
import { may } from "../core/access";
import { readOnReturn } from "../core/coming-back";
import { findOrTell, missingText } from "../core/records/missing";
import { onceRead } from "../core/records/once-read";
import { drawnAlong } from "../core/render";
import { type Collection, find, type RecordOf } from "../core/store";
import { redraw } from "../ui/drawing/redraw";
import { leaveFocus, nameDialog } from "../ui/layers/focus";
import { closeModal, isShown, mdl, onSheetEnd, openModal, sheetHoldsWork } from "../ui/layers/sheet";
import { toast } from "../ui/layers/toast";
import { waitNote } from "../ui/lists/empty";

/** The sheet of one record, over any screen. */
interface RecordSheet<C extends Collection> {
  view(record: RecordOf<C>): Markup;
  /** Binds what is in it; the signal ends at its next draw. Keep the id, not the record. */
  wire?(root: HTMLElement, id: string, signal: AbortSignal): void;
  wide?: boolean;
  /** It goes on showing the record as it was when it opened: answers are measured against that. */
  asOpened?: boolean;
  /** Whatever must end with it: a watch, a preview. */
  closed?(): void;
}

interface Open {
  collection: Collection;
  id: string;
  root: HTMLElement;
  draw(): void;
}
/** The one on show, and those that wait beneath it with somebody's words. */
const open = new Set<Open>();
const sheetsOf = (collection: Collection, id: string): Open[] =>
  [...open].filter((one) => one.collection === collection && one.id === id);

/** Whether this record's sheet is on show, for a late answer: it never opens a sheet again that was closed. */
export const isSheetOpen = (collection: Collection, id: string): boolean =>
  sheetsOf(collection, id).some(({ root }) => isShown(root));

/** Closes this record's sheet alone, whatever else is open by now. */
export function closeSheetOf(collection: Collection, id: string): void {
  for (const { root } of sheetsOf(collection, id)) closeModal(root);
}

/** Draws the open sheet anew, for what no record tells: an answer of the server, a part unfolded. */
export function redrawSheet(): void {
  for (const { draw } of [...open]) draw();
}

/**
 * Opens a record's sheet and keeps it true: it is drawn anew in its place whenever the screen is. When the record
 * goes, the sheet says so and closes, unless somebody's words would go with it: close it first where the person
 * themselves deletes the record. A right that is taken away closes it at once. False when there is no such record.
 */
export function recordSheet<C extends Parameters<typeof missingText>[0]>(
  collection: C,
  id: string,
  { view, wire, wide = true, asOpened, closed }: RecordSheet<C>,
): boolean {
  const record = findOrTell(collection, id);
  if (!record) return false;
  const onItsWay = waitNote();
  let content = onceRead(() => view(record), onItsWay);
  const root = openModal(content, wide);
  if (!asOpened) root.dataset.live = "";
  let drawn = new AbortController();
  const bind = (): void => {
    readOnReturn(collection, id);
    if (content !== onItsWay) wire?.(root, id, drawn.signal);
  };
  bind();

  const draw = (): void => {
    const now = find(collection, id);
    if (!now) {
      drawnAlong.delete(draw);
      if (!sheetHoldsWork(root) || !may("read", collection)) closeModal(root);
      toast(missingText(collection));
      return;
    }
    if (!root.isConnected) return;
    content = onceRead(() => view(now), onItsWay);
    redraw(root, content);
    // Its name comes with what it shows.
    if (isShown(root)) nameDialog(mdl());
    drawn.abort();
    drawn = new AbortController();
    bind();
  };
  const one = { collection, id, root, draw };
  open.add(one);
  drawnAlong.add(draw);
  onSheetEnd(() => {
    // While its fields are still heard: the last one is read as it is left.
    if (root.contains(document.activeElement)) leaveFocus();
    drawnAlong.delete(draw);
    drawn.abort();
    open.delete(one);
    closed?.();
  });
  return true;
}
