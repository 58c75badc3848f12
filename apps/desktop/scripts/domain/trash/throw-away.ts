import type { Contract } from "../../../../../contracts";
import { changedFields, copyOf, fieldsOf } from "../../../backend/merge";
import type { Outcome } from "../../../backend/outcome";
import { changeAll, type Step } from "../../core/records/save";
import { sync } from "../../core/records/sync";
import { find } from "../../core/store";
import { lightCopy } from "../../core/trash/light";
import { contentsOf, type Held, trashPush } from "../../core/trash/list";
import type { Beside, Cut } from "../../core/trash/shelf";
import { ctTplOf } from "../contracts/contract";
import { idsIn, isSettled, settle } from "./settle";

/**
 * Deletes that can be taken back: the trash gets a copy of what goes, and a note of each link that is cut with it. What
 * comes back from there is told in ./restore.
 */
export type Contents = Readonly<Record<string, unknown>>;

function cutOf(name: string, was: Held, left: Held): Cut[] {
  const fields = changedFields(left, was);
  return fields.length
    ? [{ name, id: was.id, was: fieldsOf(was, fields), left: copyOf(fieldsOf(left, fields)) }]
    : [];
}

/** The same step, but what it changes in records that stay is noted. */
function noting(step: Step, cuts: Cut[]): Step {
  const noted =
    (how: "change" | "conclude"): Step["change"] =>
    (name, ids, ...edit) => {
      const before = [ids].flat().flatMap((id) => copyOf(find(name, id as string)) ?? []);
      step[how](name, ids, ...edit);
      for (const was of before) cuts.push(...cutOf(name, was as never, find(name, was.id) as never));
    };
  return { ...step, change: noted("change"), conclude: noted("conclude") };
}

/** The server brings a record back as it had it. What was written since then is in the copy alone. */
const unsentIn = (contents: Contents): Cut[] =>
  contentsOf(contents).flatMap(({ name, records }) =>
    records.flatMap((record) => {
      const [known, copy] = [lightCopy(sync().known(name, record.id)), lightCopy(record)];
      return known ? cutOf(name, copy, known).map((cut): Cut => ({ ...cut, isUnsent: true })) : [];
    }),
  );

/** A contract has its wording from its template, which may be deleted once no contract uses it any more. */
function templatesOf(contents: Contents): Beside["along"] {
  const contracts = contentsOf(contents).flatMap(({ name, records }) =>
    name === "contracts" ? (records as unknown as Contract[]) : [],
  );
  const templates = [...new Set(contracts.flatMap(({ tpl }) => ctTplOf(tpl) ?? []))];
  return templates.length ? { ctTemplates: templates } : undefined;
}

type Work = (step: Step) => void;
/** How a step is sent, by what its message has to tell: `changeAll`, `changeEach`, `changeMany`. */
type Send<Result> = (work: Work) => Promise<Result>;

/** Sends a step that deletes: `keep` puts into the trash what has to stand beside the copies. */
export async function withNotes<Result>(
  send: Send<Result>,
  contents: Contents,
  keep: (beside: Beside) => void,
  work: Work,
): Promise<Result> {
  const cuts: Cut[] = [];
  const result = await send((step) => {
    cuts.push(...unsentIn(contents));
    const along = templatesOf(contents);
    work(noting(step, cuts));
    keep({ cuts, open: idsIn(contents), ...(along && { along }) });
  });
  const settled = settle(contents, cuts);
  // Whoever deletes without a line hears of that at once.
  if (isSettled(contents)) await settled;
  return result;
}

export interface TrashCopy {
  kind: string;
  label: string;
  contents: Contents;
}

/** Deletes with a copy in the trash: what `contents` names, or what `work` does where more hangs on it. */
export const withCopy = <Result>(
  send: Send<Result>,
  { kind, label, contents }: TrashCopy,
  work: Work = (step) => {
    for (const { name, records } of contentsOf(contents))
      step.remove(
        name,
        records.map(({ id }) => id),
      );
  },
): Promise<Result> =>
  withNotes(
    send,
    contents,
    (beside) => {
      // On a device that is nearly full, the copy alone is better than nothing.
      if (!trashPush(kind, label, contents, beside)) trashPush(kind, label, contents);
    },
    work,
  );

export const throwAway = (copy: TrashCopy, work?: Work): Promise<Outcome> => withCopy(changeAll, copy, work);
