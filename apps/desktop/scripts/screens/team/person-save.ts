import type { Staff } from "../../../../../contracts";
import { addressesIn, addressIn, NO_ADDRESS } from "../../base/addresses";
import { 조사 } from "../../base/korean";
import { clamp } from "../../base/numbers";
import { findOrTell } from "../../core/records/missing";
import { add, change, saveText } from "../../core/records/save";
import { untilComplete } from "../../core/records/until-complete";
import { DB } from "../../core/store";
import { askDelete } from "../../domain/deletes";
import { orgOf } from "../../domain/team/org";
import { otherWith } from "../../domain/team/people";
import { workOf } from "../../domain/team/work-left";
import { throwAway } from "../../domain/trash/throw-away";
import { toast } from "../../ui/layers/toast";

const MOST_DAYS = 30;

/** Half days are the least that leave is counted in. */
export const leaveDaysFrom = (text: string): number =>
  clamp(Math.round((Number(text) || 0) * 2) / 2, -MOST_DAYS, MOST_DAYS);

export const WRONG_NUMBER = "중복되지 않는 6자리 숫자가 필요해요";

/** Why a staff number cannot be given to somebody new, as far as this page knows. */
export const numberFault = (id: string): string | undefined =>
  /^\d{6}$/.test(id) && !DB.staff.some((other) => other.id === id) ? undefined : WRONG_NUMBER;

/** The address of the account somebody signs in with, out of what was typed or pasted from a letter. */
export const signInAddress = (typed: string): string => addressIn(typed).toLowerCase();

export function addressFault(address: string, staffId: string): string | undefined {
  if (address && addressesIn(address)[0]?.email !== address) return NO_ADDRESS;
  return otherWith(address, staffId) && "다른 직원이 쓰는 주소예요";
}

/**
 * The ticked folders as they are stored. All of them are null, which also opens folders that are made later.
 */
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
export async function deleteStaff(staffId: string): Promise<boolean> {
  if (!(await untilComplete(["tasks", "projects", "crm"]))) return false;
  const shown = findOrTell("staff", staffId);
  if (!shown) return true;
  const posts = orgOf(staffId).length;
  const work = workOf(staffId);
  const lines = [
    posts && `조직도에서 맡은 일 ${posts}개에서도 빠집니다.`,
    work && `${조사(work, "은")} 담당자 없이 남습니다 — 다른 분께 넘겨 주세요.`,
  ];
  const note = lines.filter(Boolean).join("\n");
  if (!(await askDelete(`「${shown.name}」`, { staff: shown }, { note }))) return false;
  const person = findOrTell("staff", staffId);
  if (!person) return true;
  const units = [...new Set(orgOf(staffId).map(({ unit }) => unit.id))];
  const outcome = await throwAway(
    { kind: "staff", label: person.name, contents: { staff: person } },
    (step) => {
      if (units.length)
        step.change("org", units, (unit) => {
          for (const job of unit.jobs) {
            job.who = job.who.filter((id) => id !== staffId);
            if (job.pm === staffId) job.pm = null;
          }
        });
      step.remove("staff", staffId);
    },
  );
  toast(saveText(outcome, "삭제했습니다", "서버가 받지 않아 삭제하지 못했어요"));
  return outcome !== "refused";
}
