import { smsFill } from "../../../../../contracts/sms-policy";
import type { SmsBatch } from "../../../backend/commands-sending";
import { onPersonChange } from "../../core/person";
import { changeAll, type Outcome } from "../../core/save";
import { server } from "../../core/server";
import { find } from "../../core/store";
import { newAct } from "../../domain/acts";
import { letGo, type Target } from "../../domain/sending/text-recipients";

export interface Message {
  text: string;
  ad: boolean;
}

const LOGGED_SIGNS = 120;

/**
 * The server has them: they are chosen no longer, and the log of each advertiser says so. One step and one draw,
 * however many there are.
 */
export function noteTaken(
  targets: readonly Target[],
  { text, ad }: Message,
): { logged: number; outcome: Promise<Outcome> } {
  letGo(targets);
  const acts = targets.flatMap((target) => {
    if (!find("crm", target.crmId)) return [];
    const said = Array.from(smsFill(text, target)).slice(0, LOGGED_SIGNS).join("");
    return newAct("sms", { crm: target.crmId, title: "문자 발송", desc: said + (ad ? " · 광고성" : "") });
  });
  return { logged: acts.length, outcome: changeAll((step) => step.add("acts", acts)) };
}

/** A slice of which nobody knows whether the server has it, and the batches that were there before it. */
export interface Unheard {
  targets: readonly Target[];
  message: Message;
  slice: SmsBatch;
  before: ReadonlySet<string>;
}

let unheard: Unheard | undefined;
onPersonChange(() => {
  unheard = undefined;
});
export const lastUnheard = (): Unheard | undefined => unheard;
export const keepUnheard = (slice: Unheard | undefined): void => {
  unheard = slice;
};

/** The ids of all batches that the server knows. */
export async function batchIds(): Promise<Set<string>> {
  const status = await server.client?.smsBatchStatus?.();
  return new Set(status?.batches?.map(({ id }) => id));
}

/** Asks the server. Fails when it is out of reach still. */
export async function wasTaken({ slice, before }: Unheard): Promise<boolean> {
  const { batchId, offset = 0, name } = slice;
  const status = await server.client?.smsBatchStatus?.();
  const batch = status?.batches.find((one) =>
    batchId ? one.id === batchId : one.name === name && !before.has(one.id),
  );
  return (batch?.total ?? 0) > offset;
}
