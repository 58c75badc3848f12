import { change, saveText } from "../core/records/save";
import { find } from "../core/store";
import { askText, type TextQuestion } from "../ui/layers/ask";
import { toast } from "../ui/layers/toast";

export async function renameProject(id: string, question: TextQuestion): Promise<void> {
  const before = find("projects", id)?.title;
  const title = await askText("프로젝트 이름", before, question);
  if (!title || title === before) return;
  const outcome = await change("projects", id, (project) => {
    project.title = title;
  });
  toast(saveText(outcome, "이름을 바꿨어요"));
}
