import type { Staff } from "../../../../../contracts";
import { 조사 } from "../../base/korean";
import { politeName } from "../../core/people";
import { lookAgain } from "../../core/records/read-again";
import { DB, find, S } from "../../core/store";

/** A colleague who signs in with the same address: the two would enter as each other. */
export const otherWith = (address: string | null | undefined, staffId: string): Staff | undefined => {
  const wanted = address?.trim().toLowerCase();
  return wanted
    ? DB.staff.find(
        ({ id, workEmail, googleEmail }) =>
          id !== staffId && [workEmail, googleEmail].some((own) => own?.trim().toLowerCase() === wanted),
      )
    : undefined;
};

/**
 * Why work cannot be given to these people: one of them may have left since this page was read. Nobody would see it then,
 * while whoever gave it is told that it went out.
 */
export async function leftMeanwhile(people: readonly (string | null)[]): Promise<string | undefined> {
  const others = people.filter((id): id is string => !!id && id !== S.me);
  if (!others.length) return undefined;
  const names = new Map(others.map((id) => [id, politeName(id)]));
  await lookAgain({ staff: others });
  const left = others.find((id) => !find("staff", id));
  return left && `${조사(names.get(left), "은")} 이제 명부에 없어요 — 다른 분을 골라 주세요`;
}
