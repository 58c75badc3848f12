// @vitest-environment happy-dom
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from "vitest";
import { codecByName, type Proposal, type Staff, type Task } from "../../../../contracts";
import { newRecord } from "../../../../contracts/new-record";
import { html } from "../base/html";
import { setCompanyModules } from "./access";
import { installFrame } from "./frame/frame";
import { hooks } from "./hooks";
import { osLink } from "./links";
import { go, goAfter, goBack, openByHash, router } from "./navigation";
import { render, VIEWS } from "./render";
import { ROUTE_LIST, type Route } from "./routes";
import { server } from "./server";
import { OPEN_LINK_GATEWAY } from "./settings";
import { COLLECTIONS, DB, S } from "./store";

const $text = (selector: string) => document.querySelector(selector)?.textContent?.trim();
const person = (id: string, perm: Staff["perm"]) => ({ id, perm, name: id }) as Staff;

function register(...routes: Route[]): void {
  for (const { key } of ROUTE_LIST) delete VIEWS[key];
  for (const route of routes) VIEWS[route] = () => html`<h1>${route}</h1>`;
}

function enter(address: string, me = "member"): void {
  S.me = me;
  location.hash = address;
  router.start({ force: true });
}

let links: (fragment: string) => void;

beforeAll(() => {
  document.body.innerHTML = `<aside id="side"><nav id="nav"></nav></aside><main id="view"></main>
    <button id="me-chip"></button><button id="nav-back" hidden><span id="nav-back-t">전 화면으로</span></button><div id="toast"></div>
    <div id="said"></div><textarea id="note"></textarea>`;
  const kvosLink = {
    onOpen: (open: typeof links) => {
      links = open;
    },
  };
  Object.assign(globalThis, { kvosLink });
  installFrame();
});

beforeEach(() => {
  vi.useFakeTimers();
  register(...ROUTE_LIST.map(({ key }) => key));
  DB.staff.push(person("member", "member"), person("pm", "pm"));
});

afterEach(() => {
  router.stop();
  for (const name of COLLECTIONS) DB[name].length = 0;
  for (const key of ["proj", "prop", "crm", "backTo"] as const) delete S[key];
  for (const key of ["taskModal", "askLeaveDoc", "fileSheet", "inqSheet"] as const) delete hooks[key];
  S.me = "";
  // Nobody's: whoever comes next starts a trail of their own.
  goBack();
  server.client = undefined;
  setCompanyModules([]);
  vi.useRealTimers();
});

describe("screens", () => {
  it("shows the home screen to a member who opens the capacity screen, until the org chart makes them a lead", () => {
    enter("#/capacity");
    expect([$text("#toast"), $text("#view"), location.hash]).toEqual(["접근 권한이 없습니다", "dash", "#/"]);
    DB.org.push({ jobs: [{ who: ["member"] }], ranks: { member: "lead" } } as never);
    go("capacity");
    expect($text("#view")).toBe("capacity");
  });

  it("opens only what is there: neither menu nor fallback leads to a screen that is missing", () => {
    register("tasks", "mail");
    enter("#/crm");
    expect($text("#view")).toBe("tasks");
    const menu = [...document.querySelectorAll("#nav .menu-i")].map((item) =>
      item.getAttribute("data-route"),
    );
    expect(menu).toEqual(["tasks", "mail"]);
    expect(document.querySelector("#me-chip:disabled")).not.toBeNull();
  });

  it("hides what the company switched off from a PM too", () => {
    setCompanyModules(["core"]);
    enter("#/crm", "pm");
    expect($text("#view")).toBe("dash");
  });
});

it("tells in the title and aloud where somebody has arrived, in the menu's own words", () => {
  enter("#/crm");
  const told = () => [document.title, $text("#said")];
  go("staff");
  expect(told()).toEqual(["내 프로필 · KVOS", "내 프로필"]);
  go("prop");
  expect(told()).toEqual(["서류 · KVOS", "서류"]);
  DB.proposals.push({ id: "p" } as Proposal);
  VIEWS.prop = () => html`<h1>보람상점 제안서</h1>`;
  S.prop = "p";
  render();
  expect(told()).toEqual(["서류 · KVOS", "보람상점 제안서"]);
});

