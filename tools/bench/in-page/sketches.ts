import { render } from "../../../apps/desktop/scripts/core/render";
import { DB, S } from "../../../apps/desktop/scripts/core/store";
import { newRecord } from "../../../contracts/new-record";
import { median } from "../../median";

const ROUNDS = 60;
const IN_ROW = 40;

const element = (selector: string): HTMLElement => {
  const found = document.querySelector<HTMLElement>(selector);
  if (!found) throw new Error(`The board has no ${selector}.`);
  return found;
};
const nextFrame = () => new Promise((resume) => requestAnimationFrame(resume));

type Step = (round: number) => void;

/** Milliseconds of one step and of its bare part, by turns, with what the browser does about styles and places. */
async function compare(step: Step, bare: Step): Promise<{ ours: number; bare: number }> {
  const times: [number[], number[]] = [[], []];
  for (let round = 0; round < ROUNDS; round++) {
    for (const [at, work] of [step, bare].entries()) {
      const start = performance.now();
      work(round);
      void document.body.scrollHeight;
      times[at]?.push(performance.now() - start);
      await nextFrame();
    }
  }
  return { ours: median(times[0]), bare: median(times[1]) };
}

/** Moves a board with so many notes, zooms it, draws a lasso over it, and drags some of them. */
export async function moveBoard(notes: number, dragged: number) {
  DB.sketches = Array.from({ length: notes }, (_, at) =>
    newRecord("sketches", {
      t: `${at}번째 생각`,
      by: S.me,
      at: "2026-09-01T01:00:00Z",
      x: 18 + (at % IN_ROW) * 182,
      y: 18 + Math.floor(at / IN_ROW) * 102,
    }),
  );
  S.route = "sketch";
  render();
  const [board, canvas] = [element("#sk-board"), element("#sk-canvas")];
  const { left, top } = board.getBoundingClientRect();
  const cards = [...canvas.querySelectorAll<HTMLElement>(".sk-card")];
  const point = (type: string, x: number, y: number, on: EventTarget = window) =>
    on.dispatchEvent(
      new PointerEvent(type, { clientX: left + x, clientY: top + y, button: 0, pointerId: 1, bubbles: true }),
    );
  const wheel = (more: WheelEventInit) =>
    board.dispatchEvent(
      new WheelEvent("wheel", { clientX: left + 300, clientY: top + 200, cancelable: true, ...more }),
    );
  const show = (x: number, z: number): void => {
    canvas.style.transform = `translate(${x}px, ${x}px) scale(${z})`;
    board.style.backgroundPosition = `${x}px ${x}px`;
    if (z !== 1) board.style.backgroundSize = `${22 * z}px ${22 * z}px`;
  };

  const pan = await compare(
    (round) => wheel({ deltaX: round % 2 ? 9 : -9, deltaY: 4 }),
    (round) => show(round, 1),
  );
  const zoom = await compare(
    (round) => wheel({ ctrlKey: true, deltaY: round % 2 ? 5 : -5 }),
    (round) => show(9, 1 + round / 500),
  );
  S.skView = { z: 0.25, px: 0, py: 0 };
  render();
  point("pointerdown", 2, 300, board);
  const marks = [...canvas.querySelectorAll<HTMLElement>(".sk-card")];
  const lasso = await compare(
    (round) => point("pointermove", 600 + (round % 2) * 60, 20),
    (round) => {
      element("#sk-lasso").style.width = `${2400 + (round % 2) * 240}px`;
      for (const card of marks.slice(0, 40)) card.classList.toggle("picked", round % 2 === 0);
    },
  );
  point("pointerup", 600, 20);
  // No draw takes away what a hand holds.
  await nextFrame();

  S.skChosen = new Set(DB.sketches.slice(0, dragged).map(({ id }) => id));
  render();
  const held = [...canvas.querySelectorAll<HTMLElement>(".sk-card")].slice(0, dragged);
  const first = held[0] ?? board;
  point("pointerdown", 20, 20, first);
  const drag = await compare(
    (round) => point("pointermove", 40 + round, 40 + round),
    (round) => {
      held.forEach((card, at) => {
        card.style.left = `${18 + (at % IN_ROW) * 182 + round}px`;
        card.style.top = `${18 + Math.floor(at / IN_ROW) * 102 + round}px`;
      });
    },
  );
  point("pointercancel", 40, 40);
  return { pan, zoom, lasso, drag, cards: cards.length };
}
