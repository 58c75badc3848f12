import { $, $$ } from "../../../apps/desktop/scripts/base/dom";
import { wait } from "../../../apps/desktop/scripts/base/wait";
import { go } from "../../../apps/desktop/scripts/core/navigation";
import { isSaving } from "../../../apps/desktop/scripts/core/records/save";
import { render, VIEWS } from "../../../apps/desktop/scripts/core/render";
import type { Route } from "../../../apps/desktop/scripts/core/routes";
import { DB, S, type UiState } from "../../../apps/desktop/scripts/core/store";
import { FIELDS } from "../../../apps/desktop/scripts/ui/layers/focus";
import { modalOpen } from "../../../apps/desktop/scripts/ui/layers/sheet";
import { clearScreen } from "../../clear-screen";

/** A screen as somebody has set it. */
export interface Place {
  name: string;
  route: Route;
  state: Partial<UiState>;
}

/** With a row chosen there is a bar above the list. A press may let go of it, so each look at the screen chooses anew. */
const chosen = (): Partial<UiState> => ({ crmSel: [DB.crm[7]?.id ?? ""] });

/** The screens that can be shown in several ways, or with a document open. */
const ways = (): Partial<Record<Route, Record<string, Partial<UiState>>>> => ({
  tasks: { week: { wsMode: "week", wsWho: "mine" }, "team's month": { wsMode: "month", wsWho: "team" } },
  sched: { list: { schMode: "list" }, board: { schMode: "board" }, people: { schMode: "people" } },
  mail: {
    chat: { mailTab: "chat", mailTo: [DB.crm[7]?.id ?? ""] },
    bulk: { mailTab: "bulk", mailTo: [], mailPro: true },
    "bulk in steps": { mailTab: "bulk", mailTo: [], mailPro: false },
  },
  sms: { send: { smsTab: "send" }, log: { smsTab: "log" } },
  crm: {
    grid: { crmView: "grid" },
    list: { crmView: "list", ...chosen() },
    table: { crmView: "table", ...chosen() },
    inquiries: { crmFilt: "inq" },
  },
  prop: { list: { prop: "" }, paper: { prop: DB.proposals.at(-1)?.id } },
  files: { grid: { filesView: "grid" }, list: { filesView: "list" } },
  script: { list: { script: "" }, paper: { script: DB.scripts[0]?.id } },
  campaign: { list: { camp: "" }, round: { camp: DB.campaigns[0]?.id } },
  contract: { list: { contract: "" }, paper: { contract: DB.contracts[0]?.id } },
  inf: { list: { infEdit: false }, table: { infEdit: true } },
  staff: { org: { stTab: "org" }, cards: { stTab: "card" } },
  master: { rates: { masterTab: "rates" }, templates: { masterTab: "templates" } },
});

/** Every screen in each of its ways. */
export const places = (): Place[] =>
  (Object.keys(VIEWS) as Route[]).flatMap((route) =>
    Object.entries(ways()[route] ?? { "": {} }).map(([way, state]) => ({
      name: `${route} ${way}`.trim(),
      route,
      state: { crmFilt: "all", campSwept: true, dashEdit: false, ...state },
    })),
  );

export function show({ route, state }: Place): void {
  // Questions of the screen before would lie over this one.
  clearScreen();
  Object.assign(S, state, { route });
  render();
}

/** Draws the screen on show so many times, or sets its markup alone. Asking for a size makes the browser lay it out. */
export function draw(times: number, alone: boolean): void {
  const view = $("#view");
  if (!view) throw new Error("The page shows no screen.");
  const markup = view.innerHTML;
  for (let time = 0; time < times; time++) {
    if (alone) view.innerHTML = markup;
    else render();
    void view.scrollHeight;
  }
}

/** One of each kind, by what its elements have in common. */
function kinds(selector: string, root: HTMLElement | null, kindOf: (element: HTMLElement) => string | null) {
  const found = new Map<string, HTMLElement>();
  for (const element of $$(selector, root ?? document)) {
    const kind = kindOf(element);
    const fits = kind && !found.has(kind) && !element.matches(":disabled, [readonly]");
    if (fits && element.checkVisibility()) found.set(kind, element);
  }
  return [...found];
}

