import { html, type Markup } from "../../base/html";
import { canAssign } from "../../core/access";
import { DB, S } from "../../core/store";
import { av } from "../../pieces/people";
import { icon } from "../../ui/drawing/icons";
import { screenHead } from "../../ui/drawing/screen-head";
import { seg } from "../../ui/fields/segment";
import { emptyCard } from "../../ui/lists/empty";
import { peopleBoard, statusBoard } from "./lanes";
import { listedProjects, projectList } from "./list";
import { modeShown, whoShown } from "./state";

const MODES = [
  { k: "list", n: "프로젝트별" },
  { k: "board", n: "상태 보드" },
  { k: "people", n: "담당자별" },
];

function buttons(filled: boolean): Markup {
  const make = html`<button type="button" class="btn ${filled && "pri"}" id="sch-new" data-a="new" draggable="${String(modeShown() !== "list")}" title="보드로 끌어다 놓으면 그 자리에 프로젝트가 생깁니다">${icon("plus", "s")}새 프로젝트</button>
    <button type="button" class="btn" id="add-proj" data-a="new">직접 입력</button>`;
  return html`${canAssign() && make}<button type="button" class="btn quiet out" data-xp="projects" title="프로젝트 목록 CSV">CSV</button>`;
}

function people(): Markup {
  const who = whoShown();
  const chip = (key: string, name: Markup | string): Markup =>
    html`<button type="button" class="chip ${key === who && "on"}" data-a="who" data-id="${key}" aria-pressed="${String(key === who)}">${name}</button>`;
  return html`<div class="strip grow" id="sch-who" role="group" aria-label="담당자">${chip("all", "전체")}${chip("mine", "내 배정")}${DB.staff.map(
    ({ id, name }) => chip(id, html`${av(id, "sm")}${name}`),
  )}</div>`;
}

/** The list has no cards, and members only change the status of their own. */
function carryHint(): string {
  const mode = modeShown();
  if (canAssign())
    return mode === "list"
      ? "상태 보드와 담당자별에서는 카드를 끌어 상태·담당자를 바꿀 수 있어요"
      : "카드를 끌어 상태·담당자를 바꿀 수 있어요";
  return mode === "board"
    ? "내 카드를 끌어 상태를 바꿀 수 있어요"
    : "상태 보드에서는 내 카드를 끌어 상태를 바꿀 수 있어요";
}

const heading = (filled: boolean): Markup => html`
  <div class="hero"><div class="grow">
    ${screenHead(
      "프로젝트",
      html`<b>프로젝트</b>는 브랜드·채널·마감을 가진 산출물 단위이고, 그 안의 실행 단계가 <b>업무</b>입니다`,
      buttons(filled),
    )}
    <p class="note">${carryHint()}</p>
    <div class="sortbar keep pj-bar">${seg("sch-mode", MODES, modeShown())}${people()}
      <label class="ck" title="완료된 프로젝트도 보기">완료 포함 <input type="checkbox" class="sw" id="sch-done"${S.schDone && html` checked`}></label></div>
  </div></div>`;

const noProjects = (): Markup =>
  emptyCard("프로젝트가 없어요", {
    sign: icon("circle", "s"),
    ...(canAssign()
      ? {
          button: html`<button type="button" class="btn pri" data-a="new">${icon("plus", "s")}새 프로젝트</button>`,
        }
      : { about: "새 프로젝트는 리드와 PM이 만들어요" }),
  });

export function projectsView(): Markup {
  const mode = modeShown();
  if (mode === "board") return html`${heading(true)}${statusBoard()}`;
  if (mode === "people") return html`${heading(true)}${peopleBoard()}`;
  const projects = listedProjects();
  return html`${heading(projects.length > 0)}${projectList(projects, noProjects())}`;
}
