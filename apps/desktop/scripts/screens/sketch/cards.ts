import type { CheckItem, Sketch } from "../../../../../contracts";
import { dayOf } from "../../base/dates";
import { html, type Markup, nothing } from "../../base/html";
import { S } from "../../core/store";
import { SK_HEAD, skFence, skPos } from "../../domain/sketches/sketches";
import { icon } from "../../ui/drawing/icons";
import type { Fence, Group } from "./notes";
import { chosen } from "./state";
import { boxStyle, PICKED } from "./surface";

const round = (act: string, name: "check" | "x" | "chevron-up" | "chevron-down", title: string, look = "") =>
  html`<button type="button" class="ib sk-b ${look}" data-a="${act}" title="${title}" aria-label="${title}">${icon(name, "s")}</button>`;

const words = ({ id, t }: Sketch): Markup =>
  S.skEdited === id
    ? html`<textarea class="sk-t sk-edit" rows="1" maxlength="1000" spellcheck="false" aria-label="쪽지 고치기">${t}</textarea>`
    : html`<button type="button" class="sk-t" data-a="sk-edit">${t}</button>`;

/** When it was written: "08.14". */
const writtenOn = ({ at }: Sketch): string => dayOf(at).slice(5).replace("-", ".");

/** One note. Of a task, it has the task's colour and its tick. */
export function skCard(note: Sketch, group?: Group, item?: CheckItem): Markup {
  const { x, y, r } = skPos(note);
  const look = [group && "hued", item?.done && "done", chosen().has(note.id) && PICKED];
  return html`<article class="memo sk-card ${look.filter(Boolean).join(" ")}" data-item data-id="${note.id}" style="left:${x}px;top:${y}px;rotate:${r}deg${group && html`;--h:${group.hue}`}">
    ${words(note)}
    <footer class="sk-f">${group?.task && round("sk-check", "check", item?.done ? "다시 하기" : "끝냈어요", "sk-ck")}${
      group?.task
        ? html`<button type="button" class="sk-of one" data-a="sk-task" data-task="${group.id}">${group.name}</button>`
        : html`<span class="sk-day">${writtenOn(note)}</span>`
    }${round("sk-del", "x", "지우기", "sk-x danger")}</footer></article>`;
}

const isOn = ({ notes }: Group): string => (notes.some(({ id }) => chosen().has(id)) ? PICKED : "");

/** All notes of a task as one card. */
const skRing = (group: Group): Markup => {
  const { id, place, hue, notes, name, task, done, all } = group;
  const part = task?.subs?.length ? Math.round((done / task.subs.length) * 100) : 0;
  return html`<article class="memo hued sk-ring ${isOn(group)}" data-item data-group data-id="${id}" style="left:${place.x}px;top:${place.y}px;--h:${hue}">
    <div class="sk-rh"><b class="sk-n">${notes.length}</b><span class="grow"></span>${round("sk-fold", "chevron-down", "펼치기")}</div>
    <div class="sk-rt">${name}</div>
    <div class="sk-rf"><span class="meter"><span class="meter-f" style="width:${part}%"></span></span><span class="num">${done}/${all}</span></div></article>`;
};

const skRingOpen = (group: Group): Markup => {
  const { id, place, hue, name } = group;
  return html`<div class="sk-head ${isOn(group)}" data-item data-group data-id="${id}" style="left:${place.x}px;top:${place.y - SK_HEAD}px;--h:${hue}">
    <span class="one">${name}</span>${round("sk-fold", "chevron-up", "접기")}</div>`;
};

export const skGroupCards = (group: Group): Markup =>
  group.folded
    ? skRing(group)
    : html`${skRingOpen(group)}${group.notes.map((note) => skCard(note, group, group.items.get(note.id)))}`;

/** The frame around what belongs to one project. */
export const fence = ({ project, title, groups }: Fence): Markup =>
  groups.length
    ? html`<div class="sk-fence" data-id="${project}" style="${boxStyle(skFence(groups))}"><button type="button" class="sk-fl" data-a="sk-project" title="눌러서 이름 바꾸기"><span class="one">${title}</span><span class="sk-fn">${groups.length}</span></button></div>`
    : nothing;
