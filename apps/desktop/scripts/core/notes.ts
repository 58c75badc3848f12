import type { Notice } from "../../../../contracts";
import { newId } from "../../../../contracts/ids";
import { NOTE_DESC_MAX, NOTE_TITLE_MAX } from "../../../../contracts/kinds/log";
import { cutText } from "../../../../contracts/values";
import { nowISO } from "../base/dates";
import { hooks } from "./hooks";
import { changeAll } from "./records/save";
import type { Route } from "./routes";
import { find } from "./store";

export type NoteKind = "req" | "task" | "mail" | "etc";

interface NoteFields {
  title: string;
  desc?: string;
  /** The screen it leads to; home when none is given. */
  go?: Route;
  kind?: NoteKind;
}

/** Kinds of the notices written here. Records carry none, so they are gone after a reload. */
const kinds = new Map<string, NoteKind>();

/** Long texts are cut, never refused: the end of a title matters less than the notice. */
const cut = (text = "", max: number): string => (text.length > max ? `${cutText(text, max - 1)}…` : text);

/** A notice to a colleague, or to the person themself. Nobody has to wait for it. */
export function pushNote(
  to: string | null | undefined,
  { title, desc, go = "dash", kind }: NoteFields,
): void {
  if (!to || !find("staff", to)) return;
  const note: Notice = {
    id: newId(),
    to,
    at: nowISO(),
    title: cut(title, NOTE_TITLE_MAX),
    desc: cut(desc, NOTE_DESC_MAX),
    go,
    read: false,
  };
  if (kind) kinds.set(note.id, kind);
  void changeAll((step) => step.add("notes", note), { draw: false });
  hooks.refreshBell?.();
}

/** Guessed from the wording, first match first. */
const SPOKEN: readonly (readonly [words: RegExp, kind: NoteKind])[] = [
  [/요청/, "req"],
  [/배정|업무/, "task"],
  [/문의|메일/, "mail"],
];
export const noteKind = (title: string): NoteKind =>
  SPOKEN.find(([words]) => words.test(title))?.[1] ?? "etc";

export const kindOfNotice = ({ id, title }: Notice): NoteKind => kinds.get(id) ?? noteKind(title);
