import type { FileRecord, Project } from "../../../../../contracts";
import { html, type Markup, nothing } from "../../base/html";
import { dotted, 조사 } from "../../base/korean";
import { may } from "../../core/access";
import { DESKS } from "../../core/desks";
import { type DocKind, hooks } from "../../core/hooks";
import { RECORD_NAME } from "../../core/records/record-names";
import { changeMany, manyText } from "../../core/records/save-many";
import { isUnread } from "../../core/records/sync";
import { untilComplete } from "../../core/records/until-complete";
import { isOpen } from "../../core/render";
import { DB, find } from "../../core/store";
import { filesOf } from "../../domain/files/links";
import { crmDocList, docNameOf, PROJECT_PAPERS, type ProjectPaper } from "../../domain/projects/projects";
import { FILE_KINDS, type FileKind } from "../../domain/words";
import { filesUsable } from "../../pieces/file-rows";
import { isSheetOpen } from "../../pieces/record-sheet";
import { openDoc } from "../../tools/open-record";
import { searchPickMany } from "../../ui/fields/search-pick";
import { closeModal } from "../../ui/layers/sheet";
import { toast } from "../../ui/layers/toast";

function fileLine({ id, glyph, name, kind, task, size }: FileRecord): Markup {
  const about = [FILE_KINDS[kind as FileKind]?.n ?? FILE_KINDS.etc.n, find("tasks", task)?.text, size];
  return html`<li><button type="button" class="it tap slim" data-a="file" data-id="${id}"><span class="it-i">${glyph || "📄"}</span>
    <span class="grow"><span class="it-t one">${name}</span><span class="it-s one">${dotted(...about)}</span></span></button></li>`;
}

const PAPERS = Object.keys(DESKS) as DocKind[];

function paperLines(projectId: string): Markup[] {
  const line = (kind: DocKind, id: string): Markup => {
    const { collection, route } = DESKS[kind];
    const inside = html`<span class="state"><span class="tag">${RECORD_NAME[collection]}</span></span><span class="grow it-t one">${docNameOf(collection, find(collection, id))}</span>`;
    return isOpen(route)
      ? html`<li><button type="button" class="it tap slim" data-a="paper" data-kind="${kind}" data-id="${id}">${inside}</button></li>`
      : html`<li class="it slim">${inside}</li>`;
  };
  return PAPERS.flatMap((kind) => {
    const { collection } = DESKS[kind];
    return isUnread(collection)
      ? html`<li class="it slim note">${RECORD_NAME[collection]} · 불러오는 중…</li>`
      : (DB[collection] as readonly { id: string; proj?: string | null }[])
          .filter(({ proj }) => proj === projectId)
          .map(({ id }) => line(kind, id));
  });
}

export function openPaper(id: string, row: HTMLElement): void {
  closeModal();
  openDoc(row.dataset.kind as DocKind, id);
}

const mayLink = ({ kind }: ProjectPaper): boolean => kind !== "camp" && may("update", PROJECT_PAPERS[kind]);

export function papersPart(project: Project): Markup {
  const usable = filesUsable();
  const files = usable ? filesOf({ proj: project.id }) : [];
  const papers = paperLines(project.id);
  const button = (act: string, label: string): Markup =>
    html`<button type="button" class="btn sm" data-a="${act}">${label}</button>`;
  const buttons = [
    PAPERS.some((kind) => may("update", DESKS[kind].collection)) && button("link-papers", "서류 걸기"),
    usable && hooks.attachExisting && button("attach", "기존 파일 연결"),
    usable && hooks.classifyFor && button("upload", "자료 올리기"),
  ].filter((one) => !!one);
  if (!buttons.length && !files.length && !papers.length) return nothing;
  const count = files.length + papers.length;
  return html`<section class="part beside">
    <header class="part-h"><h3 class="part-t">연결 자료 <span class="sec-n">${count}</span></h3></header>
    <div class="grow"><div class="row">${buttons}</div>
      ${count ? html`<ul class="below">${files.map(fileLine)}${papers}</ul>` : html`<p class="nil">연결된 자료가 없습니다</p>`}</div></section>`;
}

/** Hangs papers of the advertiser on the project. */
export async function linkPapers(id: string): Promise<void> {
  // On a weak line proposals may take minutes: then there is what has come.
  await untilComplete(PAPERS.map((kind) => DESKS[kind].collection));
  const project = isSheetOpen("projects", id) && find("projects", id);
  if (!project) return;
  if (!project.crm) {
    toast("광고주가 연결된 프로젝트에서만 걸 수 있어요");
    return;
  }
  const papers = crmDocList(project.crm).filter((paper) => mayLink(paper) && paper.proj !== id);
  if (!papers.length) {
    toast("걸 수 있는 서류가 더 없어요");
    return;
  }
  const entry = (paper: ProjectPaper) => {
    const name = PROJECT_PAPERS[paper.kind];
    const other = find("projects", paper.proj);
    return {
      value: paper,
      label: docNameOf(name, find(name, paper.id)),
      note: `${RECORD_NAME[name]}${other ? ` · 현재 ${other.title}` : ""}`,
    };
  };
  const picked = await searchPickMany("서류 걸기", papers.map(entry), {
    desc: `${조사(project.title, "로")} 가져옵니다`,
    ok: "걸기",
    none: "고른 것이 없어요",
  });
  if (!picked) return;
  const each = await changeMany((step) => {
    for (const { kind, id: paperId } of picked)
      step.change(PROJECT_PAPERS[kind], paperId, (paper) => {
        paper.proj = id;
      });
  });
  const words = { unit: "건", refused: "서버가 받지 않아 걸지 못했어요" };
  toast(manyText(each, words, (count) => `서류 ${count}을 걸었어요`));
}
