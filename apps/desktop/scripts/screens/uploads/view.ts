import type { Project } from "../../../../../contracts";
import { html, type Markup, nothing } from "../../base/html";
import { dotted } from "../../base/korean";
import { featureHidden } from "../../core/access";
import { personName } from "../../core/people";
import { find } from "../../core/store";
import { BMS, type ContentBrand } from "../../domain/words";
import { dropZone } from "../../pieces/file-drop";
import { icon } from "../../ui/drawing/icons";
import { screenHead } from "../../ui/drawing/screen-head";
import { chips } from "../../ui/fields/chips";
import { timeField } from "../../ui/fields/time-fields";
import { queuePart } from "./queue";
import { type UploadForm, uploadForm, uploadTitle } from "./state";

const heading = (): Markup =>
  screenHead(
    "업로드 센터",
    "영상을 올리고 채널을 고르면, AI가 게시글 초안을 만들어드려요 — 발행 전 검수는 사람 몫",
  );

function brandChips(now: string): Markup {
  const shown = Object.entries(BMS).filter(([key]) => key !== "magazine" || !featureHidden("magazineBM"));
  const label = ({ name, hue, soon }: ContentBrand): Markup =>
    html`<span class="hue up-b" style="--h:${hue}" aria-hidden="true">${name.slice(0, 1)}</span>${name}${soon && html`<span class="cap">추후</span>`}`;
  return chips(
    "up-brand",
    shown.map(([value, brand]) => ({ value, label: label(brand) })),
    now,
  );
}

export const WHICH_PROJECT = "어떤 업무의 업로드인가요?";

/** A project as it is chosen, and as it then stands in the form. */
export const projectLabel = (project: Project | undefined): string =>
  project
    ? dotted(project.title, project.brand, project.due && `${project.due} 마감`)
    : "— 프로젝트 미연결 (단발 업로드) —";

function projectPart({ proj }: UploadForm): Markup {
  const project = find("projects", proj);
  return html`<div><span class="lbl up-l">${WHICH_PROJECT}</span>
    <button type="button" class="field pick finds" id="u-proj" data-a="project" role="combobox" aria-haspopup="dialog" aria-expanded="false" aria-label="${WHICH_PROJECT}">${projectLabel(project)}</button>
    ${project && html`<div class="tip a below"><span class="grow"><b>일정 연결됨</b> · ${project.title}<br>${personName(project.assignee)} 담당 · 발행 완료 시 연결 업무 자동 완료</span></div>`}</div>`;
}

const MB = 1_048_576;
const videoPart = ({ video }: UploadForm): Markup =>
  html`<div id="u-drop">${
    video
      ? dropZone(video.name, `${(video.size / MB).toFixed(1)} MB · 준비 완료`)
      : dropZone("영상 파일을 끌어다 놓거나 클릭", "MP4 · MOV · 최대 5GB")
  }</div>`;

const channelsPart = ({ bm, chans }: UploadForm): Markup =>
  html`<div><span class="lbl up-l">발행 채널 · 복수 선택</span>${chips(
    "up-chans",
    (BMS[bm]?.channels ?? []).map(({ id, name, plat }) => ({
      value: id,
      label: html`${name}<span class="cap">${plat}</span>`,
    })),
    chans,
  )}</div>`;

function draftPart({ draft }: UploadForm): Markup {
  if (!draft) return nothing;
  if (draft === "asked") return html`<div class="tip" role="status">AI 초안 작성 중…</div>`;
  if (draft === "failed")
    return html`<div class="tip bad" role="status">AI 초안 생성에 실패했어요. 잠시 후 다시 시도해 주세요.</div>`;
  const { titles, caption, hashtags, thumbnail } = draft;
  return html`<section class="tip a up-d" role="status"><b>AI 초안 · 검수 후 사용하세요</b>
    <div class="chips">${titles.map((title, at) => html`<button type="button" class="chip up-t" data-a="take-title" data-at="${at}">${title}</button>`)}</div>
    <p class="lines">${caption}</p><p>${hashtags.join(" ")}</p><p>썸네일 문구 · ${thumbnail}</p>
    <button type="button" class="btn sm" data-a="take-body">본문에 적용</button></section>`;
}

function formPart(form: UploadForm): Markup {
  const isAsked = form.draft === "asked";
  return html`<div class="col card pad up-f">${projectPart(form)}${videoPart(form)}${channelsPart(form)}
    <label><span class="lbl up-l">제목</span><input class="field" id="u-title" value="${uploadTitle(form)}" maxlength="200" autocomplete="off"></label>
    <label><span class="lbl up-l">본문 / 캡션</span><textarea class="field area" id="u-body" placeholder="설명, 해시태그">${form.body}</textarea></label>
    ${draftPart(form)}
    <div><span class="lbl up-l">예약 발행</span><div class="row"><input type="date" class="field fit" id="u-when" max="9999-12-31" value="${form.when}" aria-label="예약 발행 날짜">${timeField(form.time, html`id="u-time" aria-label="예약 발행 시간"`)}</div></div>
    <div class="row"><button type="button" class="btn left" id="ai-btn" data-a="draft"${isAsked && html` disabled aria-busy="true"`}>${isAsked ? "생성 중" : html`${icon("sparkles", "s")}AI 초안 생성`}</button>
      <button type="button" class="btn pri" id="pub-btn" data-a="publish">발행 요청</button></div></div>`;
}

/** A request to publish a video, beside the queue of all of them. */
export function uploadsView(): Markup {
  const form = uploadForm();
  const brand = BMS[form.bm];
  return html`${heading()}${brandChips(form.bm)}
    ${brand?.soon && html`<div class="tip below">🚧 <span>${brand.name} 채널 연동은 준비 중입니다 — API 키 등록 시 동일 흐름으로 활성화돼요</span></div>`}
    <div class="split end up-s">${formPart(form)}${queuePart()}</div>
    <p class="hint">⚠️ 실제 플랫폼 게시는 백엔드 + 각 플랫폼 OAuth가 필요해요. 지금은 큐 적재 → 검수 → 발행 상태 전환까지의 실무 흐름이 동작합니다.</p>`;
}
