import { BackendError, toBackendError } from "../../../backend/errors";
import { messageOf } from "../../base/errors";
import { wait } from "../../base/wait";
import { findOrTell } from "../../core/records/missing";
import { type Concerned, PATIENCE_MS, readAgain } from "../../core/records/read-again";
import { RECORD_NAME } from "../../core/records/record-names";
import type { Collection, RecordOf } from "../../core/store";
import { askOk, type Change } from "../../ui/layers/ask";
import { whileSlow } from "../../ui/layers/busy";
import { loadBranding } from "../company";
import { newsOf, type Piece } from "./news";

/**
 * Everything that leaves the house passes here: mails, text messages, boards, papers, links. Nothing of it can be taken
 * back, and the page it is made on may be hours old. So the records it is made of are read again, and what they say
 * then holds.
 */
export interface WayOut<Made> {
  /** What it is made of, as far as the page knows. Asked again after reading: a round may share another proposal by now. */
  concerns(): Concerned;
  /**
   * Makes it from the store as that stands. What was made last is what leaves. Where nothing is left to make, this tells
   * why and gives nothing.
   */
  make(): Made | undefined;
  pieces(made: Made): readonly Piece[];
  /**
   * Asked first, once everything is read: who gets nothing after all, by the ids of their pieces. Without an answer,
   * nothing leaves.
   */
  spare?(): Promise<readonly string[] | undefined>;
  /**
   * The question that always comes before it leaves. It shows the changes (`askOk` does): what its person could not see
   * yet. Without a question of its own, people are asked only where something reads otherwise.
   */
  ask?(made: Made, changes: readonly Change[]): Promise<boolean>;
  /** Without a question of its own: what people are asked whether to do, "공유", "저장" or "복사". */
  act?: string;
  /** Needs no server: out of reach, it is made from what the page has, and may be old. */
  isLocal?: boolean;
}

export interface Passed<Made> {
  made: Made;
  /** What has changed and stood in no question. It belongs into the message: see `withNews`. */
  news: readonly string[];
}

const MAY_BE_OLD = "서버에 닿지 않아 예전 내용일 수 있어요";
const UNREAD = "서버에서 최신 내용을 확인하지 못했어요";

/** Reads what is concerned, and then what that names besides. */
async function readAll(concerns: () => Concerned): Promise<void> {
  const read = new Set<string>();
  for (;;) {
    const open: Concerned = {};
    for (const [collection, ids] of Object.entries(concerns())) {
      const unread = (ids === "all" ? ["all"] : ids).filter((id) => !read.has(`${collection}/${id}`));
      for (const id of unread) read.add(`${collection}/${id}`);
      if (unread.length) open[collection as Collection] = ids === "all" ? ids : unread;
    }
    if (!Object.keys(open).length) return;
    await readAgain(open);
  }
}

const tooLate = async (): Promise<never> => {
  await wait(PATIENCE_MS);
  throw new Error("timed out");
};

/** False when the server cannot be read and the paper does not need it. */
async function refresh({ concerns, isLocal }: WayOut<unknown>): Promise<boolean> {
  const reading = Promise.all([readAll(concerns), loadBranding()]);
  const heard = isLocal ? Promise.race([reading, tooLate()]) : reading;
  try {
    await whileSlow("최신 내용 확인 중", "그 사이 바뀐 것이 없는지 다시 읽고 있어요", heard);
    return true;
  } catch (error) {
    console.warn("[내보내기]", messageOf(error));
    if (isLocal) return false;
    throw new BackendError(toBackendError(error).code, { message: UNREAD, cause: error });
  }
}

const askAbout = (changes: readonly Change[], act = "발송"): Promise<boolean> =>
  askOk(`바뀐 내용으로 ${act}할까요?`, {
    desc: "이 화면을 연 뒤에 동료가 고친 것이 있어요.",
    changes,
    ok: `${act}하기`,
    unasked: true,
  });

/**
 * Lets something out of the house, as it is true now: gives what may leave. Nothing comes back when its person has
 * stopped it. Fails when the server cannot be read: then nothing may leave.
 */
export async function letOut<Made>(way: WayOut<Made>): Promise<Passed<Made> | undefined> {
  const first = way.make();
  if (first === undefined) return undefined;
  let seen = way.pieces(first);
  for (let isFirst = true; ; isFirst = false) {
    const isRead = await refresh(way);
    if (isFirst && way.spare) {
      const spared = await way.spare();
      if (!spared) return undefined;
      // Whom somebody has left out is no news to them.
      seen = seen.filter(({ id }) => !spared.includes(id));
    }
    const made = way.make();
    if (made === undefined) return undefined;
    const pieces = way.pieces(made);
    const { told, shown } = newsOf(seen, pieces);
    const old = isRead ? [] : [MAY_BE_OLD];
    if (!shown.length && !(isFirst && way.ask)) return { made, news: [...told, ...old] };
    const changes = [...told.map((what) => ({ what })), ...shown];
    if (!(await (way.ask?.(made, changes) ?? askAbout(changes, way.act)))) return undefined;
    seen = pieces;
  }
}

/**
 * Lets the paper of one record out, as a file, on paper or by the clipboard. `textOf` is what it says; `more` names the
 * other records that it is made of.
 */
export const letOutPaper = <C extends keyof typeof RECORD_NAME>(
  collection: C,
  id: string,
  act: string,
  textOf: (record: RecordOf<C>) => string,
  more: Concerned = {},
): Promise<Passed<RecordOf<C>> | undefined> =>
  letOut<RecordOf<C>>({
    concerns: () => ({ ...more, [collection]: [id] }),
    make: () => findOrTell(collection, id),
    pieces: (record) => [{ id, name: RECORD_NAME[collection], text: textOf(record) }],
    act,
    isLocal: true,
  });

/** The message for what has left, with what was otherwise than its person knew. */
export const withNews = (text: string, news: readonly string[]): string => [text, ...news].join(" · ");
