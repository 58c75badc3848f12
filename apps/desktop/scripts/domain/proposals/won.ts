import type { Project, Proposal, Task } from "../../../../../contracts";
import { worstOf } from "../../../backend/outcome";
import { addDays, today } from "../../base/dates";
import { isPM } from "../../core/access";
import { pushNote } from "../../core/notes";
import { inCharge, workerFor } from "../../core/people";
import { overBreaks } from "../../core/records/over-breaks";
import { readAgain } from "../../core/records/read-again";
import { changeAll, claim, type Outcome, stands, untilDone } from "../../core/records/save";
import { addTogether, takeBackAdded } from "../../core/records/save-many";
import { DB, find, S } from "../../core/store";
import { newAct } from "../acts";
import { newProject } from "../projects/projects";
import { newTask } from "../tasks/task";
import { makerOf, PP_STEPS } from "./proposal";

/** The first piece is due in two weeks, each further one a week later; its steps lie two days apart. */
const FIRST_STEP = 4;
const STEP = 2;
const FIRST_PIECE = 14;
const PIECE = 7;

/** One project for each piece, with its usual steps as tasks. */
export function workOf(proposal: Proposal, now = today()): { project: Project; tasks: Task[] }[] {
  const { id, brand, crm } = proposal;
  const owner = workerFor(inCharge(proposal));
  return proposal.blocks.map((block, at) => {
    const project = newProject({
      ...makerOf(block),
      title: `${brand} · ${block.title}`,
      brand,
      crm,
      assignee: owner,
      due: addDays(now, FIRST_PIECE + PIECE * at),
      note: `제안서에서 생성 · ${block.title}`,
      fromProp: id,
    });
    const tasks = PP_STEPS.map((step, n) =>
      newTask({
        text: `${brand} ${block.title} · ${step}`,
        owner,
        proj: project.id,
        start: now,
        due: addDays(now, FIRST_STEP + PIECE * at + STEP * n),
        prio: n ? "normal" : "high",
      }),
    );
    return { project, tasks };
  });
}

function tell(proposal: Proposal, count: number): void {
  const owner = inCharge(proposal);
  for (const { id } of DB.staff)
    if (id !== S.me && (id === owner || isPM(id)))
      pushNote(id, {
        title: "제안 수주 · 제작 착수",
        desc: `${proposal.brand} · ${count}개 프로젝트`,
        go: "sched",
      });
}

interface Begun {
  /** "gone" also when a colleague has made the projects meanwhile: `why` tells. */
  outcome: Outcome;
  projects: number;
  tasks: number;
  why?: string;
}

const MADE = "이미 이 제안서로 프로젝트를 만들었어요";

async function begin(id: string): Promise<Begun> {
  const nothing = { projects: 0, tasks: 0 };
  try {
    await readAgain({ proposals: [id] });
  } catch {
    const why = "서버에서 최신 내용을 읽지 못해 만들지 않았어요 — 잠시 뒤 다시 해 주세요";
    return { ...nothing, outcome: "refused", why };
  }
  const proposal = find("proposals", id);
  if (!proposal) return { ...nothing, outcome: "gone" };
  if (proposal.spawned) return { ...nothing, outcome: "gone", why: MADE };

  const work = workOf(proposal);
  const projects = work.map(({ project }) => project);
  // First and alone: tasks of a project that was refused would be left pointing at nothing.
  const added = await addTogether("projects", projects);
  if (added === "refused") return { ...nothing, outcome: "refused" };
  let claimed = await claim("proposals", id, (one) => {
    const isFree = !one.spawned;
    one.spawned = true;
    return isFree;
  });
  if (claimed === "late") {
    // However long that takes: whoever decided without the answer would make a colleague's projects once more.
    await overBreaks(() => readAgain({ projects: "all" })).catch(() => {});
    const own = new Set(projects.map((project) => project.id));
    // The browser has sent the claim twice by itself: nobody else has made any.
    if (!DB.projects.some((one) => one.fromProp === id && !own.has(one.id))) claimed = "taken";
  }
  if (claimed === "late" || !stands(claimed)) {
    await takeBackAdded("projects", projects);
    return claimed === "late" ? { ...nothing, outcome: "gone", why: MADE } : { ...nothing, outcome: claimed };
  }
  const tasks = work.flatMap((one) => one.tasks);
  const outcome = await changeAll((step) => {
    if (tasks.length) step.add("tasks", tasks);
    if (proposal.crm)
      step.add(
        "acts",
        newAct("memo", {
          crm: proposal.crm,
          title: "제작 착수",
          desc: `${projects.length}개 프로젝트 생성`,
        }),
      );
  });
  tell(proposal, projects.length);
  return { outcome: worstOf([added, claimed, outcome]), projects: projects.length, tasks: tasks.length };
}

/** Makes the work of a won proposal, once. Nothing follows from projects that the server has refused. */
export const ppSpawn = (id: string): Promise<Begun> => untilDone(begin(id));
