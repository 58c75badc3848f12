import type { BatchStatus } from "../../../backend/commands-sending";
import { type BackendError, serverSaid } from "../../../backend/errors";
import { wait } from "../../base/wait";
import { onPersonChange } from "../../core/person";
import { server } from "../../core/server";
import { S } from "../../core/store";
import { hasBegun, sendInSlices, type Taken } from "./slices";

type Channel = "mail" | "sms";

interface List<Item> {
  name: string;
  items: Item[];
  batchId?: string | undefined;
  offset?: number | undefined;
}

/** Pauses before a slice that got no answer is sent again. It keeps its key, so nobody gets it twice. */
const AGAIN_MS = [1000, 3000];

async function untilHeard<T>(send: () => Promise<T>): Promise<T> {
  for (const pause of AGAIN_MS)
    try {
      return await send();
    } catch (error) {
      if (serverSaid(error as BackendError)) throw error;
      await wait(pause);
    }
  return send();
}

/** A slice of which nobody knows whether the server has it, and the batches that were there before it. */
interface Unheard {
  slice: List<unknown>;
  before: ReadonlySet<string>;
  /** Notes that it was taken after all. */
  take(): void;
}
const unheard = new Map<Channel, Unheard>();
onPersonChange(() => unheard.clear());

async function batches(channel: Channel): Promise<BatchStatus["batches"]> {
  const { client } = server;
  const status = await (channel === "mail" ? client?.mailBatchStatus?.() : client?.smsBatchStatus?.());
  return status?.batches ?? [];
}

interface Road<Person, Item, Batch extends List<Item>> {
  /** In the order of the items. */
  people: readonly Person[];
  batch: Batch;
  enqueue(slice: Batch, key: string): Promise<Taken | undefined>;
  /** The server has these people now. */
  taken(people: readonly Person[], answer: Taken): void;
  /** Where in the list the slice under way ends and begins. */
  step(end: number, start: number): void;
}

/**
 * Hands a list to the server, slice after slice, and tells of each that was taken. Fails with the first that was not;
 * what is left can be handed over later.
 */
export async function handOver<Person, Item, Batch extends List<Item>>(
  channel: Channel,
  { people, batch, enqueue, taken, step }: Road<Person, Item, Batch>,
): Promise<void> {
  const { me } = S;
  const before = unheard.get(channel)?.before ?? new Set((await batches(channel)).map(({ id }) => id));
  let [start, end] = [0, 0];
  const send = async (slice: Batch, key: string): Promise<Taken> => {
    const those = people.slice(start, end);
    unheard.set(channel, { slice, before, take: () => taken(those, {}) });
    const answer = await untilHeard(() => enqueue(slice, key)).catch((error) => {
      if (serverSaid(error)) unheard.delete(channel);
      throw error;
    });
    // Somebody else may sit here by now.
    if (S.me === me) {
      unheard.delete(channel);
      taken(those, answer ?? {});
    }
    return answer ?? {};
  };
  await sendInSlices<Item, Batch>(batch, send, (to, from) => {
    [start, end] = [from, to];
    step(to, from);
  });
}

/**
 * The last slice got no answer: sent anew with other words, it would reach people twice if the server has it after all.
 * Gives how many people that are. Fails while the server is out of reach. A list that goes on as it began (`next`)
 * needs no asking.
 */
export async function settleUnheard(channel: Channel, next?: List<unknown>): Promise<number> {
  const last = unheard.get(channel);
  if (!last || (next && hasBegun(next))) return 0;
  const { batchId, offset = 0, name, items } = last.slice;
  const known = (await batches(channel)).find((one) =>
    batchId ? one.id === batchId : one.name === name && !last.before.has(one.id),
  );
  unheard.delete(channel);
  if ((known?.total ?? 0) <= offset) return 0;
  last.take();
  return items.length;
}
