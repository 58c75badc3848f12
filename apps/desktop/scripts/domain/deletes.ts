import type { Brand, Contract, Project, Script, Sketch, Task } from "../../../../contracts";
import { copyOf, same } from "../../backend/merge";
import { may } from "../core/access";
import { changeEach, type Outcomes, readAnew, type Step } from "../core/records/save";
import { isUnread, sync } from "../core/records/sync";
import { untilComplete } from "../core/records/until-complete";
import { type Collection, DB, find, type RecordOf, type Records } from "../core/store";
import { trash, trashHasRoom, trashWarning } from "../core/trash/list";
import type { Beside } from "../core/trash/shelf";
import { askDel, type DeleteQuestion } from "../ui/layers/ask";
import { whileSlow } from "../ui/layers/busy";
import { BOARD_STAYS, brandsLeftWithoutRounds, closeBoards, mayHaveBoard } from "./campaigns/closing";
import { HELD_BY_PROJECT, projEmpty } from "./projects/projects";
import { subsWithout } from "./sketches/sketches";
import { type TrashCopy, withCopy, withNotes } from "./trash/throw-away";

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

export const NOT_READ = "서버에서 최신 내용을 읽지 못해 지우지 않았어요 — 잠시 뒤 다시 해 주세요";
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

/**
 * For deletes that need no question, since the trash keeps a copy: asks after all where this device has no
 * room for it.
 */
export const mayGo = async (what: string, copy: Record<string, unknown>): Promise<boolean> =>
  trashHasRoom(copy) || askDelete(what, copy);

/** A page may be from this morning: what hangs on a record is looked up as it is now. */
async function readAll(names: readonly Collection[]): Promise<boolean> {
  const reading = Promise.allSettled(names.map(readAnew));
  const reads = await whileSlow("삭제하는 중", "지우기 전에 최신 내용을 읽고 있어요", reading);
  return reads.every(({ status }) => status === "fulfilled");
}

/** Removes records, and names the collection only when there were any. */
function removeAll(step: Step, name: Collection, records: readonly { id: string }[]): void {
  if (records.length) step.remove(name, ids(records));
}

/** Cuts the links of these records to what goes, and leaves those that a colleague has linked elsewhere since. */
function unlink<C extends Collection>(
  step: Step,
  name: C,
  key: "crm" | "proj" | "task",
  gone: ReadonlySet<unknown>,
  among: readonly RecordOf<C>[] = DB[name] as RecordOf<C>[],
): void {
  const linked = among.filter((record) => gone.has(Reflect.get(record, key)));
  if (linked.length)
    step.conclude(name, ids(linked), (record) => {
      if (gone.has(Reflect.get(record, key))) Reflect.set(record, key, null);
    });
}

/** For a question that is put once more. */
export const CHANGED_MEANWHILE = "그 사이 다른 분이 고치거나 더한 것이 있어요 — 한 번 더 확인해 주세요.";

type Contents = Readonly<Record<string, { id: string } | readonly { id: string }[] | undefined>>;
const recordsIn = (contents: Contents | undefined): { id: string }[] =>
  Object.values(contents ?? {}).flatMap((one) => one ?? []);

/** Asks a person whether all this may go; `isAgain` when it is no longer what they were asked about before. */
type Sure<C> = (contents: C, isAgain: boolean) => Promise<boolean>;

/**
 * Looks up what goes, and asks until the answer is about just that: colleagues may add to it, or go on writing in it,
 * while a question stands. A text says why nothing may go, and nothing comes back when the person would rather not.
 */
async function agreed<C extends Contents>(
  lookUp: (isSure: boolean) => Promise<C | string>,
  sure?: Sure<C>,
): Promise<C | string | undefined> {
  for (let asked: C | undefined; ; ) {
    const now = await lookUp(!!asked || !sure);
    if (typeof now === "string") return now;
    const known = new Map(recordsIn(asked).map((record) => [record.id, record]));
    const isAgreed = !!asked && recordsIn(now).every((record) => same(known.get(record.id), record));
    if (!sure || isAgreed) {
      // What was read just now is what they have agreed to.
      sync().look();
      return now;
    }
    if (!(await sure(now, !!asked))) return undefined;
    asked = copyOf(now);
  }
}

