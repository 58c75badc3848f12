import { clock, DAY_MS } from "../../base/dates";
import { html, type Markup, nothing } from "../../base/html";
import { dotted } from "../../base/korean";
import { RECORD_NAME } from "../../core/records/record-names";
import { render } from "../../core/render";
import type { Collection } from "../../core/store";
import { contentsOf, type TrashEntry, trash, trashDrop, trashList } from "../../core/trash/list";
import { isWriting } from "../../core/trash/shelf";
import { type Restored, restoreChanges, trashRestore } from "../../domain/trash/restore";
import { icon } from "../../ui/drawing/icons";
import { withButton } from "../../ui/fields/with-button";
import { type Actions, wireActions } from "../../ui/hand/actions";
import { askOk } from "../../ui/layers/ask";
import { closeModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { type SettingsPart, settingCaption, settingTitle } from "./part";

const nameOf = (collection: Collection): string =>
  RECORD_NAME[collection as keyof typeof RECORD_NAME] ?? collection;

/** How many records an entry holds, collection by collection. */
function contents({ payload }: TrashEntry): [Collection, number][] {
  const counts = new Map<Collection, number>();
  for (const { name, records } of contentsOf(payload))
    if (records.length) counts.set(name, (counts.get(name) ?? 0) + records.length);
  return [...counts];
}

function age({ at }: TrashEntry): string {
  const days = Math.floor((clock() - at) / DAY_MS);
  return days < 1 ? "오늘" : `${days}일 전`;
}

/** A copy of what a change to many records was about to replace. These are all still there. */
const isChange = (entry: TrashEntry): boolean => !!entry.fields && !isWriting(entry);
const TAKES_BACK = "바뀐 칸만 예전 값으로 되돌리고, 그 뒤에 고친 칸은 그대로 둡니다";
const TAKES_ALL_BACK = "바뀐 칸을 예전 값으로 되돌립니다 · 그 뒤에 고친 것도 덮어씁니다";

function entryLine(entry: TrashEntry): Markup {
  const held = contents(entry);
  if (!held.length) return nothing;
  const facts = [age(entry), ...held.map(([collection, count]) => `${nameOf(collection)} ${count}`)];
  // This computer had no room for it.
  if (trash.unstored().some(({ id }) => id === entry.id)) facts.push("창을 닫으면 사라져요");
  return html`<div class="line" data-id="${entry.id}">
    <div class="grow col">
      <div><div class="line-t">${entry.label || "(이름 없음)"}</div><div class="note">${facts.join(" · ")}</div>${isChange(entry) && html`<div class="note">${entry.wrote ? TAKES_BACK : TAKES_ALL_BACK}</div>`}</div>
      ${
        held.length > 1 &&
        html`<div class="chips">${held.map(
          ([collection]) =>
            html`<button type="button" class="chip sm" data-a="restore" data-only="${collection}" title="${nameOf(collection)}만 되살립니다">${nameOf(collection)}만</button>`,
        )}</div>`
      }
    </div>
    <button type="button" class="btn sm pri" data-a="restore">되살리기</button>
    <button type="button" class="ib sm" data-a="drop" title="목록에서 지웁니다">${icon("x")}</button>
  </div>`;
}

function trashHTML(): Markup {
  const lines = trashList()
    .map(entryLine)
    .filter((line) => line !== nothing);
  if (!lines.length) return settingCaption("지운 것이 없어요");
  return html`
    ${settingCaption("지우기 직전 상태입니다 · 이미 있는 것은 덮어쓰지 않고 없는 것만 되살립니다")}
    <div class="vscroll long">${lines}</div>`;
}

const CHANGED = "그대로는 되살릴 수 없어요";

function outcomeText({ ok, done, skipped, rewritten, links, why }: Restored): string {
  const stays = rewritten && `그 뒤에 고친 ${rewritten}칸은 그대로 뒀어요`;
  if (!ok) return why ?? (stays || (skipped ? "이미 다 있어서 되살릴 것이 없어요" : "되살리지 못했어요"));
  const restored = done.map(({ coll, n }) => `${nameOf(coll)} ${n}개`).join(" · ");
  const kept = skipped && `이미 있던 ${skipped}개는 그대로 뒀어요`;
  return dotted(
    restored && `${restored}를 되살렸어요`,
    kept,
    stays,
    links && `끊겼던 연결 ${links}개도 이었어요`,
    why,
  );
}

export const trashPart: SettingsPart = {
  view: () => html`${settingTitle("휴지통", "이 컴퓨터에서만 · 30일")}${trashHTML()}`,
  wire(box, draw, signal) {
    const actions: Actions = {
      async restore(id, button) {
        const only = button.dataset.only as Collection | undefined;
        const result = await withButton(button as HTMLButtonElement, async () => {
          const changes = await restoreChanges(id, only);
          const isSure =
            !changes.length || (await askOk(CHANGED, { desc: changes.join("\n"), ok: "되살리기" }));
          return isSure ? trashRestore(id, only) : undefined;
        });
        if (!result) return;
        if (result.ok) closeModal(box);
        if (result.ok) render();
        toast(outcomeText(result));
      },
      async drop(id) {
        const sure = await askOk("목록에서 지울까요?", {
          desc: "되살릴 수 없게 됩니다.",
          ok: "지우기",
          danger: true,
        });
        if (!sure) return;
        trashDrop(id);
        draw();
      },
    };
    wireActions(box, actions, signal);
  },
};
