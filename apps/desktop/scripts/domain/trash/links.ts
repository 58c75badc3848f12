import { type Fields, fieldsOf, merge, same } from "../../../backend/merge";
import { may } from "../../core/access";
import type { Step } from "../../core/records/save";
import { type Collection, find } from "../../core/store";
import { wholeCopy } from "../../core/trash/light";
import { contentsOf, type TrashEntry } from "../../core/trash/list";
import type { Cut } from "../../core/trash/shelf";

const fieldsNow = (record: object, { was }: Cut): Fields => fieldsOf(record as Fields, Object.keys(was));

/** What was cut, as it was before. Where somebody has put something else since, that stays. */
export function relinked(record: object, cut: Cut): Fields {
  const now = fieldsNow(record, cut);
  return merge(wholeCopy(cut.left, now), now, wholeCopy(cut.was, now)).record;
}

const leadsTo = (value: unknown, ids: ReadonlySet<string>): boolean =>
  typeof value === "string"
    ? ids.has(value)
    : typeof value === "object" && value !== null && Object.values(value).some((part) => leadsTo(part, ids));

/**
 * Sets links again that were cut, as far as what they lead to is there, and adds what was unsent. Gives how many of the
 * records that stayed got theirs back.
 */
export function relink(step: Step, { payload, cuts = [] }: Pick<TrashEntry, "payload" | "cuts">): number {
  const held = contentsOf(payload).flatMap(({ name, records }) => records.map(({ id }) => ({ name, id })));
  const missing = new Set(held.flatMap(({ name, id }) => (find(name, id) ? [] : id)));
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
  const stayed = open.filter((cut) => !held.some(({ name, id }) => name === cut.name && id === cut.id));
  return new Set(stayed.map(({ id }) => id)).size;
}
