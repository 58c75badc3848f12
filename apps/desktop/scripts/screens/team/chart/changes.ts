import type { EnumOf, OrgJob, OrgUnit } from "../../../../../../contracts";
import { newId } from "../../../../../../contracts/ids";
import { newRecord } from "../../../../../../contracts/new-record";
import { 조사 } from "../../../base/korean";
import { PERMS, type Perm } from "../../../core/access";
import { staffOf } from "../../../core/people";
import { findOrTell } from "../../../core/records/missing";
import { add, change, changeAll, type Step, saveText } from "../../../core/records/save";
import { find } from "../../../core/store";
import { trashWarning } from "../../../core/trash/list";
import {
  ceoId,
  ORG_RANK,
  orgAbove,
  orgKids,
  orgLeadOf,
  orgPath,
  orgPeople,
  orgRankOf,
} from "../../../domain/team/org";
import { throwAway } from "../../../domain/trash/throw-away";
import { askOk } from "../../../ui/layers/ask";
import { toast } from "../../../ui/layers/toast";

/** What is done to departments, their jobs and their people. Each looks its records up when it acts. */
export const jobOf = (unit: OrgUnit | undefined, jobId: string): OrgJob | undefined =>
  unit?.jobs?.find(({ id }) => id === jobId);

const join = (job: OrgJob | undefined, staffId: string): void => {
  if (job && !job.who?.includes(staffId)) job.who = [...(job.who ?? []), staffId];
};

/** Rights only ever rise with a post: whoever leaves it keeps what a PM can take back on their record. */
function raise(step: Step, staffId: string, perm: Perm): void {
  step.conclude("staff", staffId, (person) => {
    if (person.perm === "member") person.perm = perm;
  });
}

export async function assign(unitId: string, jobId: string, staffId: string): Promise<void> {
  const unit = find("org", unitId);
  const job = jobOf(unit, jobId);
  if (!unit || !job || job.who?.includes(staffId)) return;
  const raised = unit.perm && unit.perm !== "member" && find("staff", staffId)?.perm === "member";
  const { perm } = unit;
  const name = find("staff", staffId)?.name ?? "";
  const said = raised
    ? `${name} 님을 ${unit.n} · ${job.n} 에 배정하고 ${PERMS[perm]} 권한을 줬어요`
    : `${name} 님을 ${job.n} 에 배정했어요`;
  const outcome = await changeAll((step) => {
    step.change("org", unitId, (one) => join(jobOf(one, jobId), staffId));
    if (raised) raise(step, staffId, perm);
  });
  toast(saveText(outcome, said));
}

/** The rank stays noted, and counts again when the person comes back to a job there. */
export async function unassign(unitId: string, jobId: string, staffId: string): Promise<void> {
  const outcome = await change("org", unitId, (unit) => {
    const job = jobOf(unit, jobId);
    if (!job) return;
    job.who = job.who.filter((id) => id !== staffId);
    if (job.pm === staffId) job.pm = null;
  });
  toast(saveText(outcome, ""));
}

const HEAD_RANKS = ["head", "div", "lead"] as const;

/**
 * Leave goes to the first of equals. So the new head comes first in the department, with the rank of whoever has led it:
 * nobody else's has to change. Only the head of the company stays above.
 */
export async function makeLead(unitId: string, staffId: string): Promise<void> {
  const unit = find("org", unitId);
  if (!unit) return;
  const led = orgRankOf(unit, orgLeadOf(unit) ?? "");
  const rank = HEAD_RANKS.find((one) => one === led) ?? HEAD_RANKS[orgPath(unit).length] ?? "lead";
  const raised = unit.perm === "lead" && find("staff", staffId)?.perm === "member";
  const outcome = await changeAll((step) => {
    step.change("org", unitId, (one) => {
      if (!one.jobs?.length) one.jobs = [{ id: newId(), n: "부서 총괄", who: [], pm: null }];
      const [first] = one.jobs;
      if (first) first.who = [staffId, ...first.who.filter((id) => id !== staffId)];
      one.ranks = { ...one.ranks, [staffId]: rank };
    });
    if (raised) raise(step, staffId, "lead");
  });
  const said = `${staffOf(staffId).name} 님을 ${unit.n} ${조사(ORG_RANK[rank], "로")} 세웠어요`;
  toast(saveText(outcome, said));
}