describe("the way back", () => {
  const openProject = (id: string) =>
    goAfter("sched", () => {
      S.proj = id;
    });

  it("keeps thirty steps, and each lands on the very record", () => {
    enter("#/projects");
    S.proj = "p0";
    for (let n = 1; n <= 31; n++) openProject(`p${n}`);
    const seen: unknown[] = [];
    while (goBack()) seen.push(S.proj);
    expect(seen).toEqual(Array.from({ length: 30 }, (_, n) => `p${30 - n}`));
  });

  it("clears what was opened since, and names the screen it leads to", () => {
    enter("#/crm");
    go("prop");
    S.prop = "x";
    expect($text("#nav-back-t")).toBe("광고주");
    document.getElementById("nav-back")?.click();
    expect([S.route, S.prop, document.getElementById("nav-back")?.hidden]).toEqual(["crm", undefined, true]);
  });

  it("is no step when one already stands there", () => {
    enter("#/tasks");
    go("tasks");
    expect(document.getElementById("nav-back")?.hidden).toBe(true);
    expect(goBack()).toBe(false);
  });

  it("leads past a screen that has been closed to the person since", () => {
    enter("#/mail");
    for (const route of ["crm", "tasks"] as const) go(route);
    setCompanyModules(["core"]);
    goBack();
    expect(S.route).toBe("mail");
  });

  it("belongs to the person who went it", () => {
    enter("#/mail");
    go("tasks");
    enter("#/mail", "pm");
    expect(goBack()).toBe(false);
  });

  it("leaves ⌘[ to the field one writes in", () => {
    enter("#/mail");
    go("tasks");
    const press = (target: Element) =>
      target.dispatchEvent(new KeyboardEvent("keydown", { key: "[", ctrlKey: true, bubbles: true }));
    const note = document.getElementById("note") as HTMLTextAreaElement;
    note.focus();
    press(note);
    expect(S.route).toBe("tasks");
    note.blur();
    press(document.body);
    expect(S.route).toBe("mail");
  });
});

describe("an open document", () => {
  beforeEach(() => {
    DB.proposals.push({ id: "new" } as Proposal);
    enter("#/proposals");
    S.prop = "new";
  });

  it("is asked about before another screen, and stays when the person goes on writing", async () => {
    const next = vi.fn();
    hooks.askLeaveDoc = vi.fn(async () => null);
    expect(await goAfter("mail", next)).toBe(false);
    expect(hooks.askLeaveDoc).toHaveBeenCalledWith("proposal", "new");
    expect([S.route, next.mock.calls.length]).toEqual(["prop", 0]);

    hooks.askLeaveDoc = async () => "keep";
    expect(await goAfter("mail", next)).toBe("mail");
    expect(next).toHaveBeenCalledExactlyOnceWith("mail");
  });

  it("is not asked about when its own screen is drawn again", () => {
    hooks.askLeaveDoc = vi.fn(async () => null);
    expect(go("prop")).toBe("prop");
    expect(hooks.askLeaveDoc).not.toHaveBeenCalled();
  });

  it("is asked about once for one link, and keeps its address when the person stays", async () => {
    DB.tasks.push({ id: "t" } as Task);
    hooks.askLeaveDoc = vi.fn(async () => null);
    links("task=t");
    openByHash();
    openByHash();
    await vi.runAllTimersAsync();
    expect(hooks.askLeaveDoc).toHaveBeenCalledTimes(1);
    expect(location.hash).toBe("#/proposals");
  });
});

