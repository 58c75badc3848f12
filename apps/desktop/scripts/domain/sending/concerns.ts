import type { Concerned } from "../../core/records/read-again";
import { S } from "../../core/store";
import { mailAtt } from "./draft";
import { lineupSource } from "./lineup";
import type { Recipient } from "./recipients";

/** The records that the mail being written is made of. `words` is its text, with placeholders, and that of its design. */
export function mailConcerns(
  people: readonly Partial<Recipient>[],
  words: string,
  copied = S.mailCcStaff,
): Concerned {
  const introduces = words.includes("{{lineup}}") || mailAtt().std.includes("lineup");
  return {
    crm: people.flatMap(({ id }) => id ?? []),
    proposals: S.mailProposalId ? [S.mailProposalId] : [],
    rates: S.mailProds ?? [],
    influencers: introduces ? lineupSource().map(({ id }) => id) : [],
    staff: copied ?? [],
  };
}
