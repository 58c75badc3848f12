import type { Staff, Task } from "../../../../contracts";
import { find } from "./store";

const nobody = (): Staff => ({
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
});

/** The person of a staff id. Somebody who has left, or an empty id, is shown as "—" and may do what a member may. */
export const staffOf = (id: string | null | undefined): Staff => find("staff", id) ?? nobody();

/** Everybody who works on a task. */
export function taskMembers(task: Pick<Task, "owner" | "owners"> | undefined): string[] {
  if (task?.owners?.length) return task.owners;
  return task?.owner ? [task.owner] : [];
}

export const isMember = (task: Pick<Task, "owner" | "owners"> | undefined, staffId: string): boolean =>
  taskMembers(task).includes(staffId);
