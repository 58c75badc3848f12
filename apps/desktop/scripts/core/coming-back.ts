import { BACKEND_ERROR } from "../../backend/errors";
import { clock, today } from "../base/dates";
import { waitForLine } from "../base/wait";
import { loadCompany } from "./company";
import { DESKS } from "./desks";
import { hooks } from "./hooks";
import { openDocNow } from "./navigation";
import { overBreaks } from "./records/over-breaks";
import { readAgain } from "./records/read-again";
import { queueRealtimeRender } from "./records/realtime";
import { sync } from "./records/sync";
import { drawnAlong } from "./render";
import { server } from "./server";
import { appShown } from "./sign-in/lock";
import type { Collection } from "./store";

/**
 * Windows stay open for weeks: over nights, weekends and a laptop's sleep. Whoever comes back reads everything that the
 * server holds anew, as at a start. At midnight nobody is there, so this waits for the first hand on the computer.
 */
const AWAY_MS = 3_600_000;
const LOOK_MS = 10_000;

const askers: (() => void)[] = [];
const turners: (() => void)[] = [];

/** For what a module has asked of the server beside records and settings: by now that is old. */
export const onComingBack = (askAgain: () => void): void => void askers.push(askAgain);

/** For what somebody has chosen on a day and left so, such as the week on show. */
export const onNewDay = (run: () => void): void => void turners.push(run);

let shownDay = "";

/** What is due today changes with the date, also while nobody looks. */
function followDate(): void {
  if (today() === shownDay) return;
  shownDay = today();
  sync().outdate();
  for (const run of turners) run();
  queueRealtimeRender();
}

let hereAt = 0;
let hereOn = "";

/** Everything is read anew from now on. Whoever goes on with their own work need not wait for it. */
export async function comeBack(): Promise<void> {
  followDate();
  sync().outdate();
  for (const askAgain of askers) askAgain();
  void hooks.loadDeletedEvents?.();
  await loadCompany();
  queueRealtimeRender();
}

const TRY_AGAIN_MS = 5_000;

/**
 * A laptop is often opened before its Wi-Fi is there. If somebody signs in meanwhile, that reads everything.
 */
async function comeBackOnceThere(): Promise<void> {
  sync().outdate();
  while (appShown() && server.client?.connected) {
    const isThere = await server.client.getMeta("tenant").then(
      () => true,
      ({ code }) => code !== BACKEND_ERROR.UNAVAILABLE,
    );
    if (isThere) return appShown() ? comeBack() : undefined;
    await waitForLine(TRY_AGAIN_MS);
  }
}

/** Long enough to write at another computer, such as a laptop in a meeting. */
const ELSEWHERE_MS = 300_000;
/** By then a laptop has found its Wi-Fi. A line too weak for a proposal's pictures is not asked for them for ever. */
const WIFI_MS = 60_000;

/** Records that were read again since somebody has last come back from there. */
let read: Set<string> | undefined;

/**
 * For each draw of a record in which people write at length: one letter into an old text would take the place of all that
 * they have written elsewhere. Lists are read anew only after an hour.
 */
export function readOnReturn(collection: Collection, id: string): void {
  if (!read || read.has(id)) return;
  read.add(id);
  const signal = AbortSignal.timeout(WIFI_MS);
  overBreaks(() => readAgain({ [collection]: [id] }), { signal }).catch(() => {});
}

drawnAlong.add(() => {
  const open = openDocNow();
  if (open?.record) readOnReturn(DESKS[open.kind].collection, open.record.id);
});

/** Somebody is at work. Coming in counts as well: by then everything has just been read. */
export function beHere(comesIn = false): void {
  if (!appShown()) return;
  const away = hereAt && clock() - hereAt;
  const isBack = !comesIn && (away > AWAY_MS || hereOn !== today());
  hereAt = clock();
  hereOn = today();
  if (isBack) void comeBackOnceThere();
  if (away < ELSEWHERE_MS) return;
  read = new Set();
  queueRealtimeRender();
}

const SIGNS = ["pointermove", "pointerdown", "keydown", "wheel", "touchstart", "focus"] as const;

/** Binds all that to the page, once. */
export function installComingBack(): void {
  shownDay = today();
  setInterval(followDate, LOOK_MS);
  for (const sign of SIGNS) window.addEventListener(sign, () => beHere(), { passive: true, capture: true });
}
