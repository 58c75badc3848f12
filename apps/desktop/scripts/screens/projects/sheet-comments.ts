import type { Project, ProjectComment } from "../../../../../contracts";
import { ago, nowISO } from "../../base/dates";
import { $ } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { holdsDrafts } from "../../core/drafts";
import { personName } from "../../core/people";
import { keptFromGone } from "../../core/records/missing";
import { change, saveText, stands } from "../../core/records/save";
import { DB, find, S } from "../../core/store";
import { av } from "../../pieces/people";
import { askBeforeLeaving, closeModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";

const line = ({ by, text, at }: ProjectComment): Markup => html`<li class="it slim top">${av(by)}
  <div class="grow"><div class="lines">${text}</div><div class="it-s">${personName(by)} · ${ago(at)}</div></div></li>`;

export function commentsPart({ id, comments }: Project): Markup {
  const all = comments ?? [];
  return html`<section class="part beside">
    <header class="part-h"><h3 class="part-t">코멘트 <span class="sec-n">${all.length}</span></h3></header>
    <div class="grow">${all.length ? html`<ul>${all.map(line)}</ul>` : html`<p class="nil">아직 코멘트가 없습니다</p>`}
      <form class="row keep below" id="pj-comment-f"><input class="field grow" id="pj-comment" value="${S.schSaying?.[id]}" autocomplete="off" placeholder="코멘트 남기기" aria-label="코멘트 남기기"><button class="btn">등록</button></form></div></section>`;
}

const isBegun = (id: string): boolean => !!S.schSaying?.[id]?.trim();
holdsDrafts("프로젝트", () => DB.projects.some(({ id }) => isBegun(id)));

/** Keeps what is written, whatever is opened over it. */
function keep(id: string, field: HTMLInputElement | null, text: string): void {
  S.schSaying = { ...S.schSaying, [id]: text };
  // Closing the sheet loses nothing, so nobody is asked.
  if (field) field.defaultValue = text;
}

const fieldIn = (sheet: HTMLElement): HTMLInputElement | null => $("#pj-comment", sheet);

/** What a colleague writes at the same moment stands beside it. */
async function send(shown: Project, sheet: HTMLElement): Promise<void> {
  const { id } = shown;
  const field = fieldIn(sheet);
  const text = field?.value.trim();
  if (!field || !text) return;
  const comment = { by: S.me, text, at: nowISO() };
  field.value = "";
  keep(id, field, "");
  const edit = (project: Project): void => {
    project.comments = [...(project.comments ?? []), comment];
  };
  if (keptFromGone("projects", shown, edit)) return closeModal(sheet);
  const outcome = await change("projects", id, edit);
  if (stands(outcome)) return;
  // Nobody has to write it a second time.
  if (!S.schSaying?.[id]) {
    const now = fieldIn(sheet);
    if (now) now.value = text;
    keep(id, now, text);
  }
  toast(saveText(outcome, "", "코멘트를 남기지 못했어요"));
}

export function wireComments(sheet: HTMLElement, id: string, signal: AbortSignal): void {
  const shown = find("projects", id);
  sheet.addEventListener(
    "submit",
    (event) => {
      event.preventDefault();
      if (shown) void send(shown, sheet);
    },
    { signal },
  );
  const field = fieldIn(sheet);
  field?.addEventListener("input", () => keep(id, field, field.value), { signal });
  // Nobody finds the words again once the project itself is gone.
  askBeforeLeaving(() => !find("projects", id) && isBegun(id));
}
