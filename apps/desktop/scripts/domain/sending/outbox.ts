import { newId } from "../../../../../contracts/ids";
import { MAIL_BATCH_MAX_ITEMS } from "../../../../../contracts/mail-policy";
import { SMS_BATCH_MAX_ITEMS } from "../../../../../contracts/sms-policy";
import type { BatchStatus, MailBatch, SmsBatch } from "../../../backend/commands-sending";
import {
  BACKEND_ERROR,
  type BackendError,
  isNotFound,
  nothingIfWithheld,
  serverSaid,
} from "../../../backend/errors";
import { wait } from "../../base/wait";
import { untilDone } from "../../core/records/save";
import { server } from "../../core/server";
import { toast } from "../../ui/layers/toast";
import { mailBatches } from "./never-left";

/**
 * Mails and text messages to many leave by here, as one batch that the server sends at its own pace:
 *
 *   settle()   who has the last one already, though its answer was lost, leaves the list
 *   letOut()   the list is made of what is true now, and its person asked
 *   send()     the server takes it, slice after slice; whom it has is written down and leaves the list
 *
 * Where the line breaks, the outbox keeps the rest of the list with the key of its next slice. The same list sent again
 * goes on with that very slice, and nobody gets it twice; before any other one, `settle` asks whether the server has it.
 */

/** As many recipients as the server takes at a time, whatever is sent. */
const SLICE = Math.min(MAIL_BATCH_MAX_ITEMS, SMS_BATCH_MAX_ITEMS);
/** Pauses before a slice that got no answer is sent again, under the same key. */
const AGAIN_MS: readonly number[] = [1000, 3000];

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

type Enqueue<List> = (slice: List, key: string) => Promise<Taken | null>;

/** The server's commands for one kind of message. What it does not offer is missing. */
interface Road<List> {
  enqueue?: Enqueue<List> | undefined;
  status?: (() => Promise<Pick<BatchStatus, "batches"> | undefined>) | undefined;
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

/** A list that the server has not taken whole. */
interface Open<List> {
  /** What is left of it. It keeps the name under which it began: a slice sent again has to be the same one. */
  rest: List;
  /** Of the next slice. */
  key: string;
  /** That slice got no answer: nobody knows whether the server has it. */
  isUnheard: boolean;
  /** Notes that the server has it. Gives how many people that are. */
  take(answer?: Taken): number;
  /** The batches that were there before this one. */
  before: ReadonlySet<string>;
}

/** What a list is called goes by whom it begins with, and so the rest of it has another name. */
const isSame = (one: Batch, { batchId: _, offset: __, ...other }: Batch): boolean =>
  one.items.length === other.items.length &&
  JSON.stringify({ ...one, name: "" }) === JSON.stringify({ ...other, name: "" });

export function outboxFor<List extends Batch>(roadNow: () => Road<List>) {
  let open: Open<List> | undefined;
  const goesOn = (list: List): boolean => !!open && isSame(list, open.rest);
  /** Nothing where the server does not tell: then nobody knows what became of one. */
  const batches = async () => (await roadNow().status?.().catch(nothingIfWithheld))?.batches;

  async function begin(batch: List): Promise<Open<List>> {
    const before = new Set((await batches())?.map(({ id }) => id));
    return { rest: batch, key: newId(), isUnheard: false, take: () => 0, before };
  }

  /** Whether the batch takes nobody any more, as somebody has stopped it. */
  async function isClosed({ batchId }: List): Promise<boolean> {
    const all = batchId && (await batches().catch(() => undefined));
    return !!all && all.find(({ id }) => id === batchId)?.status !== "active";
  }

  /** Sends the next slice until the server says something to it. */
  async function sendSlice(list: Open<List>, enqueue: Enqueue<List>, pauses = AGAIN_MS): Promise<Taken> {
    const { rest, key } = list;
    try {
      return (await enqueue({ ...rest, items: rest.items.slice(0, SLICE) }, key)) ?? {};
    } catch (error) {
      const isConflict = (error as BackendError).code === BACKEND_ERROR.CONFLICT;
      // The batch was stopped, or is gone: whoever is left begins another one.
      const isOver = isNotFound(error) || (isConflict && (await isClosed(rest)));
      if (isOver && open === list) open = undefined;
      // A server that is still at the first try refuses the second, and has the slice soon.
      const isHeard = isOver || (!isConflict && serverSaid(error as BackendError));
      if (!isHeard) list.isUnheard = true;
      const [pause, ...more] = pauses;
      if (isHeard || pause === undefined) throw error;
      await wait(pause);
      return sendSlice(list, enqueue, more);
    }
  }

  async function sendAll<Person>({ people, batch, taken, step }: Outgoing<Person, List>): Promise<void> {
    const { enqueue } = roadNow();
    if (!enqueue) throw new Error("서버에 연결되지 않았어요");
    const list = open && goesOn(batch) ? open : await begin(batch);
    open = list;
    for (let start = 0; start < people.length; start += SLICE) {
      const those = people.slice(start, start + SLICE);
      const { length } = those;
      step(start + length, start);
      list.take = (answer = {}) => {
        taken(those, answer);
        return length;
      };
      const answer = await sendSlice(list, enqueue);
      const { rest } = list;
      const place = { batchId: answer.batchId ?? rest.batchId, offset: (rest.offset ?? 0) + length };
      list.rest = { ...rest, ...place, items: rest.items.slice(SLICE) };
      list.key = newId();
      list.isUnheard = false;
      list.take(answer);
    }
    open = undefined;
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
      if (!last?.isUnheard || (next && goesOn(next))) return true;
      const { batchId, offset = 0, name, items } = last.rest;
      const slice = Math.min(items.length, SLICE);
      // A colleague may write to the same people, and a batch is called by whom it begins with.
      const isThere = (await batches())?.some(({ id, total, ...one }) =>
        batchId
          ? id === batchId && total > offset
          : one.name === name && total === slice && !last.before.has(id),
      );
      if (open !== last || !isThere) return true;
      open = undefined;
      toast(`앞서 보낸 ${last.take()}곳은 이미 접수돼 있어서 뺐어요`);
      return false;
    },
  };
}

export const mailOutbox = outboxFor<MailBatch>(() => ({
  enqueue: server.client?.enqueueMailBatch,
  status: mailBatches,
}));

export const textOutbox = outboxFor<SmsBatch>(() => ({
  enqueue: server.client?.enqueueSmsBatch,
  status: server.client?.smsBatchStatus,
}));
