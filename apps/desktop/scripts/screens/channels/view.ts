/*
 * Draws the channels screen: a heading with counts, then a section of cards for each group, or an
 * empty card when there are no channels. `channelsView` takes the names from `channelGroups`,
 * which the edit dialog uses too; `group` picks the members of a name and draws each through
 * `card`.
 */
import type { Channel } from "../../../../../contracts";
import { html, type Markup, safeHref } from "../../base/html";
import { DB } from "../../core/store";
import { PLATS } from "../../domain/words";
import { icon } from "../../ui/drawing/icons";
import { screenHead } from "../../ui/drawing/screen-head";
import { emptyCard } from "../../ui/lists/empty";

/** A platform that nobody knows any more is shown as a page. */
const platformOf = ({ plat }: Pick<Channel, "plat">) => PLATS[plat] ?? PLATS.web;

/** Groups exist through their members, in the order in which they first appear. */
export const channelGroups = (): string[] => [...new Set(DB.channels.map(({ group }) => group))];

function card(channel: Channel): Markup {
  const { id, name } = channel;
  const { n, ab, c } = platformOf(channel);
  // Without a usable link the main part of the card becomes a button that opens the edit form,
  // instead of an anchor that leads nowhere.
  const link = safeHref(channel.url);
  const inside = html`<span class="plat" style="--k:${c}">${ab}</span><span class="grow"><span class="it-t one">${name}</span><span class="it-s">${n}${!link && " · 링크 없음"}</span></span>`;
  return html`<li class="card ch-c" data-id="${id}">${
    link
      ? html`<a class="row keep ch-l" href="${link}" target="_blank" rel="noopener noreferrer">${inside}${icon("arrow-up-right", "s")}</a>`
      : html`<button type="button" class="row keep ch-l" data-a="edit">${inside}</button>`
  }<button type="button" class="ib sm" data-a="edit" title="수정" aria-label="${name} 수정">${icon("pencil")}</button></li>`;
}

function group(name: string): Markup {
  const members = DB.channels.filter((channel) => channel.group === name);
  // The fallback word for an empty name stands in the heading alone; `data-id` keeps the name as
  // stored, because renaming finds the members by it.
  return html`<div class="sec" data-id="${name}"><h2 class="sec-t">${name || "기타"} <span class="sec-n">${members.length}</span></h2>
      <button type="button" class="ib sm" data-a="rename" title="그룹 이름 변경" aria-label="${name} 그룹 이름 변경">${icon("pencil")}</button></div>
    <ul class="cards" style="--min:260px">${members.map(card)}</ul>`;
}

export function channelsView(): Markup {
  // Everything that is not `client` counts as the team's own, a channel without a kind included:
  // 10 channels with 3 clients give 7.
  const clients = DB.channels.filter(({ kind }) => kind === "client").length;
  const groups = channelGroups();
  // On an empty screen two of these buttons stand at once, hence the separate ids. Only one is
  // primary: the one in the heading once groups exist, the one in the empty card before that.
  const add = (id: string, isMain: boolean): Markup =>
    html`<button type="button" class="btn ${isMain && "pri"}" id="${id}" data-a="add">${icon("plus", "s")}채널 추가</button>`;
  return html`${screenHead(
    "채널",
    `운영 채널 ${DB.channels.length - clients}개 · 고객 채널 ${clients}개 — 카드를 눌러 바로 이동하고, 연필로 수정합니다`,
    html`<button type="button" class="btn quiet" data-xp="channels">CSV</button>
    ${add("ch-add", groups.length > 0)}`,
    { look: "hero" },
  )}
    ${groups.length ? groups.map(group) : emptyCard("등록된 채널이 없습니다", { sign: "◦", button: add("ch-first", true) })}`;
}
