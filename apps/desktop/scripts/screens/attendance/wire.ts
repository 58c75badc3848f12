import { addDays } from "../../base/dates";
import { may } from "../../core/access";
import { hooks } from "../../core/hooks";
import { staffOf } from "../../core/people";
import { findOrTell } from "../../core/records/missing";
import { saveText } from "../../core/records/save";
import { render } from "../../core/render";
import { find, S } from "../../core/store";
import { askDelete } from "../../domain/deletes";
import { ROSTER_DAYS } from "../../domain/team/roster";
import { throwAway } from "../../domain/trash/throw-away";
import { thisWeek } from "../../domain/week";
import { type Actions, wireActions } from "../../ui/hand/actions";
import { toast } from "../../ui/layers/toast";
import { wireGridKeys } from "./grid-keys";
import { scheduleModal } from "./hours-dialog";
import { acceptLeave, acceptOff, askLeaveOff, dropLeave, refuseLeave, refuseOff } from "./leave-changes";
import { leaveModal } from "./leave-dialog";
import { weekShown } from "./state";

async function dropHours(id: string): Promise<void> {
  const block = findOrTell("schedules", id);
  if (!block || !may("delete", "schedules", block)) return;
  const copy = { schedules: [block] };
  const note = block.week ? "" : `매주 ${ROSTER_DAYS[block.day]}요일 근무예요 — 모든 주에서 지워집니다.`;
  if (!(await askDelete("이 근무 일정", copy, { note, ok: "지우기" })) || !find("schedules", id)) return;
  const label = `${staffOf(block.staff).name} ${block.start}–${block.end}`;
  const outcome = await throwAway({ kind: "schedules", label, contents: copy });
  toast(saveText(outcome, "근무를 삭제했어요", "서버가 받지 않아 지우지 못했어요"));
}

function goToWeek(monday: string): void {
  if (monday !== thisWeek()) S.rosterWeek = monday;
  else delete S.rosterWeek;
  render();
}

const actions: Actions = {
  "week-step": (_, { dataset }) => goToWeek(addDays(weekShown(), 7 * Number(dataset.by))),
  "week-now": () => goToWeek(thisWeek()),
  "ask-leave": leaveModal,
  "new-hours": () => scheduleModal({ week: weekShown() }),
  "add-hours": (staff, { dataset }) => scheduleModal({ staff, day: Number(dataset.day), week: weekShown() }),
  "drop-hours": dropHours,
  person: (id) => (hooks.stModal ? hooks.stModal(id) : scheduleModal({ staff: id, week: null })),
};

const onLeave: Actions = {
  "accept-leave": acceptLeave,
  "refuse-leave": refuseLeave,
  "drop-leave": dropLeave,
  "ask-off": askLeaveOff,
  "accept-off": acceptOff,
  "refuse-off": refuseOff,
};

export function wireRoster(view: HTMLElement, signal: AbortSignal): void {
  wireActions(view, { ...actions, ...onLeave }, signal);
  wireGridKeys(view, signal);
}
