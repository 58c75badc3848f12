import axe from "axe-core";
import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { ROUTE_LIST } from "../apps/desktop/scripts/core/routes";
import type { Outside } from "../apps/desktop/scripts/facade";
import { READY } from "../tools/page";
import { PAINTED, startWorkplace, type Workplace } from "./page";
import { unreadable } from "./unreadable";

/** The smallest window, enlarged by half. Others work in the usual one, with the chat open. */
const ENLARGED = { width: 720, height: 467 };
const PAGES = [0, 1, 2, 3];

let office: Workplace;
beforeAll(async () => {
  office = await startWorkplace();
});
afterEach(() => office.tidyUp());
afterAll(() => office?.close());

interface Trial {
  route: string;
  known: string[];
  /** Looks at texts alone, and goes on pressing in what opens. */
  blind?: boolean;
  /** Blind, too: whatever is pressed has its answers late, when its person writes in another dialog. */
  slow?: boolean;
}

/** The line to the server, as the page finds it when it starts. */
interface Line {
  /** Requests without an answer, and changes that the server has taken. */
  underWay: number;
  taken: number;
  hold(): void;
  letGo(): void;
}

function holdableLine(): void {
  const send = globalThis.fetch.bind(globalThis);
  let free = Promise.resolve();
  const line: Line = { underWay: 0, taken: 0, hold() {}, letGo() {} };
  line.hold = () => {
    free = new Promise((done) => {
      line.letGo = done;
    });
  };
  globalThis.fetch = async (address, options) => {
    line.underWay++;
    try {
      await free;
      const reply = await send(address, options);
      if (reply.ok && options?.method !== "GET" && String(address).includes("/records/")) line.taken++;
      return reply;
    } finally {
      line.underWay--;
    }
  };
  Object.assign(globalThis, { line });
}

interface Judges {
  axe: typeof axe;
  line: Line;
  unreadable: typeof unreadable;
}

/**
 * Runs in the page: judges the screen, then presses each kind of button on it once and judges what opens. Gives the
 * faults, and the names of all that it has pressed or seen, so that the next screen leaves them out.
 */
