import { dotted } from "../../base/korean";
import { isMember } from "../../core/people";
import { DB } from "../../core/store";
import { isFinished } from "../projects/work";

/** "열린 업무 3개 · 프로젝트 1개 · 광고주 2곳": what carries a person's number. Empty when nothing does. */
export function workOf(staffId: string): string {
  const tasks = DB.tasks.filter((task) => !task.done && isMember(task, staffId)).length;
  const projects = DB.projects.filter((one) => one.assignee === staffId && !isFinished(one)).length;
  const brands = DB.crm.filter(({ owner }) => owner === staffId).length;
  return dotted(
    tasks && `열린 업무 ${tasks}개`,
    projects && `프로젝트 ${projects}개`,
    brands && `광고주 ${brands}곳`,
  );
}
