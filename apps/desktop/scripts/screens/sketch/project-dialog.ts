import type { Task } from "../../../../../contracts";
import { addDays, today } from "../../base/dates";
import { html } from "../../base/html";
import { changeAll, type Step, saveText } from "../../core/records/save";
import { DB, find, S } from "../../core/store";
import { newProject } from "../../domain/projects/projects";
import { nameAfter } from "../../domain/sketches/names";
import { SK_GAP, SK_H, SK_W, skMine } from "../../domain/sketches/sketches";
import { myTask, nudgeReq } from "../../domain/tasks/own";
import { pickLink, recordField } from "../../pieces/pickers";
import { onSubmit } from "../../ui/fields/form";
import { wireActions } from "../../ui/hand/actions";
import { confetti } from "../../ui/layers/confetti";
import { closeButton, closeModal, openModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";
import { dropEmptyProject } from "./leave-project";
import { type NameQuestion, nameField, wireNaming } from "./naming";
import { chosen } from "./state";

const LONGEST = 16;
const USUAL_DAYS = 14;

const ABOUT: NameQuestion = {
  lead: "아래는 한 사람이 맡은 업무들이다. 이 업무들을 하나의 프로젝트로 묶을 이름을 짓는다.",
  rules: [
    "띄어쓰기를 포함해 18자 이내",
    "업무에 나온 낱말만 쓴다",
    "고객사나 브랜드 이름이 있으면 맨 앞에 둔다",
    "프로젝트는 업무보다 크다. 묶어서 이루려는 목적을 이름으로 삼는다",
    "한국어로만 쓴다",
  ],
  examples: [
    {
      parts: ["다솜하우스 영상 편집", "다솜하우스 썸네일 제작", "8월 업로드 일정 확인"],
      core: "다솜하우스의 8월 캠페인을 내보낸다",
      name: "다솜하우스 8월 캠페인",
    },
    {
      parts: ["메인 헤더·버튼 수정", "로그인 화면 정리"],
      core: "앱의 화면을 전체적으로 고친다",
      name: "앱 화면 개편",
    },
  ],
  heading: "업무",
  system: "너는 한국 회사에서 프로젝트 이름을 짓는 사람이다. 두 줄로만 답한다.",
  failed: "이름을 짓지 못했어요",
};

const COLUMNS = 3;
/** Room for a folded group and the gap to the next. */
const GROUP = { w: 200, h: 128 };

const tasksOf = (ids: readonly string[]): Task[] => ids.flatMap((id) => find("tasks", id) ?? []);

/** Two tasks or more become a new project, and lie side by side in its frame. */
export function skProject(taskIds: readonly string[]): void {
  const tasks = tasksOf(taskIds);
  const theirs = tasks.find((task) => !myTask(task));
  if (tasks.length < 2) toast("업무 두 개 이상을 골라주세요");
  else if (theirs) nudgeReq(theirs);
  else ask(tasks);
}

function ask(tasks: readonly Task[]): void {
  const texts = tasks.map(({ text }) => text);
  const moved = tasks.filter(({ proj }) => proj).length;
  const count = ({ subs }: Task) => `${subs.filter(({ done }) => done).length}/${subs.length}`;
  const sheet = openModal(
    html`<form>
    <h2 class="mdl-t">프로젝트로 묶기</h2>
    <p class="mdl-s">업무 ${tasks.length}개를 하나의 프로젝트로 묶어요</p>
    ${nameField("프로젝트 이름", nameAfter(texts[0] ?? "", texts.length, LONGEST), "예: 다솜하우스 8월 캠페인")}
    <label><span class="lbl">광고주 <span class="note">선택</span></span>${recordField("crm", null)}</label>
    <div class="lbl">묶일 업무 ${tasks.length}개${moved > 0 && ` · ${moved}개는 다른 프로젝트에서 옮겨와요`}</div>
    <ul class="checks sk-parts vscroll">${tasks.map(
      (task) =>
        html`<li class="check"><span class="grow">${task.text}</span>${task.subs?.length > 0 && html`<span class="note">${count(task)}</span>`}</li>`,
    )}</ul>
    <div class="mdl-f">${closeButton("취소", { asks: true })}<button class="btn pri" data-make>프로젝트 만들기</button></div>
  </form>`,
    true,
  );
  wireActions(sheet, { link: pickLink });
  wireNaming(sheet, ABOUT, texts);
  onSubmit(sheet, (field) => {
    const name = field("name");
    if (name)
      return void make(
        tasks.map(({ id }) => id),
        name,
        field("crm") || null,
        sheet,
      );
    toast("프로젝트 이름을 적어주세요");
    sheet.querySelector<HTMLElement>("#sk-name")?.focus();
  });
}

const smallest = (numbers: readonly (number | null | undefined)[]): number => {
  const known = numbers.filter((one) => typeof one === "number");
  return known.length ? Math.min(...known) : 24;
};
/** The place of one of many, in rows of three. */
const inRows = (at: number, w: number, h: number) => ({
  x: (at % COLUMNS) * w,
  y: Math.floor(at / COLUMNS) * h,
});

/** The tasks lie in rows from their own corner on, each with its notes. */
function lieDown(step: Step, tasks: readonly Task[], proj: string): void {
  const [left, top] = [smallest(tasks.map(({ rx }) => rx)), smallest(tasks.map(({ ry }) => ry))];
  tasks.forEach(({ id }, at) => {
    const { x, y } = inRows(at, GROUP.w, GROUP.h);
    step.change("tasks", id, (task) => {
      Object.assign(task, { proj, rx: left + x, ry: top + y });
    });
    skMine(DB.sketches.filter(({ used }) => used === id)).forEach((note, place) => {
      const beside = inRows(place, SK_W + SK_GAP, SK_H + SK_GAP);
      step.change("sketches", note.id, (one) => {
        Object.assign(one, { x: left + x + beside.x, y: top + y + beside.y });
      });
    });
  });
}

/** A task that was in a project is not taken out of it by one that never came to be. */
async function putBack(old: readonly Pick<Task, "id" | "proj">[]): Promise<void> {
  if (!old.length) return;
  await changeAll((step) => {
    for (const { id, proj } of old)
      if (find("tasks", id))
        step.change("tasks", id, (task) => {
          task.proj = proj;
        });
  });
}

async function make(
  taskIds: readonly string[],
  title: string,
  crm: string | null,
  sheet: HTMLElement,
): Promise<void> {
  const spot = sheet.querySelector("[data-make]")?.getBoundingClientRect();
  const tasks = tasksOf(taskIds);
  const days = tasks.flatMap(({ due }) => due ?? []).sort();
  const project = newProject({ title, crm, due: days.at(-1) ?? addDays(today(), USUAL_DAYS) });
  const before = tasks.map(({ id, proj }) => ({ id, proj }));
  chosen().clear();
  closeModal(sheet);
  S.skNamed = project.id;
  const outcome = await changeAll((step) => {
    step.add("projects", project);
    lieDown(step, tasks, project.id);
  });
  const old = before.filter(({ proj }) => proj && find("projects", proj));
  if (outcome === "refused" && !find("projects", project.id)) return putBack(old);
  if (outcome === "taken") {
    confetti(spot, 20);
    for (const proj of new Set(old.map((task) => task.proj ?? ""))) await dropEmptyProject(proj);
  }
  toast(saveText(outcome, `"${title}" 프로젝트를 만들었어요 · 기한은 프로젝트에서 정해주세요`));
}
