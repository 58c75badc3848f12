import type { Staff } from "../../../../../contracts";
import { today } from "../../base/dates";
import { html, type Markup, safeColor, safePicture } from "../../base/html";
import { dotted } from "../../base/korean";
import { countBy, listBy } from "../../base/numbers";
import { isPM, PERMS, PICKABLE_MENUS } from "../../core/access";
import { DB, S } from "../../core/store";
import { meanProgress } from "../../domain/tasks/task";
import { av } from "../../pieces/people";

export const permTag = ({ perm }: Pick<Staff, "perm">): Markup =>
  html`<span class="tag ${perm === "pm" && "a"}">${PERMS[perm] ?? "멤버"}</span>`;

function openTo({ perm, menus, folders }: Staff): string {
  const open = PICKABLE_MENUS.filter((menu) => menus?.includes(menu)).length;
  const menuText = menus ? `${open}/${PICKABLE_MENUS.length}` : "전체";
  return `메뉴 ${menuText} · 폴더 ${perm === "pm" || !folders ? "전체" : `${folders.length}개`}`;
}

/** What everybody has in hand, gone through once for all cards. */
function workOfAll() {
  const now = today();
  const inHand = DB.tasks.filter(({ done }) => !done || done === now);
  const tasks = listBy(inHand, ({ owner }) => owner);
  const open = DB.projects.filter(({ status }) => status !== "done");
  const projects = countBy(open, ({ assignee }) => assignee);
  return (id: string) => {
    const own = tasks(id);
    return {
      open: own.filter(({ done }) => !done).length,
      projects: projects(id),
      today: own.length ? meanProgress(own) : undefined,
    };
  };
}

type Work = ReturnType<ReturnType<typeof workOfAll>>;

const figure = (name: string, value: string | number): Markup =>
  html`<div><dt class="cap">${name}</dt><dd class="strong">${value}</dd></div>`;

function personCard(person: Staff, work: Work): Markup {
  const { id, name, role, dept, color, photo } = person;
  const own = id === S.me;
  const inside = isPM() || own;
  const picture = safePicture(photo);
  return html`<article class="card person" data-id="${id}" style="--c:${safeColor(color)}">
    <div class="person-b">${picture && html`<span class="person-p" style="background-image:url('${picture}')"></span>`}</div>
    <div class="person-h">${av(id)}
      <div class="grow"><div class="person-n"><b class="one">${name}</b>${own && html`<span class="tag a">나</span>`}</div>
        <div class="note one">${inside ? dotted(id, role) : role}</div></div></div>
    <div class="row">${inside ? permTag(person) : dept && html`<span class="tag">${dept}</span>`}${isPM() && html`<span class="cap">${openTo(person)}</span>`}</div>
    <dl class="three">${figure("미완료", work.open)}${figure("프로젝트", work.projects)}${figure("오늘", work.today === undefined ? "–" : `${work.today}%`)}</dl>
    <span class="person-w" style="--p:${work.today ?? 0}%"></span>
    ${inside && html`<button type="button" class="btn sm full" data-a="person">${isPM() ? "정보 · 권한" : "내 정보"}</button>`}
  </article>`;
}

/** Everybody's card, where the person may see them; else their own. */
export function staffCards(): Markup {
  const all = isPM() || DB.meta?.teamOpen;
  const work = workOfAll();
  const people = DB.staff.filter(({ id }) => all || id === S.me);
  return html`<div class="cards" style="--min:244px">${people.map((person) => personCard(person, work(person.id)))}</div>`;
}
