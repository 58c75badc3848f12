import type { OrgUnit, Staff } from "../../../../../contracts";
import { may } from "../../core/access";
import { type Step, sGet } from "../../core/records/save";
import { type Collection, find, type RecordOf } from "../../core/store";
import { contentsOf, type TrashEntry } from "../../core/trash/list";
import { ceoId, orgPeople } from "../team/org";
import { otherWith } from "../team/people";
import { relinked } from "./links";

/**
 * The company has gone on since something was deleted. What could not be entered anew today does not come
 * back either, and its person reads that before the rest does.
 */
const missingIn = <C extends Collection>(payload: TrashEntry["payload"] = {}, name: C): RecordOf<C>[] =>
  contentsOf(payload)
    .filter((held) => held.name === name)
    .flatMap(({ records }) => records.filter(({ id }) => !find(name, id)) as unknown as RecordOf<C>[]);

const headsIn = (unit: OrgUnit | undefined): string[] =>
  unit ? orgPeople(unit).filter((id) => unit.ranks?.[id] === "ceo") : [];

/** Who would lead the company beside its present head. */
function secondHeads(entry: TrashEntry, head: string): string[] {
  const relinkedUnits = (entry.cuts ?? []).flatMap((cut) => {
    const unit = cut.name === "org" && find("org", cut.id);
    return unit ? { ...unit, ...relinked(unit, cut) } : [];
  });
  const heads = [...missingIn(entry.payload, "org"), ...relinkedUnits].flatMap((unit) => {
    const now = headsIn(find("org", unit.id));
    return headsIn(unit).filter((id) => id !== head && !now.includes(id));
  });
  return [...new Set(heads)];
}

/** Templates of contracts that the present person may not bring back. */
const lostTemplates = ({ along, payload }: TrashEntry) =>
  missingIn(payload, "contracts").length
    ? missingIn(along, "ctTemplates").filter((template) => !may("delete", "ctTemplates", template))
    : [];

/** What decides whether all of an entry can come back. */
export const judgedBy = ({ payload, along }: Pick<TrashEntry, "payload" | "along">): Collection[] => [
  ...(contentsOf(payload).some(({ name }) => name === "staff" || name === "org")
    ? (["staff", "org"] as const)
    : []),
  ...(along ? (["ctTemplates"] as const) : []),
];

/** Whose address somebody else has by now, in sentences. */
export const addressesTaken = (people: readonly Staff[]): string[] =>
  people.flatMap(({ id, name, workEmail, googleEmail }) => {
    const other = otherWith(workEmail, id) ?? otherWith(googleEmail, id);
    return other ? `${name} 님의 주소는 이제 ${other.name} 님이 써서, 주소 없이 돌아옵니다.` : [];
  });

/** What will not come back as it was, in sentences for its person. The page may be hours old, so it looks first. */
export async function changesIn(entry: TrashEntry): Promise<string[]> {
  const { payload } = entry;
  await Promise.all(judgedBy(entry).map(sGet));

  const people = missingIn(payload, "staff");
  const nameOf = (id: string) => (find("staff", id) ?? people.find((one) => one.id === id))?.name;
  const left = new Set(
    missingIn(payload, "org")
      .flatMap(orgPeople)
      .filter((id) => !nameOf(id)),
  );
  const head = ceoId();
  const heads = head ? secondHeads(entry, head).flatMap((id) => nameOf(id) ?? []) : [];
  return [
    ...addressesTaken(people),
    left.size > 0 && `그 사이 나간 ${left.size}명은 맡았던 일에서 빠집니다.`,
    head &&
      heads.length > 0 &&
      `대표는 이제 ${nameOf(head)} 님이라, ${heads.join(" · ")} 님은 대표 직함 없이 돌아옵니다.`,
    ...lostTemplates(entry).map(({ name }) => `「${name}」 틀이 지워져서, 계약서가 기본 틀의 글로 나옵니다.`),
  ].filter((line) => !!line) as string[];
}

/** Puts right what has come back. `head` led the company before. */
export function fitIn(
  step: Step,
  { payload, cuts = [] }: Pick<TrashEntry, "payload" | "cuts">,
  head: string | null,
): void {
  const living = (name: Collection): string[] =>
    [
      ...contentsOf(payload).flatMap((held) => (held.name === name ? held.records : [])),
      ...cuts.filter((cut) => cut.name === name),
    ].flatMap(({ id }) => (find(name, id) ? id : []));
  const [people, units] = [living("staff"), living("org")];
  if (people.length)
    step.conclude("staff", people, (person) => {
      if (otherWith(person.workEmail, person.id)) person.workEmail = "";
      if (otherWith(person.googleEmail, person.id)) person.googleEmail = null;
    });
  if (units.length)
    step.conclude("org", units, (unit) => {
      for (const job of unit.jobs) {
        job.who = job.who.filter((id) => find("staff", id));
        if (job.pm && !job.who.includes(job.pm)) job.pm = null;
      }
      for (const id of headsIn(unit)) if (head && id !== head) delete unit.ranks[id];
    });
}
