import type { Task } from "../../../../../../contracts";
import { dDiff, today } from "../../../base/dates";
import { html, type Markup } from "../../../base/html";
import { isMember } from "../../../core/people";
import { DB, S } from "../../../core/store";
import { progressOf } from "../../../domain/tasks/task";
import { ddTxt } from "../../../domain/tasks/work";
import { arrowTo, widgetHead, widgetRows } from "./parts";

const SHOWN = 20;

function dueText(due: string | null): Markup | false {
  if (!due) return false;
  const days = dDiff(today(), due);
  const look = days < 0 ? "soon urges" : days <= 1 ? "dd warn urges" : "note";
  return html`<span class="${look}">${ddTxt(days)} 마감</span>`;
}

function row(task: Task): Markup {
  const percent = progressOf(task);
  const color = percent >= 75 ? "--k:var(--green)" : percent >= 25 ? "--k:var(--accent)" : "";
  return html`<li class="it slim"><span class="dot" style="${color}"></span><span class="grow one">${task.text}</span>
    ${dueText(task.due)}<span class="note prog-n">${percent}%</span></li>`;
}

export function myTasks(): Markup {
  const tasks = DB.tasks.filter((task) => !task.done && isMember(task, S.me));
  return html`${widgetHead("내 업무", tasks.length, arrowTo("tasks", "내 업무 전체"))}${widgetRows(tasks.slice(0, SHOWN).map(row), "진행 중인 업무가 없어요")}`;
}
