import { 조사 } from "../../base/korean";
import { politeName, taskMembers } from "../../core/people";
import { delMsg } from "../../core/records/save";
import { find, S } from "../../core/store";
import { askDelete, CHANGED_MEANWHILE, delTask, type TaskContents } from "../../domain/deletes";
import { toast } from "../../ui/layers/toast";

/** Asks, deletes and tells. `goes` closes what shows the task: nobody is to write on in it. */
export async function removeTask(id: string, what: string, said: string, goes?: () => void): Promise<void> {
  if (!find("tasks", id)) return goes?.();
  const sure = (contents: TaskContents, isAgain: boolean): Promise<boolean> => {
    const { sketches, project } = contents;
    const last = project && `이 프로젝트의 마지막 업무예요 — 「${project.title}」 프로젝트도 함께 지워집니다`;
    const others = taskMembers(contents.task).filter((one) => one !== S.me);
    const shared =
      others.length > 0 && `${조사(others.map(politeName).join(" · "), "과")} 함께 하는 업무예요`;
    const note = [isAgain && CHANGED_MEANWHILE, shared, last].filter(Boolean).join("\n");
    return askDelete(what, contents, { also: [["스케치", sketches.length]], note });
  };
  const deleted = await delTask({ id }, sure, goes);
  if (!deleted) return;
  const { un, fail, why } = deleted;
  // A colleague may have deleted it meanwhile.
  if (!find("tasks", id)) goes?.();
  toast(why ?? delMsg(fail, un ? `${said} · 스케치 ${un}장 함께 삭제` : said));
}
