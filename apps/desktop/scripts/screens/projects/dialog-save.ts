import type { Project } from "../../../../../contracts";
import { today } from "../../base/dates";
import { 조사 } from "../../base/korean";
import { hooks, type ProjectPreset } from "../../core/hooks";
import { staffOf } from "../../core/people";
import { keptFromGone } from "../../core/records/missing";
import { add, changeAll, changeEach, type Outcomes, saveText, stands } from "../../core/records/save";
import { type Collection, S } from "../../core/store";
import { newAct } from "../../domain/acts";
import { syncProjectToGCal, syncTaskToGCal } from "../../domain/calendar";
import { linkFile } from "../../domain/files/links";
import { newProject, PROJECT_PAPERS } from "../../domain/projects/projects";
import { newTask } from "../../domain/tasks/task";
import { tellAssigned } from "../../domain/tasks/tell";
import { brandOfChannel } from "../../domain/words";
import { closeModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import type { FirstTask } from "./first-tasks";
import type { Pull } from "./pull";
import { tellAssignee } from "./tell";

/** What the dialog's fields hold when they are stored. */
export type ProjectForm = Pick<
  Project,
  "title" | "crm" | "brand" | "channel" | "assignee" | "due" | "status" | "note"
>;

/** What else a new project begins with. */
interface Beginnings {
  preset: ProjectPreset;
  tasks: readonly FirstTask[];
  picked: ReturnType<Pull["picked"]>;
  files: readonly File[];
}

const aboutAssigning = ({ id, crm, title, assignee }: Project, what: string) =>
  newAct("assign", { crm, proj: id, title: what, desc: `${title} → ${staffOf(assignee).name}` });

/** Stores what was changed in the dialog, over whatever colleagues have changed meanwhile. */
export async function saveProject(before: Project, typed: Partial<ProjectForm>): Promise<void> {
  const { id } = before;
  const changes: Partial<Project> = { ...typed };
  if ("channel" in typed) changes.bm = brandOfChannel(typed.channel ?? null) ?? null;
  const after = { ...before, ...changes };
  const edit = (project: Project): void => void Object.assign(project, changes);
  if (keptFromGone("projects", before, edit)) return;
  const isGiven = "assignee" in changes;
  const outcome = await changeAll((step) => {
    step.change("projects", id, edit);
    step.add("acts", aboutAssigning(after, isGiven ? "담당자 변경" : "배정 수정"));
  });
  if (!stands(outcome)) {
    toast(saveText(outcome, ""));
    return;
  }
  void syncProjectToGCal({ id });
  if (isGiven) tellAssignee(after);
  toast(saveText(outcome, "수정했습니다"));
}

/** The sheet of uploads opens when this one has gone. */
const SHEET_GONE_MS = 260;

/** The project goes to the server first: what belongs to it would be left pointing at nothing if it were refused. */
export async function createProject(
  typed: ProjectForm,
  { preset, tasks: firsts, picked, files }: Beginnings,
  sheet: HTMLElement,
): Promise<void> {
  const project = newProject({
    ...preset,
    ...typed,
    bm: brandOfChannel(typed.channel) ?? null,
    pm: S.me,
  });
  const { id: proj, title, due, assignee } = project;
  const added = await add("projects", project);
  if (added === "refused") return;
  closeModal(sheet);

  const start = today();
  const tasks = firsts.map(({ text, owner }) => newTask({ text, proj, owner, start, due: due ?? start }));
  const outcomes = await changeEach((step) => {
    if (tasks.length) step.add("tasks", tasks);
    if (picked.file.length) step.change("files", picked.file, (file) => linkFile(file, { proj }));
    for (const kind of ["script", "prop", "ct"] as const)
      if (picked[kind].length)
        step.change(PROJECT_PAPERS[kind], picked[kind], (paper) => {
          paper.proj = proj;
        });
    step.add("acts", aboutAssigning(project, "프로젝트 배정"));
  });
  void syncProjectToGCal(project);
  tellAssignee(project);
  if (isIn(outcomes, "tasks"))
    for (const task of tasks) {
      void syncTaskToGCal(task);
      tellAssigned(task.text, [task.owner], title);
    }
  if (files.length) setTimeout(() => hooks.classifyFor?.({ proj }, files), SHEET_GONE_MS);

  const taken = (name: Collection, count: number): number => (isIn(outcomes, name) ? count : 0);
  const papers =
    taken("scripts", picked.script.length) +
    taken("proposals", picked.prop.length) +
    taken("contracts", picked.ct.length);
  const parts = [
    [taken("tasks", tasks.length), "업무", "건"],
    [taken("files", picked.file.length), "자료", "개"],
    [papers, "서류", "건"],
    [files.length, "파일", "개"],
  ].flatMap(([count, name, unit]) => (count ? `${name} ${count}${unit}` : []));
  const who = `${staffOf(assignee).name}님에게 배정`;
  const waiting = [added, ...Object.values(outcomes)].includes("waiting");
  toast(
    saveText(
      waiting ? "waiting" : "taken",
      parts.length ? `${who}하고 ${조사(parts.join(" · "), "을")} 넣었어요` : `${who}했어요`,
    ),
  );
}

const isIn = (outcomes: Outcomes, name: Collection): boolean => stands(outcomes[name] ?? "gone");
