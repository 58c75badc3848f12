import type { Sketch } from "../../../../../contracts";
import { html, type Markup } from "../../base/html";
import { changeMany, manyText } from "../../core/records/save-many";
import { DB, find } from "../../core/store";
import { skGroups, skItems, skMine } from "../../domain/sketches/sketches";
import { wireActions } from "../../ui/hand/actions";
import { closeButton, closeModal, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";

const idsOf = (notes: readonly Sketch[]): string[] => notes.map(({ id }) => id);

/** Ticked off in the checklist of their task. */
function finished(notes: readonly Sketch[]): Sketch[] {
  const done = new Set<string>();
  for (const taskId of skGroups(notes).keys()) {
    const task = find("tasks", taskId);
    if (task) for (const [id, item] of skItems(task, DB.sketches)) if (item.done) done.add(id);
  }
  return notes.filter(({ id }) => done.has(id));
}

async function putAway(sheet: HTMLElement, notes: readonly Sketch[], hide: boolean): Promise<void> {
  closeModal(sheet);
  const each = await changeMany((step) =>
    step.change("sketches", idsOf(notes), (note) => {
      note.hide = hide;
    }),
  );
  toast(manyText(each, { unit: "장" }, (count) => `${count} ${hide ? "치웠어요" : "꺼냈어요"}`));
}

const way = (act: string, label: string, desc: string, isThere: boolean): Markup =>
  html`<button type="button" class="btn way" data-a="${act}"${!isThere && html` disabled`}>${label}<span class="way-s">${desc}</span></button>`;

/** Notes that have become part of a task stay on the board; here they leave it, and come back. */
export function skTidy(): void {
  const mine = skMine();
  const bound = mine.filter(({ used, hide }) => used && !hide);
  const done = finished(bound);
  const away = mine.filter(({ hide }) => hide);
  const sheet = openModal(
    html`
    <h2 class="mdl-t">보드 정리</h2>
    <p class="mdl-s">업무에 묶인 쪽지 ${bound.length}장</p>
    <div class="ask-ways">
      ${way("done", "끝난 쪽지 치우기", `체크까지 마친 ${done.length}장을 보드에서 숨겨요`, done.length > 0)}
      ${way("bound", "묶인 쪽지 모두 치우기", `업무가 된 ${bound.length}장을 보드에서 숨겨요`, bound.length > 0)}
      ${away.length > 0 && way("back", "치운 쪽지 다시 꺼내기", `숨긴 ${away.length}장을 보드로`, true)}
    </div>
    <p class="note below">치워도 지워지는 게 아니에요 · 업무의 체크리스트에는 그대로 남아요</p>
    <div class="mdl-f">${closeButton()}</div>`,
    true,
  );
  wireActions(sheet, {
    done: () => void putAway(sheet, done, true),
    bound: () => void putAway(sheet, bound, true),
    back: () => void putAway(sheet, away, false),
  });
}
