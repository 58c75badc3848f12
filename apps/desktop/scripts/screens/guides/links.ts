import { html, type Markup } from "../../base/html";
import { S } from "../../core/store";
import { type PublicLink, plHref, plIsSeed, plRows } from "../../domain/public-links";
import { type IconName, icon } from "../../ui/drawing/icons";

/** Icon and hue by the beginning of the path; the first that fits holds. Without a hue it is grey. */
const PL_LOOK: readonly (readonly [path: string, icon: IconName, hue?: number])[] = [
  ["/form-cast", "star", 330],
  ["/form-contract", "coins", 150],
  ["/form/norive", "gift", 175],
  ["/form", "clipboard-list", 28],
  ["/deck/vantu", "star", 330],
  ["/deck", "scroll-text", 212],
  ["/pricing", "coins", 28],
  ["/sales-plan", "chart-gantt", 330],
  ["/openchat", "message-circle", 262],
  ["/influencer_guide", "book-open-text", 212],
  ["/board", "lock"],
];

function markOf({ path }: PublicLink): Markup {
  const [, name, hue] =
    path === "/"
      ? ["/", "kanban" as const]
      : (PL_LOOK.find(([start]) => path.startsWith(start)) ?? ["", "clipboard-list" as const, 212]);
  return hue === undefined
    ? html`<span class="it-i" aria-hidden="true">${icon(name, "s")}</span>`
    : html`<span class="hue pl-i" style="--h:${hue}" aria-hidden="true">${icon(name, "s")}</span>`;
}

function stateTag(path: string): Markup {
  const status = S.linkStates?.[path];
  if (!S.linkStates) return html`<span class="tag">–</span>`;
  if (!status) return html`<span class="tag bad">확인 실패</span>`;
  return isUp(status) ? html`<span class="tag ok">열림</span>` : html`<span class="tag bad">없음</span>`;
}
export const isUp = (status: number | undefined): boolean => !!status && status >= 200 && status < 400;

function tile(row: PublicLink): Markup {
  const { id, title, desc, path, noLink } = row;
  const href = noLink ? "" : plHref(row);
  const inside = html`${markOf(row)}<span class="grow"><span class="it-t one">${title}</span><span class="it-s">${desc}</span><span class="cap one">${href.replace(/^https?:\/\//, "") || path}</span></span>`;
  const button = (act: string, name: string, inner: Markup | string): Markup =>
    html`<button type="button" class="ib sm" data-a="${act}" title="${name}" aria-label="${title} ${name}">${inner}</button>`;
  return html`<li class="row keep pl-t" data-id="${id || path}" data-path="${path}">${
    href
      ? html`<a class="it tap" href="${href}" target="_blank" rel="noopener noreferrer">${inside}</a>`
      : html`<span class="it">${inside}</span>`
  }${noLink ? html`<span class="note">앱에서 만듭니다</span>` : html`${stateTag(path)}${!!href && button("copy", "주소 복사", icon("copy"))}`}${button("edit-link", "주소 고치기", icon("pencil"))}</li>`;
}

/** The company's own addresses, as staff send them out. */
export function linksPart(fits: (text: string) => boolean): Markup {
  const rows = plRows().filter(({ title, desc, group }) => fits(`${title} ${desc} ${group}`));
  const groups = [...new Set(rows.map(({ group }) => group))];
  return html`<section class="card pad" id="pl"><div class="row"><div class="grow"><h2 class="part-t">광고주에게 보내는 주소</h2><p class="note">눌러서 복사하거나 열어 보세요 · 자료는 앱에서 발행해야 생깁니다</p></div>
      <button type="button" class="btn" id="pl-check" data-a="check">열리는지 확인</button>
      <button type="button" class="btn" id="pl-add" data-a="add-link">자사 주소 추가</button></div>
    ${plIsSeed() && html`<div class="tip a below"><span class="grow">아래는 기본 목록이에요. 열고 복사하는 건 지금도 됩니다. 고치거나 지우려면 먼저 서버에 담아야 해요.</span><button type="button" class="btn pri sm" id="pl-seed" data-a="store">서버에 담기</button></div>`}
    ${groups.map((group) => html`<h3 class="lbl">${group}</h3><ul class="pl-l">${rows.filter((row) => row.group === group).map(tile)}</ul>`)}</section>`;
}
