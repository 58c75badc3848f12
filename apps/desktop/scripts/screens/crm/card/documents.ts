import type { Brand, FileRecord } from "../../../../../../contracts";
import { $ } from "../../../base/dom";
import { html, type Markup, nothing } from "../../../base/html";
import { dotted, 조사 } from "../../../base/korean";
import { canSee, may } from "../../../core/access";
import { personName } from "../../../core/people";
import { findOrTell } from "../../../core/records/missing";
import { saveText } from "../../../core/records/save";
import { docKindOf, docsOf } from "../../../domain/brands/brands";
import { mayGo } from "../../../domain/deletes";
import { DRIVE } from "../../../domain/files/files";
import { filesOf } from "../../../domain/files/links";
import { throwAway } from "../../../domain/trash/throw-away";
import { dropZone, wireDrop } from "../../../pieces/file-drop";
import { filesUsable } from "../../../pieces/file-rows";
import { addressOf } from "../../../pieces/stored-files";
import { icon } from "../../../ui/drawing/icons";
import { toast } from "../../../ui/layers/toast";
import { counted, nil, part } from "./parts";
import { takePapers, underWay } from "./take-papers";

const ACCEPTED = ".pdf,.jpg,.jpeg,.png,.hwp,.doc,.docx,.xls,.xlsx";

/** Says whose paper it is and what kind, wherever it lands. */
export function paperName({ name, doc }: Pick<FileRecord, "name" | "doc">, brand: string): string {
  const [ending = ""] = /\.[a-z\d]+$/i.exec(name) ?? [];
  const parts = [brand, docKindOf({ doc }).n, name.slice(0, name.length - ending.length)];
  return (parts.filter(Boolean).join("_") + ending).replace(/[/\\:*?"<>|]/g, "");
}

function opener(file: FileRecord, brand: string): Markup {
  const address = addressOf(file);
  if (address) {
    const name = paperName(file, brand);
    return html`<a class="ib sm" href="${address}" download="${name}" target="_blank" rel="noopener noreferrer" title="${조사(name, "로")} 내려받기" aria-label="${조사(name, "로")} 내려받기">${icon("download")}</a>`;
  }
  return file.path
    ? html`<button type="button" class="ib sm" data-a="open-file" data-docopen="${file.id}" title="열기" aria-label="${file.name} 열기">${icon("external-link")}</button>`
    : html`<span class="note" title="이 세션에서는 파일 원본이 없습니다">—</span>`;
}

function row(file: FileRecord, brand: string): Markup {
  const { id, name, size, at, by, driveId, driveStub, pmOnly } = file;
  const kind = docKindOf(file);
  const about = [
    kind.n,
    size,
    at,
    `${personName(by)} 등록`,
    driveId && (driveStub ? "드라이브 대기" : "드라이브"),
    pmOnly && "🔒 PM 전용",
  ];
  return html`<li class="it slim paper-l" data-id="${id}"><span class="it-i">${icon(kind.icon)}</span>
    <span class="grow"><span class="it-t one">${name}</span><span class="it-s one">${dotted(...about)}</span></span>
    ${may("delete", "files", file) && html`<span class="acts"><button type="button" class="ib sm danger" data-a="delete-file" title="삭제" aria-label="${name} 삭제">${icon("trash-2")}</button></span>`}
    ${opener(file, brand)}</li>`;
}

const waiting = (crm: string): Markup[] =>
  underWay(crm).map(
    ({ id, name }) =>
      html`<li class="it slim"><span class="it-i">${icon("upload")}</span><span class="grow"><span class="it-t one">${name}</span><span class="it-s" data-upload="${id}">드라이브로 올리는 중…</span></span></li>`,
  );

/** The advertiser's papers, for those to whom the server gives any. */
export function documentsPart({ id, brand }: Brand): Markup {
  if (!canSee("files")) return nothing;
  const files = docsOf(id);
  const rows = [...waiting(id), ...files.map((file) => row(file, brand))];
  const [state, about] = DRIVE.connected
    ? ["드라이브 연결됨", "회사 서버의 파일함에 저장됩니다"]
    : ["드라이브 대기", "서버 연결 전 · 임시 보관"];
  return part(
    html`${counted("서류", files.length)} <span class="tag" title="${about}">${state}</span>`,
    html`${dropZone(
      "서류를 끌어다 놓으면 드라이브에 올라갑니다",
      "계약서 · 사업자등록증 · 통장 사본 — 종류는 올린 뒤 고릅니다",
    )}${rows.length ? html`<ul class="below">${rows}</ul>` : nil("등록된 서류가 없습니다", "위로 파일을 끌어다 놓아 보세요")}`,
  );
}

export const wireDocuments = (root: HTMLElement, crm: string, signal: AbortSignal): void =>
  wireDrop($(".drop", root), (files) => void takePapers(crm, files), { accept: ACCEPTED, signal });

/** Nobody is asked as long as the trash has a copy, and what was stored stays on the server. */
export async function deletePaperFile(id: string): Promise<void> {
  const file = findOrTell("files", id);
  if (!file || !(await mayGo(`「${file.name}」`, { file })) || !findOrTell("files", id)) return;
  const outcome = await throwAway({ kind: "file", label: file.name, contents: { file } });
  toast(saveText(outcome, "서류를 삭제했어요", "서버가 받지 않아 지우지 못했어요"));
  if (outcome === "taken" && file.url?.startsWith("blob:")) URL.revokeObjectURL(file.url);
}

/** Files of other kinds that hang on the advertiser. */
export function materialsPart(crm: string): Markup {
  const files = filesUsable() ? filesOf({ crm }).filter(({ doc }) => !doc) : [];
  if (!files.length) return nothing;
  const chip = ({ id, glyph, name }: FileRecord): Markup =>
    html`<button type="button" class="chip sm" data-a="file" data-id="${id}">${glyph || "📄"} ${name}</button>`;
  return part(counted("연결 자료", files.length), html`<div class="chips">${files.map(chip)}</div>`);
}