export async function setRank(unitId: string, staffId: string, rank: EnumOf<"orgRank">): Promise<void> {
  const head = ceoId();
  if (rank === "ceo" && head && head !== staffId) {
    toast(`대표는 한 분만 지정할 수 있어요 · 지금은 ${staffOf(head).name}님이에요`);
    return;
  }
  const outcome = await change("org", unitId, (unit) => {
    unit.ranks = { ...unit.ranks, [staffId]: rank };
  });
  toast(saveText(outcome, ""));
}

/** Makes a person the one who drives a job, or takes that back. */
export async function setDriver(unitId: string, jobId: string, staffId: string): Promise<void> {
  const outcome = await change("org", unitId, (unit) => {
    const job = jobOf(unit, jobId);
    if (job) job.pm = job.pm === staffId ? null : staffId;
  });
  toast(saveText(outcome, ""));
}

export async function addJob(unitId: string, name: string): Promise<void> {
  const outcome = await change("org", unitId, (unit) => {
    unit.jobs = [...(unit.jobs ?? []), { id: newId(), n: name, who: [], pm: null }];
  });
  toast(saveText(outcome, ""));
}

export async function addUnit(parent: string | null, name: string): Promise<void> {
  toast(saveText(await add("org", newRecord("org", { parent, n: name, perm: "member" })), ""));
}

/** Whether a department may stand under another: not under itself, nor under what is below it. */
export const mayStandUnder = (unitId: string, parent: OrgUnit): boolean =>
  parent.id !== unitId && !orgPath(parent).some(({ id }) => id === unitId);

export async function moveOrg(unitId: string, parentId: string | null): Promise<void> {
  const unit = find("org", unitId);
  const parent = find("org", parentId);
  if (!unit || (parentId && !parent)) return;
  if (parent && !mayStandUnder(unitId, parent)) {
    toast(parentId === unitId ? "자기 아래로는 옮길 수 없어요" : "자기 아래 부서로는 옮길 수 없어요");
    return;
  }
  if ((orgAbove(unit)?.id ?? null) === parentId) return;
  const outcome = await change("org", unitId, (one) => {
    one.parent = parentId;
  });
  const said = parent
    ? `${조사(unit.n, "을")} ${parent.n} 아래로 옮겼어요`
    : `${조사(unit.n, "을")} 최상위로 옮겼어요`;
  toast(saveText(outcome, said));
}

/** What stands below a deleted department moves up by one; its people stay on the roster. */
export async function delOrg(unitId: string): Promise<void> {
  const shown = findOrTell("org", unitId);
  if (!shown) return;
  const [below, people] = [orgKids(unitId).length, orgPeople(shown).length];
  const lines = [
    below && `아래 부서 ${below}개는 한 단 위로 올라갑니다`,
    people && `배정된 ${people}명은 직원 명부에 그대로 남아요`,
    trashWarning({ org: shown }),
  ];
  const desc = lines.filter(Boolean).join("\n");
  const question = `${조사(`"${shown.n}"`, "을")} 삭제할까요?`;
  if (!(await askOk(question, { desc, ok: "삭제", danger: true }))) return;
  const unit = findOrTell("org", unitId);
  if (!unit) return;
  const parent = orgAbove(unit)?.id ?? null;
  const kids = orgKids(unitId).map(({ id }) => id);
  const outcome = await throwAway({ kind: "org", label: unit.n, contents: { org: unit } }, (step) => {
    if (kids.length)
      step.conclude("org", kids, (kid) => {
        if (kid.parent === unitId) kid.parent = parent;
      });
    step.remove("org", unitId);
  });
  toast(saveText(outcome, `${조사(unit.n, "을")} 삭제했어요`, "서버가 받지 않아 지우지 못했어요"));
}
