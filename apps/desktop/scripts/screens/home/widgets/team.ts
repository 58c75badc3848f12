import type { Staff } from "../../../../../../contracts";
import { today } from "../../../base/dates";
import { html, type Markup, safeColor } from "../../../base/html";
import { listBy } from "../../../base/numbers";
import { DB } from "../../../core/store";
import { dayPct } from "../../../domain/tasks/lists";
import { av } from "../../../pieces/people";
import { widgetHead, widgetRows } from "./parts";

export function team(): Markup {
  const now = today();
  const tasksOf = listBy(DB.tasks, ({ owner }) => owner);
  const row = ({ id, name, color }: Staff): Markup => {
    const percent = dayPct(now, id, tasksOf(id));
    return html`<li class="it slim">${av(id, "sm")}<span class="state one">${name}</span>
      <span class="meter"><span class="meter-f" style="width:${percent ?? 0}%;--k:${safeColor(color)}"></span></span>
      <span class="note prog-n">${percent === null ? "—" : `${percent}%`}</span></li>`;
  };
  return html`${widgetHead("팀 오늘 진행률", "")}${widgetRows(DB.staff.map(row), "등록된 직원이 없어요")}`;
}
