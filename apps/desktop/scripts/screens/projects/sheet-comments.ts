import type { Project, ProjectComment } from "../../../../../contracts";
import { ago, nowISO } from "../../base/dates";
import { $ } from "../../base/dom";
import { html, type Markup } from "../../base/html";
import { staffOf } from "../../core/people";
import { change, saveText } from "../../core/save";
import { S } from "../../core/store";
import { av } from "../../pieces/people";
import { toast } from "../../ui/toast";

const line = ({ by, text, at }: ProjectComment): Markup => html`<li class="it slim top">${av(by)}
  <div class="grow"><div class="lines">${text}</div><div class="it-s">${staffOf(by).name} · ${ago(at)}</div></div></li>`;

export function commentsPart({ id, comments }: Project): Markup {
  const all = comments ?? [];
  return html`<section class="part beside">
    <header class="part-h"><h3 class="part-t">코멘트 <span class="sec-n">${all.length}</span></h3></header>
    <div class="grow">${all.length ? html`<ul>${all.map(line)}</ul>` : html`<p class="nil">아직 코멘트가 없습니다</p>`}
      <form class="row keep below" id="pj-comment-f"><input class="field grow" id="pj-comment" data-keep="comment-${id}" autocomplete="off" placeholder="코멘트 남기기" aria-label="코멘트 남기기"><button class="btn">등록</button></form></div></section>`;
}

/** What a colleague writes at the same moment stands beside it. */
export async function addComment(id: string, sheet: HTMLElement): Promise<void> {
  const field = (): HTMLInputElement | null => $("#pj-comment", sheet);
  const text = field()?.value.trim() ?? "";
  if (!text) return;
  const comment = { by: S.me, text, at: nowISO() };
  const written = field();
  if (written) written.value = "";
  const outcome = await change("projects", id, (project) => {
    project.comments = [...(project.comments ?? []), comment];
  });
  const now = field();
  if (outcome !== "refused") return;
  // Nobody has to write it a second time.
  if (now?.isConnected && !now.value) now.value = text;
  toast(saveText(outcome, "", "코멘트를 남기지 못했어요"));
}
