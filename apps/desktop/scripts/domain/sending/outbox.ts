import { newId } from "../../../../../contracts/ids";
import { MAIL_BATCH_MAX_ITEMS } from "../../../../../contracts/mail-policy";
import { SMS_BATCH_MAX_ITEMS } from "../../../../../contracts/sms-policy";
import type { BatchStatus, MailBatch, SmsBatch } from "../../../backend/commands-sending";
import { type BackendError, serverSaid } from "../../../backend/errors";
import { wait } from "../../base/wait";
import { onPersonChange } from "../../core/person";
import { untilDone } from "../../core/save";
import { server } from "../../core/server";
import { toast } from "../../ui/layers/toast";

/**
 * Mails and text messages to many leave by here, as one batch that the server sends at its own pace:
 *
 *   settle()   who has the last one already, though its answer was lost, leaves the list
 *   letOut()   the list is made of what is true now, and its person asked
 *   send()     the server takes it, slice after slice; whom it has is written down and leaves the list
 *
 * Where a slice gets no answer, the outbox keeps it with its key. The same list sent again goes on with that very slice,
 * and nobody gets it twice; before any other one, `settle` asks the server whether it has that slice.
 */

/** As many recipients as the server takes at a time, whatever is sent. */
const SLICE = Math.min(MAIL_BATCH_MAX_ITEMS, SMS_BATCH_MAX_ITEMS);
/** Pauses before a slice that got no answer is sent again, under the same key. */
const AGAIN_MS = [1000, 3000];

/** What the server answers to a slice. */
export interface Taken {
  batchId?: string;
  queued?: number;
  /** Recipients that want no more of it. */
  skipped?: number;
}

interface Batch {
  name: string;
  items: readonly unknown[];
  batchId?: string | undefined;
  offset?: number | undefined;
}

/** The server's commands for one kind of message. What it does not offer is missing. */
interface Road<List> {
  enqueue?: ((slice: List, key: string) => Promise<Taken | null>) | undefined;
  status?: (() => Promise<Pick<BatchStatus, "batches">>) | undefined;
}

interface Outgoing<Person, List> {
  /** In the order of the items. */
  people: readonly Person[];
  batch: List;
  /** The server has these people now. */
  taken(people: readonly Person[], answer: Taken): void;
  /** Where in the list the slice under way ends and begins. */
  step(end: number, start: number): void;
}

/** A list on its way, from the slice on that has no answer yet. */
interface Unanswered<List> {
  /** It keeps the name under which it began: a slice sent again has to be the same, or the server takes it for another. */
  rest: List;
  key: string;
  /** The batches that were there before this one. */
  before: ReadonlySet<string>;
  /** Notes that the server has the slice after all. Gives how many people that are. */
  take(): number;
}

/** What a list is called goes by whom it begins with, and so the rest of it has another name. */
const isSame = (one: Batch, { batchId: _, offset: __, ...other }: Batch): boolean =>
  one.items.length === other.items.length &&
  JSON.stringify({ ...one, name: "" }) === JSON.stringify({ ...other, name: "" });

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

export function outboxFor<List extends Batch>(roadNow: () => Road<List>) {
  let open: Unanswered<List> | undefined;
  onPersonChange(() => {
    open = undefined;
  });

  const batches = async (road = roadNow()) => (await road.status?.())?.batches ?? [];
  const goesOn = (list: List): boolean => !!open && isSame(list, open.rest);

  async function sendAll<Person>({ people, batch, taken, step }: Outgoing<Person, List>): Promise<void> {
    const road = roadNow();
    const { enqueue } = road;
    if (!enqueue) throw new Error("서버에 연결되지 않았어요");
    const begun = goesOn(batch) ? open : undefined;
    const before = begun?.before ?? new Set((await batches(road)).map(({ id }) => id));
    let { rest, key } = begun ?? { rest: batch, key: newId() };
    for (let start = 0; start < people.length; start += SLICE) {
      const those = people.slice(start, start + SLICE);
      step(start + those.length, start);
      const take = (answer: Taken = {}): number => {
        open = undefined;
        taken(those, answer);
        return those.length;
      };
      const sent = { rest, key, before, take };
      open = sent;
      const slice = { ...rest, items: rest.items.slice(0, SLICE) };
      const answer = await untilHeard(() => enqueue(slice, sent.key)).catch((error) => {
        if (open === sent && serverSaid(error)) open = undefined;
        throw error;
      });
      if (open !== sent) throw new Error("Somebody else sits here by now");
      take(answer ?? {});
      const place = { batchId: answer?.batchId ?? rest.batchId, offset: (rest.offset ?? 0) + those.length };
      rest = { ...rest, ...place, items: rest.items.slice(SLICE) };
      key = newId();
    }
  }

  return {
    /**
     * Hands a list over and tells of each slice that was taken. Fails with the first that was not: what is left can be
     * sent later. Closing the window meanwhile asks.
     */
    send: <Person>(list: Outgoing<Person, List>): Promise<void> => untilDone(sendAll(list)),

    /**
     * Whether the list stays as it is. Those who turn out to have the slice that got no answer leave it, and its person
     * is told. Fails while the server is out of reach. A list that goes on as it began (`next`) needs no asking.
     */
    async settle(next?: List): Promise<boolean> {
      const last = open;
      if (!last || (next && goesOn(next))) return true;
      const { batchId, offset = 0, name } = last.rest;
      const known = (await batches()).find((one) =>
        batchId ? one.id === batchId : one.name === name && !last.before.has(one.id),
      );
      if (open !== last || !known || known.total <= offset) return true;
      toast(`앞서 보낸 ${last.take()}곳은 이미 접수돼 있어서 뺐어요`);
      return false;
    },
  };
}

export const mailOutbox = outboxFor<MailBatch>(() => ({
  enqueue: server.client?.enqueueMailBatch,
  status: server.client?.mailBatchStatus,
}));

export const textOutbox = outboxFor<SmsBatch>(() => ({
  enqueue: server.client?.enqueueSmsBatch,
  status: server.client?.smsBatchStatus,
}));
