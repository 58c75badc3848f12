import { describe, expect, it, vi } from "vitest";
import { createRouter, hashForRoute, normalizeRoute, parseHash, type RouterOptions } from "./router";
import { ROUTE_LIST, type Route } from "./routes";

describe("reading an address", () => {
  it.each([
    ["#/projects", "sched"],
    ["#projects", "sched"],
    ["#project", "sched"],
    ["#PROJECTS", "sched"],
    ["#route=sched", "sched"],
    ["#/projects/", "sched"],
    ["#/crm/", "crm"],
    ["#//crm", "crm"],
    ["#/crm?x=1", "crm"],
    ["#CRM", "crm"],
    ["#/", "dash"],
  ])("%s shows %s", (hash, route) => expect(parseHash(hash)).toEqual({ kind: "route", route }));

  it.each(["#/CRM", "#task=", "#constructor", "#%E0%A4%A"])("%s means nothing", (hash) =>
    expect(parseHash(hash)).toEqual({ kind: "unknown", value: hash.slice(1) }),
  );

  it.each([
    ["#task=a%20b", "task", "a b", "tasks"],
    ["#file=%E0%A4%A", "file", "%E0%A4%A", "files"],
    ["#proj=a=b/c", "proj", "a=b/c", "sched"],
    ["#inq=7", "inq", "7", "crm"],
  ])("%s names a record", (hash, resource, id, route) =>
    expect(parseHash(hash)).toEqual({ kind: "resource", resource, id, route }),
  );

  it("leads back from each screen's own address", () => {
    for (const { key } of ROUTE_LIST) expect(normalizeRoute(hashForRoute(key))).toBe(key);
    expect(() => hashForRoute("nowhere")).toThrow(TypeError);
  });
});

/** A page with an address bar: enough to see what stands in it and how many steps its history has. */
function addressBar(hash = "") {
  const events = new EventTarget();
  const location = { pathname: "/app", search: "?v=2", hash };
  const entries = [hash];
  const write = (url: string) => {
    location.hash = url.slice(url.indexOf("#"));
    return location.hash;
  };
  const history = {
    pushState: (_: unknown, __: string, url: string) => entries.push(write(url)),
    replaceState: (_: unknown, __: string, url: string) => entries.splice(-1, 1, write(url)),
  };
  const page = {
    location,
    history,
    addEventListener: events.addEventListener.bind(events),
    removeEventListener: events.removeEventListener.bind(events),
  } as unknown as RouterOptions["page"];
  const arrive = (next: string) => {
    entries.push(next);
    location.hash = next;
    events.dispatchEvent(new Event("popstate"));
    events.dispatchEvent(new Event("hashchange"));
  };
  return { page, location, entries, arrive };
}

function routerAt(hash: string, refused: Route[] = []) {
  const bar = addressBar(hash);
  const calls = { onRoute: vi.fn(), onBlocked: vi.fn(), onUnknown: vi.fn(), onResource: vi.fn(() => true) };
  const router = createRouter({ ...calls, page: bar.page, canActivate: (route) => !refused.includes(route) });
  return { ...bar, ...calls, router };
}

describe("moving", () => {
  it("leaves the screen's own address in place of an older form, without a step in the history", () => {
    const { router, location, entries } = routerAt("#PROJECTS");
    router.start();
    expect([location.hash, entries, router.activeRoute]).toEqual(["#/projects", ["#/projects"], "sched"]);
  });

  it("shows the first permitted screen in place of a refused one, and says so once", () => {
    const { router, location, onBlocked, onRoute } = routerAt("#/crm", ["crm", "dash", "sketch"]);
    router.start();
    expect(onBlocked.mock.calls).toEqual([["crm"]]);
    expect(onRoute).toHaveBeenCalledExactlyOnceWith("tasks", expect.objectContaining({ reason: "blocked" }));
    expect(location.hash).toBe("#/tasks");
  });

  it("draws the present screen again when asked to, not when an address event names it", () => {
    const { router, arrive, onRoute, entries } = routerAt("#/crm");
    router.start();
    arrive("#crm");
    expect(onRoute).toHaveBeenCalledTimes(1);
    router.navigate("crm");
    expect(onRoute).toHaveBeenLastCalledWith("crm", expect.objectContaining({ changed: false }));
    expect(entries.at(-1)).toBe("#/crm");
  });

  it("keeps the present screen at an address that means nothing", () => {
    const { router, arrive, onUnknown, location } = routerAt("#/mail");
    router.start();
    arrive("#/CRM");
    expect(onUnknown).toHaveBeenCalledWith("/CRM");
    expect([router.activeRoute, location.hash]).toEqual(["mail", "#/mail"]);
  });

  it("ends on a screen when the named record cannot be had", () => {
    const { router, onResource, onRoute, location } = routerAt("#task=gone");
    onResource.mockReturnValue(false);
    router.start({ force: true });
    expect(onRoute).toHaveBeenCalledExactlyOnceWith("dash", expect.anything());
    expect(location.hash).toBe("#/");
  });

  it("reads no address while stopped, and the waiting one when started again", () => {
    const { router, arrive, onResource } = routerAt("#/mail");
    router.start().stop();
    arrive("#inq=7");
    expect(onResource).not.toHaveBeenCalled();
    router.start();
    expect(onResource).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: "7", route: "crm" }));
  });
});
