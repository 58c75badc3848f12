import type { Project } from "../../../../../contracts";
import { pushNote } from "../../core/notes";
import { staffOf } from "../../core/people";
import { S } from "../../core/store";

/** Tells a colleague of a project that is now theirs. */
export function tellAssignee({ assignee, title, due }: Pick<Project, "assignee" | "title" | "due">): void {
  if (assignee === S.me) return;
  pushNote(assignee, {
    title: `새 일정 배정 · ${title}`,
    desc: `${staffOf(S.me).name}님이 배정 · ${due ? `${due} 마감` : "기한 미지정"}`,
    go: "tasks",
    kind: "task",
  });
}
