import type { Project, Upload } from "../../../../../contracts";
import { newRecord } from "../../../../../contracts/new-record";
import { worstOf } from "../../../backend/outcome";
import { bySigns, dayOf, shortDay, today } from "../../base/dates";
import { dotted } from "../../base/korean";
import { countBy } from "../../base/numbers";
import { pushNote } from "../../core/notes";
import { staffOf } from "../../core/people";
import { OTHERWISE } from "../../core/records/missing";
import { lookAgain } from "../../core/records/read-again";
import { changeEach, type Step, saveText } from "../../core/records/save";
import { takeBackAdded } from "../../core/records/save-many";
import { untilComplete } from "../../core/records/until-complete";
import { render } from "../../core/render";
import { DB, find, S } from "../../core/store";
import { newAct } from "../../domain/acts";
import { completeOpen } from "../../domain/tasks/task";
import { readWhen } from "../../ui/fields/read-when";
import { timeIn } from "../../ui/fields/time-fields";
import { withButton } from "../../ui/fields/with-button";
import { askOk } from "../../ui/layers/ask";
import { confetti } from "../../ui/layers/confetti";
import { toast } from "../../ui/layers/toast";
import { bringBackForm, putAwayForm, uploadForm, uploadTitle } from "./state";

/** One entry a channel, to be looked over before anything goes out. */
export async function requestPublishing(button: HTMLElement): Promise<void> {
  const form = uploadForm();
  const { chans, proj, body, when, video } = form;
  const time = timeIn(form.time);
  const title = uploadTitle(form).trim();
  if (!title) return toast("제목을 입력해 주세요");
  if (!chans.length) return toast("발행 채널을 선택해 주세요");
  if (!video) return toast("영상 파일을 먼저 올려 주세요");
  const fields = button.closest<HTMLElement>(".up-f");
  if (fields && !readWhen(fields, { isNew: true })) return;
  if (time && !when) return toast("예약 발행 날짜도 정해 주세요");

  const spot = button.getBoundingClientRect();
  const project = find("projects", proj);
  const uploads = chans.map((chan) =>
    newRecord("uploads", {
      title,
      chan,
      body,
      when: when || null,
      meta: time ? { time } : null,
      by: S.me,
      at: today(),
      state: "review",
      proj: project?.id ?? null,
    }),
  );
  // The entries stand in the queue now. A second press would ask for them again.
  putAwayForm(form);
  const outcomes = await changeEach((step) => {
    step.add("uploads", uploads);
    if (project)
      step.conclude("projects", project.id, (one) => {
        if (one.status !== "done") one.status = "edit";
      });
    const desc = `${title} · ${chans.length}개 채널`;
    step.add("acts", newAct("upload", { crm: project?.crm, proj: project?.id, title: "발행 요청", desc }));
  });
  if (outcomes.uploads === "refused") {
    // The form asks for all of them again.
    await takeBackAdded("uploads", uploads);
    bringBackForm(form);
    render();
    return;
  }
  const outcome = worstOf(Object.values(outcomes));
  if (outcome === "taken") confetti(spot, 20, 105);
  toast(saveText(outcome, `${chans.length}개 채널 발행 요청 — 검수 대기`));
}

/** A project that is finished with what was published, and so are its tasks. */
interface Finished extends Pick<Project, "id" | "crm" | "pm" | "title"> {
  published: string;
  tasks: string[];
}

function finishedBy(uploads: readonly Upload[]): Finished[] {
  const found = new Map<string, Finished>();
  for (const { title: published, proj } of uploads) {
    const project = find("projects", proj);
    if (!project || project.status === "done" || found.has(project.id)) continue;
    const { id, crm, pm, title } = project;
    const open = DB.tasks.filter((task) => task.proj === id && !task.done);
    found.set(id, { id, crm, pm, title, published, tasks: open.map((task) => task.id) });
  }
  return [...found.values()];
}

