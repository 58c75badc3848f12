import type { Project, Task, TaskRequest } from "../../../../contracts";
import { html, type Markup, nothing } from "../base/html";
import { find } from "../core/store";
import { KIND, PRIO, type Tone } from "../domain/tasks/work";
import { STATUS, type TagLook, type Word } from "../domain/words";

const LOOK: Record<Tone, TagLook> = {
  red: "bad",
  orange: "warn",
  accent: "a",
  teal: "ok",
  purple: "pu",
  muted: "",
};

/** What somebody or something stands at, in a word and its colour. */
export const tag = ([label, look]: readonly [...Word, ...unknown[]]): Markup =>
  html`<span class="tag ${look}">${label}</span>`;

/** Where a project stands. */
export const stTag = (status: string | null | undefined): Markup =>
  tag(STATUS[status as Project["status"]] ?? ["—", ""]);

const REQUEST: Record<TaskRequest["status"], Word> = {
  wait: ["대기 중", "warn"],
  ok: ["수락함", "ok"],
  no: ["거절함", "bad"],
};
/** What became of a request for work. */
export const requestTag = (status: TaskRequest["status"]): Markup => tag(REQUEST[status]);

/** The advertiser of a project. One that was deleted goes on under the name the project kept. */
export function crmTag(project: Pick<Project, "crm" | "brand"> | undefined): Markup {
  const name = project?.crm && (find("crm", project.crm)?.brand || project.brand);
  return name ? html`<span class="tag" title="광고주 ${name}">${name}</span>` : nothing;
}

export const kindTag = (kind: Task["kind"]): Markup =>
  kind ? tag([KIND[kind].label, LOOK[KIND[kind].tone]]) : nothing;

/** The ordinary priority shows no mark. */
export const prioTag = (prio: Task["prio"]): Markup =>
  prio && prio !== "normal" ? tag([PRIO[prio].label, LOOK[PRIO[prio].tone]]) : nothing;
