import { $, $$, fill, reduceMo } from "../base/dom";
import { html, type Markup } from "../base/html";
import { imeEnter, letterOf } from "../base/korean";
import { clamp } from "../base/numbers";
import { isUnread, untilRead } from "../core/records/sync";
import { lookingAt } from "../core/store";
import { takeEscape } from "../ui/layers/escape";
import { holdFocus, writing } from "../ui/layers/focus";
import { leaveDialog, modalOpen } from "../ui/layers/sheet";
import { emptyNote, waitNote } from "../ui/lists/empty";
import { isCalled, searchTexts } from "../ui/lists/search-key";
import { type Command, commands } from "./commands";

/** Finds a screen or a record by typing, from anywhere, and goes there. */

const SHOWN = 40;
/** Of more, these stand first: a hundred projects may have the name of the advertiser who is looked for. */
const OF_A_KIND = 5;
const FADE_MS = 190;

const overlay = $("#cmdk");
const field = $<HTMLInputElement>("#cmd-in");
const list = $("#cmd-list");

let found: Command[] = [];
let active = 0;
let closing = 0;
let letGo: (() => void) | undefined;
let freeEscape: (() => void) | undefined;

const isOpen = (): boolean => !!overlay?.classList.contains("on") && !overlay.classList.contains("closing");

const entry = ({ icon, label, keywords }: Command, at: number): Markup => html`
  <button type="button" class="cmd-i" id="cmd-${at}" role="option" tabindex="-1">
    <span class="cmd-e">${icon}</span><span class="one">${label}</span><span class="cmd-s">${keywords}</span>
  </button>`;

function drawCmd(): void {
  fill(list, found.length ? html`${found.map(entry)}` : emptyNote("결과가 없습니다"));
  mark();
}

/** The lines stay where they are: drawn anew, the whole list would be read out with each step. */
function mark(): void {
  for (const [at, line] of $$(".cmd-i").entries()) {
    line.classList.toggle("on", at === active);
    line.ariaSelected = String(at === active);
  }
  field?.setAttribute("aria-activedescendant", found.length ? `cmd-${active}` : "");
  $(".cmd-i.on")?.scrollIntoView({ block: "nearest" });
}

/** What fits, each kind by itself. An empty field shows where the list begins, and needs no more than that. */
function search(query: string): Command[][] {
  const fits = searchTexts(query);
  const hits: Command[][] = [];
  let count = 0;
  for (const source of commands()) {
    const those: Command[] = [];
    for (const command of source) if (fits(command.label + command.keywords)) those.push(command);
    hits.push(those);
    count += those.length;
    if (!query.trim() && count >= SHOWN) break;
  }
  return hits;
}

/**
 * Who is called just so and the newest few of each kind, then the others. Records stand in the order in which they came
 * about.
 */
function newestFirst(query: string, [screens = [], ...records]: readonly Command[][]): Command[] {
  const isNamed = isCalled(query);
  const kinds = [
    screens,
    ...records.map((those) => {
      const newest = those.toReversed();
      const named = newest.filter(({ label }) => isNamed(label));
      return [...new Set([...named, ...newest.slice(0, SHOWN)])];
    }),
  ];
  return [
    ...kinds.flatMap((those) => those.slice(0, OF_A_KIND)),
    ...kinds.flatMap((those) => those.slice(OF_A_KIND)),
  ];
}

export function buildCmd(query: string): void {
  const { result: hits, names } = lookingAt(() => search(query));
  active = 0;
  found = hits.flat();
  if (query.trim() && found.length > SHOWN) found = newestFirst(query, hits);
  found.length = Math.min(found.length, SHOWN);
  drawCmd();
  if (found.length || !names.some(isUnread)) return;
  // Nobody should conclude from a list that is still on its way that there is nothing.
  fill(list, waitNote());
  void untilRead(names).then(() => isOpen() && field?.value === query && buildCmd(query));
}

function openCmd(): void {
  if (!overlay || !field) return;
  clearTimeout(closing);
  overlay.classList.remove("closing");
  overlay.classList.add("on");
  overlay.inert = false;
  field.value = "";
  buildCmd("");
  letGo ??= holdFocus(overlay);
  // Alone: what lies below may hold what somebody typed.
  freeEscape ??= takeEscape(closeCmd);
  // At once: what is typed right after the shortcut must not land in the screen below.
  field.focus();
}

function closeCmd(): void {
  const fades = isOpen() && !reduceMo;
  clearTimeout(closing);
  letGo?.();
  letGo = undefined;
  freeEscape?.();
  freeEscape = undefined;
  const drop = (): void => overlay?.classList.remove("on", "closing");
  // Fading, it is still seen, but nobody goes on in it: the keys are for what it has led to.
  if (overlay) overlay.inert = true;
  if (fades) {
    overlay?.classList.add("closing");
    closing = window.setTimeout(drop, FADE_MS);
  } else drop();
}

async function runCmd(command: Command | undefined): Promise<void> {
  if (!command) return;
  closeCmd();
  // A sheet of the screen being left would cover the one that is asked for.
  while (modalOpen()) if (!(await leaveDialog())) return;
  command.perform();
}

const toggle = (): void => (isOpen() ? closeCmd() : openCmd());

function step(by: number): void {
  active = clamp(active + by, 0, Math.max(0, found.length - 1));
  mark();
}

field?.addEventListener("input", () => buildCmd(field.value));
field?.addEventListener("keydown", (event) => {
  const by = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  if (by && !event.isComposing) {
    event.preventDefault();
    step(by);
  } else if (imeEnter(event)) {
    event.preventDefault();
    void runCmd(found[active]);
  }
});
list?.addEventListener("click", ({ target }) => {
  const button = (target as Element).closest(".cmd-i");
  if (button) void runCmd(found[$$(".cmd-i", list).indexOf(button as HTMLElement)]);
});

// Text marked with the mouse may end outside the box; only a press that began there closes.
let pressedInside = false;
overlay?.addEventListener("pointerdown", ({ target }) => {
  pressedInside = target !== overlay;
});
overlay?.addEventListener("click", ({ target }) => {
  if (target === overlay && !pressedInside) closeCmd();
  pressedInside = false;
});

/** ⌘K works everywhere. Shift+F is a capital letter wherever people write, and on the sketch board, where they just type. */
const KEYS: readonly ((event: KeyboardEvent) => boolean)[] = [
  (event) => (event.metaKey || event.ctrlKey) && letterOf(event) === "k",
  (event) =>
    event.shiftKey &&
    !(event.metaKey || event.ctrlKey || event.altKey) &&
    letterOf(event) === "f" &&
    !writing() &&
    !$("#sk-board"),
];

document.addEventListener("keydown", (event) => {
  // A question waits for its answer before anything else.
  if (event.repeat || $(".ask.on") || !KEYS.some((pressed) => pressed(event))) return;
  event.preventDefault();
  toggle();
});

$("#cmd-btn")?.addEventListener("click", openCmd);