export async function delSketches(sketchIds: readonly string[]): Promise<Deleted & { n: number }> {
  if (isUnread("tasks") && !(await untilComplete(["tasks"]))) return { n: 0, fail: [], why: NOT_READ };
  const gone = DB.sketches.filter(({ id }) => sketchIds.includes(id));
  if (!gone.length) return { n: 0, fail: [] };
  const label = ([first, ...others]: readonly Sketch[]): string =>
    others.length ? `스케치 ${others.length + 1}개` : first?.t || "(내용 없음)";
  const keep = (beside: Beside): void => void trash.pushTogether("sketches", gone, label, beside);
  const outcomes = await withNotes(changeEach, { sketches: gone }, keep, (step) => {
    for (const id of new Set(gone.map(({ used }) => used))) {
      const task = find("tasks", id);
      if (!task || subsWithout(task, gone).length === task.subs.length) continue;
      step.change("tasks", task.id, (one) => {
        one.subs = subsWithout(one, gone);
      });
    }
    removeAll(step, "sketches", gone);
  });
  return { n: gone.length, fail: failures(outcomes) };
}

/** Whatever may name a task, or its project. */
const NAMES_TASK = ["sketches", "projects", ...HELD_BY_PROJECT] as const;

/** Nothing else hangs on the task's project. */
const isLast = ({ id, proj }: Task): boolean =>
  !!proj && projEmpty(proj, { ...DB, tasks: DB.tasks.filter((other) => other.id !== id) });

/** What goes with a task: its sketches, and a project that is empty then, where the person may delete that. */
export interface TaskContents extends Record<string, Contents[string]> {
  task: Task;
  sketches: Sketch[];
  project?: Project;
}

function contentsOf(task: Task): TaskContents {
  const sketches = DB.sketches.filter(({ used }) => used === task.id);
  const project = isLast(task) ? find("projects", task.proj) : undefined;
  return { ...(project && may("delete", "projects", project) && { project }), task, sketches };
}

/** `goes` runs as the task leaves the screen, which may be long before the server has answered. */
export async function delTask(
  shown: Pick<Task, "id"> | undefined,
  sure?: Sure<TaskContents>,
  goes?: () => void,
): Promise<(Deleted & { un: number; f: number }) | undefined> {
  if (!shown) return undefined;
  const nothing = { un: 0, f: 0, fail: [] };
  // Where the lists are there already, nobody waits, and the task leaves the screen at once.
  if (NAMES_TASK.some(isUnread) && !(await untilComplete(NAMES_TASK))) return { ...nothing, why: NOT_READ };
  const { id } = shown;
  const contents = await agreed(async (isSure) => {
    const before = find("tasks", id);
    // A colleague may have hung something on the project since.
    if (isSure && before && isLast(before) && !(await readAll(["projects", "sketches", ...HELD_BY_PROJECT])))
      return NOT_READ;
    const task = find("tasks", id);
    if (!task) return "";
    return may("delete", "tasks", task) ? contentsOf(task) : NOT_ALLOWED;
  }, sure);
  if (contents === undefined) return undefined;
  if (typeof contents === "string") return contents ? { ...nothing, why: contents } : nothing;

  const { task, sketches, project } = contents;
  const files = DB.files.filter((file) => file.task === id);
  const copy = { kind: "task", label: task.text || "(제목 없음)", contents };
  goes?.();
  const outcomes = await withCopy(changeEach, copy, (step) => {
    removeAll(step, "sketches", sketches);
    unlink(step, "files", "task", new Set([id]));
    step.remove("tasks", id);
    if (project) step.remove("projects", project.id);
  });
  return { un: sketches.length, f: files.length, fail: failures(outcomes) };
}

/** What is deleted with a project, as the trash gets it. */
export type ProjectContents = Pick<Records, "tasks" | "sketches" | "scripts" | "contracts" | "campaigns"> & {
  project: Project;
};

const WALKED = ["projects", "tasks", "sketches", "scripts", "contracts", "campaigns", "files"] as const;

