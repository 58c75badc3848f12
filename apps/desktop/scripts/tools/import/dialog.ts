import { $ } from "../../base/dom";
import { html, joined, type Markup, nothing } from "../../base/html";
import { firstOf, 조사 } from "../../base/korean";
import { type Cell, headerIndex, lostCells, parseTable, rowName, unreadColumns } from "../../base/table";
import { type Collection, DB } from "../../core/store";
import { option } from "../../ui/fields/options";
import { changeList } from "../../ui/layers/ask";
import { mdl } from "../../ui/layers/sheet";
import { differences, TURNS_BACK, triedOn } from "./differences";
import { type Line, missingFields, type Plan, planImport, recordsByKey } from "./plan";
import type { Cells, ImportSpec } from "./spec";
import { lostText, MOST_SKIPPED, unreadText } from "./unread";

const firstNames = (fields: ImportSpec["fields"]): string[] =>
  Object.entries(fields).map(([field, names]) => names[0] ?? field);

const bulkOwner = (): Markup => html`<div>
  <label class="lbl" for="im-own">담당자 한꺼번에</label>
  <div class="row">
    <select class="field pick fit" id="im-own">${option("", "— 안 바꿈")}${DB.staff.map(({ id, name }) => option(id, name))}</select>
    <input class="field num fit" id="im-from" type="number" min="1" placeholder="1" aria-label="첫 줄">줄 ~
    <input class="field num fit" id="im-to" type="number" min="1" placeholder="끝" aria-label="마지막 줄">줄
  </div>
  <p class="hint">머리글을 뺀 자료 줄 기준이에요. 비워 두면 전부에 넣습니다 · CSV 의 담당자 칸이 비어 있는 줄에만 들어가요</p></div>`;

/** Lines without an owner of their own get the one chosen for the range. */
export function giveOwner<C extends Collection>(
  { bulkOwner: field }: ImportSpec<C>,
  lines: readonly Line[],
): readonly Line[] {
  const read = (id: string): string => $<HTMLInputElement | HTMLSelectElement>(id, mdl())?.value ?? "";
  const owner = read("#im-own");
  if (!field || !owner) return lines;
  const first = Math.max(1, Number(read("#im-from")) || 1);
  const last = Number(read("#im-to")) || Number.POSITIVE_INFINITY;
  const gets = ({ __row, [field]: own }: Cells): boolean =>
    !own?.trim() && Number(__row) >= first && Number(__row) <= last;
  return lines.map((line) =>
    gets(line.cells) ? { ...line, cells: { ...line.cells, __ownerId: owner } } : line,
  );
}

export function importSheet<C extends Collection>(spec: ImportSpec<C>): Markup {
  const label = spec.keyLabel ?? "이름";
  return html`<h2 class="mdl-t">${spec.n} 대량 올리기</h2>
    <p class="mdl-s">내려받은 CSV 를 엑셀에서 고쳐 그대로 올리면 됩니다</p>
    <div class="col" id="im-form"><div class="tip"><div>첫 줄은 머리글이어야 해요 — <b>${firstNames(spec.fields).join(" · ")}</b><br>이미 있는 ${조사(label, "은")} <b>내용만 고치고</b>, 없는 것은 새로 만들어요. 파일에 없는 줄은 그대로 둡니다.</div></div>
    <div class="row">
      <button type="button" class="btn" id="im-file">📄 CSV 파일 고르기</button>
      ${spec.sheet && html`<button type="button" class="btn quiet" id="im-now">지금 자료 내려받기</button>`}
    </div>
    <textarea class="field area mono" id="im-text" rows="8" data-focus spellcheck="false" aria-label="${spec.n} 표" placeholder="파일을 고르거나, 엑셀에서 복사해 여기에 붙여넣으세요"></textarea>
    ${spec.bulkOwner && bulkOwner()}
    <div id="im-plan" aria-live="polite"></div>
    <div id="im-changes"></div></div>
    <div class="mdl-f">
      <button type="button" class="btn" id="im-no" data-close>취소</button>
      <button type="button" class="btn pri" id="im-ok" disabled>올리기</button>
    </div>`;
}

