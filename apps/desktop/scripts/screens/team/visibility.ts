import { html } from "../../base/html";
import { untilDone } from "../../core/records/save";
import { render } from "../../core/render";
import { DB } from "../../core/store";
import { updateTenant } from "../../domain/company";
import { onSubmit } from "../../ui/fields/form";
import { closeButton, closeModal, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";

/** Whether staff see everybody's card, or their own alone. */
export function teamVisModal(): void {
  const sheet = openModal(html`<form>
    <h2 class="mdl-t">팀 공개 설정</h2><p class="mdl-s">직원들이 팀 명단을 볼 수 있게 할지 정합니다</p>
    <label class="ck strong"><input type="checkbox" class="ck-i" name="open" ${DB.meta?.teamOpen && "checked"} data-focus>팀 명단 공개</label>
    <p class="hint">켜면 직원도 팀원 이름·부서·담당 업무 수를 볼 수 있어요. 권한 설정과 사번은 PM만 볼 수 있습니다.</p>
    <div class="mdl-f">${closeButton("취소")}<button class="btn pri">저장</button></div>
  </form>`);
  onSubmit(sheet, async (field) => {
    const teamOpen = !!field("open");
    try {
      await untilDone(updateTenant({ teamOpen }));
    } catch (error) {
      console.warn("[팀 공개]", error);
      toast("저장에 실패했어요");
      return;
    }
    closeModal(sheet);
    render();
    toast("저장했습니다");
  });
}
