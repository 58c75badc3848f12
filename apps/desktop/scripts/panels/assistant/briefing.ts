import type { Task } from "../../../../../contracts";
import { dDiff, today } from "../../base/dates";
import { isMember } from "../../core/people";
import { DB, S } from "../../core/store";

const ASKS = /브리핑|현황|상황|오늘|급한|급해|지연|밀린|뭐부터|뭐 해/;
const SHOWN = 4;
const SOON_DAYS = 3;

/** What is pressing for the person, straight from their tasks: no model could say it sooner or more exactly. */
export function pxQuick(question: string): string | undefined {
  if (!ASKS.test(question)) return undefined;
  const now = today();
  const open = DB.tasks.filter((task) => !task.done && isMember(task, S.me));
  const dueWhen = (fits: (due: string) => boolean) => open.filter(({ due }) => !!due && fits(due));
  const overdue = dueWhen((due) => due < now);
  const dueToday = dueWhen((due) => due === now);
  const soon = dueWhen((due) => due > now && dDiff(now, due) <= SOON_DAYS);
  const undated = open.filter(({ due }) => !due);

  const line = (task: Task) => `  · ${task.text}`;
  const late = (task: Task) => `${line(task)} (${dDiff(task.due ?? now, now)}일 지남)`;
  const more = overdue.length - SHOWN;
  const groups = [
    overdue.length && [
      `기한이 지난 일이 ${overdue.length}건 있어요.`,
      ...overdue.slice(0, SHOWN).map(late),
      ...(more > 0 ? [`  · 외 ${more}건`] : []),
    ],
    dueToday.length && [`오늘 마감 ${dueToday.length}건`, ...dueToday.slice(0, SHOWN).map(line)],
    soon.length && [`3일 안에 ${soon.length}건이 더 있어요.`],
    undated.length && [`기한을 안 정한 일이 ${undated.length}건 쌓여 있어요.`],
  ];
  const text = groups.flatMap((lines) => (lines ? lines.join("\n") : [])).join("\n\n");
  return text || "급한 일은 없어요. 여유 있게 하셔도 됩니다.";
}
