import { html, type Markup, nothing } from "../../../base/html";
import { isPM } from "../../../core/access";
import { infFollowerText } from "../../../domain/influencers/followers";
import { feeMan } from "../../../domain/influencers/payouts";
import { infBadge } from "../../../pieces/influencers";
import type { PerformerCandidate, PerformerSort, PerformerSortKey } from "./people";

/** Stands for somebody who is in no list yet. */
export const NEWCOMER = "new";
export const NEWCOMER_TEXT = "＋ 신규 — 목록에 없는 분";

/** More would make the sheet slow with a large registry; words narrow them down. */
export const SHOWN = 60;

function heading(name: string, key: PerformerSortKey, sort: PerformerSort): Markup {
  const isOn = sort.key === key;
  const order = isOn && html` aria-sort="${sort.dir > 0 ? "ascending" : "descending"}"`;
  return html`<th class="th stick ${key !== "name" && "num"}"${order}><button type="button" data-a="sort" data-k="${key}">${name}${isOn && (sort.dir > 0 ? " ▲" : " ▼")}</button></th>`;
}

const row = (id: string, isChosen: boolean, cells: Markup): Markup =>
  html`<tr class="tr tap ${isChosen && "on"}" tabindex="0" data-id="${id}" data-a="pick" aria-selected="${String(isChosen)}">${cells}</tr>`;

const message = (text: string, columns: number): Markup =>
  html`<tr><td class="td note" colspan="${columns}">${text}</td></tr>`;

/** Who fits the words, with the way to somebody new always in reach. Fees are for PMs. */
export function castTable(
  list: readonly PerformerCandidate[],
  { query, sort, chosen }: { query: string; sort: PerformerSort; chosen: string },
): Markup {
  const withFee = isPM();
  const columns = withFee ? 4 : 3;
  const person = ({ person: { id, name, instagram, followers }, fee }: PerformerCandidate): Markup =>
    row(
      id,
      id === chosen,
      html`<td class="td"><b>${name || "이름 없음"}</b> <span class="note">${instagram}</span></td><td class="td">${infBadge(followers)}</td>
        <td class="td num">${infFollowerText(followers) || "—"}</td>${withFee && html`<td class="td num">${fee > 0 ? `${feeMan(fee)}원` : "—"}</td>`}`,
    );
  const none = query.trim() ? "찾는 분이 없어요 — 「신규」로 새로 만들 수 있어요" : "명부가 비어 있어요";
  return html`<table class="tbl-g"><thead><tr>${heading("이름", "name", sort)}<th class="th stick">티어</th>${heading("팔로워", "fol", sort)}${withFee && heading("단가", "fee", sort)}</tr></thead>
    <tbody>${row(NEWCOMER, chosen === NEWCOMER, html`<td class="td" colspan="${columns}">${NEWCOMER_TEXT}</td>`)}
    ${list.slice(0, SHOWN).map(person)}${list.length ? nothing : message(none, columns)}
    ${list.length > SHOWN && message(`${list.length - SHOWN}명 더 있어요 — 조금 더 적어서 좁혀 주세요`, columns)}</tbody></table>`;
}
