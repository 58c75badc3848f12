import { $ } from "../../../base/dom";
import { html, type Markup, nothing } from "../../../base/html";
import { staffOf } from "../../../core/people";
import { changeMany, manyText } from "../../../core/records/save-many";
import { render } from "../../../core/render";
import { DB, type RecordOf, S } from "../../../core/store";
import { moveStage } from "../../../domain/brands/brands";
import { STAGES } from "../../../domain/words";
import { option } from "../../../ui/fields/options";
import { toast } from "../../../ui/layers/toast";
import { wirePicks } from "../../../ui/lists/row-picks";
import { crmSelSet } from "../state";

const NAMED = 3;

const menu = (
  id: string,
  first: string,
  title: string,
  choices: readonly (readonly [string, string])[],
): Markup =>
  html`<select class="field pick sm fit" id="${id}" title="${title}" aria-label="${title}">${option("", first)}${choices.map(([value, label]) => option(value, label))}</select>`;

/** What can be done with all chosen advertisers at once. */
export function selectionBar(): Markup {
  const selected = crmSelSet();
  if (!selected.size) return nothing;
  const names: string[] = [];
  for (const { id, brand } of DB.crm) {
    if (selected.has(id)) names.push(brand || "무제");
    if (names.length === Math.min(NAMED, selected.size)) break;
  }
  const more = selected.size > NAMED ? ` 외 ${selected.size - NAMED}` : "";
  return html`<div class="sortbar tip a picked"><b>${selected.size}건 선택</b>
    <span class="grow one">${names.join(" · ")}${more}</span>
    ${menu(
      "crm-all-stage",
      "단계 변경…",
      "선택한 곳의 진행 단계를 한꺼번에 바꿉니다",
      Object.entries(STAGES).map(([key, [label]]) => [key, label]),
    )}
    ${menu(
      "crm-all-owner",
      "담당자 변경…",
      "선택한 곳의 내부 담당자를 한꺼번에 바꿉니다",
      DB.staff.map(({ id, name }) => [id, name]),
    )}
    <button type="button" class="btn sm quiet danger" id="crm-all-delete" data-a="delete-chosen">선택 삭제</button>
    <button type="button" class="btn sm quiet" id="crm-all-none" data-a="choose-none">선택 해제</button></div>`;
}

async function changeChosen(edit: (brand: RecordOf<"crm">) => void, done: string): Promise<void> {
  const ids = [...crmSelSet()];
  if (!ids.length) return;
  const each = await changeMany((step) => step.change("crm", ids, edit));
  const words = { unit: "곳", refused: "서버가 받지 않아 바꾸지 못했어요" };
  toast(manyText(each, words, (count) => count + done));
}

export function wireSelection(view: HTMLElement, signal: AbortSignal): void {
  wirePicks(
    view,
    (ids, on) => {
      const selected = crmSelSet();
      for (const id of ids) {
        if (on) selected.add(id);
        else selected.delete(id);
      }
      S.crmSel = [...selected];
      render();
    },
    signal,
  );
  const onChoice = (id: string, run: (value: string) => void): void => {
    const select = $<HTMLSelectElement>(`#${id}`, view);
    select?.addEventListener(
      "change",
      () => {
        const { value } = select;
        // The menu names an act, not a state: it is ready for the next one.
        select.value = "";
        if (value) run(value);
      },
      { signal },
    );
  };
  onChoice("crm-all-stage", (value) => {
    const stage = value as RecordOf<"crm">["stage"];
    void changeChosen((brand) => moveStage(brand, stage), `을 ${STAGES[stage][0]} 단계로 바꿨어요`);
  });
  onChoice("crm-all-owner", (id) => {
    void changeChosen(
      (brand) => {
        brand.owner = id;
      },
      ` 담당자를 ${staffOf(id).name}님으로 바꿨어요`,
    );
  });
}
