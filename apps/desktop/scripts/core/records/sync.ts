import type { Task } from "../../../../../contracts";
import type { PageRecord } from "../../../../../contracts/entity";
import { BACKEND_ERROR, type BackendError } from "../../../backend/errors";
import type { Loss } from "../../../backend/outcome";
import { createSync, type Sync } from "../../../backend/sync";
import { nowISO } from "../../base/dates";
import { saveFailureNotice } from "../../ui/layers/failure-card";
import { onLook } from "../../ui/layers/look";
import { may } from "../access";
import { isMember } from "../people";
import { server } from "../server";
import { type Collection, DB, S } from "../store";
import { keepWriting } from "../trash/list";

/** Kept for people at support. Never a value of a record, never an address. */
interface SaveFailure {
  at: string;
  collection: string;
  code: string;
  kind: string;
  id: string;
  message: string;
  why: string;
  action: string;
}

declare global {
  var __lastSaveFailure: SaveFailure | undefined;
}

/** Writing that the server refused has just left the screen: the card that comes next says where it went. */
let putAway = false;
/** Its record is closed to the person by now. */
let closed = false;
const CLOSED = {
  message: "이제 볼 수 없는 항목이라 저장하지 못했어요.",
  why: "그 사이 권한이 바뀌었어요. 쓰시던 내용은 휴지통에 넣어 두었습니다.",
  action: "계속 필요하면 PM에게 권한을 요청해 주세요.",
};

/** Says on the card what the server did not take, in the words of the desktop shell where it knows more. */
async function tellFailure(error: BackendError, collection: string, refused?: string): Promise<void> {
  const place = putAway ? " 쓰시던 내용은 휴지통에 넣어 두었습니다." : "";
  putAway = false;
  console.error(`[KOVARIN] ${collection} 저장 실패`, error.code, error.message);
  const { code, userMessage: message, whyMessage: why, action } = error;
  const isClosed = closed;
  closed = false;
  // A notice to somebody who has left since this page was read. Its person has typed none of it and cannot correct it.
  if (collection === "notes" && refused && code === BACKEND_ERROR.INVALID_ARGUMENT)
    return current.remove(collection, [refused]);
  const texts = isClosed ? { ...CLOSED } : { message, why, action };
  const about = { kind: "", id: "" };
  try {
    const diagnosis = await globalThis.kvosDesktop?.reportSaveFailure({
      collection,
      operation: "setCollection",
      error: { code, message: error.message },
    });
    about.kind = diagnosis?.kind ?? "";
    about.id = diagnosis?.id ?? "";
    if (diagnosis?.message && !isClosed)
      Object.assign(texts, {
        message: diagnosis.message,
        why: diagnosis.why || why,
        action: diagnosis.action || action,
      });
  } catch (failure) {
    console.warn("[KOVARIN] 저장 진단 실패", failure);
  }
  texts.why += place;
  globalThis.__lastSaveFailure = {
    at: nowISO(),
    collection,
    code: code.slice(0, 80),
    ...about,
    ...texts,
  };
  saveFailureNotice(texts);
}

/** Puts writing that leaves the screen into the trash, and tells of a colleague's that was replaced. */
export function keep(loss: Loss): void {
  // The server says the same of what is deleted and of what is closed to somebody.
  closed = loss.why === "deleted" && !may("read", loss.name as Collection);
  keepWriting(closed ? { ...loss, why: "closed" } : loss);
  putAway = loss.why === "refused";
  // A toast would be gone at once: the save that follows has its own.
  if (loss.why === "replaced")
    saveFailureNotice({
      message: "동료도 같은 칸을 고쳤어요.",
      why: "나중에 쓰신 내용을 남기고, 동료가 쓴 내용은 휴지통에 넣어 두었습니다.",
      action: "동료가 쓴 내용이 필요하면 설정의 휴지통에서 되살려 주세요.",
    });
}

/** Private tasks of others stay out of the page, should the server ever send one. */
function mayShow(name: string, record: PageRecord): boolean {
  const task = record as Task;
  return name !== "tasks" || !task.private || !S.me || isMember(task, S.me);
}

/** What looks on: the live screen draws when records changed by themselves, the sync dot shows how saving goes. */
export const onlookers = {
  changed: (_collection: string): void => {},
  refused: (): void => {},
  progress: (): void => {},
};

const waiting = new Set<() => void>();
let current: Sync;

/** Once a page. Tests begin with a new one when another person sits down. */
export function openSync(): void {
  waiting.clear();
  current = createSync({
    records: DB as unknown as Record<string, PageRecord[]>,
    server: () => (server.client ? (server.client.records ?? null) : server.local),
    allow: mayShow,
    on: {
      changed(name) {
        for (const look of waiting) look();
        onlookers.changed(name);
      },
      failed(error, name, refused) {
        // What was refused stands there again as it was, also for somebody who is just writing elsewhere.
        onlookers.refused();
        void tellFailure(error, name, refused);
      },
      lost: keep,
      progress() {
        for (const look of waiting) look();
        onlookers.progress();
      },
    },
  });
}

openSync();
onLook(
  () => current.look(),
  () => current.hold(),
);

/** The road between this page's store and the company server. */
export const sync = (): Sync => current;

/** This page has not read it yet: an empty list says nothing about it. */
export const isUnread = (name: Collection): boolean => !!server.client?.records && !current.isLoaded(name);

/** Read before the person went away, or on another day: nobody should conclude from it that there is nothing. */
export const isOutdated = (name: Collection): boolean => !!server.client?.records && current.isOutdated(name);

const until = (isSo: () => boolean): Promise<void> =>
  new Promise((done) => {
    const look = (): void => {
      if (!isSo()) return;
      waiting.delete(look);
      done();
    };
    waiting.add(look);
    look();
  });

/** Settles when all of these have been read at least once. */
export const untilRead = (names: readonly Collection[]): Promise<void> => until(() => !names.some(isUnread));

/** The server has said what became of them: deleted, or standing in their lists. */
export const isAnswered = (name: Collection, ids: readonly string[]): boolean =>
  !ids.some((id) => current.isUnderWay(name, id));

/** Settles when that is so, however long a break takes. */
export const untilAnswered = (name: Collection, ids: readonly string[]): Promise<void> =>
  until(() => isAnswered(name, ids));