/** Signed contracts cannot be changed: they stay as they are, and go on naming the project. */
export const signedOf = (project: Pick<Project, "id">): Contract[] =>
  DB.contracts.filter(({ proj, status }) => proj === project.id && status === "signed");

async function projectContents(id: string): Promise<ProjectContents | string> {
  if (!(await readAll(WALKED))) return NOT_READ;
  const project = find("projects", id);
  if (!project) return "";
  const ofProject = ({ proj }: { proj?: string | null }) => proj === project.id;
  const tasks = DB.tasks.filter(ofProject);
  // One that was lent by another film stays there.
  const isLent = ({ id }: Script) => DB.campaigns.some((round) => round.script === id && !ofProject(round));
  const scripts = DB.scripts.filter((script) => ofProject(script) && !isLent(script));
  const campaigns = DB.campaigns.filter(ofProject);
  const contracts = DB.contracts.filter((one) => ofProject(one) && one.status !== "signed");
  const allowed =
    may("delete", "projects", project) &&
    tasks.every((task) => may("delete", "tasks", task)) &&
    scripts.every((script) => may("delete", "scripts", script)) &&
    contracts.every((contract) => may("delete", "contracts", contract)) &&
    campaigns.every((round) => may("delete", "campaigns", round));
  if (!allowed) return NOT_ALLOWED;

  const taskIds = new Set<string | null>(ids(tasks));
  const sketches = DB.sketches.filter(({ used }) => used !== null && taskIds.has(used));
  return { project, tasks, sketches, scripts, contracts, campaigns };
}

/** Nothing comes back when the person would rather not. */
export async function delProject(
  shown: Pick<Project, "id"> | undefined,
  sure?: Sure<ProjectContents>,
): Promise<(Deleted & { n: number; sk: number }) | undefined> {
  if (!shown) return undefined;
  const nothing = { n: 0, sk: 0, fail: [] };
  const contents = await agreed(() => projectContents(shown.id), sure);
  if (contents === undefined) return undefined;
  if (typeof contents === "string") return contents ? { ...nothing, why: contents } : nothing;

  const { project, tasks, sketches, scripts, contracts, campaigns } = contents;
  if ((await closeBoards(brandsLeftWithoutRounds(campaigns))).length) return { ...nothing, why: BOARD_STAYS };
  const copy = { kind: "project", label: project.title || "(제목 없음)", contents };
  const outcomes = await withCopy(changeEach, copy, (step) => {
    removeAll(step, "scripts", scripts);
    removeAll(step, "contracts", contracts);
    removeAll(step, "campaigns", campaigns);
    removeAll(step, "sketches", sketches);
    unlink(step, "scripts", "proj", new Set([project.id]));
    unlink(step, "files", "task", new Set(ids(tasks)));
    unlink(step, "files", "proj", new Set([project.id]));
    removeAll(step, "tasks", tasks);
    step.remove("projects", project.id);
  });
  return { n: tasks.length, sk: sketches.length, fail: failures(outcomes) };
}

/** Whatever may name an advertiser. */
const NAMES_BRAND = ["projects", "proposals", "files", "channels", "acts", "campaigns"] as const;

/** One advertiser or several, in one step. The trash gets what the screens give for it. */
export async function delCrm(
  shown: Pick<Brand, "id"> | readonly Pick<Brand, "id">[] | undefined,
  copy?: TrashCopy,
): Promise<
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
  if (!(await untilComplete(NAMES_BRAND))) return { ...nothing, why: NOT_READ };
  // Read again, or what a colleague has linked since would be left pointing at nothing. Without a line, what
  // is known has to do. Proposals are not read again at all, as that would take minutes.
  await readAll(["projects", "files", "channels"]);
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
  const work = (step: Step): void => {
    for (const name of ["projects", "proposals", "files", "channels"] as const)
      unlink(step, name, "crm", gone);
    unlink(step, "acts", "crm", gone, own);
    step.remove("crm", [...gone]);
  };
  const outcomes = await (copy ? withCopy(changeEach, copy, work) : changeEach(work));
  return { ...counts, fail: failures(outcomes) };
}
