import { today } from "../../../base/dates";
import { html, type Markup } from "../../../base/html";
import { isMember } from "../../../core/people";
import { DB, S } from "../../../core/store";
import { meanProgress } from "../../../domain/tasks/task";
import { tEnd } from "../../../domain/tasks/work";
import { ring } from "../../../ui/drawing/ring";

/** How far one's own day has come. The whole card leads to the tasks. */
export function progress(_cols: number, rows: number): Markup {
  const now = today();
  const tasks = DB.tasks.filter((task) => isMember(task, S.me) && (!task.done || task.done === now));
  const done = tasks.filter((task) => task.done).length;
  const due = tasks.filter((task) => !task.done && tEnd(task) === now).length;
  const figure = (name: string, count: number, look: string): Markup =>
    html`<span class="fig"><span class="grow">${name}</span><b class="${look}">${count}</b></span>`;
  return html`<button type="button" class="wgt-all" id="home-progress" data-a="go" data-to="tasks">
    <span class="row keep">${ring(tasks.length ? meanProgress(tasks) : null, 52)}
      <span class="grow"><span class="sec-t">오늘 진행률</span><span class="it-s">${done}/${tasks.length} 완료</span></span></span>
    <span class="figs ${rows < 3 && "evenly"}">${figure("완료", done, "t-ok")}${figure("진행", tasks.length - done, "t-a")}${figure("오늘 마감", due, due ? "t-bad" : "quiet-t")}</span></button>`;
}
