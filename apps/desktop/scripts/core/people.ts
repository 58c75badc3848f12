import type { Staff, Task } from "../../../../contracts";
import { find, S } from "./store";

/** A member of the staff. `fields` say what is different. */
export const newStaff = (fields: Partial<Staff>): Staff => ({
  id: "",
  name: "—",
  role: "",
  dept: "",
  color: "#888",
  perm: "member",
  workEmail: "",
  googleEmail: null,
  menus: null,
  menusFull: false,
  folders: null,
  emp: "full",
  pub: null,
  photo: "",
  joinDate: "",
  leaveAdj: 0,
  ...fields,
});

/** The person of a staff id. Who is not on the roster is shown as "—" and may do what any member may. */
export const staffOf = (id: string | null | undefined): Staff => find("staff", id) ?? newStaff({});

export const GONE = "퇴사한 동료";
/** Whom something waits for, or came from: records know no more of those who have left than their number. */
export const personName = (id: string | null | undefined): string =>
  find("staff", id)?.name ?? (id ? GONE : staffOf(id).name);
/** The same in a sentence: "강하린님". */
export const politeName = (id: string | null | undefined): string => {
  const name = personName(id);
  return name === GONE ? name : `${name}님`;
};

/** Who sent a mail: those of older times hold the sender's name in place of the number. */
export const senderName = (by: string | null): string =>
  by && /^\d+$/.test(by) ? personName(by) : (by ?? "");

/** Who answers for a paper: its author or, once they have left, whoever has its advertiser now. */
export const inCharge = ({ owner, crm }: { owner?: string | null; crm?: string | null }): string | null =>
  find("staff", owner)?.id ?? find("staff", find("crm", crm)?.owner)?.id ?? owner ?? null;

/** Who gets the work: the person named or, where nobody is named or they have left, whoever sets it going. */
export const workerFor = (id: string | null | undefined): string => find("staff", id)?.id ?? S.me;

/**
 * Whose records a screen shows: those of one person, one's own (`own`, where a screen has that choice), or
 * "all". Somebody who has left cannot be chosen any more, and would hide everybody else's without a word.
 */
export const personShown = (chosen: string | undefined, own?: string): string =>
  (chosen === own || find("staff", chosen) ? chosen : undefined) ?? "all";

export type Owned = Pick<Task, "owner" | "owners">;

export function taskMembers(task: Owned | undefined): string[] {
  if (task?.owners?.length) return task.owners;
  return task?.owner ? [task.owner] : [];
}

/** Makes no list, as it runs for thousands of tasks at every draw. */
export const isMember = (task: Owned | undefined, staffId: string): boolean =>
  task?.owners?.length ? task.owners.includes(staffId) : !!task?.owner && task.owner === staffId;
