import type { Staff } from "../../../../../contracts";
import { clamp } from "../../base/numbers";
import { findOrTell } from "../../core/missing";
import { add, change, changeAll, saveText } from "../../core/save";
import { DB } from "../../core/store";
import { trashPush } from "../../core/trash/list";
import { askDelete } from "../../domain/deletes";
import { orgOf } from "../../domain/team/org";
import { toast } from "../../ui/layers/toast";

const MOST_DAYS = 30;

/** Half days are the least that leave is counted in. */
export const leaveDaysFrom = (text: string): number =>
  clamp(Math.round((Number(text) || 0) * 2) / 2, -MOST_DAYS, MOST_DAYS);

export const WRONG_NUMBER = "중복되지 않는 6자리 숫자가 필요해요";

/** Why a staff number cannot be given to somebody new, as far as this page knows. */
export const numberFault = (id: string): string | undefined =>
  /^\d{6}$/.test(id) && !DB.staff.some((other) => other.id === id) ? undefined : WRONG_NUMBER;

/** Two people with one address would enter as each other. */
export const addressFault = (address: string, staffId: string): string | undefined =>
  address &&
  DB.staff.some(
    ({ id, workEmail, googleEmail }) =>
      id !== staffId && [workEmail, googleEmail].some((own) => own?.trim().toLowerCase() === address),
  )
    ? "다른 직원이 쓰는 주소예요"
    : undefined;

/** The ticked folders as they are stored. Nothing but null stays open to a folder that is made tomorrow. */
export const foldersFrom = (ticked: readonly string[], all: number): string[] | null =>
  ticked.length === all ? null : [...ticked];

/** `before` is the person as the dialog showed them. */
export async function savePerson(before: Staff, fields: Partial<Staff>, isNew: boolean): Promise<void> {
  const outcome = isNew
    ? await add("staff", { ...before, ...fields })
    : await change("staff", before.id, (person) => void Object.assign(person, fields));
  toast(saveText(outcome, "저장했습니다"));
}

/** Their jobs go along: leave of their team would wait for somebody who cannot answer any more. */
export async function deletePerson(staffId: string): Promise<boolean> {
  const shown = findOrTell("staff", staffId);
  if (!shown) return true;
  const posts = orgOf(staffId).length;
  const note = posts
    ? `조직도에서 맡은 일 ${posts}개에서도 빠집니다 — 되살리면 다시 배정해 주세요`
    : undefined;
  if (!(await askDelete(`「${shown.name}」`, { staff: shown }, { note }))) return false;
  const person = findOrTell("staff", staffId);
  if (!person) return true;
  trashPush("staff", person.name, { staff: person });
  const units = [...new Set(orgOf(staffId).map(({ unit }) => unit.id))];
  const outcome = await changeAll((step) => {
    if (units.length)
      step.change("org", units, (unit) => {
        for (const job of unit.jobs) {
          job.who = job.who.filter((id) => id !== staffId);
          if (job.pm === staffId) job.pm = null;
        }
      });
    step.remove("staff", staffId);
  });
  toast(saveText(outcome, "삭제했습니다", "서버가 받지 않아 삭제하지 못했어요"));
  return outcome !== "refused";
}
