import type { Sketch } from "../../../../../contracts";
import { newerFirst } from "../../base/dates";
import { $, write } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { delMsg } from "../../core/records/save";
import { render } from "../../core/render";
import { find, S } from "../../core/store";
import { delSketches, mayGo } from "../../domain/deletes";
import { skHue, skMine } from "../../domain/sketches/sketches";
import { redraw } from "../../ui/drawing/redraw";
import { toast } from "../../ui/layers/toast";

const SHOWN = 20;

const row = ({ id, t, used }: Sketch): Markup => {
  const hue = used && find("tasks", used) ? skHue(used) : undefined;
  return html`<div class="skp-i ${used && "used"}" data-id="${id}">${hue !== undefined && html`<span class="dot" style="background:hsl(${hue} 62% 55%)"></span>`}
    <span class="grow">${t}</span><button type="button" class="ib sm" data-a="del" title="지우기" aria-label="지우기">✕</button></div>`;
};

/** Shows the newest notes, and how many belong to no task yet. */
export function paint(): void {
  const list = $("#skp-list");
  if (!list || $("#skp")?.hidden !== false) return;
  const notes = skMine().filter(({ hide }) => !hide);
  const loose = notes.filter(({ used }) => !used).length;
  write($("#skp-n"), loose ? `${loose}장` : "");
  redraw(
    list,
    notes.length
      ? html`${notes.sort(newerFirst).slice(0, SHOWN).map(row)}`
      : html`<p class="nil">떠오르는 대로 아래에 적어보세요</p>`,
  );
}

/** The board shows the same notes. */
export function drawBoard(): void {
  if (S.route === "sketch") render();
  else paint();
}

/** Quick notes go without a question as long as the trash keeps them. */
export async function removeNote(id: string): Promise<void> {
  if (!(await mayGo("이 스케치", { sketches: [find("sketches", id)] }))) return;
  const deleting = delSketches([id]);
  paint();
  const { fail, why } = await deleting;
  if (why || fail.length) toast(why ?? delMsg(fail, ""));
}
