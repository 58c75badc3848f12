import { today } from "../../base/dates";
import { html } from "../../base/html";
import { change, saveText } from "../../core/records/save";
import { find } from "../../core/store";
import { followInGCal } from "../../domain/calendar";
import { setTaskRange } from "../../domain/tasks/task";
import { inOrder, tEnd, tStart } from "../../domain/tasks/work";
import { onSubmit } from "../../ui/fields/form";
import { wireActions } from "../../ui/hand/actions";
import { closeButton, closeModal, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";

/** Takes a task off the calendar. */
export async function unschedule(id: string): Promise<void> {
  const outcome = await change("tasks", id, (task) => {
    task.start = task.due = null;
  });
  void followInGCal(id);
  toast(saveText(outcome, "기한을 해제했어요", "서버가 받지 않아 해제하지 못했어요"));
}

export function rangeModal(id: string): void {
  const task = find("tasks", id);
  if (!task) return;
  const sheet = openModal(html`<form novalidate>
    <h2 class="mdl-t">기간 설정</h2><p class="mdl-s">${task.text}</p>
    <div class="two">
      <label><span class="lbl">시작일</span><input type="date" class="field" name="start" max="9999-12-31" value="${tStart(task) ?? today()}" data-focus></label>
      <label><span class="lbl">마감일</span><input type="date" class="field" name="due" max="9999-12-31" value="${tEnd(task) ?? today()}"></label>
    </div>
    <p class="hint">여러 날에 걸친 업무는 주간 배치에서 양끝을 당겨 조절할 수도 있어요.</p>
    <div class="mdl-f"><button type="button" class="btn quiet left" data-a="none">기한 해제</button>
      ${closeButton("취소")}<button class="btn pri">저장</button></div>
  </form>`);
  wireActions(sheet, {
    none() {
      closeModal();
      void unschedule(id);
    },
  });
  onSubmit(sheet, async (field) => {
    const [start, due] = inOrder(field("start"), field("due"));
    closeModal(sheet);
    const outcome = await change("tasks", id, (one) => setTaskRange(one, start, due));
    void followInGCal(id);
    toast(saveText(outcome, ""));
  });
}
