import type { Task } from "../../../../../contracts";
import { today } from "../../base/dates";
import { html } from "../../base/html";
import { changeAll, saveText } from "../../core/records/save";
import { changeMany, manyText } from "../../core/records/save-many";
import { find, S } from "../../core/store";
import { newProject } from "../../domain/projects/projects";
import { myTask, nudgeReq } from "../../domain/tasks/own";
import { tEnd } from "../../domain/tasks/work";
import { pickLink, recordField } from "../../pieces/pickers";
import { onSubmit } from "../../ui/fields/form";
import { wireActions } from "../../ui/hand/actions";
import { closeButton, closeModal, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";

async function join(ids: readonly string[], proj: string): Promise<void> {
  const each = await changeMany((step) =>
    step.change("tasks", ids, (task) => {
      task.proj = proj;
    }),
  );
  const title = find("projects", proj)?.title ?? "프로젝트";
  toast(manyText(each, { unit: "건" }, (count, isAll) => `${isAll ? "" : `${count}을 `}${title}에 묶었어요`));
}

/** Two tasks that belong together become a project, or join the one that either of them is in. */
export function mergeTasks(fromId: string, toId: string): void {
  const [from, to] = [find("tasks", fromId), find("tasks", toId)];
  if (!from || !to || from === to) return;
  const theirs = [from, to].find((task) => !myTask(task));
  if (theirs) nudgeReq(theirs);
  else if (to.proj || from.proj) void join([from.id, to.id], to.proj || from.proj || "");
  else askProject(from, to);
}

function askProject(from: Task, to: Task): void {
  const guess = from.text.length < to.text.length ? from.text : to.text;
  const due = [tEnd(from) ?? "", tEnd(to) ?? ""].sort().at(-1) || today();
  const sheet = openModal(html`<form>
    <h2 class="mdl-t">두 업무를 묶어요</h2>
    <p class="mdl-s">묶으면 프로젝트가 되고, 여기에 업무를 계속 추가할 수 있어요.</p>
    <ul class="checks"><li class="line">${from.text}</li><li class="line">${to.text}</li></ul>
    <label><span class="lbl">프로젝트 이름</span><input class="field" name="title" maxlength="200" autocomplete="off" value="${guess}" data-focus></label>
    <label><span class="lbl">광고주</span>${recordField("crm", from.crm ?? to.crm)}</label>
    <div class="mdl-f">${closeButton("취소")}<button class="btn pri">프로젝트로 묶기</button></div>
  </form>`);
  wireActions(sheet, { link: pickLink });
  onSubmit(sheet, async (field) => {
    const title = field("title") || guess;
    const project = newProject({ title, crm: field("crm") || null, due, assignee: to.owner || S.me });
    closeModal(sheet);
    const outcome = await changeAll((step) => {
      step.add("projects", project);
      step.change("tasks", [from.id, to.id], (task) => {
        task.proj = project.id;
      });
    });
    toast(saveText(outcome, `${title} 프로젝트를 만들었어요`));
  });
}