const layer = (): HTMLElement | null => $(".ask.on") ?? (modalOpen() ? $("#modal-in") : $("#view"));

/** Text alone: what is chosen, dates among it, counts when it is left. */
const WRITTEN = `:is(${FIELDS}):not(select, [type=checkbox], [type=radio], [type=range], [type=file], [type=color], [type^=date], [type=time], [type=month])`;
const fieldsShown = () =>
  kinds(
    WRITTEN,
    layer(),
    (field) => field.dataset.field ?? (field.id || field.getAttribute("name") || field.ariaLabel),
  );

/** The kinds of fields that can be typed into, in the sheet on show or else on the screen. */
export const fields = (): string[] => fieldsShown().map(([kind]) => kind);

/** A press may have opened another page over this one, which gets no frames then. On a busy machine they come late. */
const nextFrame = () =>
  new Promise((resume) => {
    requestAnimationFrame(resume);
    setTimeout(resume, 1000);
  });

/** Puts the caret there, once all that has just opened is on screen. False when the field is gone. */
export async function enter(kind: string): Promise<boolean> {
  fieldsShown()
    .find(([own]) => own === kind)?.[1]
    ?.focus();
  await nextFrame();
  await nextFrame();
  return fieldsShown().some(([own]) => own === kind);
}

/** Types so many letters. Asking for a size makes the browser lay out what each has changed. */
export function type(letters: number): void {
  for (let letter = 0; letter < letters; letter++) {
    // Numbers take it as well.
    document.execCommand("insertText", false, "1");
    void document.body.scrollHeight;
  }
}

/** Waits, and tells how long a letter typed meanwhile could have had to wait at most. The browser reports 50 ms and more. */
export async function longestWork(pause: number): Promise<number> {
  let longest = 0;
  const note = (tasks: PerformanceEntryList): void => {
    for (const { duration } of tasks) longest = Math.max(longest, duration);
  };
  const watch = new PerformanceObserver((list) => note(list.getEntries()));
  watch.observe({ type: "longtask" });
  await new Promise((resume) => setTimeout(resume, pause));
  await nextFrame();
  note(watch.takeRecords());
  watch.disconnect();
  return longest;
}

const openers = () => kinds("[data-a]", $("#view"), ({ dataset }) => dataset.a ?? null);
export const buttons = (): string[] => openers().map(([kind]) => kind);

let aim: HTMLElement | undefined;
/** Finds a button, so that pressing it is all that is left to do. */
export function aimAt(kind: string): boolean {
  aim = openers().find(([own]) => own === kind)?.[1];
  return !!aim;
}

/** What a press puts off comes within this: rows beyond the window, a sheet that sinks away, a draw of what was saved. */
const AFTERWARDS_MS = 300;

/** Settles when all that came of the last press is over, so that the next one is not taken for as slow as both. */
export async function rested(): Promise<void> {
  while (isSaving()) await wait(20);
  await wait(AFTERWARDS_MS);
}

/** Settles with the next picture, after a press or for comparison without one. */
export async function pictureAfter(presses: boolean): Promise<void> {
  if (presses) aim?.click();
  await nextFrame();
  await new Promise((drawn) => setTimeout(drawn));
}

export const isOn = ({ route }: Place): boolean => S.route === route;

/** Presses a button; whether that opens a sheet shows a moment later. */
export const press = (kind: string): void =>
  openers()
    .find(([own]) => own === kind)?.[1]
    .click();
export const isSheetOpen = (): boolean => modalOpen() || !!$(".ask.on");

/** What was put off runs between two steps. Pictures are drawn now and then, as for somebody in a hurry. */
const rest = (step: number) =>
  new Promise((resume) => (step % 10 ? setTimeout(resume) : requestAnimationFrame(resume)));

/** Goes from screen to screen so many times. Where a button is named, its sheet is opened and closed on the way. */
export async function wander(
  times: number,
  stops: readonly { place: Place; button?: string }[],
): Promise<void> {
  for (let step = 0; step < times; step++) {
    const { place, button } = stops[step % stops.length] ?? {};
    if (!place) return;
    Object.assign(S, place.state);
    await go(place.route);
    await rest(step);
    if (!button) continue;
    press(button);
    await rest(step);
    clearScreen();
  }
}
