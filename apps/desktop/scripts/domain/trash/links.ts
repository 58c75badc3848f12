import { type Fields, fieldsOf, merge, same } from "../../../backend/merge";
import { may } from "../../core/access";
import type { Step } from "../../core/save";
import { type Collection, find } from "../../core/store";
import { contentsOf, type TrashEntry } from "../../core/trash/list";
import type { Cut } from "../../core/trash/shelf";

const fieldsNow = (record: object, { was }: Cut): Fields => fieldsOf(record as Fields, Object.keys(was));

/** The fields that a delete has cut, as they were before. Where somebody has put something else since, that stays. */
export const relinked = (record: object, cut: Cut): Fields =>
  merge(cut.left, fieldsNow(record, cut), cut.was).record;

const leadsTo = (value: unknown, ids: ReadonlySet<string>): boolean =>
  typeof value === "string"
    ? ids.has(value)
    : typeof value === "object" && value !== null && Object.values(value).some((part) => leadsTo(part, ids));

/** Sets links again that were cut, as far as what they lead to is there. Gives how many records got theirs back. */
export function relink(step: Step, { payload, cuts = [] }: TrashEntry): number {
  const missing = new Set(
    contentsOf(payload).flatMap(({ name, records }) =>
      records.flatMap(({ id }) => (find(name, id) ? [] : id)),
    ),
  );
  const open = cuts.filter((cut) => {
    const name = cut.name as Collection;
    const record = find(name, cut.id);
    if (!record || !may("update", name, record as never) || leadsTo(cut.was, missing)) return false;
    return !same(relinked(record, cut), fieldsNow(record, cut));
  });
  for (const cut of open)
    step.conclude(
      cut.name as Collection,
      cut.id,
      (record) => void Object.assign(record, relinked(record, cut)),
    );
  return new Set(open.map(({ id }) => id)).size;
}
