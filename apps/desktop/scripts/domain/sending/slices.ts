import { newId } from "../../../../../contracts/ids";
import { MAIL_BATCH_MAX_ITEMS } from "../../../../../contracts/mail-policy";
import { SMS_BATCH_MAX_ITEMS } from "../../../../../contracts/sms-policy";
import { BACKEND_ERROR } from "../../../backend/errors";
import { onPersonChange } from "../../core/person";
import { untilDone } from "../../core/save";
import { digest } from "./digest";

/** As many recipients as the server takes at a time, whatever is sent. */
const SLICE = Math.min(MAIL_BATCH_MAX_ITEMS, SMS_BATCH_MAX_ITEMS);

/** What the server answers to a slice. */
export interface Taken {
  batchId?: string;
  queued?: number;
  /** Recipients that want no more of it. */
  skipped?: number;
}

interface Place {
  batchId?: string | undefined;
  offset?: number;
}

/** A list on its way: what the server has answered, and the key of the slice nobody has heard of since. */
interface Journey {
  answers: Taken[];
  key: string;
}

const journeys = new Map<string, Journey>();
onPersonChange(() => journeys.clear());

async function travel<Item, Batch extends { items: readonly Item[] }>(
  batch: Batch,
  send: (slice: Batch & Place, key: string) => Promise<Taken | null>,
  step?: (end: number, start: number) => void,
): Promise<Required<Taken>> {
  const { items } = batch;
  const name = digest(JSON.stringify(batch));
  const journey = journeys.get(name) ?? { answers: [], key: newId() };
  journeys.set(name, journey);
  const { answers } = journey;
  const batchId = () => answers.findLast((answer) => answer.batchId)?.batchId;
  for (let offset = answers.length * SLICE; offset < items.length; offset += SLICE) {
    step?.(Math.min(offset + SLICE, items.length), offset);
    const place = offset ? { batchId: batchId(), offset } : {};
    const slice = { ...batch, items: items.slice(offset, offset + SLICE), ...place };
    const answer = await send(slice, journey.key).catch((error) => {
      // Somebody has stopped the batch: sent again, the list is a new one.
      if (error?.code === BACKEND_ERROR.CONFLICT) journeys.delete(name);
      throw error;
    });
    answers.push(answer ?? {});
    journey.key = newId();
  }
  journeys.delete(name);
  const sum = (count: "queued" | "skipped") => answers.reduce((all, one) => all + (one[count] ?? 0), 0);
  return { batchId: batchId() ?? "", queued: sum("queued"), skipped: sum("skipped") };
}

/**
 * Hands a long list of recipients to the server, slice after slice, as one batch. When a slice fails, the whole fails;
 * the same list sent again goes on with that very slice, so that nobody gets a message twice. Closing the window
 * meanwhile asks. `step` is told where the slice under way ends and begins.
 */
export const sendInSlices: typeof travel = (...args) => untilDone(travel(...args));
