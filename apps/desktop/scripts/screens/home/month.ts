import type { Leave, Project, Task } from "../../../../../contracts";
import { dDiff, today } from "../../base/dates";
import { isMember, personName } from "../../core/people";
import { DB, S } from "../../core/store";
import { timeTxt } from "../../domain/tasks/work";
import { covers } from "../../domain/team/leave";
import { monthDays } from "../../domain/week";

/** The calendar's colours and what they stand for. */
export const LEGEND = {
  deadline: ["마감 임박", "var(--red)"],
  upload: ["업로드 예정", "var(--accent-text)"],
  task: ["업무", "var(--green)"],
  publish: ["발행", "var(--purple)"],
  shoot: ["촬영", "var(--orange)"],
  leave: ["휴가", "var(--teal)"],
} as const;

export interface DayEvent {
  kind: keyof typeof LEGEND;
  text: string;
}

/** The calendar shows what is the whole team's, or one's own alone. */
export const isTeam = (): boolean => S.calScope !== "me";
export const isInCalendar = {
  project: ({ assignee }: Project): boolean => isTeam() || assignee === S.me,
  /** A private task is on the screen of its person alone, and still none of the team's. */
  task: (task: Task): boolean => (isTeam() ? !!task.shared && !task.private : isMember(task, S.me)),
  leave: ({ staff }: Leave): boolean => isTeam() || staff === S.me,
};

const NEAR_DAYS = 3;

function projectEvent({ title, status, due }: Project, now: string): DayEvent {
  const days = dDiff(now, due ?? now);
  const done = status === "done";
  // An older state: all is made, and only the upload is left.
  const ready = (status as string) === "ready";
  const presses = !ready && (days < 0 || (!done && days <= NEAR_DAYS));
  return { kind: presses ? "deadline" : "upload", text: `${days < 0 && !done ? "🔥 " : ""}${title}` };
}

const named = (staffId: string | null, text: string): string =>
  isTeam() ? `${personName(staffId)} · ${text}` : text;

/** What happens on each day of a month ("2026-08"), in the order in which it is shown. */
export function monthEvents(month: string): ReadonlyMap<string, DayEvent[]> {
  const now = today();
  const days = new Map<string, DayEvent[]>();
  const put = (day: string | null, event: () => DayEvent): void => {
    if (!day?.startsWith(month)) return;
    const events = days.get(day);
    if (events) events.push(event());
    else days.set(day, [event()]);
  };

  for (const project of DB.projects)
    if (isInCalendar.project(project)) put(project.due, () => projectEvent(project, now));
  for (const task of DB.tasks)
    if (!task.done && isInCalendar.task(task))
      put(task.due, () => ({
        kind: "task",
        text: named(task.owner, [timeTxt(task), task.text].filter(Boolean).join(" ")),
      }));
  for (const { when, at, state, title } of DB.uploads)
    if (state === "review") put(when || at, () => ({ kind: "publish", text: `📤 ${title || "발행"}` }));
  for (const leave of DB.leaves) {
    if (!isInCalendar.leave(leave)) continue;
    for (const day of monthDays(month))
      if (day && covers(leave, day))
        put(day, () => ({ kind: "leave", text: `🌴 ${named(leave.staff, leave.kind || "휴가")}` }));
  }
  return days;
}
