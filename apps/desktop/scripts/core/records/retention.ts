import { addDays, dayOf, today } from "../../base/dates";
import { server } from "../server";
import { DB, type LogCollection, S } from "../store";
import { remove } from "./save";

export const RET_OPTS = {
  "1w": { label: "1주", days: 7 },
  "1m": { label: "1개월", days: 30 },
  "3m": { label: "3개월", days: 90 },
  all: { label: "계속 보관", days: null },
} as const;

export const RET_LABEL: Record<LogCollection, string> = {
  notes: "알림",
  acts: "활동 기록 (고객관리 타임라인)",
  mails: "메일 발송 이력",
  uploads: "발행 큐",
  presence: "출근 상태 기록",
};

const isChoice = (choice: string): choice is keyof typeof RET_OPTS => Object.hasOwn(RET_OPTS, choice);

interface Logged {
  id: string;
  at?: string;
  guide?: unknown;
}

/**
 * Tidies the logs that this device keeps by itself. With a server they are the company's: one computer's choice
 * must not delete them for everybody.
 */
export function pruneAll(): void {
  if (server.client) return;
  for (const name of Object.keys(RET_LABEL) as LogCollection[]) {
    const choice = S.ret[name];
    const { days } = RET_OPTS[isChoice(choice) ? choice : "1m"];
    if (days === null) continue;
    const cut = addDays(today(), -days);
    const old = (DB[name] as Logged[]).filter(({ at, guide }) => !guide && at && (dayOf(at) || cut) < cut);
    if (old.length)
      void remove(
        name,
        old.map(({ id }) => id),
      );
  }
}