async function tryScreen({ route, known, slow = false, blind = slow }: Trial) {
  const { axe: judge, OS, line, unreadable: findUnreadable } = globalThis as unknown as Outside & Judges;
  const faults: string[] = [];
  const until = async (holds: () => boolean, ms: number) => {
    for (let waited = 0; !holds() && waited < ms; waited += 10)
      await new Promise((done) => setTimeout(done, 10));
  };
  const layer = () => [...document.querySelectorAll(":is(.veil, .ask, .pop).on:not(.closing)")].at(-1);
  const leave = async () => {
    for (let tries = 0; layer() && tries < 20; tries++) {
      document.activeElement?.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", bubbles: true }));
      // What was typed or chosen only to be there may go.
      if (blind) document.querySelector<HTMLElement>(".ask.on [data-way].danger")?.click();
      await until(() => !layer(), 50);
    }
    // Fading, a question still covers the window.
    await until(() => !document.querySelector(".closing"), 500);
  };

  const look = async (place: Element, name: string) => {
    if (blind) return;
    for (const theme of ["light", "dark"]) {
      document.documentElement.dataset.theme = theme;
      const rules = theme === "dark" ? { runOnly: ["color-contrast"] } : {};
      const { violations } = await judge.run(place, { resultTypes: ["violations"], ...rules });
      for (const { id, impact, nodes } of violations)
        if (impact === "serious" || impact === "critical")
          faults.push(
            `${name}, ${theme}: ${id} at ${nodes.map(({ target }) => target.join(" ")).join(", ")}`,
          );
    }
  };
  const read = (place: Element, name: string) => {
    // Unpainted, no text of the page would count as seen. Nothing is painted until this ends.
    document.documentElement.style.opacity = "1";
    faults.push(...findUnreadable(place, OS.DB).map((fault) => `${name}, ${innerWidth} wide: ${fault}`));
    document.documentElement.style.opacity = "";
    // The screen scrolls in its own place: a second bar beside that one would stand there all day.
    const { scrollWidth, scrollHeight } = document.documentElement;
    if (scrollWidth > innerWidth || scrollHeight > innerHeight)
      faults.push(`${name}: ${scrollWidth} × ${scrollHeight} in a window of ${innerWidth} × ${innerHeight}`);
  };
  /** Whatever can be pressed has to come into sight, with nothing above it. */
  const reach = (place: Element, name: string) => {
    if (blind) return;
    for (const button of place.querySelectorAll<HTMLElement>("button:not(:disabled, [tabindex='-1'])")) {
      if (!button.checkVisibility({ visibilityProperty: true, opacityProperty: true })) continue;
      button.scrollIntoView({ block: "nearest", inline: "nearest" });
      const { x, y, width, height } = button.getBoundingClientRect();
      if (!button.contains(document.elementFromPoint(x + width / 2, y + height / 2)))
        faults.push(`${name}: "${button.textContent?.trim() || button.title}" cannot be reached`);
    }
  };

  /** What is there already is bound anew with each draw: without a signal, a press would count once more each time. */
  const draw = (name: string) => {
    if (blind) return;
    const there = new Set<EventTarget>(document.querySelectorAll("#view, #view *, #modal-in *"));
    const bind = EventTarget.prototype.addEventListener;
    EventTarget.prototype.addEventListener = function (type, run, options) {
      const ends = typeof options === "object" && options.signal;
      if (there.has(this) && !ends) {
        const { id, className } = this as HTMLElement;
        faults.push(`${name}: ${type} at "${id || className}" is bound again by each draw`);
      }
      bind.call(this, type, run, options);
    };
    OS.render();
    EventTarget.prototype.addEventListener = bind;
  };

  const type = (field: HTMLInputElement | HTMLTextAreaElement | null | undefined) => {
    if (!field) return;
    field.value = "적는 중";
    field.dispatchEvent(new Event("input", { bubbles: true }));
  };
  const FIELD = "#modal.on :is(input[name]:not([type], [inputmode]), textarea[name])";
  /** Everything in a list that the page knows of, at any depth. */
  const things = (value: unknown = [OS.DB, Object.values(OS.S).filter(Array.isArray)]): number =>
    typeof value !== "object"
      ? 0
      : Object.values(value ?? {}).reduce(
          (sum: number, part) => sum + things(part) + Number(Array.isArray(value)),
          0,
        );
  const click = (place: Element, detail: number) => {
    for (const name of ["pointerdown", "mousedown", "pointerup", "mouseup", "click"]) {
      const Kind = name.startsWith("pointer") ? PointerEvent : MouseEvent;
      place.dispatchEvent(new Kind(name, { bubbles: true, cancelable: true, composed: true, detail }));
    }
  };
  /** Clicked twice, it makes one thing. Its answers come when somebody has begun to write in a dialog of their own. */
  const press = async (button: HTMLElement, name: string) => {
    if (!slow) return button.click();
    type(document.querySelector<HTMLInputElement>(FIELD));
    button.focus();
    button.scrollIntoView({ block: "center" });
    const { x, y, width, height } = button.getBoundingClientRect();
    const [taken, before] = [line.taken, things()];
    const dialog = button.closest("#modal-in > *");
    line.hold();
    click(button, 1);
    // Nobody opens a dialog of their own before they have seen what the press has done.
    await new Promise(requestAnimationFrame);
    await until(() => line.underWay > 0 || things() !== before, 30);
    const made = things();
    if (made !== before) {
      known.push(`+ ${name}`);
      click(document.elementFromPoint(x + width / 2, y + height / 2) ?? button, 2);
      await until(() => things() !== made, 20);
      if (things() !== made) faults.push(`${name}, clicked twice, does it twice`);
    }
    const own = OS.openModal({ text: `<h2 class="mdl-t">직접 쓰는 창</h2><input>` } as never);
    const field = own.querySelector("input");
    type(field);
    line.letGo();
    // Changes are gathered for a moment before they are sent.
    await until(() => !dialog?.querySelector("[aria-busy=true]"), 3000);
    await until(() => !line.underWay, 3000);
    await until(() => !own.isConnected, 50);
    if (!own.isConnected || field?.value !== "적는 중")
      faults.push(`${name} takes away what is being written`);
    OS.closeModal(own);
    const isSaved = line.taken > taken && button.matches("form .mdl-f .pri");
    if (isSaved && dialog?.isConnected && layer()) faults.push(`${name} comes back though it was saved`);
  };

  const arrive = async () => {
    location.hash = `#route=${route}`;
    await until(() => OS.S.route === route, 5000);
    await until(() => !!layer(), 50);
    await leave();
  };
  await arrive();
  const view = document.querySelector("#view") ?? document.body;
  await look(view, route);
  read(document.body, route);
  draw(route);

  const kindOf = ({ id, textContent, dataset }: HTMLElement) =>
    dataset.a ? `${route} ${dataset.a}` : id || (textContent?.trim() ?? "");
  /** The kinds of buttons that nobody has pressed yet, each with its first one. */
  const ahead = () => {
    const kinds = new Map<string, HTMLElement>();
    for (const button of view.querySelectorAll<HTMLElement>("button:not(:disabled)")) {
      const kind = kindOf(button);
      if (button.checkVisibility() && !known.includes(kind) && !kinds.has(kind)) kinds.set(kind, button);
    }
    return kinds;
  };
  const titleOf = (place: Element | undefined) =>
    place?.querySelector(".mdl-t, .pop-h")?.textContent?.trim() ?? "";
  /** Presses all that is offered in what has opened, and in what opens from there. Questions are left unanswered. */
  const pressOn = async (open: () => Promise<void>) => {
    for (let isFresh = true; ; ) {
      const place = layer();
      const title = titleOf(place);
      const nameOf = (one: HTMLElement) => `${title} › ${kindOf(one)}`;
      if (place && !known.includes(`» ${title}`)) {
        known.push(`» ${title}`);
        read(place, title);
      }
      const buttons = [
        ...(place?.querySelectorAll<HTMLElement>(
          ".mdl :is(button, [type=checkbox], [type=radio]):not(:disabled), .pop button",
        ) ?? []),
      ].filter((one) => one.checkVisibility());
      const fresh = buttons.find((one) => !known.includes(nameOf(one)));
      // In a long row, the last one is the likeliest to move.
      const button = fresh && buttons.findLast((one) => nameOf(one) === nameOf(fresh));
      if (!button && isFresh) return;
      if (button) {
        known.push(nameOf(button));
        button.focus();
        button.scrollIntoView({ block: "center" });
        const { x, y, width, height } = button.getBoundingClientRect();
        await press(button, nameOf(button));
        await until(() => titleOf(layer()) !== title, 40);
        const { left, right, top, bottom } = button.getBoundingClientRect();
        const [pointerX, pointerY] = [x + width / 2, y + height / 2];
        const isUnder = left < pointerX && pointerX < right && top < pointerY && pointerY < bottom;
        // What a row unfolds is brought into sight with it.
        const isOpener = button.ariaExpanded === "true";
        if (!isUnder && !isOpener && layer()?.contains(button) && button.checkVisibility())
          faults.push(`${nameOf(button)}, ${innerWidth} wide, moves away from the pointer`);
      } else {
        await leave();
        if (OS.S.route !== route) await arrive();
        await open();
      }
      isFresh = !button;
    }
  };

  for (let rest = ahead(); rest.size; ) {
    const [kind = "", first] = [...rest][0] ?? [];
    known.push(kind);
    const pressFirst = async () => {
      const button = first?.isConnected
        ? first
        : [...view.querySelectorAll<HTMLElement>("button")].find((one) => kindOf(one) === kind);
      button?.focus();
      button?.click();
      await until(() => !!layer(), 60);
    };
    if (slow && first) {
      await press(first, kind);
      await leave();
      if (OS.S.route !== route) await arrive();
    }
    await pressFirst();
    const opened = layer();
    const title = titleOf(opened) || kind;
    if (opened && blind) await pressOn(pressFirst);
    if (opened && !known.includes(`› ${title}`)) {
      known.push(`› ${title}`);
      await look(opened, `${route} › ${title}`);
      read(opened, `${route} › ${title}`);
      reach(opened, `${route} › ${title}`);
      draw(`${route} › ${title}`);
    }
    await leave();
    if (opened?.contains(document.activeElement)) faults.push(`${route} › ${title} keeps the focus`);
    if (OS.S.route !== route) await arrive();
    const next = ahead();
    // A document, a table or another step: as good as a screen of its own.
    if (!opened && next.size > rest.size) {
      await look(view, `${route} after "${kind}"`);
      read(view, `${route} after "${kind}"`);
      draw(`${route} after "${kind}"`);
    }
    rest = next;
  }
  return { faults, known };
}

