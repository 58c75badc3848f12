import { flushUnsent } from "../../../apps/desktop/scripts/core/records/save";
import { render } from "../../../apps/desktop/scripts/core/render";
import { DB, S } from "../../../apps/desktop/scripts/core/store";
import { newProposal, ppBlock } from "../../../apps/desktop/scripts/domain/proposals/proposal";

const PICTURES = 8;
/** As large as a photograph that fills a place on the paper. */
const PICTURE = `data:image/jpeg;base64,${"A".repeat(160_000)}`;

/** Opens one proposal among so many, all full of pictures. */
export async function openAmong(count: number): Promise<void> {
  const shots = Array<string>(PICTURES).fill(PICTURE);
  DB.proposals = Array.from({ length: count }, (_, at) =>
    newProposal({ id: `p${count}-${at}`, blocks: [{ ...ppBlock("pklook"), shots: [...shots] }] }),
  );
  S.route = "prop";
  S.prop = `p${count}-0`;
  render();
  await leaveSpots(1);
}

/** Writes a letter into the paper and leaves the spot, again and again, until each is saved. */
export async function leaveSpots(times: number): Promise<void> {
  const before = DB.proposals[0]?.lead.length ?? 0;
  for (let round = 0; round < times; round++) {
    const spot = document.querySelector<HTMLElement>('[data-field="lead"]');
    spot?.focus();
    document.execCommand("insertText", false, "가");
    spot?.blur();
    await flushUnsent();
  }
  if (DB.proposals[0]?.lead.length !== before + times) throw new Error("Nothing was written.");
}

export function writeAsText(times: number): void {
  for (let round = 0; round < times; round++) JSON.stringify(DB.proposals[0]);
}
