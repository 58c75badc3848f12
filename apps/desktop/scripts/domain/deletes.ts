import type { Brand, Project, Sketch, Task } from "../../../../contracts";
import { may } from "../core/access";
import { changeEach, type Outcomes, readAnew, type Step } from "../core/save";
import { type Collection, DB, find, type RecordOf, type Records } from "../core/store";
import { trash, trashPush, trashWarning } from "../core/trash/list";
import { askDel, type DeleteQuestion } from "../ui/layers/ask";
import { busy } from "../ui/layers/busy";
import { markGcalDeleted } from "./calendar";
import { BOARD_STAYS, closeBoards, lastOf, mayHaveBoard } from "./campaigns/closing";
import { HELD, projEmpty } from "./projects/projects";
import { skItems } from "./sketches/sketches";

/**
 * The only roads by which sketches, tasks, projects and advertisers are deleted: each takes along what would be
 * left pointing at nothing, and keeps a copy in the trash. Records are passed by the screens as they were shown;
 * what is deleted is the record of that id.
 */
interface Deleted {
  /** Collections that the server has not taken yet, for `delMsg`. */
  fail: Collection[];
  /** Nothing was deleted, and why. */
  why?: string;
}

const NOT_READ = "서버에서 최신 내용을 읽지 못해 지우지 않았어요 — 잠시 뒤 다시 해 주세요";
const NOT_ALLOWED = "지울 수 없는 항목이 함께 걸려 있어요 — 담당자나 PM에게 부탁해 주세요";

const failures = (outcomes: Outcomes): Collection[] =>
  (Object.keys(outcomes) as Collection[]).filter((name) => outcomes[name] !== "taken");

const ids = (records: readonly { id: string }[]): string[] => records.map(({ id }) => id);

/**
 * The question before every delete. It promises that things can be brought back only where this device can keep a
 * copy of them: name what the trash will get.
 */
export const askDelete = (
  what: string,
  copy: Record<string, unknown>,
  question: DeleteQuestion = {},
): Promise<boolean> => askDel(what, { ...question, keep: trashWarning(copy) || question.keep });

/** Usually the look is over sooner, and a cover would only flash. */
const SLOW_MS = 400;

/** A page may be from this morning: what hangs on a record is looked up as it is now. */
async function readAll(names: readonly Collection[]): Promise<boolean> {
  let covered = false;
  const slow = setTimeout(() => {
    covered = true;
    busy.on("삭제하는 중", "지우기 전에 최신 내용을 읽고 있어요");
  }, SLOW_MS);
  const reads = await Promise.allSettled(names.map(readAnew));
  clearTimeout(slow);
  if (covered) busy.off();
  return reads.every(({ status }) => status === "fulfilled");
}

/** Removes records, and names the collection only when there were any. */
function removeAll(step: Step, name: Collection, records: readonly { id: string }[]): void {
  if (records.length) step.remove(name, ids(records));
}

function unlink<C extends Collection>(
  step: Step,
  name: C,
  records: readonly RecordOf<C>[],
  key: "crm" | "proj" | "task",
): void {
  if (records.length) step.change(name, ids(records), (record) => void Reflect.set(record, key, null));
}

/** The calendar follows once the records are really gone; what the server refused to delete keeps its event. */
function dropEvents(name: "tasks" | "projects", records: readonly (Task | Project)[]): void {
  for (const { id, gcalId } of records) if (!find(name, id)) markGcalDeleted(gcalId);
}

export async function delSketches(sketchIds: readonly string[]): Promise<Deleted & { n: number }> {
  const gone = DB.sketches.filter(({ id }) => sketchIds.includes(id));
  if (!gone.length) return { n: 0, fail: [] };
  trash.pushTogether("sketches", gone, ([first, ...others]) =>
    others.length ? `스케치 ${others.length + 1}개` : first?.t || "(내용 없음)",
  );
  const outcomes = await changeEach((step) => {
    for (const id of new Set(gone.map(({ used }) => used))) {
      const task = find("tasks", id);
      const items = task && skItems(task);
      const lost = new Set(gone.flatMap((note) => items?.get(note.id) ?? []));
      if (!task || !lost.size) continue;
      step.change("tasks", task.id, (one) => {
        one.subs = one.subs.filter((item) => !lost.has(item));
      });
    }
    removeAll(step, "sketches", gone);
  });
  return { n: gone.length, fail: failures(outcomes) };
}

/** Nothing else hangs on the task's project. */
const isLast = ({ id, proj }: Task): boolean =>
  !!proj && projEmpty(proj, { ...DB, tasks: DB.tasks.filter((other) => other.id !== id) });

/** What goes along with a task: its sketches, and a project that is empty then, where the person may delete that. */
export function goesWith(task: Task): { sketches: Sketch[]; project?: Project } {
  const sketches = DB.sketches.filter(({ used }) => used === task.id);
  const project = isLast(task) ? find("projects", task.proj) : undefined;
  return project && may("delete", "projects", project) ? { sketches, project } : { sketches };
}

