import { isMember } from "../../core/people";
import { DB } from "../../core/store";

/** "열린 업무 3개 · 광고주 2곳": what carries a person's number. Empty when nothing does. */
export function workOf(staffId: string): string {
  const tasks = DB.tasks.filter((task) => !task.done && isMember(task, staffId)).length;
  const brands = DB.crm.filter(({ owner }) => owner === staffId).length;
  return [tasks && `열린 업무 ${tasks}개`, brands && `광고주 ${brands}곳`].filter(Boolean).join(" · ");
}
