import type { Task } from "../../../../../contracts";
import { addDays, ago, today } from "../../base/dates";
import { $, write } from "../../base/dom";
import { html, type Markup, nothing } from "../../base/html";
import { 조사 } from "../../base/korean";
import { canAssign, canSee } from "../../core/access";
import type { RequestPreset, TaskPreset } from "../../core/hooks";
import { hooks } from "../../core/hooks";
import { isMember, politeName, staffOf, taskMembers } from "../../core/people";
import { findOrTell } from "../../core/records/missing";
import { S } from "../../core/store";
import { slkCardOf } from "../../domain/cards";
import { myTask } from "../../domain/tasks/own";
import { hasMinutes, KIND, minutesName, type TaskKind, tEnd, tStart } from "../../domain/tasks/work";
import { leftMeanwhile } from "../../domain/team/people";
import { pickLink, prioChips, recordField } from "../../pieces/pickers";
import { typedSince } from "../../pieces/record-form";
import { chips, chosenChips, wireOneChip } from "../../ui/fields/chips";
import { fieldText, label, onSubmit } from "../../ui/fields/form";
import { readWhen } from "../../ui/fields/read-when";
import { timeField } from "../../ui/fields/time-fields";
import { withButton } from "../../ui/fields/with-button";
import { wireActions } from "../../ui/hand/actions";
import { askBeforeLeaving, closeButton, closeModal, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { type CheckDraft, checklistView, draftOf, wireChecklist } from "./checklist";
import { createTask, saveTask, type TaskForm } from "./editor-save";
import { wireNamedBrand } from "./named-brand";
import { ownersView, wireOwners } from "./owners";
import { removeTask } from "./remove";
import { taskReqModal } from "./request-dialog";
import { taskViewModal } from "./task-view";

type Shown = Omit<TaskForm, "subs">;

/** What the fields begin with: the task or an empty one, under whatever the caller gave. */
function begin(task: Task | undefined, preset: TaskPreset): Shown {
  const owners = preset.owners ?? (preset.owner ? [preset.owner] : task ? taskMembers(task) : [S.me]);
  return {
    text: task?.text ?? "",
    start: task ? (tStart(task) ?? today()) : today(),
    due: task ? (tEnd(task) ?? today()) : today(),
    proj: task?.proj ?? null,
    prio: task?.prio || "normal",
    memo: task?.memo ?? "",
    time: task?.time ?? null,
    crm: task?.crm ?? null,
    minutes: task?.minutes?.body ?? "",
    private: task?.private ?? false,
    ...preset,
    kind: (preset.kind ?? task?.kind) || null,
    owners: [...owners],
  };
}

const KINDS = [
  { value: "", label: "일반" },
  ...Object.entries(KIND).map(([value, { label: name }]) => ({ value, label: name })),
];

function minutesPart({ kind, minutes }: Shown, task: Task | undefined): Markup {
  const written = task?.minutes;
  return html`<div id="tm-minutes"${!hasMinutes(kind) && html` hidden`}>
    <label><span class="lbl"><span id="tm-minutes-n">${minutesName(kind)}</span> <span class="note">오간 얘기와 정한 것 · 광고주 카드에도 함께 남습니다</span></span>
      <textarea class="field area" name="minutes" placeholder="예) 9월 2주 촬영으로 합의 · 제품 3종 협찬 · 단가는 다음 주까지 회신">${minutes}</textarea></label>
    ${written && html`<p class="hint">${조사(politeName(written.by), "이")} ${ago(written.at)} 적음</p>`}</div>`;
}

const privatePart = (on: boolean): Markup => html`
  <div id="tm-private">${label("비공개")}
    <button type="button" class="chip ${on && "on"}" id="tm-lock" aria-pressed="${String(on)}">🔒 나만 보기</button>
    <p class="hint"><b>켜면 PM 을 포함해 누구에게도 보이지 않습니다.</b> 달력·통계에서도 빠져요. 혼자 하는 업무에만 쓸 수 있어요.</p></div>`;

const editorView = (shown: Shown, task: Task | undefined): Markup => html`
  <form novalidate>
    <h2 class="mdl-t">${task ? "업무 수정" : "새 업무"}</h2>
    <p class="mdl-s">${task ? "내용과 기간, 담당자를 조정합니다" : "이름과 기간을 정하면 기간 배치에 바로 표시됩니다"}</p>
    <label>${label("업무 이름")}<input class="field" name="text" value="${shown.text}" autocomplete="off" placeholder="예: 다솜하우스 숏폼 2차 편집" data-focus></label>
    <div class="three">
      <label>${label("시작일")}<input type="date" class="field" name="start" max="9999-12-31" value="${shown.start}"></label>
      <label>${label("마감일")}<input type="date" class="field" name="due" max="9999-12-31" value="${shown.due}"></label>
      <label>${label("몇 시", "안 정해도 돼요")}${timeField(shown.time, html`name="time" data-later`)}</label>
    </div>
    <div class="two">
      <div>${label("성격", "선택")}${chips("kind", KINDS, shown.kind ?? "")}</div>
      <div>${label("긴급도")}${prioChips(shown.prio)}</div>
    </div>
    ${canAssign() && ownersView()}
    <p class="tip below" id="tm-whose" role="status" hidden></p>
    <div class="two">
      <label>${label("연결 프로젝트", "선택")}${recordField("proj", shown.proj)}</label>
      ${canSee("crm") && html`<label>${label("연결 광고주", "업무 이름에 업체를 적으면 자동으로 걸립니다")}${recordField("crm", shown.crm)}</label>`}
    </div>
    ${task && checklistView()}
    ${minutesPart(shown, task)}
    <label>${label("메모", "생각나는 대로 자유롭게")}<textarea class="field area" name="memo">${shown.memo}</textarea></label>
    ${privatePart(shown.private)}
    <div class="mdl-f">
      ${task ? html`<button type="button" class="btn quiet danger" data-a="delete">삭제</button>` : nothing}
      ${task && hooks.slkShare ? html`<button type="button" class="btn quiet" data-a="share">💬 슬랙</button>` : nothing}
      <span class="grow"></span>${closeButton("취소")}
      <button class="btn pri">${task ? "저장" : "만들기"}</button>
    </div>
  </form>`;

function shareTask(id: string): void {
  const card = slkCardOf("task", id);
  if (card) hooks.slkShare?.(card);
}

function wireKind(form: HTMLElement): void {
  wireOneChip(form, "kind", (kind) => {
    $("#tm-minutes", form)?.toggleAttribute("hidden", !hasMinutes(kind));
    if (hasMinutes(kind)) write($("#tm-minutes-n", form), minutesName(kind as TaskKind));
  });
  wireOneChip(form, "prio");
}

/**
 * What depends on who works on the task. Where that is not the person at work, a line says whose it becomes,
 * as it will not be in their own lists. Only somebody who works alone can make it private.
 */
function wirePrivate(form: HTMLElement, people: readonly string[], on: boolean) {
  const lock = $("#tm-lock", form);
  let isPrivate = on;
  const set = (next: boolean): void => {
    isPrivate = next;
    lock?.classList.toggle("on", next);
    lock?.setAttribute("aria-pressed", String(next));
  };
  const follow = (): void => {
    const [isMine, isAlone] = [people.includes(S.me), people.length < 2];
    const names = people.map((id) => staffOf(id).name).join(" · ");
    write($("#tm-whose", form), isMine ? "" : `${names}님의 업무가 됩니다`);
    $("#tm-whose", form)?.toggleAttribute("hidden", isMine);
    $("#tm-private", form)?.toggleAttribute("hidden", !isMine || !isAlone);
    if ((isMine && isAlone) || !isPrivate) return;
    set(false);
    toast(`${isAlone ? "다른 분이" : "여럿이"} 하는 업무는 비공개로 둘 수 없어요`);
  };
  lock?.addEventListener("click", () => set(!isPrivate));
  follow();
  return { follow, isPrivate: () => isPrivate };
}

const prioOf = (form: HTMLElement): Task["prio"] =>
  (chosenChips(form, "prio")[0] || "normal") as Task["prio"];

/** What a colleague is asked for instead, with what was typed so far. A request has one field for remarks. */
const requestOf = (form: HTMLElement, { text, owners }: Shown): RequestPreset => ({
  text: fieldText(form, "text") || text,
  due: fieldText(form, "due") || null,
  proj: fieldText(form, "proj") || null,
  prio: prioOf(form),
  memo: [fieldText(form, "memo"), fieldText(form, "minutes")].filter(Boolean).join("\n\n"),
  to: owners.find((one) => one !== S.me),
});

const typedIn = (form: HTMLElement, { crm, owners }: Shown): Omit<Shown, "private"> => ({
  text: fieldText(form, "text"),
  start: fieldText(form, "start"),
  due: fieldText(form, "due"),
  time: fieldText(form, "time") || null,
  proj: fieldText(form, "proj") || null,
  crm: canSee("crm") ? fieldText(form, "crm") || null : crm,
  memo: fieldText(form, "memo"),
  minutes: fieldText(form, "minutes"),
  kind: (chosenChips(form, "kind")[0] || null) as TaskKind | null,
  prio: prioOf(form),
  owners: [...owners],
});

/**
 * The one dialog in which tasks are made and changed. A colleague's task opens for reading only. `made` runs once
 * a new task is in the list, or has gone to a colleague as a request.
 */
export function taskModal(id?: string | null, preset: TaskPreset = {}, made?: () => void): void {
  const task = id ? findOrTell("tasks", id) : undefined;
  if (id && !task) return;
  if (task && !myTask(task)) {
    taskViewModal(task.id);
    return;
  }

  const shown = begin(task, preset);
  const before = task && structuredClone(task);
  const people = shown.owners;
  const subs: CheckDraft[] = draftOf(task?.subs);
  const sheet = openModal(editorView(shown, task), true);
  const lock = wirePrivate(sheet, people, shown.private);
  wireKind(sheet);
  const takeEntry = task ? wireChecklist(sheet, subs) : undefined;
  if (!task) wireNamedBrand(sheet);
  const dropLeft = wireOwners(sheet, {
    people,
    locked: !task,
    onChange: lock.follow,
    onRequest() {
      if (!readWhen(sheet)) return;
      const request = requestOf(sheet, shown);
      closeModal();
      taskReqModal(request, "", made);
      // The words were written in the first dialog, and would be lost with this one.
      askBeforeLeaving(() => !!(request.text || request.memo));
    },
  });
  wireActions(sheet, {
    link: pickLink,
    share: () => before && shareTask(before.id),
    delete: (_, button) =>
      void withButton(button as HTMLButtonElement, async () => {
        const what = `「${before?.text || "이 업무"}」`;
        if (before) await removeTask(before.id, what, "삭제했습니다", () => closeModal(sheet));
      }),
  });
  const changed = typedSince(!task, () => ({ ...typedIn(sheet, shown), private: lock.isPrivate() }));
  onSubmit(sheet, async () => {
    takeEntry?.();
    const typed = { ...shown, ...changed(), subs };
    if (!typed.text) {
      toast("업무 이름을 입력해 주세요");
      $("[name=text]", sheet)?.focus();
      return;
    }
    const left = await leftMeanwhile(people.filter((one) => !isMember(before, one)));
    if (left) {
      dropLeft();
      toast(left);
      return;
    }
    const spot = $(".pri", sheet)?.getBoundingClientRect();
    closeModal(sheet);
    if (before) void saveTask(before, typed);
    else {
      void createTask(typed, preset.sketch, spot);
      made?.();
    }
  });
}

export const assignTaskModal = (): void => taskModal(null, { due: addDays(today(), 2) });
