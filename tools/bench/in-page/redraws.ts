import { html } from "../../../apps/desktop/scripts/base/html";
import { hooks } from "../../../apps/desktop/scripts/core/hooks";
import { render, VIEWS, WIRE } from "../../../apps/desktop/scripts/core/render";
import { DB, S } from "../../../apps/desktop/scripts/core/store";
import { median } from "../../median";

const ROUNDS = 15;

const nextFrame = () => new Promise((resume) => requestAnimationFrame(resume));

interface Times {
  drawn: number;
  bare: number;
}

/** Milliseconds of a redraw of a screen, and of setting its markup alone. Both take turns, so a busy machine slows them alike. */
async function timeRedraws(markup: string): Promise<Times> {
  const view = document.querySelector("#view");
  if (!view) throw new Error("The page shows no screen.");
  const timed = (work: () => void): number => {
    const start = performance.now();
    work();
    // Asking for a size makes the browser lay the page out now.
    void view.scrollHeight;
    return performance.now() - start;
  };
  const drawn: number[] = [];
  const bare: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    drawn.push(timed(render));
    await nextFrame();
    bare.push(
      timed(() => {
        view.innerHTML = markup;
      }),
    );
    await nextFrame();
  }
  return { drawn: median(drawn), bare: median(bare) };
}

/** A screen with so many rows of tasks. */
function showTasks(records: number): void {
  const [example] = DB.tasks;
  if (!example) throw new Error("The page holds no example data.");
  DB.tasks = Array.from({ length: records }, (_, n) => ({ ...example, id: `t${n}`, text: `업무 <${n}>` }));
  VIEWS.tasks = list;
  WIRE.tasks = (screen, signal) => screen.addEventListener("click", () => {}, { signal });
  S.route = "tasks";
  render();
}

export async function redraws(records: number): Promise<Times> {
  showTasks(records);
  const markup = `<div class="vwrap">${list().text}</div>`;
  return timeRedraws(markup);
}

/** Milliseconds of a redraw with the chat beside the screen, whose rows it takes, and without it. */
export async function redrawsWithChat(records: number): Promise<{ beside: number; alone: number }> {
  const { slkWireDrag } = hooks;
  if (!slkWireDrag) throw new Error("The page has no chat.");
  showTasks(records);
  const beside: number[] = [];
  const alone: number[] = [];
  for (let round = 0; round < ROUNDS * 2; round++) {
    const isBeside = round % 2 === 0;
    hooks.slkWireDrag = isBeside ? slkWireDrag : undefined;
    const start = performance.now();
    render();
    (isBeside ? beside : alone).push(performance.now() - start);
    await nextFrame();
  }
  return { beside: median(beside), alone: median(alone) };
}

const list = () => html`
  <input class="field" data-keep>
  <div class="card list">${DB.tasks.map(
    ({ id, text, due, prog }) => html`
      <div class="trow" data-id="${id}">
        <button class="chk" type="button" data-a="done" aria-label="완료"></button>
        <div class="tx"><div class="tx-t">${text}</div><div class="meta"><span>${due}</span></div></div>
        <span class="prog" style="--p:${prog}%"><span class="prog-b"></span>${prog}%</span>
      </div>`,
  )}</div>`;
