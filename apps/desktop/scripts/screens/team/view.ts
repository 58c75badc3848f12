import { html, type Markup } from "../../base/html";
import { isPM } from "../../core/access";
import { staffMenuName } from "../../core/frame/sidebar";
import { screenHead } from "../../ui/drawing/screen-head";
import { staffCards } from "./cards";
import { orgChartHTML } from "./chart/view";
import { tabShown } from "./state";

const TABS = { org: "조직도", card: "명단" } as const;

const tabs = (shown: keyof typeof TABS): Markup =>
  html`<div class="tabs seg" role="group">${Object.entries(TABS).map(
    ([key, name]) =>
      html`<button type="button" class="tab ${key === shown && "on"}" id="st-tab-${key}" data-a="tab" data-tab="${key}" aria-pressed="${String(key === shown)}">${name}</button>`,
  )}</div>`;

/** A PM leads the team here; everybody else finds their own profile. */
export function staffView(): Markup {
  const shown = tabShown();
  const sub = isPM() ? "부서가 하는 일에 사람을 배정하면 권한이 따라갑니다" : "사진과 컬러를 바꿀 수 있어요";
  return html`${screenHead(
    staffMenuName(),
    sub,
    isPM() &&
      html`<button type="button" class="btn" id="st-vis">팀 공개 설정</button><button type="button" class="btn pri" id="st-add">직원 등록</button>${tabs(shown)}`,
    { look: "row head team-h" },
  )}
    ${shown === "org" ? orgChartHTML() : staffCards()}`;
}
