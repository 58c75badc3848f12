import type { Staff, Task, TaskRequest } from "../../../../../contracts";
import { nowISO } from "../../base/dates";
import { $ } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import type { RequestPreset } from "../../core/hooks";
import { personName, staffOf } from "../../core/people";
import { findOrTell, missingText } from "../../core/records/missing";
import { changeAll, saveText, sGet, stands } from "../../core/records/save";
import { DB, find, S } from "../../core/store";
import { newAct } from "../../domain/acts";
import { sendRequest, tellAsked } from "../../domain/tasks/requests";
import { leftMeanwhile } from "../../domain/team/people";
import { personChips } from "../../pieces/people";
import { pickLink, prioChips, recordField } from "../../pieces/pickers";
import { typedSince } from "../../pieces/record-form";
import { chips, chosenChips, wireOneChip } from "../../ui/fields/chips";
import { fieldText, onSubmit } from "../../ui/fields/form";
import { wireActions } from "../../ui/hand/actions";
import { closeButton, closeModal, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";

type Asked = Pick<TaskRequest, "to" | "text" | "due" | "prio" | "proj" | "memo">;

async function send(asked: Asked): Promise<void> {
  const outcome = await sendRequest(asked);
  toast(saveText(outcome, `${staffOf(asked.to).name}님에게 요청을 보냈어요`));
}

async function edit(id: string, asked: Asked, changes: Partial<Asked>): Promise<void> {
  const desc = `${staffOf(asked.to).name} · ${asked.text}`;
  const outcome = await changeAll((step) => {
    step.change("taskreqs", id, (request) => void Object.assign(request, changes, { editedAt: nowISO() }));
    step.add("acts", newAct("assign", { proj: asked.proj, title: "업무 요청 고침", desc }));
  });
  // Whoever is asked now has not heard of it yet.
  if (changes.to && stands(outcome)) tellAsked(asked);
  toast(saveText(outcome, "고쳤어요"));
}

/** Why a request may not be changed any more; nothing when it may. */
function closedFor({ by, status }: TaskRequest): string | undefined {
  if (by !== S.me) return "내가 보낸 요청만 고칠 수 있어요";
  return status === "wait" ? undefined : "이미 처리된 요청은 고칠 수 없어요";
}

/** The same for a request that the colleague may have answered since this page read it. */
async function closedMeanwhile(id: string): Promise<string | undefined> {
  await sGet("taskreqs");
  const request = find("taskreqs", id);
  return request ? closedFor(request) : missingText("taskreqs");
}

const view = (
  shown: Asked,
  colleagues: readonly Pick<Staff, "id" | "name">[],
  isOld: boolean,
): Markup => html`<form novalidate>
    <h2 class="mdl-t">${isOld ? "요청 고치기" : "업무 요청하기"}</h2>
    <p class="mdl-s">${isOld ? "아직 상대가 수락하기 전이라 고칠 수 있어요" : "상대가 수락하면 그 사람 업무로 등록됩니다 · 거절해도 기록은 남아요"}</p>
    <span class="lbl">누구에게</span>${chips("to", personChips(colleagues), shown.to)}
    <label><span class="lbl">무엇을</span><input class="field" name="text" maxlength="200" autocomplete="off" value="${shown.text}" placeholder="예: 다솜하우스 숏폼 2차 편집" data-focus></label>
    <div class="two">
      <label><span class="lbl">언제까지 <span class="note">안 정해도 돼요</span></span><input type="date" class="field" name="due" max="9999-12-31" value="${shown.due}"></label>
      <label><span class="lbl">연결 프로젝트</span>${recordField("proj", shown.proj)}</label>
    </div>
    <span class="lbl">긴급도</span>${prioChips(shown.prio)}
    <label><span class="lbl">한마디 <span class="note">왜 부탁하는지 적어주면 수락이 빨라요</span></span><textarea class="field area" name="memo" maxlength="500">${shown.memo}</textarea></label>
    <div class="mdl-f">${closeButton("취소")}<button class="btn pri">${isOld ? "고치기" : "요청 보내기"}</button></div>
  </form>`;

/** Asks a colleague for work, or changes what was asked while the colleague has not answered. */
export function taskReqModal(preset: RequestPreset = {}, id?: string, made?: () => void): void {
  const before = id ? findOrTell("taskreqs", id) : undefined;
  if (id && !before) return;
  const closed = before && closedFor(before);
  if (closed) {
    toast(closed);
    return;
  }
  const others = DB.staff.filter((person) => person.id !== S.me);
  // Whoever has left keeps what they were asked for, until somebody else is chosen.
  const isGone = before && others.every(({ id }) => id !== before.to);
  const colleagues = isGone ? [{ id: before.to, name: personName(before.to) }, ...others] : others;
  const [first] = colleagues;
  if (!first) {
    toast("요청할 팀원이 없어요");
    return;
  }

  const shown = { text: "", due: null, prio: "normal" as const, proj: null, memo: "", ...before, ...preset };
  const to = colleagues.some((person) => person.id === shown.to) ? (shown.to ?? first.id) : first.id;
  const sheet = openModal(view({ ...shown, to }, colleagues, !!before));
  wireOneChip(sheet, "to");
  wireOneChip(sheet, "prio");
  wireActions(sheet, { link: pickLink });
  const read = (): Asked => ({
    to: chosenChips(sheet, "to")[0] ?? to,
    text: fieldText(sheet, "text"),
    due: fieldText(sheet, "due") || null,
    prio: (chosenChips(sheet, "prio")[0] ?? "normal") as Task["prio"],
    proj: fieldText(sheet, "proj") || null,
    memo: fieldText(sheet, "memo"),
  });
  const typed = typedSince(false, read);
  onSubmit(sheet, async () => {
    const [asked, changes] = [read(), typed()];
    if (!asked.text) {
      toast("무엇을 요청할지 적어주세요");
      $("[name=text]", sheet)?.focus();
      return;
    }
    const late =
      (id && (await closedMeanwhile(id))) || ((!id || changes.to) && (await leftMeanwhile([asked.to])));
    if (late) {
      toast(late);
      return;
    }
    closeModal(sheet);
    if (id) void edit(id, asked, changes);
    else {
      void send(asked);
      made?.();
    }
  });
}