const named = (title: string, names: readonly string[], unit: string, most?: number): Markup =>
  names.length ? html`<div>${title}: ${firstOf(names, unit, most)}</div>` : nothing;

const lineName = ({ __row, ...cells }: Cells): string => rowName(Number(__row) - 1, Object.values(cells));

/** The one mark that a warning may carry. Everything else in it is text, cells of the table above all. */
const withBold = (text: string): Markup =>
  joined(
    text.split(/<b>(.*?)<\/b>/s).map((part, at) => (at % 2 ? html`<b>${part}</b>` : part)),
    "",
  );

function warning<C extends Collection>({ warn }: ImportSpec<C>, { add, upd }: Plan): Markup {
  try {
    const text = warn?.([...add, ...upd].map(({ cells }) => cells));
    return text ? html`<div class="t-warn">⚠ ${withBold(text)}</div>` : nothing;
  } catch {
    return nothing;
  }
}

function summary<C extends Collection>(
  spec: ImportSpec<C>,
  plan: Plan,
  unread: readonly string[],
  lost: string,
): Markup {
  const { add, upd, skip } = plan;
  const keysOf = (lines: Plan["add"]): string[] => lines.map(({ key }) => key);
  const skipped = skip.toSorted((a, b) => Number(a.__row) - Number(b.__row));
  return html`<div><b>새로 ${add.length}개</b> · <b>고칠 ${upd.length}개</b>${skip.length > 0 && ` · 건너뜀 ${skip.length}줄`}</div>
    ${named("새로", keysOf(add), "개")}${named("고칠", keysOf(upd), "개")}${named("건너뜀", skipped.map(lineName), "줄", MOST_SKIPPED)}${[lost, unreadText(unread)].map((text) => text && html`<div>${text}</div>`)}${warning(spec, plan)}`;
}

/** What the lines make of the records that are there. */
function changesOf<C extends Collection>(spec: ImportSpec<C>, { upd }: Plan): Markup {
  const { fields, shows = {} } = spec;
  const columns = Object.entries(fields).map(([field, [name = field]]) => {
    const asKept = (record: object): Cell => Reflect.get(record, field);
    return [name, shows[field] ?? asKept] as const;
  });
  const present = recordsByKey(spec);
  const pairs = giveOwner(spec, upd).flatMap(({ key, cells }) => {
    const record = present.get(key);
    return record ? [triedOn(record, (one) => spec.apply(one, cells))] : [];
  });
  const { changes, changesTitle } = differences(pairs, Object.fromEntries(columns), "개");
  return changes.length
    ? html`<p class="hint warn">${TURNS_BACK}</p>${changeList(changes, changesTitle)}`
    : nothing;
}

export interface Reading {
  says: Markup;
  changes?: Markup;
  /** Missing when there is nothing to take in. */
  plan?: Plan;
}

/** What the text would do to the collection, and how the person is told. */
export function readImport<C extends Collection>(spec: ImportSpec<C>, text: string): Reading {
  const tip = (content: Markup | string): Markup => html`<div class="tip"><div>${content}</div></div>`;
  const rows = parseTable(text);
  const [header] = rows;
  if (!header) return { says: text.trim() ? tip("읽을 줄이 없어요") : nothing };
  if (rows.length === 1) return { says: tip("머리글만 있고 자료 줄이 없어요") };
  const columns = headerIndex(header, spec.fields);
  const missing = missingFields(spec, columns);
  if (missing.length) {
    const found = html`<span class="t-bad">머리글에서 <b>${missing.join(" · ")}</b> 칸을 못 찾았어요</span>`;
    return { says: tip(html`${found} — 첫 줄이 머리글인지 확인해 주세요`) };
  }
  const plan = planImport(spec, rows);
  const read = [...columns.values()].map((at) => [at, header[at]] as const);
  const lost = lostText(lostCells(rows.slice(1), read));
  if (plan.add.length + plan.upd.length)
    return {
      says: tip(summary(spec, plan, unreadColumns(rows, columns), lost)),
      changes: changesOf(spec, plan),
      plan,
    };
  return { says: tip("넣을 줄이 없어요 — 열쇠 칸이 전부 비어 있는지 확인해 주세요") };
}
