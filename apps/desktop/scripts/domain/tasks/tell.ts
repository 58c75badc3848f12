import { pushNote } from "../../core/notes";
import { staffOf } from "../../core/people";
import { S } from "../../core/store";

/** Tells colleagues of a task that is now theirs, and by when or for what it is. */
export function tellAssigned(text: string, people: readonly string[], about: string): void {
  for (const id of people)
    if (id !== S.me)
      pushNote(id, {
        title: `새 업무 배정 · ${text}`,
        desc: `${staffOf(S.me).name}님이 배정 · ${about}`,
        go: "tasks",
        kind: "task",
      });
}