function finish(step: Step, { id, crm, title, published, tasks }: Finished): void {
  step.change("projects", id, (one) => {
    one.status = "done";
  });
  if (tasks.length) step.conclude("tasks", tasks, completeOpen);
  step.add("acts", [
    newAct("upload", { crm, proj: id, title: "발행 완료", desc: published }),
    newAct("deal", { crm, proj: id, title: "프로젝트 완료", desc: title }),
  ]);
}

const countTasks = (projects: readonly Finished[]): number =>
  projects.reduce((sum, { tasks }) => sum + tasks.length, 0);

const inReview = (): Upload[] => DB.uploads.filter(({ state }) => state === "review");

/**
 * What the person sees under review, as far as it still is: on an old page, colleagues may have finished it long ago, and
 * taken its project up again since.
 */
async function stillInReview(): Promise<Upload[]> {
  const seen = inReview();
  const ids = seen.map(({ id }) => id);
  const projects = seen.flatMap(({ proj }) => proj ?? []);
  await untilComplete(["projects", "tasks"]);
  await lookAgain({ uploads: ids, projects, tasks: finishedBy(seen).flatMap(({ tasks }) => tasks) });
  return inReview().filter(({ id }) => ids.includes(id));
}

const DAYS_NAMED = 6;

/** Whoever has one film in mind learns here what else is under review, and for when. */
function question(uploads: readonly Upload[]): string {
  const dayIn = ({ when }: Upload): string => dayOf(when ?? "");
  const count = countBy(uploads, dayIn);
  const days = [...new Set(uploads.map(dayIn))].sort((a, b) => Number(!a) - Number(!b) || bySigns(a, b));
  const named = days.map((day) => `${day ? shortDay(day) : "날짜 없음"} ${count(day)}건`);
  const more = days.length - DAYS_NAMED;
  const projects = finishedBy(uploads);
  const tasks = countTasks(projects);
  return [
    `예약 발행: ${dotted(...named.slice(0, DAYS_NAMED), more > 0 && `외 ${more}일`)}`,
    projects.length &&
      `연결된 프로젝트 ${projects.length}개${tasks ? `와 남은 업무 ${tasks}건` : ""}도 함께 완료됩니다.`,
  ]
    .filter(Boolean)
    .join("\n");
}

/** Everything under review counts as published, and what it belongs to as finished. */
export async function finishReview(button: HTMLButtonElement): Promise<void> {
  const spot = button.getBoundingClientRect();
  const asked = await withButton(button, stillInReview);
  if (!asked) return;
  if (!asked.length) return toast(OTHERWISE);
  const sure = await askOk(`검수 대기 ${asked.length}건을 모두 발행 완료로 처리할까요?`, {
    desc: question(asked),
    ok: "발행 완료",
  });
  if (!sure) return;
  // What was asked for while the question stood is not part of the answer.
  const ids = asked.map(({ id }) => id);
  const uploads = inReview().filter(({ id }) => ids.includes(id));
  if (!uploads.length) return toast(OTHERWISE);
  const projects = finishedBy(uploads);
  const outcomes = await changeEach((step) => {
    step.conclude("uploads", ids, (upload) => {
      if (upload.state === "review") upload.state = "published";
    });
    for (const project of projects) finish(step, project);
  });
  const tasks = countTasks(projects);
  if (outcomes.projects !== "refused")
    for (const { pm, title, tasks } of projects)
      if (pm !== S.me)
        pushNote(pm, {
          title: `업무 완료 · ${title}`,
          desc: dotted(
            `${staffOf(S.me).name}님이 발행을 완료했어요`,
            tasks.length > 0 && `연결 업무 ${tasks.length}건 자동 완료`,
          ),
          go: "sched",
        });
  const outcome = worstOf(Object.values(outcomes));
  if (outcome === "taken") confetti(spot, 24, 120);
  const done = tasks
    ? `발행 완료 — 연결 업무 ${tasks}건 자동 완료, PM에게 알림 전송`
    : "검수 완료 — 발행 처리했습니다";
  toast(saveText(outcome, done));
}
