import {
  ALIASES,
  isRoute,
  RESOURCE_ROUTES,
  type ResourceKind,
  ROUTE_LIST,
  ROUTES,
  type Route,
} from "./routes";

/**
 * Turns the fragment of the page's address into a screen and back. It knows no screen, no right and no record:
 * whoever creates a router supplies those.
 */
export interface ResourceAddress {
  readonly kind: "resource";
  readonly resource: ResourceKind;
  readonly id: string;
  readonly route: Route;
}

export type Address =
  | { readonly kind: "empty" }
  | ResourceAddress
  | { readonly kind: "route"; readonly route: Route }
  | { readonly kind: "unknown"; readonly value: string };

/** Texts that do not decode are used as they stand. */
function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

function canonicalPath(text: string): string {
  const path = decoded(text.trim()).split("?")[0] ?? "";
  return `/${path}`.replace(/\/+/g, "/").replace(/(?<=.)\/$/, "");
}

export function normalizeRoute(value: unknown): Route | undefined {
  const text = String(value ?? "")
    .trim()
    .replace(/^#/, "");
  if (!text) return undefined;
  if (text.startsWith("/")) {
    const path = canonicalPath(text);
    return ROUTE_LIST.find((entry) => entry.path === path)?.key;
  }
  const word = decoded(text).toLowerCase();
  const key = Object.hasOwn(ALIASES, word) ? ALIASES[word] : word;
  return isRoute(key) ? key : undefined;
}

export function hashForRoute(value: unknown): string {
  const route = normalizeRoute(value);
  if (!route) throw new TypeError(`등록되지 않은 라우트: ${value}`);
  return `#${ROUTES[route].path}`;
}

const RESOURCE = new RegExp(`^(${Object.keys(RESOURCE_ROUTES).join("|")})=(.+)$`, "s");

export function parseHash(hash: string): Address {
  const value = hash.trim().replace(/^#/, "");
  if (!value) return { kind: "empty" };
  const [, resource, id] = RESOURCE.exec(value) ?? [];
  if (resource && id) {
    const kind = resource as ResourceKind;
    return { kind: "resource", resource: kind, id: decoded(id), route: RESOURCE_ROUTES[kind] };
  }
  // "#route=crm" is an older form of "#/crm".
  const route = normalizeRoute(value.replace(/^route=/, ""));
  return route ? { kind: "route", route } : { kind: "unknown", value };
}

export interface MoveOptions {
  /** Whether the address follows; it does unless told otherwise. */
  updateUrl?: boolean;
  /** Replaces the present entry of the page's history instead of adding one. */
  replace?: boolean;
  /** False leaves a screen that is already on show as it stands. */
  force?: boolean;
  source?: string;
}

export interface Move {
  readonly requested: unknown;
  readonly changed: boolean;
  readonly reason: "navigate" | "unknown" | "blocked";
  readonly source: string;
}

type RouterPage = Pick<Window, "location" | "history" | "addEventListener" | "removeEventListener">;

export interface RouterOptions {
  page?: RouterPage;
  defaultRoute?: Route;
  canActivate?(route: Route): boolean;
  fallbackRoute?(requested: unknown): Route | undefined;
  onRoute?(route: Route, move: Move): void;
  /** False when the address leads to no record: the router then goes where an empty address would. */
  onResource?(address: ResourceAddress): boolean;
  onBlocked?(route: Route): void;
  onUnknown?(value: unknown): void;
}

export interface Router {
  readonly activeRoute: Route | undefined;
  readonly started: boolean;
  /** Reads the page's address now and whenever it changes, until `stop`. */
  start(options?: { dispatch?: boolean; force?: boolean }): Router;
  stop(): Router;
  navigate(value: unknown, options?: MoveOptions): Route;
  dispatch(options?: { force?: boolean }): Address;
}

const ADDRESS_EVENTS = ["hashchange", "popstate"] as const;

export function createRouter(options: RouterOptions): Router {
  const page = options.page ?? (typeof window === "undefined" ? undefined : window);
  const defaultRoute = options.defaultRoute ?? "dash";
  const allows = (route: Route): boolean => options.canActivate?.(route) ?? true;
  let activeRoute: Route | undefined;
  let started = false;

  function permittedFallback(requested: unknown): Route {
    const preferred = options.fallbackRoute?.(requested) ?? defaultRoute;
    if (allows(preferred)) return preferred;
    return ROUTE_LIST.find(({ key }) => allows(key))?.key ?? defaultRoute;
  }

  function writeAddress(hash: string, replace = false): void {
    if (!page || page.location.hash === hash) return;
    const { pathname, search } = page.location;
    page.history[replace ? "replaceState" : "pushState"](null, "", `${pathname}${search}${hash}`);
  }

  function navigate(value: unknown, { updateUrl, replace, force, source = "app" }: MoveOptions = {}): Route {
    const asked = normalizeRoute(value);
    let target = asked;
    let reason: Move["reason"] = "navigate";
    if (!asked) {
      reason = "unknown";
      options.onUnknown?.(value);
    } else if (!allows(asked)) {
      reason = "blocked";
      options.onBlocked?.(asked);
      target = undefined;
    }
    const route = target ?? permittedFallback(asked ?? value);
    const changed = route !== activeRoute;
    activeRoute = route;
    if (updateUrl !== false) writeAddress(hashForRoute(route), replace);
    if (changed || force !== false)
      options.onRoute?.(route, { requested: asked ?? value, changed, reason, source });
    return route;
  }

  function dispatch({ force }: { force?: boolean } = {}): Address {
    const address = parseHash(page?.location.hash ?? "");
    if (address.kind === "resource" && options.onResource?.(address) !== false) return address;
    if (address.kind === "route") {
      navigate(address.route, { updateUrl: false, force, source: "location" });
      // Older forms and refused screens leave the address of what is really on show.
      writeAddress(hashForRoute(activeRoute), true);
      return address;
    }
    const value = address.kind === "unknown" ? address.value : "";
    if (value) options.onUnknown?.(value);
    const target = activeRoute && allows(activeRoute) ? activeRoute : permittedFallback(value);
    navigate(target, { replace: true, force, source: "location" });
    return address;
  }

  const followAddress = (): void => void dispatch({ force: false });

  const router: Router = {
    get activeRoute() {
      return activeRoute;
    },
    get started() {
      return started;
    },
    start({ dispatch: reads = true, force } = {}) {
      if (!started) for (const event of ADDRESS_EVENTS) page?.addEventListener(event, followAddress);
      started = true;
      if (reads) dispatch({ force });
      return router;
    },
    stop() {
      for (const event of ADDRESS_EVENTS) page?.removeEventListener(event, followAddress);
      started = false;
      return router;
    },
    navigate,
    dispatch,
  };
  return router;
}
