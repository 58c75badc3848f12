import { $, $$, write } from "../../base/dom";
import { clamp } from "../../base/numbers";
import { conclude, saveText } from "../../core/records/save";
import { render } from "../../core/render";
import { keepOrder } from "../../domain/tasks/lists";
import { taskToChange } from "../../domain/tasks/own";
import { completeOpen, progressOf } from "../../domain/tasks/task";
import { idOf } from "../../ui/hand/actions";
import { wireDrag } from "../../ui/hand/drag";
import { confetti } from "../../ui/layers/confetti";
import { toast } from "../../ui/layers/toast";

async function setProgress(meter: HTMLElement, part: number): Promise<void> {
  const id = idOf(meter);
  const spot = meter.getBoundingClientRect();
  const outcome = await conclude("tasks", id, (task) => {
    if (part < 100) Object.assign(task, { prog: part, done: null, earlyDays: null });
    else completeOpen(task);
  });
  toast(saveText(outcome, ""));
  if (part === 100 && outcome === "taken") confetti(spot, 13, 62);
}

/** Five percent a step, wherever on the bar the pointer stands. */
function partAt(meter: HTMLElement, x: number): number {
  const { left, width } = ($(".prog-b", meter) ?? meter).getBoundingClientRect();
  return clamp(Math.round(((x - left) / width) * 20) * 5, 0, 100);
}

/** The number beside the bar only tells: pressed there, every task would be finished. */
const onNumber = ({ target }: Event): boolean => target instanceof Element && !!target.closest(".prog-n");

/** A press on the bar without pulling. */
export function pressProgress(meter: HTMLElement, press: MouseEvent): void {
  if (!onNumber(press)) void setProgress(meter, partAt(meter, press.clientX));
}

function show(meter: HTMLElement, part: number): void {
  meter.style.setProperty("--p", `${part}%`);
  write($(".prog-n", meter), `${part}%`);
}

function wireProgress(view: HTMLElement, signal: AbortSignal): void {
  wireDrag(
    view,
    ".prog[data-p]",
    (meter, press) => {
      if (onNumber(press) || !taskToChange(idOf(meter))) return null;
      const before = Number(meter.dataset.p);
      return {
        move: ({ x }) => show(meter, partAt(meter, x)),
        drop: ({ x }) => void setProgress(meter, partAt(meter, x)),
        cancel: () => show(meter, before),
      };
    },
    signal,
  );
  view.addEventListener(
    "keydown",
    (event) => {
      const meter = event.target as HTMLElement;
      const by = { ArrowRight: 5, ArrowUp: 5, ArrowLeft: -5, ArrowDown: -5, Home: -100, End: 100 }[event.key];
      if (!by || !meter.matches(".prog[data-p]")) return;
      event.preventDefault();
      // The bar may be a step behind: it is drawn a moment after the key before.
      const task = taskToChange(idOf(meter));
      if (task) void setProgress(meter, clamp(progressOf(task) + by, 0, 100));
    },
    { signal },
  );
}

function place(ids: string[], from: number, to: number): void {
  const [moved] = ids.splice(from, 1);
  if (moved) ids.splice(to, 0, moved);
  keepOrder(ids);
  render();
}

function wireOrder(view: HTMLElement, signal: AbortSignal): void {
  const todaysRows = (): HTMLElement[] => $$("#open-list > .trow", view);
  const idsOf = (rows: readonly HTMLElement[]): string[] => rows.map(({ dataset }) => dataset.id ?? "");
  wireDrag(
    view,
    ".grip",
    (grip) => {
      const rows = todaysRows();
      const row = grip.closest<HTMLElement>(".trow");
      const from = row ? rows.indexOf(row) : -1;
      if (!row || from < 0) return null;
      const middles = rows.map(({ offsetTop, offsetHeight }) => offsetTop + offsetHeight / 2);
      let to = from;
      row.classList.add("lifted");
      return {
        move({ dy }) {
          const middle = (middles[from] ?? 0) + dy;
          to = middles.filter((other, at) => at !== from && other < middle).length;
          rows.forEach((other, at) => {
            const aside = at > from && at <= to ? -1 : at < from && at >= to ? 1 : 0;
            other.style.translate = `0 ${other === row ? dy : aside * row.offsetHeight}px`;
          });
        },
        drop: () => place(idsOf(rows), from, to),
        cancel() {
          row.classList.remove("lifted");
          for (const other of rows) other.style.translate = "";
        },
      };
    },
    signal,
  );
  view.addEventListener(
    "keydown",
    (event) => {
      const by = { ArrowUp: -1, ArrowDown: 1 }[event.key];
      const grip = event.target as HTMLElement;
      if (!by || !grip.matches(".grip")) return;
      event.preventDefault();
      const rows = todaysRows();
      const from = rows.findIndex((row) => row.contains(grip));
      place(idsOf(rows), from, clamp(from + by, 0, rows.length - 1));
    },
    { signal },
  );
}

/** What is done to a row by pulling: its progress and its place in today's list. Arrow keys do the same. */
export function wireRowDrags(view: HTMLElement, signal: AbortSignal): void {
  wireProgress(view, signal);
  wireOrder(view, signal);
}
