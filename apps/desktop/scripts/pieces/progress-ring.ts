import { dayOf, today } from "../base/dates";
import { $ } from "../base/dom";
import { html, nothing } from "../base/html";
import { featureHidden } from "../core/access";
import { isMember } from "../core/people";
import { drawnAlong } from "../core/render";
import { DB, S } from "../core/store";
import { meanProgress } from "../domain/tasks/task";
import { redraw } from "../ui/drawing/redraw";
import { ring } from "../ui/drawing/ring";

const SIZE = 54;

/** How far the person's day has come: open tasks count with their progress, those done today in full. */
function renderFring(): void {
  const slot = $("#fring-slot");
  if (!slot) return;
  const now = today();
  const mine =
    featureHidden("progressRing") || !S.me
      ? []
      : DB.tasks.filter((task) => isMember(task, S.me) && (!task.done || dayOf(task.done) === now));
  if (!mine.length) {
    redraw(slot, nothing);
    return;
  }
  const done = mine.filter((task) => task.done).length;
  const percent = meanProgress(mine);
  const color = percent >= 100 ? "var(--green)" : percent >= 50 ? "var(--accent)" : "var(--orange)";
  redraw(
    slot,
    html`<button id="fring" type="button" title="오늘 ${done}/${mine.length} 완료">
      ${ring(percent, SIZE, color)}<span class="note">오늘 진행도</span>
    </button>`,
  );
}

drawnAlong.add(renderFring);
