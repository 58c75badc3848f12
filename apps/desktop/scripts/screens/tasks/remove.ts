import { delMsg } from "../../core/save";
import { find } from "../../core/store";
import { askDelete, CHANGED_MEANWHILE, delTask, type TaskContents } from "../../domain/deletes";
import { toast } from "../../ui/layers/toast";

/** Asks, deletes and tells. True when the task is gone from the screen. */
export async function removeTask(id: string, what: string, said: string): Promise<boolean> {
  if (!find("tasks", id)) return true;
  const sure = (contents: TaskContents, isAgain: boolean): Promise<boolean> => {
    const { sketches, project } = contents;
    const last = project && `이 프로젝트의 마지막 업무예요 — 「${project.title}」 프로젝트도 함께 지워집니다`;
    const note = [isAgain && CHANGED_MEANWHILE, last].filter(Boolean).join("\n");
    return askDelete(what, contents, { also: [["스케치", sketches.length]], note });
  };
  const deleted = await delTask({ id }, sure);
  if (!deleted) return false;
  const { un, fail, why } = deleted;
  toast(why ?? delMsg(fail, un ? `${said} · 스케치 ${un}장 함께 삭제` : said));
  return !why;
}