async function tryScreens(page: Page, routes: readonly string[], how: Pick<Trial, "blind" | "slow"> = {}) {
  const faults: string[] = [];
  let known: string[] = [];
  await page.evaluate(`globalThis.unreadable = ${unreadable}`);
  for (const route of routes) {
    const found = await page.evaluate(tryScreen, { route, known, ...how });
    faults.push(...found.faults);
    known = found.known;
  }
  return { faults, known, opened: known.filter((name) => name.startsWith("› ")) };
}

async function sitDown(person = "100001"): Promise<Page> {
  const { page } = await office.open(person);
  const still =
    "* { transition: none !important; animation: none !important; backdrop-filter: none !important; }";
  await page.addStyleTag({ content: PAINTED + still });
  await page.evaluate(axe.source);
  return page;
}

test("every screen, and all that opens from it, can be read and reached by everybody", async () => {
  const pages = await Promise.all(PAGES.map(() => sitDown()));
  const frame = await pages[0]?.evaluate(async () => {
    const { violations } = await (globalThis as unknown as { axe: typeof axe }).axe.run("body > :not(#view)");
    return violations.filter(({ impact }) => impact === "serious" || impact === "critical");
  });
  expect(frame).toEqual([]);
  const found = await Promise.all(
    pages.map(async (page, at) => {
      await page.setViewportSize(ENLARGED);
      const routes = ROUTE_LIST.filter((_, place) => place % PAGES.length === at);
      return tryScreens(
        page,
        routes.map(({ key }) => key),
      );
    }),
  );
  expect(found.flatMap(({ faults }) => faults)).toEqual([]);
  expect(found.flatMap(({ opened }) => opened).length).toBeGreaterThan(40);
}, 900_000);