export async function delTask(
  shown: Pick<Task, "id"> | undefined,
): Promise<(Deleted & { un: number; f: number }) | undefined> {
  if (!shown) return undefined;
  const nothing = { un: 0, f: 0, fail: [] };
  const before = find("tasks", shown.id);
  if (!before) return nothing;
  // A colleague may have hung something on the project since.
  if (isLast(before) && !(await readAll(["projects", "sketches", ...HELD])))
    return { ...nothing, why: NOT_READ };

  const task = find("tasks", shown.id);
  if (!task) return nothing;
  if (!may("delete", "tasks", task)) return { ...nothing, why: NOT_ALLOWED };
  const { sketches, project } = goesWith(task);
  const files = DB.files.filter((file) => file.task === task.id);
  trashPush("task", task.text || "(제목 없음)", { ...(project && { project }), task, sketches });
  const outcomes = await changeEach((step) => {
    removeAll(step, "sketches", sketches);
    unlink(step, "files", files, "task");
    step.remove("tasks", task.id);
    if (project) step.remove("projects", project.id);
  });
  dropEvents("tasks", [task]);
  if (project) dropEvents("projects", [project]);
  return { un: sketches.length, f: files.length, fail: failures(outcomes) };
}

/** What is deleted with a project, as the trash gets it. */
export type ProjectContents = Pick<Records, "tasks" | "sketches" | "scripts" | "contracts" | "campaigns"> & {
  project: Project;
};

/**
 * `sure` is asked once everything was read anew and may be deleted: with what goes along, and how many signed contracts
 * stay. Nothing comes back when the person would rather not.
 */
export async function delProject(
  shown: Pick<Project, "id"> | undefined,
  sure?: (contents: ProjectContents, signed: number) => Promise<boolean>,
): Promise<(Deleted & { n: number; sk: number }) | undefined> {
  if (!shown) return undefined;
  const nothing = { n: 0, sk: 0, fail: [] };
  const walked = ["projects", "tasks", "sketches", "scripts", "contracts", "campaigns", "files"] as const;
  if (!(await readAll(walked))) return { ...nothing, why: NOT_READ };
  const project = find("projects", shown.id);
  if (!project) return nothing;

  const ofProject = ({ proj }: { proj?: string | null }) => proj === project.id;
  const tasks = DB.tasks.filter(ofProject);
  const scripts = DB.scripts.filter(ofProject);
  const campaigns = DB.campaigns.filter(ofProject);
  // A signed contract cannot be changed, so it stays as it is and goes on naming the project.
  const all = DB.contracts.filter(ofProject);
  const contracts = all.filter(({ status }) => status !== "signed");
  const allowed =
    may("delete", "projects", project) &&
    tasks.every((task) => may("delete", "tasks", task)) &&
    scripts.every((script) => may("delete", "scripts", script)) &&
    contracts.every((contract) => may("delete", "contracts", contract)) &&
    campaigns.every((round) => may("delete", "campaigns", round));
  if (!allowed) return { ...nothing, why: NOT_ALLOWED };

  const taskIds = new Set<string | null>(ids(tasks));
  const sketches = DB.sketches.filter(({ used }) => used !== null && taskIds.has(used));
  const payload = { project, tasks, sketches, scripts, contracts, campaigns };
  if (sure && !(await sure(payload, all.length - contracts.length))) return undefined;
  if ((await closeBoards(lastOf(campaigns))).length) return { ...nothing, why: BOARD_STAYS };
  trashPush("project", project.title || "(제목 없음)", payload);
  const outcomes = await changeEach((step) => {
    removeAll(step, "scripts", scripts);
    removeAll(step, "contracts", contracts);
    removeAll(step, "campaigns", campaigns);
    removeAll(step, "sketches", sketches);
    unlink(
      step,
      "files",
      DB.files.filter(({ task }) => taskIds.has(task)),
      "task",
    );
    unlink(step, "files", DB.files.filter(ofProject), "proj");
    removeAll(step, "tasks", tasks);
    step.remove("projects", project.id);
  });
  dropEvents("tasks", tasks);
  dropEvents("projects", [project]);
  return { n: tasks.length, sk: sketches.length, fail: failures(outcomes) };
}

/** One advertiser or several, in one step. The screens put them into the trash before they call this. */
export async function delCrm(shown: Pick<Brand, "id"> | readonly Pick<Brand, "id">[] | undefined): Promise<
  | (Deleted & {
      proj: number;
      prop: number;
      file: number;
      chan: number;
      act: number;
      /** Activities of colleagues: only they may change them, so they go on naming the advertiser. */
      stay: number;
    })
  | undefined
> {
  if (!shown) return undefined;
  const gone = new Set((Array.isArray(shown) ? shown : [shown]).map(({ id }: Pick<Brand, "id">) => id));
  const ofBrand = ({ crm }: { crm?: string | null }) => !!crm && gone.has(crm);
  const nothing = { proj: 0, prop: 0, file: 0, chan: 0, act: 0, stay: 0, fail: [] };
  if (DB.crm.some((brand) => gone.has(brand.id) && !may("delete", "crm", brand)))
    return { ...nothing, why: NOT_ALLOWED };
  // Without its advertiser no screen would find a board again.
  if ((await closeBoards([...gone].filter(mayHaveBoard))).length) return { ...nothing, why: BOARD_STAYS };
  const projects = DB.projects.filter(ofBrand);
  const proposals = DB.proposals.filter(ofBrand);
  const files = DB.files.filter(ofBrand);
  const channels = DB.channels.filter(ofBrand);
  const acts = DB.acts.filter(ofBrand);
  const own = acts.filter((act) => may("update", "acts", act));
  const counts = {
    proj: projects.length,
    prop: proposals.length,
    file: files.length,
    chan: channels.length,
    act: own.length,
    stay: acts.length - own.length,
  };
  const outcomes = await changeEach((step) => {
    unlink(step, "projects", projects, "crm");
    unlink(step, "proposals", proposals, "crm");
    unlink(step, "files", files, "crm");
    unlink(step, "channels", channels, "crm");
    unlink(step, "acts", own, "crm");
    step.remove("crm", [...gone]);
  });
  return { ...counts, fail: failures(outcomes) };
}