describe("links to records", () => {
  beforeEach(() => {
    DB.tasks.push({ id: "t" } as Task);
    hooks.taskModal = vi.fn();
  });

  it("open the record once its screen is on show", () => {
    enter("#/mail");
    links("#task=t");
    expect([S.route, location.hash]).toEqual(["tasks", "#/tasks"]);
    expect(hooks.taskModal).not.toHaveBeenCalled();
    vi.runAllTimers();
    expect(hooks.taskModal).toHaveBeenCalledExactlyOnceWith("t");
  });

  it("wait at the sign-in screen and open right after", () => {
    links("task=t");
    vi.runAllTimers();
    expect(hooks.taskModal).not.toHaveBeenCalled();
    enter(location.hash);
    vi.runAllTimers();
    expect(hooks.taskModal).toHaveBeenCalledExactlyOnceWith("t");
  });

  it("say that a record is missing and leave the screen as it is", async () => {
    enter("#/mail");
    links("task=gone");
    await vi.runAllTimersAsync();
    expect([$text("#toast"), $text("#view"), location.hash]).toEqual([
      "그 업무를 찾을 수 없어요",
      "mail",
      "#/mail",
    ]);
  });

  it("leave the screen and its address as they are when they cannot be followed", () => {
    const logged = vi.spyOn(console, "error").mockReturnValue();
    DB.proposals.push({ id: "p" } as Proposal);
    S.prop = "p";
    hooks.askLeaveDoc = () => {
      throw new Error("no question");
    };
    enter("#/proposals");
    links("task=t");
    expect([S.route, location.hash]).toEqual(["prop", "#/proposals"]);
    expect(logged).toHaveBeenCalledExactlyOnceWith("[바로가기]", expect.any(Error));
    logged.mockRestore();
  });

  it("open nothing on the screen that took a refused one's place", () => {
    const crmSheet = vi.fn();
    hooks.crmSheet = crmSheet;
    DB.crm.push({ id: "c" } as never);
    setCompanyModules(["core"]);
    enter("#crm=c");
    vi.runAllTimers();
    expect([$text("#toast"), S.route, crmSheet.mock.calls.length]).toEqual([
      "접근 권한이 없습니다",
      "dash",
      0,
    ]);
  });

  it("open what a colleague has made since the page read its records", async () => {
    const late = codecByName
      .get("tasks")
      ?.fromLegacy(newRecord("tasks", { id: "late", text: "방금 만든 업무" }));
    const listRecords = async (name: string) => (name === "tasks" && late ? [late] : []);
    enter("#/mail");
    server.client = { connected: true, records: { listRecords } } as never;
    links("task=late");
    expect(S.route).toBe("mail");
    await vi.runAllTimersAsync();
    expect([S.route, location.hash]).toEqual(["tasks", "#/tasks"]);
    expect(hooks.taskModal).toHaveBeenCalledExactlyOnceWith("late");
  });

  it("open the files that the person finds in the file box, and tell of no others", async () => {
    const files = [
      { id: "top", parent: null },
      { id: "open", parent: null, type: "folder" },
      { id: "theirs", parent: "open" },
      { id: "closed", parent: "shut" },
      { id: "secret", parent: null, pmOnly: true },
    ];
    DB.files.push(...(files as never[]));
    Object.assign(DB.staff[0] ?? {}, { folders: ["open"] });
    const opens = async (id: string, me?: string) => {
      const fileSheet = vi.fn();
      hooks.fileSheet = fileSheet;
      enter(`#file=${id}`, me);
      await vi.runAllTimersAsync();
      return fileSheet.mock.calls.length === 1;
    };
    expect([await opens("top"), await opens("theirs"), await opens("open")]).toEqual([true, true, true]);
    expect([await opens("closed"), await opens("secret")]).toEqual([false, false]);
    expect($text("#toast")).toBe("그 자료를 찾을 수 없어요");
    expect(await opens("secret", "pm")).toBe(true);
  });

  it("look for an inquiry on the server before they call it missing", async () => {
    const inqSheet = vi.fn();
    Object.assign(hooks, { inqSheet, loadInquiries: async () => DB.inquiries.push({ id: "i" } as never) });
    enter("#inq=i");
    await vi.runAllTimersAsync();
    expect([S.crmFilt, inqSheet.mock.calls]).toEqual(["inq", [["i"]]]);
  });

  it("travel encoded through the company's gateway", () => {
    expect(osLink("task", "a b")).toBe(`${OPEN_LINK_GATEWAY}/open?to=task%3Da%20b`);
  });
});
