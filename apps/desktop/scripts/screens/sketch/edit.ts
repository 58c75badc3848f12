import { $ } from "../../base/dom";
import { holdsDrafts } from "../../core/drafts";
import { change, changeAll, saveText } from "../../core/records/save";
import { render } from "../../core/render";
import { find, S } from "../../core/store";
import { skItems } from "../../domain/sketches/sketches";
import { taskToChange } from "../../domain/tasks/own";
import { wireWholeKeys } from "../../ui/fields/whole-keys";
import { toast } from "../../ui/layers/toast";
import { lineOf, standReady } from "./write";

const editor = (): HTMLTextAreaElement | null => $<HTMLTextAreaElement>(".sk-edit");

/** The words of a note are changed where they stand, all of them chosen at first. */
export function editWords(id: string): void {
  S.skEdited = id;
  render();
  editor()?.focus({ preventScroll: true });
  editor()?.select();
}

function keepWords(id: string, text: string): void {
  const note = find("sketches", id);
  if (!note || !text || text === note.t) return;
  const task = find("tasks", note.used);
  void changeAll(
    (step) => {
      if (task && skItems(task).has(id))
        step.change("tasks", task.id, (one) => {
          const item = skItems(one).get(id);
          if (item) item.t = text;
        });
      step.change("sketches", id, (one) => {
        one.t = text;
      });
    },
    { draw: false },
  ).then((outcome) => outcome === "gone" && toast(saveText(outcome, "")));
}

function finish(keeps: boolean): void {
  const id = S.skEdited;
  const field = editor();
  if (!id) return;
  S.skEdited = undefined;
  if (keeps && field) keepWords(id, lineOf(field.value));
  render();
  standReady();
}

/** The screen goes while somebody changes a note: the words stay. */
export function keepWordsOnLeaving(field: HTMLTextAreaElement | null): void {
  if (S.skEdited && field) keepWords(S.skEdited, lineOf(field.value));
}

holdsDrafts("스케치", () => {
  const field = S.skEdited ? editor() : null;
  return !!field && field.value !== field.defaultValue;
});

export function wireWords(signal: AbortSignal): void {
  const field = editor();
  const id = S.skEdited;
  wireWholeKeys(
    field,
    (key) => {
      if (key === "Tab") return false;
      finish(key === "Enter");
      return true;
    },
    signal,
  );
  // The draw after leaving waits for the mouse, which may bring the person back.
  field?.addEventListener(
    "focus",
    () => {
      S.skEdited = id;
    },
    { signal },
  );
  field?.addEventListener(
    "blur",
    () => {
      if (document.activeElement !== field) finish(true);
    },
    { signal },
  );
}

/** Ticks the note's item in its task's checklist, or takes the tick away. */
export function tick(id: string): void {
  const note = find("sketches", id);
  const task = note?.used ? taskToChange(note.used) : undefined;
  if (!task || !skItems(task).has(id)) return;
  void change("tasks", task.id, (one) => {
    const item = skItems(one).get(id);
    if (item) item.done = !item.done;
  });
}
