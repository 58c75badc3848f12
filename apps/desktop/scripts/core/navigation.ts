import { $ } from "../base/dom";
import { messageOf } from "../base/errors";
import { announce } from "../ui/layers/announce";
import { toast } from "../ui/layers/toast";
import { canSee } from "./access";
import { DESKS } from "./desks";
import { menuItems, menuName } from "./frame/sidebar";
import { stepBack, trailPush } from "./frame/trail";
import { type DocKind, type Docs, hooks } from "./hooks";
import { type LinkedRecord, linkedRecord, linkedRecordAnew } from "./links";
import { NO_RIGHT } from "./records/missing";
import { sendAllWriting } from "./records/writing";
import { drawnAlong, isOpen, render, VIEWS } from "./render";
import { createRouter, type MoveOptions, type ResourceAddress } from "./router";
import { ROUTES, type Route } from "./routes";
import { find, S } from "./store";

/** A screen needs a moment to settle before a record's sheet opens over it. */
export const SETTLE_MS = 60;

export const closeSide = (): void => $("#side")?.classList.remove("on");

function screenMissing(route: Route): void {
  console.error(`[라우터] ${route} 화면이 등록되지 않았습니다`);
  toast("화면 모듈을 불러오지 못했습니다");
}

const fallbackRoute = (): Route =>
  isOpen("dash") ? "dash" : (menuItems.find(({ key }) => isOpen(key))?.key ?? "tasks");

function activateRoute(route: Route): void {
  // No screen at all is open. What was on show stays.
  if (!VIEWS[route]) {
    screenMissing(route);
    return;
  }
  if (S.route !== route) sendAllWriting();
  S.route = route;
  closeSide();
  render();
}

export const router = createRouter({
  canActivate: isOpen,
  fallbackRoute,
  onRoute: activateRoute,
  onResource: openResourceLink,
  onBlocked: (route) => (canSee(route) ? screenMissing(route) : toast(NO_RIGHT)),
  onUnknown: (value) => value && console.warn("[라우터] 알 수 없는 주소", value),
});

interface OpenDocument {
  kind: DocKind;
  /** Missing when the screen shows its list. */
  record: Docs[DocKind] | undefined;
}

export function openDocNow(): OpenDocument | undefined {
  for (const [kind, { collection, route }] of Object.entries(DESKS))
    if (S.route === route) return { kind: kind as DocKind, record: find(collection, S[route]) };
  return undefined;
}

let told = "";
/** Tells where one has arrived: in the window's title, and once to whoever hears the page. */
function tellPlace(): void {
  // A document is a place of its own on the screen that lists them.
  const paper = openDocNow()?.record;
  const place = `${S.route} ${paper?.id ?? ""}`;
  if (place === told) return;
  const screen = menuName(menuItems.find(({ key }) => key === S.route) ?? ROUTES[S.route]);
  document.title = `${screen} · KVOS`;
  if (told) announce((paper && $("#view h1")?.textContent) || screen);
  told = place;
}
drawnAlong.add(tellPlace);

/** The screen that came on show, which may be another than the one asked for; false when nobody moved. */
export type Moved = Route | Promise<Route | false>;

let retracing = false;

export interface GoOptions extends MoveOptions {
  /** Sets what the screen is to show: once the last one has been left for good, and before the first draw. */
  take?(): void;
}

function move(route: Route, { take, ...options }: GoOptions = {}): Route {
  if (!retracing) trailPush();
  if (isOpen(route)) take?.();
  return router.navigate(route, options);
}

/** Moves to a screen, or draws the present one again. An empty document just made is asked about first. */
export function go(route: Route, options?: GoOptions): Moved {
  const open = route === S.route ? undefined : openDocNow();
  if (!open?.record || !hooks.askLeaveDoc) return move(route, options);
  return hooks
    .askLeaveDoc(open.kind, open.record.id)
    .then((answer) => (answer ? move(route, options) : false));
}

type Next = (shown: Route) => void;

/**
 * Moves, then goes on: for whatever opens on the new screen. A refused move ends on another screen and goes on
 * as well, so `next` tests the screen it is given.
 */
export function goAfter(route: Route, next: Next): Moved;
export function goAfter(route: Route, options: GoOptions | undefined, next: Next): Moved;
export function goAfter(route: Route, second: Next | GoOptions | undefined, third?: Next): Moved {
  const [options, next] = typeof second === "function" ? [undefined, second] : [second, third];
  const moved = go(route, options);
  if (!(moved instanceof Promise)) {
    next?.(moved);
    return moved;
  }
  return moved.then((shown) => {
    if (shown) next?.(shown);
    return shown;
  });
}

/** Moves to a screen and opens a record's sheet over it, unless the person ended up somewhere else. */
export const openOver = (route: Route, open: () => void, options?: GoOptions): Moved =>
  goAfter(route, options, (shown) => {
    if (shown === route) setTimeout(open, SETTLE_MS);
  });

/** One step back along the trail; false when there is none. */
export function goBack(): boolean {
  const route = stepBack();
  if (!route) return false;
  const before = retracing;
  retracing = true;
  try {
    router.navigate(route);
  } finally {
    retracing = before;
  }
  return true;
}

export const openByHash = (): void => void router.dispatch();

let asking = "";

function openLinked({ route, open }: LinkedRecord, name: string): void {
  const moved = openOver(route, open, { replace: true });
  if (moved instanceof Promise) void answered(name, moved);
}

/** Opens the record an address names. False when this page does not have it: it opens once the server has sent it. */
export function openResourceLink(address: ResourceAddress): boolean {
  const name = `${address.resource}=${address.id}`;
  // The browser reports a changed address twice, also while the person still answers for the open document.
  if (asking === name) return true;
  try {
    const linked = linkedRecord(address);
    if (linked) openLinked(linked, name);
    else void linkedRecordAnew(address).then((late) => late && openLinked(late, name));
    return !!linked;
  } catch (error) {
    console.error("[바로가기]", error);
    return false;
  }
}

async function answered(name: string, moved: Promise<Route | false>): Promise<void> {
  asking = name;
  const shown = await moved.finally(() => {
    asking = "";
  });
  // Who goes on writing keeps the screen, so the link must not stay in the address and open later.
  if (!shown) router.navigate(S.route, { replace: true, force: false });
}

/** Links of the application's own scheme arrive from the desktop window as fragments. */
export function followDeepLinks(): void {
  globalThis.kvosLink?.onOpen((fragment) => {
    try {
      location.hash = fragment.replace(/^#/, "");
      // Before entry and behind the lock the address waits: entering starts the router, which reads it.
      if (router.started) openByHash();
    } catch (error) {
      console.error("[바로가기]", messageOf(error));
    }
  });
}
