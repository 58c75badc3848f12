import type { Influencer } from "../../../../../contracts";
import { html, type Markup, nothing } from "../../base/html";
import { isPM } from "../../core/access";
import { S } from "../../core/store";
import { INF_FOLLOWERS, infFollowerText } from "../../domain/influencers/followers";
import { genderHue, infIsNew, 제안거절 } from "../../domain/influencers/influencer";
import { INF_PROGRESS } from "../../domain/influencers/progress";
import { infBadge } from "../../pieces/influencers";
import { icon } from "../../ui/drawing/icons";
import { cell, type WrittenCell } from "../../ui/fields/cells";
import { longList } from "../../ui/lists/long-list";
import { wideTable } from "../../ui/lists/wide-table";
import { sortNow } from "./found";
import { payoutCell } from "./payouts";
import type { InfluencerSortKey } from "./state";

/** The rows by the name under which any of them is brought into sight. */
export const PEOPLE_LIST = "influencers";

export const REFUSES = "광고·협찬 제안을 거절했어요 — 본인이 정산 링크에서 다시 체크해야 넣을 수 있어요";

/** Words to choose from while writing. The sheet over the table has lists of its own. */
export const suggestions = (id: string, words: readonly string[]): Markup =>
  html`<datalist id="${id}">${words.map((word) => html`<option value="${word}">`)}</datalist>`;

interface Column {
  name: string;
  /** In pixels. Columns without one share what is left. */
  width?: number | undefined;
  sort?: InfluencerSortKey | undefined;
  look?: string;
  /** Stands in the cell; `edit` when it is written in. */
  of(person: Influencer, edit: boolean): Markup | string;
  /** The cell is a field as long as the table is written in. */
  field?: boolean;
}

type TextField = "instagram" | "phone" | "address" | "progress" | "note";

/** A column of plain text, in which `about` is how its fields are written in. */
const text = (
  name: string,
  field: TextField,
  about: Pick<WrittenCell, "hint" | "kind" | "list">,
  { width, sort }: Pick<Column, "width" | "sort"> = {},
): Column => ({
  ...{ name, width, sort },
  field: true,
  of: (person, edit) => cell({ ...about, field, name, value: person[field], fixed: !edit }),
});

function gender({ gender: now }: Influencer, edit: boolean): Markup {
  const look = html`class="tag tinted" style="--k:${genderHue(now)}"`;
  return edit
    ? html`<button type="button" ${look} data-a="gender" title="클릭하여 여/남/기타 전환">${now || "—"}</button>`
    : html`<span ${look}>${now || "—"}</span>`;
}

const named = (person: Influencer, edit: boolean): Markup =>
  html`<span class="row keep"${!edit && html` data-a="open"`}>${
    edit
      ? cell({ field: "name", name: "이름", value: person.name, look: "strong grow" })
      : html`<b class="grow one">${person.name || "—"}</b>`
  }${infIsNew(person) && html`<span class="tag a">신규</span>`}<button type="button" class="ib sm" data-a="open" title="자세히 보기" aria-label="${person.name} 자세히 보기">›</button></span>`;

const followers = ({ followers: now }: Influencer, edit: boolean): Markup | string =>
  edit
    ? cell({ field: "followers", name: "팔로워", value: now, look: "num", list: "inf-followers" })
    : infFollowerText(now) || "—";

const box = (field: string, name: string, on: boolean, off: boolean, hint = ""): Markup =>
  html`<input type="checkbox" class="ck-i" data-field="${field}" aria-label="${name}"${hint && html` title="${hint}"`}${on && html` checked`}${off && html` disabled`}>`;

function mailing(person: Influencer, edit: boolean): Markup {
  const refuses = 제안거절(person);
  return box("mailing", "✉ 메일", !!person.mailing && !refuses, !edit || refuses, refuses ? REFUSES : "");
}

const remove = (): Markup =>
  html`<span class="acts"><button type="button" class="ib sm danger" data-a="delete" title="삭제" aria-label="삭제">${icon("x")}</button></span>`;

function columns(): Column[] {
  const all = isPM();
  const shown: (Column | false | undefined)[] = [
    { name: "성별", width: 56, look: "mid", of: gender },
    {
      name: "이름",
      width: all || S.infPayoutOnly ? 174 : 260,
      sort: "name",
      look: "hold",
      field: true,
      of: named,
    },
    S.infPayoutOnly && { name: "정산 제출", width: 372, sort: "payoutAt", of: payoutCell },
    { name: "팔로워", width: 100, sort: "followers", look: "num", field: true, of: followers },
    { name: "티어", width: 84, of: (person) => infBadge(person.followers) },
    text("인스타", "instagram", { hint: "@ / URL" }, all ? { width: 132 } : {}),
  ];
  if (all)
    shown.push(
      text("연락처", "phone", { hint: "010-", kind: "tel" }, { width: 118 }),
      text("주소", "address", { hint: "—" }, { width: 118 }),
      text("진행", "progress", { list: "inf-progress" }, { width: 104, sort: "progress" }),
      {
        ...{ name: "컨택", width: 48, sort: "contacted", look: "mid" },
        of: ({ contacted }, edit) => box("contacted", "컨택", !!contacted, !edit),
      },
      { name: "✉ 메일", width: 58, sort: "mailing", look: "mid", of: mailing },
      text("비고", "note", { hint: "-" }),
      !!S.infEdit && { name: "", width: 36, field: true, of: remove },
    );
  return shown.filter((column) => !!column);
}

function heading({ name, sort, look }: Column): Markup {
  const now = sortNow();
  const dir = sort && now?.key === sort ? now.dir : undefined;
  const arrow = dir && (dir > 0 ? " ▲" : " ▼");
  const order = dir && html` aria-sort="${dir > 0 ? "ascending" : "descending"}"`;
  return html`<th class="th ${look}"${order}>${
    sort
      ? html`<button type="button" id="inf-by-${sort}" data-a="sort" data-k="${sort}">${name}${arrow}</button>`
      : name
  }</th>`;
}

const LEAST_WIDTH = 96;

/** The registry: read as a list, and written in like a sheet. */
export function peopleTable(people: readonly Influencer[]): Markup {
  const edit = !!S.infEdit;
  const all = columns();
  const row = (person: Influencer): Markup =>
    html`<tr class="tr" data-id="${person.id}">${all.map(
      ({ look, field, of }) =>
        html`<td class="td ${look} ${field && (edit ? "in" : "one")}">${of(person, edit)}</td>`,
    )}</tr>`;
  const width = all.reduce((sum, column) => sum + (column.width ?? LEAST_WIDTH), 0);
  const table = html`<table class="tbl-g cells inf-t" id="inf-table">
    <colgroup>${all.map((column) => html`<col${!!column.width && html` style="width:${column.width}px"`}>`)}</colgroup>
    <thead><tr>${all.map(heading)}</tr></thead><tbody>${longList(PEOPLE_LIST, people, row)}</tbody></table>`;
  return html`${wideTable(width, table)}
    ${edit ? html`${suggestions("inf-followers", INF_FOLLOWERS)}${suggestions("inf-progress", INF_PROGRESS)}` : nothing}`;
}