test("each advertiser is found by name", async () => {
  const { page } = await office.open("100001", { at: "crm" });
  const names = (await office.records("crm")).map(({ brand }) => brand);
  expect(names.length).toBeGreaterThanOrEqual(200);
  const lost = await page.evaluate(async (all) => {
    const field = document.querySelector<HTMLInputElement>("#crm-q");
    const isFound = (name: string) =>
      [...document.querySelectorAll("#view [data-id]")].some(({ textContent }) =>
        textContent?.includes(name),
      );
    const missing: string[] = [];
    for (const name of all) {
      if (!field) return all;
      field.value = name;
      field.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true }));
      for (let tries = 0; tries < 100 && !isFound(name); tries++) await new Promise(requestAnimationFrame);
      if (!isFound(name)) missing.push(name);
    }
    return missing;
  }, names);
  expect(lost).toEqual([]);
  // Not because they all stand there.
  expect(await page.locator("#view .hits").textContent()).toContain("1건");
});

test("whatever is pressed twice happens once, and its late answer neither takes away what is being written nor brings back what was saved", async () => {
  const pages = await Promise.all(PAGES.map(() => sitDown()));
  const found = await Promise.all(
    pages.map(async (page, at) => {
      await page.addInitScript(holdableLine);
      await page.reload();
      await page.waitForSelector(READY);
      await page.click("#slk-tab");
      return tryScreens(
        page,
        ROUTE_LIST.filter((_, place) => place % PAGES.length === at).map(({ key }) => key),
        { slow: true },
      );
    }),
  );
  expect(found.flatMap(({ faults }) => faults)).toEqual([]);
  const all = found.flatMap(({ known }) => known);
  expect(all.length).toBeGreaterThan(800);
  expect(all.filter((name) => name.startsWith("+ ")).length).toBeGreaterThan(30);
}, 900_000);

/** Menus as a company would give them, each list to somebody of the example company. */
const MENUS = {
  sales: ["100006", "sched crm mail sms prop campaign files guide roster"],
  producer: ["100012", "sched crm campaign upload channels guide roster"],
  magazine: ["100017", "sched mag upload channels files guide roster"],
  scout: ["100009", "inf mail sms campaign guide roster"],
  office: ["100020", "sched contract files guide roster"],
} as const;

// Whatever is refused on the way fails it, as it does every test. It comes last: pressed everywhere, much is saved.
test("nobody is offered what their menus do not allow", async () => {
  const staff = await office.records("staff");
  const people = Object.values(MENUS).map(([id, menus]) => ({
    ...staff.find((person) => person.id === id),
    id,
    menus: menus.split(" "),
  }));
  await office.control.seed("staff", people);
  const walked = await Promise.all(
    people.map(async ({ id }) => {
      const page = await sitDown(id);
      await page.setViewportSize(ENLARGED);
      const open = await page.evaluate(
        (routes) => {
          globalThis.open = () => null;
          return routes.filter((route) => (globalThis as unknown as Outside).OS.canSee(route));
        },
        ROUTE_LIST.map(({ key }) => key),
      );
      return tryScreens(page, open, { blind: true });
    }),
  );
  expect(walked.flatMap(({ faults }) => faults)).toEqual([]);
  expect(Math.min(...walked.map(({ known }) => known.length))).toBeGreaterThan(100);
}, 900_000);
