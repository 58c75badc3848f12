import { delMsg } from "../../core/save";
import { find } from "../../core/store";
import { askDelete, delTask, goesWith } from "../../domain/deletes";
import { toast } from "../../ui/layers/toast";

/** Asks, deletes and tells. True when the task is gone from the screen. */
export async function removeTask(id: string, what: string, said: string): Promise<boolean> {
  const task = find("tasks", id);
  if (!task) return true;
  const { sketches, project } = goesWith(task);
  const question = {
    also: [["스케치", sketches.length]] as const,
    note: project && `이 프로젝트의 마지막 업무예요 — 「${project.title}」 프로젝트도 함께 지워집니다`,
  };
  const sure = await askDelete(what, { task, project, sketches }, question);
  if (!sure) return false;
  const deleted = await delTask({ id });
  if (!deleted) return false;
  const { un, fail, why } = deleted;
  toast(why ?? delMsg(fail, un ? `${said} · 스케치 ${un}장 함께 삭제` : said));
  return !why;
}
