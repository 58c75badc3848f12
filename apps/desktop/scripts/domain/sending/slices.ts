import { newId } from "../../../../../contracts/ids";
import { MAIL_BATCH_MAX_ITEMS } from "../../../../../contracts/mail-policy";
import { SMS_BATCH_MAX_ITEMS } from "../../../../../contracts/sms-policy";
import { BACKEND_ERROR } from "../../../backend/errors";
import { onPersonChange } from "../../core/person";
import { untilDone } from "../../core/save";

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

interface Batch<Item = unknown> {
  name?: string;
  items: readonly Item[];
}

/** A list on its way: what the server has answered, and the key of the slice nobody has heard of since. */
interface Journey {
  batch: Batch;
  answers: Taken[];
  key: string;
}

const journeys = new Set<Journey>();
onPersonChange(() => journeys.clear());

const restOf = ({ batch, answers }: Journey): Batch => ({
  ...batch,
  items: batch.items.slice(answers.length * SLICE),
});

/** What a list is called goes by whom it begins with: the rest of it has another name and is the same batch. */
const isSame = (one: Batch, other: Batch): boolean =>
  one.items.length === other.items.length &&
  JSON.stringify({ ...one, name: "" }) === JSON.stringify({ ...other, name: "" });

const begunWith = (list: Batch): Journey | undefined =>
  [...journeys].find((one) => isSame(list, one.batch) || isSame(list, restOf(one)));

/** Sent now, the list goes on where it broke off. */
export const hasBegun = (list: Batch): boolean => !!begunWith(list);

function begin(batch: Batch): Journey {
  const journey = { batch, answers: [], key: newId() };
  journeys.add(journey);
  return journey;
}

async function travel<Item, List extends Batch<Item>>(
  given: List,
  send: (slice: List & Place, key: string) => Promise<Taken | null>,
  step?: (end: number, start: number) => void,
): Promise<Required<Taken>> {
  const journey = begunWith(given) ?? begin(given);
  const { answers } = journey;
  const batch = journey.batch as List;
  const { items } = batch;
  const before = items.length - given.items.length;
  const batchId = () => answers.findLast((answer) => answer.batchId)?.batchId;
  for (let offset = answers.length * SLICE; offset < items.length; offset += SLICE) {
    step?.(Math.min(offset + SLICE, items.length) - before, offset - before);
    const place = offset ? { batchId: batchId(), offset } : {};
    const slice = { ...batch, items: items.slice(offset, offset + SLICE), ...place };
    const answer = await send(slice, journey.key).catch((error) => {
      // Somebody has stopped the batch: sent again, the list is a new one.
      if (error?.code === BACKEND_ERROR.CONFLICT) journeys.delete(journey);
      throw error;
    });
    answers.push(answer ?? {});
    journey.key = newId();
  }
  journeys.delete(journey);
  const sum = (count: "queued" | "skipped") => answers.reduce((all, one) => all + (one[count] ?? 0), 0);
  return { batchId: batchId() ?? "", queued: sum("queued"), skipped: sum("skipped") };
}

/**
 * Hands a long list of recipients to the server, slice after slice, as one batch. When a slice fails, the whole fails;
 * the same list sent again, or what is left of it, goes on with that very slice, so that nobody gets a message twice.
 * Closing the window meanwhile asks. `step` is told where in the given list the slice under way ends and begins.
 */
export const sendInSlices: typeof travel = (...args) => untilDone(travel(...args));
