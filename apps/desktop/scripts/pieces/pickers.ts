import type { Task } from "../../../../contracts";
import { hasName } from "../base/contact";
import { bySigns } from "../base/dates";
import { html, type Markup } from "../base/html";
import { dotted } from "../base/korean";
import { may } from "../core/access";
import { personName } from "../core/people";
import { rightNeeded } from "../core/records/missing";
import { isUnread } from "../core/records/sync";
import { untilComplete } from "../core/records/until-complete";
import { DB, find, type RecordOf } from "../core/store";
import { currentFirst } from "../domain/current";
import { changedOn } from "../domain/papers";
import { PRIO, rangeTxt } from "../domain/tasks/work";
import { chips } from "../ui/fields/chips";
import { type Entry, searchPick, searchPickMany } from "../ui/fields/search-pick";
import { av } from "./people";

/** Everything that one record can point at, as it is chosen: there are thousands, so they are found by typing. */
const ENTRIES = {
  // Whoever orders the same again has two of one name.
  projects: ({ id, title, brand, due }: RecordOf<"projects">) => ({
    value: id,
    label: dotted(title, brand),
    note: due ? `${due} 마감` : "",
  }),
  // Several advertisers may have one name.
  crm: ({ id, brand, contact }: RecordOf<"crm">) => ({
    value: id,
    label: dotted(brand || "이름 없음", hasName(contact) && contact),
  }),
  tasks: ({ id, text, owner, start, due }: RecordOf<"tasks">) => ({
    value: id,
    label: text,
    note: dotted(personName(owner), rangeTxt({ start, due }) || "기한 미지정"),
    lead: av(owner, "sm"),
  }),
  staff: ({ id, name, role }: RecordOf<"staff">) => ({
    value: id,
    label: name,
    note: role,
    lead: av(id, "sm"),
  }),
  // It has one place: linked anew, it leaves the one that it has.
  files({ id, name, at, task, proj }: RecordOf<"files">) {
    const home = find("tasks", task)?.text || find("projects", proj)?.title;
    return { value: id, label: name, note: dotted(at, home && `현재 ${home}`) };
  },
  influencers: ({ id, name, instagram, followers }: RecordOf<"influencers">) => ({
    value: id,
    label: name || "이름 없음",
    note: dotted(instagram, followers),
  }),
} satisfies { [C in PickKind]: (record: RecordOf<C>) => Entry<string> };

type PickKind = "projects" | "crm" | "tasks" | "staff" | "files" | "influencers";

const KIND_NAME: Record<PickKind, string> = {
  projects: "프로젝트",
  crm: "광고주",
  tasks: "업무",
  staff: "담당자",
  files: "자료",
  influencers: "인플루언서",
};

/** Advertisers as people choose among them: mostly they want one that came or changed lately. */
export const brandsToPick = (brands: readonly RecordOf<"crm">[] = DB.crm): RecordOf<"crm">[] =>
  brands.toSorted((a, b) => bySigns(changedOn(b), changedOn(a)));

function inOrder(kind: PickKind, records: readonly object[]): readonly object[] {
  if (kind === "staff") return records;
  return kind === "crm" ? brandsToPick(records as readonly RecordOf<"crm">[]) : currentFirst(records);
}

export const entriesOf = <C extends PickKind>(
  kind: C,
  records: readonly object[] = DB[kind],
): Entry<string>[] =>
  inOrder(kind, records).map(ENTRIES[kind] as unknown as (record: object) => Entry<string>);

const NONE: Entry<string> = { value: "", label: "— 없음 —" };

/** One record's id, the empty text for none, nothing when cancelled. The present choice comes first: Enter changes nothing. */
export async function pickRecord<C extends PickKind>(
  kind: C,
  chosen = "",
  options: { title?: string; from?: readonly RecordOf<C>[]; none?: string } = {},
): Promise<string | null> {
  const { title = `${KIND_NAME[kind]} 고르기`, from, none = NONE.label } = options;
  // Right after the start, what there is to choose from may still be on its way.
  if (isUnread(kind) && !(await untilComplete([kind]))) return null;
  const isChosen = ({ value }: Entry<string>) => Number(value === chosen);
  const entries = [...(none ? [{ ...NONE, label: none }] : []), ...entriesOf(kind, from)];
  return searchPick(
    title,
    entries.sort((a, b) => isChosen(b) - isChosen(a)),
  );
}

/** Any number of records, in the order of the list. */
export const pickRecords = <C extends PickKind>(
  kind: C,
  question: { title: string; desc?: string; ok: string; none: string; empty?: string },
  from: readonly RecordOf<C>[],
): Promise<string[] | null> => searchPickMany(question.title, entriesOf(kind, from), question);

const nameOf = (kind: PickKind, id: string, none?: string): string => {
  const record = find(kind, id);
  return record ? (entriesOf(kind, [record as never])[0]?.label ?? "") : (none ?? NONE.label);
};

const FIELDS = { proj: "projects", crm: "crm", task: "tasks" } as const;
type FieldName = keyof typeof FIELDS;

/**
 * A field of a dialog that holds a record. `none` says what it means to choose none. Whoever may not read such records
 * has nothing to choose from, and leaves the link as it is.
 */
export function recordField(name: FieldName, chosen: string | null | undefined, none = NONE.label): Markup {
  const kind = FIELDS[name];
  const isClosed = !may("read", kind);
  const shown = isClosed && chosen ? "연결됨 · 볼 권한이 없어요" : nameOf(kind, chosen ?? "", none);
  return html`
  <button type="button" class="field pick finds" data-a="link" data-none="${none}" role="combobox" aria-haspopup="dialog" aria-expanded="false" aria-label="${KIND_NAME[kind]}"${isClosed && html` disabled title="${rightNeeded(kind, "고르려면")}"`}>${shown}</button><input type="hidden" name="${name}" value="${chosen}">`;
}

/** What a press on such a field does, as "link" among the actions of its dialog. True when another was chosen. */
export const pickLink = (_id: string, button: HTMLElement): Promise<boolean> => pickFor(button);

/** Puts a record into such a field: its id, and its name on the button before it. */
export function setLink(field: HTMLInputElement, id: string): void {
  field.value = id;
  const button = field.previousElementSibling as HTMLElement;
  button.textContent = nameOf(FIELDS[field.name as FieldName], id, button.dataset.none);
}

/** The same where not every record may be chosen. */
export async function pickFor(button: HTMLElement, from?: readonly RecordOf<PickKind>[]): Promise<boolean> {
  const field = button.nextElementSibling as HTMLInputElement;
  const kind = FIELDS[field.name as FieldName];
  const { none } = button.dataset;
  const id = await pickRecord(kind, field.value, { none, from: from as never });
  if (id === null || id === field.value) return false;
  setLink(field, id);
  return true;
}

const PRIO_ORDER = ["low", "normal", "high", "urgent"] as const;
export const prioChips = (chosen: Task["prio"]): Markup =>
  chips(
    "prio",
    PRIO_ORDER.map((value) => ({ value, label: PRIO[value].label })),
    chosen,
  );
