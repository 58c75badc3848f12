import { $$ } from "../../base/dom";
import { imeEnter } from "../../base/korean";
import { dayFor } from "../../ui/fields/date-fields";
import {
  isInput,
  lastSeen,
  onRecordFields,
  RECORD_FIELD,
  rememberSeen,
  SWITCH,
  showWords,
  textIn,
} from "../../ui/fields/field-text";
import { isDated } from "../../ui/fields/typed-year";
import { idOf } from "../../ui/hand/actions";
import { sayAt } from "../../ui/layers/say-at";
import { render, renderSoon } from "../render";
import { type Collection, find, type RecordOf } from "../store";
import type { Outcome } from "./save";
import { keep } from "./sync";
import { concludeIn, sendAllWriting, sendWriting, waitsForButton, writeInto } from "./writing";

/** How the fields of a screen, a sheet or a table belong to their records. */
export interface Typing<C extends Collection> {
  collection: C;
  /** Whose fields these are. Without it, each belongs to the nearest `data-id`. */
  id?: string;
  /** What a field shows. Without it, the text of that name. */
  read?(record: RecordOf<C>, field: string): string;
  write?(record: RecordOf<C>, field: string, text: string): void;
  /** Why a text cannot be taken, if it cannot: that is said at its field, and the record keeps what it had. */
  fault?(field: string, text: string): string | undefined;
  /** Last touches once the person has written and goes on: a handle tidied, the day of the change. */
  leave?(record: RecordOf<C>, field: string): void;
  /** What follows from it for the rest of the record; see `conclude`. */
  follows?(record: RecordOf<C>, field: string): void;
  /** Whether other places of the screen follow from this field, so that it is drawn once the field is left. */
  redraws?(field: string): boolean;
  /** What became of it. */
  saved?(outcome: Outcome, id: string, field: string): void;
}

const plainRead = (record: object, field: string): string => String(Reflect.get(record, field) ?? "");
const plainWrite = (record: object, field: string, text: string): void =>
  void Reflect.set(record, field, text);

/** Chosen, not written: it counts at once. */
const isChosen = (field: Element): boolean => field.matches(`select, ${SWITCH}`);

/** Left, a field shows what its record says: an amount typed as "1.5억", a text without the blanks around it. */
function showRead(field: HTMLElement, now: string): void {
  if (!isInput(field) || isChosen(field) || field.value === now) return;
  showWords(field, now);
  rememberSeen(field, now);
}

/** Fields written in since they were last left, and what they showed before. Each draw binds them anew. */
const changed = new WeakMap<Element, string>();

/**
 * Binds every `data-field` within an element to its record. Each letter goes into the record at once, counts as
 * unsaved and is sent after a pause, or when the field is left. What a colleague writes into the same field shows
 * around the resting caret; where both write, the later text stands and the other goes to the trash.
 */
export function wireTyping<C extends Collection>(
  root: HTMLElement,
  typing: Typing<C>,
  signal?: AbortSignal,
): void {
  const { collection, read = plainRead, write = plainWrite, fault, leave, follows, redraws, saved } = typing;
  const idFor = (field: HTMLElement): string => typing.id ?? idOf(field);

  function type(field: HTMLElement): void {
    const id = idFor(field);
    const name = field.dataset.field ?? "";
    const record = find(collection, id);
    const text = textIn(field);
    field.toggleAttribute("data-empty", !text);
    if (!record) {
      // A colleague has deleted it, and that is not drawn yet: the words are put away, and their writer hears of it.
      writeInto(collection, id, (one) => write(one, name, text));
      changed.set(field, text);
      return;
    }
    const now = read(record, name);
    const before = lastSeen(field);
    if (before !== undefined && before !== now && text !== now)
      keep({
        why: "replaced",
        name: collection,
        record: structuredClone(record) as never,
        fields: [name.split(".")[0] ?? name],
      });
    const first = changed.get(field) ?? now;
    // While "5%" is typed, "5" is taken first. Where the whole text cannot be, the record gets back what it
    // had before.
    const taken = fault?.(name, text) ? first : text;
    writeInto(collection, id, (one) => write(one, name, taken));
    rememberSeen(field, read(record, name));
    changed.set(field, first);
  }

  function finish(field: HTMLElement, draw: () => void): void {
    if (!changed.delete(field)) return;
    const id = idFor(field);
    const name = field.dataset.field ?? "";
    const record = find(collection, id);
    const why = fault?.(name, textIn(field));
    if (record) {
      if (!why) leave?.(record, name);
      showRead(field, read(record, name));
      if (follows && !why) {
        concludeIn(collection, id, (one) => follows(one, name));
        // Before the next field has the focus: Tab marks what it shows, and that gives way to what is typed.
        for (const other of $$(RECORD_FIELD, root))
          if (idFor(other) === id) showRead(other, read(record, other.dataset.field ?? ""));
      }
    }
    // A new document goes with its button.
    if (!waitsForButton(collection, id))
      void sendWriting(collection, id).then((outcome) => saved?.(outcome, id, name));
    if (redraws?.(name)) draw();
    if (why) sayAt(field, why);
  }

  /** Browsers report a date with every digit, the year 0002 included: it counts when the field is left. */
  function finishDate(field: HTMLInputElement): void {
    const record = find(collection, idFor(field));
    if (!record) return;
    const before = read(record, field.dataset.field ?? "");
    if ((dayFor(field, before) ?? before) !== before) type(field);
  }

  const on = <E extends Event>(name: string, run: (field: HTMLElement, event: E) => void): void =>
    onRecordFields(root, name, run, signal);

  on("focusin", (field) => {
    if (lastSeen(field) === undefined) rememberSeen(field, textIn(field));
  });
  on("input", (field) => {
    if (!isDated(field) && !isChosen(field)) type(field);
  });
  on("change", (field) => {
    if (!isChosen(field)) return;
    type(field);
    finish(field, render);
  });
  on("focusout", (field) => {
    if (isDated(field)) finishDate(field);
    finish(field, renderSoon);
  });
}

/** Enter ends what stands in one line, also where it leads to the next: whoever types on would add to it. */
function endLine(event: KeyboardEvent): void {
  const field = event.target instanceof Element && event.target.closest<HTMLElement>(RECORD_FIELD);
  if (!field || !imeEnter(event) || field.matches("textarea, [aria-multiline=true]") || isChosen(field))
    return;
  event.preventDefault();
  field.blur();
}

export function installTyping(): void {
  document.addEventListener("keydown", endLine);
  // Looking elsewhere is a pause too, and may be the last moment there is.
  window.addEventListener("blur", () => sendAllWriting());
  window.addEventListener("pagehide", () => sendAllWriting());
}
