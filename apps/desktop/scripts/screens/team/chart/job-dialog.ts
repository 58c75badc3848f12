import type { EnumOf, OrgJob, OrgUnit, Staff } from "../../../../../../contracts";
import { html, type Markup, nothing } from "../../../base/html";
import { 조사 } from "../../../base/korean";
import { hooks } from "../../../core/hooks";
import { change, saveText } from "../../../core/records/save";
import { DB, find, S } from "../../../core/store";
import { ORG_RANK, orgOf, orgRankOf } from "../../../domain/team/org";
import { av } from "../../../pieces/people";
import { recordSheet } from "../../../pieces/record-sheet";
import { type Actions, wireActions } from "../../../ui/hand/actions";
import { askOk, askText, FOR_GOOD } from "../../../ui/layers/ask";
import { closeButton, closeModal, sheetNow } from "../../../ui/layers/sheet";
import { toast } from "../../../ui/layers/toast";
import { assign, jobOf, setDriver, setRank, unassign } from "./changes";

const RANKS = Object.entries(ORG_RANK) as [EnumOf<"orgRank">, string][];

function duties(unit: OrgUnit, job: OrgJob, staffId: string): Markup {
  const now = orgRankOf(unit, staffId);
  const drives = job.pm === staffId;
  const ranks = RANKS.map(
    ([rank, label]) =>
      html`<button type="button" class="seg-b ${rank === now && "on"}" data-a="rank-${rank}" aria-pressed="${String(rank === now)}">${label}</button>`,
  );
  return html`<span class="job-r"><span class="seg" role="group" aria-label="직급">${ranks}</span><button type="button" class="chip sm ${drives && "on"}" data-a="driver" aria-pressed="${String(drives)}" title="${drives ? "PM 지정을 풉니다" : "이 일의 PM 으로 지정합니다"}">PM</button></span>`;
}

function personLine(unit: OrgUnit, job: OrgJob, { id, name, role }: Staff): Markup {
  const on = job.who.includes(id);
  const others = new Set(orgOf(id).map((post) => post.unit.id));
  others.delete(unit.id);
  return html`<li class="job-p ${on && "on"}" data-id="${id}">
    <button type="button" class="it tap" data-a="toggle" aria-pressed="${String(on)}">${av(id)}<span class="grow">
      <span class="it-t job-n">${name}${others.size > 0 && html`<span class="tag" title="다른 부서 ${others.size}곳도 맡고 있어요">겸</span>`}</span><span class="it-s">${role}</span></span></button>
    ${on && duties(unit, job, id)}</li>`;
}

function dialogView(unit: OrgUnit, job: OrgJob | undefined): Markup {
  if (!job) return nothing;
  const toTask = job.who.length > 0 && hooks.taskModal && hooks.taskReqModal;
  return html`<h2 class="mdl-t">${job.n}</h2><p class="mdl-s">${unit.n} · 동그라미를 눌러 넣고 빼세요</p>
    <ul class="job-l">${DB.staff.map((person) => personLine(unit, job, person))}</ul>
    <div class="mdl-f"><button type="button" class="btn quiet danger" data-a="delete">이 일 삭제</button><button type="button" class="btn quiet left" data-a="rename">이름 바꾸기</button>
      ${toTask && html`<button type="button" class="btn" data-a="task">업무로 만들기</button>`}${closeButton()}</div>`;
}

async function removeJob(unitId: string, jobId: string): Promise<void> {
  const name = jobOf(find("org", unitId), jobId)?.n;
  const sheet = sheetNow();
  const question = `${조사(`"${name}"`, "을")} 삭제할까요?`;
  if (!(await askOk(question, { desc: FOR_GOOD, ok: "삭제", danger: true }))) return;
  closeModal(sheet);
  const outcome = await change("org", unitId, (unit) => {
    unit.jobs = unit.jobs.filter(({ id }) => id !== jobId);
  });
  toast(saveText(outcome, "삭제했어요", "서버가 받지 않아 지우지 못했어요"));
}

async function renameJob(unitId: string, jobId: string): Promise<void> {
  const name = await askText("하는 일", jobOf(find("org", unitId), jobId)?.n, { ok: "저장" });
  if (!name) return;
  const outcome = await change("org", unitId, (unit) => {
    const job = jobOf(unit, jobId);
    if (job) job.n = name;
  });
  toast(saveText(outcome, "", "서버가 받지 않아 저장하지 못했어요"));
}

/** Work for whoever drives the job: a task of one's own, or a request to a colleague. */
function makeTask(unitId: string, jobId: string): void {
  const unit = find("org", unitId);
  const job = jobOf(unit, jobId);
  const to = job?.who.find((id) => id === job.pm) ?? job?.who[0];
  if (!unit || !job || !to) return;
  const text = `${unit.n} · ${job.n}`;
  closeModal();
  if (to === S.me) hooks.taskModal?.(null, { text });
  else hooks.taskReqModal?.({ text, to });
}

/** Who does a job, in which rank, and who drives it. */
export function jobModal(unitId: string, jobId: string): void {
  const ranks: Actions = Object.fromEntries(
    RANKS.map(([rank]) => [`rank-${rank}`, (staffId: string) => void setRank(unitId, staffId, rank)]),
  );
  recordSheet("org", unitId, {
    view: (unit) => dialogView(unit, jobOf(unit, jobId)),
    wire(root, _, signal) {
      // A colleague has deleted the job.
      if (!jobOf(find("org", unitId), jobId)) {
        closeModal();
        toast("그 일을 찾을 수 없어요");
        return;
      }
      const toggle = (staffId: string): void => {
        const isOn = jobOf(find("org", unitId), jobId)?.who.includes(staffId);
        void (isOn ? unassign : assign)(unitId, jobId, staffId);
      };
      wireActions(
        root,
        {
          ...ranks,
          toggle,
          driver: (staffId) => void setDriver(unitId, jobId, staffId),
          delete: () => void removeJob(unitId, jobId),
          rename: () => void renameJob(unitId, jobId),
          task: () => makeTask(unitId, jobId),
        },
        signal,
      );
    },
  });
}
