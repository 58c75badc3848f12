import { $ } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { find } from "../../core/store";
import { tasksOf } from "../../domain/projects/work";
import { FILE_KINDS } from "../../domain/words";
import { pickFor, recordField } from "../../pieces/pickers";
import { redraw } from "../../ui/drawing/redraw";
import type { Chip } from "../../ui/fields/chips";

export const kindChips: readonly Chip[] = Object.entries(FILE_KINDS).map(([value, { n }]) => ({
  value,
  label: n,
}));

/** What a file belongs to. Empty texts for nothing. */
export interface Links {
  proj: string;
  task: string;
}
type NoneNames = readonly [project: string, task: string];

/** The fields for both, to stand in an element of their own. */
export const linkFields = ({ proj, task }: Links, [noProject, noTask]: NoneNames): Markup =>
  html`${recordField("proj", proj, noProject)}${recordField("task", task, noTask)}`;

const valueIn = (fields: HTMLElement, name: keyof Links): string =>
  $<HTMLInputElement>(`[name=${name}]`, fields)?.value ?? "";
export const linksIn = (fields: HTMLElement): Links => ({
  proj: valueIn(fields, "proj"),
  task: valueIn(fields, "task"),
});

/** What a press on one of them does: the tasks offered are the project's, and a task brings its project along. */
export async function pickLinks(button: HTMLElement, none: NoneNames): Promise<void> {
  const fields = button.parentElement as HTMLElement;
  const before = linksIn(fields);
  const isTask = button.nextElementSibling?.getAttribute("name") === "task";
  if (!(await pickFor(button, isTask && before.proj ? tasksOf(before.proj) : undefined))) return;
  const { proj, task } = linksIn(fields);
  const links = isTask ? { proj: find("tasks", task)?.proj || proj, task } : { proj, task: "" };
  redraw(fields, linkFields(links, none));
}
