import { $, fill } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { dotted, 조사 } from "../../base/korean";
import { sGet, unread } from "../../core/records/save";
import { countOf, manyText } from "../../core/records/save-many";
import type { Collection } from "../../core/store";
import { trashHasRoom } from "../../core/trash/list";
import { withButton } from "../../ui/fields/with-button";
import { askOk } from "../../ui/layers/ask";
import { confetti } from "../../ui/layers/confetti";
import { closeModal, isShown, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { exportSheet } from "../export";
import { giveOwner, importSheet, readImport } from "./dialog";
import { pickTableFile } from "./pick-file";
import { type Plan, recordsByKey } from "./plan";
import type { ImportSpec } from "./spec";
import { importLines } from "./take-in";

/** A line whose record this page has not read yet, or that a colleague has just added, would make a second one. */
export async function readPresent(collection: Collection): Promise<boolean> {
  await sGet(collection);
  if (!unread().includes(collection)) return true;
  toast("지금 자료를 아직 서버에서 읽지 못했어요 — 잠시 뒤 다시 눌러 주세요");
  return false;
}

/** Where colleagues bring in the same lines, nobody has agreed to what the rest would do: their person looks again. */
export const cameFirst = (count: number, unit: string): string =>
  `그 사이 ${조사(count + unit, "이")} 먼저 등록되어 아직 아무것도 올리지 않았어요 — 내용을 보고 다시 눌러 주세요`;

/** Where this computer has no room for what an import replaces, the person decides. */
export const askWithoutCopy = (): Promise<boolean> =>
  askOk("되돌릴 사본 없이 올릴까요?", {
    desc: "이 컴퓨터의 저장 공간이 모자라 지금 자료를 휴지통에 남기지 못했어요.",
    ok: "그래도 올리기",
  });

/** What will change is kept as it was. */
async function hasCopy<C extends Collection>(spec: ImportSpec<C>, { upd }: Plan): Promise<boolean> {
  const present = recordsByKey(spec);
  return trashHasRoom({ [spec.key]: upd.map(({ key }) => present.get(key)) }) || askWithoutCopy();
}

async function bringIn<C extends Collection>(
  spec: ImportSpec<C>,
  { add, upd }: Plan,
  button: HTMLElement,
): Promise<void> {
  const { each, added, changed, unfit } = await importLines(spec, giveOwner(spec, [...upd, ...add]));
  if (isShown(button) && countOf(each, "taken") === each.size) confetti(button.getBoundingClientRect(), 16);
  closeModal(button);
  const news = await spec.news?.(changed);
  const left = unfit ? ` · 형식이 안 맞는 ${unfit}칸은 뺐어요` : "";
  const done = `${spec.n} — 새로 ${added}개 · ${changed.length}개 고쳤어요${left}`;
  toast(
    dotted(
      manyText(each, { unit: "개" }, () => done),
      news,
    ),
  );
}

/** Takes a table into a collection. Nothing is deleted, and records that the table does not name stay as they are. */
export function importModal<C extends Collection>(spec: ImportSpec<C>): void {
  const sheet = openModal(importSheet(spec), true);
  const text = $<HTMLTextAreaElement>("#im-text", sheet);
  const ok = $<HTMLButtonElement>("#im-ok", sheet);
  const no = $("#im-no", sheet);
  if (!text || !ok || !no) return;
  let plan: Plan | undefined;

  const look = (news?: Markup): void => {
    const reading = readImport(spec, text.value);
    plan = reading.plan;
    fill($("#im-plan", sheet), html`${news}${reading.says}`);
    fill($("#im-changes", sheet), html`${reading.changes}`);
    ok.disabled = !plan;
  };
  /** False when somebody else has brought in what was called new: the preview then shows what the lines do now. */
  const isStillSo = (seen: Plan): boolean => {
    look();
    const fresh = new Set(plan?.add.map(({ key }) => key));
    const come = seen.add.filter(({ key }) => !fresh.has(key)).length;
    if (come) look(html`<p class="hint warn">${cameFirst(come, "개")}</p>`);
    return !come;
  };
  $("#im-form", sheet)?.addEventListener("input", () => look());
  $("#im-file", sheet)?.addEventListener("click", async () => {
    const file = await pickTableFile();
    if (!file) return;
    text.value = file.text;
    look();
    if (!plan) toast("파일을 읽었지만 넣을 줄을 못 찾았어요 — 아래 안내를 봐 주세요");
  });
  $("#im-now", sheet)?.addEventListener("click", () => exportSheet(spec.sheet ?? ""));
  ok.addEventListener("click", () =>
    withButton(
      ok,
      async () => {
        const seen = plan;
        if (!seen || !(await hasCopy(spec, seen))) return;
        if (!(await readPresent(spec.key)) || !isShown(ok) || !isStillSo(seen)) return;
        plan = undefined;
        // Leaving stops nothing any more.
        no.textContent = "닫기";
        await bringIn(spec, seen, ok);
      },
      "올리는 중…",
    ),
  );
}
