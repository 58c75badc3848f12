import type { Brand, Project } from "../../../../../../contracts";
import { today } from "../../../base/dates";
import { html, type Markup } from "../../../base/html";
import { staffOf } from "../../../core/people";
import { DB, find, S } from "../../../core/store";
import { BRAND } from "../../../domain/company";
import { chanOf, STATUS } from "../../../domain/words";
import { page } from "../page";
import looks from "./schedule.css?inline";

interface Line {
  brand: string;
  contact: string;
  email: string;
  title: string;
  channel: string;
  person: string;
  due: string;
  status: string;
}

const NONE = "—";

function projectLine(project: Project): Line {
  const client = find("crm", project.crm);
  return {
    brand: project.brand || client?.brand || NONE,
    contact: client?.contact || NONE,
    email: client?.email || NONE,
    title: project.title,
    channel: chanOf(project.channel)?.name ?? NONE,
    person: staffOf(project.assignee).name || NONE,
    due: project.due || NONE,
    status: STATUS[project.status]?.[0] ?? (project.status || NONE),
  };
}

const openLine = ({ brand, contact, email, owner }: Brand): Line => ({
  brand,
  contact: contact || NONE,
  email: email || NONE,
  title: "일정 협의 전",
  channel: NONE,
  person: staffOf(owner).name || NONE,
  due: "미정",
  status: "협의 중",
});

function linesFor(chosen: readonly string[]): Line[] {
  const isMeant = ({ crm }: Project) => !!crm && (!chosen.length || chosen.includes(crm));
  const lines = DB.projects.filter(isMeant).map(projectLine);
  const named = new Set(lines.map(({ email }) => email));
  const others = DB.crm.filter(({ id, email }) => chosen.includes(id) && (!email || !named.has(email)));
  return [...lines, ...others.map(openLine)];
}

const row = ({ brand, contact, email, title, channel, person, due, status }: Line): Markup =>
  html`<tr><td><b>${brand}</b><br><small>${contact} · ${email}</small></td><td>${title}</td><td>${channel}</td><td>${person}</td><td>${due}</td><td><span class="pill">${status}</span></td></tr>`;

const HEADS = ["브랜드 / 담당자", "프로젝트", "채널", "코바리 담당", "예정일", "상태"];

/** When the films of the advertisers chosen for a mail are due. */
export function pplScheduleHTML(): string {
  const lines = linesFor(S.mailTo ?? []);
  const nothing = html`<tr><td colspan="${HEADS.length}">고객관리 수신 대상을 선택하면 해당 브랜드 일정이 자동으로 채워집니다.</td></tr>`;
  return page(
    "코바리 PPL 일정",
    looks,
    html`<main><p class="mark">${BRAND.companyEn.toUpperCase()}</p><h1>브랜드 전달용 PPL 일정</h1><p>${today()} 기준 · 앱의 프로젝트 정보에서 자동 생성</p>
<div class="wide"><table><thead><tr>${HEADS.map((head) => html`<th>${head}</th>`)}</tr></thead><tbody>${lines.length ? lines.map(row) : nothing}</tbody></table></div>
<footer>일정 변경 시 코바리 담당자와 최종 확인해 주세요.</footer></main>`,
  );
}
