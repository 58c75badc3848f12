import { newerFirst } from "../base/dates";
import { hooks } from "../core/hooks";
import { go } from "../core/navigation";
import { kindOfNotice, type NoteKind } from "../core/notes";
import { sync } from "../core/records/sync";
import { isOpen } from "../core/render";
import type { Route } from "../core/routes";
import { server } from "../core/server";
import { appShown } from "../core/sign-in/lock";
import { S } from "../core/store";
import { askNoticePermission, raiseNotice } from "../ui/layers/system-notice";
import { unreadNotes } from "./notices";

/** Kinds of notices that may show outside the window. Each person picks theirs in the settings. */
export const NOTIFY_KINDS: readonly { key: NoteKind; label: string; desc: string }[] = [
  { key: "req", label: "업무요청", desc: "누가 나에게 일을 부탁했을 때" },
  { key: "task", label: "새 업무 배정", desc: "나에게 업무·프로젝트가 배정됐을 때" },
  { key: "mail", label: "새 메일 · 문의", desc: "광고 문의나 메일이 들어왔을 때" },
  { key: "etc", label: "그 밖", desc: "연차 승인 · 발행 완료 등" },
];
const NOTIFY_DEFAULT: readonly string[] = ["req", "task", "mail"];

export const notifyKinds = (): readonly string[] => S.notifyKinds ?? NOTIFY_DEFAULT;
const notifyOn = (kind: NoteKind): boolean => notifyKinds().includes(kind);

function systemNotify(kind: NoteKind, title: string, desc: string, route: Route): void {
  if (!notifyOn(kind)) return;
  raiseNotice(title, desc, `kvos-${kind}`, () => {
    if (isOpen(route) && appShown()) go(route);
  });
}

/** Notices that were told or were waiting when the person came; nothing before the first look. */
let told: Set<string> | undefined;

/** Raises what has newly arrived. At the lock it waits: others may be looking at this screen. */
export function raiseNewNotes(): void {
  const known = !server.client?.connected || sync().isLoaded("notes");
  if (!known || !appShown()) return;
  const before = told;
  const unread = unreadNotes();
  told = new Set([...(before ?? []), ...unread.map(({ id }) => id)]);
  if (!before) return;
  const fresh = unread.filter(({ id }) => !before.has(id)).sort((a, b) => newerFirst(b, a));
  // Whoever comes back to a hundred hears of the latest of each kind, which would take the place of the others anyway.
  const latest = new Map(fresh.map((note) => [kindOfNotice(note), note]));
  for (const [kind, { title, desc, go }] of latest) systemNotify(kind, title, desc, go as Route);
}

let asked = false;

/** At most once a page; the settings have a button of their own for later. */
export function askNotifyOnce(): void {
  if (asked) return;
  asked = true;
  void askNoticePermission();
}
hooks.askNotifyOnce = askNotifyOnce;
